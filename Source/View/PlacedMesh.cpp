/*
 * Derives the triangle count from the index count: 36 indices give 12.
 */
#include "View/PlacedMesh.h"
#include "Render/VertexBuffer.h"

namespace PLOQ {
unsigned PlacedMesh::CountTriangles() const {
    return mesh ? mesh->GetVertexBuffer()->GetIndexCount() / 3 : 0;
}
}
