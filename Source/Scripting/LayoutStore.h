#pragma once
#include "Scripting/LayoutElement.h"

namespace PLOQ {
// The layouts of all loaded files, by their names.
class LayoutStore {
public:
    // It takes the place of an earlier one of the same name.
    void Add(const RefPointer<LayoutElement>& layout) { layouts[layout->name] = layout; }

    // A name is a path of elements: "Buttons.Round". It is tried below `context` first, unless it begins with a dot.
    // Null when there is none.
    RefPointer<LayoutElement> Find(const String& name, const LayoutElement* context = nullptr) const;
    // What the element's attribute "layout" names, in order. Unknown names are passed over.
    BasicArray<RefPointer<LayoutElement>> FindInherited(const LayoutElement& element) const;
    // The element's script class, or else the first that it inherits. Empty when there is none.
    String FindClass(const LayoutElement& element) const;

private:
    BasicMap<String, RefPointer<LayoutElement>> layouts;
};
}
