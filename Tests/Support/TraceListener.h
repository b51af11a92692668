#pragma once
#include "Foundation/TraceHook.h"

namespace PLOQ {
// Hears what the trace log is told while it lives, in place of the terminal.
class TraceListener {
public:
    TraceListener() {
        hook.SetFlag(TraceHook::Keep);
        hook.SetFlag(TraceHook::ToDebugger, false);
        start = hook.GetKeptText().Length();
    }
    ~TraceListener() {
        hook.SetFlag(TraceHook::Keep, false);
        hook.SetFlag(TraceHook::ToDebugger);
    }

    String GetText() const { return hook.GetKeptText().Substring(start); }
    unsigned Count(const String& text) const {
        const String heard = GetText();
        unsigned count = 0;
        for (int place = -1; (place = heard.Find(text, place + 1)) >= 0;)
            ++count;
        return count;
    }

private:
    TraceHook& hook = TraceHook::Instance();
    unsigned start;
};
}
