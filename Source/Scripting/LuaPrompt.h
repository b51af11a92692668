#pragma once
#include "Scripting/LuaObject.h"
#include <functional>

namespace PLOQ {
// What the console does with a typed line, without its window: code is run, and "/p QMZ.commands" prints a value.
class LuaPrompt {
public:
    using Printer = std::function<void(const String& text)>;

    // It may outlive the state, and does nothing then.
    LuaPrompt(LuaState& state, Printer printer);

    // Prints the line, and then its errors in place of the trace.
    void Run(const String& line);

private:
    void RunCode(LuaState& state, const String& code);

    std::shared_ptr<Printer> print;
    LuaObject reporter;
};
}
