#include "Platform/Application.h"
#include "Foundation/Exceptions.h"
#include "Foundation/ObjectRegistry.h"
#include "Foundation/SystemUpdater.h"
#include "Foundation/TimeSampler.h"
#include "Foundation/TraceHook.h"
#include "Platform/Desktop.h"
#include "Platform/Dialogs.h"
#include "Platform/EndSignals.h"
#include "Platform/LoggingOut.h"
#include "Platform/ModalFilter.h"
#include "Platform/Platform.h"
#include "Platform/Window.h"
#include "Settings/Preferences.h"
#include "Settings/TextLocale.h"
#include <QCoreApplication>
#include <QEventLoop>
#include <QTimerEvent>

namespace PLOQ {
static Application* theApplication = nullptr;
static bool areUpdatesSuspended = false;

// Calls the application every 10 ms. Qt fires no timer again while its handler still runs, and every dialog that a
// click opens runs inside one: so each tick sets up the next before it does anything.
class Application::Tick : public QObject {
public:
    explicit Tick(Application& updated) : application(updated) { Start(); }

private:
    void Start() { timer = startTimer(10, Qt::PreciseTimer); }
    void timerEvent(QTimerEvent*) override {
        killTimer(timer);
        Start();
        application.UpdateAll();
    }

    Application& application;
    int timer = 0;
};

struct Application::ModalLoop {
    RefPointer<Window> window;
    ModalUpdateReciever* receiver;
    ModalLoop* outer;
    bool isEnding = false;
    QEventLoop events = QEventLoop();

    void End() {
        isEnding = true;
        events.exit();
    }
};

// For whoever looks for a fault, or for what takes long. Others need no list of every measured time.
static void TraceVerbosely(bool isVerbose) {
    if (isVerbose)
        TraceHook::Instance().SetFlag(TraceHook::Verbose);
    TimeSampler::SamplingEnabled = TimeSampler::ReportingEnabled = isVerbose;
}

Application::Application(const String& name, BasicArray<String>& arguments, const PreferenceDefaults& defaults)
    : arguments(arguments), name(name) {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    preferences->Init(name, arguments, defaults);
    TraceVerbosely(preferences->GetBoolOr("verbose", false));
    theApplication = this;
    if (String language; preferences->GetString("language", language)) {
        const RefPointer<TextLocale> locale = TextLocale::Instance();
        locale->SetLanguage(locale->HasTexts(language) ? language : TextLocale::FirstLanguage);
    }
}

Application::~Application() {
    // While there still is a storage tree to save them in.
    (void)Preferences::Instance()->Save();
    ObjectRegistry::Instance().ReleaseAll();
    theApplication = nullptr;
}

Application* Application::Get() {
    return theApplication;
}

Version Application::GetProductVersion() {
    return {PRODUCT_VERSION};
}

RefPointer<Directory> Application::GetUserDataDirectory() const {
    const RefPointer<Directory> appData = Platform::Get().GetStandardDirectory(StandardDirectoryKind::AppData, true);
    return appData ? appData->OpenDirectory("PLOQ Company/" + name, IfMissing::Create) : nullptr;
}

void Application::RequestQuit() {
    if (!CanQuit())
        return;
    OnQuit();
    Quit(true);
}

bool Application::CanAskUser() const {
    return !IsInModalLoop() && !Dialogs::IsOpen();
}

bool Application::AnswerEndSignal() {
    if (HasUnsavedWork() && !CanAskUser())
        return false;
    RequestQuit();
    return true;
}

bool Application::Run() {
    if (!Desktop::Connect())
        return false;
    isRunning = quitResult = true;
    SystemUpdater::AcceptRequests();
    {
        const Tick tick(*this);
        const EndSignals signals([this] { return AnswerEndSignal(); });
        const LoggingOut loggingOut(*this);
        QCoreApplication::exec();
    }
    // What the user did last is still handled.
    QCoreApplication::processEvents();
    SystemUpdater::RefuseRequests();
    isRunning = false;
    return quitResult;
}

void Application::Quit(bool result) {
    if (!isRunning)
        return;
    isRunning = false;
    quitResult = result;
    QCoreApplication::exit();
}

// Runs one step of the tick. Whatever leaves it ends the program.
template <class Step> static void GuardUpdate(const char* text, const Step& step) {
    try {
        step();
    } catch (...) {
        Application::StopAfterException(text);
    }
}

void Application::UpdateAll() {
    if (AreUpdatesSuspended())
        return;
    if (modalLoop && !modalLoop->window->Exists()) {
        // Nobody could end it by hand any more.
        modalLoop->End();
    } else if (modalLoop) {
        GuardUpdate("Caught modal Update() exception.", [this] {
            // The window may end this loop or begin another, so look only once.
            const RefPointer<Window> window = modalLoop->window;
            ModalUpdateReciever* receiver = modalLoop->receiver;
            window->ModalUpdate();
            if (receiver)
                receiver->ModalUpdate();
        });
    } else if (updateNesting == 0) {
        ++updateNesting;
        GuardUpdate("Caught Update() exception.", [] { MainUpdater::Instance()->Update(); });
        --updateNesting;
    }
    if (!AreUpdatesSuspended())
        GuardUpdate("Caught system Update() exception.", [] { SystemUpdater::Instance()->Update(); });
}

void Application::StopAfterException(const char* text) {
    TraceLine(text);
    TraceLine(DescribeException());
    if (!theApplication)
        return;
    theApplication->EndModal();
    theApplication->Quit(false);
}

void Application::RunModal(Window* window, ModalUpdateReciever* receiver) {
    // Without the tick nothing would ever end it.
    if (!isRunning)
        return;
    ModalLoop loop{window, receiver, modalLoop};
    const ModalFilter filter(*window);
    ++updateNesting;
    modalLoop = &loop;
    loop.events.exec();
    modalLoop = loop.outer;
    --updateNesting;
}

void Application::EndModal() {
    ModalLoop* loop = modalLoop;
    while (loop && loop->isEnding)
        loop = loop->outer;
    if (loop)
        loop->End();
}

int Application::ShowMessage(int, const String& text, const String& caption, const String&, const String&,
                             const String&) {
    return Platform::Get().ShowErrorBox(caption, text);
}

void Application::SuspendUpdates() {
    areUpdatesSuspended = true;
    // Nobody will run them any more, so their threads must not wait.
    SystemUpdater::RefuseRequests();
}

bool Application::AreUpdatesSuspended() {
    return areUpdatesSuspended;
}
}
