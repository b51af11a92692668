/*
 * Builds what the main window contains, stage by stage, and takes it down again. Create makes the
 * controls, starts loading the scripts, makes the editor and the modes meanwhile, then waits for
 * the scripts, runs QMZ:Create and enters the first mode. Each stage dereferences members that
 * earlier ones have set, so their order is fixed. The first failure ends Create with a text, and
 * the destructor clears up whatever exists by then.
 */
#include "App/Shell/UserInterface.h"
#include "App/Modes/BGAutomaticMode.h"
#include "App/Modes/BrowserMode.h"
#include "App/Modes/EditMode.h"
#include "App/Modes/EditorScriptClasses.h"
#include "App/Modes/ModeSwitch.h"
#include "App/Modes/ViewMode.h"
#include "App/Panels/PreferencesControl.h"
#include "App/Shell/DocumentFile.h"
#include "App/Shell/ShellCommands.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/UndoManager.h"
#include "Foundation/SystemUpdater.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include "ScriptedUI/LuaConsole.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/LuaCall.h"
#include "Scripting/LuaScriptManager.h"
#include "UI/RenderControlManager.h"
#include "UI/Skin/BrickReorientationControl.h"
#include "UI/Skin/ProgressBarDialog.h"
#include "UI/Skin/QMZAlertBox.h"
#include "UI/Skin/Tooltips.h"
#include <thread>

namespace PLOQ {
// Both are kept as references and must outlive this object.
UserInterface::UserInterface(Window& mainWindow, Render& renderer) : window(mainWindow), render(renderer) {}

UserInterface::~UserInterface() {
    window.SetMenuBar(nullptr);
    // First: what goes sends events, and a script could answer them with a command of what has gone.
    scripts = nullptr;
    commands = nullptr;
    // The document was made with references to the modes and the scene control, so it goes before
    // them, just as the commands went before the document.
    document = nullptr;
    modes = nullptr;
    sceneControl = nullptr;
    // Null when Create was not called.
    if (controls)
        controls->Close();
}

static bool CallCreate(LuaState& state) {
    LuaCall create(state.GetGlobal("QMZ"), "Create");
    if (!create.IsCallable())
        state.ReportError("there is no function QMZ:Create");
    return create.Run();
}

bool UserInterface::Create(BrickDatabase& database, String& problem) {
    // Sets the text and answers false, so that a failing stage can leave in one statement.
    const auto fail = [&](const String& what) {
        problem = what;
        return false;
    };
    if (!CreateControls())
        return fail("The controls can't be made.");

    scripts = new LuaScriptManager;
    RegisterScriptClasses(*scripts, *controls);
    // They are read in the background while the editor is made.
    const RefPointer<LuaScriptManager::Request> request = scripts->Load("Scripts/QMZ.xml");
    if (!request)
        return fail("The folder Scripts is missing.");
    if (!CreateEditor(database))
        return fail("The 3D view can't be made.");
    if (!CreateModes())
        return fail("The modes can't be made.");
    CreateLuaConsole(scripts->GetLuaState(), *controls);

    // Waits on this thread but keeps the updater running; the yield lets other threads have the
    // processor between two rounds.
    for (; scripts->IsLoading(request.Get()); std::this_thread::yield())
        SystemUpdater::Instance()->Update();
    // Loading also ends when it fails, so the outcome is asked for separately.
    if (!request->HasSucceeded())
        return fail(request->GetProblem());
    LuaState& state = scripts->GetLuaState();
    // OnScriptsCreated is reached only when QMZ:Create has succeeded.
    if (!CallCreate(state) || !modes->OnScriptsCreated())
        return fail("QMZ:Create has failed. " +
                    (state.GetLastError().IsEmpty() ? String("The trace tells why.") : state.GetLastError()));
    modes->EnterFirst();
    return true;
}

bool UserInterface::CreateControls() {
    controls = new RenderControlManager(window, render);
    if (!controls->Initialize() || !InstallTooltips(*controls))
        return false;
    RegisterCursorNames();
    cursor = new QMZCursor(*controls);
    keyHint = new BrickReorientationControl(*cursor);
    preferencesDialog = new PreferencesControl(*controls);
    alertBox = new QMZAlertBox(*controls);
    progressDialog = new ProgressBarDialog(*controls);
    // The order counts: the cursor is attached before its parent is asked for, which the key hint
    // needs. The first failure skips the rest.
    return cursor->Attach() && keyHint->Create(cursor->GetParent()) && preferencesDialog->Create() &&
           alertBox->Create() && progressDialog->Create();
}

bool UserInterface::CreateEditor(BrickDatabase& database) {
    sceneManager = new BrickConnectSceneManager;
    if (!sceneManager->Initialise(render, database, *CreateKitBrickPhysics()))
        return false;
    const RefPointer<UndoManager> history(new UndoManager);
    sceneControl =
        new BrickConnectSceneControl(*controls, *sceneManager, *history, QMZApplication::Get().GetBrickPalette());
    if (!sceneControl->Create())
        return false;
    // The scene control is built upon the manager, so the link back can only be made afterwards.
    sceneManager->SetSceneControl(sceneControl.Get());
    return true;
}

bool UserInterface::CreateModes() {
    // Dereferences members from all earlier stages: the controls and the progress dialog, the
    // scripts, and the editor's two objects.
    const Workspace workspace{*controls, *sceneManager, *sceneControl, *scripts, *progressDialog};
    RegisterEditorScriptClasses(workspace);
    modes = std::make_unique<ModeSwitch>(workspace);
    document = new DocumentFile(*sceneControl, *modes, *progressDialog);
    commands = new ShellCommands(workspace, *document);
    return modes->Add(new EditMode(workspace), "showEditMode") && modes->Add(new ViewMode(workspace), "showViewMode") &&
           modes->Add(new BGAutomaticMode(workspace), "showGuideMode") &&
           modes->Add(new BrowserMode(workspace, *modes), "firstSteps");
}
}
