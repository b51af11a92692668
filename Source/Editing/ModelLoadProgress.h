#pragma once
#include "Foundation/Updater.h"

namespace PLOQ {
class ModelLoaderHandler;
class ProgressBarDialog;
class StorageScene2;

// Loads a model while a bar shows how far it has come, and the user may cancel.
//
//     if (ModelLoadProgress(dialog).Load(control.GetDocument(), *model)) ...
class ModelLoadProgress : private ModalUpdateReciever {
public:
    explicit ModelLoadProgress(ProgressBarDialog& shownIn, const char* shownTextKey = "LOADINGMODEL")
        : dialog(shownIn), textKey(shownTextKey) {}

    // Waits in a modal loop; before the application runs it just waits. Afterwards it tells the user which bricks were
    // left out, or that the load has failed. False also when it was cancelled.
    bool Load(ModelLoaderHandler& loaded, StorageScene2& model);

private:
    void ModalUpdate() override;

    ProgressBarDialog& dialog;
    const char* const textKey;
    ModelLoaderHandler* handler = nullptr;
    bool isWaiting = false;
};
}
