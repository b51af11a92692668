/*
 * Measures the palette with a stock of 2,000 bricks: filling it, searching it, scrolling through
 * it and drawing it unchanged. LargePalette collects the stock from the catalogue, hides the 3D
 * view and opens all main groups, so that the palette has its full height to scroll through.
 */
#include "Foundation/Clock.h"
#include "Support/Figure.h"
#include "Support/Panels/TestPalette.h"
#include <GL/gl.h>

using namespace PLOQ;
using namespace Bench;

namespace {
double TimeOnceMs(const std::function<void()>& work) {
    const std::uint64_t start = GetMicroseconds();
    work();
    return (GetMicroseconds() - start) / 1000.0;
}

// Every design in as many colours as it takes to come to 2,000 bricks.
struct LargePalette : TestPalette {
    LargePalette() {
        BasicArray<unsigned> designs;
        program.GetDatabase().GetDesignIDs(designs);
        BrickPalette::Bag bag;
        bag.brand = QMZBrands::Crafton;
        const auto& colours = program.GetBrickPalette().GetCurrentMaterialGrid(program.GetDatabase());
        // One colour goes through the designs before the next colour begins. Once the bag holds
        // 2,000 kinds, the loops run on without adding more.
        for (const auto& row : colours.GetRows(MaterialGrid::Solid))
            for (const unsigned material : row)
                for (const unsigned design : designs)
                    if (design >= 1000 && material != 0 && bag.quantities.Size() < 2000)
                        bag.AddPaletteBrick(MakePaletteBrick(design, material), 1, program.GetDatabase());
        stock->AddBag(bag);
        if (stock->GetCurrentBricks().Size() != 2000)
            throw std::runtime_error("The catalogue has too few designs");
        control->SetVisible(false);
        palette->SetSize({192, 0});
        palette->SetBrickPalette(*stock);
        palette->ExpandAllMainGroups();
    }
    double DrawFrame() {
        return TimeOnceMs([&] {
            manager.Draw();
            // OpenGL may only queue what it is told to draw. Waiting for it here puts the drawing
            // itself into the measured time.
            glFinish();
        });
    }

    const RefPointer<BrickPalette> stock{new BrickPalette(QMZBrands::Crafton)};
};
}

IDLE_DRIVER_FIGURE("Filling a palette of 2,000 bricks anew", AtMost(150, "ms")) {
    LargePalette large;
    return TimeMs([&] { large.palette->SetBrickPalette(*large.stock); }, 3);
}

IDLE_DRIVER_FIGURE("The slowest keystroke in the search of 2,000 bricks, with a wrong letter", AtMost(8, "ms")) {
    LargePalette large;
    const String typed = "slobe 45";
    // One slot for each key press: 8 letters typed and 8 taken back make 16. Each starts at a time
    // that the first run will beat.
    std::vector<double> bestMs(2 * typed.Length(), 1e9);
    // The best of five runs for each key removes chance delays, while the maximum at the end still
    // finds the key that is slow every time.
    for (int run = 0; run < 5; ++run) {
        large.palette->CollapseAllMainGroups();
        // Letter by letter, and back again.
        for (unsigned key = 0; key < bestMs.size(); ++key) {
            // Key 0 gives 1 letter and key 7 all 8. Key 8 gives 16 - 8 - 1 = 7 letters, and key 15
            // gives none, which is the empty search.
            const String text = typed.Substring(0, key < typed.Length() ? key + 1 : 2 * typed.Length() - key - 1);
            bestMs[key] = std::min(bestMs[key], TimeOnceMs([&] { large.palette->SetBrickFilterDescription(text); }));
        }
    }
    return *std::max_element(bestMs.begin(), bestMs.end());
}

IDLE_DRIVER_FIGURE("A frame of scrolling through 2,000 bricks with its loading, 95th percentile", AtMost(8, "ms")) {
    LargePalette large;
    std::vector<double> timesMs;
    for (float top = 0; top < large.palette->GetSize().y; top += 64)
        timesMs.push_back(TimeOnceMs([&] {
            large.palette->SetPosition({0, -top});
            large.Update();
            large.DrawFrame();
        }));
    std::sort(timesMs.begin(), timesMs.end());
    // Of 200 sorted times this takes index 190. The index stays below the size as long as there is
    // at least one frame.
    return timesMs[timesMs.size() * 95 / 100];
}

IDLE_DRIVER_FIGURE("A frame in which the palette stays as it is", Report("ms")) {
    LargePalette large;
    // The rounds of updating and drawing come first, so that loading is not mixed into the frames
    // that are timed.
    for (int frame = 0; frame < 50; ++frame) {
        large.Update();
        large.DrawFrame();
    }
    return TimeMs([&] { large.DrawFrame(); });
}
