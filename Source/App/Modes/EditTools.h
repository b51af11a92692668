#pragma once
#include "App/Modes/Mode.h"

namespace PLOQ {
class BrickConnectSceneControlTool;
class EditMode;

// Makes the tools of Build, wires them and publishes them in QMZ.tools.
class EditTools {
public:
    explicit EditTools(EditMode& owner);
    ~EditTools();

    [[nodiscard]] bool Create();
    BrickConnectSceneControlTool* GetDefaultTool() const { return defaultTool.Get(); }

private:
    // Scripts see it as an object of that class.
    void Publish(const char* key, BrickConnectSceneControlTool& tool, const char* className = "Tool") const;

    EditMode& mode;
    const Workspace& workspace;
    RefPointer<BrickConnectSceneControlTool> defaultTool;
};
}
