/*
 * Draws the frames of a scene control, and images of its scene off the screen. Changes mostly just
 * drop what was derived from the old state and ask for a redraw; the next Draw then measures,
 * builds and fits what it needs. Draw first settles whether the post-processing effect can be
 * used, then fills the render queues, lets the observers add to them, and draws them. With an
 * effect the brick surfaces have a queue of their own, which the effect works on; without one
 * everything shares a single queue. The effect's recorded size links the window and the images:
 * setting it to zero makes the next frame fit the effect again.
 */
#include "Editing/SceneRenderer.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/DeveloperDisplays.h"
#include "Editing/QMZSkybox.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneSelection.h"
#include "Editing/Scenery.h"
#include "Foundation/Clock.h"
#include "Foundation/TraceHook.h"
#include "Model/Brick.h"
#include "Model/Part.h"
#include "Model/Scene.h"
#include "Program/QMZApplication.h"
#include "Render/PostProcessingEffect.h"
#include "Render/RenderQueue.h"
#include "Render/SimpleMeshes.h"
#include "Storage/SafeSave.h"
#include "UI/ControlDrawContext.h"
#include "View/Grid.h"
#include "View/MarkerMeshes.h"
#include "View/SceneImage.h"
#include "View/SceneView.h"

namespace PLOQ {
// `currentGrid` is one of the two grids from here on, so it is used without a null check.
SceneRenderer::SceneRenderer(BrickConnectSceneControl& owner)
    : control(owner), view(new SceneView(owner.GetSceneManager())), visibleGrid(new DynamicGrid), noGrid(new NoneGrid),
      currentGrid(visibleGrid.Get()) {}

// The application's list can hold the effect beyond this renderer's life, so its render targets
// are released here and not left to its destructor.
SceneRenderer::~SceneRenderer() {
    if (skybox)
        skybox->SetShown(false);
    if (effect)
        effect->ReleaseRenderTargets();
}

bool SceneRenderer::Initialise() {
    return visibleGrid->Initialise(control.GetRender()) && noGrid->Initialise(control.GetRender());
}

// --- News ---

void SceneRenderer::OnSceneReplaced() {
    // The view must have the new scene before the redraw that OnSceneChanged asks for.
    view->SetScene(&control.GetScene());
    OnSceneChanged();
}

void SceneRenderer::OnSceneChanged() {
    // Measured again by GetFittedGrid when it is next needed, so several changes between two
    // frames cost one measurement.
    sceneBox.reset();
    InvalidateSelectionBoxes();
    OnMeshesChanged();
}

void SceneRenderer::OnMeshesChanged() {
    control.GetDeveloperDisplays().UpdateStatistics();
    control.RequestRedraw();
}

void SceneRenderer::InvalidateSelectionBoxes() {
    // Null means not built. QueueScene builds the boxes again if anything is selected.
    selectionBoxes = nullptr;
    control.RequestRedraw();
}

// --- The grid ---

void SceneRenderer::UpdateGrid(const BoundingBox* extra) {
    // The box is copied, so the caller's need not live on. Null takes an earlier one away.
    extraGridBox = extra ? std::optional(*extra) : std::nullopt;
    control.RequestRedraw();
}

void SceneRenderer::ShowGrid(bool visible) {
    currentGrid = visible ? visibleGrid.Get() : noGrid.Get();
    control.RequestRedraw();
}

// The exact box takes a walk through all bricks. The kept one may be too large, which matters only where it would
// lower the grid.
static BoundingBox GetBoxForGrid(const Scene& scene) {
    const BoundingBox kept = scene.GetBoundingBox(Element::Bounds::Kept);
    // A kept minimum of 0 is taken at once; with -0.4 the exact box decides. The small tolerance
    // keeps rounding errors just below 0 from causing the walk.
    return kept.minimum.y > -0.001f ? kept : scene.GetBoundingBox(Element::Bounds::Exact);
}

// The box is kept between calls, but the grid is updated with each one, because it also depends on
// the direction from the target to the camera.
Grid& SceneRenderer::GetFittedGrid() {
    if (!sceneBox)
        sceneBox = GetBoxForGrid(control.GetScene());
    const SceneCamera& camera = control.GetCamera();
    currentGrid->Update(camera.GetCameraPosition() - camera.GetCameraTarget(), *sceneBox,
                        extraGridBox ? &*extraGridBox : nullptr);
    return *currentGrid;
}

float SceneRenderer::GetGridHeight() {
    // Fits the grid first, so the height is right even when no frame has been drawn since the last
    // change.
    return GetFittedGrid().GetHeight();
}

// --- Sky and effect ---

void SceneRenderer::SetSkybox(QMZSkybox* newSkybox) {
    // The old sky is told that it is no longer shown before the new one is told that it is. Null
    // leaves just the background colour.
    if (skybox && skybox != newSkybox)
        skybox->SetShown(false);
    skybox = newSkybox;
    if (skybox)
        skybox->SetShown(true);
    control.RequestRedraw();
}

void SceneRenderer::SetBackgroundColor(const Color& color) {
    background = color;
    control.RequestRedraw();
}

void SceneRenderer::AdvanceSkybox() {
    if (!skybox)
        return;
    skybox->Next();
    control.RequestRedraw();
}

void SceneRenderer::SetPostProcessingEffect(PostProcessingEffect* newEffect) {
    // Where effects are unavailable this ignores every call, even one with null.
    if (!QMZApplication::Get().IsPostProcessingAvailable() || newEffect == effect)
        return;
    if (effect)
        effect->ReleaseRenderTargets();
    effect = newEffect;
    // No size and no refusal: PrepareEffect fits the new effect with the next frame, without
    // sitting out a pause that the old one caused.
    effectSize = {};
    effectRefusedAtMs.reset();
    // A failure to add the behaviour is not handled here, since PrepareEffect finds it missing and
    // asks again.
    effect ? control.AddBehaviour(KeepsBuffer) : control.RemoveBehaviour(KeepsBuffer);
    control.RequestRedraw();
}

void SceneRenderer::SelectPostProcessingEffect(unsigned index) {
    const BasicArray<RefPointer<PostProcessingEffect>>& effects = QMZApplication::Get().GetPostProcessingEffects();
    // 0 stands for no effect and 1 for the first in the list. Of three effects, index 7 gives the
    // third; with an empty list every index becomes 0.
    index = std::min(index, effects.Size());
    SetPostProcessingEffect(index > 0 ? effects[index - 1].Get() : nullptr);
}

// Answers whether this frame can go through the effect. On false, Draw draws the scene without it,
// so a refusal costs the effect but not the picture.
bool SceneRenderer::PrepareEffect() {
    if (!effect)
        return false;
    // Asking a full card for so much takes a while, so not with every frame.
    constexpr std::uint64_t pauseMs = 1000;
    // After a refusal at 5000 ms there is no further attempt before 6000 ms, except for a new size
    // below.
    const bool isPausing = effectRefusedAtMs && GetMilliseconds() - *effectRefusedAtMs < pauseMs;
    if (!control.HasBehaviour(KeepsBuffer)) {
        // The next frame is drawn through it.
        if (!isPausing)
            NoteRefusal(!control.AddBehaviour(KeepsBuffer));
        return false;
    }
    const Texture* buffer = control.GetRender().GetRenderTarget();
    // The effect works on the control's own buffer, so it is left out while the render draws into
    // anything else.
    if (!buffer || buffer != control.GetBuffer())
        return false;
    // A new size is tried at once, even during the pause. An unchanged one is tried again only if
    // the effect was refused and the pause is over.
    const bool isResized = effectSize != control.GetSize() || effectBufferSize != buffer->GetAllocatedSize();
    if (isResized || (!isEffectUsable && !isPausing)) {
        // Recorded before the outcome is known: after a refusal the size then counts as unchanged,
        // and the pause takes effect.
        effectSize = control.GetSize();
        effectBufferSize = buffer->GetAllocatedSize();
        isEffectUsable = effect->Resize(effectSize, effectBufferSize);
        NoteRefusal(!isEffectUsable);
    }
    return isEffectUsable;
}

void SceneRenderer::NoteRefusal(bool isRefused) {
    // Traced for the first of a run of refusals. Later ones just renew the time, and a success
    // ends the run.
    if (isRefused && !effectRefusedAtMs)
        TraceLine(String("The graphics card has no room for the effect ") + effect->GetName() + ". It is tried again.");
    effectRefusedAtMs = isRefused ? std::optional(GetMilliseconds()) : std::nullopt;
}

// Needs a PrepareEffect that answered true in the same frame: it relies on the effect being there
// and on `effectSize` being the size of the view.
void SceneRenderer::ApplyEffect(RenderQueue& drawn) {
    const Camera& camera = control.GetCamera().GetCamera();
    effect->Apply({.viewSize = effectSize,
                   .scene = &drawn,
                   .target = control.GetBuffer(),
                   .lights = GetSceneLights().data(),
                   .projection = camera.GetProjectionMatrix(),
                   .fieldOfView = camera.GetViewportFieldOfView(effectSize.x, effectSize.y),
                   .nearPlane = camera.GetNearPlane(),
                   .farPlane = camera.GetFarPlane()});
}

// --- The bricks ---

void SceneRenderer::ShowParts(const BasicArray<RefPointer<Part>>& parts,
                              const BasicArray<RefPointer<Part>>& highlighted) {
    view->ShowParts(parts, highlighted);
    OnMeshesChanged();
}

void SceneRenderer::ClearRenderRecords() {
    ShowParts({}, {});
}

void SceneRenderer::RebuildRecordsExcept(const BasicArray<RefPointer<Brick>>& bricks) {
    view->RebuildRecordsExcept(bricks);
    OnMeshesChanged();
}

void SceneRenderer::RebuildBrickRecord(const Brick& brick, Look look) {
    // Faded bricks go to the second list, whose opacity SetSecondListOpacity sets for all of them
    // together.
    view->RebuildBrickRecord(brick, look == Look::Faded ? SceneView::List::Second : SceneView::List::First);
    OnMeshesChanged();
}

void SceneRenderer::SetSecondListOpacity(float opacity) {
    // No mesh changes with the opacity, so the statistics need no update.
    view->SetSecondListOpacity(opacity);
    control.RequestRedraw();
}

void SceneRenderer::RebuildRenderRecords() {
    view->RebuildRenderRecords();
    OnMeshesChanged();
}

void SceneRenderer::SetDrawBricks(bool draw) {
    drawBricks = draw;
    // CountBrickTriangles depends on this flag, so the statistics are updated as well as the
    // picture.
    OnMeshesChanged();
}

void SceneRenderer::ToggleDrawBrickSurfaces() {
    // Without surfaces the overlays of the bricks are still queued.
    drawBrickSurfaces = !drawBrickSurfaces;
    OnMeshesChanged();
}

unsigned SceneRenderer::CountBrickTriangles() const {
    if (!drawBricks || !drawBrickSurfaces)
        return 0;
    // Meshes may still be waiting to be made, so the view is updated before it is counted.
    view->Update();
    return view->CountTriangles();
}

// --- A frame ---

static RefPointer<SingleMesh> BuildBoxes(SceneResources& resources, const BasicArray<RefPointer<Part>>& parts) {
    // The edges of all boxes go into one mesh, which is kept until the selection or the scene
    // changes.
    ColoredVertices lines;
    for (const RefPointer<Part>& part : parts)
        lines.AddBoxEdges(MakeBoundingBoxTransform(*part), Color::Cyan());
    return CreateColoredMesh(resources.GetRender(), lines, resources.GetSilhouetteMaterial(), false);
}

// Every point stays in its place on the screen, but lines that lie in a surface come out in front of it.
static Matrix3D PullTowardsEye(const Vector3& eye) {
    constexpr float share = 0.002f;
    // A point p becomes 0.998 p + 0.002 eye, so it moves along its own line of sight: one that is
    // 100 away comes 0.2 nearer, and the eye itself stays where it is.
    Matrix3D pull;
    pull.SetScale(1 - share, 1 - share, 1 - share);
    pull.SetPosition(eye * share);
    return pull;
}

// A large model appears over several frames. The meshes get as much time as all else has taken since their last
// turn: however slow the frames are, only a few are drawn of the unfinished model.
void SceneRenderer::UpdateMeshes() {
    constexpr std::uint64_t leastMs = 20, mostMs = 3000;
    // 5 ms of other work still give the meshes 20 ms, 400 ms give 400, and 10 seconds are cut to
    // 3000. The first turn has no pause to go by and gets the 20 ms.
    const std::uint64_t pauseMs = meshesPausedAtMs ? GetMilliseconds() - *meshesPausedAtMs : 0;
    // Stays unset once the view is complete, so that idle time until a later change does not count
    // as a pause.
    meshesPausedAtMs.reset();
    if (view->Update(static_cast<unsigned>(std::clamp(pauseMs, leastMs, mostMs))))
        return;
    meshesPausedAtMs = GetMilliseconds();
    control.RequestRedraw();
}

// Just the brick surfaces go to `second`, so grid, overlays and selection boxes escape the effect.
void SceneRenderer::QueueScene(Render& render, RenderQueue& opaque, RenderQueue& second) {
    control.GetScenery().Queue(opaque);
    GetFittedGrid().QueueRender(render);
    control.GetDeveloperDisplays().Queue(opaque);
    if (drawBricks) {
        UpdateMeshes();
        if (drawBrickSurfaces)
            view->QueueSurfaces(second, control.GetCamera().GetCamera());
        view->QueueOverlays(opaque);
    }
    // Independent of `drawBricks`: the selection keeps its boxes when the bricks themselves are
    // not drawn.
    if (!selectionBoxes && !control.GetSelection().IsEmpty())
        selectionBoxes = BuildBoxes(control.GetSceneManager(), control.GetSelection().GetParts());
    // The mesh lasts over many frames, but the pull depends on the eye and is worked out for each
    // one.
    if (selectionBoxes)
        opaque.Add(selectionBoxes.Get(), PullTowardsEye(control.GetCamera().GetCameraPosition()), 2, 0, 1);
}

void SceneRenderer::Draw(ControlDrawContext& context) {
    using ControlNews = BrickConnectSceneControlObserver;
    Render& render = control.GetRender();
    const Camera& camera = control.GetCamera().GetCamera();
    context.SetViewport(ViewportMode::ThreeD);
    // Must come before clearing, as it decides whether the effect or the render itself begins the
    // frame, and which queue takes the surfaces.
    const bool hasEffect = PrepareEffect();
    if (hasEffect) {
        effect->BeginScene(background);
    } else {
        render.SetClearColor(background);
        render.Clear(Render::ColorBuffer | Render::DepthBuffer | Render::StencilBuffer);
    }
    SetLights(render, GetSceneLights());
    render.SetViewMatrix(camera.GetViewMatrix());
    if (skybox)
        DrawSkybox(render, *skybox, camera, control.GetSize());
    render.SetProjectionMatrix(camera.GetProjectionMatrix());

    RenderQueue& opaque = *render.GetRenderQueue(0);
    // Without an effect both names mean queue 0. The first Draw below then draws everything, and
    // after its Clear the second finds nothing left.
    RenderQueue& second = *render.GetRenderQueue(hasEffect ? 1 : 0);
    QueueScene(render, opaque, second);
    // Observers add to the queues here, before anything is sorted or moved, so their meshes are
    // treated like the scene's own.
    control.Tell(&ControlNews::OnQueueRender, std::ref(render), std::ref(opaque), std::ref(second));
    // An effect changes what is solid. All that is see-through comes after it, together with the ground behind.
    if (hasEffect)
        second.MoveSeeThroughTo(opaque);
    second.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
    if (hasEffect)
        ApplyEffect(second);
    // Not earlier: ApplyEffect hands this queue to the effect, which may draw its contents again.
    second.Clear();
    opaque.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
    opaque.Clear();
    // Lights and camera matrices are still set for observers that draw in space; both the lights
    // and the 3D viewport are gone before OnRender2D.
    control.Tell(&ControlNews::OnRender3D, std::ref(render));

    ClearLights(render);
    context.SetViewport(ViewportMode::TwoD);
    control.Tell(&ControlNews::OnRender2D, std::ref(render), std::ref(context));
}

// --- Off the screen ---

// The control's own, where that shows them all: a new one must make every mesh again.
static RefPointer<SceneView> GetViewOfAllBricks(BrickConnectSceneControl& control) {
    // Neither the building guide nor hidden bricks keep anything from the control's view, so it
    // can be used with the meshes it has.
    if (!control.IsBuildingGuideMode() && control.GetSelection().GetHiddenBricks().IsEmpty())
        return &control.GetRenderer().GetView();
    BasicArray<RefPointer<Part>> parts;
    control.GetScene().GetParts(parts);
    const RefPointer<SceneView> whole(new SceneView(control.GetSceneManager()));
    whole->ShowParts(parts, {});
    return whole;
}

bool SceneRenderer::RenderToImage(Bitmap& image, const SceneImageSettings& settings) {
    // A copy, so fitting it to the proportions of the image does not move the camera of the
    // window.
    Camera camera = settings.fitCamera ? control.GetCamera().GetUsersCamera() : control.GetCamera().GetCamera();
    if (settings.fitCamera)
        control.GetCamera().FitCameraToBounds(camera, Vector2(image.GetWidth(), image.GetHeight()));
    const SceneStage stage{camera, skybox.Get(), settings.withEffect ? effect.Get() : nullptr};
    // The effect is left at the image's size, and the window may have been drawn into.
    effectSize = {};
    control.RequestRedraw();
    Render& render = control.GetRender();
    // A queue in the settings is drawn in place of the scene, and `allBricks` then has no meaning.
    if (settings.queue)
        return RenderQueueToImage(render, *settings.queue, stage, image, settings.target);
    const RefPointer<SceneView> drawn = settings.allBricks ? GetViewOfAllBricks(control) : view;
    return PLOQ::RenderToImage(render, *drawn, stage, image, settings.target);
}

bool RenderSceneToPNGFile(BrickConnectSceneControl& control, const Path& path, const Vector2& size,
                          const SceneImageSettings& settings) {
    // A zero size stands for that of the control.
    const Vector2 wanted = size.IsZero() ? control.GetSize() : size;
    // Checked before the conversion to whole numbers: 0.5 would become 0, and a negative side has
    // no unsigned value. 1920.7 passes and becomes 1920 where textures may be that large.
    const auto isSide = [&](float pixels) { return pixels >= 1 && pixels <= control.GetRender().GetMaxTextureSize(); };
    if (!isSide(wanted.x) || !isSide(wanted.y))
        return false;
    Bitmap image(static_cast<unsigned>(wanted.x), static_cast<unsigned>(wanted.y));
    if (!control.GetRenderer().RenderToImage(image, settings))
        return false;
    const RefPointer<DataStream> bytes = EncodePNG(image);
    // The file is written last, so a failure in drawing or encoding leaves an existing one
    // untouched.
    return bytes && SaveFile(path, bytes->GetSize(), bytes->GetData());
}
}
