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
    const ModelLoader* meant = &version5;
    for (ModelLoader* reader : {static_cast<ModelLoader*>(&version5), static_cast<ModelLoader*>(&version4),
                                static_cast<ModelLoader*>(&version3), static_cast<ModelLoader*>(&version2),
                                static_cast<ModelLoader*>(&ldraw)}) {
        const bool loaded = reader->Load(text, model, flags);
        const bool isOtherFormat = reader == &ldraw ? !ModelLoaderLDraw::IsLDraw(text)
                                                    : (reader->errorMask & (VersionErrorCode | ParserErrorCode)) != 0;
        if (!loaded && isOtherFormat)
            continue;
        // Also after a success: some readers leave out what they can't read.
        meant = reader;
        if (loaded) {
            errors = meant->errors;
            errorMask = meant->errorMask;
            return true;
        }
        break;
    }
    errors = meant->errors;
    errorMask = meant->errorMask;
    if (errors.IsEmpty())
        AddError(new Error(MiscErrorCode, "The file doesn't hold a whole model"));
    return false;
}
}
