#pragma once
#include "Scripting/LuaScriptManager.h"
#include "Support/MemoryFolder.h"
#include <string>

namespace PLOQ {
// A script manager for one test, with its files in memory. A script error that the test has not asked for fails it.
//
//     scripts.AddLayouts(R"(<Lamp class="Control" size="10,20"/>)");
//     scripts.Run("lamp = Layout:NewFromLayout(nil, nil, 'Lamp')");
//     EXPECT_EQ(scripts.Evaluate("lamp:GetSize()"), "10 20");
//
// Scripts have one more function: Note(...) keeps its arguments for TakeNotes.
class TestScripts {
public:
    // With null, files are those of GetFolder.
    explicit TestScripts(const RefPointer<Directory>& baseDirectory = nullptr);
    ~TestScripts();

    LuaScriptManager& GetManager() const { return *manager; }
    LuaState& GetState() const { return manager->GetLuaState(); }
    MemoryFolder& GetFolder() { return folder; }

    // What stands inside the root element of a file. It is loaded at once.
    void AddLayouts(const std::string& xml);
    void Run(const std::string& code);
    // All values of the expression as tostring gives them, with blanks between.
    std::string Evaluate(const std::string& expression);
    LuaObject Get(const String& path) const { return GetState().GetGlobals().Lookup(path); }

    // The notes since the last call: "pressed 3 4; released".
    std::string TakeNotes() { return std::exchange(notes, {}); }
    // The errors since the last call, one on a line.
    std::string TakeErrors() { return std::exchange(errors, {}); }
    // Runs the code, which must fail with an error that holds this text.
    [[nodiscard]] testing::AssertionResult Refuses(const std::string& code, const std::string& error);

private:
    MemoryFolder folder;
    RefPointer<Directory> base;
    std::string notes, errors;
    unsigned fileCount = 0;
    RefPointer<LuaScriptManager> manager;
};
}
