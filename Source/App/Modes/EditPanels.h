#pragma once
#include "App/Modes/Mode.h"

namespace PLOQ {
class EditMode;
class EditPalette;

// Makes the panels of Build, wires them to each other and to the tools, and publishes them.
class EditPanels {
public:
    explicit EditPanels(EditMode& owner);
    ~EditPanels();

    // After the tools.
    [[nodiscard]] bool Create();
    [[nodiscard]] bool OnScriptsCreated();

private:
    bool CreatePalette();
    void CreateGroupTree();
    void CreateTemplates();
    bool CreateRecentModels();
    void CreateInfoBox();

    EditMode& mode;
    const Workspace& workspace;
    RefPointer<EditPalette> palette;
};
}
