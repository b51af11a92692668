/*
 * Hands the whole text to a StorageSceneReader that is given version 4.
 */
#include "ModelFiles/ModelLoaderQBFML4.h"
#include "ModelFiles/StorageSceneReader.h"

namespace PLOQ {
bool ModelLoaderQBFML4::Parse(const AString& text, StorageScene& scene, unsigned flags) {
    return StorageSceneReader(*this, scene, flags, 4).Read(text);
}
}
