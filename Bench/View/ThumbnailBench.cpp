/*
 * Times how long one palette cell takes to accept a brick and render it to a 64 x 64 image. Cell,
 * entry and target are made once, outside the timing, so only these two steps count.
 */
#include "Support/Figure.h"
#include "Support/UI/ControlDriver.h"
#include "Support/View/TestBricks.h"
#include "View/BricksControl.h"
#include "View/SceneImage.h"

using namespace PLOQ;

FIGURE("Filling and drawing a thumbnail whose geometry is there", AtMost(5, "ms")) {
    ControlDriver driver;
    const auto cell = driver.Make<BricksControl>({}, GetTestResources());
    const RefPointer<BrickPalette::Brick> entry = MakePaletteBrick(1009, 21);
    Bitmap image(64, 64);
    const RefPointer<Texture> target = CreateImageTarget(GetTestResources().GetRender(), 64, 64);
    return Bench::TimeMs([&] {
        if (!cell->SetBrick(*entry) || !cell->RenderModelToImage(image, target.Get()))
            throw std::runtime_error("no thumbnail");
    });
}
