/*
 * Keeps a set of bodies and joints and carries it forward in time. A step is cut into up to 100
 * equal parts, more of them the faster bodies go. Within a part, forces and damping change the
 * speeds first, then contacts are found and solved together with the joints, and only then do the
 * free bodies move and get their places corrected. Bodies and joints point back to their world, so
 * adding and removing keep both sides in agreement.
 */
#include "Physics/Kit/KitWorld.h"
#include "Physics/Kit/KitJoint.h"
#include "Physics/Kit/KitQuery.h"
#include "Physics/Kit/KitSolver.h"
#include <algorithm>
#include <cmath>

namespace PLOQ {
KitWorld::KitWorld() = default;

KitWorld::~KitWorld() {
    while (!joints.IsEmpty())
        Remove(*joints.Back());
    while (!bodies.IsEmpty())
        Remove(*bodies.Back());
}

void KitWorld::Add(KitBody& body) {
    if (body.world)
        body.world->Remove(body);
    body.world = this;
    body.indexInWorld = bodies.Size();
    bodies.PushBack(&body);
    body.UpdateBounds();
}

void KitWorld::Remove(KitBody& body) {
    if (body.world != this)
        return;
    if (body.itemInWorld != KitTree::None)
        tree.Remove(body.itemInWorld);
    body.itemInWorld = KitTree::None;
    body.world = nullptr;
    // The last body takes over the free slot, so it learns its new index first: with four bodies,
    // removing index 1 brings index 3 there.
    bodies.Back()->indexInWorld = body.indexInWorld;
    bodies.RemoveUnordered(bodies.begin() + body.indexInWorld);
}

void KitWorld::Add(KitJoint& joint) {
    if (joint.world)
        joint.world->Remove(joint);
    // When the list has no room for it, the joint goes without having been in it.
    joints.PushBack(&joint);
    joint.world = this;
}

void KitWorld::Remove(KitJoint& joint) {
    if (joint.world != this)
        return;
    joint.world = nullptr;
    joints.Erase(joints.Find(&joint));
}

void KitWorld::Step(btScalar seconds, Touching touching) {
    // Also turns away NaN. Forces gathered so far then stay for the next step.
    if (!(seconds > 0))
        return;
    // What falls fast must not fall through thin things.
    int parts = 1;
    if (touching != Touching::IsIgnored) {
        btScalar fastest = 0;
        for (const KitBody* body : bodies)
            fastest = std::max(fastest, body->linearVelocity.length());
        fastest += gravity.length() * seconds;
        // Aims at about 0.1 units of travel a part: 0.55 units give 5 parts of 0.11.
        parts = static_cast<int>(std::clamp(fastest * seconds / 0.1, 1.0, 100.0));
    }
    for (int i = 0; i < parts; ++i)
        StepOnce(seconds / parts, touching);
    // Cleared only now, because each part applies the same forces.
    for (KitBody* body : bodies)
        body->force = body->torque = {0, 0, 0};
}

void KitWorld::StepOnce(btScalar seconds, Touching touching) {
    std::vector<KitBody*> moving;
    for (KitBody* body : bodies) {
        if (body->control != KitBody::Control::Free)
            continue;
        moving.push_back(body);
        body->linearVelocity += (gravity + body->force / body->mass) * seconds;
        body->angularVelocity += body->GetInverseInertia() * body->torque * seconds;
        // The exponential only shrinks a speed, so even strong damping can't reverse it.
        body->linearVelocity *= std::exp(-body->linearDamping * seconds / body->mass);
        body->angularVelocity *= std::exp(-body->angularDamping * seconds / body->mass);
    }
    if (!solver)
        solver = std::make_unique<KitSolver>();
    solver->Begin(moving, joints, seconds);
    solver->SolveSpeeds(FindContacts(moving, seconds, touching), touching == Touching::Pushes ? 0.3 : 0);
    for (KitBody* body : moving)
        body->Move(body->linearVelocity, body->angularVelocity, seconds);
    solver->CorrectPlaces();
    solver->End();
    // Comes last, since correcting places shifts bodies again and the next search for contacts
    // relies on these bounds.
    for (KitBody* body : moving)
        body->UpdateBounds();
}

std::vector<KitContact> KitWorld::FindContacts(const std::vector<KitBody*>& moving, btScalar seconds,
                                               Touching touching) const {
    std::vector<KitContact> contacts;
    if (touching == Touching::IsIgnored)
        return contacts;
    // What has been cleared still touches, or whatever presses it would get a whole step deep again.
    const btScalar limit = touching == Touching::Pushes   ? TouchingDepth
                           : touching == Touching::Slides ? 0.0137
                                                          : 0.0138;
    // Mostly, what is too deep comes out gently.
    const auto getSpeed = [&](btScalar excess) {
        // With an excess of 0.02 and a part of 0.01 seconds, clearing asks for a speed of 2, the
        // others for 0.4.
        return touching == Touching::Clears ? std::min(excess, 0.1) / seconds : std::min(excess * 0.2 / seconds, 1.0);
    };
    for (KitBody* body : moving) {
        if (body->IsEmpty() || body->passesThrough)
            continue;
        ForEachBody(body->GetBounds(), [&](const KitBody& found) {
            // The search hands out const bodies; the index leads back to the changeable one that a
            // contact needs.
            KitBody* other = bodies[found.indexInWorld];
            // Two moving bodies find each other; one of them is enough.
            if (other == body || other->passesThrough ||
                (other->solverIndex >= 0 && other->solverIndex < body->solverIndex))
                return true;
            KitQuery::ForEachTouch(*body, *other, limit,
                                   [&](const btVector3& point, const btVector3& normal, btScalar depth) {
                                       if (depth > limit)
                                           contacts.push_back({body, other, point, normal, getSpeed(depth - limit)});
                                   });
            return true;
        });
    }
    return contacts;
}
}
