#pragma once
#include "Platform/Desktop.h"
#include "Support/TemporaryFolder.h"
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QImage>
#include <QPixmap>
#include <QProcess>
#include <QScreen>
#include <cstdlib>
#include <functional>
#include <memory>
#include <vector>
#include <xcb/xcb.h>

namespace PLOQ {
// The program as a person has it: a process of its own, in an empty home, on the display of the test.
//
//     RunningProgram program({"Models/House.qbf"});
//     const QImage picture = program.WaitForPicture(ShowsTheHouse);
//     EXPECT_TRUE(program.Close());
class RunningProgram {
public:
    // BUILD_FOLDER is where the program stands.
    explicit RunningProgram(const QStringList& arguments) {
        isConnected = Desktop::Connect() && !xcb_connection_has_error(connection.get());
        // Out of the middle, where it would mark a brick.
        if (isConnected)
            xcb_warp_pointer(connection.get(), XCB_NONE, GetRoot(), 0, 0, 0, 0, 0, 1000);
        Start(process, arguments);
    }
    ~RunningProgram() {
        process.kill();
        process.waitForFinished();
    }

    // The same user starts it once more. True when that process ends and is content.
    bool StartAgain(const QStringList& arguments) {
        QProcess second;
        Start(second, arguments);
        return EndsWell(second);
    }

    // What the program's window shows as soon as the condition holds, or else after a minute. Null when the program has
    // ended, or when another window, such as a message of the desktop's, is open.
    QImage WaitForPicture(const std::function<bool(const QImage&)>& condition) {
        QImage picture;
        QElapsedTimer timer;
        timer.start();
        while (isConnected && timer.elapsed() < patienceMs && process.state() != QProcess::NotRunning) {
            picture = GrabWindow();
            if (!picture.isNull() && condition(picture))
                break;
            process.waitForFinished(10);
        }
        return picture;
    }

    // Presses the close button of the window. True when the program then ends and is content.
    bool Close() {
        const std::vector<xcb_window_t> windows = FindWindows();
        if (windows.empty())
            return false;
        xcb_client_message_event_t message{};
        message.response_type = XCB_CLIENT_MESSAGE;
        message.format = 32;
        message.window = windows.front();
        message.type = FindAtom("WM_PROTOCOLS");
        message.data.data32[0] = FindAtom("WM_DELETE_WINDOW");
        xcb_send_event(connection.get(), false, message.window, 0, reinterpret_cast<const char*>(&message));
        xcb_flush(connection.get());
        return EndsWell(process);
    }

    // The trace, and whatever else the program says to the terminal.
    QString ReadOutput() { return QString::fromUtf8(process.readAll()); }
    qint64 GetProcessId() const { return process.processId(); }

private:
    static constexpr int patienceMs = 60000;

    void Start(QProcess& started, const QStringList& arguments) const {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        // The second is where instances of the program find each other.
        for (const char* folder : {"HOME", "XDG_RUNTIME_DIR"})
            environment.insert(folder, QString::fromStdString(home.GetPath().string()));
        for (const char* folder : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
            environment.remove(folder);
        started.setProcessEnvironment(environment);
        started.setWorkingDirectory(BUILD_FOLDER);
        started.setProcessChannelMode(QProcess::MergedChannels);
        started.start("./QMZ", arguments);
    }

    static bool EndsWell(QProcess& ending) {
        return ending.waitForFinished(patienceMs) && ending.exitStatus() == QProcess::NormalExit &&
               ending.exitCode() == 0;
    }

    template <class Reply> using Answer = std::unique_ptr<Reply, decltype(&std::free)>;

    xcb_window_t GetRoot() const { return xcb_setup_roots_iterator(xcb_get_setup(connection.get())).data->root; }

    xcb_atom_t FindAtom(const std::string& name) {
        const auto request = xcb_intern_atom(connection.get(), false, name.size(), name.data());
        const Answer<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(connection.get(), request, nullptr),
                                                    &std::free);
        return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
    }

    // Those on the screen; the foremost is the last.
    std::vector<xcb_window_t> FindWindows() {
        const Answer<xcb_query_tree_reply_t> tree(
            xcb_query_tree_reply(connection.get(), xcb_query_tree(connection.get(), GetRoot()), nullptr), &std::free);
        std::vector<xcb_window_t> visible;
        for (int i = 0; tree && i < xcb_query_tree_children_length(tree.get()); ++i) {
            const xcb_window_t window = xcb_query_tree_children(tree.get())[i];
            const Answer<xcb_get_window_attributes_reply_t> attributes(
                xcb_get_window_attributes_reply(connection.get(), xcb_get_window_attributes(connection.get(), window),
                                                nullptr),
                &std::free);
            if (attributes && attributes->map_state == XCB_MAP_STATE_VIEWABLE)
                visible.push_back(window);
        }
        return visible;
    }

    QImage GrabWindow() {
        const std::vector<xcb_window_t> windows = FindWindows();
        if (windows.size() != 1)
            return {};
        return QGuiApplication::primaryScreen()
            ->grabWindow(windows.front())
            .toImage()
            .convertToFormat(QImage::Format_RGB32);
    }

    const TemporaryFolder home;
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> connection{xcb_connect(nullptr, nullptr),
                                                                                  &xcb_disconnect};
    bool isConnected = false;
    QProcess process;
};
}
