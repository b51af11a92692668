#pragma once
#include "ModelFiles/ModelSaver.h"
#include "ModelFiles/StorageScene.h"

namespace PLOQ {
// The base of the writers of older formats, which know no joints, no groups of the user and no flexible parts: all
// parts of one bone go into one group, each at its place in the world. `leftOutBricks` tells how many bricks found no
// room.
class ModelSaverStorageScene : public ModelSaver {
public:
    [[nodiscard]] bool Save(const Path& path, const StorageScene2& model) override;

    // By the last save, for the user to be told.
    unsigned leftOutBricks = 0;

protected:
    [[nodiscard]] virtual bool Write(const Path& path, const StorageScene& scene) = 0;
};
}
