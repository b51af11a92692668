#pragma once
#include "Physics/Kit/KitBody.h"

namespace PLOQ {
class KitSolver;
struct KitContact;

// Bodies that can touch each other, and the joints between them. It refers to both; they leave it when they go.
class KitWorld {
public:
    KitWorld();
    KitWorld(const KitWorld&) = delete;
    KitWorld& operator=(const KitWorld&) = delete;
    ~KitWorld();

    void Add(KitBody& body);
    void Remove(KitBody& body);
    void Add(KitJoint& joint);
    void Remove(KitJoint& joint);
    const BasicArray<KitBody*>& GetBodies() const { return bodies; }
    const BasicArray<KitJoint*>& GetJoints() const { return joints; }

    // Calls visit(const KitBody&) for each body that may touch the bounds, until it answers false. Answers whether it
    // came to the end.
    template <class Visit> bool ForEachBody(const KitBounds& bounds, Visit&& visit) const {
        return tree.ForEach(bounds, [&](void* body) { return visit(*static_cast<const KitBody*>(body)); });
    }

    // None from the start.
    void SetGravity(const btVector3& newGravity) { gravity = newGravity; }
    enum class Touching {
        Pushes, // and rubs
        Slides, // pushes without any friction, and a little further: what a solver leaves must fit by any measure
        Clears, // the same, but all the way in one step
        IsIgnored
    };
    // Moves the free bodies on. The same world takes the same way every time.
    void Step(btScalar seconds, Touching touching);

    // Touching bricks lie in each other by their two margins. So deep, they don't push each other.
    static constexpr btScalar TouchingDepth = 0.014f;
    // What moves no faster than this, in units or radians a second, is at rest.
    static constexpr btScalar RestingSpeed = 0.0139;

private:
    friend class KitBody;

    void StepOnce(btScalar seconds, Touching touching);
    // Among the moving bodies, and between them and others.
    std::vector<KitContact> FindContacts(const std::vector<KitBody*>& moving, btScalar seconds,
                                         Touching touching) const;

    BasicArray<KitBody*> bodies;
    BasicArray<KitJoint*> joints;
    KitTree tree;
    btVector3 gravity{0, 0, 0};
    std::unique_ptr<KitSolver> solver; // since the first step
};
}
