#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Object.h"
#include "Foundation/String.h"
#include <atomic>
#include <mutex>

namespace PLOQ {
// The trace log: what the program tells about itself, from any thread, to the terminal, to a file and to a copy that
// the user can save. Most callers only need TraceLine and TraceVerbose, below.
class TraceHook : public Object {
public:
    enum Flag : unsigned {
        ToDebugger = 1, // the terminal
        ToFile = 2,
        Verbose = 4, // what TraceVerbose writes counts too
        Keep = 8     // in memory, for GetKeptText
    };

    // Lives as long as the process: static objects may write to it while the program ends.
    static TraceHook& Instance();

    unsigned GetFlags() const { return flags.load(std::memory_order_relaxed); }
    bool HasFlag(Flag flag) const { return GetFlags() & flag; }
    void SetFlag(Flag flag, bool isOn = true);

    // The file's name in the folder "PLOQ Company" of the user's application data; empty means "RVKTrace.txt". The
    // file is begun anew with its first entry.
    void SetTraceName(const String& name);

    void Write(const String& text, bool newLine);
    // Everything that was kept so far.
    String GetKeptText();

private:
    TraceHook();
    void WriteToFile(const AString& entry);
    int OpenFile() const;

    std::atomic<unsigned> flags = ToDebugger;
    std::mutex mutex;
    std::uint64_t startMicroseconds; // moved on by the time that tracing takes
    int file = -1;                   // while none is open
    String path;
    String traceName;
    BasicArray<String> keptEntries;
};

// A complete line with the time, or (`newLine` false) a piece that continues the line before. The time does not count
// what tracing itself took.
void TraceLine(const String& text, bool newLine = true);
// For what only matters while looking for a fault. Ask IsTraceVerbose first where the text itself is costly.
void TraceVerbose(const String& text, bool newLine = true);
bool IsTraceVerbose();
}
