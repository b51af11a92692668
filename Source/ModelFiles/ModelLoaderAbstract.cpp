#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelLoaderLDraw.h"
#include "ModelFiles/ModelLoaderQBFML2.h"
#include "ModelFiles/ModelLoaderQBFML3.h"
#include "ModelFiles/ModelLoaderQBFML4.h"
#include "ModelFiles/ModelLoaderQBFML5.h"

namespace PLOQ {
bool ModelLoaderAbstract::Load(const AString& text, StorageScene2& model, unsigned flags) {
    ClearErrors();
    model.Clear();

    ModelLoaderQBFML5 version5(database);
    ModelLoaderQBFML4 version4;
    ModelLoaderQBFML3 version3(database);
    ModelLoaderQBFML2 version2;
    ModelLoaderLDraw ldraw;
    // The reader that the file was meant for, whose errors tell the user most. One that finds nothing wrong with the
    // version is it even when the file then turns out to be cut off; the others still get their turn.
    const ModelLoader* meant = nullptr;
    bool loaded = false;
    for (ModelLoader* reader : {static_cast<ModelLoader*>(&version5), static_cast<ModelLoader*>(&version4),
                                static_cast<ModelLoader*>(&version3), static_cast<ModelLoader*>(&version2),
                                static_cast<ModelLoader*>(&ldraw)}) {
        loaded = reader->Load(text, model, flags);
        if (loaded || (reader->errorMask & (VersionErrorCode | ParserErrorCode)) == 0) {
            meant = reader;
            break;
        }
        if (!meant && reader != &ldraw && (reader->errorMask & VersionErrorCode) == 0)
            meant = reader;
    }
    if (!meant)
        meant = &version5;
    // Also after a success: some readers leave out what they can't read.
    errors = meant->errors;
    errorCount = meant->errorCount;
    errorMask = meant->errorMask;
    leftOutByName = meant->leftOutByName;
    leftOutByColour = meant->leftOutByColour;
    distortedByName = meant->distortedByName;
    format = meant == &version5 ? ModelFormat::Current : meant == &ldraw ? ModelFormat::LDraw : ModelFormat::Older;
    if (!loaded && errors.IsEmpty())
        AddError(new Error(MiscErrorCode, "The file doesn't hold a whole model"));
    return loaded;
}
}
