/*
 * Turns bytes into names and tells which names can stand for a single entry.
 */
#include "Storage/EntryNames.h"
#include "Foundation/TextConversion.h"

namespace PLOQ {
bool DecodeName(const AString& bytes, String& name) {
    name = FromUTF8(bytes);
    // Damaged UTF-8 doesn't come back as the same bytes.
    if (name.ToUTF8() == bytes)
        return true;
    name = bytes;
    return false;
}

bool IsEntryName(const String& name) {
    if (name.IsEmpty() || name == "." || name == "..")
        return false;
    for (char16_t unit : name)
        if (unit == 0 || unit == '/' || unit == '\\')
            return false;
    return true;
}
}
