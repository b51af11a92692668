#pragma once
#include "Catalogue/BrickPalette.h"

namespace PLOQ {
class BrickFilter;
class EditMode;
class EditTools;
class MaterialTool;
class ToolboxMaterialItemControl;

// Of the tools of Build, those that change how bricks look, and the swatch, whose colours follow palette and edition.
class EditLookTools : private BrickPaletteObserver {
public:
    explicit EditLookTools(EditMode& owner);
    ~EditLookTools() override;

    [[nodiscard]] bool Create(const EditTools& publisher);
    // After Create. "Change the look" offers only what passes, with its counts.
    void SetPaletteFilter(const BrickFilter& filter);

private:
    bool CreateSwatch();
    bool CreateSurfaceTools(const EditTools& publisher);
    bool CreateVariantTools(const EditTools& publisher);
    void OnPaletteChanged() override;
    void OnBagAdded(const BrickPalette::Bag&) override { OnPaletteChanged(); }

    EditMode& mode;
    RefPointer<ToolboxMaterialItemControl> swatch;
    RefPointer<MaterialTool> materialTool;
};
}
