#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/RefPointer.h"
#include "UI/CursorId.h"

namespace PLOQ {
class Brick;
class BrickConnectSceneControl;
class ControlDrawContext;
class Part;
class Render;
class RenderQueue;
class StorageScene2;

// Hears of all that happens to the model of a scene control, and may draw into its picture.
class BrickConnectSceneControlObserver : public Observer<BrickConnectSceneControl, BrickConnectSceneControlObserver> {
public:
    // In every frame, in this order. The effect, if there is one, changes what is in `second` and leaves `opaque`
    // alone; without one they are the same queue.
    virtual void OnQueueRender(Render&, RenderQueue& /*opaque*/, RenderQueue& /*second*/) {}
    // The queues are drawn; camera and lights are still set.
    virtual void OnRender3D(Render&) {}
    virtual void OnRender2D(Render&, ControlDrawContext&) {}

    // The control has another Scene object.
    virtual void OnSceneReplaced() {}
    virtual void OnModelLoadStarted(StorageScene2&) {}
    virtual void OnModelLoaded(StorageScene2&, bool /*succeeded*/) {}
    virtual void OnSceneCleared() {}
    virtual void OnModifiedChanged(bool /*isModified*/) {}

    // Comes before OnSelectionChanged.
    virtual void OnSelectionEmptyChanged(bool /*isEmpty*/) {}
    virtual void OnSelectionChanged(const BasicArray<RefPointer<Part>>&) {}
    // True when bricks were hidden, false when all were shown.
    virtual void OnHiddenChanged(bool /*hidden*/) {}

    // Or the control has another size: something else may be under the mouse.
    virtual void OnCameraMoved() {}

    virtual void OnBrickCountsChanged() {}
    // They have other entries of the palette now. The update of the scene is still open.
    virtual void OnPartsDescriptionChanged(const BasicArray<RefPointer<Brick>>&) {}
    // These three are the scene's own news: see SceneObserver. Bricks change with their colours too.
    virtual void OnTransformsChanged() {}
    virtual void OnSceneContentChanged() {}
    virtual void OnBricksChanged() {}

    // `flag` is the tool's: see BrickConnectSceneControlTool.
    virtual void OnCursorChanged(CursorId, bool /*flag*/) {}
};
}
