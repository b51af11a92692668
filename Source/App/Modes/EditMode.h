#pragma once
#include "App/Modes/Mode.h"
#include "UI/ControlManagerObserver.h"
#include <memory>

namespace PLOQ {
class EditCommands;
class EditPanels;
class EditTools;

// Build: the only mode with tools and edits.
class EditMode : public Mode, private ControlManagerObserver {
public:
    explicit EditMode(const Workspace& shared);
    ~EditMode() override;

    bool Create() override;
    bool OnScriptsCreated() override;
    // Shows hidden bricks, and begins with the default tool.
    void Enter() override;
    // Ends whatever a tool is doing.
    void Leave() override;

    EditTools& GetTools() const { return *tools; }
    EditPanels& GetPanels() const { return *panels; }

private:
    void OnManagerKeyboardFocusChanged(FocusReason, Control*, Control*, int) override;

    const std::unique_ptr<EditTools> tools;
    const std::unique_ptr<EditPanels> panels;
    const std::unique_ptr<EditCommands> commands;
};
}
