/*
 * Shows bricks as a thumbnail that loads itself when it is first drawn. Draw finds the state Empty
 * and calls RequestGeometry; the loader later calls OnLazyLoadComplete, which fills brickDraw
 * through AddParts and settles the state, and a further Draw renders the model or a sign.
 * ResetGeometry leads back to Empty. The camera is worked out anew for each picture from the view
 * angles and the sphere around the bricks, so turning the model needs no new meshes.
 */
#include "View/ModelControl.h"
#include "Catalogue/BrickDatabase.h"
#include "Foundation/Sphere.h"
#include "Render/RenderQueue.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"
#include "View/SceneImage.h"
#include "View/SceneResources.h"

namespace PLOQ {
ModelControl::ModelControl(ControlManager& controlManager, SceneResources& caches, MaterialSet set)
    : RenderControl(controlManager), resources(caches), materialSet(set), brickDraw(caches) {}

ModelControl::~ModelControl() {
    // The loader holds a bare pointer to this object as its callback, so the request must not
    // outlive it.
    CancelRequest();
}

void ModelControl::MakeInteractive() {
    AddBehaviour(TakesMouseInput);
    SetActive(true);
    SetEnable(true);
    SetVisible(true);
    SetTransparent(true);
}

void ModelControl::CancelRequest() {
    if (requestId != 0)
        resources.CancelLazyLoad(std::exchange(requestId, 0));
}

void ModelControl::ForgetGeometry() {
    CancelRequest();
    brickDraw.Clear();
    state = State::Empty;
}

void ModelControl::ResetGeometry() {
    ForgetGeometry();
    Invalidate();
}

void ModelControl::RequestGeometry() {
    LazyLoadData needs;
    ListNeeds(needs);
    // The state stays Empty, so the next Draw asks for the needs again.
    if (needs.designs.IsEmpty())
        return;
    needs.materialSet = materialSet;
    needs.callback = this;
    // Set before the request, because the callback may run inside it when everything is loaded.
    // The state is then already settled, and the id that comes back is 0.
    state = State::Loading;
    requestId = resources.RequestLazyLoad(needs);
}

bool ModelControl::OnLazyLoadComplete(const LazyLoadData&) {
    // RenderModelToImage calls this method while a request may still be waiting. Withdrawing it
    // keeps the loader from making the same parts a second time.
    CancelRequest();
    brickDraw.Clear();
    state = !AddParts(brickDraw, materialSet) ? State::Failed : brickDraw.IsEmpty() ? State::Empty : State::Ready;
    // AddParts may have added some parts before it failed; half a model is not shown.
    if (state == State::Failed)
        brickDraw.Clear();
    RequestPicture();
    return state != State::Failed;
}

Vector2 ModelControl::GetDefaultViewAngles() {
    return {BrickDatabase::DefaultCameraLatitude, BrickDatabase::DefaultCameraLongitude};
}

void ModelControl::SetViewAngles(const Vector2& angles) {
    if (angles == viewAngles)
        return;
    viewAngles = angles;
    RequestPicture();
}

void ModelControl::MousePressed(const Vector2& point, int button) {
    if (button == RightButton)
        lastMouse = point;
    RenderControl::MousePressed(point, button);
}

void ModelControl::MouseMoved(const Vector2& point) {
    constexpr float radiansPerPixel = 0.025f, steepest = HalfPi - 0.001f;
    // The way is the old point minus the new one: a drag of 10 pixels to the right gives way.x =
    // -10 and turns the yaw by -0.25. The point is also noted while no button is down. The pitch
    // stops just short of straight up and down, and the yaw has no limit.
    const Vector2 way = std::exchange(lastMouse, point) - point;
    if (IsButtonPressed(RightButton))
        SetViewAngles({std::clamp(viewAngles.x + way.y * radiansPerPixel, -steepest, steepest),
                       viewAngles.y + way.x * radiansPerPixel});
    RenderControl::MouseMoved(point);
}

void ModelControl::Draw(ControlDrawContext& context) {
    RenderControl::Draw(context);
    // The request may be answered at once, so the state is read again below and the model can
    // appear in this same frame. After a failure nothing is asked for until ResetGeometry.
    if (state == State::Empty)
        RequestGeometry();
    if (state == State::Loading || state == State::Failed)
        DrawSign(context);
    if (state != State::Ready)
        return;
    context.SetViewport(ViewportMode::ThreeD);
    // The colours stay, but depths left by earlier drawing could hide parts of the model.
    context.GetRender().Clear(Render::DepthBuffer | Render::StencilBuffer);
    RenderModel(context.GetRender());
    context.ForgetViewport();
}

void ModelControl::DrawSign(ControlDrawContext& context) {
    if (!signs)
        signs = LoadTextureFromDataFolder("Graphics/EditScreen/ModelCaching.png", context.GetRender());
    if (!signs)
        return;
    context.SetViewport(ViewportMode::TwoD);
    // The picture holds two signs side by side: the one for waiting starts at x = 0, the one for
    // failure at x = 64.
    context.DrawImagePart(Rect(GetSize()), *signs, Rect({state == State::Failed ? 64.0f : 0, 0}, 64, 64));
}

static const SceneLights& GetThumbnailLights() {
    static const SceneLights lights{MakeDirectionalLight(1, 0.7f, Vector3(0, 1, 2) * (1 / std::sqrt(5.0f))),
                                    MakeDirectionalLight(0.15f, 0.15f, {-1.01f, 1.01f, -1.01f}),
                                    MakeDirectionalLight(0.1f, 0.1f, {0.501f, -1.01f, -1.01f})};
    return lights;
}

static constexpr float CameraOpening = Pi / 4;

// From there the sphere just fills the opening.
static float GetCameraDistance(const Sphere& sphere) {
    // The edge of the view touches the sphere, which makes a right angle with the radius there.
    // With an opening of 45 degrees, a radius of 1 gives 1 / sin(22.5°), about 2.61.
    return sphere.radius / Sin(CameraOpening / 2);
}

static Matrix3D GetCameraTurn(const Vector2& angles) {
    Matrix3D turn;
    turn.SetEulerRotation(angles.x, angles.y, 0);
    return turn;
}

Vector3 ModelControl::GetEye(const Vector2& angles) const {
    const Sphere sphere(brickDraw.GetBounds());
    return sphere.center + GetCameraTurn(angles).TransformVector({0, 0, GetCameraDistance(sphere)});
}

void ModelControl::RenderModel(Render& render) const {
    RenderParts(render, viewAngles, [this](RenderQueue& queue, const Vector3& eye) { brickDraw.Queue(queue, eye); });
}

void ModelControl::RenderParts(Render& render, const Vector2& angles,
                               const std::function<void(RenderQueue&, const Vector3&)>& queueParts) const {
    const Vector2 size = render.GetViewport().Size();
    // Without bricks there is no sphere to aim at, and a side of 0 would be divided by below.
    if (brickDraw.IsEmpty() || size.x <= 0 || size.y <= 0)
        return;
    // The sphere around the bricks just fits the shorter side.
    const Sphere sphere(brickDraw.GetBounds());
    const float distance = GetCameraDistance(sphere);
    Matrix3D projection;
    // The near and far planes touch the sphere, which spends the whole depth range on the model:
    // for a radius of 1 they lie at about 1.61 and 3.61.
    projection.SetPerspectiveAspect(CameraOpening, 1, distance - sphere.radius, distance + sphere.radius);
    // Shrinks the picture along the longer side, so that it isn't stretched. In a viewport of 200
    // x 100, x is scaled by 0.5 and y by 1.
    projection[0] *= Min(size.x, size.y) / size.x;
    projection[5] *= Min(size.x, size.y) / size.y;
    const Vector3 eye = GetEye(angles);
    Matrix3D view;
    // The up vector turns with the camera, so it stays at a right angle to the line of sight even
    // when the pitch is steep.
    view.SetLookAt(eye, sphere.center, GetCameraTurn(angles).GetAxisY());

    SetLights(render, GetThumbnailLights());
    render.SetProjectionMatrix(projection);
    render.SetViewMatrix(view);
    RenderQueue& queue = *render.GetRenderQueue(0);
    // Queue 0 belongs to the renderer and is shared. Whatever is still in it would be drawn here
    // too, and it is left empty for the next user.
    queueParts(queue, eye);
    queue.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
    queue.Clear();
    ClearLights(render);
}

bool ModelControl::RenderModelToImage(Bitmap& image, Texture* target) {
    Render& render = resources.GetRender();
    if (image.GetWidth() > render.GetWindowSize().x || image.GetHeight() > render.GetWindowSize().y)
        return false;
    // Makes the meshes now instead of waiting for the loader. A model without parts is no failure:
    // the image then shows only the background.
    if (state != State::Ready && !OnLazyLoadComplete({}))
        return false;
    if (!target)
        GetManager().GetBackgroundRoot().Invalidate();
    return DrawToImage(render, image, target, Color(1, 1, 1, 0), [&] { RenderModel(render); });
}
}
