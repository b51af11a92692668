/*
 * Decides, contact by contact, which bricks of a batch stay out. While neither brick is rejected,
 * the base helper tests the pair; if they collide, the tested brick joins the shared list of
 * rejected ones, and any other answer is passed on.
 */
#include "Model/BatchInsertPhysicsCollisionCallback.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "Model/SceneLoading.h"

namespace PLOQ {
static Brick* GetBrick(const PhysicsGeometryIdentifier& shape) {
    return PrimitiveElement::FromPhysics(*shape.element).GetPart()->GetBrick();
}

PhysicsCollisionCallback::Answer
BatchInsertPhysicsCollisionCallback::TestContact(const PhysicsGeometryIdentifier& tested,
                                                 const PhysicsGeometryIdentifier& other) {
    Brick *brick = GetBrick(tested), *otherBrick = GetBrick(other);
    const bool isOtherRejected = rejected.Contains(otherBrick);
    if (!isOtherRejected && !rejected.Contains(brick)) {
        const Answer answer = CanConnectPhysicsCollisionCallbackHelper::TestContact(tested, other);
        if (answer != Collision)
            return answer;
        rejected.Add(brick);
    }
    if (!reporter)
        return Ignored;
    // From here on at least one of the two is rejected. Where the other one still stands, the
    // reporter gets the standing brick first and the rejected one second.
    if (!isOtherRejected)
        reporter->OnCollision(other, tested);
    else if (rejected.Contains(brick))
        reporter->OnCollisionOfRejected(tested, other);
    else
        reporter->OnCollision(tested, other);
    return Ignored;
}

bool BatchInsertPhysicsCollisionCallback::IsOutOfTheWay(const PhysicsPrimitiveElement& element) const {
    return !reporter && rejected.Contains(PrimitiveElement::FromPhysics(element).GetPart()->GetBrick());
}
}
