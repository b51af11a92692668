/*
 * Turns the debug output of the physics scene and the edge paths of a design into coloured meshes.
 * The Describe functions flatten points, lines and triangles into vertex lists, two vertices for a
 * line and three for a triangle, and CreateColoredMesh makes the meshes. Lines get the silhouette
 * material, triangles the default one.
 */
#include "View/DebugMeshes.h"
#include "Catalogue/Primitive.h"
#include "Physics/PhysicsSceneDebugInfo.h"
#include "Render/SimpleMeshes.h"
#include "View/SceneResources.h"
#include <span>

namespace PLOQ {
static RefPointer<SingleMesh> CreateLines(const ColoredVertices& lines, SceneResources& resources) {
    return CreateColoredMesh(resources.GetRender(), lines, resources.GetSilhouetteMaterial(), false);
}

// Two crosses on each.
static ColoredVertices DescribePoints(std::span<const PhysicsSceneDebugInfo::Point> points) {
    // Two arms lie in the XY plane, two in the XZ plane. Each gives one line through the point, so
    // a point takes 8 vertices: at (1, 2, 3) the first arm runs from (1.5, 2.5, 3) to (0.5, 1.5,
    // 3).
    static const Vector3 arms[] = {Vector3(0.5f, 0.5f, 0), Vector3(0.5f, -0.5f, 0), Vector3(0.5f, 0, 0.5f),
                                   Vector3(0.5f, 0, -0.5f)};
    ColoredVertices crosses;
    for (const auto& [position, color] : points)
        for (const Vector3& arm : arms) {
            crosses.Add(position + arm, color);
            crosses.Add(position - arm, color);
        }
    return crosses;
}

static ColoredVertices DescribeLines(std::span<const PhysicsSceneDebugInfo::Line> lines) {
    ColoredVertices ends;
    for (const auto& [start, end, color] : lines) {
        ends.Add(start, color);
        ends.Add(end, color);
    }
    return ends;
}

static ColoredVertices DescribeTriangles(std::span<const PhysicsSceneDebugInfo::Triangle> triangles) {
    ColoredVertices corners;
    corners.type = PrimitiveType::Triangles;
    for (const PhysicsSceneDebugInfo::Triangle& triangle : triangles)
        for (int corner = 0; corner < 3; ++corner) {
            corners.Add(triangle.corners[corner], triangle.color);
            // One normal for each corner, in step with the vertices.
            corners.normals.PushBack(triangle.normals[corner]);
        }
    return corners;
}

void BuildPhysicsDebugMeshes(const PhysicsSceneDebugInfo& info, SceneResources& resources,
                             BasicArray<PlacedMesh>& meshes) {
    const ColoredVertices triangles = DescribeTriangles({info.GetTriangles(), std::size_t(info.GetTriangleCount())});
    // A kind with nothing in it yields no mesh and is skipped, so a mesh's place in the list
    // doesn't tell its kind.
    for (const RefPointer<SingleMesh>& mesh :
         {CreateLines(DescribePoints({info.GetPoints(), std::size_t(info.GetPointCount())}), resources),
          CreateLines(DescribeLines({info.GetLines(), std::size_t(info.GetLineCount())}), resources),
          CreateColoredMesh(resources.GetRender(), triangles, resources.GetDefaultMaterial(), false)})
        if (mesh)
            meshes.PushBack({mesh, {}});
}

RefPointer<SingleMesh> BuildEdgeLines(const Primitive& design, SceneResources& resources) {
    ColoredVertices lines;
    // Starting at 1 makes a line for each pair of neighbours: a path of 4 points gives 3 lines,
    // one of 0 or 1 points gives none.
    for (const Primitive::Path& path : design.paths)
        for (unsigned end = 1; end < path.points.Size(); ++end) {
            lines.Add(path.points[end - 1], Color::Red());
            lines.Add(path.points[end], Color::Red());
        }
    return CreateLines(lines, resources);
}
}
