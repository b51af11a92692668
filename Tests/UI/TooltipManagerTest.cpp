/*
 * Checks when a tooltip appears, where it is placed and what takes it away. The fixture covers the
 * window with one control and attaches a tooltip of fixed size and adjustable delay to it. Tests
 * then move a simulated mouse and a simulated clock, and ask the manager of the tooltips what it
 * shows.
 */
#include "UI/TooltipManager.h"
#include "Support/IsNear.h"
#include "Support/UI/ControlTest.h"
#include "UI/RenderControl.h"
#include "UI/StandardTextTooltipAugmentation.h"

namespace PLOQ {
namespace {
struct SlowTooltip : TooltipAugmentation {
    unsigned GetDelayMs() const override { return delayMs; }
    bool CreateTooltip(Tooltip& tooltip) override {
        tooltip.control = new Control(GetControl()->GetManager());
        return tooltip.control->SetSize({100, 30});
    }
    unsigned delayMs = 0;
};

struct Tooltips : ControlTest {
    Tooltips() { slow->Attach(*area); }
    Control* GetShown() { return TooltipManager::Find(manager)->GetShownTooltip(); }

    RefPointer<Control> area =
        Make({.rectangle = {0, 0, 1024, 768}, .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    RefPointer<SlowTooltip> slow = new SlowTooltip;
};
}

TEST_F(Tooltips, ComeAfterTheirDelayUnlessTheMouseHasLeft) {
    slow->delayMs = 500;
    // Counted from 0, this is 256 ms before 32 bits overflow, so the waiting below runs across
    // that point.
    PassTime(0xFFFFFF00);
    MoveMouse({5, 5});
    PassTime(400);
    // Starts the delay again: 500 ms later nothing shows yet, because the delay must be exceeded,
    // and one more millisecond brings it.
    slow->Refresh();
    PassTime(500);
    EXPECT_FALSE(GetShown());
    PassTime(1);
    ASSERT_TRUE(GetShown() && GetShown()->IsEffectivelyVisible());

    MoveMouse({-5, 5});
    MoveMouse({5, 5});
    MoveMouse({-5, 5});
    PassTime(1000);
    EXPECT_TRUE(manager.GetOverlayRoot().GetChildren().IsEmpty());
}

TEST_F(Tooltips, FollowTheMouseInsideTheirBounds) {
    const auto small = Make({.rectangle = {200, 200, 400, 400}}), tiny = Make({.rectangle = {200, 200, 250, 220}});
    const struct {
        const char* name;
        Control* bounds;
        // The usual place is 20 below the mouse. At (1000, 750) the tooltip of 100 by 30 would not
        // fit, so it moves left to 1024 - 100 = 924 and goes above the mouse, to 750 - 6 - 30 =
        // 714.
        Vector2 mouse, place;
    } cases[] = {
        {"below the mouse", nullptr, {50, 50}, {50, 70}},
        {"in the window's corner", nullptr, {1000, 750}, {924, 714}},
        {"in a control's corner", small.Get(), {390, 390}, {300, 354}},
        {"larger than its bounds", tiny.Get(), {210, 210}, {0, 0}},
    };
    for (const auto& c : cases) {
        slow->SetBoundsControl(c.bounds);
        MoveMouse(c.mouse);
        ASSERT_TRUE(GetShown());
        EXPECT_EQ(GetShown()->GetPosition(), c.place) << c.name;
    }
}

TEST_F(Tooltips, ThePreferenceTakesThemAwayAtOnce) {
    MoveMouse({5, 5});
    Preferences::Instance()->SetBool("ShowTooltips", false);
    EXPECT_FALSE(GetShown());
    // Entering anew must not bring it back either.
    MoveMouse({-5, 5});
    MoveMouse({5, 5});
    EXPECT_FALSE(GetShown());
}

TEST_F(Tooltips, ATextReplacesAnotherOnTheScreenAndFitsItsFrame) {
    ASSERT_TRUE(StandardTextTooltipAugmentation::CreateSharedTooltipControl(manager, nullptr, {}, {}, {}));
    MoveMouse({5, 5});
    const RefPointer<StandardTextTooltipAugmentation> plain(new StandardTextTooltipAugmentation("Undo"));
    plain->Attach(*area);
    plain->SetText("Undo painting");
    // Attaching the second tooltip has detached the first, and the new text shows without any
    // mouse movement.
    EXPECT_EQ(slow->GetControl(), nullptr);
    const auto* shown = ObjectCast<RenderControl>(GetShown());
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->GetText(), "Undo painting");
    EXPECT_EQ(shown->GetSize(), shown->GetTextLayout()->GetSize() + Vector2(6, 4));
    // Lets go of the control under the mouse, whose tooltip must disappear with it.
    area = nullptr;
    EXPECT_TRUE(manager.GetOverlayRoot().GetChildren().IsEmpty());
}
}
