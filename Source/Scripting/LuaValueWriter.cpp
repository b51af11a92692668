/*
 * Turns script values into Lua source by walking tables depth first and appending to one growing
 * text. WriteEntry, WriteNamed and WriteGlobals come in from outside; below them WriteValue,
 * WriteTableOrNil and WriteTable call each other until the nesting ends. The boolean that comes
 * back tells whether a value was written, which decides about a separator or a nil in its place.
 * Barred tables, depth and counters belong to the writer and last from one call to the next. A
 * table whose metatable has a FormattedWrite function is handed to that function, which reaches
 * the writer again through runningWriter.
 */
#include "Scripting/LuaValueWriter.h"
#include "Scripting/LuaClass.h"
#include "Scripting/LuaEngine.h"
#include "Scripting/LuaException.h"
#include <charconv>
#include <cmath>
#include <string_view>

namespace PLOQ {
using Entries = std::vector<std::pair<LuaObject, LuaObject>>;

// The engine reads no deeper nesting than this.
static constexpr unsigned DeepestTable = 190;
// Scripts choose the count themselves through LuaFileIndent, so it is bounded before memory is
// taken for it.
static constexpr int WidestIndentation = 1000;
static constexpr unsigned LongestText = 64 << 20;
// The one whose FormattedWrite function runs just now.
static thread_local LuaValueWriter* runningWriter = nullptr;

// A negative count, as at level -1, gives no tabs.
static AString Tabs(int count) {
    return AString(static_cast<unsigned>(std::clamp(count, 0, WidestIndentation)), '\t');
}

// `digits` are significant ones: with 14 a third is 0.33333333333333, and with the 16 of a key
// 0.3333333333333333. std::to_chars writes a point in each locale, as Lua source needs it.
static AString NumberText(double number, int digits) {
    // Lua has no words for these.
    if (!std::isfinite(number))
        return std::isnan(number) ? "0/0" : number > 0 ? "1/0" : "-1/0";
    // Enough for sign, point, 16 digits and an exponent such as e-308.
    char buffer[32];
    const char* end = std::to_chars(buffer, std::end(buffer), number, std::chars_format::general, digits).ptr;
    return {buffer, static_cast<unsigned>(end - buffer)};
}

// The result is plain ASCII on one line. Byte 10 becomes \n, since 10 - 7 is place 3 in "abtnvfr";
// byte 200 becomes \200 and byte 0 becomes \000. There are always three digits, or a digit that
// follows in the text would be read as part of the number.
static AString Quote(const AString& bytes) {
    AString quoted = "\"";
    for (const char unit : bytes) {
        const unsigned char byte = static_cast<unsigned char>(unit);
        const bool isPrintable = byte >= ' ' && byte <= '~';
        if (!isPrintable || byte == '"' || byte == '\\')
            quoted.AppendChars(1, '\\');
        if (isPrintable)
            quoted.AppendChars(1, unit);
        else if (byte >= '\a' && byte <= '\r')
            quoted.AppendChars(1, "abtnvfr"[byte - '\a']);
        else
            for (const int place : {100, 10, 1})
                quoted.AppendChars(1, static_cast<char>('0' + byte / place % 10));
    }
    return quoted + "\"";
}

// Whether the key can stand before "=" without brackets. The search reads the key up to its first
// zero byte, which is enough, as the test before it lets just letters, digits and underscores
// through.
static bool IsName(const AString& key) {
    static constexpr std::string_view reserved[] = {"and",      "break",  "do",   "else", "elseif", "end",   "false",
                                                    "function", "for",    "if",   "in",   "local",  "nil",   "not",
                                                    "repeat",   "return", "then", "true", "or",     "until", "while"};
    const auto isLetter = [](char c) { return c == '_' || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    return isLetter(key[0]) &&
           std::ranges::all_of(key, [&](char c) { return isLetter(c) || (c >= '0' && c <= '9'); }) &&
           std::ranges::find(reserved, key.Data()) == std::end(reserved);
}

// Empty for a key that has none.
static AString KeyText(const LuaObject& key) {
    if (key.IsNumber())
        return "[" + NumberText(key.GetNumber(), 16) + "]";
    if (!key.IsString())
        return {};
    const AString name = key.GetString();
    // width stays width, while "end" becomes ["end"] and "1a" becomes ["1a"].
    return IsName(name) ? name : "[" + Quote(name) + "]";
}

static bool HasText(const LuaObject& value) {
    return value.IsBoolean() || value.IsNumber() || value.IsString() || value.IsTable();
}

// An address tells tables apart just as long as they exist, which is why barredTables holds the
// object beside it.
static const void* GetAddress(const LuaObject& table) {
    lua_State* lua = table.GetState()->GetEngine();
    const StackGuard guard(lua);
    table.Push(lua);
    return lua_topointer(lua, -1);
}

// Taken at once, since a table that writes itself may change others. Without the keys 1 to `arrayLength`.
static Entries GetEntries(const LuaObject& table, int arrayLength) {
    Entries entries;
    for (LuaTableIterator pair(table); pair.IsValid(); pair.Next()) {
        // Other keys than numbers count as 0 and so are kept. With an `arrayLength` of 3 the keys
        // 1, 2 and 3 are skipped, while 2.5 and 4 stay.
        const double index = pair.GetKey().IsNumber() ? pair.GetKey().GetNumber() : 0;
        if (index < 1 || index > arrayLength || index != std::floor(index))
            entries.emplace_back(pair.GetKey(), pair.GetValue());
    }
    return entries;
}

// Numbers come first by size, then strings, then the rest. Keys of the rest compare as equal, so
// the stable sort leaves them in the order in which they were met.
static void SortByKey(Entries& entries) {
    std::ranges::stable_sort(entries, [](const auto& a, const auto& b) {
        const auto rank = [](const LuaObject& key) { return key.IsNumber() ? 0 : key.IsString() ? 1 : 2; };
        if (rank(a.first) != rank(b.first))
            return rank(a.first) < rank(b.first);
        if (a.first.IsNumber())
            return a.first.GetNumber() < b.first.GetNumber();
        return a.first.IsString() && a.first.GetString() < b.first.GetString();
    });
}

bool LuaValueWriter::WriteEntry(const LuaObject& key, const LuaObject& value, int level) {
    const AString keyText = KeyText(key);
    // A nil key has no text either, but it means a value without a name. Other keys without a
    // text, such as booleans and tables, drop the entry.
    if (key.IsNil() || !keyText.IsEmpty())
        return Write(keyText, value, level);
    ++leftOutCount;
    return false;
}

// With own lines at level 0, WriteValue has already ended the line, so the number 5 gives "name =
// 5\r\n\n".
void LuaValueWriter::WriteNamed(const AString& name, const LuaObject& value, int level) {
    if (!HasText(value))
        return WriteComment(name, value);
    WriteIndentation(level);
    text += name + " = ";
    WriteValue(value, level);
    text += "\n";
}

void LuaValueWriter::WriteGlobals() {
    const LuaObject globals = state.GetGlobals();
    // Barred for as long as this writer lives, so that a way back from a table to the globals is
    // written as nil. The globals' entry for themselves is skipped below, as "_G = nil" would
    // remove it when the text is run.
    barredTables.emplace(GetAddress(globals), globals);
    for (const auto& [key, value] : GetEntries(globals, 0))
        if (value != globals)
            WriteEntry(key, value, 0);
}

bool LuaValueWriter::Write(const AString& keyText, const LuaObject& value, int level) {
    if (!HasText(value)) {
        ++leftOutCount;
        WriteComment(keyText, value);
        return false;
    }
    WriteIndentation(level);
    if (!keyText.IsEmpty())
        text += keyText + " = ";
    WriteValue(value, level);
    return true;
}

// The line end belongs to the comment, or the code behind it would become part of it. Array
// elements have no key text and so get no comment.
void LuaValueWriter::WriteComment(const AString& keyText, const LuaObject& value) {
    if (!settings.writeComments || keyText.IsEmpty())
        return;
    if (value.IsUserData())
        text += "-- " + keyText + " = '!!!USERDATA!!!'\r\n";
    if (!value.IsFunction())
        return;
    lua_Debug about;
    value.Push(state.GetEngine());
    // The ">" makes lua_getinfo take the function off the stack, which balances the Push. A C
    // function has the source "=[C]" and the line -1.
    lua_getinfo(state.GetEngine(), ">S", &about);
    // The source may be the whole text of a chunk, of which only one line fits a comment.
    const AString source(about.source, static_cast<unsigned>(std::strcspn(about.source, "\r\n")));
    text += "-- " + keyText + " = '!!!FUNCTION!!! " + source + " " + NumberText(about.linedefined, 14) + "'\r\n";
}

void LuaValueWriter::WriteIndentation(int level) {
    text += HasOwnLines(level) ? Tabs(level) : AString(" ");
}

void LuaValueWriter::WriteValue(const LuaObject& value, int level) {
    if (value.IsBoolean())
        text += value.GetBoolean() ? "true" : "false";
    else if (value.IsNumber())
        text += NumberText(value.GetNumber(), 14);
    else if (value.IsString())
        text += Quote(value.GetString());
    else
        WriteTableOrNil(value, level);
    // Entries of a table at level -1 stand at level 0 and get no separator, so their lines end
    // here.
    if (level == 0 && HasOwnLines(0))
        text += "\r\n";
    RequireRoom();
}

// Barring only the tables above this one would end too, but after every way through the circles has been walked.
void LuaValueWriter::WriteTableOrNil(const LuaObject& table, int level) {
    // A table is barred while its content is written. If no barred table was met meanwhile, it is
    // released and can be written again: in {x = s, y = s} a plain `s` appears twice. If a child's
    // `parent` led back to a barred table, the count has grown, and the child and the tables above
    // it up to that parent stay barred. Nesting that is too deep gives nil as well, but doesn't
    // count as a circle.
    const void* address = GetAddress(table);
    const bool isBarred = barredTables.contains(address);
    if (isBarred || depth >= DeepestTable) {
        circleCount += isBarred;
        text += "nil";
        return;
    }
    if (LetWriteItself(table, level))
        return;
    const unsigned circlesBefore = circleCount;
    barredTables.emplace(address, table);
    ++depth;
    WriteTable(table, level);
    --depth;
    if (circleCount == circlesBefore)
        barredTables.erase(address);
}

// At level 0 with own lines {1, 2, a = 3} becomes a brace, the lines "1,", "2, " and "a = 3,",
// each behind one tab, and the closing brace. Lua accepts the comma behind the last entry.
void LuaValueWriter::WriteTable(const LuaObject& table, int level) {
    if (level != -1)
        text += HasOwnLines(level + 1) ? "\r\n" + Tabs(level) + "{\r\n" : AString("{");

    const int arrayLength = WriteArrayPart(table, level);
    Entries entries = GetEntries(table, arrayLength);
    if (settings.sortKeys)
        SortByKey(entries);
    if (arrayLength > 0)
        WriteSeparator(entries.empty() ? "," : ", ", level);
    for (const auto& [key, value] : entries)
        if (WriteEntry(key, value, level + 1))
            WriteSeparator(",", level);

    if (level != -1)
        text += Tabs(level) + (level == 0 && HasOwnLines(1) ? "}\r\n\r\n" : "}");
}

// Answers how many keys from 1 on were written without their keys, so that WriteTable leaves them
// out of the rest. Keys 1 and 2 must both exist: {7} is written as [1] = 7. The first nil ends the
// array, so of the keys 1, 2 and 4 the last is written as [4].
int LuaValueWriter::WriteArrayPart(const LuaObject& table, int level) {
    if (table.GetByIndex(1).IsNil() || table.GetByIndex(2).IsNil())
        return 0;
    int length = 0;
    for (LuaObject value; !(value = table.GetByIndex(length + 1)).IsNil(); ++length) {
        if (length > 0)
            WriteSeparator(",", level);
        if (Write({}, value, level + 1))
            continue;
        // So that those behind it keep their places.
        WriteIndentation(level + 1);
        text += "nil";
    }
    return length;
}

void LuaValueWriter::WriteSeparator(const char* separator, int level) {
    if (level != -1)
        text += AString(separator) + (HasOwnLines(level + 1) ? "\r\n" : "");
}

// What is left out takes no room, but time.
void LuaValueWriter::RequireRoom() const {
    if (text.Length() + leftOutCount > LongestText)
        throw LuaException("the dump is too large");
}

// The light user data must be the address of the writer whose hook runs now. An output that a
// script has kept from an earlier dump, or from one around this one, is refused. Refuse must not
// return, as the pointer is used right after it. Room is checked here too, because a hook can
// print many times before WriteValue gets to its check.
LuaValueWriter& LuaValueWriter::GetRunning(LuaArguments& arguments) {
    if (!runningWriter || lua_touserdata(arguments.GetEngine(), 1) != runningWriter)
        arguments.Refuse(1, "the output of the running dump expected");
    runningWriter->RequireRoom();
    return *runningWriter;
}

// string.format of the arguments from the second one on.
static AString Format(LuaArguments& arguments) {
    lua_State* lua = arguments.GetEngine();
    arguments.GetBytes(2);
    // The field of a string is looked up in the string library. For (output, "%d-%d", 1, 2) the
    // function is moved to place 2, the top is 5, and the 3 values above the function are its
    // arguments. The one result then stands at place 2.
    lua_getfield(lua, 2, "format");
    lua_insert(lua, 2);
    lua_call(lua, lua_gettop(lua) - 2, 1);
    return arguments.GetBytes(2);
}

bool LuaValueWriter::LetWriteItself(const LuaObject& table, int level) {
    const LuaObject metaTable = table.GetMetaTable();
    const LuaObject hook = metaTable.IsTable() ? metaTable.RawGetField("FormattedWrite") : LuaObject();
    if (!hook.IsFunction())
        return false;

    LuaClass globals(state.GetGlobals());
    // Registered when the first hook is met, and left alone if a global of that name exists.
    if (state.GetGlobal("LuaFilePrint").IsNil())
        globals.Add("LuaFilePrint", [](LuaArguments& arguments) {
            LuaValueWriter& writer = GetRunning(arguments);
            writer.text += Format(arguments);
        });
    if (state.GetGlobal("LuaFileIndent").IsNil())
        globals.Add("LuaFileIndent",
                    [](LuaArguments& arguments) { GetRunning(arguments).text += Tabs(arguments.GetInteger(2)); });

    const StackGuard guard(state.GetEngine());
    lua_pushlightuserdata(state.GetEngine(), this);
    const LuaObject output(state.GetEngine(), -1);
    // A hook may start a dump with a writer of its own, so the outer one is put back afterwards.
    // Errors of scripts don't reach native code, so a failing hook still gets to that line.
    LuaValueWriter* outer = std::exchange(runningWriter, this);
    LuaCall(hook).Run(output, table, settings.sortKeys, level, settings.maximumLevel, settings.writeComments, false);
    runningWriter = outer;
    return true;
}
}
