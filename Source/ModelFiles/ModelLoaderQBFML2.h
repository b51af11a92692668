/*
 * Declares a loader that supplies just the parsing step of its base.
 */
#pragma once
#include "ModelFiles/ModelLoaderStorageScene.h"

namespace PLOQ {
// Reads documents of version 2.0.
class ModelLoaderQBFML2 : public ModelLoaderStorageScene {
protected:
    bool Parse(const AString& text, StorageScene& scene, unsigned flags) override;
};
}
