#pragma once
#include "Model/Element.h"
#include "View/PartAppearances.h"
#include "View/PlacedMesh.h"

namespace PLOQ {
class BrickGeometry;

// The strings, hoses and chains of a view, each with meshes of its own that are bent to its elements.
class FlexibleParts {
public:
    FlexibleParts(SceneResources& caches, const PartAppearances& shownParts);
    ~FlexibleParts();

    // Makes its meshes anew, or drops them when it is absent. It is kept alive meanwhile.
    void Renew(Part& part);
    BasicArray<RefPointer<Part>> GetParts() const;
    // Bends those whose elements have moved.
    void FollowMoves();
    // One of those that the graphics card had no room for.
    void RenewRefused();

    void Queue(RenderQueue& queue, const Vector3& eye, float fadedOpacity) const;
    unsigned CountTriangles() const;

private:
    struct FlexSurface {
        const BrickGeometry* geometry;
        // On one buffer; the second may be null.
        RefPointer<SingleMesh> mesh, decalMesh;
    };
    struct Record {
        RefPointer<Part> part;
        PartRole role;
        BasicArray<Matrix3D> boneTransforms;
        BasicArray<FlexSurface> surfaces;
        bool isRefused = false;
    };

    SceneResources& resources;
    const PartAppearances& appearances;
    BasicMap<const Part*, Record> records;
};
}
