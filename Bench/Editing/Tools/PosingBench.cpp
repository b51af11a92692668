/*
 * Measures single steps of three tools: turning a hinge, pulling a chain and dragging the handle
 * of the move tool. Each figure brings its tool into the state in which a drag can begin, checks
 * with Require that it got there, and gives TimeSteps a lambda that moves the mouse for one step.
 * Swing makes these movements smooth and repeating.
 */
#include "Editing/Tools/ClickPullTool.h"
#include "Editing/Tools/HingeTool.h"
#include "Editing/Tools/MoveTool.h"
#include "Foundation/Clock.h"
#include "Support/Figure.h"
#include "Support/Tools/TestPosing.h"
#include "View/SceneView.h"
#include <stdexcept>

// What a step of turning, moving and pulling costs beside a wall of 10,000 bricks, with the meshes that follow it.
namespace PLOQ {
namespace {
struct PosingEditor : TestPosing {
    PosingEditor() {
        Load(*MakeWallWithLid(10000));
        renderer.GetView().Update();
    }
    // The 99th percentile.
    double TimeSteps(const std::function<void(int)>& step) {
        std::vector<double> times;
        for (int i = 0; i < 300; ++i) {
            const std::uint64_t start = GetMicroseconds();
            step(i);
            // Inside the timed span, so that bringing the view up to date after the step counts
            // too.
            renderer.GetView().Update();
            times.push_back((GetMicroseconds() - start) / 1000.0);
        }
        std::sort(times.begin(), times.end());
        // Leaves the three slowest of the 300 times above it. The index belongs to the loop's
        // count, so change both together.
        return times[296];
    }
    // Stops the figure with an error, since a tool that ignores the mouse would otherwise pass as
    // a very fast one.
    static void Require(bool holds) {
        if (!holds)
            throw std::runtime_error("The tool has not done what is to be measured");
    }
    // From 0 to 1 and back, every 100 steps.
    static float Swing(int step) { return (1 - Cos(step * TwoPi / 100)) / 2; }
};
}

FIGURE("A drag step of a hinge", AtMost(4, "ms")) {
    PosingEditor editor;
    const RefPointer<HingeTool> tool(new HingeTool);
    editor.Require(tool->Initialise(editor.manager, editor.sceneManager));
    editor.sceneManager.SetCurrentTool(tool.Get());
    // Relies on the lid being the last element of the loaded scene.
    const PrimitiveElement& lid = *editor.scene.GetPrimitiveElements().Back();
    editor.LookAt(lid.GetWorldSphere().center, {20, 16, 16});
    editor.Click(editor.FindPixel(lid));
    editor.Require(tool->GetJoint().IsHeld());
    const Vector3 center = tool->GetJoint().GetCenter();
    // A circle of radius 2 around the joint, in the plane of Y and Z, as a pixel on the screen.
    const auto onRing = [&](float angle) { return editor.ToScreen(center + Vector3(0, Sin(angle), Cos(angle)) * 2); };
    // The button goes down at the angle where step 0 begins, so the drag starts without a jump.
    // From there it swings between 0.3 and 1.3 radians.
    editor.MoveMouse(onRing(0.3f));
    editor.Press();
    const double time = editor.TimeSteps([&](int step) { editor.MoveMouse(onRing(0.3f + editor.Swing(step))); });
    editor.ReleaseButton();
    // Shows that the drag has left something to undo, and so has really turned the hinge.
    editor.Require(editor.history->CanUndo());
    return time;
}

FIGURE("A step of pulling a chain", AtMost(16, "ms")) {
    PosingEditor editor;
    const PrimitiveElement& end = *editor.Put(TestPosing::Chain, {0, 3, 3}).GetPart(0).GetElements().Back();
    const RefPointer<ClickPullTool> tool(new ClickPullTool);
    editor.Require(tool->Initialise(editor.sceneManager));
    editor.sceneManager.SetCurrentTool(tool.Get());
    editor.LookAt({4, 3, 3}, {5, 10, 30});
    const Vector2 start = editor.FindPixel(end);
    // The click alone starts the pull, and the moves that follow need no button held.
    editor.Click(start);
    editor.Require(tool->IsPulling());
    return editor.TimeSteps(
        [&](int step) { editor.MoveMouse(start - Vector2(200 * editor.Swing(step), 150 * editor.Swing(step))); });
}

FIGURE("A drag step of the move tool's handle", AtMost(2, "ms")) {
    PosingEditor editor;
    const RefPointer<MoveTool> tool(new MoveTool(editor.sceneManager));
    editor.Require(tool->Initialise());
    editor.sceneManager.SetCurrentTool(tool.Get());
    const PrimitiveElement& brick = *editor.scene.GetPrimitiveElements()[5000];
    editor.LookAt(brick.GetWorldSphere().center, {5, 10, 30});
    // A short drag of the brick itself starts the move, and only then is there a handle to take
    // hold of.
    editor.Drag(editor.FindPixel(brick), editor.FindPixel(brick) + Vector2(8, 4));
    editor.Require(tool->IsMoving());
    // A copy from before the drag. The pointer's path is reckoned from it, from 0.7 up to 3.7
    // along the handle's Y axis, so the path doesn't run along with the handle, and the last check
    // can compare against it.
    const Matrix3D handle = tool->GetHandle().transform;
    editor.MoveMouse(editor.ToScreen(handle.TransformPoint({0, 0.7f, 0})));
    editor.Press();
    const double time = editor.TimeSteps([&](int step) {
        editor.MoveMouse(editor.ToScreen(handle.TransformPoint({0, 0.7f + 3 * editor.Swing(step), 0})));
    });
    editor.ReleaseButton();
    editor.Require(tool->GetHandle().transform != handle);
    return time;
}
}
