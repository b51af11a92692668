/*
 * Keeps the drawn bricks as a texture, so that a buffered frame only copies it.
 * StartPaintingIfStale begins a new painting, PaintSome adds bricks to it, and only a complete one
 * replaces `picture`. A small model is painted whole in BeginBufferedDraw, a large one piece by
 * piece in Update, for which the control attaches itself to the main updater. While `editedAtMs`
 * is set, no painting starts.
 */
#include "View/WholeModelControl.h"
#include "Foundation/Clock.h"
#include "UI/ControlDrawContext.h"
#include "View/SceneImage.h"
#include "View/SceneResources.h"

namespace PLOQ {
bool WholeModelControl::IsLarge() const {
    // A few hundredths of a second without a graphics card.
    constexpr unsigned mostAtOnce = 150'000;
    return GetBrickDraw().CountTriangles() > mostAtOnce;
}

void WholeModelControl::OnModelEdited() {
    if (!IsBuffered() || !IsLarge())
        return ResetGeometry();
    // A painting under way would show the model before the edit. Each further edit sets the time
    // anew and so prolongs the wait.
    painting.reset();
    editedAtMs = GetMilliseconds();
    SetSubject(MainUpdater::Instance().Get());
}

bool WholeModelControl::IsPictureUpToDate() const {
    return picture && !isStale && !painting && !editedAtMs;
}

// `picture` stays, so that Draw has something to show until the next painting is complete.
void WholeModelControl::ForgetGeometry() {
    painting.reset();
    editedAtMs.reset();
    isStale = true;
    ModelControl::ForgetGeometry();
}

void WholeModelControl::RequestPicture() {
    isStale = true;
    if (IsBuffered() && IsLarge())
        SetSubject(MainUpdater::Instance().Get());
    else
        ModelControl::RequestPicture();
}

// Without asking for a frame, which would show nothing new: beside a large group, the scene is slow to draw as well.
void WholeModelControl::RenewGeometry() {
    ForgetGeometry();
    if (IsBuffered() && IsEffectivelyVisible())
        RequestGeometry();
    // A control that couldn't ask for its geometry now does so in its next buffered draw.
    if (GetState() == State::Empty)
        Invalidate();
}

void WholeModelControl::Update() {
    constexpr unsigned pauseMs = 500;
    if (editedAtMs) {
        // After edits at 1000 and 1300 ms, the first update from 1800 ms on renews the geometry.
        if (GetMilliseconds() - *editedAtMs >= pauseMs)
            RenewGeometry();
        return;
    }
    StartPaintingIfStale();
    // With nothing to paint it leaves the updater, until SetSubject attaches it again.
    if (painting)
        PaintBetweenFrames();
    else
        Detach();
}

Vector2 WholeModelControl::GetPictureSize() const {
    const Vector2& scale = GetBufferFormat().resolutionScale;
    return {RoundToPixel(GetSize().x * scale.x), RoundToPixel(GetSize().y * scale.y)};
}

// Null when the renderer has none.
static RefPointer<Texture> CreateTargetWithOwnDepth(Render& render, unsigned width, unsigned height) {
    Texture::DepthBufferCreateArgs2D args;
    args.width = width;
    args.height = height;
    const RefPointer<Texture> target = CreateImageTarget(render, width, height), depth = render.CreateTexture(args);
    if (!target || !depth)
        return nullptr;
    render.SetDepthBuffer(target.Get(), depth.Get());
    return target;
}

// One that is under way is finished first, or nothing would be seen of a model that is being turned.
void WholeModelControl::StartPaintingIfStale() {
    const Vector2 size = GetPictureSize();
    // A control of another size needs a new picture even if the model is the same.
    const bool isWanted = isStale || !picture || picture->GetSize() != size;
    if (!isWanted || painting || editedAtMs || GetState() != State::Ready || !GetBuffer() || !Rect(size).HasArea())
        return;
    // Others draw with the shared depth buffer between two updates.
    const auto create = IsLarge() ? CreateTargetWithOwnDepth : CreateImageTarget;
    const RefPointer<Texture> target =
        create(resources.GetRender(), static_cast<unsigned>(size.x), static_cast<unsigned>(size.y));
    // Without a target the old picture goes as well, and Draw falls back to ModelControl::Draw.
    if (!target) {
        picture = nullptr;
        InvalidateUnlessDrawing();
        return;
    }
    // The angles and the order are kept for the whole painting, so that all its steps show the
    // same view even if the model is turned meanwhile.
    painting = {target, GetViewAngles(), GetBrickDraw().ListInDrawingOrder(GetEye(GetViewAngles()))};
    // Cleared at the start and not at the end: a RequestPicture during the painting sets it again,
    // and another painting follows this one.
    isStale = false;
    SetSubject(MainUpdater::Instance().Get());
}

void WholeModelControl::PaintSome() {
    constexpr unsigned budgetMicroseconds = 6000, trianglesAtATime = 10'000;
    const std::uint64_t start = GetMicroseconds();
    Render& render = resources.GetRender();
    SetUpTarget(render, painting->target.Get(), Rect(painting->target->GetSize()));
    // Later steps must keep the colours and depths of the earlier ones.
    if (painting->paintedCount == 0) {
        render.SetClearColor(Color::Transparent());
        render.Clear(Render::ColorBuffer | Render::DepthBuffer | Render::StencilBuffer);
    }
    const auto isDone = [this] { return painting->paintedCount == painting->order.Size(); };
    const auto queueNext = [&](RenderQueue& queue, const Vector3& eye) {
        // The part that passes the limit is still drawn: with 4000 triangles each, three parts are
        // queued at a time.
        for (unsigned triangles = 0; triangles < trianglesAtATime && !isDone();)
            triangles += GetBrickDraw().QueuePart(painting->order[painting->paintedCount++], queue, eye);
    };
    // At least one batch is painted in each call, so that a slow renderer gets on, too. The time
    // counts only for a large model, as a small one must be complete for the frame that is being
    // drawn.
    do {
        RenderParts(render, painting->angles, queueNext);
    } while (!isDone() && (!IsLarge() || GetMicroseconds() - start < budgetMicroseconds));
    if (!isDone())
        return;
    picture = painting->target;
    painting.reset();
    InvalidateUnlessDrawing();
}

void WholeModelControl::PaintBetweenFrames() {
    Render& render = resources.GetRender();
    if (!render.BeginFrame())
        return;
    PaintSome();
    // PaintSome leaves the painting's texture as the target.
    render.SetRenderTarget(nullptr);
    render.EndFrame();
}

void WholeModelControl::EndBuffering() {
    picture = nullptr;
    painting.reset();
    ModelControl::EndBuffering();
}

bool WholeModelControl::BeginBufferedDraw(ControlDrawContext& context) {
    if (GetState() == State::Empty)
        RequestGeometry();
    if (GetState() == State::Empty || GetState() == State::Failed)
        picture = nullptr;
    StartPaintingIfStale();
    // Before the base class goes on, so that Draw already finds the new picture.
    if (painting && !IsLarge())
        PaintSome();
    return ModelControl::BeginBufferedDraw(context);
}

void WholeModelControl::Draw(ControlDrawContext& context) {
    if (!IsBuffered() || !(picture || painting || editedAtMs))
        return ModelControl::Draw(context);
    RenderControl::Draw(context);
    if (picture)
        context.DrawBuffer(Rect(GetSize()), *picture, picture->GetSize());
    else
        DrawSign(context);
}

void WholeModelControl::OnFinalRelease() {
    UpdateObserver::OnFinalRelease();
    ModelControl::OnFinalRelease();
}
}
