/*
 * Resolves the names by which layout elements refer to each other. Names are dotted paths, which
 * Find follows first below the element that uses them, then from the top-level layouts.
 * FindInherited applies it to each name in a "layout" attribute, and FindClass searches the
 * resulting chain for a class.
 */
#include "Scripting/LayoutStore.h"

namespace PLOQ {
// Takes the text up to the separator from the front of `rest`.
static String TakePiece(String& rest, char16_t separator) {
    const int end = rest.FindChar(separator, 0);
    // The last piece has no separator behind it; emptying the rest is what ends the callers'
    // loops.
    if (end < 0)
        return std::exchange(rest, {});
    const String piece = rest.Substring(0, end);
    rest = rest.Substring(end + 1);
    return piece;
}

static LayoutElement* FindBelow(const LayoutElement& element, String path) {
    LayoutElement* found = element.FindChild(TakePiece(path, '.'));
    while (found && !path.IsEmpty())
        found = found->FindChild(TakePiece(path, '.'));
    return found;
}

RefPointer<LayoutElement> LayoutStore::Find(const String& name, const LayoutElement* context) const {
    // A leading dot skips the search below the context: ".Menu.Item" means Item in the top-level
    // Menu, even if the context has a child Menu.
    const bool isAbsolute = name[0] == '.';
    if (LayoutElement* below = context && !isAbsolute ? FindBelow(*context, name) : nullptr)
        return below;
    String path = name.Substring(isAbsolute);
    const auto top = layouts.find(TakePiece(path, '.'));
    if (top == layouts.end())
        return nullptr;
    return path.IsEmpty() ? top->second.Get() : FindBelow(*top->second, path);
}

BasicArray<RefPointer<LayoutElement>> LayoutStore::FindInherited(const LayoutElement& element) const {
    BasicArray<RefPointer<LayoutElement>> inherited;
    for (String names = element.ReadText("layout").value_or(""); !names.IsEmpty();) {
        String name = TakePiece(names, ',');
        // Allows blanks behind the commas, as in "A, B". The order of the names is kept, and
        // LayoutContext applies them in it.
        name.Trim();
        if (const RefPointer<LayoutElement> found = Find(name, &element))
            inherited.PushBack(found);
        else if (!name.IsEmpty())
            element.Warn("there is no layout \"" + name + "\"");
    }
    return inherited;
}

String LayoutStore::FindClass(const LayoutElement& element) const {
    BasicArray<const LayoutElement*> waiting{&element}, seen;
    while (!waiting.IsEmpty()) {
        const LayoutElement* next = waiting.Back();
        waiting.PopBack();
        // Layouts that inherit from each other would keep this loop going for ever without the
        // list of those seen.
        if (seen.Contains(next))
            continue;
        seen.PushBack(next);
        if (const String name = next->ReadText("class").value_or(""); !name.IsEmpty())
            return name;
        // Pushed from last to first, so that the first is on top. With "A,B", A and all that it
        // inherits are searched before B.
        for (auto inherited = FindInherited(*next); !inherited.IsEmpty(); inherited.PopBack())
            waiting.PushBack(inherited.Back().Get());
    }
    return {};
}
}
