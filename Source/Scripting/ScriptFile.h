#pragma once
#include "Foundation/Operation.h"
#include "Scripting/LayoutElement.h"
#include "Storage/Path.h"

namespace PLOQ {
// One file of layouts or of Lua code on its way in. As an operation it parses and compiles, on any thread.
class ScriptFile : public Operation {
public:
    // An included file or a compiled piece of code.
    struct Item {
        RefPointer<LayoutElement> include;
        AString chunk;
    };

    // `shownName` stands in messages.
    ScriptFile(const Path& filePath, const String& shownName) : path(filePath), name(shownName) {}

    // Before it runs. False when it can't be read, or is neither ".xml" nor ".lua".
    [[nodiscard]] bool Read();

    const Path& GetPath() const { return path; }
    // Once it has run. The problem tells file, line and reason, and is empty when all is well.
    const String& GetProblem() const { return problem; }
    const BasicArray<Item>& GetItems() const { return items; }
    const BasicArray<RefPointer<LayoutElement>>& GetLayouts() const { return layouts; }

private:
    void Run() override;
    bool HasEnding(const char* ending) const;
    void ParseLayouts();
    void Compile(const AString& code, const String& chunkName);

    Path path;
    String name;
    AString source;
    String problem;
    BasicArray<Item> items;
    BasicArray<RefPointer<LayoutElement>> layouts;
};
}
