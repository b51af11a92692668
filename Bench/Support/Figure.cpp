#include "Support/Figure.h"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <exception>
#include <limits>
#include <malloc.h>
#include <string_view>
#include <vector>

namespace Bench {
static std::vector<const Figure*>& Figures() {
    static std::vector<const Figure*> figures;
    return figures;
}

Figure::Figure(const char* figureName, Target figureTarget, double (*how)())
    : name(figureName), target(figureTarget), measure(how) {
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
    std::printf("%-72s %10.3f %-6s %-14s %s\n", figure.name, value, target.unit, aim,
                Reaches(target, value) ? "ok" : "short");
    std::fflush(stdout);
}
}

int Bench::MeasureAll(int count, char** arguments) {
    // Memory that was freed stays with the process. What a fresh page costs differs by a factor of a hundred between
    // machines and would drown everything else.
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    mallopt(M_MMAP_THRESHOLD, std::numeric_limits<int>::max());
    const std::string_view filter = count > 1 ? arguments[1] : "";
    int broken = 0;
    for (const Bench::Figure* figure : Bench::Figures()) {
        if (std::string_view(figure->name).find(filter) == std::string_view::npos)
            continue;
        try {
            Bench::Print(*figure, figure->measure());
        } catch (const std::exception& problem) {
            std::printf("%-72s broken: %s\n", figure->name, problem.what());
            ++broken;
        }
    }
    return broken != 0;
}
