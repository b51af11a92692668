#pragma once
#include "App/Modes/Mode.h"
#include <memory>

namespace PLOQ {
class BrickConnectSceneControlTool;
class ClickStickTool;
class EditLookTools;
class EditMode;
class PickupBricksObserver;
class SelectionTool;

// Makes the tools of Build, wires them and publishes them in QMZ.tools.
class EditTools {
public:
    explicit EditTools(EditMode& owner);
    ~EditTools();

    [[nodiscard]] bool Create();
    BrickConnectSceneControlTool* GetDefaultTool() const { return defaultTool.Get(); }
    // These two once it is created. The observer is for the palette and the templates to be observed by.
    ClickStickTool& GetClickStickTool() const { return *clickStickTool; }
    PickupBricksObserver& GetPickupObserver() const { return *pickupObserver; }
    EditLookTools& GetLookTools() const { return *lookTools; }

    // Scripts see it as an object of that class.
    void Publish(const char* key, BrickConnectSceneControlTool& tool, const char* className = "Tool") const;

private:
    bool CreatePlacingAndSelectionTools();
    bool CreatePosingTools() const;
    // Initialises and publishes it.
    bool AddSelectionTool(const char* key, const RefPointer<SelectionTool>& tool) const;

    EditMode& mode;
    const Workspace& workspace;
    RefPointer<BrickConnectSceneControlTool> defaultTool;
    RefPointer<ClickStickTool> clickStickTool;
    RefPointer<PickupBricksObserver> pickupObserver;
    const std::unique_ptr<EditLookTools> lookTools;
};
}
