#include "Editing/CameraFitting.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Render/Camera.h"
#include <array>

namespace PLOQ {
float GetAspect(const Vector2& size) {
    return size.x > 0 && size.y > 0 ? size.x / size.y : 1;
}

static std::array<Vector3, 8> GetCorners(const BoundingBox& box) {
    std::array<Vector3, 8> corners;
    for (unsigned i = 0; i < corners.size(); ++i)
        corners[i] = {i & 4 ? box.maximum.x : box.minimum.x, i & 2 ? box.maximum.y : box.minimum.y,
                      i & 1 ? box.maximum.z : box.minimum.z};
    return corners;
}

float FindFrameAround(const BoundingBox& box, const Camera& camera) {
    constexpr float room = 1.05f;
    // A frame of aspect a reaches tan(field of view / 2) / a above and below the line of sight, at a distance of 1.
    float steepest = 1e-6f;
    for (const Vector3& corner : GetCorners(box)) {
        const Vector3 seen = camera.GetViewMatrix().TransformPoint(corner);
        if (seen.z >= 0)
            return 0;
        steepest = Max(steepest, Abs(seen.y / seen.z));
    }
    return Tan(camera.GetFieldOfView() / 2) / (steepest * room);
}

// What a picture of the whole model must hold.
static BasicArray<Sphere> FindOutline(const Scene& scene) {
    constexpr float margin = 0.025f;
    // A brick has a hundred points that collide. Where it is only a few pixels large, its box does as well.
    constexpr unsigned mostElementsInDetail = 1500;
    BasicArray<Sphere> outline;
    if (scene.GetPrimitiveElements().Size() <= mostElementsInDetail) {
        BasicArray<Scene::CollisionVolumePoint> points;
        scene.GetCollisionVolumePoints(points, margin);
        for (const auto& [position, radius] : points)
            outline.PushBack({position, radius});
        return outline;
    }
    outline.Reserve(8 * scene.GetPrimitiveElements().Size());
    for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements()) {
        const Matrix3D world = element->GetWorldTransform();
        for (const Vector3& corner : GetCorners(element->GetBone().bounds))
            outline.PushBack({world.TransformPoint(corner), margin});
    }
    return outline;
}

void FitCamera(Camera& camera, const Scene& scene, const Vector2& size) {
    if (scene.IsEmpty()) {
        camera.LookAt({40, 40, 40}, {}, camera.GetUp());
        return;
    }
    const BasicArray<Sphere> spheres = FindOutline(scene);
    if (spheres.IsEmpty())
        return;
    // Into the frame, so that it stays whole when a wide view gets narrower.
    const float aspect = Min(GetAspect(size), camera.GetFrameAspect());
    camera.ZoomToFit(scene.GetBoundingBox(Element::Bounds::Exact).Center(), spheres, aspect, 1);
    camera.UpdateViewMatrix();
}
}
