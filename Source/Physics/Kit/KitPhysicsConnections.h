#pragma once
#include "Physics/BaseBrickPhysicsConnections.h"
#include "Physics/Kit/KitJoint.h"

namespace PLOQ {
// The same end for the simulation.
KitJoint::End ToJointEnd(const PhysicsJointEnd& end);

// The joints that the simulation has for one connection: the main one, and those for the springs and bounds of its
// attributes.
class KitConnectionJoints {
public:
    int AddAttributes(const ConnectionField::Attributes& attributes);
    void RemoveAttributes(int handle);
    bool HasSprings() const;
    // How much of a turn of B against A the bounds of a hinge leave. Who is beyond a bound is brought back to it.
    float KeepToBounds(const BaseBrickPhysicsConnectionHelper& connection, float turn) const;

    // Builds them all anew. Without two elements in a scene there is nothing to join.
    void Build(const BaseBrickPhysicsConnectionHelper& connection);
    void Release();
    // Lets a ball turn every way that its bounds leave, until it is built again.
    void LoosenBall();
    // Null until built.
    KitJoint* GetMain() const { return main.get(); }

private:
    struct Record {
        ConnectionField::Attributes attributes;
        int handle;
        std::unique_ptr<KitJoint> angular, linear;
    };

    void SoftenSwing();

    std::unique_ptr<KitJoint> main;
    std::vector<Record> records;
};

// A connection of the base layer, with joints.
template <class Base> class KitPhysicsConnection : public Base {
public:
    using Base::Base;

    int AddAttributes(const ConnectionField::Attributes& attributes) override {
        ReleaseConstraint();
        this->MarkChanged();
        return joints.AddAttributes(attributes);
    }
    void RemoveAttributes(int handle) override {
        ReleaseConstraint();
        this->MarkChanged();
        joints.RemoveAttributes(handle);
    }
    bool HasSpringAttributes() const override { return joints.HasSprings(); }
    bool HasConstraint() const override { return joints.GetMain() != nullptr; }
    bool Rebuild() override {
        joints.Build(*this);
        return true;
    }
    void ReleaseConstraint() override { joints.Release(); }

protected:
    KitConnectionJoints joints;
};

class KitPhysicsHingeConnection : public KitPhysicsConnection<BaseBrickPhysicsConnectionHinge> {
public:
    using KitPhysicsConnection::KitPhysicsConnection;

protected:
    float KeepToBounds(float turn) const override { return joints.KeepToBounds(*this, turn); }
};

class KitPhysicsBallConnection : public KitPhysicsConnection<BaseBrickPhysicsConnectionBall> {
public:
    using KitPhysicsConnection::KitPhysicsConnection;

    void Loosen() { joints.LoosenBall(); }
};

using KitPhysicsSlideHingeConnection = KitPhysicsConnection<BaseBrickPhysicsConnectionSlideHinge>;
using KitPhysicsFreeConnection = KitPhysicsConnection<BaseBrickPhysicsConnectionFree>;

class KitPhysicsSliderConnection : public KitPhysicsConnection<BaseBrickPhysicsConnectionSlider> {
public:
    using KitPhysicsConnection::KitPhysicsConnection;

    // Sliders follow a solver, but nothing sets them. A change that nobody would notice counts as done.
    bool SetPosition(PhysicsSide, float) override { return false; }
    bool Change(PhysicsSide, float delta) override { return Abs(delta) < 0.025f; }
    // 0 before the joint is first built.
    float GetPosition() const override;
};
}
