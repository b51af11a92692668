/*
 * Generates a building guide on a worker thread while a modal dialog shows the progress. Run
 * prepares the application, starts the thread and waits, and ModalUpdate meanwhile carries
 * progress to the dialog and a cancel to the application. The guide reaches the scene only after
 * the thread has finished, and only if there is a result that was not cancelled.
 */
#include "App/Modes/BuildingGuideGenerator.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Foundation/Thread.h"
#include "Instructions/BGAutomaticApplication.h"
#include "Instructions/BI.h"
#include "Program/Messages.h"
#include "Settings/LocalizedString.h"
#include "UI/ControlManager.h"
#include "UI/Skin/ProgressBarDialog.h"

namespace PLOQ {
class BuildingGuideGenerator::BuildingGuideGenerateThread : public Thread {
public:
    explicit BuildingGuideGenerateThread(BGAutomaticApplication& newApplication) : application(newApplication) {}
    ~BuildingGuideGenerateThread() override {
        // Cancels before it stops, so that Stop need not wait for a whole guide to be generated.
        application.Cancel();
        Stop();
    }

private:
    bool Run() override { return application.Generate() >= 0; }

    BGAutomaticApplication& application;
};

BuildingGuideGenerator::BuildingGuideGenerator(BrickConnectSceneControl& sceneControl,
                                               ProgressBarDialog& progressDialog)
    : control(sceneControl), dialog(progressDialog), application(new BGAutomaticApplication),
      thread(std::make_unique<BuildingGuideGenerateThread>(*application)) {}

BuildingGuideGenerator::~BuildingGuideGenerator() = default;

bool BuildingGuideGenerator::Run() {
    // A tool puts back what it carries, and lets go of the physics.
    control.GetSceneManager().SetCurrentTool(nullptr);
    if (control.IsSceneEmpty())
        return false;

    application->Initialize(control.GetScene(), BIStorage());
    application->SetViewSize(control.GetSize());
    if (thread->Start()) {
        WaitWithDialog();
        // The dialog may have closed early or never opened, and the result may be read only when
        // the thread is done.
        thread->WaitUntilFinished();
    }
    const RefPointer<BIStorage> guide = application->StoreResult();
    if (application->IsCancelled())
        return false;
    if (!guide) {
        TellUser(ErrorMessage, LocalizedString("BUILDINGGUIDEFAILED"), "BUILDINGGUIDETITLE");
        return false;
    }
    control.SetModified(true);
    control.GetBuildingInstructions().SetStorage(guide);
    return true;
}

void BuildingGuideGenerator::WaitWithDialog() {
    QMZApplication& program = QMZApplication::Get();
    if (!program.IsRunning())
        return;
    dialog.SetProgress(0, 1);
    dialog.ShowProgress(LocalizedString("GENERATINGBUILDINGGUIDE"));
    program.RunModal(&dialog.GetManager().GetWindow(), this);
    dialog.Hide();
    // The program is ending.
    if (!hasEnded)
        application->Cancel();
}

void BuildingGuideGenerator::ModalUpdate() {
    if (dialog.IsCancelled())
        application->Cancel();
    // The dialog stays until the user has been heard, even when the work is done. The exchange
    // lets EndModal be called just once, however often this update comes.
    if (thread->IsRunning())
        dialog.SetProgress(application->GetProgress(), 1);
    else if (dialog.HasHeardUser() && !std::exchange(hasEnded, true))
        QMZApplication::Get().EndModal();
}
}
