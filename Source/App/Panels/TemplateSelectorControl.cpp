/*
 * Keeps a grid of template thumbnails in step with the brick palette. The palette's notifications
 * lead to Relayout, which picks the library groups of the application's brand, takes their
 * thumbnails from a map keyed by model, makes those that are lacking, and hands the list to the
 * matrix layout. A click on a thumbnail arrives through ControlObserver and is passed on as the
 * model that it shows.
 */
#include "App/Panels/TemplateSelectorControl.h"
#include "App/Panels/DeleteGroupAugmentation.h"
#include "Catalogue/PaletteBricksOfModel.h"
#include "Program/QMZApplication.h"
#include "View/SceneResources.h"
#include "View/StorageSceneControl.h"

namespace PLOQ {
TemplateSelectorControl::TemplateSelectorControl(ControlManager& controlManager, SceneResources& caches,
                                                 BrickPalette& holder)
    : MatrixLayoutControl(controlManager), resources(caches), palette(holder) {
    Create({});
    SetMaxSize({1 << 24, 1 << 24});
    SetMatrixSize({128, 128});
    SetSpacing(10);
    BrickPaletteObserver::SetSubject(&palette);
    Relayout();
}

TemplateSelectorControl::~TemplateSelectorControl() = default;

void TemplateSelectorControl::Relayout() {
    BasicArray<RefPointer<Control>> shown;
    for (const BrickPalette::LibraryGroup& each : palette.GetLibraryGroups()) {
        if (QMZBrands brand; !GetSceneBrand(*each.model, brand) || brand != QMZApplication::Get().GetBrand())
            continue;
        // A null thumbnail stays in the map as well, so a model that can't be shown isn't built
        // again at each layout.
        const auto [place, isNew] = thumbnails.try_emplace(each.model.Get());
        if (isNew)
            place->second = MakeThumbnail(*each.model);
        if (place->second)
            shown.PushBack(place->second.Get());
    }
    // Not RemoveControls: without cells it would scroll back to its beginning.
    for (const HeldControl& cell : HoldChildren())
        if (!shown.Contains(cell.Get()))
            cell->SetParent(nullptr);
    SetControls(std::move(shown));
    buffers.Follow(*this, CellBuffers::ModelResolution);
}

RefPointer<StorageSceneControl> TemplateSelectorControl::MakeThumbnail(StorageScene2& model) {
    BasicArray<RefPointer<BrickPalette::Brick>> bricks;
    if (!BuildPaletteBricks(model, resources.GetDatabase(), bricks, InvalidBricks::Keep) || bricks.IsEmpty())
        return nullptr;
    const RefPointer<StorageSceneControl> thumbnail(new StorageSceneControl(GetManager(), resources));
    thumbnail->SetStorageScene(model);
    thumbnail->SetCursor(CursorId::OpenHand);
    DeleteGroupAugmentation::Decorate(*thumbnail, palette);
    ControlObserver::AddSubject(thumbnail.Get());
    return thumbnail;
}

void TemplateSelectorControl::OnLibraryGroupRemoved(StorageScene2& model) {
    // The key is a bare address. Were the entry to stay, a later model at the same address would
    // get the old thumbnail.
    thumbnails.erase(&model);
    Relayout();
}

void TemplateSelectorControl::OnMouseClicked(Control& sender, const Vector2&, int button) {
    // The cast holds because MakeThumbnail adds only controls of this type as subjects. The
    // reference keeps the model alive while observers are told, even if one of them has it removed
    // from the palette.
    const RefPointer<StorageScene2> model(static_cast<StorageSceneControl&>(sender).GetStorageScene());
    if (button == LeftButton)
        BricksControlItemPressedNotifier::Notify(&BricksControlItemPressedObserver::OnModelItemPressed,
                                                 std::ref(*model));
}

void TemplateSelectorControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    MatrixLayoutControl::RectangleChanged(oldPosition, oldSize);
    buffers.Follow(*this, CellBuffers::ModelResolution);
}

void TemplateSelectorControl::ScaleChanged(const Vector2& oldScale) {
    MatrixLayoutControl::ScaleChanged(oldScale);
    buffers.Follow(*this, CellBuffers::ModelResolution);
}

void TemplateSelectorControl::OnFinalRelease() {
    // This override stands in for the one of each base, so all four have to be called by name.
    BrickPaletteObserver::OnFinalRelease();
    ControlObserver::OnFinalRelease();
    BricksControlItemPressedNotifier::OnFinalRelease();
    MatrixLayoutControl::OnFinalRelease();
}
}
