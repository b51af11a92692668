#pragma once
#include "Foundation/Containers.h"
#include "ModelFiles/ModelLoader.h"
#include "ModelFiles/StorageScene.h"

namespace PLOQ {
// The base of the readers of older formats: they fill a StorageScene, which becomes a StorageScene2 here. Groups and
// joints become rigid systems, assemblies become bricks of several parts, and the control points of a flexible element
// become the bones of one part.
class ModelLoaderStorageScene : public ModelLoader {
public:
    bool Load(const AString& text, StorageScene2& model, unsigned flags) override;

protected:
    // Fills a new scene. False leaves the model of Load as it was, unless all errors are about single joints, cameras,
    // parts or steps: it gets the rest then.
    virtual bool Parse(const AString& text, StorageScene& scene, unsigned flags) = 0;
};
}
