/*
 * Runs Lua code for a test and gathers what it reports. Two callbacks registered in the globals
 * append to strings of this object, one for errors and one for notes. Running, evaluating and
 * refusing code take errors out of that string when they report them; what is left at destruction
 * fails the test.
 */
#include "Support/Scripting/TestScripts.h"
#include "Scripting/LuaClass.h"

namespace PLOQ {
// select("#") counts nils too, so Show(1, nil) gives "1 nil". The parentheses around the other
// select cut its result to one value.
static constexpr const char* Helpers = R"(
function Show(...)
    local texts = {}
    for index = 1, select("#", ...) do
        texts[index] = tostring((select(index, ...)))
    end
    return table.concat(texts, " ")
end
function Note(...)
    KeepNote(Show(...))
end
)";

TestScripts::TestScripts(const RefPointer<Directory>& baseDirectory)
    : base(baseDirectory ? baseDirectory.Get() : &folder.Get()), manager(new LuaScriptManager(base)) {
    LuaClass(GetState().GetGlobals())
        .Add("_ERRORREPORTER", [this](const AString& message) { errors.append(message.Data()).append("\n"); })
        .Add("KeepNote", [this](const AString& note) { notes.append(notes.empty() ? "" : "; ").append(note.Data()); });
    Run(Helpers);
}

TestScripts::~TestScripts() {
    // Dropped before the check, so that an error reported while the manager goes still counts.
    manager = nullptr;
    EXPECT_EQ(errors, "") << "A script has failed";
}

void TestScripts::AddLayouts(const std::string& xml) {
    String name("Layouts");
    name.AppendUInt(++fileCount);
    name += ".xml";
    folder.Write(name, ("<Layouts>" + xml + "</Layouts>").c_str());
    // By way of the root, which works with any base folder.
    String path = folder.GetPath(name).GetFullPath();
    // Puts one "../" in front for each step up from the base, until there is no directory above.
    for (Path up(*base); up.GetDirectory(); up = Path(*up.GetDirectory()))
        path = "../" + path;
    const RefPointer<LuaScriptManager::Request> request = manager->Load(path, nullptr, LuaScriptManager::Timing::Now);
    // This leaves just AddLayouts; the calling test goes on.
    ASSERT_TRUE(request);
    EXPECT_TRUE(request->HasSucceeded()) << request->GetProblem().ToUTF8().Data();
}

void TestScripts::Run(const std::string& code) {
    EXPECT_TRUE(GetState().DoString(code.c_str())) << TakeErrors();
}

std::string TestScripts::Evaluate(const std::string& expression) {
    const AString code = ("return Show(" + expression + ")").c_str();
    // Code that doesn't compile gives no function; the result then stays empty, and the error text
    // is returned instead.
    const LuaObject chunk = GetState().LoadBuffer(code, code);
    const LuaObject result = chunk.IsFunction() ? LuaCall(chunk).Evaluate() : LuaObject();
    return result.IsString() ? result.GetString().Data() : TakeErrors();
}

testing::AssertionResult TestScripts::Refuses(const std::string& code, const std::string& error) {
    const bool hasRun = GetState().DoString(code.c_str(), "test");
    // Taken whether or not the code ran, so that an expected error doesn't fail the test in the
    // destructor.
    const std::string told = TakeErrors();
    if (!hasRun && told.find(error) != told.npos)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << code << (hasRun ? " has run" : " has failed with " + told);
}
}
