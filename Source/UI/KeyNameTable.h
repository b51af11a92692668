#pragma once
#include "Foundation/String.h"
#include "Platform/Key.h"

namespace PLOQ {
// The names that scripts, layouts and shortcuts have for keys.
class KeyNameTable {
public:
    // In any letter case; punctuation also by its sign. Key::None for a name that isn't known.
    static Key GetCode(const String& name);
    // The word, where there is also a sign. Null for a key without a name.
    static const char* GetName(Key key);
};
}
