/*
 * Supplies only the parsing step; the inherited Load converts the scene it fills.
 */
#pragma once
#include "ModelFiles/ModelLoaderStorageScene.h"

namespace PLOQ {
// Reads documents of version 4.0.
class ModelLoaderQBFML4 : public ModelLoaderStorageScene {
protected:
    bool Parse(const AString& text, StorageScene& scene, unsigned flags) override;
};
}
