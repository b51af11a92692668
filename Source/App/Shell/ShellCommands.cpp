/*
 * Wraps actions of the application and the document in command objects and registers them with Lua
 * under keys in QMZ.commands. The constructor makes them all in one pass. A toggle command only
 * asks the application for a change; its mark is set by the observer callbacks, so it stays right
 * whoever makes the change.
 */
#include "App/Shell/ShellCommands.h"
#include "App/Panels/OpenPathAsURLCommand.h"
#include "App/Panels/PrintCommand.h"
#include "App/Panels/ScreenShotCommand.h"
#include "App/Shell/DocumentFile.h"
#include "Platform/SaveTraceStringCommand.h"
#include "Program/FunctionCommand.h"
#include "ScriptedUI/ScriptClasses.h"
#include "UI/ControlManager.h"

namespace PLOQ {
// The folder is made only when somebody wants to see it.
static void ShowPictures() {
    // Without a directory nothing is opened.
    if (const RefPointer<Directory> pictures = ScreenShotCommand::GetPicturesDirectory())
        OpenPathAsURLCommand(Path(*pictures)).Do();
}

// The lambdas keep references to the document, so it has to outlive the commands; UserInterface
// lets go of the commands first.
ShellCommands::ShellCommands(const Workspace& shared, DocumentFile& document) : workspace(shared) {
    QMZApplication& application = QMZApplication::Get();
    AddFileCommands(document);
    AddBrandCommands();
    Publish("print", new PrintCommand(workspace.sceneControl));
    Publish("screenShot", new ScreenShotCommand(workspace.sceneControl));
    Publish("showPictures", new FunctionCommand(ShowPictures));
    Publish("preferences", new FunctionCommand([&application] { application.ShowPreferences(); }));
    Publish("quit", new FunctionCommand([&application] { application.RequestQuit(); }));
    Publish("saveTrace", new SaveTraceStringCommand(workspace.controls.GetWindow()));
    longTips = new FunctionCommand(
        [&application] { application.SetTooltipsExtended(!application.AreTooltipsExtended()); }, Toggleable::Yes);
    // The present setting is no change and so has to be read once here.
    longTips->SetToggled(application.AreTooltipsExtended());
    Publish("longTips", longTips);
    // Comes last: the callbacks use longTips and the brand map, which must be filled by then.
    SetSubject(&application);
}

void ShellCommands::AddFileCommands(DocumentFile& document) {
    const auto add = [&](const char* key, EditorCommand::Condition condition, std::function<void()> action) {
        Publish(key, new EditorCommand(workspace.sceneControl, std::move(condition), std::move(action)));
    };
    using enum DocumentFile::ExportFormat;
    // These four also make sense for an empty model; the exports are tied to HasBricks instead.
    const auto always = [](const BrickConnectSceneControl&) { return true; };
    add("new", always, [&document] { document.New(); });
    add("open", always, [&document] { document.Open(); });
    add("save", always, [&document] { document.Save(); });
    add("saveAs", always, [&document] { document.SaveAs(); });
    add("exportLDraw", EditorCommand::HasBricks, [&document] { document.Export(LDraw); });
    add("exportVersion4", EditorCommand::HasBricks, [&document] { document.Export(Version4); });
}

void ShellCommands::AddBrandCommands() {
    using enum QMZBrands;
    for (const QMZBrands brand : {Crafton, Robokin, PLOQVennmoor, QMZExtended}) {
        // The brand is captured by value, since the loop variable is gone when the command runs.
        brands[brand] = new FunctionCommand([brand] { QMZApplication::Get().SetBrand(brand); }, Toggleable::Yes);
        String name;
        BrandToName(brand, name);
        Publish(("brand" + name).ToUTF8(), brands[brand]);
    }
    OnBrandChanged(QMZApplication::Get().GetBrand());
}

// At most one command ends up marked; for a brand without a command, such as Vantrel, none is.
void ShellCommands::OnBrandChanged(QMZBrands current) {
    for (const auto& [brand, command] : brands)
        command->SetToggled(brand == current);
}

void ShellCommands::Publish(const AString& key, const RefPointer<Command>& command) const {
    RegisterLuaCommand(workspace.GetLuaState(), "QMZ.commands", key, *command);
}
}
