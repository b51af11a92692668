#pragma once
#include "Foundation/Matrix3D.h"
#include "Foundation/Ray.h"
#include "Foundation/RefPointer.h"
#include <optional>

namespace PLOQ {
class Mesh;
class Render;

// Three axes of length 1 by which the user moves a point: along the one that is grabbed, or, while Space is held, in
// the plane across it. Rays have length 1.
struct AxisHandle {
    struct Grip {
        int axis;
        Vector3 point;  // in the handle's frame
        float distance; // from the ray's origin
    };
    // The nearest one.
    std::optional<Grip> FindGrip(const Ray& ray) const;
    // Brings the grip to the ray. False, and it stays, when the ray runs along the axis or the plane.
    bool DragTo(const Grip& grip, const Ray& ray);

    Matrix3D transform;
};

// Draws handles: solid where they can be seen, and faint through bricks.
class AxisHandleView {
public:
    AxisHandleView();
    ~AxisHandleView();
    // False when the renderer fails.
    [[nodiscard]] bool Initialise(Render& render);

    // In OnRender3D; with a white line to the point that it pulls at, if there is one.
    void Draw(Render& render, const AxisHandle& handle, const std::optional<Vector3>& pulled = std::nullopt) const;
    // Solid, whatever is nearer.
    void DrawInFrontOfAll(Render& render, const AxisHandle& handle) const;

private:
    RefPointer<Mesh> axisMesh, lineMesh;
};
}
