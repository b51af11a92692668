/*
 * Times what the guide's view costs when the playback moves back and forth near the end of a
 * castle's guide. The setup loads the castle, generates the guide and goes back to the last brick
 * outside a substep. The timed part then sends what the playback shows to the stage and updates
 * the view.
 */
#include "App/Modes/GuideStage.h"
#include "Instructions/BGAutomaticApplication.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include "View/SceneView.h"
#include <stdexcept>

namespace PLOQ {
FIGURE("Showing the last brick of a castle of 1,000, or the one before, until the meshes are ready", AtMost(10, "ms")) {
    TestEditor editor;
    const RefPointer<BGAutomaticApplication> application(new BGAutomaticApplication);
    if (!editor.Load(*MakeCastle(1000)))
        throw std::runtime_error("the castle can't be loaded");
    application->Initialize(editor.scene, BIStorage());
    if (application->Generate() < 0)
        throw std::runtime_error("there is no guide");
    BGPlayback& playback = *application->GetPlayback();
    // The gates come last, as substeps: back to the walls.
    playback.SeekToStep(playback.GetTotalSteps());
    while (playback.Peek(0)->GetSubstep())
        playback.PreviousBrick(BGPlayback::CrossParts::No);
    if (playback.GetShownPrimitives().Size() < 900)
        throw std::runtime_error("too little of the castle is shown");
    GuideStage stage(*editor.control);
    const auto show = [&](const BasicArray<BIBrick*>& arriving) {
        playback.FindDirections(arriving);
        stage.Show(playback.GetShownPrimitives(), arriving);
        editor.renderer.GetView().Update();
    };
    return Bench::TimeMs([&] {
               // Two steps back are matched by two forward, so the rounds can be repeated. Each
               // round shows two states, hence the division by 2.
               playback.PreviousBrick();
               playback.PreviousBrick();
               show({});
               playback.NextBrick();
               show(playback.NextBrick().bricks);
           }) /
           2;
}
}
