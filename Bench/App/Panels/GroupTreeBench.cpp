#include "App/Panels/GroupTreeViewControl.h"
#include "App/Panels/InfoBoxControl.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"

using namespace PLOQ;
using namespace Bench;

namespace {
// 10,000 bricks in 30 groups with 9 groups in each.
struct GroupedWall : TestEditor {
    GroupedWall() {
        if (!Load(*MakeWall(10000)))
            throw std::runtime_error("The wall can't be loaded");
        RefPointer<BrickGroup> top;
        for (unsigned i = 0; i < 300; ++i) {
            SceneEdits::Parts parts;
            for (unsigned brick = 33 * i; brick < 33 * (i + 1); ++brick)
                parts.Append(scene.GetBricks()[brick]->GetParts());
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
}

FIGURE("A group comes or goes at the top of 300, in 10,000 bricks", AtMost(5, "ms")) {
    GroupedWall wall;
    const RefPointer<GroupTreeViewControl> tree = wall.MakeTree();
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
