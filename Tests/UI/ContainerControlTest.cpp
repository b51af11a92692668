/*
 * Checks how a scrolling container lays out its bars and how wheel, arrows, thumbs and tracks move
 * the content. Scrolling shows in the position of the content, which becomes negative as it moves
 * up or left. The fixture makes all parts under the main root and then hands them to the
 * container. The last test tries a slider by itself, without a container.
 */
#include "UI/ContainerControl.h"
#include "Support/UI/ControlTest.h"

using namespace PLOQ;

// 200 x 100 at (10, 10) with both bars 10 thick and arrows of 10 x 10, around content of 380 x 360.
class ContainerControlTest : public ControlTest {
protected:
    // The bars leave a viewport of 190 x 90, so the content can scroll by 190 across and 270 down.
    ContainerControlTest() {
        container->SetScrollBar(Axis::Y, *thumb, 10);
        container->SetScrollBar(Axis::X, *sideThumb, 10);
        container->SetScrollButtons(Axis::Y, *up, *down);
        container->SetScrollButtons(Axis::X, *left, *right);
        container->SetCorner(*corner);
        container->SetContent(*content);
    }
    RefPointer<Control> MakePart(float width, float height) {
        return Make({.rectangle = {0, 0, width, height}, .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    }

    const RefPointer<ContainerControl> container = Make<ContainerControl>({.rectangle = {10, 10, 210, 110}});
    const RefPointer<Control> content = MakePart(380, 360), thumb = MakePart(6, 6), sideThumb = MakePart(6, 6),
                              up = MakePart(10, 10), down = MakePart(10, 10), left = MakePart(10, 10),
                              right = MakePart(10, 10), corner = MakePart(1, 1);
};

TEST_F(ContainerControlTest, ItsPartsFollowItsSize) {
    container->SetMargins({1, 2, 3, 4});
    container->SetSize({300, 180});
    // The right edge is 300 less 10 for the bar and 3 for the margin, the lower one 180 - 10 - 4.
    EXPECT_EQ(container->GetViewport().GetRect(), Rect(1, 2, 287, 166));
    EXPECT_EQ(up->GetRect(), Rect(290, 0, 300, 10));
    EXPECT_EQ(container->GetTrack(Axis::Y)->GetRect(), Rect(290, 10, 300, 160));
    EXPECT_EQ(down->GetRect(), Rect(290, 160, 300, 170));
    EXPECT_EQ(left->GetRect(), Rect(0, 170, 10, 180));
    EXPECT_EQ(container->GetTrack(Axis::X)->GetRect(), Rect(10, 170, 280, 180));
    EXPECT_EQ(right->GetRect(), Rect(280, 170, 290, 180));
    EXPECT_EQ(corner->GetRect(), Rect(290, 170, 300, 180));
    // The track is 150 long, and 180 / 360 of that is 75. The thumb keeps its width of 6, centred
    // in the bar of 10.
    EXPECT_EQ(thumb->GetRect(), Rect(2, 0, 8, 75)) << "half of the content is as high as the container";
    EXPECT_EQ(container->GetSlider(Axis::Y)->GetMaximum(Axis::Y), 360 - 164);
}

TEST_F(ContainerControlTest, WheelArrowsThumbAndTrackScrollIt) {
    // It covers the content under the mouse, so the wheel has to find its way up from here to the
    // container.
    const auto cell = Make({.parent = content.Get(),
                            .rectangle = {0, 0, 300, 300},
                            .behaviour = TakesMouseInput,
                            .isHitWithoutMask = true});
    // The track is 70 long and begins at y = 20; the thumb is 19 long, so 51 pixels stand for 270.
    const struct {
        const char* name;
        std::function<void()> doing;
        // Where the content is afterwards; each case starts where the last one ended. A notch is
        // worth 40 and an arrow 32, and the second click on the left arrow finds the content at
        // its start already.
        Vector2 position;
    } cases[] = {
        {"the wheel at the start", [&] { MoveMouse({50, 50}), Wheel(1); }, {0, 0}},
        {"the wheel over a cell", [&] { Wheel(-2); }, {0, -80}},
        {"the wheel elsewhere", [&] { MoveMouse({500, 50}), Wheel(-1); }, {0, -80}},
        {"up", [&] { Click(*up); }, {0, -48}},
        {"right", [&] { Click(*right); }, {-32, -48}},
        {"left, twice", [&] { Click(*left), Click(*left); }, {0, -48}},
        {"the thumb beyond the end", [&] { Drag(GetCenter(*thumb), {205, 400}); }, {0, -270}},
        {"the thumb a third back", [&] { Drag(GetCenter(*thumb), GetCenter(*thumb) - Vector2(0, 17)); }, {0, -180}},
        {"the track", [&] { Click({205, 37}); }, {0, -90}},
        {"a drag that loses the mouse",
         [&] { Drag(GetCenter(*thumb), GetCenter(*thumb)), Press(), MoveMouse(LostMousePosition), ReleaseButton(); },
         {0, -90}},
    };
    for (const auto& c : cases) {
        // Dragging 17 of the 51 pixels back takes 90 off 270. The thumb then begins at y = 54, so
        // the click at 37 falls above it and goes back by one viewport, 90.
        c.doing();
        EXPECT_EQ(content->GetPosition(), c.position) << c.name << ": " << content->GetPosition().y;
    }
}

TEST_F(ContainerControlTest, ContentThatShrinksComesBackIntoView) {
    // Far beyond the end, so it stops at 270 and the thumb touches the end of its track.
    container->ScrollTo(Axis::Y, 1000);
    EXPECT_EQ(thumb->GetRect().y1, 70);
    content->SetSize({380, 150});
    // 150 of content in a viewport of 90 leaves 60 to scroll.
    EXPECT_EQ(content->GetPosition().y, -60);
    EXPECT_EQ(thumb->GetRect().y1, 70);

    content->SetSize({380, 0});
    MoveMouse({50, 50});
    Wheel(-1);
    EXPECT_EQ(content->GetPosition().y, 0);
    EXPECT_FALSE(thumb->IsVisible());
    EXPECT_EQ(thumb->GetSize().y, 15);

    // Without the pin, content smaller than the viewport may stay away from the top.
    container->Unpin(Axis::Y);
    content->SetGeometry({0, 30}, {380, 20});
    EXPECT_EQ(content->GetPosition().y, 30);

    container->ScrollTo(Axis::X, 50);
    const auto other = MakePart(500, 500);
    container->SetContent(*other);
    EXPECT_FALSE(content->IsVisible());
    // New content starts at the origin, although the old one was scrolled by 50 across.
    EXPECT_EQ(other->GetPosition(), Vector2(0, 0));
    EXPECT_TRUE(thumb->IsVisible());
}

TEST_F(ContainerControlTest, AThumbThatFillsItsTrackChangesNothing) {
    const auto track = MakePart(10, 40), knob = MakePart(10, 40);
    knob->SetParent(track.Get());
    const RefPointer<SliderAugmentation> slider(new SliderAugmentation);
    slider->Attach(*knob, "tab");
    slider->SetMaximum(100);
    slider->SetValue(30);
    // Thumb and track are both 40 long, which leaves no way to go: the drag must neither change
    // the value nor move the thumb.
    Drag({5, 5}, {5, 25});
    EXPECT_EQ(slider->GetValue(), 30);
    EXPECT_EQ(knob->GetPosition(), Vector2(0, 0));

    const auto longer = MakePart(10, 140);
    knob->SetParent(longer.Get());
    longer->SetSize({10, 240});
    // The way is now 240 - 40 = 200, and a value of 30 in 100 stands at 60. The track grew after
    // the change of parent, so the slider must listen to the new one.
    EXPECT_EQ(knob->GetPosition(), Vector2(0, 60)) << "it follows to another track";
}
