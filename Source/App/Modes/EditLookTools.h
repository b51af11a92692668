#pragma once
#include "App/Panels/BrickPaletteControl.h"

namespace PLOQ {
class EditMode;
class EditTools;
class MaterialTool;
class ToolboxMaterialItemControl;

// Of the tools of Build, those that change how bricks look, and the swatch, whose colours follow palette and edition.
class EditLookTools : private BrickPaletteObserver, private BrickPaletteControlObserver {
public:
    explicit EditLookTools(EditMode& owner);
    ~EditLookTools() override;

    [[nodiscard]] bool Create(const EditTools& publisher);
    // After Create. "Change the look" offers only what the palette's box holds, with its counts. The text and the
    // colour that the palette is searched for keep no brick of the scene from another look.
    void FollowPalette(BrickPaletteControl& palette);

    void OnFinalRelease() override;

private:
    bool CreateSwatch();
    bool CreateSurfaceTools(const EditTools& publisher);
    bool CreateVariantTools(const EditTools& publisher);
    void OnPaletteChanged() override;
    void OnBagAdded(const BrickPalette::Bag&) override { OnPaletteChanged(); }
    void OnFiltersChanged() override;

    EditMode& mode;
    RefPointer<ToolboxMaterialItemControl> swatch;
    RefPointer<MaterialTool> materialTool;
};
}
