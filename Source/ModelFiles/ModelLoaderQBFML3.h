#pragma once
#include "ModelFiles/ModelLoaderStorageScene.h"

namespace PLOQ {
class KnownDesigns;

// Reads documents of version 3.0 and turns their old designs into today's. What those have become is told by
// LegacyDesigns.h, how today's assemblies are built by the catalogue; without a catalogue old assemblies stay plain
// parts.
class ModelLoaderQBFML3 : public ModelLoaderStorageScene {
public:
    explicit ModelLoaderQBFML3(const KnownDesigns* catalogue) : database(catalogue) {}

protected:
    bool Parse(const AString& text, StorageScene& scene, unsigned flags) override;

private:
    const KnownDesigns* database;
};
}
