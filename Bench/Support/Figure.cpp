/*
 * Registers figures and trials, runs them and prints each value beside its target. Figure and
 * Trial objects enter themselves in two lists as they are constructed; MeasureAll then goes
 * through the figures that match the filter. For work in a fresh process, Trial::Run starts the
 * same executable again with the trial's number. There MeasureAll hands over to AnswerTrial, which
 * sends the doubles back through a pipe. The timing functions repeat the work and keep the
 * shortest time per call.
 */
#include "Support/Figure.h"
#include "Foundation/TraceHook.h"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <limits>
#include <malloc.h>
#include <stdexcept>
#include <string_view>
#include <unistd.h>

namespace Bench {
// A static inside a function is made at its first use, so figures in other files can register
// whatever the order of static initialisation.
static std::vector<const Figure*>& Figures() {
    static std::vector<const Figure*> figures;
    return figures;
}

static std::vector<std::function<Trial::Values(unsigned)>>& Trials() {
    static std::vector<std::function<Trial::Values(unsigned)>> trials;
    return trials;
}

// The number is the index that push_back is about to fill. The new process runs the same static
// constructors and so finds the same work under it.
Trial::Trial(std::function<Values(unsigned)> work) : number(Trials().size()) {
    Trials().push_back(std::move(work));
}

// The command names this process by its ID, since /proc/self would mean whichever process resolves
// it. Trial 2 with `which` 0 gives /proc/4711/exe --trial 2 0.
Trial::Values Trial::Run(Driver driver, unsigned which) const {
    // With a thread of its own, Mesa's idle driver spoils the heap.
    const std::string command = std::string(driver == Driver::Idle ? "GALLIUM_NOOP=1 GALLIUM_THREAD=0 " : "") +
                                "/proc/" + std::to_string(getpid()) + "/exe --trial " + std::to_string(number) + " " +
                                std::to_string(which);
    FILE* const output = popen(command.c_str(), "re");
    if (!output)
        throw std::runtime_error("no process can be started");
    Values values;
    for (double value; std::fread(&value, sizeof value, 1, output) == 1;)
        values.push_back(value);
    // The exit code is 1 when the trial threw, and what was read before that is dropped.
    if (pclose(output) != 0)
        throw std::runtime_error("its process has failed");
    return values;
}

// In the new process.
static int AnswerTrial(std::size_t number, unsigned which) {
    try {
        const Trial::Values values = Trials().at(number)(which);
        // These are the raw bytes of the doubles: anything else that the trial wrote to stdout
        // would be read as values.
        std::fwrite(values.data(), sizeof(double), values.size(), stdout);
        return 0;
    } catch (const std::exception& problem) {
        std::fprintf(stderr, "%s\n", problem.what());
        return 1;
    }
}

// What a fresh page costs differs by a factor of a hundred between machines and would drown everything else.
static void KeepFreedMemory() {
    // Free memory at the end of the heap stays with the process, so that later runs reuse its
    // pages.
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    mallopt(M_MMAP_THRESHOLD, std::numeric_limits<int>::max());
}

Figure::Figure(const char* figureName, Target figureTarget, Driver driver, double (*how)())
    : name(figureName), target(figureTarget), measure(how) {
    if (driver == Driver::Idle) {
        // The trial is made along with the figure, so the new process has it too. That process
        // answers before MeasureAll gets to its own KeepFreedMemory, hence the call here.
        const Trial trial([how](unsigned) {
            KeepFreedMemory();
            return Trial::Values{how()};
        });
        name += " (idle driver)";
        measure = [trial] { return trial.Run(Driver::Idle).at(0); };
    }
    // The list holds the address, so a Figure must stay in place until MeasureAll is done.
    Figures().push_back(this);
}

static double RunMs(const std::function<void()>& work, long calls) {
    const auto start = std::chrono::steady_clock::now();
    for (long i = 0; i < calls; ++i)
        work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / calls;
}

// So many calls that one run takes some ten milliseconds.
static long CallsPerRun(const std::function<void()>& work) {
    const double once = RunMs(work, 1);
    // A call of 0.5 ms gives 20 calls, one of 25 ms gives 1. The floor of 1e-6 avoids dividing by
    // zero when the clock shows no time.
    return std::clamp(static_cast<long>(10.0 / std::max(once, 1e-6)), 1L, 1000000L);
}

double TimeMs(const std::function<void()>& work, int runs) {
    const long calls = CallsPerRun(work);
    double best = std::numeric_limits<double>::max();
    for (int i = 0; i < runs; ++i)
        best = std::min(best, RunMs(work, calls));
    return best;
}

double TimeRatio(const std::function<void()>& ours, const std::function<void()>& plain, int runs) {
    const long oursCalls = CallsPerRun(ours), plainCalls = CallsPerRun(plain);
    double bestOurs = std::numeric_limits<double>::max(), bestPlain = bestOurs;
    for (int i = 0; i < runs; ++i) {
        bestOurs = std::min(bestOurs, RunMs(ours, oursCalls));
        bestPlain = std::min(bestPlain, RunMs(plain, plainCalls));
    }
    return bestOurs / bestPlain;
}

double TimeRatio(const std::function<void()>& ours, const std::function<void()>& cleanUp,
                 const std::function<void()>& plain, int runs) {
    double bestOurs = std::numeric_limits<double>::max(), bestPlain = bestOurs;
    // Each run makes one call, since `ours` may not be repeated before cleanUp has run.
    for (int i = 0; i < runs; ++i) {
        bestOurs = std::min(bestOurs, RunMs(ours, 1));
        cleanUp();
        bestPlain = std::min(bestPlain, RunMs(plain, 1));
    }
    return bestOurs / bestPlain;
}

static bool Reaches(const Target& target, double value) {
    switch (target.kind) {
    case Target::Kind::AtMost: return value <= target.value;
    case Target::Kind::AtLeast: return value >= target.value;
    case Target::Kind::Report: break;
    }
    return true;
}

static void Print(const Figure& figure, double value) {
    const Target& target = figure.target;
    char aim[64] = "report";
    if (target.kind != Target::Kind::Report)
        std::snprintf(aim, sizeof aim, "%s %g %s", target.kind == Target::Kind::AtMost ? "<=" : ">=", target.value,
                      target.unit);
    std::printf("%-92s %10.3f %-6s %-14s %s\n", figure.name.c_str(), value, target.unit, aim,
                Reaches(target, value) ? "ok" : "short");
    std::fflush(stdout);
}
}

int Bench::MeasureAll(int count, char** arguments) {
    PLOQ::TraceHook::Instance().SetFlag(PLOQ::TraceHook::ToDebugger, false);
    setenv("QT_LOGGING_RULES", "default.warning=false", 0); // that there is no desktop, and no sound
    // Comes before the filter, which would otherwise take --trial for a part of a name.
    if (count == 4 && std::string_view(arguments[1]) == "--trial")
        return Bench::AnswerTrial(std::stoul(arguments[2]), std::stoul(arguments[3]));
    Bench::KeepFreedMemory();
    const std::string_view filter = count > 1 ? arguments[1] : "";
    int broken = 0;
    for (const Bench::Figure* figure : Bench::Figures()) {
        if (figure->name.find(filter) == std::string::npos)
            continue;
        try {
            Bench::Print(*figure, figure->measure());
        } catch (const std::exception& problem) {
            std::printf("%-92s broken: %s\n", figure->name.c_str(), problem.what());
            ++broken;
        }
    }
    // Only an exception makes the exit code 1; a figure that falls short of its target doesn't.
    return broken != 0;
}
