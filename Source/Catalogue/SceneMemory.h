#pragma once
#include <cstdint>

namespace PLOQ {
class BrickDatabase;
class StorageScene2;

// About how many bytes the model will take once it is in the editor, known before anything is built. A brick of 2 x 4
// takes some 13 KB, a string twenty times that, a large ground plate seventy times.
std::uint64_t EstimateSceneMemory(const StorageScene2& model, const BrickDatabase& database);
}
