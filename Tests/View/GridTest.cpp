/*
 * Checks the ground grid, first by its numbers for chosen camera distances and scene boxes, then
 * by comparing drawn views with stored pictures.
 */
#include "View/Grid.h"
#include "ViewTest.h"

namespace PLOQ {
// The area is widened to whole line distances and is at least 12.8 to each side. In "sunken" -13
// becomes -14.4, nine lines of 1.6, and 17 becomes 17.6. The height follows the model below 0 but
// stays at 0 under a floating one. An enormous box is cut off at 480000.
TEST(Grid, CoversTheModelAndCoarsensFromAfar) {
    const struct {
        const char* name;
        float cameraDistance;
        BoundingBox scene;
        Rect area;
        float height, lineDistance;
    } cases[] = {
        {"empty", 10, {}, {-12.8f, -12.8f, 12.8f, 12.8f}, 0, 1.6f},
        {"sunken", 244, {-13, -3.2f, 0, 16, 1, 17}, {-14.4f, -12.8f, 16, 17.6f}, -3.2f, 1.6f},
        {"floating", 270, {-13, 5, 0, 16, 6, 17}, {-16, -12.8f, 16, 19.2f}, 0, 3.2f},
        {"far", 1000, {-13, 0, 0, 0, 1, 0}, {-19.2f, -12.8f, 12.8f, 12.8f}, 0, 6.4f},
        {"huge", 10, {0, 0, 0, 1e30f, 1, 0}, {-12.8f, -12.8f, 480000, 12.8f}, 0, 1.6f},
    };
    for (const auto& c : cases) {
        DynamicGrid grid;
        grid.Update({0, c.cameraDistance, 0}, {}, &c.scene);
        EXPECT_EQ(grid.GetArea(), c.area) << c.name;
        EXPECT_EQ(grid.GetHeight(), c.height) << c.name;
        EXPECT_FLOAT_EQ(grid.GetLineDistance(), c.lineDistance) << c.name;
    }
}

using GridTest = ViewTest;

TEST_F(GridTest, LiesUnderTheModelAndLetsItShowFromBelow) {
    AddBrick(*scene, {1009, 21, {0, -3, 0}});
    AddBrick(*scene, {1007, 43, {0, 0, 0}});
    DynamicGrid grid;
    ASSERT_TRUE(grid.Initialise(render));
    for (const auto& [name, eye] : {std::pair("GridFromAbove", Vector3(9, 9, 16)), {"GridFromBelow", {9, -9, 16}}}) {
        camera.LookAt(eye, {1, 0, 0}, {0, 1, 0});
        // The update depends on the eye, so it is repeated for each view before the grid is
        // queued.
        grid.Update(eye, scene->GetBoundingBox(Element::Bounds::Exact), nullptr);
        render.SetViewMatrix(camera.GetViewMatrix());
        grid.QueueRender(render);
        EXPECT_TRUE(MatchesPicture(DrawView(), name));
    }
}
}
