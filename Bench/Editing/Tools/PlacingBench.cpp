/*
 * Measures the mouse moves and pick-ups of the placing tool in a generated castle. Each figure
 * makes a CastleEditor, whose constructor loads the castle and updates the view once, then takes
 * up one brick or the hundred that FindHundred gathers. TimeMoves then sweeps the pointer over the
 * window, while the pick-up figure times PickUp itself.
 */
#include "Foundation/Clock.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/Tools/TestTools.h"
#include "View/SceneView.h"

// What carrying bricks costs in a castle of 10,000. Nothing is drawn.
namespace PLOQ {
namespace {
struct CastleEditor : TestTools {
    CastleEditor() {
        Load(*MakeCastle(10000));
        renderer.GetView().Update();
    }

    // The hundred bricks around the highest one.
    ClickStickTool::Grab FindHundred() const {
        SceneEdits::Bricks bricks = scene.GetBricks();
        const auto center = [](const RefPointer<Brick>& brick) {
            return brick->GetBoundingBox(Element::Bounds::Kept).Center();
        };
        const Vector3 peak =
            center(*std::ranges::max_element(bricks, {}, [&](auto& brick) { return center(brick).y; }));
        // The highest brick has distance 0 and so comes first, which makes the grabbed element and
        // the grabbed point belong together. The sort is stable, so bricks equally far away keep
        // their order and the same hundred are chosen each time.
        std::ranges::stable_sort(bricks, {},
                                 [&](auto& brick) { return Vector3::DistanceSquared(center(brick), peak); });
        ClickStickTool::Grab grab{
            .parts = {}, .element = bricks.Front()->GetPart(0).GetElements().Front(), .point = peak};
        for (int i = 0; i < 100; ++i)
            grab.parts.Append(bricks[i]->GetParts());
        return grab;
    }

    // Row by row over the whole window; the 99th percentile.
    double TimeMoves() {
        std::vector<double> times;
        // 19 rows, from 20 to 740, with 171 places each make 3,249 samples. The result is the one
        // at index 3216, with 32 after it.
        for (float y = 20; y < 768; y += 40)
            for (float x = 0; x < 1024; x += 6) {
                const std::uint64_t start = GetMicroseconds();
                MoveMouse({x, y});
                // Part of the timed span, so the tool's update counts towards the move.
                placing->Update();
                times.push_back((GetMicroseconds() - start) / 1000.0);
            }
        std::ranges::sort(times);
        return times[times.size() * 99 / 100];
    }
};
}

FIGURE("A mouse move while carrying one brick, 99th percentile", AtMost(2, "ms")) {
    CastleEditor editor;
    editor.Take(TestEditor::Brick2x4);
    return editor.TimeMoves();
}

FIGURE("The same with a hundred", AtMost(10, "ms")) {
    CastleEditor editor;
    editor.placing->PickUp(editor.FindHundred());
    return editor.TimeMoves();
}

FIGURE("Picking up a hundred bricks", AtMost(30, "ms")) {
    CastleEditor editor;
    const ClickStickTool::Grab grab = editor.FindHundred();
    editor.MoveMouse(editor.ToScreen(grab.point));
    std::vector<double> times;
    for (int i = 0; i < 9; ++i) {
        const std::uint64_t start = GetMicroseconds();
        editor.placing->PickUp(grab);
        times.push_back((GetMicroseconds() - start) / 1000.0);
        // Drops the bricks again after the clock has been read, so that the next round picks up
        // afresh.
        editor.PressKey(Key::Escape);
    }
    std::ranges::sort(times);
    // The median: of nine sorted times, the one at index 4.
    return times[times.size() / 2];
}
}
