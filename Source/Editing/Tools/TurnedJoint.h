#pragma once
#include "Foundation/RefPointer.h"
#include "Foundation/Vector3.h"

namespace PLOQ {
class ConnectionManipulator;
class PhysicsConnection;
class PrimitiveElement;
class RigidElement;

// The joint that the hinge tool has in hand, as the user sees it: in the world, and from the side that turns. That is
// the one that was clicked, unless it holds the other one: a house doesn't turn about its door. It records nothing. Any
// change of the scene's structure takes the joint out of its hand.
class TurnedJoint {
public:
    TurnedJoint();
    ~TurnedJoint();

    // The first joint of the element itself, or else of its body. False when there is none.
    bool Take(PrimitiveElement& clicked);
    // Whether a click on that element means the same part as before.
    bool IsOf(const PrimitiveElement& clicked) const;
    // Goes on to the part's next joint. False when that is the same one again.
    bool TakeNext();
    void LetGo();
    bool IsHeld() const { return GetConnection() != nullptr; }

    // 1 for a hinge, 3 for a ball, 0 for whatever can't be turned.
    static constexpr int HingeAxes = 1, BallAxes = 3;
    int CountAxes() const;

    // All the rest only while one is held.

    // What turns.
    RigidElement& GetBody() const;
    ConnectionManipulator& GetManipulator() const { return *manipulator; }
    Vector3 GetCenter() const;
    // Those of a ball stand at right angles and turn with the part. The angle of a hinge grows about its axis.
    Vector3 GetAxis(int index) const;
    // From -pi to pi.
    float GetAngle(int index) const;
    // A turn about it changes that angle alone. While all angles are 0 it lies along GetAxis.
    Vector3 GetAxisOfAngle(int index) const;

    // Stops at whatever is in the way. A hinge needs no axis. Both are false when it couldn't turn at all.
    bool Turn(float angle, const Vector3& axis);
    // Where there is room, whatever lies between; else as near as it comes.
    bool SetAngle(int index, float angle);

private:
    PhysicsConnection* GetConnection() const;
    RigidElement& GetClickedBody() const;
    // Whether the clicked one turns or the other one.
    void ChooseSide();
    // How far from the axis the part reaches, with all that hangs on it.
    float GetReach(const Vector3& axis) const;
    bool TurnAtOnce(float angle, const Vector3& axis);
    bool Leap(float angle, const Vector3& axis);

    RefPointer<ConnectionManipulator> manipulator;
    // Whose joint it is: one of the two.
    RefPointer<PrimitiveElement> element;
    RefPointer<RigidElement> body;
    bool isOtherTurned = false; // in place of the clicked side
};
}
