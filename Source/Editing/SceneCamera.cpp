#include "Editing/SceneCamera.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/CameraFitting.h"
#include "Editing/SceneRenderer.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Settings/Preferences.h"

namespace PLOQ {
// A stored camera doesn't tell the shape of the view that it was saved from. In a wide one it would cut the model off.
static constexpr float WidestFrame = 4.0f / 3;

static bool IsOn(const char* preference) {
    return Preferences::Instance()->GetBoolOr(preference, false);
}

static Matrix3D GetPlace(const Camera& camera) {
    Matrix3D place;
    return place.Invert(camera.GetViewMatrix()) ? place : Matrix3D::Identity();
}

SceneCamera::SceneCamera(BrickConnectSceneControl& owner)
    : control(owner), camera(new Camera(0.9f, 1500, 80, 1400, Camera::Mode::Orbit)) {}

SceneCamera::~SceneCamera() = default;

void SceneCamera::OnMoved() {
    control.GetRenderer().UpdateGrid();
    control.Tell(&BrickConnectSceneControlObserver::OnCameraMoved);
}

void SceneCamera::OnResized() {
    if (seen)
        camera->SetFrameAspect(FindFrameInSight());
    camera->SetViewportSize(control.GetSize().x, control.GetSize().y);
    OnMoved();
}

void SceneCamera::OnDrawn() {
    const float aspect = GetAspect(control.GetSize());
    const float aroundModel = FindFrameAround(control.GetScene().GetBoundingBox(Element::Bounds::Kept), *camera);
    if (!seen || !seen->view.AlmostEqual(camera->GetViewMatrix(), 0)) {
        seen = {camera->GetViewMatrix(), aspect, camera->GetFrameAspect(), aroundModel};
    } else if (aroundModel < seen->aroundModel) {
        // It has grown. In a wider shape that was seen before, its top might be cut off.
        seen->aspect = Min(seen->aspect, aspect);
        seen->aroundModel = aroundModel;
    }
}

// Empty room above and below needn't stay: a small model is as large as before when the view has been narrow for a
// while. A tour has other cameras to come.
float SceneCamera::FindFrameInSight() {
    const Scene& scene = control.GetScene();
    if (GetAspect(control.GetSize()) <= seen->aspect || seen->aspect >= seen->frame || scene.IsEmpty())
        return seen->frame;
    const float aroundModel = beforeTour ? 0 : FindFrameAround(scene.GetBoundingBox(Element::Bounds::Exact), *camera);
    return std::clamp(aroundModel, seen->aspect, seen->frame);
}

// The cameras of a tour were made for the view that shows them, however wide it is.
void SceneCamera::ResetFrame() {
    if (beforeTour)
        return;
    seen.reset();
    camera->SetFrameAspect(WidestFrame);
    OnResized();
}

// --- Between screen and world ---

Ray SceneCamera::ScreenToRay(const Vector2& point) const {
    const Matrix3D& projection = camera->GetProjectionMatrix();
    const float x = point.x / Max(control.GetSize().x, 1.0f) * 2 - 1;
    const float y = point.y / Max(control.GetSize().y, 1.0f) * 2 - 1;
    const Matrix3D place = GetPlace(*camera);
    Vector3 direction = place.TransformVector({x / projection[0], -y / projection[5], -1});
    direction.Normalize();
    return {place.GetPosition() + direction * camera->GetNearPlane(), direction};
}

Frustum SceneCamera::ScreenRectToFrustum(Rect rect) const {
    rect.Normalize();
    const auto through = [&](const Vector2& corner) { return ScreenToRay(corner).At(100); };
    Frustum frustum;
    frustum.Set(GetPlace(*camera).GetPosition(), through(rect.Position()), through(rect.CornerX1Y0()),
                through(rect.CornerX1Y1()), through(rect.CornerX0Y1()));
    return frustum;
}

Vector2 SceneCamera::WorldToScreen(const Vector3& point) const {
    const Matrix3D& projection = camera->GetProjectionMatrix();
    const Vector3 seen = camera->GetViewMatrix().TransformPoint(point);
    return {(1 - projection[0] * seen.x / seen.z) * control.GetSize().x / 2,
            (1 + projection[5] * seen.y / seen.z) * control.GetSize().y / 2};
}

// --- Moving ---

void SceneCamera::SetCameraLookAt(const Vector3& position, const Vector3& target, const Vector3& up) {
    camera->LookAt(position, target, up);
    OnMoved();
}

void SceneCamera::SetFocalLength(float focalLengthMm) {
    camera->SetFocalLength(focalLengthMm);
    OnResized();
}

void SceneCamera::RotateCamera(float angle) {
    camera->Rotate(IsOn("InvertedCameraX") ? -angle : angle);
    OnMoved();
}

void SceneCamera::TiltCamera(float angle) {
    if (IsOn("InvertedCameraY"))
        angle = -angle;
    // The camera refuses a step over the pole as a whole; a quick drag shall get as far as a slow one.
    constexpr float steepest = Pi / 2 - 0.005f;
    const float below = (camera->GetPosition() - camera->GetTarget()).Elevation();
    camera->Tilt(std::clamp(below + angle, -steepest, steepest) - below);
    OnMoved();
}

void SceneCamera::ZoomCamera(float distance) {
    camera->Zoom(distance);
    OnMoved();
}

void SceneCamera::PanCamera(const Vector2& from, const Vector2& to) {
    camera->PanHorizontal(from.x, to.x);
    camera->PanVertical(from.y, to.y);
    camera->UpdateViewMatrix();
    OnMoved();
}

void SceneCamera::FocusCameraOnPart(const PrimitiveElement& element, Focus focus) {
    BoundingBox box;
    Matrix3D transform;
    element.GetPart()->GetBounds(box, transform);
    camera->FrameSphere(Sphere(box), transform.TransformPoint(box.Center()), focus == Focus::TurnAndZoom);
    OnMoved();
}

void SceneCamera::FitCameraToScene() {
    ResetFrame();
    FitCameraToBounds(*camera, control.GetSize());
    OnMoved();
}

void SceneCamera::FitCameraToBounds(Camera& fitted, const Vector2& size) const {
    FitCamera(fitted, control.GetScene(), size);
}

void SceneCamera::BeginTour() {
    if (beforeTour)
        return;
    beforeTour.emplace(*camera);
    seen.reset();
    camera->SetFrameAspect(MaxFloat);
    OnResized();
}

void SceneCamera::EndTour() {
    if (!beforeTour)
        return;
    camera->LookAt(beforeTour->GetPosition(), beforeTour->GetTarget(), beforeTour->GetUp());
    camera->SetFrameAspect(beforeTour->GetFrameAspect());
    seen.reset();
    SetFocalLength(beforeTour->GetFocalLength());
    beforeTour.reset();
}

// --- In models ---

// Models come from outside, and a camera that isn't one would show nothing whatever the user does.
static bool IsUsable(const StorageScene2::Camera& stored) {
    const auto isNumber = [](float value) { return Abs(value) < 1e6f; };
    return std::all_of(stored.transformation.m, stored.transformation.m + 16, isNumber) && isNumber(stored.distance) &&
           isNumber(stored.fieldOfView) && stored.fieldOfView >= 1;
}

void SceneCamera::SetCameraFromModel(const StorageScene2& model) {
    if (!model.camera || !IsUsable(*model.camera)) {
        FitCameraToScene();
        return;
    }
    const Matrix3D& place = model.camera->transformation;
    const float distance = model.camera->distance < 0.5f ? 10 : model.camera->distance;
    camera->LookAt(place.GetPosition(), place.TransformPoint({0, 0, -distance}), {0, 1, 0});
    ResetFrame();
    SetFocalLength(model.camera->fieldOfView);
}

void SceneCamera::SaveCameraToModel(StorageScene2& model) const {
    const Camera& saved = GetUsersCamera();
    model.camera = new StorageScene2::Camera;
    model.camera->transformation = GetPlace(saved);
    model.camera->distance = Vector3::Distance(saved.GetPosition(), saved.GetTarget());
    model.camera->fieldOfView = saved.GetFocalLength();
    model.cameras.PushBack(model.camera);
}
}
