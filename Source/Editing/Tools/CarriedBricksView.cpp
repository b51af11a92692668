#include "Editing/Tools/CarriedBricksView.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneCamera.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneRenderer.h"
#include "Editing/Tools/ClickStickCastUtility.h"
#include "Foundation/Lines.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/ScenePickers.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "View/MarkerMeshes.h"
#include "View/SceneResources.h"

namespace PLOQ {
// Of what shows through the model. It is also drawn where nothing covers those parts: with it, the faint ones are half
// see-through there, as the others are without it.
static constexpr float FittingGhostOpacity = 0.6f, FaintGhostOpacity = 0.3f;
static constexpr float FaintOpacity = 0.5f, FaintOpacityUnderGhost = 1 - FaintOpacity / (1 - FaintGhostOpacity);

CarriedBricksView::CarriedBricksView(SceneResources& sceneResources)
    : resources(sceneResources), brickDraw(sceneResources) {}

CarriedBricksView::~CarriedBricksView() = default;

bool CarriedBricksView::Initialise() {
    return outlines.Initialise(resources, Color::Green()) && fittingFrame.Initialise(resources, Color::Green()) &&
           faintFrame.Initialise(resources, Color(0.13f, 0.19f, 0.24f, 1));
}

void CarriedBricksView::Show(const Scene& carried, Look look) {
    BasicArray<RefPointer<Part>> parts;
    carried.GetParts(parts);
    brickDraw.Clear();
    for (const RefPointer<Part>& part : parts)
        if (!part->IsHidden())
            brickDraw.AddScenePart(*part, MaterialSet::Scene);
    bounds = brickDraw.IsEmpty() ? carried.GetBoundingBox(Element::Bounds::Exact) : brickDraw.GetBounds();
    placement.SetIdentity();
    isSolid = look == Look::Solid;
    outlines.Clear();
}

// Towards the horizon the lines of the grid run together into a dark sheet.
static bool IsWithinGridsReach(const Vector3& place, const SceneCamera& camera) {
    constexpr float leastReach = 150, timesTheTarget = 4;
    const Vector3& eye = camera.GetCameraPosition();
    return Vector3::Distance(eye, place) <
           Max(leastReach, timesTheTarget * Vector3::Distance(eye, camera.GetCameraTarget()));
}

void CarriedBricksView::Follow(const ClickStickCastUtility& cast, BrickConnectSceneControl& control) {
    placement = cast.GetCandidate();
    isSolid = cast.CanConnect();
    outlines.Clear();
    for (const RefPointer<Part>& part : cast.CollectTouchedParts())
        outlines.Add(MakeBoundingBoxTransform(*part));

    // Flat, or the ground would sink with them, and they with the ground.
    BoundingBox footprint = BoundingBox::Transform(bounds, placement);
    footprint.minimum.y = footprint.maximum.y = 0;
    const bool needsGround = isSolid && IsWithinGridsReach(footprint.Center(), control.GetCamera());
    control.GetRenderer().UpdateGrid(needsGround ? &footprint : nullptr);
}

void CarriedBricksView::Clear(BrickConnectSceneControl& control) {
    brickDraw.Clear();
    outlines.Clear();
    control.GetRenderer().UpdateGrid();
}

void CarriedBricksView::Queue(const BrickConnectSceneControl& control, RenderQueue& opaque, RenderQueue& second) {
    FindCoveredParts(control);
    const Vector3& eye = control.GetCamera().GetCameraPosition();
    if (isSolid)
        brickDraw.QueueAt(second, eye, placement);
    else
        brickDraw.QueueTransparentAt(second, eye, placement, GetOpacities(FaintOpacityUnderGhost, FaintOpacity));
    outlines.Queue(opaque);
}

namespace {
// Whether a brick, taken as its box, stands between two places.
class CoverPicker : public Scene::Picker {
public:
    CoverPicker(const Vector3& newEye, const Vector3& newSeen) : eye(newEye), seen(newSeen) {}
    bool AcceptSphere(const Sphere& sphere) override {
        return !isCovered && sphere.Intersects({ClosestPointOnSegment(eye, seen, sphere.center), 0});
    }
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere&) override {
        if (element.IsHidden())
            return;
        Ray sight{eye - world.GetPosition(), seen - eye};
        const float distance = sight.direction.Length();
        sight.direction = sight.direction / distance;
        world.InverseRotateVector(sight.origin);
        world.InverseRotateVector(sight.direction);
        Vector3 entry;
        isCovered = IntersectRayBox(element.GetBone().bounds, sight, entry) &&
                    Vector3::Distance(sight.origin, entry) < distance;
    }

    bool isCovered = false;

private:
    const Vector3 eye, seen;
};
}

// What is lower than this, the ground covers. From below one sees through it.
static float FindCoveredHeight(const BrickConnectSceneControl& control) {
    SceneRenderer& renderer = control.GetRenderer();
    const float ground = renderer.GetGridHeight();
    return renderer.IsGridShown() && control.GetCamera().GetCameraPosition().y > ground ? ground : -MaxFloat;
}

// Drawing many bricks a second time, in front of the model, takes longer than finding those that need it. Few are drawn
// as a whole, so that they also show where only a corner is covered.
void CarriedBricksView::FindCoveredParts(const BrickConnectSceneControl& control) {
    constexpr unsigned few = 20;
    const float coveredHeight = FindCoveredHeight(control);
    coveredParts.Clear();
    for (unsigned number = 0; number < brickDraw.Size(); ++number) {
        const Vector3 middle = placement.TransformPoint(brickDraw.GetMiddle(number));
        CoverPicker picker(control.GetCamera().GetCameraPosition(), middle);
        if (brickDraw.Size() > few)
            control.GetScene().Pick(picker);
        coveredParts.PushBack(brickDraw.Size() <= few || picker.isCovered || middle.y < coveredHeight);
    }
}

BasicArray<float> CarriedBricksView::GetOpacities(float ofCovered, float ofOthers) const {
    BasicArray<float> opacities;
    for (const bool isCovered : coveredParts)
        opacities.PushBack(isCovered ? ofCovered : ofOthers);
    return opacities;
}

// Whether the ground is, or the model stands, between the eye and their middle. What reaches into their box, as a knob
// does, is no cover.
bool CarriedBricksView::IsCovered(const BrickConnectSceneControl& control) const {
    const SceneCamera& camera = control.GetCamera();
    const Vector3 middle = placement.TransformPoint(bounds.Center()), &eye = camera.GetCameraPosition();
    if (middle.y < FindCoveredHeight(control))
        return true;
    const PickedPart cover = control.GetPicker().PickPart(camera.WorldToScreen(middle));
    if (!cover || Vector3::Distance(eye, cover.point) > Vector3::Distance(eye, middle))
        return false;
    Vector3 way = cover.point - middle;
    placement.InverseRotateVector(way);
    return 2 * Abs(way.x) > bounds.SizeX() || 2 * Abs(way.y) > bounds.SizeY() || 2 * Abs(way.z) > bounds.SizeZ();
}

// A camera uses the depths from 0 to 1 of those from -1 to 1. With z - w for z, all keeps its place in the picture and
// its order, but lies in front of whatever the camera has drawn.
static Matrix3D MoveInFrontOfAll(Matrix3D projection) {
    for (int column = 0; column < 4; ++column)
        projection[4 * column + 2] -= projection[4 * column + 3];
    return projection;
}

void CarriedBricksView::DrawThroughModel(const BrickConnectSceneControl& control) const {
    if (brickDraw.IsEmpty())
        return;
    Render& render = resources.GetRender();
    RenderQueue& queue = *render.GetRenderQueue(0);
    const Camera& camera = control.GetCamera().GetCamera();
    render.SetProjectionMatrix(MoveInFrontOfAll(camera.GetProjectionMatrix()));
    brickDraw.QueueTransparentAt(queue, camera.GetPosition(), placement,
                                 GetOpacities(isSolid ? FittingGhostOpacity : FaintGhostOpacity, 0));
    DrawMarkers(render, queue);
    // They may have the colour of what covers them.
    if (IsCovered(control)) {
        (isSolid ? fittingFrame : faintFrame).QueueOne(queue, MakeBoxTransform(bounds, placement, BoxSize::Grown));
        DrawMarkers(render, queue);
    }
    render.SetProjectionMatrix(camera.GetProjectionMatrix());
}
}
