/*
 * Measures the panel that shows groups as a tree, in a wall with 300 groups and in forty houses
 * that form one group. Two fixtures build these scenes on top of TestEditor, and the figures time
 * edits, undo, selection and the drawing of a group's picture. For the houses, time is taken per
 * turn of a main loop that the fixture plays itself: the input, the updates, and a draw if the
 * background is dirty.
 */
#include "App/Panels/GroupTreeViewControl.h"
#include "App/Panels/InfoBoxControl.h"
#include "Foundation/Clock.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"
#include "View/BrickGroupControl.h"
#include "View/SceneView.h"
#include <random>

using namespace PLOQ;
using namespace Bench;

namespace {
// 10,000 bricks in 30 groups with 9 groups in each.
struct GroupedWall : TestEditor {
    GroupedWall() {
        if (!Load(*MakeWall(10000)))
            throw std::runtime_error("The wall can't be loaded");
        RefPointer<BrickGroup> top;
        // Group i takes the bricks 33 * i to 33 * i + 32. The last one, 299, ends at brick 9,899,
        // so the last 100 bricks stay without a group.
        for (unsigned i = 0; i < 300; ++i) {
            SceneEdits::Parts parts;
            for (unsigned brick = 33 * i; brick < 33 * (i + 1); ++brick)
                parts.Append(scene.GetBricks()[brick]->GetParts());
            // Groups 0, 10, 20 and so on go to the top, and the nine after each go into it. As i
            // starts at 0, `top` is set before it is first used.
            if (i % 10 == 0)
                top = groups.AddGroup(nullptr, parts);
            else
                groups.AddGroup(top.Get(), parts);
        }
    }
    RefPointer<GroupTreeViewControl> MakeTree() {
        const RefPointer<GroupTreeViewControl> tree(new GroupTreeViewControl(manager, *control));
        tree->SetParent(&root);
        return tree;
    }
};

// Forty houses in one group, whose picture is there.
struct GroupedHouses : TestEditor {
    GroupedHouses() {
        if (!Load(*MakeHouses(40)))
            throw std::runtime_error("The houses can't be loaded");
        SceneEdits::Parts parts;
        scene.GetParts(parts);
        groups.AddGroup(nullptr, parts);
        tree->SetParent(&root);
        // Its frames have figures of their own.
        control->SetVisible(false);
        renderer.GetView().Update();
    }
    // Returns the milliseconds of the longest turn of the main loop.
    double AwaitPicture() {
        double longest = 0;
        // At least one turn is run and timed, even if the picture is up to date already.
        do {
            longest = std::max(longest, TimeTurn([] {}));
        } while (!tree->GetBranches().Front()->GetThumbnail().IsPictureUpToDate());
        return longest;
    }
    double TimeTurn(const std::function<void()>& input) {
        const std::uint64_t start = GetMicroseconds();
        input();
        Update();
        renderer.GetView().Update();
        if (manager.GetBackgroundRoot().IsDirty())
            manager.Draw();
        return (GetMicroseconds() - start) / 1000.0;
    }

    const RefPointer<GroupTreeViewControl> tree{new GroupTreeViewControl(manager, *control)};
};
}

FIGURE("A group comes or goes at the top of 300, in 10,000 bricks", AtMost(5, "ms")) {
    GroupedWall wall;
    const RefPointer<GroupTreeViewControl> tree = wall.MakeTree();
    // The brick at the back is in none of the 300 groups. Undoing takes the new group away again,
    // so each round starts from the same tree, and it counts as two changes.
    const auto comeAndGo = [&] {
        wall.groups.AddGroup(wall.scene.GetGroups().Front().Get(), wall.scene.GetBricks().Back()->GetParts());
        wall.history->Undo();
    };
    return TimeMs(comeAndGo) / 2;
}

FIGURE("Making the rows of 300 groups, and letting them go", Report("ms")) {
    GroupedWall wall;
    return TimeMs([&] { wall.MakeTree(); }, 3);
}

FIGURE("Selecting 10,000 bricks and none, with the tree and the bottom line", Report("ms")) {
    GroupedWall wall;
    const RefPointer<GroupTreeViewControl> tree = wall.MakeTree();
    const RefPointer<InfoBoxControl> infoBox = wall.Make<InfoBoxControl>();
    infoBox->Attach(*wall.control);
    return TimeMs([&] {
        wall.selection.SelectAll();
        wall.selection.ClearSelection();
    });
}

IDLE_DRIVER_FIGURE("Forty houses: deleting one brick while Groups shows a group of all of them", AtMost(13, "ms")) {
    GroupedHouses houses;
    houses.AwaitPicture();
    // The fixed seed picks the same sequence of bricks in each run. The deletions aren't undone,
    // so the scene shrinks by 100 bricks on the way.
    std::mt19937 random(1);
    constexpr int count = 100;
    double sum = 0;
    for (int i = 0; i < count; ++i)
        sum += houses.TimeTurn(
            [&] { houses.edits.RemoveBrick(*houses.scene.GetBricks()[random() % houses.scene.GetBricks().Size()]); });
    return sum / count;
}

FIGURE("Forty houses: the longest that drawing the group's picture blocks the window", Report("ms")) {
    GroupedHouses houses;
    // The first time, shaders are compiled and designs are read.
    houses.AwaitPicture();
    houses.tree->GetBranches().Front()->GetThumbnail().ResetGeometry();
    return houses.AwaitPicture();
}
