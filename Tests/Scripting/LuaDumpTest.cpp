/*
 * Checks the Lua functions that write values as Lua source, to a string, a named file or an open
 * file. The tests fix the exact layout, load the text back to compare values, and try circles,
 * huge tables and unsuitable targets. Each test has its own TestScripts.
 */
#include "Support/Scripting/TestScripts.h"

using namespace PLOQ;

TEST(LuaDump, WritesValuesInTheirLayout) {
    TestScripts scripts;
    // After the name and value come the flag for sorting and the level of indentation. Level -1
    // drops the outer braces, so {a = 1, b = 2} becomes two plain assignments. Tables with several
    // named keys ask for sorting, as Lua's own order isn't fixed.
    const std::pair<const char*, const char*> cases[] = {
        {"'t', {10, 20, x = 'a'}", "t = \r\n{\r\n\t10,\r\n\t20, \r\n\tx = \"a\",\r\n}\r\n\r\n\r\n"},
        {"nil, {5, b = 1, ['2x'] = true, f = print}, true, 0, 1", "{ [1] = 5, [\"2x\"] = true, b = 1,}\r\n"},
        {"nil, {a = 1, b = 2}, true, -1", "a = 1\r\nb = 2\r\n"},
        {"'f', print, true, 0, -1, true", "-- f = '!!!FUNCTION!!! =[C] -1'\r\n"},
        {"'k', nil", ""},
        {"'k', setmetatable({}, {FormattedWrite = function(out, t, sort, level) "
         "LuaFileIndent(out, level); LuaFilePrint(out, '%d%%', 5) end}), true, 1",
         "\tk = \t5%"},
    };
    for (const auto& [arguments, text] : cases)
        EXPECT_EQ(scripts.Evaluate(std::string("LuaDumpObject(':string', ") + arguments + ")"), text) << arguments;
}

TEST(LuaDump, WhatItWritesIsReadBack) {
    TestScripts scripts;
    // The zero byte stands right before the digit 1: written as a short escape, the two would be
    // read back as the single byte 1.
    scripts.Run(R"(
        text = ('größe\0' .. '1"\\\n\127'):rep(200)
        t = {1, print, 3, text = text, ['end'] = 1, [''] = 2, [1.5] = {{}}, [true] = 1, f = print}
        t.self, t.one, t.other, t[-1/0], t.odd = t, t[1.5], t[1.5], 1/0, 0/0
        u = assert(loadstring('return ' .. LuaDumpObject(':string', nil, t, true, 0, -1, true)))())");
    // The function at index 2 is left out, yet 3 must keep its index. The reference of t to itself
    // comes back as nil.
    EXPECT_EQ(scripts.Evaluate("u.text == text, u[3], u['end'], u[''], #u[1.5], u.self, u.f"), "true 3 1 2 1 nil nil");
    // A table that is shared but not part of a circle is written at each place. NaN is recognised
    // by being unequal to itself.
    EXPECT_EQ(scripts.Evaluate("#u.one, #u.other, u[-1/0] == 1/0, u.odd ~= u.odd"), "1 1 true true");
}

TEST(LuaDump, WritesTablesInCirclesOnceAndRefusesWhatIsTooLarge) {
    TestScripts scripts;
    // All 30 tables refer to each other, so following each path would never finish in practice;
    // each mark must appear once. The 40 doublings stand for 2^40 copies of a long string, which
    // has to be refused before memory runs out.
    scripts.Run(R"(
        local all = {}
        for i = 1, 30 do all[i] = {mark = 'here'} end
        for _, each in ipairs(all) do for i, other in ipairs(all) do each[i] = other end end
        marks = select(2, LuaDumpObject(':string', nil, all):gsub('here', ''))
        doubled = {('x'):rep(100000)}
        for i = 1, 40 do doubled = {doubled, doubled} end)");
    EXPECT_EQ(scripts.Evaluate("marks"), "30");
    EXPECT_TRUE(scripts.Refuses("LuaDumpObject(':string', nil, doubled)", "too large"));
}

TEST(LuaDump, WritesToFilesAndRefusesWhatOnlyLooksLikeOne) {
    TestScripts scripts;
    // The dump of the globals is run in an empty environment, so what is found there can only come
    // from the file. A plain name replaces the file, while a leading + appends to it.
    scripts.Run(R"(
        name = os.tmpname()
        LuaDumpGlobals(name)
        globals = {}
        setfenv(assert(loadfile(name)), globals)()
        LuaDumpFile(name, 'a', 1)
        LuaDumpFile('+' .. name, 'b', 2)
        file = io.open(name, 'a'); LuaDumpObject(file, 'c', 3); file:close()
        written = io.open(name):read('*a')
        os.remove(name)
        LuaDumpFile('/no/such/folder', 'a', 1))");
    EXPECT_EQ(scripts.Evaluate("globals._VERSION, globals.math.pi > 3, written"),
              "Lua 5.1 true a = 1\r\n\nb = 2\r\n\nc = 3\r\n");
    EXPECT_TRUE(scripts.Refuses("LuaDumpObject(file, 'k', 1)", "closed"));
    EXPECT_TRUE(scripts.Refuses("LuaDumpGlobals(newproxy())", "FILE* expected"));
    // The script keeps the output handle of FormattedWrite, which is valid only while that dump
    // runs.
    scripts.Run("LuaDumpObject(':string', 1, setmetatable({}, {FormattedWrite = function(out) kept = out end}))");
    EXPECT_TRUE(scripts.Refuses("LuaFilePrint(kept, 'late')", "running dump"));
}
