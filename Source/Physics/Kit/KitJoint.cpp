/*
 * Ties joints to their bodies and measures how the two ends lie to each other. The constructor
 * enters the joint in the lists of its bodies, and Break takes it out of these and of its world.
 * GetGradient is the core of the measuring: from the world frames of both ends it gives the
 * position of one way and how the motion of the bodies changes it.
 */
#include "Physics/Kit/KitJoint.h"
#include "Physics/Kit/KitWorld.h"
#include <cmath>

namespace PLOQ {
KitJoint::KitJoint(Kind kind, const End& newA, const End& newB) : a(newA), b(newB) {
    const auto lock = [this](std::initializer_list<Way> ways) {
        for (Way way : ways)
            controls[way].Lock();
    };
    // The conditions add up: a hinge passes the first three and ends with everything locked but
    // Twist.
    if (kind != Custom)
        lock({AcrossReference, AcrossThird});
    if (kind == Hinge || kind == Ball || kind == Fixed)
        lock({Along});
    if (kind == Hinge || kind == Prismatic || kind == Cylindrical || kind == Fixed)
        lock({SwingReference, SwingThird});
    if (kind == Prismatic || kind == Fixed)
        lock({Twist});
    for (const End* end : {&a, &b})
        if (end->body)
            end->body->joints.PushBack(this);
}

KitJoint::~KitJoint() {
    Break();
}

// Leaves the world while the ends still know their bodies. Clearing the bodies keeps a second
// call, such as the one from the destructor, from searching their lists again.
void KitJoint::Break() {
    if (world)
        world->Remove(*this);
    for (End* end : {&a, &b}) {
        if (end->body)
            end->body->joints.RemoveUnordered(end->body->joints.Find(this));
        end->body = nullptr;
    }
}

// An end without a body belongs to the world itself and never makes the joint incomplete.
bool KitJoint::IsComplete() const {
    return world && (!a.body || a.body->GetWorld() == world) && (!b.body || b.body->GetWorld() == world);
}

btScalar KitJoint::GetPosition(Way way) const {
    return GetGradient(way, GetFrame(a), GetFrame(b)).position;
}

KitJoint::Frame KitJoint::GetFrame(const End& end) {
    const btTransform place = end.body ? end.body->GetTransform() : btTransform::getIdentity();
    Frame frame{place.getBasis() * end.axis, place.getBasis() * end.reference, {}, place(end.position)};
    frame.third = frame.axis.cross(frame.reference);
    return frame;
}

// The direction of a vector, or another one that is as good as any when it has none.
static btVector3 Direction(const btVector3& v, const btVector3& instead) {
    // Below this length, dividing would give a direction made of rounding errors, or NaN.
    const btScalar length = v.length();
    return length > 1e-12 ? v / length : instead;
}

KitJoint::Gradient KitJoint::GetGradient(Way way, const Frame& frameA, const Frame& frameB) const {
    const btVector3 offset = frameB.position - frameA.position;

    // An angle changes with the difference of the spins alone, so there is no linear part and both
    // bodies share one axis.
    const auto turn = [](btScalar angle, const btVector3& axis) { return Gradient{angle, {0, 0, 0}, axis, axis}; };
    // The rotation that takes A's axis to B's; as long as its angle.
    const auto swing = [&] {
        const btVector3 sine = frameA.axis.cross(frameB.axis);
        // Taking sine and cosine together gives 0 to pi without losing precision near either end.
        // For opposite axes the sine vanishes, and the swing becomes pi about A's reference.
        const btScalar angle = std::atan2(sine.length(), frameA.axis.dot(frameB.axis));
        return Direction(sine, frameA.reference) * angle;
    };
    switch (way) {
    case Twist: {
        // The sign comes from A's axis: a reference of B turned a quarter counterclockwise gives
        // sine 1, cosine 0 and so +pi / 2.
        const btScalar sine = frameA.reference.cross(frameB.reference).dot(frameA.axis);
        return turn(std::atan2(sine, frameA.reference.dot(frameB.reference)), frameA.axis);
    }
    case SwingReference: return turn(swing().dot(frameA.reference), frameA.reference);
    case SwingThird: return turn(swing().dot(frameA.third), frameA.third);
    case Tilt: {
        const btVector3 rotation = swing();
        return turn(rotation.length(), Direction(rotation, frameA.reference));
    }
    default: break;
    }
    // The last case is Distance. An offset of (3, 4, 0) gives the direction (0.6, 0.8, 0) and the
    // position 5; with no offset, the axis serves as direction.
    const btVector3 direction = way == Along             ? frameA.axis
                                : way == AcrossReference ? frameA.reference
                                : way == AcrossThird     ? frameA.third
                                                         : Direction(offset, frameA.axis);
    // The direction turns with A, so that A's lever reaches to the position of B.
    const auto lever = [&](const KitBody* body) {
        // The world doesn't turn, so an end without a body has no lever.
        return body ? (frameB.position - body->GetCenterOfMass()).cross(direction) : btVector3(0, 0, 0);
    };
    return {offset.dot(direction), direction, lever(a.body), lever(b.body)};
}
}
