#pragma once
#include "ModelFiles/ModelLoader.h"

namespace PLOQ {
class KnownDesigns;

// The front door for model files of every kind: tries one reader after another, from the newest format to LDraw, until
// one knows the file. After a failure `errors` holds what the reader said that the file was meant for; it is never
// empty then.
class ModelLoaderAbstract : public ModelLoader {
public:
    // The catalogue may be null; it is only needed for old designs.
    explicit ModelLoaderAbstract(const KnownDesigns* catalogue) : database(catalogue) {}

    bool Load(const AString& text, StorageScene2& model, unsigned flags) override;

private:
    const KnownDesigns* database;
};
}
