#pragma once
#include "Foundation/Containers.h"
#include "Model/RigidElementDebugInfo.h"
#include "View/PlacedMesh.h"

namespace PLOQ {
class PartAppearances;
class RenderQueue;
class SceneResources;

// What the options of developers add to each body of a view: edge lines, collision volumes, connection fields, bounds.
// It is made anew as a whole after every change; with the usual options there is nothing.
class BodyOverlays {
public:
    BodyOverlays(SceneResources& caches, PartAppearances& shownParts);
    ~BodyOverlays();

    void Rebuild();
    void Queue(RenderQueue& queue) const;
    // Of the collision volumes that stand in for the bricks.
    unsigned CountTriangles() const;

private:
    struct Record {
        RefPointer<RigidElement> body;
        // In its frame.
        BasicArray<PlacedMesh> volumes, marks, edges;
    };

    void AddDebugInfo(const RigidElement& body, unsigned flags, DebugColors& colors, BasicArray<PlacedMesh>& meshes);
    void AddEdges(const RigidElement& body, BasicArray<PlacedMesh>& meshes);

    SceneResources& resources;
    PartAppearances& appearances;
    BasicArray<Record> records;
    // By design.
    BasicMap<unsigned, RefPointer<SingleMesh>> edgeLines;
};
}
