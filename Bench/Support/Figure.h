#pragma once
#include <functional>
#include <string>
#include <vector>

// Measuring programs are made of figures. Each one is a function that measures and tells its value:
//
//     FIGURE("Copying a text, against std::u16string", AtMost(1.2)) {
//         return TimeRatio([&] { ... ours ... }, [&] { ... the plain way ... });
//     }
//
// Every figure prints one line: its name, the value, the target, and "ok" or "short". An IDLE_DRIVER_FIGURE is measured
// in a process of its own with the idle driver, and its line says so.
namespace Bench {
struct Target {
    enum class Kind { AtMost, AtLeast, Report } kind;
    double value;
    const char* unit;
};
inline Target AtMost(double value, const char* unit = "x") {
    return {Target::Kind::AtMost, value, unit};
}
inline Target AtLeast(double value, const char* unit = "x") {
    return {Target::Kind::AtLeast, value, unit};
}
// No target: the value is only told.
inline Target Report(const char* unit = "x") {
    return {Target::Kind::Report, 0, unit};
}

// Milliseconds of one call of `work`: the best of several runs, each long enough to be measured.
double TimeMs(const std::function<void()>& work, int runs = 7);
// How many times as long `ours` takes as `plain`. The two take turns, so that a busy machine slows both alike.
double TimeRatio(const std::function<void()>& ours, const std::function<void()>& plain, int runs = 9);
// The same for work of some milliseconds that leaves something behind: `cleanUp` follows each call of `ours`, and its
// time doesn't count.
double TimeRatio(const std::function<void()>& ours, const std::function<void()>& cleanUp,
                 const std::function<void()>& plain, int runs = 9);
// Keeps the compiler from leaving out work whose result nobody reads.
template <class T> inline void Keep(const T& value) {
    asm volatile("" : : "r,m"(value) : "memory");
}

// The idle one takes every call of OpenGL and draws nothing, so that times are not those of drawing without a graphics
// card. It loses every buffer that was drawn and deleted: it is of no use for memory, or for long runs.
enum class Driver { Real, Idle };

// Work that needs a fresh process. It stands outside all functions, so that the new process has it too:
//
//     const Trial opening([](unsigned which) { return Trial::Values{megabytes, seconds}; });
//     ... opening.Run(Driver::Real, 3) ...
class Trial {
public:
    using Values = std::vector<double>;

    explicit Trial(std::function<Values(unsigned which)> work);
    // On any thread. Throws when the process fails.
    Values Run(Driver driver, unsigned which = 0) const;

private:
    const std::size_t number;
};

// For `main`. An argument is a part of a figure's name; only figures that have it are measured.
int MeasureAll(int count, char** arguments);

struct Figure {
    Figure(const char* name, Target target, Driver driver, double (*measure)());
    std::string name;
    Target target;
    std::function<double()> measure;
};
}

#define BENCH_JOIN2(a, b) a##b
#define BENCH_JOIN(a, b) BENCH_JOIN2(a, b)
#define BENCH_FIGURE(name, target, driver)                                                                             \
    static double BENCH_JOIN(Measure, __LINE__)();                                                                     \
    static const Bench::Figure BENCH_JOIN(figure, __LINE__)(                                                           \
        name,                                                                                                          \
        [] {                                                                                                           \
            using namespace Bench;                                                                                     \
            return target;                                                                                             \
        }(),                                                                                                           \
        driver, BENCH_JOIN(Measure, __LINE__));                                                                        \
    static double BENCH_JOIN(Measure, __LINE__)()
#define FIGURE(name, target) BENCH_FIGURE(name, target, Bench::Driver::Real)
#define IDLE_DRIVER_FIGURE(name, target) BENCH_FIGURE(name, target, Bench::Driver::Idle)
