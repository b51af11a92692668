#pragma once

namespace PLOQ {
class Camera;
class Scene;
struct BoundingBox;
struct Vector2;

// Goes as near as it can, without turning, so that a picture of that size shows the whole scene. Before an empty one it
// takes the place where a new model begins.
void FitCamera(Camera& camera, const Scene& scene, const Vector2& size);
// The widest frame (Camera::SetFrameAspect) that holds the box from top to bottom, with some room.
float FindFrameAround(const BoundingBox& box, const Camera& camera);
// Width by height. A control that has no size yet counts as a square.
float GetAspect(const Vector2& size);
}
