/*
 * Turns one file into compiled chunks, includes and layout elements. Read runs first and fetches
 * the text, then Run works on it, possibly on another thread, and the getters are meant for the
 * time after that. A problem in either step ends up in `problem`.
 */
#include "Scripting/ScriptFile.h"
#include "Scripting/LuaState.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
bool ScriptFile::HasEnding(const char* ending) const {
    // Endings must have four characters, the dot included. The length is tested first, as the
    // subtraction would wrap around for a shorter name.
    return name.Length() >= 4 && name.Substring(name.Length() - 4).EqualsNoCase(String(ending));
}

bool ScriptFile::Read() {
    if (!HasEnding(".XML") && !HasEnding(".LUA"))
        problem = name + " is neither an XML file nor a Lua file";
    else if (!LoadTextFile(path, source))
        problem = name + " is missing or can't be read";
    return problem.IsEmpty();
}

void ScriptFile::Run() {
    if (HasEnding(".XML"))
        ParseLayouts();
    else
        Compile(source, name);
    source.Clear();
}

void ScriptFile::ParseLayouts() {
    const RefPointer<LayoutElement> root = LayoutElement::Parse(source, name, problem);
    if (!root)
        return;
    const String fullPath = path.GetFullPath();
    for (const RefPointer<LayoutElement>& element : root->children) {
        if (IsCancelled() || !problem.IsEmpty())
            return;
        if (element->name == "Script") {
            // The number is that of the item, includes counted: a script behind two includes is
            // "ui/a.xml # 2".
            String chunkName = name + " # ";
            chunkName.AppendUInt(items.Size());
            Compile(element->GetCode(), chunkName);
        } else if (element->name != "Include") {
            element->SetAttribute(LayoutElement::SourceFileAttribute, fullPath);
            layouts.PushBack(element);
        } else if (element->HasAttribute("file"))
            items.PushBack({element, {}});
        else
            element->Warn("it names no file");
    }
}

void ScriptFile::Compile(const AString& code, const String& chunkName) {
    // An engine of its own for each piece lets several workers compile at once. Just the bytes
    // leave it, and they can be loaded into another state.
    LuaState scratch;
    const LuaObject function = scratch.LoadBuffer(code, chunkName.ToUTF8());
    if (function.IsFunction())
        items.PushBack({nullptr, scratch.Dump(function)});
    else
        problem = scratch.GetLastError();
}
}
