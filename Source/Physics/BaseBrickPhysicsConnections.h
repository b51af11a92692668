#pragma once
#include "Physics/BaseBrickPhysicsConnectionHelper.h"
#include "Physics/BaseBrickPhysicsRigidElement.h"

namespace PLOQ {
// What every engine's connections share: a PhysicsConnection for the scene model that is at the same time a helper for
// the scene and its solvers. `Interface` is the kind of connection.
template <class Interface, PhysicsConnection::Type type>
class BaseBrickPhysicsConnection : public Interface, public BaseBrickPhysicsConnectionHelper {
public:
    BaseBrickPhysicsConnection(const PhysicsJointEnd& a, const PhysicsJointEnd& b)
        : BaseBrickPhysicsConnectionHelper(a, b) {}

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<Interface, PhysicsConnection>(this, id, found);
    }
    void OnFinalRelease() override { Unlink(); }
    int GetType() const override { return type; }
    PhysicsRigidElement* GetRigidElement(PhysicsSide side) const override { return GetEnd(side).element; }

    void GetLocalFrame(PhysicsSide side, Vector3* axis, Vector3* reference, Vector3* position) const override {
        const PhysicsJointEnd& end = GetEnd(side);
        Tell(axis, end.axis);
        Tell(reference, end.reference);
        Tell(position, end.position);
    }

    void GetWorldFrame(Vector3* axis, Vector3* reference, Vector3* position) const override {
        const PhysicsJointEnd& end = GetEnd(PhysicsSide::A);
        const Matrix3D world = GetStoredTransform(PhysicsSide::A);
        Tell(axis, world.TransformVector(end.axis));
        Tell(reference, world.TransformVector(end.reference));
        Tell(position, world.TransformPoint(end.position));
    }

    void Reconnect(const PhysicsJointEnd& a, const PhysicsJointEnd& b) override {
        ReleaseConstraint();
        Relink(a, b);
    }

protected:
    // The identity once the element has gone.
    Matrix3D GetStoredTransform(PhysicsSide side) const {
        const BaseBrickPhysicsRigidElement* element = GetElement(side);
        return element ? element->GetTransform() : Matrix3D::Identity();
    }

private:
    static void Tell(Vector3* out, const Vector3& value) {
        if (out)
            *out = value;
    }
};

// Hinges and balls are turned by the solvers of the scene's engine. Where it has none, or one of the elements has gone,
// they refuse to move.
class BaseBrickPhysicsConnectionHinge
    : public BaseBrickPhysicsConnection<PhysicsHingeConnection, PhysicsConnection::Hinge> {
public:
    using BaseBrickPhysicsConnection::BaseBrickPhysicsConnection;

    bool SetAngle(PhysicsSide side, float angle) override { return Change(side, angle - GetAngle()); }
    bool Change(PhysicsSide side, float delta) override;
    bool Rotate(PhysicsSide side, float delta) override;
    float GetAngle() const override;
    Fulfilment CheckFulfilled(const FulfilmentTolerances& tolerances) override {
        return Judge(tolerances, Measure::PointsAndAxes);
    }

protected:
    // How much of a change of the angle the joint's bounds leave.
    virtual float KeepToBounds(float delta) const { return delta; }
};

class BaseBrickPhysicsConnectionBall
    : public BaseBrickPhysicsConnection<PhysicsBallConnection, PhysicsConnection::Ball> {
public:
    using BaseBrickPhysicsConnection::BaseBrickPhysicsConnection;

    bool Rotate(PhysicsSide side, float angle, const Vector3& axis) override;
    void GetAngles(float& first, float& second, float& third) const override;
    Fulfilment CheckFulfilled(const FulfilmentTolerances& tolerances) override {
        return Judge(tolerances, Measure::Points);
    }
};

using BaseBrickPhysicsConnectionSlider = BaseBrickPhysicsConnection<PhysicsSliderConnection, PhysicsConnection::Slider>;
using BaseBrickPhysicsConnectionSlideHinge =
    BaseBrickPhysicsConnection<PhysicsSlideHingeConnection, PhysicsConnection::SlideHinge>;
using BaseBrickPhysicsConnectionFree = BaseBrickPhysicsConnection<PhysicsFreeConnection, PhysicsConnection::Free>;

// The angle from `from` to `to`, from -pi to pi, positive when it is counter-clockwise seen from the tip of `axis`.
float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis);
}
