/*
 * Sets up one application with a window and an OpenGL renderer for tests, and lets the caller
 * drive it tick by tick. The process is prepared first, with a throwaway home, storage and the
 * build folder as resource directory; window, renderer and image descriptions follow, and a failed
 * requirement throws. Message boxes and requests for models are not carried out but noted in
 * public fields, which tests read and Reset clears. The catalogue is loaded when it is first asked
 * for.
 */
#include "Support/Program/TestProgram.h"
#include "Catalogue/BrickDatabase.h"
#include "Foundation/SystemUpdater.h"
#include "Platform/OpenGLWindow.h"
#include "Render/BitmapCodec.h"
#include "Render/ImageLoader.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Settings/Preferences.h"
#include "Storage/RootDirectory.h"
#include "Storage/StandardDirectories.h"
#include "Support/BuildFolder.h"
#include <QCoreApplication>
#include <chrono>
#include <filesystem>
#include <stdexcept>
#include <thread>

namespace PLOQ {
static const Vector2 WindowSize(1024, 768);

static void Require(bool isDone, const char* what) {
    if (!isDone)
        throw std::runtime_error(std::string("The test program has no ") + what);
}

// Called in the argument list of the base constructor, so the variables, storage and resource
// directory are in place before the application's own constructor runs.
static BasicArray<String>& PrepareProcess() {
    static char userFolder[] = "/tmp/qmz-user-XXXXXX";
    Require(mkdtemp(userFolder), "folder for the user");
    std::atexit([] {
        // The graphics driver may still be writing its cache there.
        std::error_code problem;
        // The first pass is unconditional; up to four more follow while the last one still
        // reported an error.
        for (int attempt = 0; attempt == 0 || (problem && attempt < 5); ++attempt)
            std::filesystem::remove_all(userFolder, problem);
    });
    for (const char* variable : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME"})
        setenv(variable, userFolder, 1);
    Require(RegisterStorageFactories(), "storage");
    SetStandardDirectory(StandardDirectoryKind::Resource, OpenNativeDirectory(GetBuildFolder()));
    // Allocated and not freed, so that the reference given to the application stays good until the
    // process ends.
    static BasicArray<String>& arguments = *new BasicArray<String>{"QMZ"};
    return arguments;
}

TestProgram::TestProgram() : QMZApplication("PLOQ Zentrix", PrepareProcess()), window(new OpenGLWindow(0)) {
    WindowDescription description;
    description.size = WindowSize;
    Require(window->SetDescription(description), "window");
    const RefPointer<OpenGLRender> made(new OpenGLRender(*window, 0));
    Require(made->Initialise() && BitmapCodec::RegisterFactories(), "renderer");
    render = made;
    // For good, like the program: when the process ends, its textures can't be given back any more.
    static const auto& images = *new RefPointer<ImageLoader>(ImageLoader::GetInstance());
    images->SetRender(render.Get());
    const Path descriptions("Graphics/imagedescriptions.xml", GetStandardDirectory(StandardDirectoryKind::Assets));
    Require(images->LoadDescriptions(descriptions), "image descriptions");
    BeginDrawing(*render);
}

TestProgram& TestProgram::Get() {
    static TestProgram* program = new TestProgram;
    return *program;
}

void TestProgram::Reset() {
    SetBrand(QMZBrands::Crafton);
    SetTooltipsExtended(true);
    const RefPointer<Preferences> preferences = Preferences::Instance();
    Preferences::Values values;
    preferences->GetAll(values);
    // Walks the local `values`, since Remove changes the preferences themselves.
    for (const auto& [key, value] : values)
        preferences->Remove(key);
    messages.Clear();
    answer = 0;
    newModelCount = 0;
    openedModel = Path();
}

BrickDatabase& TestProgram::GetDatabase() {
    if (!database) {
        database = new BrickDatabase(*OpenNativeDirectory(GetBuildFolder() + "/db"));
        Require(database->LoadPrimitives(BrickDatabase::KeepDirectories, true), "catalogue");
    }
    return *database;
}

void TestProgram::Tick() {
    QCoreApplication::processEvents();
    MainUpdater::Instance()->Update();
    SystemUpdater::Instance()->Update();
}

bool TestProgram::TickUntil(const std::function<bool()>& condition) {
    using namespace std::chrono;
    // The condition is asked before the first tick, so one that already holds gives true without
    // ticking. The clock is read between ticks, so a long tick can overrun the minute.
    for (const auto end = steady_clock::now() + minutes(1); !condition(); std::this_thread::sleep_for(1ms)) {
        if (steady_clock::now() > end)
            return false;
        Tick();
    }
    return true;
}

int TestProgram::ShowMessage(int kind, const String& text, const String& caption, const String&, const String&,
                             const String&) {
    messages.PushBack({kind, text, caption});
    return answer;
}

int TestProgram::ShowMessageWithDontShowAgain(MessageKind kind, const String& preference, const String&,
                                              const String& text, const String& caption, const String& button) {
    // A preference that isn't set counts as true, so the box is noted and `answer` returned; once
    // it is false, nothing is noted and the result is 0.
    return Preferences::Instance()->GetBoolOr(preference, true) ? ShowMessage(kind, text, caption, button, {}, {}) : 0;
}

bool TestProgram::NewModel() {
    ++newModelCount;
    return true;
}

bool TestProgram::OpenModel(const Path& path) {
    openedModel = path;
    return true;
}
}
