/*
 * Runs the editor from its start to its end, including the ends that go wrong. Start builds the
 * window, the renderer, the catalogue, the palette and the user interface in that order, and
 * leaves the greeting to a trigger, as it needs the running loop. Commands on the model are passed
 * to the document that the user interface owns. When the loop breaks off, graphics fail or an
 * exception is lost, the paths meet in OfferRescue, which lets the user save the work.
 */
#include "App/Shell/ShellApplication.h"
#include "App/Panels/PreferencesControl.h"
#include "App/Shell/DocumentFile.h"
#include "App/Shell/MainWindow.h"
#include "App/Shell/ProgramData.h"
#include "App/Shell/UserInterface.h"
#include "Catalogue/BrickDatabase.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Foundation/Exceptions.h"
#include "Foundation/Thread.h"
#include "Foundation/TraceHook.h"
#include "Foundation/Uuid.h"
#include "Platform/Desktop.h"
#include "Platform/Platform.h"
#include "Platform/SingleInstance.h"
#include "Program/ModelLoading.h"
#include "Render/BitmapCodec.h"
#include "Render/ImageLoader.h"
#include "Render/OpenGLRender/OpenGLGraphicsCardInfo.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Settings/LocalizedString.h"
#include "Settings/Preferences.h"
#include "UI/ControlManager.h"
#include "UI/Skin/QMZAlertBox.h"
#include "UI/Trigger.h"
#include <cstdlib>
#include <exception>

namespace PLOQ {
// Set by HandleGraphicsFailure and read by Greet at the next start. It stays on, start after
// start, until the user ticks the box in the warning.
static const char* const CompatibilityWarning = "ShowCompatibilityModeWarningAtStartup";

// Tells the user why the program ends, and what helps. False, so that it can be answered.
static bool Fail(const String& why, const String& advice) {
    TraceLine(why);
    Platform::Get().ShowMessageBox(why + "\n\n" + advice, Application::Get()->GetName());
    return false;
}

// These can't come from the files with the program's texts, which may be missing too.
static const char* const InstallAgain = "A part of the program is missing or damaged. Please install it again.";
static const char* const RenewDriver = "Please install a newer driver for the graphics card of this computer.";

ShellApplication::ShellApplication(BasicArray<String>& arguments) : QMZApplication("PLOQ Zentrix", arguments) {}

ShellApplication::~ShellApplication() {
    // What lives on the graphics card goes first, then the window that it is drawn in.
    if (userInterface)
        window->RememberSize();
    // The trigger goes first because its function holds a plain pointer to this object and would
    // call Greet. The user interface follows, as it was built on the window and the renderer
    // released below.
    startUp = nullptr;
    userInterface = nullptr;
    EndDrawing();
    ImageLoader::GetInstance()->SetRender(nullptr);
    graphicsCardInfo = nullptr;
    render = nullptr;
    if (window)
        window->Destroy();
}

// Needs a window, so it may be called only after OpenWindow has made one.
Window& ShellApplication::GetWindow() const {
    return *window;
}

bool ShellApplication::Start(const Path& document) {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    TraceHook::Instance().SetFlag(TraceHook::Keep, preferences->GetBoolOr("DeveloperMode", false));
    Uuid id;
    // The missing ID is the mark of a first start. If no ID can be made now, none is stored, and
    // the next start counts as the first again.
    isFirstStart = !preferences->GetUuid("ApplicationID", id);
    if (isFirstStart && CreateUuid(id)) {
        String text;
        UuidToString(text, id);
        preferences->SetString("ApplicationID", text);
    }
    if (!OpenWindow())
        return false;

    const RefPointer<BrickDatabase> database = LoadBrickDatabase();
    if (!database)
        return Fail(LocalizedString("CatalogueMissing"), InstallAgain);
    if (preferences->GetBoolOr("DoStartupChecks", false))
        CheckBrickVersions(*database);
    FillBrickPalette(*database);

    // Whoever is new finds the samples among the recent models, and the house in front of them.
    Path shown = document;
    // Each sample found replaces the one before, so the last one wins: with all three it is the
    // house, without House.qbf the crane. A document that the user asked for is shown in any case.
    if (isFirstStart) {
        for (const char* name : {"Models/Car.qbf", "Models/Crane.qbf", "Models/House.qbf"}) {
            Path sample(*GetStandardDirectory(StandardDirectoryKind::Resource));
            if (!sample.Append(name) || !sample.FileExists())
                continue;
            AddRecentModel(sample);
            shown = document.IsEmpty() ? sample : document;
        }
    }

    // The window and the renderer must exist by now and outlive the interface, which gets
    // references to both.
    userInterface = std::make_unique<UserInterface>(*window, *render);
    if (String problem; !userInterface->Create(*database, problem)) {
        // Cleared so that the rest of the program sees no half-built interface: the destructor
        // then doesn't store the window's size, and messages go to the desktop's boxes.
        userInterface = nullptr;
        return Fail(LocalizedString("SETUPERRORGENERIC") + "\n" + problem, InstallAgain);
    }
    window->SetHidden(false);
    // Boxes need the running loop.
    startUp = new Trigger([this, shown] { Greet(shown); });
    // A delay of 0 fires as soon as the loop runs. The path is captured by value, since this
    // function has returned by then.
    startUp->Start(0);
    return true;
}

bool ShellApplication::OpenWindow() {
    // Says so itself when there is no display.
    if (!Desktop::Connect())
        return false;
    std::uint32_t compatibilityLevel = 0;
    Preferences::Instance()->GetInt("CompatibilityModeLevel", compatibilityLevel);
    window = new MainWindow(compatibilityLevel);
    if (!window->Open())
        return Fail("The program's window can't be opened", RenewDriver);
    // Kept in a local until it has initialised, so the member stays null after a failure and this
    // renderer is gone before the window is.
    const RefPointer<OpenGLRender> openGL(new OpenGLRender(*window, compatibilityLevel));
    if (!openGL->Initialise())
        return Fail("Requires OpenGL version 1.1 or above", RenewDriver);
    render = openGL;
    BitmapCodec::RegisterFactories();
    ImageLoader::GetInstance()->SetRender(render.Get());
    const Path descriptions("Graphics/imagedescriptions.xml", GetStandardDirectory(StandardDirectoryKind::Assets));
    if (!ImageLoader::GetInstance()->LoadDescriptions(descriptions))
        return Fail("Could not load image descriptions", InstallAgain);
    // Comes after everything that can fail here. EndDrawing in the destructor is its counterpart.
    BeginDrawing(*render);
    graphicsCardInfo = new OpenGLGraphicsCardInfo(*openGL);
    TraceLine(graphicsCardInfo->GetReport());
    return true;
}

void ShellApplication::Greet(const Path& document) {
    // The default is false here, although the function called below takes an absent preference as
    // true. Without this test the warning would appear to users who never had a graphics failure.
    if (Preferences::Instance()->GetBoolOr(CompatibilityWarning, false))
        ShowMessageWithDontShowAgain(WarningMessage, CompatibilityWarning, LocalizedString("DontShowAgain"),
                                     LocalizedString("CompatibilityWarning"), LocalizedString("DIALOGWARNING"),
                                     LocalizedString("OK"));
    if (!document.IsEmpty())
        OpenModel(document);
}

bool ShellApplication::HandOver(const SingleInstance& instance, const Path& document) const {
    // Stays empty when no document was given. It is then sent as it is, which still tells the
    // running instance of this start.
    const String file = document.IsEmpty() ? String() : StorageToNativePath(document.GetFullPath());
    if (const String problem = document.IsEmpty() ? String() : FindFileProblem(document); !problem.IsEmpty())
        return Fail(LocalizedString("ModelUnreadable") + "\n" + file, problem);
    if (instance.SendFile(file))
        return true;
    Platform::Get().ShowMessageBox(LocalizedString("FirstInstanceSilent"), GetName());
    return false;
}

// Like the commands below, this needs the user interface, so it may be called only after a
// successful Start.
bool ShellApplication::NewModel() {
    return userInterface->GetDocument().New();
}

bool ShellApplication::OpenModel(const Path& path) {
    return userInterface->GetDocument().Open(path);
}

bool ShellApplication::Save() {
    return userInterface->GetDocument().Save();
}

bool ShellApplication::SaveAs() {
    return userInterface->GetDocument().SaveAs();
}

bool ShellApplication::SaveTo(const Path& path) {
    return userInterface->GetDocument().SaveTo(path);
}

bool ShellApplication::AskSaveChanges() {
    return userInterface->GetDocument().AskSaveChanges();
}

bool ShellApplication::HasUnsavedWork() const {
    return userInterface->GetSceneControl().IsModified();
}

// With a box open, a changed model gives false and an unchanged one true, and no second box
// appears on top.
bool ShellApplication::CanQuit() {
    // While a box waits, only the system asks. It gets its way unless that loses work.
    return CanAskUser() ? AskSaveChanges() : !HasUnsavedWork();
}

int ShellApplication::ShowMessage(int kind, const String& text, const String& caption, const String& firstButton,
                                  const String& secondButton, const String& thirdButton) {
    TraceLine(caption + ": " + text);
    // Before the interface exists, or outside the loop, the skinned box can't work. The desktop's
    // box doesn't offer the caller's buttons, so the answer is made up: 0 for a single button, and
    // 1, the second button, when there was a choice.
    if (!userInterface || !IsRunning()) {
        Platform::Get().ShowMessageBox(text, caption);
        return secondButton.IsEmpty() ? 0 : 1;
    }
    return userInterface->GetAlertBox().ShowModal(
        {.kind = kind, .text = text, .title = caption, .buttons = {firstButton, secondButton, thirdButton}});
}

int ShellApplication::ShowMessageWithDontShowAgain(MessageKind kind, const String& preference, const String& checkText,
                                                   const String& text, const String& caption, const String& button) {
    // A preference that was never stored counts as true, so the message is shown. Once it is
    // false, the answer is 0, as if the first button had been pressed.
    if (!Preferences::Instance()->GetBoolOr(preference, true))
        return 0;
    // The box writes the tick through a pointer to this local, which is good because it is read
    // only after ShowModal has returned.
    bool isTicked = false;
    const int pressed = userInterface->GetAlertBox().ShowModal({.kind = kind,
                                                                .text = text,
                                                                .title = caption,
                                                                .buttons = {button},
                                                                .checkValue = &isTicked,
                                                                .checkText = checkText});
    if (isTicked)
        Preferences::Instance()->SetBool(preference, false);
    return pressed;
}

void ShellApplication::ShowPreferences() {
    // Opens nothing while another box or modal control waits for an answer.
    if (CanAskUser() && !userInterface->GetControls().GetModalControl())
        userInterface->GetPreferencesDialog().Show();
}

bool ShellApplication::Run() {
    // In force only while the loop runs. Before and after it, a lost exception meets the usual
    // handler.
    const std::terminate_handler usual = std::set_terminate(EndAfterLostException);
    const bool isOrderly = QMZApplication::Run();
    std::set_terminate(usual);
    if (!isOrderly) {
        // Updates stop first, so that nothing goes on changing or drawing while the rescue asks
        // its question.
        SuspendUpdates();
        OfferRescue(GetName());
    }
    return isOrderly;
}

// An exception that meets a destructor or a library in C on its way reaches no handler.
void ShellApplication::EndAfterLostException() {
    // Nothing can be done about a second one, or one of another thread.
    std::set_terminate(std::abort);
    if (!Thread::IsMain())
        std::abort();
    // The handler is also called when no exception is active, and then there is nothing to
    // describe. Describing one may itself throw, which must not leave this function.
    try {
        if (std::current_exception())
            TraceLine("Lost exception: " + DescribeException());
    } catch (...) {
        // Memory has run out even for the trace. The rescue may still do with what Qt has.
    }
    SuspendUpdates();
    // A terminate handler is a plain function without an object, so the application is fetched
    // from the global one. It must not return either, which EndAtOnce takes care of.
    auto& application = static_cast<ShellApplication&>(Get());
    application.OfferRescue(application.GetName());
    application.EndAtOnce();
}

// Leaves without running destructors or exit handlers, because the stack was never unwound and
// objects may be half changed. So the window's size and the preferences, normally kept on the way
// out, are saved by hand.
void ShellApplication::EndAtOnce() const {
    window->RememberSize();
    (void)Preferences::Instance()->Save();
    std::_Exit(1);
}

void ShellApplication::OfferRescue(const String& title) {
    // The flag is true while Rescue runs, so a failure inside it can't start a second one.
    // Afterwards it takes Rescue's answer: true blocks later calls, while false lets the next
    // failing path offer it again.
    if (userInterface && !std::exchange(hasOfferedRescue, true))
        hasOfferedRescue = userInterface->GetDocument().Rescue(title);
}

// Nothing is drawn any more, so all boxes are the desktop's.
void ShellApplication::HandleGraphicsFailure() {
    constexpr std::uint32_t softwareOnly = 100;
    const RefPointer<Preferences> preferences = Preferences::Instance();
    const String title = LocalizedString("GraphicFailureTitle"), text = LocalizedString("GraphicFailureText");
    // No edit has broken off: what a tool is in the middle of still becomes part of the model.
    if (userInterface)
        userInterface->GetSceneControl().GetSceneManager().SetCurrentTool(nullptr);
    // Comes after the tool has been put away, so its last work is included, and before the
    // questions about the graphics.
    OfferRescue(title);
    std::uint32_t level = 0;
    preferences->GetInt("CompatibilityModeLevel", level);
    // From level 0 a yes stores 100 and turns on the warning for the next start. At 100 there is
    // nothing left to switch to, and the user is only informed.
    if (level >= softwareOnly) {
        Platform::Get().ShowMessageBox(text, title);
    } else if (Platform::Get().ShowConfirmBox(title, text)) {
        preferences->SetUInt("CompatibilityModeLevel", softwareOnly);
        preferences->SetBool(CompatibilityWarning, true);
        preferences->Save();
    }
    // Whatever was answered, the loop ends. If Run then offers the rescue once more, the flag in
    // OfferRescue decides whether it is shown.
    Quit(false);
}
}
