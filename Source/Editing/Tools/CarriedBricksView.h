#pragma once
#include "Editing/Tools/OutlineBoxes.h"
#include "UI/Skin/SoundEffect.h"
#include "View/BrickDraw.h"

namespace PLOQ {
class BrickConnectSceneControl;
class ClickStickCastUtility;

// Shows the bricks that a tool carries where its cast has put them: solid where they fit, with green boxes around what
// they would join, and faint elsewhere. They show through what covers them, in a frame: green if they fit there, else
// dark. The grid reaches under them where they can be dropped. Hidden ones stay so. It has the sound of their drop too.
//
//     view.Show(*carried, CarriedBricksView::Look::Faint);
//     view.Follow(cast, control);                      // after every cast
//     view.Queue(control, opaque, second);             // in OnQueueRender
//     view.DrawThroughModel(control);                  // last in OnRender3D
//     view.Clear(control);
class CarriedBricksView {
public:
    // They outlive it.
    explicit CarriedBricksView(SceneResources& sceneResources);
    ~CarriedBricksView();
    // False when the renderer can't make the box.
    [[nodiscard]] bool Initialise();

    // Where they stand, until the first Follow.
    enum class Look { Faint, Solid };
    void Show(const Scene& carried, Look look);
    void Follow(const ClickStickCastUtility& cast, BrickConnectSceneControl& control);
    void Clear(BrickConnectSceneControl& control);
    void Queue(const BrickConnectSceneControl& control, RenderQueue& opaque, RenderQueue& second);
    void DrawThroughModel(const BrickConnectSceneControl& control) const;
    void PlayDropSound() { dropSound.Play(); }

private:
    bool IsCovered(const BrickConnectSceneControl& control) const;
    void FindCoveredParts(const BrickConnectSceneControl& control);
    BasicArray<float> GetOpacities(float ofCovered, float ofOthers) const;

    SceneResources& resources;
    BrickDraw brickDraw;
    BoundingBox bounds;
    Matrix3D placement;
    bool isSolid = false;
    BasicArray<bool> coveredParts; // in the present frame
    OutlineBoxes outlines, fittingFrame, faintFrame;
    SoundEffect dropSound{"IA_drop.mp3"};
};
}
