#include "App/Shell/ShellApplication.h"
#include "App/Shell/ModelDocument.h"
#include "App/Shell/ModelView.h"
#include "App/Shell/PaletteLoading.h"
#include "Catalogue/BrickGeometry.h"
#include "Catalogue/BrickSortKey.h"
#include "Foundation/TraceHook.h"
#include "Foundation/Uuid.h"
#include "Model/BrickConnect.h"
#include "Model/Scene.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include "Platform/Desktop.h"
#include "Platform/Platform.h"
#include "Platform/SingleInstance.h"
#include "Render/BitmapCodec.h"
#include "Render/ImageLoader.h"
#include "Render/OpenGLRender/OpenGLGraphicsCardInfo.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Settings/LocalizedString.h"
#include "Settings/Preferences.h"
#include "Storage/RootDirectory.h"

namespace PLOQ {
// Tells the user why the program ends, and what helps. False, so that it can be answered.
static bool Fail(const String& why, const String& advice) {
    TraceLine(why);
    Platform::Get().ShowMessageBox(why + "\n\n" + advice, Application::Get()->GetName());
    return false;
}

// These can't come from the files with the program's texts, which may be missing too.
static const char* const installAgain = "A part of the program is missing or damaged. Please install it again.";
static const char* const renewDriver = "Please install a newer driver for the graphics card of this computer.";

// The program ends with its window.
class MainWindow : public OpenGLWindow {
public:
    using OpenGLWindow::OpenGLWindow;

protected:
    void OnDestroyed() override {
        OpenGLWindow::OnDestroyed();
        Application::Get()->Quit(true);
    }
};

ShellApplication::ShellApplication(BasicArray<String>& arguments) : QMZApplication("PLOQ Zentrix", arguments) {}

ShellApplication::~ShellApplication() {
    // What lives on the graphics card goes first, then the window that it is drawn in.
    view = nullptr;
    brickConnect = nullptr;
    EndDrawing();
    database = nullptr;
    ImageLoader::GetInstance()->SetRender(nullptr);
    graphicsCardInfo = nullptr;
    render = nullptr;
    if (window)
        window->Destroy();
}

bool ShellApplication::Start() {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    Uuid id;
    if (!preferences->GetUuid("ApplicationID", id) && CreateUuid(id)) {
        String text;
        UuidToString(text, id);
        preferences->SetString("ApplicationID", text);
    }
    if (!OpenWindow() || !LoadCatalogue())
        return false;
    FillPalette();
    const RefPointer<Directory> assets = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Assets, true);
    view = new ModelView(*window, *render, database,
                         assets && UseShadersInScene() ? assets->OpenDirectory("Shaders") : nullptr);
    view->Observe(window.Get());
    window->SetHidden(false);
    return true;
}

bool ShellApplication::OpenWindow() {
    // Says so itself when there is no display.
    if (!Desktop::Connect())
        return false;
    std::uint32_t compatibilityLevel = 0;
    Preferences::Instance()->GetInt("CompatibilityModeLevel", compatibilityLevel);
    constexpr int samplesPerPixel = 4;
    window = new MainWindow(compatibilityLevel, samplesPerPixel);
    WindowDescription description;
    description.title = GetName();
    description.size = {1100, 800};
    description.minimumSize = {320, 240};
    description.icon = 1;
    description.hidden = true;
    if (!window->SetDescription(description))
        return Fail("The program's window can't be opened", renewDriver);
    render = new OpenGLRender(*window, compatibilityLevel);
    if (!render->Initialise())
        return Fail("Requires OpenGL version 1.1 or above", renewDriver);
    const RefPointer<Directory> assets = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Assets, true);
    BitmapCodec::RegisterFactories();
    ImageLoader::GetInstance()->SetRender(render.Get());
    if (!ImageLoader::GetInstance()->LoadDescriptions(Path("Graphics/imagedescriptions.xml", assets.Get())))
        return Fail("Could not load image descriptions", installAgain);
    BeginDrawing(*render);
    graphicsCardInfo = new OpenGLGraphicsCardInfo(*render);
    TraceLine(graphicsCardInfo->GetReport());
    return true;
}

RefPointer<Directory> ShellApplication::FindData(const char* preference) const {
    String name;
    Preferences::Instance()->GetString(preference, name);
    const RefPointer<Directory> resources = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Resource, true);
    for (const RefPointer<Directory>& place : {GetUserDataDirectory(), resources})
        for (const String& file : {name + ".qar", name})
            if (const RefPointer<Directory> found = place ? place->OpenDirectory(file) : nullptr)
                return found;
    return nullptr;
}

bool ShellApplication::LoadCatalogue() {
    const RefPointer<Directory> folder = FindData("userBrickDBDirName");
    if (!folder)
        return Fail(LocalizedString("CatalogueMissing"), installAgain);
    database = new BrickDatabase(*folder);
    if (!database->LoadPrimitives(BrickDatabase::KeepDirectories,
                                  Preferences::Instance()->GetBoolOr("LoadAssemblies", true)))
        return Fail(LocalizedString("CatalogueMissing"), installAgain);
    brickConnect = new BrickConnect(CreateKitBrickPhysics().Get());
    return true;
}

void ShellApplication::FillPalette() {
    SetSortByIdOnly(Preferences::Instance()->GetBoolOr("SORTBYIDONLY", false));
    String text;
    RefPointer<Directory> singleBag;
    if (Preferences::Instance()->GetString("PalettePath", text))
        singleBag = OpenNativeDirectory(text);
    const RefPointer<Directory> user = GetUserDataDirectory();
    LoadPalettes(GetBrickPalette(), *database, FindData("userPalettesDirName").Get(), singleBag.Get(),
                 user ? user->OpenDirectory("LibraryGroups").Get() : nullptr);
}

void ShellApplication::TellProblems(const Path& path, const char* key, const String& problems) const {
    const String text =
        LocalizedString(key) + "\n" + Platform::StorageToNativePath(path.GetFullPath()) + "\n\n" + problems;
    TraceLine(text);
    Platform::Get().ShowMessageBox(text, GetName(), window.Get());
}

bool ShellApplication::HandOver(const SingleInstance& instance, const Path& document) const {
    if (const String problem = document.IsEmpty() ? String() : FindFileProblem(document); !problem.IsEmpty()) {
        TellProblems(document, "ModelUnreadable", problem);
        return false;
    }
    if (instance.SendFile(document.IsEmpty() ? String() : Platform::StorageToNativePath(document.GetFullPath())))
        return true;
    Platform::Get().ShowMessageBox(LocalizedString("FirstInstanceSilent"), GetName());
    return false;
}

bool ShellApplication::NewModel() {
    view->SetScene(nullptr);
    window->SetDocumentPath({});
    return true;
}

int ShellApplication::ShowMessageWithDontShowAgain(MessageKind kind, const String& preference, const String&,
                                                   const String& text, const String& caption, const String& button) {
    return Preferences::Instance()->GetBoolOr(preference, true) ? ShowMessage(kind, text, caption, button, {}, {}) : 0;
}

bool ShellApplication::OpenModel(const Path& path) {
    const ModelDocument document = OpenModelDocument(path, *database, *brickConnect);
    if (document.scene) {
        view->SetScene(document.scene);
        window->SetDocumentPath(path);
    }
    if (!document.problems.IsEmpty())
        TellProblems(path, document.scene ? "ModelIncomplete" : "ModelUnreadable", document.problems);
    return document.scene.Get() != nullptr;
}

void ShellApplication::HandleGraphicsFailure() {
    constexpr std::uint32_t softwareOnly = 100;
    const RefPointer<Preferences> preferences = Preferences::Instance();
    const String title = LocalizedString("GraphicFailureTitle"), text = LocalizedString("GraphicFailureText");
    std::uint32_t level = 0;
    preferences->GetInt("CompatibilityModeLevel", level);
    if (level >= softwareOnly) {
        Platform::Get().ShowMessageBox(text, title);
    } else if (Platform::Get().ShowConfirmBox(title, text)) {
        preferences->SetUInt("CompatibilityModeLevel", softwareOnly);
        preferences->Save();
    }
    Quit(false);
}
}
