/*
 * Carries bricks in a scene of their own with the pointer until a click puts them down. Carry,
 * PickUp and StartLoad begin with TakeOver, which makes this the current tool; once the scene is
 * filled and its hold is set, BeginCarrying opens the cast. Update casts along the pointer's ray,
 * and a click hands the result to Drop. Discard is the common way out: it ends the cast, gives
 * lifted parts back and empties the scene, whether the bricks are given up, replaced by others or
 * left behind with the tool.
 */
#include "Editing/Tools/ClickStickTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/DeveloperDisplays.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneRenderer.h"
#include "Editing/SceneSelection.h"
#include "Foundation/TraceHook.h"
#include "Model/Brick.h"
#include "Model/BrickConnect.h"
#include "Model/PrimitiveElement.h"
#include "Model/SceneMaps.h"
#include "Program/QMZApplication.h"
#include "Settings/Preferences.h"
#include "Storage/File.h"
#include "Storage/StandardDirectories.h"
#include "UI/ControlManager.h"
#include "View/PrimitiveElementBrick.h"

namespace PLOQ {
using Cast = ClickStickCastUtility;

ClickStickTool::ClickStickTool(BrickConnectSceneManager& manager) : sceneManager(manager), view(manager) {}

ClickStickTool::~ClickStickTool() {
    // The loader fills carriedScene, so it has to stop before the members are destroyed.
    StopLoaderThread();
}

bool ClickStickTool::Initialise() {
    carriedScene = sceneManager.GetBrickConnect().NewScene();
    return carriedScene && view.Initialise();
}

void ClickStickTool::OnFinalRelease() {
    BrickConnectSceneControlTool::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
}

BrickConnectSceneControlTool* ClickStickTool::GetTool() {
    // The tool that this one works for: the one to return to, else the default tool, else itself.
    if (returnTool)
        return returnTool.Get();
    return sceneManager.GetDefaultTool() ? sceneManager.GetDefaultTool() : this;
}

void ClickStickTool::OnAttached(BrickConnectSceneControl* control) {
    BrickConnectSceneControlTool::OnAttached(control);
    UpdateObserver::SetSubject(MainUpdater::Instance().Get());
    pressPoint.reset();
    // TakeOver has copied the selection before this clears it; GiveUp can restore it from there.
    control->GetSelection().ClearSelection();
    if (DeveloperDisplays::IsDeveloperMode())
        StartRecordingOrReplay();
}

void ClickStickTool::OnDetached(BrickConnectSceneControl* control) {
    cast.directTest = false;
    // Discard does nothing without a scene control, so it has to come before the base class is
    // told of the detaching.
    Discard();
    UpdateObserver::Detach();
    returnTool = nullptr;
    formerSelection.Clear();
    // Leaving the tool ends a record or a replay, and the program with it.
    if (cast.GetRecord().IsOpen()) {
        cast.GetRecord().StopRecordReplay();
        QMZApplication::Get().Quit(true);
    }
    BrickConnectSceneControlTool::OnDetached(control);
}

// --- Taking bricks in hand ---

bool ClickStickTool::TakeOver(BrickConnectSceneControlTool* nextTool) {
    // If this tool is attached already, the former selection is left alone: OnAttached has emptied
    // the present one, and copying that would lose what the user had selected.
    if (!sceneManager.GetSceneControl() || sceneManager.GetSceneControl()->IsLoading())
        return false;
    // First: whoever hears of the new tool asks it for whom it works.
    returnTool = nextTool != this ? nextTool : nullptr;
    // Before the present tool leaves: the one that clones clears it then.
    if (!IsAttached())
        formerSelection = sceneManager.GetSceneControl()->GetSelection().GetParts();
    sceneManager.SetCurrentTool(this);
    if (!IsAttached())
        return false;
    // Needed when the tool was attached before, since nothing has then cleared away the bricks
    // that it still carries.
    Discard();
    return true;
}

void ClickStickTool::Carry(Items items, Source source, BrickConnectSceneControlTool* nextTool) {
    if (!TakeOver(nextTool))
        return;
    GetSceneControl()->SetPrimitiveBricks(items);
    BasicArray<RefPointer<Brick>> bricks;
    // Items that give no brick are skipped. If none gives one, the scene stays empty and
    // BeginCarrying leaves the tool.
    for (const RefPointer<PrimitiveElementBrick>& item : items)
        if (const RefPointer<Brick> brick =
                item->CreateBrick(sceneManager.GetBrickConnect(), sceneManager.GetDatabase()))
            bricks.PushBack(brick);
    carriedScene->InsertBricks(bricks);

    isRepeatable = source == Source::Palette;
    const unsigned design = source == Source::Palette && items.Size() == 1 ? items.Front()->GetDesignID() : 0;
    // The turn is kept only when the same single design comes from the palette twice in a row, as
    // in repeated placing. Several items, or another source, count as design 0 and start upright
    // each time.
    if (std::exchange(lastPaletteDesign, design) != design || design == 0)
        cast.orientation.SetIdentity();
    cast.grid = source == Source::Palette ? Cast::Grid::KnobCenters : Cast::Grid::WholeKnobs;
    HoldAtBottomCenter();
    BeginCarrying();
}

void ClickStickTool::PickUp(const Grab& grab, BrickConnectSceneControlTool* nextTool) {
    if (!TakeOver(nextTool))
        return;
    const PrimitiveElement* lead = grab.element.Get();
    if (grab.takesCopies) {
        SceneCopyMap copies;
        GetSceneControl()->GetScene().CopyPartsTo(grab.parts, *carriedScene, copies, Scene::CopyGroups::No,
                                                  Scene::OfBricks | Scene::OfParts | Scene::OfElements);
        // The pressed element belongs to the edited scene, so the search has to be led by its copy
        // in the carried one.
        lead = lead ? copies.elements[lead] : nullptr;
    } else {
        // From here on the parts are missing from the edited scene, until Drop places them or
        // Discard returns them; both clear this flag.
        isLifted = true;
        GetSceneControl()->GetEdits().LiftParts(grab.parts, *carriedScene);
    }
    lastPaletteDesign = 0;
    cast.orientation.SetIdentity();
    // The bricks hang from the very point that was grabbed, and that point is also the one aimed
    // at others, so the aim offset is zero.
    cast.grabOffset.SetTranslation(-grab.point);
    cast.aimOffset = {};
    cast.grid = Cast::Grid::WholeKnobs;
    BeginCarrying(lead, grab.lead);
}

bool ClickStickTool::StartLoad(StorageScene2& model) {
    if (!TakeOver(nullptr))
        return false;
    isLoading = true;
    // Stays open while the loader works; EndLoading closes it, from LoadFinished or from Discard.
    carriedScene->BeginUpdate();
    return StartLoaderThread(sceneManager, *carriedScene, model);
}

void ClickStickTool::EndLoading() {
    // The thread has to stop before the update is closed, or it could still add to the scene
    // afterwards.
    StopLoaderThread();
    isLoading = false;
    carriedScene->EndUpdate();
}

void ClickStickTool::LoadFinished() {
    // Discard may have ended the load already, and then a late call has nothing to do.
    if (!isLoading)
        return;
    GetLoaderThread()->WaitUntilFinished();
    EndLoading();
    // A load that failed may have left some bricks behind. With the scene emptied, BeginCarrying
    // has nothing to carry and leaves the tool.
    if (!GetLoaderThread()->HasSucceeded())
        carriedScene->Clear();
    lastPaletteDesign = 0;
    cast.orientation.SetIdentity();
    cast.grid = Cast::Grid::WholeKnobs;
    HoldAtBottomCenter();
    BeginCarrying();
}

// The hole of a wheel, the rim of a helmet, the underside of most bricks.
static float FindLowestConnection(const Scene& carried) {
    // Stays at MaxFloat when no field is free, which the caller limits to the top of the box.
    float lowest = MaxFloat;
    for (const RefPointer<PrimitiveElement>& element : carried.GetPrimitiveElements())
        for (const RefPointer<ConnectionField>& field : element->GetFields())
            if (!field->IsFull())
                lowest = Min(lowest, (element->GetWorldTransform() * field->GetTransformation()).GetPosition().y);
    return lowest;
}

// Other bricks that are pointed at meet the place where they connect, and the ground meets their underside.
void ClickStickTool::HoldAtBottomCenter() {
    const BoundingBox box = carriedScene->GetBoundingBox(Element::Bounds::Exact);
    // For a box from (0, 0, 0) to (1.6, 0.96, 0.8) this is (-0.8, 0, -0.4), so the middle of the
    // underside is held. With the lowest free connection at 0.3, the aimed point is 0.3 above it;
    // with none, 0.96.
    cast.grabOffset.SetTranslation({-box.Center().x, -box.minimum.y, -box.Center().z});
    cast.aimOffset = {0, Min(FindLowestConnection(*carriedScene), box.maximum.y) - box.minimum.y, 0};
}

void ClickStickTool::BeginCarrying(const PrimitiveElement* lead, Scene::Lead use) {
    BrickConnectSceneControl& control = *GetSceneControl();
    if (!IsAttached())
        return;
    // Fails for an empty scene, and then the tool goes instead of staying on with empty hands.
    if (!cast.Begin(control.GetScene(), *carriedScene, lead, use)) {
        sceneManager.SetCurrentTool(nullptr);
        return;
    }
    view.Show(*carriedScene, CarriedBricksView::Look::Faint);
    // Without a last ray, the next update casts even if the pointer hasn't moved.
    castRay.reset();
    // A first guess for bricks in the air: as far away as what the camera looks at. Update
    // replaces it as soon as a place is found.
    cast.farthestInAir =
        Vector3::Distance(control.GetCamera().GetCameraPosition(), control.GetCamera().GetCameraTarget());
    control.RequestRedraw();
    ApplyCursor(CursorId::ClosedHand);
    // The callback leaves the tool, which leads through OnDetached to Discard. Drop and Discard
    // withdraw it, so that it doesn't outlast the carrying.
    carryRecord.Open(control.GetUndoManager(), [this] { sceneManager.SetCurrentTool(nullptr); });
    // Or a frame would show them where they came from.
    if (!cast.GetRecord().IsReplaying())
        Update();
}

// --- Carrying them ---

// Beside the view, as over the palette, the nearest point of it.
static std::optional<Ray> FindPointerRay(const BrickConnectSceneControl& control) {
    // Without a pointer there is no ray, and Update leaves the bricks where they were last shown.
    if (control.GetManager().IsMouseLost())
        return std::nullopt;
    const Vector2 point = control.GetManager().GetMousePosition(control), size = control.GetSize();
    return control.GetCamera().ScreenToRay({std::clamp(point.x, 0.0f, size.x), std::clamp(point.y, 0.0f, size.y)});
}

static bool IsSame(const Ray& a, const Ray& b) {
    // Compared without tolerance, so that even the smallest move of the pointer or the camera
    // leads to a new cast.
    return a.origin.AlmostEqual(b.origin, 0) && a.direction.AlmostEqual(b.direction, 0);
}

// The floor that is always shown, the model's, and as far around what is looked at as the eye is from it: what is
// dropped farther off would be lost to sight. There is always room where the bricks have come from.
static BoundingBox FindSite(const BrickConnectSceneControl& control, const Scene& carried) {
    constexpr float floor = 12.8f, height = 1000;
    const Vector3& target = control.GetCamera().GetCameraTarget();
    const float around = Vector3::Distance(control.GetCamera().GetCameraPosition(), target);
    BoundingBox site(-floor, -height, -floor, floor, height, floor);
    // With the eye 20 away from a target at x = 5, this reaches from -15 to 25. The height is
    // fixed, so y adds nothing here.
    site.Expand(target - Vector3(around, 0, around));
    site.Expand(target + Vector3(around, 0, around));
    site.Expand(control.GetScene().GetBoundingBox(Element::Bounds::Kept));
    site.Expand(carried.GetBoundingBox(Element::Bounds::Kept));
    return site;
}

// Whoever still points at the place that the bricks were taken from means it, though others may be nearer to the eye.
// So does a hand that trembles: four pixels have made a drag of its click.
bool ClickStickTool::IsFormerPlacePointedAt(const Ray& ray) const {
    constexpr float reach = 4.5f;
    const BrickConnectSceneControl& control = *GetSceneControl();
    const Vector3 held = -cast.grabOffset.GetPosition();
    // Only lifted bricks have a former place, and turned ones wouldn't fit it. The dot product
    // rules out a point behind the eye, whose position on the screen would mean nothing.
    if (!isLifted || cast.orientation != Matrix3D::Identity() || Vector3::Dot(held - ray.origin, ray.direction) <= 0)
        return false;
    const Vector2 away = control.GetManager().GetMousePosition(control) - control.GetCamera().WorldToScreen(held);
    return Max(Abs(away.x), Abs(away.y)) < reach;
}

void ClickStickTool::Update() {
    if (!IsCarrying())
        return;
    BrickConnectSceneControl& control = *GetSceneControl();
    const std::optional<Ray> ray = FindPointerRay(control);
    // The same ray needs no new cast, except in a replay, which has to go on while the pointer
    // rests. Whatever else changes the outcome must therefore reset castRay.
    if (!ray || (castRay && IsSame(*ray, *castRay) && !cast.GetRecord().IsReplaying()))
        return;
    castRay = ray;
    // The ground, the box and the way back are set before the cast, as CastRay reads them when it
    // builds its step.
    cast.groundHeight = control.GetRenderer().GetGridHeight();
    cast.castBox = FindSite(control, *carriedScene);
    cast.goesBack = IsFormerPlacePointedAt(*ray);
    cast.CastRay(*ray, control.GetCamera().GetRayLength());
    // Remembers how far the held point is from the eye in a place that fits, so that bricks moved
    // off into empty air keep that distance and don't jump away.
    if (cast.CanConnect())
        cast.farthestInAir =
            Vector3::Distance(ray->origin, cast.GetCandidate().TransformPoint(-cast.grabOffset.GetPosition()));
    view.Follow(cast, control);
}

void ClickStickTool::OnQueueRender(Render&, RenderQueue& opaque, RenderQueue& second) {
    view.Queue(*GetSceneControl(), opaque, second);
}

static std::optional<Cast::Turn> FindTurnOfKey(Key key) {
    switch (key) {
    case Key::Up:
    case Key::W: return Cast::Turn::Up;
    case Key::Down:
    case Key::S: return Cast::Turn::Down;
    case Key::Left:
    case Key::A: return Cast::Turn::Left;
    case Key::Right:
    case Key::D: return Cast::Turn::Right;
    default: return std::nullopt;
    }
}

void ClickStickTool::OnKeyPressed(Control&, Key key, int modifiers, bool) {
    // Keys with a modifier are left alone, so that shortcuts don't turn the bricks.
    if (modifiers != 0 || !IsCarrying())
        return;
    if (key == Key::I && DeveloperDisplays::IsDeveloperMode()) {
        // As long as the key is held, casts test the bricks where they stand; the reset drops what
        // earlier casts snapped to.
        cast.directTest = true;
        cast.Reset();
        castRay.reset();
    } else if (const std::optional<Cast::Turn> turn = FindTurnOfKey(key); turn && !cast.directTest) {
        Turn(*turn);
    }
}

void ClickStickTool::OnKeyReleased(Control&, Key key, int) {
    // Only the release that ends a direct test asks for a new cast.
    if (key == Key::I && std::exchange(cast.directTest, false))
        castRay.reset();
}

void ClickStickTool::Turn(Cast::Turn turn) {
    const SceneCamera& camera = GetSceneControl()->GetCamera();
    Vector3 sight = camera.GetCameraTarget() - camera.GetCameraPosition();
    sight.Normalize();
    // Takes out of the camera's up direction what runs along the sight, so that the two are at
    // right angles. With up (0, 1, 0) and sight (0, -0.6, -0.8), that leaves (0, 0.64, -0.48),
    // which Rotate brings to length 1.
    cast.Rotate(turn, camera.GetCameraUp() - sight * Vector3::Dot(camera.GetCameraUp(), sight), sight);
    // The pointer may not have moved, but the turned bricks need a new place.
    castRay.reset();
}

// --- Letting go ---

void ClickStickTool::OnMousePressed(Control&, const Vector2& point, int) {
    // While a record or replay is open no press is noted, so no click can drop the bricks.
    if (IsCarrying() && !cast.GetRecord().IsOpen())
        pressPoint = point;
}

void ClickStickTool::OnMouseReleased(Control&, const Vector2& point, int button) {
    constexpr float farthestClick = 50;
    // Taken whichever button comes up, so one press gives at most one drop. A move of 30 across
    // and 40 down is exactly 50 and no longer a click.
    const std::optional<Vector2> pressed = std::exchange(pressPoint, std::nullopt);
    if (!pressed || button != LeftButton || std::hypot(point.x - pressed->x, point.y - pressed->y) >= farthestClick)
        return;
    // The click may be quicker than the next update, and the last result may name bricks that have gone.
    Update();
    // After a turn castRay is empty, and it stays so if the pointer gives no ray; the last result
    // isn't used then.
    if (IsCarrying() && castRay && cast.CanConnect())
        Drop();
}

void ClickStickTool::Drop() {
    // Keeps the tool alive to the end of this method, even if placing the bricks makes others let
    // go of it.
    const RefPointer<ClickStickTool> kept(this);
    BrickConnectSceneControl& control = *GetSceneControl();
    const Placement placement = cast.GetResult();
    // Taken now, because TakeOver, called from Carry, clears the control's list through Discard.
    const Items repeated = isRepeatable && Preferences::Instance()->GetBoolOr("REPEATPASTE", false)
                               ? control.GetPrimitiveBricks()
                               : Items();
    // The placement is closed before the edited scene changes. The result was copied above, as a
    // Discard in the meantime would reset it.
    cast.End();
    carryRecord.Withdraw();
    formerSelection.Clear();
    view.PlayDropSound();
    // The flag is cleared before the call begins, so a Discard that placing sets off doesn't
    // return parts that are just being placed.
    control.GetEdits().PlaceScene(*carriedScene, placement,
                                  std::exchange(isLifted, false) ? SceneEdits::Origin::Lifted
                                                                 : SceneEdits::Origin::New);
    // Whoever has heard of the new bricks may have chosen a tool.
    if (!IsAttached() || IsCarrying())
        return;
    if (repeated.IsEmpty())
        sceneManager.SetCurrentTool(returnTool.Get());
    else
        Carry(repeated, Source::Palette, returnTool.Get());
}

// The selection comes back too. It doesn't when another tool follows, which might begin with what is selected.
void ClickStickTool::GiveUp() {
    // Comes first, because lifted parts belong to the carried scene until they are returned, and
    // the test below would take them for gone.
    Discard();
    const BrickConnectSceneControl& control = *GetSceneControl();
    BasicArray<RefPointer<Part>> selected = std::exchange(formerSelection, {});
    const auto isGone = [&](const RefPointer<Part>& part) { return part->GetScene() != &control.GetScene(); };
    selected.EraseRange(std::remove_if(selected.begin(), selected.end(), isGone), selected.end());
    // A selection that exists by now is newer and stays.
    if (control.GetSelection().IsEmpty())
        control.GetSelection().SetSelection(selected);
}

void ClickStickTool::Discard() {
    BrickConnectSceneControl* control = GetSceneControl();
    if (!control)
        return;
    // The loader is stopped before the scene it fills is cleared.
    if (isLoading)
        EndLoading();
    cast.End();
    cast.ResetResult();
    // Lifted parts go back before the scene is cleared, or they would be lost with it. The flag is
    // down by then, so a nested call can't return them twice.
    if (std::exchange(isLifted, false))
        control->GetEdits().ReturnParts(*carriedScene);
    carriedScene->Clear();
    isRepeatable = false;
    control->ClearPrimitiveBricks();
    view.Clear(*control);
    carryRecord.Withdraw();
}

// --- Records for developers ---

void ClickStickTool::StartRecordingOrReplay() {
    // The arrow key held while the tool is attached decides: Right records, Left replays, and with
    // both it records.
    const bool records = Window::IsKeyDown(Key::Right);
    if (!records && !Window::IsKeyDown(Key::Left))
        return;
    const RefPointer<Directory> folder = QMZApplication::Get().GetUserDataDirectory();
    const RefPointer<File> file =
        folder ? folder->OpenFile("cstRecording.dat", records ? FileAccess::Writing : FileAccess::Reading,
                                  records ? IfMissing::Create : IfMissing::Fail)
               : nullptr;
    CastRecord& record = cast.GetRecord();
    const bool hasStarted = file && (records ? record.StartRecording(*file) : record.StartReplay(*file, *this));
    TraceLine(String("ClickStickTool ") + (records ? "record" : "playback") + (hasStarted ? " started" : " failed"));
}

void ClickStickTool::OnReplayFinished(bool) {
    // The program ends after a replay whatever its outcome was.
    QMZApplication::Get().Quit(true);
}

void ClickStickTool::OnReplayMismatch(int step, unsigned recordedFlags, unsigned flags, const Matrix3D& recorded,
                                      const Matrix3D& computed) {
    // A difference is only traced, in one line that can name the path, the transformation or both.
    String line("ClickStickTool playback inconsistency on frame ");
    line.AppendInt(step);
    if (recordedFlags != flags)
        line += ", path was different";
    if (recorded != computed)
        line += ", transformation was different";
    TraceLine(line);
}
}
