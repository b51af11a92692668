/*
 * Measures editing, picking, drawing, loading and undoing in large models. LoadedEditor loads a
 * model, turns on the counting of bricks and brings everything up to date, so that a figure starts
 * with no work left over. Work that the editor puts off until it is needed is called for by
 * GetReady, which decides whether it falls inside or outside a measured time. The figures differ
 * mainly in what they leave outside: setup, deletion or drawing.
 */
#include "Editing/BrickCounts.h"
#include "Foundation/Clock.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include "View/QMZBrick.h"
#include "View/SceneView.h"
#include <numeric>
#include <random>
// Last, for its macros.
#include <GL/glx.h>

// What the editor costs in a wall of one rigid body and one colour, and in forty houses, with the palette's counts on.
namespace PLOQ {
namespace {
double MeasureMs(const std::function<void()>& work) {
    const std::uint64_t start = GetMicroseconds();
    work();
    return (GetMicroseconds() - start) / 1000.0;
}

// Takes a copy, so the caller's list keeps its order. Of 31 times, 50 % gives index 30 * 50 / 100
// = 15, the middle one. The list must not be empty.
double GetPercentile(std::vector<double> times, int percent) {
    std::sort(times.begin(), times.end());
    return times[(times.size() - 1) * percent / 100];
}

struct LoadedEditor : TestEditor {
    LoadedEditor(RefPointer<StorageScene2> (*make)(unsigned), unsigned count) {
        const RefPointer<StorageScene2> model = make(count);
        // Comparing the sizes also catches a load that succeeds but leaves out bricks, which would
        // make the figures look better than they are.
        if (!Load(*model) || scene.GetBricks().Size() != model->bricks.Size())
            throw std::runtime_error("The model can't be loaded");
        control->GetCounts().SetBrickCountingEnabled(true);
        // Must be set before GetReady, which asks for the count of this entry.
        entry = QMZBrick::From(PickBrick()).GetPaletteBrick();
        GetReady();
        DrawFrame();
    }
    // Needs at least one brick in the scene, as it divides by their number. The generator starts
    // from a fixed seed, so each run picks the same bricks.
    Brick& PickBrick() { return *scene.GetBricks()[random() % scene.GetBricks().Size()]; }
    // All that a frame and the palette would make up for.
    void GetReady() {
        renderer.GetView().Update();
        Bench::Keep(renderer.GetGridHeight());
        Bench::Keep(control->GetCounts().GetBrickCount(*entry));
    }
    void DrawFrame() {
        // Without the request, a view in which nothing has changed might not be drawn again, and
        // there would be nothing to time.
        control->RequestRedraw();
        manager.Draw();
    }

    // The mean of the slowest kind. An edit meets a batch that is full or one that is nearly empty, so a median would
    // jump between two times.
    double TimeSingleEdits() {
        // The kinds are painting, deleting, undoing the deletion, and inserting what was lifted
        // out.
        std::vector<double> times[4];
        const auto measure = [&](int kind, const std::function<void()>& edit) {
            // The time includes GetReady, so an edit can't look cheap by leaving its work for
            // later.
            times[kind].push_back(MeasureMs([&] { edit(), GetReady(); }));
        };
        for (int i = 0; i < 300; ++i) {
            // The reference keeps the brick alive while it is deleted. The undo then brings it
            // back, so it can be lifted out below.
            const RefPointer<Brick> brick(&PickBrick());
            measure(0, [&] { edits.SetPartsMaterial(i % 2 ? Blue : Yellow, brick->GetParts()); });
            measure(1, [&] { edits.RemoveBrick(*brick); });
            measure(2, [&] { history->Undo(); });

            const RefPointer<Scene> carried = NewScene();
            edits.LiftParts(brick->GetParts(), *carried);
            // The place can only be looked up once the parts are lifted out. Inserting them there
            // leaves the scene with as many bricks as before, so all 300 rounds meet a model of
            // the same size.
            const Placement hole = scene.FindFormerPlacement(*carried);
            // Settles what the lifting has left to do, which would otherwise be charged to the
            // insertion.
            GetReady();
            measure(3, [&] { edits.InsertScene(*carried, hole); });
        }
        double slowest = 0;
        for (const std::vector<double>& kind : times)
            slowest = std::max(slowest, std::accumulate(kind.begin(), kind.end(), 0.0) / kind.size());
        return slowest;
    }

    // The longest of them.
    double DrawUntilWhole() {
        double longest = 0;
        while (control->IsDirty())
            longest = std::max(longest, MeasureMs([&] { manager.Draw(); }));
        return longest;
    }
    // The load has three parts that hold up the window: starting it, finishing it, and each draw
    // until the view is clean. The waiting for the loader thread is not timed, because in the
    // program that thread works beside the window. Parts of 5, 20 and 30 ms give 30 and not 55, as
    // the window can react between them.
    double TimeLongestBlockOfLoad(StorageScene2& model) {
        SceneDocument& document = control->GetDocument();
        const double starting = MeasureMs([&] { document.StartLoad(model); });
        // LoadFinished must not be called before the thread is done.
        document.GetLoaderThread()->WaitUntilFinished();
        const double finishing = MeasureMs([&] { document.LoadFinished(); });
        return std::max({starting, finishing, DrawUntilWhole()});
    }
    void DeleteAll() {
        selection.SelectAll();
        edits.DeleteSelection();
        GetReady();
    }

    std::mt19937 random{1};
    RefPointer<const BrickPalette::Brick> entry;
};
}

FIGURE("Placing, deleting, painting or undoing one of 10,000 bricks", AtMost(5, "ms")) {
    return LoadedEditor(MakeWall, 10000).TimeSingleEdits();
}

FIGURE("The same of 30,000, against 10,000", AtMost(1.5)) {
    // In turns, and the best of each: whichever comes first pays for the process's fresh pages.
    double large = INFINITY, small = INFINITY;
    for (int round = 0; round < 3; ++round) {
        large = std::min(large, LoadedEditor(MakeWall, 30000).TimeSingleEdits());
        small = std::min(small, LoadedEditor(MakeWall, 10000).TimeSingleEdits());
    }
    return large / small;
}

FIGURE("Finding the brick under the mouse, 99th percentile", AtMost(0.5, "ms")) {
    LoadedEditor editor(MakeWall, 10000);
    std::vector<double> times;
    for (int i = 0; i < 2000; ++i) {
        const Vector2 point = editor.ToScreen(editor.PickBrick());
        // The point is worked out before the clock starts, so only the picking is timed.
        times.push_back(MeasureMs([&] { Bench::Keep(editor.control->GetPicker().PickPart(point)); }));
    }
    return GetPercentile(times, 99);
}

IDLE_DRIVER_FIGURE("Selecting 10,000 bricks and deleting them", AtMost(300, "ms")) {
    LoadedEditor editor(MakeWall, 10000);
    return MeasureMs([&] {
        editor.selection.SelectAll();
        editor.edits.DeleteSelection();
        editor.DrawFrame();
    });
}

IDLE_DRIVER_FIGURE("Taking that back, until the first frame", AtMost(300, "ms")) {
    LoadedEditor editor(MakeWall, 10000);
    // Deleting and its follow-up work are over before the clock starts, so only the undo and the
    // frame after it are timed.
    editor.DeleteAll();
    return MeasureMs([&] {
        editor.history->Undo();
        editor.DrawFrame();
    });
}

IDLE_DRIVER_FIGURE("A frame of 10,000 bricks", AtMost(3, "ms")) {
    LoadedEditor editor(MakeWall, 10000);
    return Bench::TimeMs([&] { editor.DrawFrame(); });
}

IDLE_DRIVER_FIGURE("A frame after one of them has changed", AtMost(8, "ms")) {
    LoadedEditor editor(MakeWall, 10000);
    std::vector<double> times;
    // The removal is outside the time, and only the next frame is timed. The median of 31 ignores
    // a few odd ones.
    for (int i = 0; i < 31; ++i) {
        editor.edits.RemoveBrick(editor.PickBrick());
        times.push_back(MeasureMs([&] { editor.DrawFrame(); }));
    }
    return GetPercentile(times, 50);
}

IDLE_DRIVER_FIGURE("The longest that loading 10,000 bricks blocks the window", AtMost(50, "ms")) {
    LoadedEditor editor(MakeWall, 10); // shaders are compiled once for the program
    return editor.TimeLongestBlockOfLoad(*MakeWall(10000));
}

FIGURE("Forty houses: triangles", Report("M")) {
    TestEditor editor;
    editor.Load(*MakeHouses(40));
    return editor.renderer.CountBrickTriangles() / 1e6;
}

IDLE_DRIVER_FIGURE("Forty houses: a frame", Report("ms")) {
    LoadedEditor editor(MakeHouses, 40);
    return Bench::TimeMs([&] { editor.DrawFrame(); });
}

IDLE_DRIVER_FIGURE("Forty houses: a frame, our code alone", AtMost(3, "ms")) {
    LoadedEditor editor(MakeHouses, 40);
    // Behind the window's back, so that it stays so: without a context, every call of OpenGL returns at once.
    glXMakeCurrent(glXGetCurrentDisplay(), None, nullptr);
    const double time = Bench::TimeMs([&] { editor.DrawFrame(); });
    // Checks that no context has come back in the meantime, and that the frames were really drawn
    // to their end and not given up halfway.
    if (glXGetCurrentContext() || editor.control->IsDirty())
        throw std::runtime_error("The frames were not drawn without a context");
    return time;
}

IDLE_DRIVER_FIGURE("Forty houses: deleting one brick, mean", AtMost(5, "ms")) {
    LoadedEditor editor(MakeHouses, 40);
    constexpr int count = 300;
    // Each deletion is followed by GetReady inside the time, so the work can't pile up and be done
    // once for all 300.
    return MeasureMs([&] {
               for (int i = 0; i < count; ++i) {
                   editor.edits.RemoveBrick(editor.PickBrick());
                   editor.GetReady();
               }
           }) /
           count;
}

IDLE_DRIVER_FIGURE("Forty houses: the longest that loading blocks the window", AtMost(50, "ms")) {
    LoadedEditor editor(MakeHouses, 1); // as at the start of the program
    return editor.TimeLongestBlockOfLoad(*MakeHouses(40));
}

IDLE_DRIVER_FIGURE("Forty houses: taking back that all were deleted, until they are whole", AtMost(1000, "ms")) {
    LoadedEditor editor(MakeHouses, 1);
    // Not drawn before: the idle driver would lose their memory, and fresh pages would take most of the time.
    editor.Load(*MakeHouses(40));
    editor.GetReady();
    editor.DeleteAll();
    editor.DrawFrame();
    // The time runs over all the draws that are needed until the view is clean, not just up to the
    // first frame.
    return MeasureMs([&] {
        editor.history->Undo();
        editor.DrawUntilWhole();
    });
}
}
