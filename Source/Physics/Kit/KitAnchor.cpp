/*
 * Ties one element to places in the world, by a pull on a point and by joints of several kinds
 * that each have one end without a body. The setters build these ties, and the solver then calls
 * BeginStep once per step and Update after each part of it, which makes the ties stronger or
 * weaker. Check judges from the outcome whether the element has arrived, is still moving or is
 * stuck. Once Clear has dropped the solver, setters that build ties do nothing.
 */
#include "Physics/Kit/KitAnchor.h"
#include "Physics/Kit/KitAnchorSolver.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitTransform.h"
#include <algorithm>
#include <span>

namespace PLOQ {
KitAnchor::KitAnchor(KitAnchorSolver& newSolver, BaseBrickPhysicsRigidElement* newElement, const Matrix3D& newLocal,
                     const Matrix3D& newTarget, const BasicArray<PhysicsRigidElement*>& newElements)
    : solver(&newSolver), element(newElement), local(newLocal), target(newTarget), elements(newElements) {}

PhysicsRigidElement* KitAnchor::GetRigidElement() const {
    return element;
}

KitBody& KitAnchor::GetBody() const {
    return PLOQ::GetBody(element);
}

void KitAnchor::SetTargetTransform(const Matrix3D& newTarget) {
    target = newTarget;
    // With a callback the anchor changes no tie itself, but leaves the answer to the new target to
    // the callback. Only without one does it pull the local position to the target position.
    if (!solver)
        return;
    if (solver->anchorCallback)
        solver->anchorCallback->OnAnchorTargetChanged(this);
    else
        SetPull(local.GetPosition(), target.GetPosition());
}

void KitAnchor::Detach() {
    if (solver)
        solver->Detach(*this);
}

void KitAnchor::Clear() {
    solver = nullptr;
    pull.reset();
    disabled.clear();
    for (auto& joint : joints)
        joint.reset();
}

void KitAnchor::BeginStep() {
    placeBeforeStep = GetBody().GetTransform();
    // Update can only turn this off, so a single part that was taken back spoils the whole step
    // for Check.
    wasCalm = true;
}

void KitAnchor::Update(bool calm) {
    isNew = false;
    wasCalm = wasCalm && calm;
    // A pull that was too strong drops to a quarter and recovers by a fifth at a time: from 1 to
    // 0.25, then 0.3, 0.36 and so on, back to 1 after eight calm parts.
    if (pull)
        SetPullStrength(calm ? std::min(1.2 * pullStrength, 1.0) : 0.25 * pullStrength);
    for (const auto& joint : joints)
        if (joint)
            joint->Update(calm);
}

static bool IsFinite(std::initializer_list<Vector3> vectors) {
    return std::all_of(vectors.begin(), vectors.end(), [](const Vector3& v) { return std::isfinite(v.Length()); });
}

void KitAnchor::SetPull(const Vector3& localPoint, const Vector3& targetPoint) {
    if (!solver || !IsFinite({localPoint, targetPoint}))
        return;
    const btVector3 axis(0, 1, 0), reference(0, 0, 1);
    pull = std::make_unique<KitJoint>(KitJoint::Ball, KitJoint::End{nullptr, axis, reference, ToKitVector(targetPoint)},
                                      KitJoint::End{&GetBody(), axis, reference, ToKitVector(localPoint)});
    isNew = true;
    // The strength is carried over from the pull before, so moving the target does not undo a
    // weakening that Update found necessary.
    SetPullStrength(pullStrength);
    solver->kitScene.GetUniverse()->Add(*pull);
}

// Needs an existing pull. The limit grows with the number of bodies to be moved: for five of them
// at full strength it is 30 * 5 * 1 = 150 in each of the three ways.
void KitAnchor::SetPullStrength(btScalar strength) {
    pullStrength = strength;
    for (const KitJoint::Way way : {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird})
        (*pull)[way].SetMaxForce(30 * GetLoad() * strength);
}

void KitAnchor::Add(Kind kind, KitJoint::Kind jointKind, const KitJoint::End& a, const KitJoint::End& b) {
    isNew = true;
    // The old joint goes before the new one is made, so that the two never act on the body
    // together. Callers have made sure that there is a solver.
    joints[kind].reset();
    joints[kind] = std::make_unique<KitAnchorJoint>(*solver->kitScene.GetUniverse(), jointKind, a, b, GetLoad());
}

// An end at a point with an axis through it. The direction becomes the reference, as far as it is across the axis.
static KitJoint::End MakeEnd(KitBody* body, const Vector3& point, const Vector3& axis, const Vector3& direction = {}) {
    const btVector3 along = ToKitVector(axis).normalized();
    btVector3 across = ToKitVector(direction);
    // Takes away the part that lies along the axis: for the axis (0, 1, 0), the direction (1, 2,
    // 0) becomes (1, 0, 0).
    across -= along * along.dot(across);
    // Nothing is left of a direction that is zero, as by default, or parallel to the axis.
    // Normalizing it would divide by zero, so any perpendicular has to do.
    if (across.length() < Epsilon)
        across = ToKitVector(Vector3::AnyPerpendicular(axis));
    return {body, along, across.normalized(), ToKitVector(point)};
}

static bool AreAxes(const Vector3& a, const Vector3& b) {
    return a.Length() > Epsilon && b.Length() > Epsilon;
}

void KitAnchor::SetBallJoint(const Vector3& localPoint, const Vector3& worldPoint) {
    if (!solver || !IsFinite({localPoint, worldPoint}))
        return;
    const Vector3 up(0, 1, 0);
    Add(Ball, KitJoint::Ball, MakeEnd(nullptr, worldPoint, up), MakeEnd(&GetBody(), localPoint, up));
}

void KitAnchor::SetSlideJoint(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                              const Vector3& worldAxis, const Vector3& localRow, const Vector3& worldRow) {
    if (!solver || !IsFinite({localPoint, localAxis, worldPoint, worldAxis, localRow, worldRow}) ||
        !AreAxes(localAxis, worldAxis))
        return;
    Add(Slide, KitJoint::Cylindrical, MakeEnd(nullptr, worldPoint, worldAxis, worldRow),
        MakeEnd(&GetBody(), localPoint, localAxis, localRow));
    // The rows are optional. Without two usable ones the references of the ends are arbitrary, and
    // a quarter turn between them would mean nothing.
    if (AreAxes(localRow, worldRow))
        joints[Slide]->TurnToQuarter();
}

void KitAnchor::SetOrientationLock(float strength) {
    // Written as a negation so that NaN, which fails every comparison, is turned away as well.
    if (!solver || !(strength >= 0) || !std::isfinite(strength))
        return;
    // Where it is now, seen from the world.
    const btMatrix3x3 toBody = GetBody().GetTransform().getBasis().transpose();
    const btVector3 axis(0, 1, 0), reference(0, 0, 1), none(0, 0, 0);
    // The transposed rotation is its inverse, so both ends have the same directions in the world
    // at this moment and the lock begins with nothing to correct. Only the three turning ways are
    // locked below.
    Add(Orientation, KitJoint::Custom, {nullptr, axis, reference, none},
        {&GetBody(), toBody * axis, toBody * reference, none});
    // A thousandth is enough to keep a brick from spinning.
    for (const KitJoint::Way way : {KitJoint::Twist, KitJoint::SwingReference, KitJoint::SwingThird})
        (*joints[Orientation])[way].Lock().Soften(1000 * strength, 1000 * strength);
}

// Both alignments leave the element free to slide along the axis and to turn about it.
void KitAnchor::SetAxisAlignmentA(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                                  const Vector3& worldAxis, const Vector3& worldDirection, float distance) {
    if (!solver || !IsFinite({localPoint, localAxis, worldPoint, worldAxis, worldDirection * distance}) ||
        !AreAxes(localAxis, worldAxis))
        return;
    // The world's end takes worldDirection as its reference, as far as it is across the axis, and
    // `distance` becomes the target of the way that belongs to it.
    Add(AlignmentA, KitJoint::Cylindrical, MakeEnd(nullptr, worldPoint, worldAxis, worldDirection),
        MakeEnd(&GetBody(), localPoint, localAxis));
    (*joints[AlignmentA])[KitJoint::AcrossReference].target = distance;
}

void KitAnchor::SetAxisAlignmentB(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                                  const Vector3& worldAxis, const Vector3& worldDirection, float distance) {
    if (!solver || !IsFinite({localPoint, localAxis, worldPoint, worldAxis, worldDirection * distance}) ||
        !AreAxes(localAxis, worldAxis))
        return;
    Add(AlignmentB, KitJoint::Cylindrical, MakeEnd(&GetBody(), localPoint, localAxis),
        MakeEnd(nullptr, worldPoint, worldAxis));
    (*joints[AlignmentB])[KitJoint::AcrossReference].target = distance;
}

btScalar KitAnchor::GetSpeed() const {
    const KitBody& body = GetBody();
    if (!pull)
        return body.GetMotion();
    // By the whole step: what is pressed against something goes in and is pushed out again.
    const btVector3& point = pull->GetB().position;
    return body.GetTransform()(point).distance(placeBeforeStep(point)) / KitAnchorSolver::StepSeconds;
}

AnchorPhysicsSolverAnchor::State KitAnchor::Check() {
    if (!solver)
        return Stuck;
    // Until a part of a step has run, the speed and the joints say nothing about the latest
    // change, and Stuck or Arrived would be premature.
    if (isNew)
        return Moving;
    const bool isMet =
        std::all_of(joints.begin(), joints.end(), [](const auto& joint) { return !joint || joint->IsMet(); });
    // At its target the point may tremble a little, as it does when the tail lies on knobs.
    const bool isThere = pull && pull->GetPosition(KitJoint::Distance) < 0.1;
    // Within 0.1 of the target, ten times the usual resting speed still counts as rest. Without a
    // pull the strict limit holds.
    const bool isAtRest = GetSpeed() <= (isThere ? 10 : 1) * KitWorld::RestingSpeed;
    if (isMet && isAtRest && wasCalm && solver->CanStay())
        return Arrived;
    // The held element may rest while others that move along with it do not, so they are all asked
    // before the answer is Stuck.
    const bool isMoving = std::any_of(elements.begin(), elements.end(),
                                      [](const PhysicsRigidElement* moved) { return moved->IsMoving(); });
    return isMoving || !isAtRest ? Moving : Stuck;
}

static void SetEnabled(const PhysicsGeometryIdentifier* geometries, int count, bool enabled) {
    for (int i = 0; i < count; ++i)
        static_cast<KitPhysicsPrimitiveElement*>(geometries[i].element)->SetEnabled(geometries[i].geometry, enabled);
}

void KitAnchor::EnableGeometries(const PhysicsGeometryIdentifier* geometries, int count) {
    SetEnabled(geometries, count, true);
    for (const PhysicsGeometryIdentifier& enabled : std::span(geometries, count))
        std::erase_if(disabled, [&](const PhysicsGeometryIdentifier& shape) {
            // A negative geometry matches each entry of its element, so enabling with it clears
            // them all from the list.
            return shape.element == enabled.element && (shape.geometry == enabled.geometry || enabled.geometry < 0);
        });
}

void KitAnchor::DisableGeometries(const PhysicsGeometryIdentifier* geometries, int count) {
    SetEnabled(geometries, count, false);
    // The list is kept so that the solver can switch these shapes on for a moment when it tests
    // for room, and for good on detaching.
    disabled.insert(disabled.end(), geometries, geometries + count);
}

void KitAnchor::SetDisabledShown(bool shown) const {
    SetEnabled(disabled.data(), static_cast<int>(disabled.size()), shown);
}
}
