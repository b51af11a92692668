/*
 * Runs the building guide generator from an editor command, whose enabled state follows the news
 * that the instructions send about their guide.
 */
#include "App/Modes/GenerateBuildingGuideCommand.h"
#include "App/Modes/BuildingGuideGenerator.h"
#include "Editing/BrickConnectSceneControl.h"

namespace PLOQ {
static bool LacksGuide(const BrickConnectSceneControl& control) {
    return EditorCommand::HasBricks(control) && !control.GetBuildingInstructions().HasBuildingGuide();
}

GenerateBuildingGuideCommand::GenerateBuildingGuideCommand(BrickConnectSceneControl& control, ProgressBarDialog& dialog)
    : EditorCommand(control, LacksGuide, [&control, &dialog] { BuildingGuideGenerator(control, dialog).Run(); }) {
    BuildingGuideObserver::SetSubject(&control.GetBuildingInstructions());
}

// Both base classes have this method, so it must pass the call on to each of them.
void GenerateBuildingGuideCommand::OnFinalRelease() {
    BuildingGuideObserver::OnFinalRelease();
    EditorCommand::OnFinalRelease();
}
}
