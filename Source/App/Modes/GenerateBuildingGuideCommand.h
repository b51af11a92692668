#pragma once
#include "Editing/EditorCommand.h"
#include "Instructions/BI.h"

namespace PLOQ {
class ProgressBarDialog;

// Makes the building guide. Grey without bricks, and while there is a guide.
class GenerateBuildingGuideCommand : public EditorCommand, private BuildingGuideObserver {
public:
    GenerateBuildingGuideCommand(BrickConnectSceneControl& control, ProgressBarDialog& dialog);
    void OnFinalRelease() override;

private:
    void OnBuildingGuideChanged(bool) override { UpdateEnable(); }
};
}
