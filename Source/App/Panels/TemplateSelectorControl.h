#pragma once
#include "App/Panels/BricksControlItemPressedObserver.h"
#include "App/Panels/CellBuffers.h"
#include "Catalogue/BrickPalette.h"
#include "UI/MatrixLayoutControl.h"

namespace PLOQ {
class SceneResources;
class StorageSceneControl;

// The palette's templates of the present edition, as thumbnails. Its observers hear of the one that the user clicks.
// The layout gives it its width, and scrolls and scales it.
class TemplateSelectorControl : public MatrixLayoutControl,
                                public BricksControlItemPressedNotifier,
                                private BrickPaletteObserver,
                                private ControlObserver {
public:
    // Visible, and without a parent. Resources and palette outlive it.
    TemplateSelectorControl(ControlManager& controlManager, SceneResources& caches, BrickPalette& holder);
    ~TemplateSelectorControl() override;

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    void ScaleChanged(const Vector2& oldScale) override;
    void OnFinalRelease() override;

private:
    void OnLibraryGroupAdded(StorageScene2&) override { Relayout(); }
    void OnLibraryGroupRemoved(StorageScene2& model) override;
    void OnPaletteChanged() override { Relayout(); }
    void OnMouseClicked(Control& sender, const Vector2&, int button) override;

    void Relayout();
    // Null for a template without bricks, or with one that the catalogue doesn't have.
    RefPointer<StorageSceneControl> MakeThumbnail(StorageScene2& model);

    SceneResources& resources;
    BrickPalette& palette;
    // Of all editions that have been shown.
    BasicMap<const StorageScene2*, RefPointer<StorageSceneControl>> thumbnails;
    CellBuffers buffers;
};
}
