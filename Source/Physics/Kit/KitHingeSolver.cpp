/*
 * Tries out a turn on the bodies and keeps it only if the joints hold and nothing collides. Begin
 * records how well each joint holds, Change may then run any number of times against that record,
 * and End drops it. Within Change, the derived class's Turn moves the groups' own bodies, the
 * attached ones follow, and a snapshot taken beforehand restores everything on refusal.
 */
#include "Physics/Kit/KitHingeSolver.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitTransform.h"
#include <algorithm>

namespace PLOQ {
// How far the ends are apart, for a joint that holds them together.
static float GetGap(const BaseBrickPhysicsConnectionHelper& joint) {
    // Other types may slide apart by design, so their gap counts as 0, as does that of a joint
    // with an element missing.
    const bool holds = joint.GetType() == PhysicsConnection::Hinge || joint.GetType() == PhysicsConnection::Ball;
    Vector3 places[2];
    for (const PhysicsSide side : {PhysicsSide::A, PhysicsSide::B}) {
        const BaseBrickPhysicsRigidElement* element = joint.GetElement(side);
        if (!holds || !element)
            return 0;
        Matrix3D transform;
        element->GetBodyTransform(transform);
        places[side == PhysicsSide::A] = transform.TransformPoint(joint.GetEnd(side).position);
    }
    return Vector3::Distance(places[0], places[1]);
}

float KitHingeSolver::GetWorstGapOfChain() const {
    float worst = 0;
    for (const BaseBrickPhysicsConnectionHelper* joint : chain)
        worst = Max(worst, GetGap(*joint));
    return worst;
}

void KitHingeSolver::Begin() {
    snapshot = kitScene.CreateGroupSnapshot(groups);
    ForEachElement(groups, [&](BaseBrickPhysicsRigidElement* element) {
        for (BaseBrickPhysicsConnectionHelper* helper : element->GetHelpers())
            joints.push_back({helper, helper->CheckFulfilled(UsualTolerances), GetGap(*helper)});
    });
}

void KitHingeSolver::End(bool&) {
    snapshot = nullptr;
    joints.clear();
    groups.Clear();
    chain.Clear();
}

bool KitHingeSolver::Change(float angle, const Vector3& axis, const Vector3& position) {
    // Somebody may have moved the elements since the last change.
    snapshot->Capture();
    // The attached bodies need the places from before the turn, so these are taken before Turn
    // moves anything. The indices match those of groups.
    std::vector<btTransform> before;
    for (const ActiveRigidElement& group : groups)
        before.push_back(GetBody(group.element).GetTransform());

    bool accepted = Turn(angle, ToKitVector(axis), ToKitVector(position));
    if (accepted) {
        TakeAttachedAlong(before);
        ForEachElement(groups, [](BaseBrickPhysicsRigidElement* element) { element->ReadBodyTransform(); });
        // The collision check runs only when the joints have passed.
        accepted = JointsHold() && !kitScene.CheckCollision(groups);
    }
    if (!accepted)
        kitScene.ApplySnapshot(snapshot.Get());
    return accepted;
}

// In double precision, and from place to place: only a turn that is refused rounds the places.
void KitHingeSolver::TakeAttachedAlong(const std::vector<btTransform>& before) {
    for (unsigned i = 0; i < groups.Size(); ++i) {
        // The motion in world space from the old place to the new: a body that went from x = 10 to
        // 12 takes an attached one from 15 to 17.
        const btTransform motion = GetBody(groups[i].element).GetTransform() * before[i].inverse();
        for (const TransformedElement& attached : groups[i].attached) {
            KitBody& body = GetBody(attached.element);
            body.SetTransform(motion * body.GetTransform());
        }
    }
}

bool KitHingeSolver::JointsHold() const {
    // A loop that can't really turn gives way a little, at all its joints. That must not show.
    constexpr float visible = 0.01f;
    // Compares with the state at Begin and not with perfection, so a joint that was already 0.05
    // apart may still move while its gap stays below 0.06.
    return std::all_of(joints.begin(), joints.end(), [](const Joint& joint) {
        return joint.helper->CheckFulfilled(UsualTolerances) <= joint.fulfilment &&
               GetGap(*joint.helper) < joint.gap + visible;
    });
}

bool KitBrickPhysicsManualHingeSolver::Turn(btScalar angle, const btVector3& axis, const btVector3& position) {
    KitBody& body = GetBody(connection->GetElement(side));
    const btMatrix3x3 turn(btQuaternion(axis, angle));
    // Multiplying on the right makes the axis and position count in the body's own frame. The
    // offset keeps the position where it is: for a quarter turn about z at (1, 0, 0), the turn
    // gives (0, 1, 0) and the offset (1, -1, 0) brings it back.
    body.SetTransform(body.GetTransform() * btTransform(turn, position - turn * position));
    return true;
}
}
