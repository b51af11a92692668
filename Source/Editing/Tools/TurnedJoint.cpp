#include "Editing/Tools/TurnedJoint.h"
#include "Model/ConnectionManipulator.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
static constexpr float Degree = Pi / 180;

// Calls visit(const RigidElement&) for each body that moves when that end of the joint does, itself first.
template <class Visit>
static void ForEachBodyAt(const ConnectionManipulator& joint, const RigidElement& end, Visit&& visit) {
    for (const auto& [loopBody, hanging] : joint.GetLoopBodies())
        if (loopBody == &end) {
            visit(*loopBody);
            std::ranges::for_each(hanging, [&](const RigidElement* other) { visit(*other); });
        }
}

namespace {
// All that moves when one end of a joint does.
struct JointSide {
    JointSide(const ConnectionManipulator& joint, const RigidElement& end) {
        ForEachBodyAt(joint, end, [&](const RigidElement& body) {
            for (const RefPointer<PrimitiveRigidElement>& group : body.GetPrimitiveRigidElements())
                for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                    Add(*element);
        });
    }
    void Add(const PrimitiveElement& element) {
        const Primitive::Bone& bone = element.GetBone();
        mass += bone.mass;
        lowest = Min(lowest, BoundingBox::Transform(bone.bounds, element.GetWorldTransform()).minimum.y);
    }

    bool IsOnGround() const { return lowest < 0.05f; }
    bool IsFarHeavierThan(const JointSide& other) const { return mass > 3 * other.mass; }
    // Whether people expect it to stay while the other side turns. The ground holds it, so it holds what hangs in the
    // air, if that isn't far heavier: a leg doesn't hold the figure that stands on it. When both are on the ground, or
    // none is, only the far heavier one holds the other: a car doesn't turn about its wheel.
    bool Holds(const JointSide& other) const {
        if (IsOnGround() == other.IsOnGround())
            return IsFarHeavierThan(other);
        return IsOnGround() && !other.IsFarHeavierThan(*this);
    }

    float mass = 0, lowest = MaxFloat;
};
}

TurnedJoint::TurnedJoint() = default;

TurnedJoint::~TurnedJoint() = default;

bool TurnedJoint::Take(PrimitiveElement& clicked) {
    LetGo();
    if (const RefPointer<ConnectionManipulator> own = clicked.CreateConnectionManipulator()) {
        manipulator = own;
        element = &clicked;
    } else if (const RefPointer<RigidElement> whole = clicked.GetRigidElement()) {
        manipulator = whole->CreateConnectionManipulator();
        body = manipulator ? whole : nullptr;
    }
    ChooseSide();
    return IsHeld();
}

bool TurnedJoint::IsOf(const PrimitiveElement& clicked) const {
    return IsHeld() && (element ? element == &clicked : body == clicked.GetRigidElement());
}

bool TurnedJoint::TakeNext() {
    bool changed = false;
    if (manipulator->Next(changed) && !changed)
        return false;
    ChooseSide();
    return true;
}

void TurnedJoint::LetGo() {
    // Last, for the scene tells of it.
    const RefPointer<ConnectionManipulator> held = std::exchange(manipulator, nullptr);
    element = nullptr;
    body = nullptr;
}

PhysicsConnection* TurnedJoint::GetConnection() const {
    const RigidConnection* connection = manipulator ? manipulator->GetRigidConnection() : nullptr;
    return connection ? connection->GetPhysicsConnection() : nullptr;
}

RigidElement& TurnedJoint::GetClickedBody() const {
    return element ? *element->GetRigidElement() : *body;
}

void TurnedJoint::ChooseSide() {
    isOtherTurned = false;
    if (!IsHeld())
        return;
    const RigidElement& clicked = GetClickedBody();
    const JointSide other(*manipulator, *manipulator->GetRigidConnection()->GetOther(&clicked));
    isOtherTurned = JointSide(*manipulator, clicked).Holds(other);
}

int TurnedJoint::CountAxes() const {
    const int type = IsHeld() ? GetConnection()->GetType() : PhysicsConnection::Free;
    return type == PhysicsConnection::Hinge ? HingeAxes : type == PhysicsConnection::Ball ? BallAxes : 0;
}

RigidElement& TurnedJoint::GetBody() const {
    RigidElement& clicked = GetClickedBody();
    return isOtherTurned ? *manipulator->GetRigidConnection()->GetOther(&clicked) : clicked;
}

Vector3 TurnedJoint::GetCenter() const {
    Vector3 center;
    GetConnection()->GetWorldFrame(nullptr, nullptr, &center);
    return center;
}

namespace {
// One end of a joint, in the world.
struct JointEnd {
    JointEnd(const RigidConnection& joint, PhysicsSide side) {
        joint.GetPhysicsConnection()->GetLocalFrame(side, &axis, &reference, nullptr);
        const Matrix3D world = (side == PhysicsSide::A ? joint.GetA() : joint.GetB())->GetTransform();
        axis = world.TransformVector(axis);
        reference = world.TransformVector(reference);
    }

    Vector3 axis, reference;
};
}

Vector3 TurnedJoint::GetAxis(int index) const {
    if (CountAxes() != BallAxes)
        return GetAxisOfAngle(index);
    const JointEnd end(*manipulator->GetRigidConnection(), manipulator->GetSide(GetBody()));
    return index == 0 ? Vector3::Cross(end.reference, end.axis) : index == 1 ? end.axis : end.reference;
}

float TurnedJoint::GetAngle(int index) const {
    if (CountAxes() != BallAxes)
        return manipulator->GetHingeAngle();
    // The physics tells the angle about the axis first.
    float angles[BallAxes];
    manipulator->GetBallAngles(angles[1], angles[0], angles[2]);
    return angles[index];
}

// All angles are those of end B against end A. The three of a ball are a gimbal's: the outer pivot is the axis of B,
// the inner one the reference of A, and the middle one stands across both.
Vector3 TurnedJoint::GetAxisOfAngle(int index) const {
    const RigidConnection& joint = *manipulator->GetRigidConnection();
    const JointEnd a(joint, PhysicsSide::A), b(joint, PhysicsSide::B);
    Vector3 axis = a.axis;
    if (CountAxes() == BallAxes)
        axis = index == 0 ? Vector3::Cross(a.reference, b.axis) : index == 1 ? b.axis : a.reference;
    if (axis.IsNearZero())
        axis = Vector3::Cross(b.reference, b.axis);
    axis.Normalize();
    return manipulator->IsFirstRigidElement(GetBody()) ? -axis : axis;
}

// The physics looks only at where a turn ends.
bool TurnedJoint::TurnAtOnce(float angle, const Vector3& axis) {
    if (!IsHeld())
        return false;
    const PhysicsSide side = manipulator->GetSide(GetBody());
    if (CountAxes() != BallAxes)
        return manipulator->TurnHinge(side, angle);
    Vector3 inBody = axis;
    GetBody().GetTransform().InverseRotateVector(inBody);
    return manipulator->TurnBall(side, angle, inBody);
}

float TurnedJoint::GetReach(const Vector3& axis) const {
    const Vector3 center = GetCenter(), along = CountAxes() == BallAxes ? axis : GetAxisOfAngle(0);
    float reach = 0;
    const auto include = [&](const RigidElement& turned) {
        const Sphere& sphere = turned.GetBoundingSphere();
        const Vector3 away = turned.GetTransform().TransformPoint(sphere.center) - center;
        reach = Max(reach, Vector3::Cross(along, away).Length() + sphere.radius);
    };
    ForEachBodyAt(*manipulator, GetBody(), include);
    return reach;
}

bool TurnedJoint::Turn(float angle, const Vector3& axis) {
    if (!std::isfinite(angle) || !IsHeld())
        return false;
    // Half a brick, so that nothing gets past a thin rod; but what reaches farther than 80 knobs would turn too slowly.
    constexpr float longestWay = 0.56f, shortestStep = 0.2f * Degree;
    const float longestStep = std::clamp(longestWay / GetReach(axis), 0.5f * Degree, 2 * Degree);
    bool hasTurned = false;
    float left = std::remainder(angle, TwoPi);
    for (float longest = longestStep; Abs(left) > Epsilon && longest >= shortestStep;) {
        const float step = std::clamp(left, -longest, longest);
        if (TurnAtOnce(step, axis)) {
            left -= step;
            hasTurned = true;
        } else {
            longest = Abs(step) / 2;
        }
    }
    return hasTurned;
}

bool TurnedJoint::Leap(float angle, const Vector3& axis) {
    return TurnAtOnce(angle, axis) || Turn(angle, axis);
}

bool TurnedJoint::SetAngle(int index, float angle) {
    if (!std::isfinite(angle) || CountAxes() == 0)
        return false;
    const float target = std::remainder(angle, TwoPi);
    const auto getWay = [&] { return IsHeld() ? target - GetAngle(index) : 0; };
    const Vector3 axis = GetAxisOfAngle(index);
    const bool isHalfARound = Abs(getWay()) > Pi - Degree;
    bool hasTurned = Leap(std::remainder(getWay(), TwoPi), axis);
    // A stop may bar the shorter way round.
    if (const float way = getWay(); isHalfARound && Abs(std::remainder(way, TwoPi)) > Degree)
        for (int half = 0; half < 2; ++half)
            hasTurned = Leap(way / 2, axis) || hasTurned;
    return hasTurned;
}
}
