#pragma once
#include "ModelFiles/ModelLoader.h"

namespace PLOQ {
class KnownDesigns;

enum class ModelFormat { Current, Older, LDraw };

// Reads models of every format: tries one reader after another, from the newest format to LDraw, until
// one knows the file. After a failure `errors` holds what the reader said that the file was meant for; it is never
// empty then. For files that may be containers see ModelContainer.h.
class ModelLoaderAbstract : public ModelLoader {
public:
    // The catalogue may be null; it is only needed for old designs.
    explicit ModelLoaderAbstract(const KnownDesigns* catalogue) : database(catalogue) {}

    bool Load(const AString& text, StorageScene2& model, unsigned flags) override;

    // What the last file was taken for.
    ModelFormat format = ModelFormat::Current;

private:
    const KnownDesigns* database;
};
}
