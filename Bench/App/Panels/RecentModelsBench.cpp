/*
 * Measures what the strip of recent models costs, with every entry a wall of 10,000 bricks. The
 * fixture saves the walls and enters them in the program's list, so this is done before Start
 * takes its time. The second figure then plays the main loop until the thumbnails are complete,
 * and keeps the longest turn.
 */
#include "App/Panels/RecentModelsControl.h"
#include "Foundation/Clock.h"
#include "Foundation/ValueText.h"
#include "ModelFiles/ModelContainer.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"
#include "View/StorageSceneControl.h"

using namespace PLOQ;
using namespace Bench;

namespace {
struct LargeRecentModels : TestEditor {
    LargeRecentModels() {
        const RefPointer<StorageScene2> wall = MakeWall(10000);
        for (unsigned i = 0; i < RecentModelsControl::MostEntries; ++i) {
            const Path file("Wall" + ToText(i) + ".qbf", program.GetUserDataDirectory());
            if (String problem; !SaveModelFile(file, *wall, {}, problem))
                throw std::runtime_error("The wall can't be saved");
            program.AddRecentModel(file);
        }
    }
    // The milliseconds that it takes.
    double Start() {
        const std::uint64_t start = GetMicroseconds();
        if (!strip->Initialize())
            throw std::runtime_error("There is no atlas");
        strip->SetParent(&root);
        strip->SetMatrixSize({128, 140});
        strip->SetSize({270, 0});
        return (GetMicroseconds() - start) / 1000.0;
    }
    // Before the strip has any controls, the loop finds nothing to object to, and only IsReading
    // keeps this from being true too early.
    bool IsComplete() const {
        for (unsigned i = 0; i < strip->GetNumberOfControls(); ++i)
            if (!strip->GetEntry(i).GetThumbnail().IsPictureUpToDate())
                return false;
        return !strip->IsReading();
    }

    const RefPointer<RecentModelsControl> strip{new RecentModelsControl(manager, sceneManager)};
};
}

FIGURE("What six recent models of 10,000 bricks add to the start", Report("ms")) {
    return LargeRecentModels().Start();
}

FIGURE("The longest frame while they are drawn, their files having no pictures", Report("ms")) {
    LargeRecentModels large;
    // The window is drawn once before the strip is there, so the first draw of everything else is
    // not counted as its cost.
    large.manager.Draw();
    large.Start();
    std::uint64_t longest = 0;
    while (!large.IsComplete()) {
        const std::uint64_t start = GetMicroseconds();
        large.Update();
        if (large.manager.GetBackgroundRoot().IsDirty())
            large.manager.Draw();
        longest = std::max(longest, GetMicroseconds() - start);
    }
    return longest / 1000.0;
}
