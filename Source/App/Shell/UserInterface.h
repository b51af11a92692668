#pragma once
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include <memory>

namespace PLOQ {
class BrickConnectSceneControl;
class BrickConnectSceneManager;
class BrickDatabase;
class BrickReorientationControl;
class ControlManager;
class DocumentFile;
class LuaScriptManager;
class ModeSwitch;
class PreferencesControl;
class ProgressBarDialog;
class QMZAlertBox;
class QMZCursor;
class Render;
class ShellCommands;
class Window;

// All that lives in the main window: controls, scripts, the editor, its modes and the dialogs.
class UserInterface {
public:
    UserInterface(Window& mainWindow, Render& renderer);
    ~UserInterface();

    // Ends in Build, with an empty model. When it fails, `problem` tells at what, for whoever has to mend it.
    [[nodiscard]] bool Create(BrickDatabase& database, String& problem);

    // All of these after Create.
    ControlManager& GetControls() const { return *controls; }
    LuaScriptManager& GetScripts() const { return *scripts; }
    BrickConnectSceneControl& GetSceneControl() const { return *sceneControl; }
    DocumentFile& GetDocument() const { return *document; }
    QMZAlertBox& GetAlertBox() const { return *alertBox; }
    PreferencesControl& GetPreferencesDialog() const { return *preferencesDialog; }

private:
    bool CreateControls();
    bool CreateEditor(BrickDatabase& database);
    bool CreateModes();

    Window& window;
    Render& render;
    RefPointer<ControlManager> controls;
    RefPointer<LuaScriptManager> scripts;
    RefPointer<QMZCursor> cursor;
    RefPointer<BrickReorientationControl> keyHint;
    RefPointer<PreferencesControl> preferencesDialog;
    RefPointer<QMZAlertBox> alertBox;
    RefPointer<ProgressBarDialog> progressDialog;
    RefPointer<BrickConnectSceneManager> sceneManager;
    RefPointer<BrickConnectSceneControl> sceneControl;
    std::unique_ptr<ModeSwitch> modes;
    RefPointer<DocumentFile> document;
    RefPointer<ShellCommands> commands;
};
}
