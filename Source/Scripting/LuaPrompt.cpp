/*
 * Echoes a typed line, then either prints the value at a path or runs the line as code. While code
 * runs, the prompt's own function stands in as the global error reporter, so errors reach the
 * printer. That function also serves as the link to the state: once it has none, Run does nothing.
 */
#include "Scripting/LuaPrompt.h"
#include "Scripting/LuaFunction.h"

namespace PLOQ {
static String Describe(const LuaObject& value) {
    switch (value.GetType()) {
    case LuaType::Nil: return "nil";
    case LuaType::Boolean: return value.GetBoolean() ? "true" : "false";
    case LuaType::LightUserData: return "[Light user data]";
    case LuaType::String: return "\"" + value.ToText() + "\"";
    case LuaType::Function: return value.IsCFunction() ? "[C Function]" : "[Lua Function]";
    case LuaType::UserData: return "[User data]";
    case LuaType::Thread: return "[Thread]";
    case LuaType::Number: {
        String text;
        text.AppendDouble(value.GetNumber());
        return text;
    }
    case LuaType::Table: break;
    }
    const BindableLuaObject* object = ObjectOf<BindableLuaObject>(value).Get();
    return object ? String("[Table] - bound to [" + GetPlainClassName(object->GetShownType()) + "]")
                  : String("[Table]");
}

static String DescribeWithContents(const LuaObject& value) {
    String text = Describe(value);
    // Goes one level deep only. Tables inside are named but not walked, so one that contains
    // itself, as the globals do, can't cause an endless loop.
    if (value.IsTable())
        for (LuaTableIterator pair(value); pair.IsValid(); pair.Next())
            text += "\r\n  " + Describe(pair.GetKey()) + " = " + Describe(pair.GetValue());
    return text;
}

LuaPrompt::LuaPrompt(LuaState& state, Printer printer) : print(std::make_shared<Printer>(std::move(printer))) {
    // A script can keep the function for longer than the prompt lives.
    reporter = MakeFunction(state, [weakPrint = std::weak_ptr(print)](const LuaObject& message) {
        // Held for the length of the call, so the printer survives even if printing ends the
        // prompt.
        if (const std::shared_ptr<Printer> held = weakPrint.lock())
            (*held)(message.ToText());
    });
}

void LuaPrompt::Run(const String& line) {
    LuaState* state = reporter.GetState();
    if (!state || line.IsEmpty())
        return;
    (*print)(">" + line);
    // The blank keeps "/print" from being taken for "/p"; like other unknown lines with a slash,
    // it is just echoed.
    if (line == "/p" || line.Substring(0, 3) == "/p ") {
        String path = line.Substring(3);
        path.Trim();
        (*print)(DescribeWithContents(state->GetGlobals().Lookup(path)));
    } else if (line[0] != '/')
        RunCode(*state, line);
}

void LuaPrompt::RunCode(LuaState& state, const String& code) {
    // The usual reporter is read before it is replaced. DoString answers false on a script error
    // instead of throwing it, so the last line puts the usual one back, over whatever the code has
    // stored there.
    const LuaObject globals = state.GetGlobals(), usualReporter = globals.GetField("_ERRORREPORTER");
    globals.SetField("_ERRORREPORTER", reporter);
    state.DoString(code.ToUTF8(), "?");
    globals.SetField("_ERRORREPORTER", usualReporter);
}
}
