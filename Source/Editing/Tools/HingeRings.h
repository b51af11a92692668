#pragma once
#include "Foundation/Ray.h"
#include "Foundation/RefPointer.h"
#include <optional>

namespace PLOQ {
class Mesh;
class Render;
class TurnedJoint;

// The bands of arrows around a joint, one about each of its axes: how they look, and where the mouse meets them. Rays
// have length 1.
class HingeRings {
public:
    static constexpr float Radius = 2;

    // The joint outlives it.
    explicit HingeRings(const TurnedJoint& shown);
    ~HingeRings();
    // False when a picture is missing, or the renderer fails.
    [[nodiscard]] bool Initialise(Render& render);

    // The index of its axis. Of a ball's rings only the near halves count.
    std::optional<int> FindRing(const Ray& ray) const;
    // Where the ray points on a ring about `axis`: from the center, across the axis, of any length but 0.
    std::optional<Vector3> FindDirection(const Ray& ray, const Vector3& axis) const;

    // Through all bricks. The current one has a colour of its own; all are faint but the one that is pointed at.
    void Draw(Render& render, int current, std::optional<int> pointedAt) const;

private:
    struct Band {
        RefPointer<Mesh> outside, inside;
    };
    static bool CreateBand(Render& render, const char* picture, Band& band);
    bool IsOnBand(const Ray& ray, const Vector3& axis) const;
    bool IsNearBand(const Ray& ray, const Vector3& axis) const;

    const TurnedJoint& joint;
    Band plain, selected;
};
}
