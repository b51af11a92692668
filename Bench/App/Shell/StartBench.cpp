/*
 * Measures the whole program from outside, as a process of its own. What it shows is judged by
 * pictures of its window, and what it takes is read from the numbers that Linux keeps in /proc.
 * Most figures first wait until the program has come to rest, and give INFINITY if it never does.
 */
#include "ModelFiles/ModelContainer.h"
#include "Storage/StandardDirectories.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/RunningProgram.h"
#include <QColor>
#include <algorithm>
#include <cmath>
#include <fstream>
#include <thread>
#include <unistd.h>

using namespace PLOQ;

// The middle of the 3D view, which is pale without a model.
static bool ShowsBricks(const QImage& window) {
    // Looks at 400 pixels of the row at half height, and one of strong colour is enough. The
    // window must be at least 800 pixels wide for all of them to lie inside.
    for (int x = 400; x < 800; ++x)
        if (window.pixelColor(x, window.height() / 2).hsvSaturation() > 128)
            return true;
    return false;
}

// The condition is asked once more for the picture that comes back, so it must stay true when it
// is repeated with the same picture.
static bool ComesToShow(RunningProgram& program, const std::function<bool(const QImage&)>& condition) {
    const QImage window = program.WaitForPicture(condition);
    return !window.isNull() && condition(window);
}

// A number of /proc/ID/stat, counted from 1 as proc(5) does.
static double ReadStatus(const RunningProgram& program, int field) {
    std::ifstream status("/proc/" + std::to_string(program.GetProcessId()) + "/stat");
    std::string word;
    // Words are split at white space, so the count is right only while the program's name, which
    // is the second field, has no space in it.
    for (int i = 0; i < field; ++i)
        status >> word;
    return status ? std::stod(word) : NAN;
}

static double ReadComputedSeconds(const RunningProgram& program) {
    constexpr int userTicks = 14, systemTicks = 15;
    // Both numbers are in clock ticks: with 100 ticks a second, 200 and 50 of them make 2.5
    // seconds.
    return (ReadStatus(program, userTicks) + ReadStatus(program, systemTicks)) / sysconf(_SC_CLK_TCK);
}

// Until meshes and thumbnails are all there: the picture stays the same for a while, and no next one is being drawn.
static bool ComesToRest(RunningProgram& program) {
    QImage previous;
    QElapsedTimer stillness;
    double computedBefore = 0;
    return ComesToShow(program, [&](const QImage& window) {
        // The first picture differs from the empty `previous`, which starts the timer before it is
        // read below. Later, either a changed picture or more than a second of computing since the
        // last restart begins the wait anew. So work that doesn't show yet also counts as unrest.
        if (window != std::exchange(previous, window) || ReadComputedSeconds(program) > computedBefore + 1) {
            stillness.start();
            computedBefore = ReadComputedSeconds(program);
        }
        return ShowsBricks(window) && stillness.elapsed() > 5000;
    });
}

FIGURE("From the command to the drawn house", AtMost(2000, "ms")) {
    double best = INFINITY;
    for (int run = 0; run < 3; ++run) {
        QElapsedTimer timer;
        timer.start();
        RunningProgram program({});
        if (ComesToShow(program, ShowsBricks))
            best = std::min<double>(best, timer.elapsed());
        program.Close();
    }
    return best;
}

static double MeasureMegabytesAtRest(const QStringList& arguments) {
    constexpr int residentPages = 24;
    RunningProgram program(arguments);
    // Resident memory is given in pages: 50,000 pages of 4,096 bytes are 204.8 MB.
    return ComesToRest(program) ? ReadStatus(program, residentPages) * sysconf(_SC_PAGESIZE) / 1e6 : INFINITY;
}

FIGURE("Memory of the program with the house", AtMost(400, "MB")) {
    return MeasureMegabytesAtRest({});
}

FIGURE("Forty houses: memory of the program, drawn in software", AtMost(900, "MB")) {
    const RefPointer<StorageScene2> houses = MakeHouses(40);
    // Must outlive the measurement, as the program opens the file from this folder.
    const TemporaryFolder folder;
    const std::string native = folder.GetPath().string();
    if (String problem; !SaveModelFile(Path("Houses.qbf", OpenNativeDirectory(native.c_str())), *houses, {}, problem))
        throw std::runtime_error("the houses can't be saved");
    return MeasureMegabytesAtRest({QString::fromStdString(native + "/Houses.qbf")});
}

FIGURE("What the idle program takes of one core", AtMost(1, "%")) {
    constexpr int seconds = 10;
    RunningProgram program({});
    if (!ComesToRest(program))
        return INFINITY;
    const double before = ReadComputedSeconds(program);
    std::this_thread::sleep_for(std::chrono::seconds(seconds));
    // Half a tenth of a second computed within the 10 seconds is 0.5 %.
    return 100 * (ReadComputedSeconds(program) - before) / seconds;
}

// From the key to the picture, with the time that xdotool takes to start. The first round makes the guide, which has a
// figure of its own.
FIGURE("Switching modes, the slowest of the three", AtMost(200, "ms")) {
    struct Switch {
        const char* key;
        QPoint button; // a place on it without text
        double bestMs = INFINITY;
    };
    // F5 comes last because its button is the one that is down at the start. In this order, each
    // key leads to a mode other than the present one.
    Switch switches[] = {{"F6", {140, 32}}, {"F7", {220, 32}}, {"F5", {60, 32}}};
    RunningProgram program({});
    if (!ComesToRest(program))
        return INFINITY;
    QRgb down = 0;
    // The condition stores the pixel and is true for any colour but 0, so the wait ends at the
    // first picture that has one. This colour then tells for all three buttons whether they are
    // down.
    program.WaitForPicture([&](const QImage& window) { return (down = window.pixel(switches[2].button)); });
    for (int round = 0; round < 4; ++round)
        for (Switch& next : switches) {
            QElapsedTimer timer;
            timer.start();
            QProcess::execute("xdotool", {"mousemove", "600", "45", "key", "--delay", "0", next.key});
            if (!ComesToShow(program, [&](const QImage& window) { return window.pixel(next.button) == down; }))
                return INFINITY;
            // The first round is not counted. Of the other three, each mode keeps its best time,
            // and the slowest mode makes the figure.
            if (round > 0)
                next.bestMs = std::min<double>(next.bestMs, timer.elapsed());
            std::this_thread::sleep_for(std::chrono::seconds(round == 0 ? 3 : 1));
        }
    return std::ranges::max(switches, {}, &Switch::bestMs).bestMs;
}
