#pragma once
#include "Foundation/BoundingBox.h"
#include "Foundation/Ray.h"
#include "Foundation/VolumeTree.h"
#include <cstdint>
#include <optional>
#include <span>

namespace PLOQ {
class BrickGeometry;

struct TriangleHit {
    float distance = 0;
    // The first of the triangle's three indices.
    const std::uint32_t* corners = nullptr;
};
// The nearest triangle that shows the ray its front, between the origin and `maxDistance`. It tries them all.
std::optional<TriangleHit> HitTriangles(const Ray& ray, const BasicArray<Vector3>& positions,
                                        std::span<const std::uint32_t> indices, float maxDistance);

// The same for a mesh that never changes, in a time that hardly grows with its size.
class TriangleTree {
public:
    // It outlives the tree.
    explicit TriangleTree(const BrickGeometry& mesh);

    std::optional<TriangleHit> Hit(const Ray& ray, float maxDistance) const;

private:
    struct Box : BoundingBox {
        friend Box Join(Box a, const Box& b) {
            a.Expand(b);
            return a;
        }
        friend float GetCost(const Box& box) { return box.SizeX() + box.SizeY() + box.SizeZ(); }
    };

    const BrickGeometry& geometry;
    // Of short runs of triangles, by their first index.
    VolumeTree<Box> runs;
};
}
