/*
 * Lets the user pick two places on a model and runs the physics solver until they meet. Mouse
 * moves keep `hover` current; the first click copies it to `first`, the second to `second` and
 * starts the solver. From then on Update drives it in real time until it succeeds, fails or is
 * stopped. Having the updater as subject is what counts as aligning, so StopAligning has to come
 * before UpdateHover, which does nothing meanwhile. A filled `second` without a running solver
 * means failure.
 */
#include "Editing/Tools/HingeAlignTool.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Editing/SceneEdits.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneSelection.h"
#include "Foundation/Clock.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElement.h"
#include "Physics/PhysicsSolver.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "Render/TexturedMaterial.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"
#include "View/MarkerMeshes.h"

namespace PLOQ {
using Feature = Scene::Feature;
using Features = HingeAlignTool::Features;

HingeAlignTool::HingeAlignTool() {
    SetCursor(CursorId::HingeAlign);
}

HingeAlignTool::~HingeAlignTool() = default;

static RefPointer<Mesh> CreateMarker(Render& render, const char* picture) {
    const RefPointer<Texture> texture = LoadTextureFromDataFolder(String("Graphics/EditScreen/") + picture, render);
    if (!texture)
        return nullptr;
    const RefPointer<Material> material(new DecalMaterial(GetMarkerColors(), texture.Get()));
    return CreateSquareMesh(render, material.Get(), 4);
}

bool HingeAlignTool::Initialise(Render& render) {
    firstMarker = CreateMarker(render, "H-A_arrowCircle1.png");
    secondMarker = CreateMarker(render, "H-A_arrowCircle2.png");
    failedMarker = CreateMarker(render, "H-A_arrowCircle2B.png");
    return firstMarker && secondMarker && failedMarker;
}

void HingeAlignTool::OnFinalRelease() {
    BrickConnectSceneControlTool::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
}

void HingeAlignTool::OnAttached(BrickConnectSceneControl* control) {
    BrickConnectSceneControlTool::OnAttached(control);
    control->GetSelection().ClearSelection();
    UpdateHover();
}

void HingeAlignTool::OnDetached(BrickConnectSceneControl* control) {
    StopAligning(*control);
    ForgetPicks();
    hover.Clear();
    BrickConnectSceneControlTool::OnDetached(control);
}

void HingeAlignTool::OnSceneContentChanged() {
    // The solver's own changes can arrive here too; taking them for foreign ones would end the
    // very run that makes them.
    if (isStepping)
        return;
    ForgetPicks();
    hover.Clear();
    StopAligning(*GetSceneControl());
    UpdateHover();
}

// --- Picking ---

static bool AreSame(const Features& some, const Features& others) {
    // The order doesn't matter, and two empty lists are the same.
    const auto isAmongOthers = [&](const Feature& a) {
        return std::any_of(others.begin(), others.end(), [&](const Feature& b) {
            return a.field == b.field && a.cell == b.cell && a.offset == b.offset;
        });
    };
    return some.Size() == others.Size() && std::all_of(some.begin(), some.end(), isAmongOthers);
}

static bool CanBeAligned(const Feature& a, const Feature& b) {
    // Two places on one rigid body can't move towards each other, and without a common hinged
    // element no joints link them.
    const RigidElement &bodyA = *a.element->GetRigidElement(), &bodyB = *b.element->GetRigidElement();
    return &bodyA != &bodyB && bodyA.GetHingedElement() == bodyB.GetHingedElement() &&
           a.field->CanConnectCells(a.cell, *b.field, b.cell);
}

// Knobs come first, then an axle with a hole, then two of a kind.
static std::optional<Pair<Feature, Feature>> FindAlignablePair(const Features& some, const Features& others) {
    // Axle pairs are kept while the search goes on, as a planar pair may still turn up. Within
    // either group the last pair found wins.
    std::optional<Pair<Feature, Feature>> opposites, alike;
    for (const Feature& a : some)
        for (const Feature& b : others) {
            if (!CanBeAligned(a, b))
                continue;
            if (a.field->GetFieldType() == ConnectionField::Planar)
                return Pair<Feature, Feature>{a, b};
            (a.field->IsOddSide() != b.field->IsOddSide() ? opposites : alike) = {a, b};
        }
    return opposites ? opposites : alike;
}

void HingeAlignTool::UpdateHover() {
    BrickConnectSceneControl& control = *GetSceneControl();
    if (IsAligning() || !control.IsMouseInside())
        return;
    Features found;
    for (const Feature& feature :
         control.GetPicker().PickFeaturesAtSamePlace(control.GetManager().GetMousePosition(control)))
        if (const auto type = feature.field->GetFieldType();
            type == ConnectionField::Planar || type == ConnectionField::Axle)
            found.PushBack(feature);
    // Compared before the fit is checked: right after the first click `hover` equals `first` and
    // stays so while the mouse rests there, which OnRender3D uses to hold the second marker back.
    if (AreSame(found, hover))
        return;
    if (!first.IsEmpty() && !FindAlignablePair(first, found))
        found.Clear();
    hover = std::move(found);
    control.RequestRedraw();
}

void HingeAlignTool::ForgetPicks() {
    first.Clear();
    second.Clear();
    SetCursor(CursorId::HingeAlign);
}

void HingeAlignTool::OnMousePressed(Control&, const Vector2&, int button) {
    if (button != LeftButton || IsAligning())
        return;
    GetSceneControl()->RequestRedraw();
    // After a failure `first` is still set, so a click on another fitting place tries that one
    // with it, while a click on nothing starts over.
    if (hover.IsEmpty()) {
        ForgetPicks();
    } else if (first.IsEmpty()) {
        first = hover;
        SetCursor(CursorId::HingeAlign2);
    } else {
        second = hover;
        StartAligning();
    }
}

// --- Aligning ---

void HingeAlignTool::StartAligning() {
    constexpr unsigned longestMs = 25000;
    BrickConnectSceneControl& control = *GetSceneControl();
    const std::optional<Pair<Feature, Feature>> pair = FindAlignablePair(first, second);
    // On this early return `second` stays filled while nothing runs, which shows as a failure.
    if (!pair || !control.GetScene().MoveTogether(pair->first, pair->second))
        return;
    control.GetScene().GetAllElementPoses(posesBefore);
    steppedMs = GetMilliseconds();
    deadlineMs = steppedMs + longestMs;
    UpdateObserver::SetSubject(&control.GetManager().GetUpdater());
    // Undo during the run leads here. The picks are cleared as well, since a `second` that stayed
    // would look like a failure.
    alignRecord.Open(control.GetUndoManager(), [this] {
        StopAligning(*GetSceneControl());
        ForgetPicks();
    });
    control.SetKeyboardFocus(true);
    control.GetManager().SetModalControl(control);
}

PhysicsScene::StepResult HingeAlignTool::MakeDueSteps(Scene& scene) {
    constexpr unsigned stepMs = 5, budgetMs = 100;
    const std::uint64_t startMs = GetMilliseconds();
    // Steps follow the clock, 5 ms each: when Update comes 17 ms after `steppedMs`, three are made
    // and 2 ms are left for the next time. Once the steps themselves have taken more than 100 ms
    // the loop ends, and the rest is left to later updates.
    while (steppedMs + stepMs <= startMs && GetMilliseconds() - startMs <= budgetMs) {
        steppedMs += stepMs;
        if (const PhysicsScene::StepResult result = scene.StepSolver(1); result != PhysicsScene::Running)
            return result;
        // Measured by the clock, not by the steps made: a run that is still going 25 seconds after
        // its start is given up.
        if (GetMilliseconds() > deadlineMs)
            return PhysicsScene::Failed;
    }
    return PhysicsScene::Running;
}

void HingeAlignTool::Update() {
    const RefPointer<HingeAlignTool> kept(this);
    BrickConnectSceneControl& control = *GetSceneControl();
    isStepping = true;
    const PhysicsScene::StepResult result = MakeDueSteps(control.GetScene());
    isStepping = false;
    if (result == PhysicsScene::Running)
        return;
    // StopAligning empties `posesBefore`, so the poses are taken out first for RecordMove.
    const Scene::Poses before = std::move(posesBefore);
    StopAligning(control);
    if (result == PhysicsScene::Succeeded) {
        ForgetPicks();
        control.GetEdits().RecordMove(before);
    }
    UpdateHover();
    control.RequestRedraw();
}

void HingeAlignTool::StopAligning(BrickConnectSceneControl& control) {
    if (!IsAligning())
        return;
    // One that still runs puts everything back.
    control.GetScene().EndSolver(false);
    UpdateObserver::Detach();
    alignRecord.Withdraw();
    posesBefore = {};
    control.GetManager().EndModalControl(control);
}

// --- Drawing ---

static Matrix3D PlaceMarker(const Feature& feature) {
    Matrix3D aboveKnob;
    // The cast holds just for planar fields, so the type is tested first. A cell with a knob gets
    // its marker 0.176 higher along the cell's own y axis, as this shift is the innermost of the
    // transforms.
    if (feature.field->GetFieldType() == ConnectionField::Planar &&
        static_cast<const ConnectionFieldPlanar*>(feature.field)->GetCells()[feature.cell].flags &
            ConnectionPoint::HasKnob)
        aboveKnob.SetTranslation({0, 0.176f, 0});
    return feature.element->GetWorldTransform() * feature.field->GetTransformation() * feature.offset * aboveKnob;
}

void HingeAlignTool::OnRender3D(Render& render) {
    constexpr float faint = 0.5f;
    RenderQueue& queue = *render.GetRenderQueue(0);
    const auto mark = [&](const Features& features, const RefPointer<Mesh>& marker, float opacity) {
        if (!features.IsEmpty())
            queue.AddTransparent(marker.Get(), PlaceMarker(features.Front()), 0, 0, opacity);
    };
    mark(first, firstMarker, 1);
    if (first.IsEmpty()) {
        mark(hover, firstMarker, faint);
    } else if (IsAligning()) {
        mark(second, secondMarker, 1);
    } else {
        // Without a second pick, this asks whether the mouse is still on the first. After a
        // failure, the mark is solid while the mouse stays on the failed place, and faint once it
        // has moved away; a fitting place under the mouse then gets the second marker.
        const bool isOnLastPick = AreSame(hover, second.IsEmpty() ? first : second);
        mark(second, failedMarker, isOnLastPick ? 1 : faint);
        if (!isOnLastPick)
            mark(hover, secondMarker, faint);
    }
    render.SetCullMode(CullMode::None);
    DrawMarkers(render, queue);
    render.SetCullMode(CullMode::Back);
}
}
