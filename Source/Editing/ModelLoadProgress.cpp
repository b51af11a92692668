/*
 * Starts a load on another thread and keeps the user informed until it ends. Load runs a modal
 * loop in which ModalUpdate moves the bar, passes on a cancel and ends the loop; then Load waits
 * for the thread, lets the handler finish and reports the outcome.
 */
#include "Editing/ModelLoadProgress.h"
#include "Editing/ModelLoaderHandler.h"
#include "Program/ModelLoading.h"
#include "Program/QMZApplication.h"
#include "Settings/LocalizedString.h"
#include "UI/ControlManager.h"
#include "UI/Skin/ProgressBarDialog.h"

namespace PLOQ {
static void TellOutcome(const ModelLoaderProgressBarThread& thread) {
    if (thread.IsCancelled())
        return;
    const String text = thread.HasSucceeded()
                            ? DescribeLeftOutBricks(thread.GetMissingBricks(), thread.GetUnplacedBricks())
                            : LocalizedString("MISC_LOADFILEERROR");
    if (!text.IsEmpty())
        QMZApplication::Get().ShowMessage(thread.HasSucceeded() ? WarningMessage : ErrorMessage, text,
                                          LocalizedString("UNABLETOLOADFILE"), LocalizedString("OK"), {}, {});
}

bool ModelLoadProgress::Load(ModelLoaderHandler& loaded, StorageScene2& model) {
    QMZApplication& application = QMZApplication::Get();
    handler = &loaded;
    isWaiting = handler->StartLoad(model);
    // This shared pointer keeps the thread object alive past LoadFinished, because its outcome is
    // read afterwards. It is null when there is no thread, and Load then returns false.
    const std::shared_ptr<ModelLoaderProgressBarThread> thread = handler->GetLoaderThread();
    if (isWaiting && application.IsRunning()) {
        dialog.SetProgress(0, 100);
        dialog.ShowProgress(LocalizedString(textKey));
        application.RunModal(&dialog.GetManager().GetWindow(), this);
        dialog.Hide();
        // The program is ending.
        if (isWaiting)
            handler->CancelLoad();
    }
    if (thread)
        thread->WaitUntilFinished();
    handler->LoadFinished();
    if (!thread)
        return false;
    TellOutcome(*thread);
    return thread->HasSucceeded();
}

void ModelLoadProgress::ModalUpdate() {
    const ModelLoaderProgressBarThread& thread = *handler->GetLoaderThread();
    if (dialog.IsCancelled())
        handler->CancelLoad();
    // While the thread runs, the bar follows it. Afterwards the loop goes on until the dialog has
    // heard the user, and the exchange lets EndModal be called just once.
    if (thread.IsRunning())
        dialog.SetProgress(static_cast<float>(thread.GetProgress()), 100);
    else if (dialog.HasHeardUser() && std::exchange(isWaiting, false))
        QMZApplication::Get().EndModal();
}
}
