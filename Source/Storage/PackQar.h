#pragma once
#include "Storage/Directory.h"

namespace PLOQ {
// Writes everything in `folder` into the empty file `archive`, as a QAR archive and in one pass. Without a folder, the
// archive is empty. The same contents give the same bytes: entries are sorted, and their times left out.
// On failure, `problem` receives the path of the entry that can't be packed: it can't be read, changes meanwhile, or
// has a name that no archive may hold or that differs from another one in letter case alone. It stays empty when the
// archive can't be written.
[[nodiscard]] bool PackQar(Directory* folder, File& archive, String* problem = nullptr);
}
