#pragma once
#include "App/Panels/BrickPaletteControl.h"
#include "Support/Editing/TestEditor.h"

namespace PLOQ {
// A palette four cells wide in the top left corner of an editor, still without bricks.
class TestPalette : public TestEditor {
public:
    TestPalette() {
        if (!colors->Create(&root))
            throw std::runtime_error("There is no pop-up of colours");
        palette->Create({64, 64});
        palette->SetParent(&root);
        palette->SetSize({256, 0});
    }

    const RefPointer<PaletteMaterialControl> colors{new PaletteMaterialControl(manager, sceneManager)};
    const RefPointer<BrickPaletteControl> palette{new BrickPaletteControl(manager, sceneManager, *colors)};
};
}
