#pragma once
#include "Connectivity/ConnectionField.h"
#include "Foundation/Vector3.h"
#include "Physics/IUnknown.h"

namespace PLOQ {
class PhysicsRigidElement;

// Which of the two elements of a joint is meant; where one of them is to move, the one that does.
enum class PhysicsSide : bool { B = false, A = true };

// One end of a joint, in the element's own frame. The reference is perpendicular to the axis; a hinge measures its
// angle between the references of both ends.
struct PhysicsJointEnd {
    PhysicsRigidElement* element = nullptr;
    Vector3 axis, reference, position;
};

// A joint between two rigid elements. It lives as long as it is referred to, and does nothing any more once one of its
// elements has gone. What changes at a joint takes effect at the end of the scene's update.
class PhysicsConnection : public IUnknown {
public:
    static constexpr InterfaceId Id{"dc22ea66-7c0f-49a0-81a5-c4140b5649b5"};

    enum Type { Hinge = 1, Slider = 2, SlideHinge = 4, Ball = 5, Free = 6 };
    virtual int GetType() const = 0;
    virtual PhysicsRigidElement* GetRigidElement(PhysicsSide side) const = 0;
    // Null skips an output.
    virtual void GetLocalFrame(PhysicsSide side, Vector3* axis, Vector3* reference, Vector3* position) const = 0;
    // The frame of end A in world space.
    virtual void GetWorldFrame(Vector3* axis, Vector3* reference, Vector3* position) const = 0;
    virtual void Reconnect(const PhysicsJointEnd& a, const PhysicsJointEnd& b) = 0;
    // Springs and bounds of the joint, in the frames of both elements. The answer removes them again.
    virtual int AddAttributes(const ConnectionField::Attributes& attributes) = 0;
    virtual void RemoveAttributes(int handle) = 0;
};

// Turns about one axis. Angles run from -pi to pi.
class PhysicsHingeConnection : public PhysicsConnection {
public:
    static constexpr InterfaceId Id{"53ced854-3ddd-4ca8-a82c-f1fe50b4a8a1"};

    // These move `side` and whatever hangs on it. False: something was in the way, and nothing has moved.
    virtual bool SetAngle(PhysicsSide side, float angle) = 0;
    // Goes the shorter way round and stops at the bounds of the joint's attributes.
    virtual bool Change(PhysicsSide side, float delta) = 0;
    // Goes exactly so far.
    virtual bool Rotate(PhysicsSide side, float delta) = 0;
    virtual float GetAngle() const = 0;
};

// Slides along one axis. It gives way to a solver, but can't be set.
class PhysicsSliderConnection : public PhysicsConnection {
public:
    static constexpr InterfaceId Id{"018567e3-7071-4f11-8141-e11d15628b51"};

    virtual bool SetPosition(PhysicsSide side, float position) = 0;
    virtual bool Change(PhysicsSide side, float delta) = 0;
    virtual float GetPosition() const = 0;
};

// Slides along an axis and turns about it.
class PhysicsSlideHingeConnection : public PhysicsConnection {
public:
    static constexpr InterfaceId Id{"1f8b9563-1ede-4158-9fc3-0e7bee1223b7"};
};

// Turns about a point.
class PhysicsBallConnection : public PhysicsConnection {
public:
    static constexpr InterfaceId Id{"146a69bb-87dd-4331-af4f-14d2b3dcde69"};

    // Up to a quarter turn at once, about an axis in the frame of the element that moves.
    virtual bool Rotate(PhysicsSide side, float angle, const Vector3& axis) = 0;
    virtual void GetAngles(float& first, float& second, float& third) const = 0;
};

// Links two elements without holding them.
class PhysicsFreeConnection : public PhysicsConnection {
public:
    static constexpr InterfaceId Id{"e2a5b7e7-c81e-462b-a1a8-3aa88246231a"};
};
}
