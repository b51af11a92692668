#pragma once
#include "Model/HingedElement.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveRigidConnection.h"
#include "Model/RigidConnection.h"
#include "Model/UniqueList.h"

namespace PLOQ {
// Brings the groupings of a scene in line with its connections, after some of those have come or gone:
//
//     Regrouping regrouping(scene);
//     regrouping.Connect(info);
//     regrouping.Disconnect(connection);
//     regrouping.Finish();
//
// It leaves every element where it is in the world, and hands the bodies of the physics over. Until Finish the
// groupings are not to be trusted. The scene must be inside a StructureUpdate.
class Regrouping {
public:
    explicit Regrouping(Scene& newScene) : scene(newScene) {}
    Regrouping(const Regrouping&) = delete;
    Regrouping& operator=(const Regrouping&) = delete;

    // Both elements are in the scene.
    void Connect(const PrimitiveConnectionInfo& info);
    void Disconnect(PrimitiveConnection& connection);
    // See PrimitiveConnection::SetHeld.
    void SetHeld(PrimitiveConnection& connection, bool held);
    // Gives an element that is in no grouping one of each level.
    void AddElement(PrimitiveElement& element, const Matrix3D& world);
    // Takes elements without connections out of their groupings. They keep their place in the world.
    void RemoveElements(const BasicArray<RefPointer<PrimitiveElement>>& elements);

    void Finish();

private:
    // --- What fell apart ---
    void Touch(PrimitiveRigidElement& element);
    void Touch(RigidElement& element);
    void SplitPrimitiveRigidElement(PrimitiveRigidElement& element);
    void SplitRigidElement(RigidElement& element);
    void SplitHingedElement(HingedElement& element);

    // --- What came together ---
    void Gather(PrimitiveConnection& connection);
    void Gather(PrimitiveRigidConnection& connection);
    void Release(PrimitiveConnection& connection);
    void Release(PrimitiveRigidConnection& connection);
    void ResolveRigidConnection(RigidConnection& connection);
    void MergePrimitiveRigidElements(PrimitiveRigidElement& a, PrimitiveRigidElement& b);
    void MergeRigidElements(RigidElement& a, RigidElement& b);
    void MergeHingedElements(HingedElement& a, HingedElement& b);

    RefPointer<RigidElement> MakeRigidElement(HingedElement& owner, const Matrix3D& world);

    Scene& scene;
    // What is still to be looked at. Merging and splitting may end the life of any of them, so they are kept, and those
    // that have left the scene are passed by.
    UniqueList<PrimitiveRigidElement> loosePrimitiveRigidElements;
    UniqueList<RigidElement> looseRigidElements;
    UniqueList<HingedElement> looseHingedElements;
    UniqueList<PrimitiveRigidConnection> changedPrimitiveRigidConnections;
    UniqueList<RigidConnection> changedRigidConnections;
    UniqueList<RigidConnection> rebuiltRigidConnections;
};
}
