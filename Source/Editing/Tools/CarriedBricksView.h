#pragma once
#include "View/BrickDraw.h"

namespace PLOQ {
class BrickConnectSceneControl;
class ClickStickCastUtility;
class SingleMesh;

// Shows the bricks that a tool carries where its cast has put them: solid where they fit, with green boxes around what
// they would join, and faint elsewhere. The grid reaches under them.
//
//     view.Show(*carried);
//     view.Follow(cast, control);                      // after every cast
//     view.Queue(control, opaque, second);             // in OnQueueRender
//     view.Clear(control);
class CarriedBricksView {
public:
    // They outlive it.
    explicit CarriedBricksView(SceneResources& sceneResources);
    ~CarriedBricksView();
    // False when the renderer can't make the box.
    [[nodiscard]] bool Initialise();

    // Faint and where they stand, until the first Follow.
    void Show(const Scene& carried);
    void Follow(const ClickStickCastUtility& cast, BrickConnectSceneControl& control);
    void Clear(BrickConnectSceneControl& control);
    void Queue(const BrickConnectSceneControl& control, RenderQueue& opaque, RenderQueue& second) const;

private:
    SceneResources& resources;
    BrickDraw brickDraw;
    BoundingBox bounds;
    RefPointer<SingleMesh> outlineMesh;
    Matrix3D placement;
    bool isSolid = false;
    BasicArray<Matrix3D> outlines;
};
}
