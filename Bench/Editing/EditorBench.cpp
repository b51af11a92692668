#include "Editing/BrickCounts.h"
#include "Foundation/Clock.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include "View/QMZBrick.h"
#include "View/SceneView.h"
#include <numeric>
#include <random>

// What the editor costs in a wall of one rigid body, with the palette's counts on.
namespace PLOQ {
namespace {
// Mesa then takes every call and draws nothing: the times are ours, not those of drawing without a graphics card.
const int driverIsIdle = setenv("GALLIUM_NOOP", "1", 0);

double MeasureMs(const std::function<void()>& work) {
    const std::uint64_t start = GetMicroseconds();
    work();
    return (GetMicroseconds() - start) / 1000.0;
}

double GetPercentile(std::vector<double> times, int percent) {
    std::sort(times.begin(), times.end());
    return times[(times.size() - 1) * percent / 100];
}

struct WallEditor : TestEditor {
    explicit WallEditor(unsigned brickCount) {
        Load(*MakeWall(brickCount));
        control->GetCounts().SetBrickCountingEnabled(true);
        entry = QMZBrick::From(PickBrick()).GetPaletteBrick();
        GetReady();
        DrawFrame();
    }
    Brick& PickBrick() { return *scene.GetBricks()[random() % scene.GetBricks().Size()]; }
    // All that a frame and the palette would make up for.
    void GetReady() {
        renderer.GetView().Update();
        Bench::Keep(renderer.GetGridHeight());
        Bench::Keep(control->GetCounts().GetBrickCount(*entry));
    }
    void DrawFrame() {
        control->RequestRedraw();
        manager.Draw();
    }

    // The mean of the slowest kind. An edit meets a batch that is full or one that is nearly empty, so a median would
    // jump between two times.
    double TimeSingleEdits() {
        std::vector<double> times[4];
        const auto measure = [&](int kind, const std::function<void()>& edit) {
            times[kind].push_back(MeasureMs([&] { edit(), GetReady(); }));
        };
        for (int i = 0; i < 300; ++i) {
            const RefPointer<Brick> brick(&PickBrick());
            measure(0, [&] { edits.SetPartsMaterial(i % 2 ? Blue : Yellow, brick->GetParts()); });
            measure(1, [&] { edits.RemoveBrick(*brick); });
            measure(2, [&] { history->Undo(); });

            const RefPointer<Scene> carried = NewScene();
            edits.LiftParts(brick->GetParts(), *carried);
            const Placement hole = scene.FindFormerPlacement(*carried);
            GetReady();
            measure(3, [&] { edits.InsertScene(*carried, hole); });
        }
        double slowest = 0;
        for (const std::vector<double>& kind : times)
            slowest = std::max(slowest, std::accumulate(kind.begin(), kind.end(), 0.0) / kind.size());
        return slowest;
    }

    std::mt19937 random{1};
    RefPointer<const BrickPalette::Brick> entry;
};
}

FIGURE("Placing, deleting, painting or undoing one of 10,000 bricks", AtMost(5, "ms")) {
    return WallEditor(10000).TimeSingleEdits();
}

FIGURE("The same of 30,000, against 10,000", AtMost(1.5)) {
    // In turns, and the best of each: whichever comes first pays for the process's fresh pages.
    double large = INFINITY, small = INFINITY;
    for (int round = 0; round < 2; ++round) {
        large = std::min(large, WallEditor(30000).TimeSingleEdits());
        small = std::min(small, WallEditor(10000).TimeSingleEdits());
    }
    return large / small;
}

FIGURE("Finding the brick under the mouse, 99th percentile", AtMost(0.5, "ms")) {
    WallEditor editor(10000);
    std::vector<double> times;
    for (int i = 0; i < 2000; ++i) {
        const Vector2 point = editor.ToScreen(editor.PickBrick());
        times.push_back(MeasureMs([&] { Bench::Keep(editor.control->GetPicker().PickPart(point)); }));
    }
    return GetPercentile(times, 99);
}

FIGURE("Selecting 10,000 bricks and deleting them", AtMost(300, "ms")) {
    WallEditor editor(10000);
    return MeasureMs([&] {
        editor.selection.SelectAll();
        editor.edits.DeleteSelection();
        editor.DrawFrame();
    });
}

FIGURE("Taking that back, until the first frame", AtMost(300, "ms")) {
    WallEditor editor(10000);
    editor.selection.SelectAll();
    editor.edits.DeleteSelection();
    editor.GetReady();
    return MeasureMs([&] {
        editor.history->Undo();
        editor.DrawFrame();
    });
}

FIGURE("A frame of 10,000 bricks", AtMost(3, "ms")) {
    WallEditor editor(10000);
    return Bench::TimeMs([&] { editor.DrawFrame(); });
}

FIGURE("A frame after one of them has changed", AtMost(8, "ms")) {
    WallEditor editor(10000);
    std::vector<double> times;
    for (int i = 0; i < 31; ++i) {
        editor.edits.RemoveBrick(editor.PickBrick());
        times.push_back(MeasureMs([&] { editor.DrawFrame(); }));
    }
    return GetPercentile(times, 50);
}

FIGURE("The longest that loading 10,000 bricks blocks the window", AtMost(50, "ms")) {
    WallEditor editor(10); // shaders are compiled once for the program
    const RefPointer<StorageScene2> wall = MakeWall(10000);
    SceneDocument& document = editor.control->GetDocument();
    double longest = MeasureMs([&] { document.StartLoad(*wall); });
    document.GetLoaderThread()->WaitUntilFinished();
    longest = std::max(longest, MeasureMs([&] { document.LoadFinished(); }));
    while (editor.control->IsDirty())
        longest = std::max(longest, MeasureMs([&] { editor.manager.Draw(); }));
    return longest;
}
}
