#pragma once
#include <cstdint>

namespace PLOQ {
class BrickDatabase;
class StorageScene2;

// About how many bytes the model will take once it is in the editor and has its meshes, known before anything is built.
// A brick of 2 x 4 takes some 17 KB within a wall and four times that where nothing covers it, a large ground plate
// 4 MB. It is too high for parts that stand far from all others, which share their meshes. Reads the mesh of each
// design; on any thread.
std::uint64_t EstimateSceneMemory(const StorageScene2& model, const BrickDatabase& database);
// How many triangles it takes the meshes to have, so that tests can compare that with what is drawn.
std::uint64_t EstimateDrawnTriangles(const StorageScene2& model, const BrickDatabase& database);

// A small file is opened without a question up to this estimate. With its error and the work of the graphics driver,
// that adds no more than 1 GB.
constexpr std::uint64_t MostMemoryUnasked = 700 << 20;
// The same for a model that the user has opened or saved lately. Hardly one that was built by hand takes more.
constexpr std::uint64_t MostMemoryOfRecentModels = std::uint64_t{4} << 30;
}
