#pragma once
#include "Foundation/RefPointer.h"
#include "Foundation/Updater.h"
#include <memory>

namespace PLOQ {
class BGAutomaticApplication;
class BrickConnectSceneControl;
class ProgressBarDialog;

// Makes a new guide for the model of a scene control, on a thread of its own, while a dialog shows how far it is.
//
//     BuildingGuideGenerator(control, dialog).Run();
class BuildingGuideGenerator : private ModalUpdateReciever {
public:
    BuildingGuideGenerator(BrickConnectSceneControl& sceneControl, ProgressBarDialog& progressDialog);
    ~BuildingGuideGenerator() override;

    // Returns when the model has its guide, and counts as modified. False, with everything as it was, when the user has
    // cancelled or has been told of a failure.
    bool Run();

private:
    class BuildingGuideGenerateThread;
    void WaitWithDialog();
    void ModalUpdate() override;

    BrickConnectSceneControl& control;
    ProgressBarDialog& dialog;
    const RefPointer<BGAutomaticApplication> application;
    const std::unique_ptr<BuildingGuideGenerateThread> thread;
    bool hasEnded = false;
};
}
