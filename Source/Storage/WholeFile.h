#pragma once
#include "Storage/Path.h"

namespace PLOQ {
// Read everything at once. On failure `text` stays as it was. Files of 2 GB and more are refused.
[[nodiscard]] bool ReadWholeFile(File& file, AString& text);
[[nodiscard]] bool LoadTextFile(const Path& path, AString& text);
[[nodiscard]] bool LoadTextFile(Directory& folder, const String& path, AString& text);
}
