#pragma once
#include "Foundation/Frustum.h"
#include "Foundation/Ray.h"
#include "Foundation/Rect.h"
#include "Foundation/RefPointer.h"
#include "Render/Camera.h"
#include <optional>

namespace PLOQ {
class BrickConnectSceneControl;
class PrimitiveElement;
class StorageScene2;

// From where the scene control looks at its model: the eye circles round a target. Whatever moves it here asks for a
// new picture, and the grid follows. Points are pixels of the control, angles radians.
//
// What was seen of the model stays in sight when the control gets wider than it was when the camera last moved: the
// camera's frame is narrowed as far as that takes, until the view is next set as a whole, by fitting it or by a stored
// camera. Back in its old shape, the control shows the old picture, unless the model has grown since then.
class SceneCamera {
public:
    explicit SceneCamera(BrickConnectSceneControl& owner);
    ~SceneCamera();

    const Camera& GetCamera() const { return *camera; }
    const Vector3& GetCameraPosition() const { return camera->GetPosition(); }
    const Vector3& GetCameraTarget() const { return camera->GetTarget(); }
    const Vector3& GetCameraUp() const { return camera->GetUp(); }

    // Starts on the near plane; the direction has length 1. What is farther along it than GetRayLength isn't seen.
    Ray ScreenToRay(const Vector2& point) const;
    float GetRayLength() const { return camera->GetFarPlane() - camera->GetNearPlane(); }
    Frustum ScreenRectToFrustum(Rect rect) const;
    // For a point in front of the eye.
    Vector2 WorldToScreen(const Vector3& point) const;

    void SetCameraLookAt(const Vector3& position, const Vector3& target, const Vector3& up);
    void SetFocalLength(float focalLengthMm);
    // The preferences "InvertedCameraX" and "InvertedCameraY" turn these two round. Tilting stops before the poles.
    void RotateCamera(float angle);
    void TiltCamera(float angle);
    // Towards the target.
    void ZoomCamera(float distance);
    // Moves the picture under the mouse from one point to another.
    void PanCamera(const Vector2& from, const Vector2& to);
    enum class Focus { Turn, TurnAndZoom };
    void FocusCameraOnPart(const PrimitiveElement& element, Focus focus);
    void FitCameraToScene();
    // Any camera, for a picture of that size.
    void FitCameraToBounds(Camera& fitted, const Vector2& size) const;

    // While the program leads the camera about, as a guide does, the user's own view is kept: it is the one that is
    // saved, and it comes back afterwards.
    void BeginTour();
    void EndTour();
    const Camera& GetUsersCamera() const { return beforeTour ? *beforeTour : *camera; }

    // Without a stored camera it shows the whole model.
    void SetCameraFromModel(const StorageScene2& model);
    void SaveCameraToModel(StorageScene2& model) const;

    // The control passes these on.
    void OnResized();
    void OnDrawn();

private:
    void OnMoved();
    float FindFrameInSight();
    // For a view that is set as a whole.
    void ResetFrame();

    BrickConnectSceneControl& control;
    const RefPointer<Camera> camera;
    std::optional<Camera> beforeTour;
    // The first picture since the camera moved. Between two layouts the control takes shapes that nobody sees.
    struct Seen {
        Matrix3D view;
        float aspect, frame;
        float aroundModel; // the frame that would hold the model's whole height
    };
    std::optional<Seen> seen;
};
}
