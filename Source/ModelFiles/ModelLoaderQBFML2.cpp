/*
 * Leaves all the work to `StorageSceneReader`, which is told version 2.
 */
#include "ModelFiles/ModelLoaderQBFML2.h"
#include "ModelFiles/StorageSceneReader.h"

namespace PLOQ {
bool ModelLoaderQBFML2::Parse(const AString& text, StorageScene& scene, unsigned flags) {
    return StorageSceneReader(*this, scene, flags, 2).Read(text);
}
}
