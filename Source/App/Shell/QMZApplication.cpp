/*
 * Starts a program that shows models, and takes it down again. Start opens a hidden window with
 * its renderer, loads the bricks, fills the palette, and shows the window once the view observes
 * it. Each step uses what the one before has made, and a failing one tells the user and ends the
 * start with false. OpenDocument then puts a model into the view. The destructor releases the
 * members in the opposite direction, and copes with a start that stopped halfway.
 */
#include "App/Shell/QMZApplication.h"
#include "App/Shell/ModelDocument.h"
#include "App/Shell/ModelView.h"
#include "App/Shell/PaletteLoading.h"
#include "Catalogue/BrickGeometry.h"
#include "Catalogue/BrickSortKey.h"
#include "Foundation/Settings/LocalizedString.h"
#include "Foundation/Settings/Preferences.h"
#include "Foundation/TraceHook.h"
#include "Foundation/Uuid.h"
#include "Model/BrickConnect.h"
#include "Model/Scene.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include "Platform/System/Desktop.h"
#include "Platform/System/Platform.h"
#include "Platform/Window/SingleInstance.h"
#include "Render/BitmapCodec.h"
#include "Render/ImageLoader.h"
#include "Render/OpenGLRender/OpenGLGraphicsCardInfo.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Storage/RootDirectory.h"

namespace PLOQ {
// Made once, on the first call, and handed out by reference after that.
static const Application::PreferenceDefaults& GetPreferenceDefaults() {
    static const Application::PreferenceDefaults defaults = {
        {"language",            "en"       },
        {"Brand",               "Crafton"  },
        {"userBrickDBDirName",  "db"       },
        {"LoadAssemblies",      "yes"      },
        {"SORTBYIDONLY",        "no"       },
        {"userPalettesDirName", "Palettes" },
        {"UseRoundEdges",       "yes"      },
        {"UseShadersInScene",   "yes"      },
        {"LDrawMapFile",        "ldraw.xml"},
    };
    return defaults;
}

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
    // The base class finishes its own part before the application is told to quit.
    void OnDestroyed() override {
        OpenGLWindow::OnDestroyed();
        Application::Get()->Quit(true);
    }
};

QMZApplication::QMZApplication(BasicArray<String>& arguments)
    : Application("PLOQ Zentrix", arguments, GetPreferenceDefaults()) {}

QMZApplication::~QMZApplication() {
    // What lives on the graphics card goes first, then the window that it is drawn in.
    view = nullptr;
    // From here on, what depends on other members goes before them: the image loader lets go of
    // the renderer before the renderer is released, and the renderer goes before the window.
    brickConnect = nullptr;
    palette = nullptr;
    database = nullptr;
    ImageLoader::GetInstance()->SetRender(nullptr);
    graphicsCardInfo = nullptr;
    render = nullptr;
    if (window)
        window->Destroy();
}

// Runs once, before OpenDocument, which dereferences the database, the brick connection and the
// view made here.
bool QMZApplication::Start() {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    Uuid id;
    // An existing ID is kept. If none can be made, nothing is stored, and the next start tries
    // again.
    if (!preferences->GetUuid("ApplicationID", id) && CreateUuid(id)) {
        String text;
        UuidToString(text, id);
        preferences->SetString("ApplicationID", text);
    }
    // The order matters: LoadCatalogue asks the renderer what it can do, and runs only if
    // OpenWindow has made one.
    if (!OpenWindow() || !LoadCatalogue())
        return false;
    FillPalette();
    const RefPointer<Directory> assets = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Assets, true);
    // Both must agree: the user's wish and the graphics card. Otherwise the view gets null in
    // place of the shader folder.
    const bool useShaders = preferences->GetBoolOr("UseShadersInScene", true) && render->AreShadersAvailable();
    view = new ModelView(*window, *render, database, assets && useShaders ? assets->OpenDirectory("Shaders") : nullptr);
    view->Observe(window.Get());
    // Shown last, when the view is there to answer its paint events.
    window->SetHidden(false);
    return true;
}

bool QMZApplication::OpenWindow() {
    // Says so itself when there is no display.
    if (!Desktop::Connect())
        return false;
    // Remains 0 when the preference isn't set. HandleGraphicsFailure is what raises it, for the
    // following start.
    std::uint32_t compatibilityLevel = 0;
    Preferences::Instance()->GetInt("CompatibilityModeLevel", compatibilityLevel);
    constexpr int samplesPerPixel = 4;
    window = new MainWindow(compatibilityLevel, samplesPerPixel);
    WindowDescription description;
    description.title = GetName();
    description.size = {1100, 800};
    description.minimumSize = {320, 240};
    description.icon = 1;
    // Start shows it when everything has loaded, so a failed start never flashes an empty window.
    description.hidden = true;
    if (!window->SetDescription(description))
        return Fail("The program's window can't be opened", renewDriver);
    render = new OpenGLRender(*window, compatibilityLevel);
    if (!render->Initialise())
        return Fail("Requires OpenGL version 1.1 or above", renewDriver);
    const RefPointer<Directory> assets = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Assets, true);
    BitmapCodec::RegisterFactories();
    // Undone in the destructor, since the image loader is shared and would otherwise be left
    // pointing to a renderer that is gone.
    ImageLoader::GetInstance()->SetRender(render.Get());
    if (!ImageLoader::GetInstance()->LoadDescriptions(Path("Graphics/imagedescriptions.xml", assets.Get())))
        return Fail("Could not load image descriptions", installAgain);
    graphicsCardInfo = new OpenGLGraphicsCardInfo(*render);
    TraceLine(graphicsCardInfo->GetReport());
    return true;
}

// For "Palettes" the order is "Palettes.qar", then "Palettes", first in the user's folder and then
// in the resources. So the user's own data hides what was installed, and an archive hides a folder
// of the same name.
RefPointer<Directory> QMZApplication::FindData(const char* preference) const {
    String name;
    Preferences::Instance()->GetString(preference, name);
    const RefPointer<Directory> resources = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Resource, true);
    for (const RefPointer<Directory>& place : {GetUserDataDirectory(), resources})
        for (const String& file : {name + ".qar", name})
            if (const RefPointer<Directory> found = place ? place->OpenDirectory(file) : nullptr)
                return found;
    return nullptr;
}

bool QMZApplication::LoadCatalogue() {
    const RefPointer<Directory> folder = FindData("userBrickDBDirName");
    if (!folder)
        return Fail(LocalizedString("CatalogueMissing"), installAgain);
    // Before the first mesh is read.
    const bool canRoundEdges = render->AreShadersAvailable() && render->GetMaxVertexTextureUnits() > 0;
    // Rounded edges need shaders and a texture that the vertex stage can read. With 0 vertex
    // texture units they stay off, whatever the preference says.
    BrickGeometry::SetLoadRoundEdgeData(canRoundEdges && Preferences::Instance()->GetBoolOr("UseRoundEdges", true));
    database = new BrickDatabase(*folder);
    if (!database->LoadPrimitives(BrickDatabase::KeepDirectories,
                                  Preferences::Instance()->GetBoolOr("LoadAssemblies", true)))
        return Fail(LocalizedString("CatalogueMissing"), installAgain);
    brickConnect = new BrickConnect(CreateKitBrickPhysics().Get());
    return true;
}

void QMZApplication::FillPalette() {
    SetSortByIdOnly(Preferences::Instance()->GetBoolOr("SORTBYIDONLY", false));
    String text;
    // Gives the palette a brand even when no preference names one.
    QMZBrands brand = QMZBrands::Crafton;
    Preferences::Instance()->GetString("Brand", text);
    BrandFromName(brand, text);
    palette = new BrickPalette(brand);
    RefPointer<Directory> singleBag;
    // The text still holds the name of the brand from above, so it may be taken for a path only
    // when this read succeeds.
    if (Preferences::Instance()->GetString("PalettePath", text))
        singleBag = RootDirectory::Get()->OpenDirectory(Platform::NativeToStoragePath(text));
    const RefPointer<Directory> user = GetUserDataDirectory();
    LoadPalettes(*palette, *database, FindData("userPalettesDirName").Get(), singleBag.Get(),
                 user ? user->OpenDirectory("LibraryGroups").Get() : nullptr);
}

// The key picks the heading, and below it come the path as the system writes it and the problems
// after a blank line. The same text goes to the trace and to the box.
void QMZApplication::TellProblems(const Path& path, const char* key, const String& problems) const {
    const String text =
        LocalizedString(key) + "\n" + Platform::StorageToNativePath(path.GetFullPath()) + "\n\n" + problems;
    TraceLine(text);
    Platform::Get().ShowMessageBox(text, GetName(), window.Get());
}

bool QMZApplication::HandOver(const SingleInstance& instance, const Path& document) const {
    // Checked on this side, so that the user hears of a bad file from the program just started and
    // the running one isn't disturbed. Without a document there is nothing to check, and an empty
    // string is sent.
    if (const String problem = document.IsEmpty() ? String() : FindFileProblem(document); !problem.IsEmpty()) {
        TellProblems(document, "ModelUnreadable", problem);
        return false;
    }
    if (instance.SendFile(document.IsEmpty() ? String() : Platform::StorageToNativePath(document.GetFullPath())))
        return true;
    // Reached when the other instance couldn't be given the message. The caller gets false, as it
    // does for a bad file.
    Platform::Get().ShowMessageBox(LocalizedString("FirstInstanceSilent"), GetName());
    return false;
}

bool QMZApplication::OpenDocument(const Path& path) {
    const ModelDocument document = OpenModelDocument(path, *database, *brickConnect);
    // A model with problems can still have a scene: it is then shown, reported as incomplete, and
    // the answer is true. Without a scene the view and the window's document path stay as they
    // were, and the answer is false.
    if (document.scene) {
        view->SetScene(document.scene);
        window->SetDocumentPath(path);
    }
    if (!document.problems.IsEmpty())
        TellProblems(path, document.scene ? "ModelIncomplete" : "ModelUnreadable", document.problems);
    return document.scene.Get() != nullptr;
}

void QMZApplication::HandleGraphicsFailure() {
    constexpr std::uint32_t softwareOnly = 100;
    const RefPointer<Preferences> preferences = Preferences::Instance();
    const String title = LocalizedString("GraphicFailureTitle"), text = LocalizedString("GraphicFailureText");
    std::uint32_t level = 0;
    preferences->GetInt("CompatibilityModeLevel", level);
    // At level 0 the user is asked, and a yes stores 100 for the next start. If graphics fail
    // again at 100, there is no further step to offer, so the box only informs.
    if (level >= softwareOnly) {
        Platform::Get().ShowMessageBox(text, title);
    } else if (Platform::Get().ShowConfirmBox(title, text)) {
        preferences->SetUInt("CompatibilityModeLevel", softwareOnly);
        // Written at once, so that the choice doesn't depend on how the program ends.
        preferences->Save();
    }
    Quit(false);
}
}
