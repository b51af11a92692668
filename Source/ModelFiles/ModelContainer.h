#pragma once
#include "ModelFiles/ModelLoader.h"

// The program's own file, ".qbf": a zip archive of a model and its picture. Whoever opens or saves a model for the user
// comes through here.
namespace PLOQ {
// Whether the file is such an archive, and not a model alone.
bool IsModelContainer(const Path& path);
// As it lies on the disk, packed or not. 0 when it isn't there.
std::uint64_t GetModelFileSize(const Path& path);

// Reads a model file of any kind: a container, or whatever `loader` knows. The answer and the loader's errors are those
// of ModelLoader::LoadFile. For the user's models see also Program/ModelLoading.h.
[[nodiscard]] bool OpenModelFile(const Path& path, ModelLoader& loader, StorageScene2& model, unsigned flags);
// The bytes of the container's PNG file. False when there is none.
[[nodiscard]] bool ReadModelPicture(const Path& path, AString& png);

// Replaces the file by a container, or leaves it as it was and tells why: "No space left on device". An empty `png` is
// left out.
[[nodiscard]] bool SaveModelFile(const Path& path, const StorageScene2& model, const AString& png, String& problem);
}
