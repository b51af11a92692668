#pragma once
#include "ModelFiles/ModelSaverStorageScene.h"

namespace PLOQ {
// Writes documents of version 4.0, which ModelLoaderQBFML4 reads.
class ModelSaverQBFML4 : public ModelSaverStorageScene {
protected:
    [[nodiscard]] bool Write(const Path& path, const StorageScene& scene) override;
};
}
