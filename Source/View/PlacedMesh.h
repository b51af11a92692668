#pragma once
#include "Foundation/Matrix3D.h"
#include "Render/SingleMesh.h"

namespace PLOQ {
struct PlacedMesh {
    RefPointer<SingleMesh> mesh;
    Matrix3D transform;

    // As if all its indices were corners of triangles. 0 without a mesh.
    unsigned CountTriangles() const;
};
}
