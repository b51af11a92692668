#pragma once
#include "Foundation/String.h"

namespace PLOQ {
// Names on disk and in archives are bytes. False, and the bytes as they are, for what is no valid UTF-8.
bool DecodeName(const AString& bytes, String& name);

// Whether an archive's entry may have this name. Any other would lead out of the folder that it is copied to.
bool IsEntryName(const String& name);
}
