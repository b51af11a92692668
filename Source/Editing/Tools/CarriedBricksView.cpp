#include "Editing/Tools/CarriedBricksView.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneRenderer.h"
#include "Editing/Tools/ClickStickCastUtility.h"
#include "Model/Part.h"
#include "View/MarkerMeshes.h"
#include "View/SceneResources.h"

namespace PLOQ {
CarriedBricksView::CarriedBricksView(SceneResources& sceneResources)
    : resources(sceneResources), brickDraw(sceneResources) {}

CarriedBricksView::~CarriedBricksView() = default;

bool CarriedBricksView::Initialise() {
    return outlines.Initialise(resources, Color::Green());
}

void CarriedBricksView::Show(const Scene& carried) {
    BasicArray<RefPointer<Part>> parts;
    carried.GetParts(parts);
    brickDraw.Clear();
    for (const RefPointer<Part>& part : parts)
        brickDraw.AddScenePart(*part, MaterialSet::Scene);
    bounds = carried.GetBoundingBox(Element::Bounds::Exact);
    placement.SetIdentity();
    isSolid = false;
    outlines.Clear();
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
    control.GetRenderer().UpdateGrid(&footprint);
}

void CarriedBricksView::Clear(BrickConnectSceneControl& control) {
    brickDraw.Clear();
    outlines.Clear();
    control.GetRenderer().UpdateGrid();
}

void CarriedBricksView::Queue(const BrickConnectSceneControl& control, RenderQueue& opaque, RenderQueue& second) const {
    const Vector3& eye = control.GetCamera().GetCameraPosition();
    if (isSolid)
        brickDraw.QueueAt(second, eye, placement);
    else
        brickDraw.QueueTransparentAt(second, eye, placement);
    outlines.Queue(opaque);
}
}
