/*
 * Tests a window that wraps a content control, and two augmentations that can be attached to a
 * plain control. Mouse input is played at positions in the root, after which rectangles, focus and
 * visibility are compared with worked-out numbers. The window cases share a frame with its
 * content, the augmentation cases a pane of 100 x 50 inside a parent of 400 x 300.
 */
#include "UI/WindowControl.h"
#include "Support/UI/ControlTest.h"
#include "UI/FrameAugmentation.h"
#include "UI/SlidingHideAugmentation.h"

using namespace PLOQ;

class WindowControlTest : public ControlTest {
protected:
    WindowControlTest() {
        // The content gets what the borders and the title leave: a frame of 200 x 100 gives it the
        // rectangle 4, 20, 196, 96.
        frame->SetMeasures({.left = 4, .top = 4, .right = 4, .bottom = 4, .titleHeight = 20, .cornerSize = 10});
        frame->SetMinimumWindowSize({150, 60});
        frame->SetContent(*content);
    }

    const RefPointer<WindowControl> frame =
        Make<WindowControl>({.rectangle = {100, 100, 300, 200}, .isHitWithoutMask = true});
    const RefPointer<Control> content = Make({.behaviour = TakesKeyboardFocus});
};

TEST_F(WindowControlTest, IsMovedByItsTitleAndResizedByItsBorders) {
    const struct {
        const char* name;
        // Grab is measured from the top left of the frame, and way is how far the mouse then
        // moves.
        Vector2 grab, way;
        DragZone zone;
        Rect result;
    } cases[] = {
        {"title", {100, 10}, {30, -20}, DragZone::Title, {130, 80, 330, 180}},
        {"title, out of the parent", {100, 10}, {-900, -900}, DragZone::Title, {-100, -10, 100, 90}},
        {"inside", {100, 50}, {30, 30}, DragZone::None, {100, 100, 300, 200}},
        {"left", {2, 50}, {-30, 30}, DragZone::Left, {70, 100, 300, 200}},
        {"top left, below the minimum", {2, 5}, {190, 90}, DragZone::TopLeft, {150, 140, 300, 200}},
        {"top right", {195, 2}, {10, -10}, DragZone::TopRight, {100, 90, 310, 200}},
        {"bottom", {100, 98}, {30, 40}, DragZone::Bottom, {100, 100, 300, 240}},
        {"bottom right", {197, 95}, {-20, 40}, DragZone::BottomRight, {100, 100, 280, 240}},
        {"bottom left, above the maximum", {5, 98}, {-90, 500}, DragZone::BottomLeft, {50, 100, 300, 400}},
    };
    // Limits hold the edge opposite to the dragged one. Pulling the top left by 190, 90 would
    // leave 10 x 10, so the minimum of 150 x 60 puts that corner at 300 - 150, 200 - 60. Pulling
    // the bottom left by -90, 500 would give 290 x 600, so the maximum of 250 x 300 puts it at 300
    // - 250, 100 + 300.
    frame->SetMaxSize({250, 300});
    for (const auto& c : cases) {
        frame->SetRectangle({100, 100, 300, 200});
        // A corner reaches 10 along the edges, further than the border of 4: the grab at 2, 5 lies
        // below the top border and still counts as top left.
        EXPECT_EQ(frame->HitZone(c.grab), c.zone) << c.name;
        Drag(Vector2(100, 100) + c.grab, Vector2(100, 100) + c.grab + c.way);
        EXPECT_EQ(frame->GetRect(), c.result) << c.name;
        EXPECT_EQ(content->GetRect(), Rect(4, 20, c.result.Width() - 4, c.result.Height() - 4)) << c.name;
    }
    frame->SetRectangle({100, 100, 300, 200});
    frame->SetResizable(false);
    Drag({102, 150}, {50, 150});
    EXPECT_EQ(frame->GetRect(), Rect(100, 100, 300, 200));
}

TEST_F(WindowControlTest, FollowsItsContentAndShrinksToItsTitle) {
    content->SetSize({300, 200});
    EXPECT_EQ(frame->GetSize(), Vector2(308, 224));
    frame->Minimize();
    // This spot is on the left border, which would resize a window that is not minimized. Neither
    // the drag nor SetSize changes the size now, and Restore brings back 308 x 224, not 400 x 400.
    Drag({102, 112}, {50, 112});
    frame->SetSize({400, 400});
    // What remains is the title of 20 and the lower border of 4, at full width.
    EXPECT_EQ(frame->GetRect(), Rect(100, 100, 408, 124));
    EXPECT_FALSE(content->IsVisible());
    frame->Restore();
    EXPECT_EQ(frame->GetSize(), Vector2(308, 224));
    EXPECT_TRUE(content->IsVisible());
}

TEST_F(WindowControlTest, ComesToTheTopWithTheKeyboard) {
    const auto other = Make({.rectangle = {250, 150, 400, 300},
                             .behaviour = TakesMouseInput | TakesKeyboardFocus,
                             .isHitWithoutMask = true});
    // The click lands on the title, not on the content, yet the content gets the focus. The last
    // child of the root is the topmost, so the frame has passed the control made after it.
    Click({200, 110});
    EXPECT_TRUE(content->HasKeyboardFocus());
    EXPECT_TRUE(frame->IsActiveWindow());
    EXPECT_EQ(root.GetChildren().Back(), frame.Get());
    Click({390, 290});
    EXPECT_FALSE(frame->IsActiveWindow());
}

class AugmentedPaneTest : public ControlTest {
protected:
    const RefPointer<Control> parent = Make({.rectangle = {0, 0, 400, 300}});
    const RefPointer<Control> pane = Make({.parent = parent.Get(), .rectangle = {50, 0, 150, 50}});
};

TEST_F(AugmentedPaneTest, AFrameWrapsItsParentAroundIt) {
    const RefPointer<FrameAugmentation> frame(new FrameAugmentation);
    frame->SetMargins({5, 20, 5, 5});
    frame->Attach(*pane, "frame");
    EXPECT_EQ(pane->GetPosition(), Vector2(5, 20));
    // The parent takes the size of the pane plus the margins: 100 + 5 + 5 by 50 + 20 + 5. Doubling
    // the width of the pane by its scale gives 210.
    EXPECT_EQ(parent->GetSize(), Vector2(110, 75));
    pane->SetScale({2, 1});
    EXPECT_EQ(parent->GetSize(), Vector2(210, 75));
}

TEST_F(AugmentedPaneTest, SlidesOutAndBackIn) {
    struct Slides : SlidingHideAugmentationObserver {
        void OnSlideStarted(Control&) override { told += "("; }
        void OnSlideFinished(Control&) override { told += ")"; }
        std::string told;
    };
    const struct {
        SlidingHideAugmentation::Side side;
        // In is where the pane rests against its side, on the right 400 - 100 = 300. Fully out is
        // one pane width further, so a quarter is 25.
        float in, quarterOut;
    } cases[] = {{SlidingHideAugmentation::Side::Left, 0, -25}, {SlidingHideAugmentation::Side::Right, 300, 325}};
    PassTime(0);
    for (const auto& c : cases) {
        const RefPointer<SlidingHideAugmentation> slide(new SlidingHideAugmentation);
        Slides slides;
        slides.SetSubject(slide.Get());
        slide->SetSide(c.side);
        slide->Attach(*pane, SlidingHideAugmentation::UsualName);
        EXPECT_EQ(pane->GetPosition().x, c.in);
        slide->Start(400);
        PassTime(100);
        // A start during a slide is ignored. Otherwise the pane would be out after 10 more, and
        // the observer would hear of a third slide.
        slide->Start(10);
        EXPECT_EQ(pane->GetPosition().x, c.quarterOut);
        PassTime(300);
        EXPECT_FALSE(pane->IsVisible() || slide->IsSliding());
        slide->Start(400);
        PassTime(300);
        // The pane is coming back in: after 300 of 400 a quarter of its width is still outside.
        EXPECT_EQ(pane->GetPosition().x, c.quarterOut);
        slide->Stop();
        slide->Detach();
        EXPECT_TRUE(pane->IsVisible());
        EXPECT_EQ(pane->GetPosition().x, c.in);
        // Stopping early also counts as a finish, so both slides are told as a pair.
        EXPECT_EQ(slides.told, "()()");
    }
}
