/*
 * Finds the axis that a ray grabs, moves the handle with the ray, and draws it. FindGrip stores
 * the grabbed point in the handle's frame and DragTo takes it back into the world with the present
 * transform, so one grip serves for a whole drag. Drawing leaves the line width at 1 and the depth
 * test on, whatever they were before.
 */
#include "Editing/Tools/AxisHandle.h"
#include "Foundation/Lines.h"
#include "Foundation/Plane.h"
#include "Foundation/RayHits.h"
#include "Platform/Window.h"
#include "Render/ColoredMaterial.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "Render/SimpleMeshes.h"
#include "View/MarkerMeshes.h"

namespace PLOQ {
static Vector3 GetAxis(const Matrix3D& transform, int axis) {
    return axis == 0 ? transform.GetAxisX() : axis == 1 ? transform.GetAxisY() : transform.GetAxisZ();
}

std::optional<AxisHandle::Grip> AxisHandle::FindGrip(const Ray& ray) const {
    constexpr float radius = 0.1f;
    std::optional<Grip> nearest;
    for (int axis = 0; axis < 3; ++axis) {
        const Vector3 along = GetAxis(transform, axis);
        Vector3 hit;
        // The cylinder is given by its middle and half its length: for an unturned handle at x =
        // 2, the x axis has its middle at 2.5 and reaches from 2 to 3.
        if (!IntersectRayCylinder(ray, transform.GetPosition() + along / 2, along, 0.5f, radius, hit))
            continue;
        Grip grip{axis, hit - transform.GetPosition(), Vector3::Distance(ray.origin, hit)};
        transform.InverseRotateVector(grip.point);
        if (!nearest || grip.distance < nearest->distance)
            nearest = grip;
    }
    return nearest;
}

bool AxisHandle::DragTo(const Grip& grip, const Ray& ray) {
    const Vector3 grabbed = transform.TransformPoint(grip.point), along = GetAxis(transform, grip.axis);
    Vector3 place, onRay;
    float s, t;
    // With Space, the plane has the axis as its normal, so nothing moves along it. Otherwise
    // `place` is the point of the axis line nearest to the ray: grabbed at x = 2.3 and nearest at
    // 3.1, the handle moves by 0.8.
    if (Window::IsKeyDown(Key::Space)
            ? !IntersectLinePlane(ray.origin, ray.direction, Plane(along, grabbed), place)
            : !ClosestPointsOfLines(ray.origin, ray.At(1), grabbed, grabbed + along, onRay, place, s, t))
        return false;
    transform.Translate(place - grabbed);
    return true;
}

AxisHandleView::AxisHandleView() = default;

AxisHandleView::~AxisHandleView() = default;

bool AxisHandleView::Initialise(Render& render) {
    const RefPointer<Material> material(new FilledMaterial(GetMarkerColors()));
    axisMesh = CreateAxesMesh(render, {1, 0, 0, 0.5f}, {0, 1, 0, 0.5f}, {0, 0, 1, 0.5f}, material.Get(), false);
    ColoredVertices diagonal;
    diagonal.Add({0, 0, 0}, {1, 1, 1, 0.5f});
    diagonal.Add({1, 1, 1}, {1, 1, 1, 0.5f});
    lineMesh = CreateColoredMesh(render, diagonal, material.Get(), false);
    return axisMesh && lineMesh;
}

void AxisHandleView::Draw(Render& render, const AxisHandle& handle, const std::optional<Vector3>& pulled) const {
    RenderQueue& queue = *render.GetRenderQueue(0);
    const auto drawWith = [&](auto add) {
        if (pulled) {
            // Scales the diagonal so that it ends at the handle: from (1, 0, 2) to a handle at (4,
            // 0, 2), the scale is (3, 0, 0).
            const Vector3 way = handle.transform.GetPosition() - *pulled;
            Matrix3D stretched;
            stretched.SetScale(way.x, way.y, way.z);
            stretched.SetPosition(*pulled);
            (queue.*add)(lineMesh.Get(), stretched, 0, 0, 1);
        }
        (queue.*add)(axisMesh.Get(), handle.transform, 0, 0, 1);
        DrawMarkers(render, queue);
    };
    render.SetLineWidth(3);
    // This pass shows through bricks, and the next one draws over it where nothing is nearer.
    // DrawMarkers belongs inside `drawWith`, as each pass needs its own depth setting.
    render.EnableDepthTest(false);
    drawWith(&RenderQueue::AddTransparent);
    render.EnableDepthTest(true);
    drawWith(&RenderQueue::Add);
    render.SetLineWidth(1);
}

void AxisHandleView::DrawInFrontOfAll(Render& render, const AxisHandle& handle) const {
    RenderQueue& queue = *render.GetRenderQueue(0);
    queue.Add(axisMesh.Get(), handle.transform, 0, 0, 1);
    render.SetLineWidth(3);
    render.EnableDepthTest(false);
    DrawMarkers(render, queue);
    render.EnableDepthTest(true);
    render.SetLineWidth(1);
}
}
