/*
 * Leads two joint ends together with a KitJoint whose targets LeadOn sets anew for each step, at
 * most a stride nearer than the ends are now. Rebuild makes the joint, picks the side to come from
 * and sets the first targets. The way runs through the places in `detour`, if GoAround has set
 * some, then to a point at `gap` from the goal, and then down the axis as the gap shrinks. When
 * next to nothing is missing, Close locks the joint.
 */
#include "Physics/Kit/KitMoveTogetherHinge.h"
#include "Physics/BaseBrickPhysicsScene.h"
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitWorld.h"
#include <cmath>

namespace PLOQ {
static constexpr btScalar Near = 0.1, There = 0.01;

// ChooseSide measures with the joint that Build makes, and LeadOn needs the gap that ChooseSide
// sets, so the order matters.
bool KitMoveTogetherHinge::Rebuild() {
    Build();
    ChooseSide();
    LeadOn();
    return true;
}

// Has to come before Rebuild: ChooseSide could set a gap again if `areJoined` weren't true by
// then.
void KitMoveTogetherHinge::LeaveWayToJoints() {
    areJoined = true;
    turn = Turn::Any;
    gap = side = 0;
}

// The new joint has no targets yet, so LeadOn must set them before the next step.
void KitMoveTogetherHinge::Build() {
    KitJoint::End goal = ToJointEnd(GetEnd(PhysicsSide::B));
    if (!detour.empty())
        goal.position = detour.back();
    joint = std::make_unique<KitJoint>(KitJoint::Hinge, ToJointEnd(GetEnd(PhysicsSide::A)), goal);
    GetScene()->GetUniverse()->Add(*joint);
}

void KitMoveTogetherHinge::ChooseSide() {
    constexpr btScalar clearOfKnobs = 0.5;
    const KitJoint::End& end = joint->GetA();
    // The centre of mass as seen from the end, along its axis: at 0.3 the element comes with a gap
    // of 0.5, at -0.3 with one of -0.5. Within Near of the end neither side is clear, and it goes
    // straight.
    const btScalar middle =
        (end.body->GetTransform().inverse()(end.body->GetCenterOfMass()) - end.position).dot(end.axis);
    if (!areJoined && joint->GetPosition(KitJoint::Distance) > Near && btFabs(middle) > Near)
        gap = side = std::copysign(clearOfKnobs, middle);
}

// How far the bounds reach in a direction, from the origin.
static btScalar GetReach(const KitBounds& bounds, const btVector3& direction) {
    return bounds.GetCenter().dot(direction) + bounds.GetHalfSize().dot(direction.absolute());
}

bool KitMoveTogetherHinge::GoAround() {
    const KitBody &moving = GetBody(GetElement(PhysicsSide::A)), &still = GetBody(GetElement(PhysicsSide::B));
    const KitJoint::End a = ToJointEnd(GetEnd(PhysicsSide::A)), b = ToJointEnd(GetEnd(PhysicsSide::B));
    const btVector3 start = moving.GetTransform()(a.position), goal = still.GetTransform()(b.position);
    const btVector3 axis = still.GetTransform().getBasis() * b.axis;
    const btScalar height = (start - goal).dot(axis);
    // The signs differ when the end is beyond its goal, seen from the side it should come from: a
    // height of -1 with a side of 0.5, for example. On the straight way the side is 0, which ends
    // it here.
    if (hasGoneAround || height * side >= 0 || moving.IsEmpty() || still.IsEmpty())
        return false;
    hasGoneAround = true;

    // Out to where the two are clear of each other, by the shortest way.
    constexpr btScalar clearance = 0.2;
    btVector3 out, across, other;
    btScalar shortest = SIMD_INFINITY;
    btPlaneSpace1(axis, across, other);
    for (const btVector3& direction : {across, -across, other, -other}) {
        // If the still one reaches to 2 in this direction and the moving one begins at -1, it has
        // to go 3, and the clearance on top.
        const btScalar way = GetReach(still.GetBounds(), direction) + GetReach(moving.GetBounds(), -direction);
        if (way < shortest) {
            shortest = way;
            out = direction * (way + clearance);
        }
    }
    const btTransform toStill = still.GetTransform().inverse();
    const btVector3 aside = start + out;
    // Taken from the back: first aside at the present height, then along the axis to the height of
    // `side`. With a height of -1 and a side of 0.5 that second leg is 1.5 long. Build uses them
    // as positions on element b, hence its frame.
    detour = {toStill(aside + axis * (side - height)), toStill(aside)};
    gap = side;
    isSlidingIn = false;
    Build();
    LeadOn();
    return true;
}

btScalar KitMoveTogetherHinge::GetMissing() const {
    // GetDistance reaches only to the next place, so the legs from there to b's end are added,
    // beginning at the goal.
    btScalar missing = GetDistance() + btFabs(gap) + GetMissingTurn();
    btVector3 before = ToJointEnd(GetEnd(PhysicsSide::B)).position;
    for (const btVector3& place : detour) {
        missing += place.distance(before);
        before = place;
    }
    return missing;
}

btScalar KitMoveTogetherHinge::GetDistance() const {
    // Along is to become -gap, which makes this sum 0. The gap doesn't count before the detour is
    // done.
    return btVector3(joint->GetPosition(KitJoint::Along) + (detour.empty() ? gap : 0),
                     joint->GetPosition(KitJoint::AcrossReference), joint->GetPosition(KitJoint::AcrossThird))
        .length();
}

btScalar KitMoveTogetherHinge::GetNearestTwist() const {
    // A twist of 1.4 is 0.89 quarter turns, which rounds to 1 and gives 1.57.
    return std::round(joint->GetPosition(KitJoint::Twist) / SIMD_HALF_PI) * SIMD_HALF_PI;
}

// The nearest quarter is an eighth turn away at most, so this counts the worst until the twist can
// be told, and the sum doesn't jump up then.
btScalar KitMoveTogetherHinge::GetMissingTurn() const {
    const btScalar tilt = joint->GetPosition(KitJoint::Tilt);
    if (turn == Turn::Any)
        return tilt;
    // What the nearest one is shows when the axes are nearly parallel.
    return tilt + (tilt < Near ? btFabs(joint->GetPosition(KitJoint::Twist) - GetNearestTwist()) : SIMD_HALF_PI / 2);
}

void KitMoveTogetherHinge::Close() {
    for (const KitJoint::Way way : {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird,
                                    KitJoint::SwingReference, KitJoint::SwingThird})
        (*joint)[way] = KitJoint::Control().Lock();
    // With Turn::Any the twist stays unlocked.
    if (turn == Turn::Quarter)
        (*joint)[KitJoint::Twist] = KitJoint::Control().Lock(GetNearestTwist());
}

void KitMoveTogetherHinge::LeadOn(btScalar pace) {
    if (GetMissing() < 0.001)
        return Close();
    // Coming within Near of a place is enough to go on to the next one, or to b's end after the
    // last.
    if (!detour.empty() && GetDistance() < Near) {
        detour.pop_back();
        Build();
    }
    if (detour.empty()) {
        // The gap shrinks only while the ends are in line to within There, so that nothing goes in
        // askew. From 0.5 it takes about 15 strides of 1/30.
        if (GetDistance() + GetMissingTurn() < There)
            gap = btFabs(gap) > Stride ? gap - std::copysign(Stride, gap) : 0;
        // Shortening the gap has just added up to a Stride to the distance, hence the sum. Once
        // true, this stays so unless GoAround starts a new way.
        isSlidingIn = isSlidingIn || GetDistance() + GetMissingTurn() < (gap == 0 ? Near : There + Stride);
    }

    constexpr btScalar stiff = 1e6;
    const btScalar force = areJoined ? std::numeric_limits<btScalar>::infinity() : 1000, stride = pace * Stride;
    // The part of the way that is left after this step: 29/30 of 1 unit at full pace, nothing of
    // less than a stride. Sharing one part among the three directions keeps the way straight.
    const auto leave = [&](btScalar whole) { return whole > stride ? 1 - stride / whole : 0; };
    const auto lead = [&](KitJoint::Way way, btScalar goal, btScalar left, btScalar stiffness) {
        (*joint)[way].Lock(goal + left * (joint->GetPosition(way) - goal)).Soften(stiffness, 0).SetMaxForce(force);
    };
    const btScalar distance = GetDistance(), distanceLeft = leave(distance);
    constexpr KitJoint::Way directions[] = {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird};
    // The directions turn with element a. Led along them from afar it could hardly turn itself, and a straight row
    // would never bend. Close by, the end would go round its goal without them.
    constexpr btScalar close = 4;
    if (areJoined && distance > close) {
        for (const KitJoint::Way way : directions)
            (*joint)[way].Release();
        lead(KitJoint::Distance, 0, distanceLeft, stiff);
    } else {
        (*joint)[KitJoint::Distance].Release();
        for (const KitJoint::Way way : directions)
            lead(way, way == KitJoint::Along && detour.empty() ? -gap : 0, distanceLeft,
                 areJoined ? stiff : KitJoint::Rigid);
    }
    // Always springs for the turns: unlike motors they resist what the element meets, so that it slides along it
    // instead of tilting.
    const btScalar tilt = joint->GetPosition(KitJoint::Tilt);
    lead(KitJoint::SwingReference, 0, leave(tilt), stiff);
    lead(KitJoint::SwingThird, 0, leave(tilt), stiff);
    // Without the tilt, what remains of GetMissingTurn is the error of the twist alone.
    if (turn == Turn::Quarter && tilt < Near)
        lead(KitJoint::Twist, GetNearestTwist(), leave(GetMissingTurn() - tilt), stiff);
}
}
