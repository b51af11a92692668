#pragma once
#include "ModelFiles/ModelSaverStorageScene.h"

namespace PLOQ {
// Writes LDraw text. Parts that the mapping file doesn't know are left out; `leftOutParts` and `leftOutBricks` tell how
// many that were. A model of which nothing could be written makes the save fail.
class ModelSaverLDraw : public ModelSaverStorageScene {
public:
    unsigned leftOutParts = 0;

protected:
    [[nodiscard]] bool Write(const Path& path, const StorageScene& scene) override;
};
}
