#pragma once
#include "Catalogue/AbstractBrick.h"
#include "Catalogue/BrickGeometry.h"
#include "Foundation/RefPointer.h"

// What scenes keep to build batches from; see GeometryPatch.h.
namespace PLOQ {
// Something that can cover pieces of a brick: a knob, say, that another brick sits on.
class ClipObject {
public:
    // Of the piece: what can still be seen.
    enum class Visibility { None, Partial, Whole };

    virtual Visibility Test(bool detailed, int value, unsigned data) const = 0;

protected:
    ~ClipObject() = default;
};

// A part of a mesh that is left out when nobody can see it.
struct GeometryPiece {
    struct ClipTest {
        unsigned clipObject = 0; // its place in the element's list
        int value = 0;
        unsigned data = 0;
    };

    unsigned kinds = 0;
    unsigned firstVertex = 0, vertexCount = 0;
    unsigned firstIndex = 0, indexCount = 0;
    // Takes its place when it is partly covered. Its round edges are in the tables of the whole mesh. Null when there
    // is none.
    RefPointer<BrickGeometry> partial;
    // Seen is what every group lets through; a group lets through the most of what one of its tests does.
    BasicArray<BasicArray<ClipTest>> clipGroups;
};

// Those that the file of a mesh lists: see "Pieces" in Content/README.md. A clip object is a connection field, and a
// test's value one of its cells. None when there is no list, or when it doesn't fit the mesh.
BasicArray<GeometryPiece> ReadGeometryPieces(const BrickGeometry& geometry);

struct CachedFaceGeometry {
    RefPointer<BrickGeometry> geometry;
    // Empty for a mesh that is drawn as a whole.
    BasicArray<GeometryPiece> pieces;
};

// The meshes of each design, by face.
using GeometryCache = BasicMap<unsigned, BasicArray<CachedFaceGeometry>>;

struct SceneElementRecord {
    // Tells the design, and the material and decoration of each face.
    const AbstractPart* part = nullptr;
    bool isHidden = false;
    BasicArray<const ClipObject*> clipObjects;
};
}
