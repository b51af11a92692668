#pragma once
#include "Foundation/Containers.h"
#include "Model/RigidConnection.h"

namespace PLOQ {
// One joint of the scene in the user's hand, to be turned:
//
//     if (RefPointer<ConnectionManipulator> joint = element->CreateConnectionManipulator())
//         joint->TurnHinge(joint->GetSide(*element->GetRigidElement()), 0.1f);
//
// A scene has one at a time. It lets go of the joint when its structure changes; from then on the manipulator has none,
// and all its calls do nothing.
class ConnectionManipulator : public Object {
public:
    void OnFinalRelease() override { Detach(); }

    // Null when it has let go.
    RigidConnection* GetRigidConnection() const { return rigidConnection.Get(); }
    // Goes on to the next joint of the same element. False when none is left in hand; otherwise `changed` tells whether
    // it is another one than before.
    virtual bool Next(bool& changed) = 0;
    virtual void Detach() = 0;

    // Which end of the joint the body is at.
    PhysicsSide GetSide(const RigidElement& element) const;
    bool IsFirstRigidElement(const RigidElement& element) const { return GetSide(element) == PhysicsSide::A; }

    // These turn the body on the given side and all that hangs on it. False: there was no room, or the joint is of
    // another kind.
    bool TurnHinge(PhysicsSide side, float delta);
    bool TurnBall(PhysicsSide side, float angle, const Vector3& axis);
    // From -pi to pi; 0 when it is no hinge.
    float GetHingeAngle() const;
    // The hinge's angle when it was taken, and all turns since: it counts whole rounds.
    double GetTurnedAngle() const { return turnedAngle; }
    // Zeros when it is no ball.
    void GetBallAngles(float& first, float& second, float& third) const;

    // The joints that lie on closed chains with this one, itself first: they turn with it.
    const BasicArray<RigidConnection*>& GetLoopConnections() const { return loopConnections; }
    // The bodies of these joints, each with those that hang on it.
    using LoopBodies = BasicArray<Pair<RigidElement*, BasicArray<RigidElement*>>>;
    const LoopBodies& GetLoopBodies() const { return loopBodies; }
    // Those of them that are no longer where they were when the joint was taken. Only they can have come to new
    // connections (Scene::CanConnectRigidElements); the side that stands still may be the whole model.
    BasicArray<RigidElement*> GetMovedBodies() const;

protected:
    explicit ConnectionManipulator(Scene& newScene) : scene(&newScene) {}

    void SetConnection(RigidConnection* newConnection, RigidElement* nearElement);

    Scene* scene; // null when detached

private:
    RefPointer<RigidConnection> rigidConnection;
    double turnedAngle = 0;
    BasicArray<RigidConnection*> loopConnections;
    LoopBodies loopBodies;
    BasicArray<Pair<RigidElement*, Matrix3D>> startPlaces; // of all loop bodies
};
}
