#pragma once
#include "Model/HingedElement.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveRigidConnection.h"
#include "Model/RigidConnection.h"
#include "Model/UniqueList.h"

namespace PLOQ {
// Brings the groupings of a scene in line with its connections after some of those have come or gone:
//
//     Regrouping regrouping(scene);
//     regrouping.Disconnect(connection);
//     regrouping.Connect(info);
//     regrouping.Finish();
//
// It leaves every element where it is in the world, and hands the shapes of the physics from body to body. Until Finish
// the groupings are not to be trusted. The scene must be inside a StructureUpdate.
//
// When memory runs out on the way, they stay half done. But each element still knows where it is, for the program then
// offers to save the model.
//
// Three rules make the groupings, each from the bottom up:
// - elements with a rigid connection are one PrimitiveRigidElement;
// - PrimitiveRigidElements with a rigid connection are one RigidElement, and so are bodies whose joints lock each
// other;
// - bodies with a joint are one HingedElement.
class Regrouping {
public:
    explicit Regrouping(Scene& newScene) : scene(newScene) {}
    Regrouping(const Regrouping&) = delete;
    Regrouping& operator=(const Regrouping&) = delete;

    // Gives an element that is in no scene groupings of its own.
    void AddElement(PrimitiveElement& element, const Matrix3D& world);
    // Everything that is in another scene, moved by `move`. Both scenes must be inside a StructureUpdate.
    void TakeOver(Scene& other, const Matrix3D& move);
    // With all their connections. They keep their places in the world.
    void RemoveElements(const BasicArray<RefPointer<PrimitiveElement>>& elements);
    // Both elements are in the scene.
    void Connect(const PrimitiveConnectionInfo& info);
    void Disconnect(PrimitiveConnection& connection);
    // See PrimitiveConnection::SetHeld.
    void SetHeld(PrimitiveConnection& connection, bool held);

    void Finish();

private:
    // --- Putting connections where they belong ---
    void Place(PrimitiveConnection& connection);
    void Place(PrimitiveRigidConnection& connection);
    void Release(PrimitiveConnection& connection);
    void Release(PrimitiveRigidConnection& connection);
    void Dissolve(PrimitiveRigidConnection& connection);
    void Dissolve(RigidConnection& connection);
    void Resolve();
    void ResolveLocks(RigidConnection& connection);

    // --- Taking groupings apart ---
    // For a rigid connection that goes, or is loosened.
    void NoteCut(const PrimitiveConnection& connection);
    static void ShrinkBounds(PrimitiveRigidElement& group, const BasicArray<RefPointer<PrimitiveElement>>& gone);
    void SplitPrimitiveRigidElement(PrimitiveRigidElement& group, const BasicArray<const PrimitiveElement*>& ends);
    void SplitRigidElement(RigidElement& body);
    void SplitHingedElement(HingedElement& assembly);
    // The first piece stays with the owner that had them all, and each other one gets an owner of its own.
    template <class Node, class Owner, class Make>
    BasicArray<Owner*> Distribute(const BasicArray<BasicArray<RefPointer<Node>>>& pieces, Owner& first,
                                  BasicArray<RefPointer<Node>> Owner::* members, Make&& makeOwner);

    // --- Putting them together ---
    void MergePrimitiveRigidElements(PrimitiveRigidElement& a, PrimitiveRigidElement& b);
    void MergeRigidElements(RigidElement& a, RigidElement& b);
    void MergeHingedElements(HingedElement& a, HingedElement& b);

    HingedElement& MakeHingedElement();
    RigidElement& MakeRigidElement(HingedElement& owner, const Matrix3D& world);
    static void Append(PrimitiveRigidElement& owner, PrimitiveElement& element);
    static void Append(RigidElement& owner, PrimitiveRigidElement& group);
    static void Append(HingedElement& owner, RigidElement& body);
    // Moves the shapes into the physics body of the group.
    static void HandOverShapes(PrimitiveRigidElement& group);

    Scene& scene;
    // What is still to be looked at. Merging and splitting may end any of them, so they are kept alive, and whoever has
    // no owner any more is passed by.
    UniqueList<PrimitiveRigidElement> loosePrimitiveRigidElements;
    UniqueList<PrimitiveElement> cutEnds;
    UniqueList<RigidElement> looseRigidElements, resizedRigidElements;
    UniqueList<HingedElement> looseHingedElements;
    UniqueList<PrimitiveRigidConnection> changedPrimitiveRigidConnections;
    UniqueList<RigidConnection> changedRigidConnections;
    // Their physics waits until all is settled.
    UniqueList<RigidConnection> jointsToBuild;
};
}
