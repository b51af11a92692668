/*
 * Times two tools at work on a wall of 10,000 bricks: moving the paint preview from brick to
 * brick, and the buyability tool both swapping bricks and looking through them. Each figure builds
 * a wall of its own, initialises its tool on that wall and makes it the current one before the
 * clock starts, so that only the tool's reaction is measured.
 */
#include "Editing/Tools/BuyabilityTool.h"
#include "Editing/Tools/SurfacePaintBucketTool.h"
#include "Foundation/Clock.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include "View/SceneView.h"
#include <stdexcept>

namespace PLOQ {
namespace {
// A wall of 10,000 bricks in a colour that can't be bought.
struct UnsoldWall : TestEditor {
    UnsoldWall() {
        constexpr unsigned wineRed = 153;
        Load(*MakeWall(10000));
        selection.SelectAll();
        // The material goes to whatever is selected, so this must stand between SelectAll and
        // ClearSelection.
        edits.SetSelectionMaterial(wineRed);
        selection.ClearSelection();
        camera.FitCameraToScene();
        renderer.GetView().Update();
    }
};
}

FIGURE("Paint's preview goes to another of 10,000 bricks", AtMost(8, "ms")) {
    UnsoldWall wall;
    const RefPointer<MaterialItemControl> swatch(new MaterialItemControl(wall.manager, wall.program.GetDatabase()));
    const RefPointer<SurfacePaintBucketTool> paint(new SurfacePaintBucketTool);
    if (!swatch->Create(nullptr) || !paint->Initialise(wall.sceneManager))
        throw std::runtime_error("There is no tool");
    swatch->SetMaterial(TestEditor::Blue);
    paint->SetSwatch(swatch.Get());
    wall.sceneManager.SetCurrentTool(paint.Get());
    unsigned next = 0;
    return Bench::TimeMs([&] {
        // 997 shares no factor with 10,000, so every brick has its turn before one comes again:
        // 997, 1994 and so on to 9970, then 967.
        wall.MoveMouse(wall.ToScreen(*wall.scene.GetBricks()[(next += 997) % 10000]));
        wall.renderer.GetView().Update();
    });
}

FIGURE("Make buyable swaps all of 10,000 bricks", Report("ms")) {
    UnsoldWall wall;
    const RefPointer<BuyabilityTool> tool(new BuyabilityTool);
    if (!tool->Initialise(*wall.control, wall.sceneManager))
        throw std::runtime_error("There is no tool");
    wall.sceneManager.SetCurrentTool(tool.Get());
    const std::uint64_t start = GetMicroseconds();
    // Timed in a single run, since a second click would meet a wall that the first has changed.
    tool->GetControls().autoSubstituteButton->MouseClicked({}, LeftButton);
    return (GetMicroseconds() - start) / 1000.0;
}

FIGURE("Make buyable looks anew at 10,000 bricks, none of them buyable", AtMost(50, "ms")) {
    UnsoldWall wall;
    const RefPointer<BuyabilityTool> tool(new BuyabilityTool);
    if (!tool->Initialise(*wall.control, wall.sceneManager))
        throw std::runtime_error("There is no tool");
    wall.sceneManager.SetCurrentTool(tool.Get());
    // Sends the notice of a change while the bricks stay as they are, so each run starts from the
    // same wall.
    return Bench::TimeMs([&] { wall.control->Tell(&BrickConnectSceneControlObserver::OnBricksChanged); });
}
}
