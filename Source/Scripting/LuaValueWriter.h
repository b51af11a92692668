#pragma once
#include "Scripting/LuaObject.h"
#include <unordered_map>

namespace PLOQ {
class LuaArguments;

// Writes script values as source text that Lua can read back. What has no such text is left out. A table that is met
// again is written again, unless it leads into a circle, as all of a layout do by `parent`: then it is nil. When the
// text grows beyond 64 MB, a LuaException is thrown.
//
// A value's level is its indentation in tabs; a table at level -1 has no braces and no commas.
class LuaValueWriter {
public:
    struct Settings {
        bool sortKeys = true;
        // From this level on a table stands on one line; -1 is never.
        int maximumLevel = -1;
        // Functions and user data become comments.
        bool writeComments = false;
    };

    LuaValueWriter(LuaState& writtenState, const Settings& chosen) : state(writtenState), settings(chosen) {}

    // "key = value", or the value alone for a nil key. False when there was nothing to write but a comment.
    bool WriteEntry(const LuaObject& key, const LuaObject& value, int level);
    // The same with a name that is written as it is, and a line feed behind.
    void WriteNamed(const AString& name, const LuaObject& value, int level);
    void WriteGlobals();

    const AString& GetText() const { return text; }

private:
    bool HasOwnLines(int level) const { return settings.maximumLevel < 0 || level < settings.maximumLevel; }
    bool Write(const AString& keyText, const LuaObject& value, int level);
    void WriteComment(const AString& keyText, const LuaObject& value);
    void WriteIndentation(int level);
    void WriteValue(const LuaObject& value, int level);
    void WriteTableOrNil(const LuaObject& table, int level);
    void WriteTable(const LuaObject& table, int level);
    int WriteArrayPart(const LuaObject& table, int level);
    void WriteSeparator(const char* separator, int level);
    bool LetWriteItself(const LuaObject& table, int level);
    void RequireRoom() const;
    static LuaValueWriter& GetRunning(LuaArguments& arguments);

    LuaState& state;
    Settings settings;
    AString text;
    // By their addresses: those that are being written, and those that have led into a circle.
    std::unordered_map<const void*, LuaObject> barredTables;
    unsigned depth = 0, circleCount = 0, leftOutCount = 0;
};
}
