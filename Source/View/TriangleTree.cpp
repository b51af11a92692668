/*
 * Finds the nearest triangle that a ray hits. HitTriangles tries each triangle of an index list;
 * TriangleTree puts boxes around runs of 32 triangles and calls it for the runs whose box the ray
 * meets. The tree keeps pointers into the mesh's indices, so these must not move while it lives.
 */
#include "View/TriangleTree.h"
#include "Catalogue/BrickGeometry.h"
#include "Foundation/RayHits.h"

namespace PLOQ {
// Triangles that follow each other in a mesh mostly lie together.
static constexpr std::size_t IndicesInRun = 3 * 32;

std::optional<TriangleHit> HitTriangles(const Ray& ray, const BasicArray<Vector3>& positions,
                                        std::span<const std::uint32_t> indices, float maxDistance) {
    std::optional<TriangleHit> hit;
    for (std::size_t first = 0; first + 3 <= indices.size(); first += 3) {
        const std::uint32_t* corners = &indices[first];
        float distance, u, v;
        // The strict comparison with maxDistance keeps the earlier of two triangles at the same
        // distance.
        if (IntersectRayTriangle(ray, positions[corners[0]], positions[corners[1]], positions[corners[2]], distance, u,
                                 v) &&
            distance >= 0 && distance < maxDistance) {
            hit = {distance, corners};
            maxDistance = distance;
        }
    }
    return hit;
}

static std::span<const std::uint32_t> GetRun(const BrickGeometry& geometry, const std::uint32_t* first) {
    // The last run may be shorter: of 300 indices, the runs start at 0, 96, 192 and 288, and the
    // last has 12.
    return {first, std::min<std::size_t>(IndicesInRun, geometry.indices.end() - first)};
}

TriangleTree::TriangleTree(const BrickGeometry& mesh) : geometry(mesh) {
    for (std::size_t first = 0; first < geometry.GetIndexCount(); first += IndicesInRun) {
        Box box{BoundingBox::Empty()};
        for (const std::uint32_t index : GetRun(geometry, &geometry.indices[first]))
            box.Expand(geometry.positions[index]);
        // A flat box must not slip through the rounding of the test.
        constexpr float margin = 0.001f;
        box.minimum = box.minimum.AddScalar(-margin);
        box.maximum = box.maximum.AddScalar(margin);
        runs.Add(box, const_cast<std::uint32_t*>(&geometry.indices[first]));
    }
}

// The stretches of the ray between each two opposite sides have something in common.
static bool Meets(const Ray& ray, const BoundingBox& box, float maxDistance) {
    float from = 0, to = maxDistance;
    for (int axis = 0; axis < 3; ++axis) {
        const float origin = ray.origin.Data()[axis], direction = ray.direction.Data()[axis];
        const float low = box.minimum.Data()[axis] - origin, high = box.maximum.Data()[axis] - origin;
        // A ray parallel to these sides lies between them along its whole length or misses the
        // box; dividing by zero would tell nothing.
        if (direction == 0) {
            if (low > 0 || high < 0)
                return false;
            continue;
        }
        // With an origin of 0, a direction of 2 and sides at 4 and 10, the stretch goes from 2 to
        // 5.
        from = Max(from, (direction > 0 ? low : high) / direction);
        to = Min(to, (direction > 0 ? high : low) / direction);
    }
    return from <= to;
}

std::optional<TriangleHit> TriangleTree::Hit(const Ray& ray, float maxDistance) const {
    std::optional<TriangleHit> nearest;
    runs.ForEach([&](const Box& box) { return Meets(ray, box, maxDistance); },
                 [&](void* first) {
                     const auto run = GetRun(geometry, static_cast<const std::uint32_t*>(first));
                     if (const auto hit = HitTriangles(ray, geometry.positions, run, maxDistance)) {
                         nearest = hit;
                         // The box test shares this variable, so boxes that begin beyond the hit
                         // are passed over from now on.
                         maxDistance = hit->distance;
                     }
                     return true;
                 });
    return nearest;
}
}
