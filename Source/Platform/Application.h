#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Containers.h"
#include "Foundation/String.h"
#include "Foundation/Updater.h"
#include "Foundation/Version.h"
#include "Storage/Directory.h"
#include "Storage/Path.h"
#include <memory>

namespace PLOQ {
class Window;

// The program's one application object: its message loop, the tick that drives everything, and the hooks with which the
// program answers the user. The program derives its own class from it, makes the object before any window, calls Run
// once and destroys the object afterwards.
//
// Every 10 ms the tick updates the MainUpdater and then the SystemUpdater, also while the system runs a loop of its own
// for a dialog or a menu. In a modal loop the modal window is updated in the MainUpdater's place. An exception that
// leaves an update or the handling of an event is traced and ends the program: Run answers false.
//
// Main thread only.
class Application {
public:
    using PreferenceDefaults = BasicMap<String, String, StringCaseInsensitiveLess<String>>;

    // The arguments begin with the program's own file. Options are taken out of them into the preferences. They must
    // live as long as the application.
    Application(const String& name, BasicArray<String>& arguments, const PreferenceDefaults& defaults);
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;
    virtual ~Application();

    // Null before there is one and after its end.
    static Application* Get();

    virtual const BasicArray<String>& GetArguments() const { return arguments; }
    const String& GetName() const { return name; }
    static Version GetProductVersion();
    // "PLOQ Company", and in it the program's name, where the user's programs keep their files. Made when it is
    // missing; null when that fails.
    RefPointer<Directory> GetUserDataDirectory() const;

    // Whether the present document may be closed.
    virtual bool CanCloseA() { return CanClose(); }
    virtual bool CanCloseB() { return CanClose(); }
    virtual bool CanClose() { return true; }

    // The polite way to end: asks CanQuit first.
    virtual void RequestQuit();
    virtual bool CanQuit() { return true; }
    virtual void OnQuit() {}
    // Whether CanQuit would have a question for the user.
    virtual bool HasUnsavedWork() const { return false; }
    // False while a box or a modal loop waits for the user already.
    bool CanAskUser() const;

    // What the menus and a second start of the program ask for. True when it was done.
    virtual bool NewDocument() { return false; }
    virtual bool OpenDocument(const Path&) { return false; }
    virtual bool Save() { return false; }
    virtual bool SaveAs() { return false; }
    virtual bool SaveTo(const Path&) { return false; }
    virtual bool AskSaveChanges() { return false; }
    virtual bool CloseDocument() { return false; }

    // Runs until Quit, and answers its result. Without a display it answers false at once. A signal to end is a
    // RequestQuit, as soon as the user can be asked. Logging out waits for CanQuit, which may cancel it.
    virtual bool Run();
    // Ends every loop that runs, those of modal windows and dialogs too. Does nothing outside Run.
    virtual void Quit(bool result);
    virtual bool IsRunning() const { return isRunning; }

    // Waits until EndModal. Meanwhile only `window` and `receiver` (or null) are updated, and other windows of the
    // program get no input. Modal loops may be nested. The loop also ends with its window; outside Run there is none.
    virtual void RunModal(Window* window, ModalUpdateReciever* receiver);
    // Ends the innermost modal loop that is not ending already.
    virtual void EndModal();
    virtual bool IsInModalLoop() const { return modalLoop != nullptr; }

    // Shows a message with up to three buttons and answers which was pressed, from 0. This class has only the system's
    // box with Abort, Retry and Ignore.
    virtual int ShowMessage(int type, const String& text, const String& caption, const String& firstButton,
                            const String& secondButton, const String& thirdButton);
    virtual void ShowAbout() {}
    virtual void ShowPreferences() {}
    // The graphics driver failed and nothing is drawn any more. Tells the user; the program ends afterwards.
    virtual void HandleGraphicsFailure() {}

    // From now on the tick does nothing and no window is painted. There is no way back.
    static void SuspendUpdates();
    static bool AreUpdatesSuspended();

    // For whoever catches an exception that would leave an event of the desktop: traces `text` and ends the program.
    static void StopAfterException(const char* text);

private:
    class Tick;
    struct ModalLoop;

    bool AnswerEndSignal();
    void UpdateAll();

    BasicArray<String>& arguments;
    String name;
    bool quitResult = true;
    bool isRunning = false;
    int updateNesting = 0;          // how many updates and modal loops are under way
    ModalLoop* modalLoop = nullptr; // the innermost
};
}
