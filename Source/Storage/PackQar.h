#pragma once
#include "Storage/Directory.h"

namespace PLOQ {
// Writes everything in `folder` into the empty file `archive`, as a QAR archive and in one pass. Without a folder, the
// archive is empty. The same contents give the same bytes: entries are sorted, and their times left out. False when
// something can't be read or written, or changes meanwhile.
[[nodiscard]] bool PackQar(Directory* folder, File& archive);
}
