/*
 * Turns a dial with the mouse and checks its angle, its state and where it can be hit. The dial is
 * 81 wide, twice the 40.3 from the foot to the needle's far corner, rounded up. Its centre is thus
 * at 140.5 on both axes, and angles count clockwise from straight up.
 */
#include "UI/DialControl.h"
#include "Support/UI/ControlTest.h"

using namespace PLOQ;

// A needle of 10 x 40 that turns about the middle of its foot, at (140, 140).
class DialControlTest : public ControlTest {
protected:
    DialControlTest() {
        dial->CreateDial({10, 40}, {5, 40});
        dial->SetParent(&root);
        dial->SetPosition({100, 100});
    }

    const RefPointer<DialControl> dial{new DialControl(manager)};
};

TEST_F(DialControlTest, TurnsWithTheMouse) {
    struct Turns : DialControlObserver {
        void OnDialAngleChanged(DialControl&, float, float) override { ++count; }
        int count = 0;
    } turns;
    turns.AddSubject(dial.Get());
    EXPECT_EQ(dial->GetSize(), Vector2(81, 81));
    MoveMouse({140.5f, 110});
    Press();
    EXPECT_EQ(dial->GetState(), ButtonState::Down);
    const struct {
        Vector2 place;
        float quarters;
    } cases[] = {{{300, 140.5f}, 1}, {{140.5f, 300}, 2}, {{140.5f, 200}, 2}, {{20, 140.5f}, 3}, {LostMousePosition, 3}};
    // These places lie outside the dial, so the held button alone keeps it turning. The repeated
    // direction and the lost mouse leave the angle as it is, hence three changes for five moves.
    for (const auto& c : cases) {
        MoveMouse(c.place);
        EXPECT_NEAR(dial->GetAngle(), c.quarters * Pi / 2, 1e-5);
        EXPECT_EQ(dial->GetState(), ButtonState::Over);
    }
    ReleaseButton();
    EXPECT_EQ(turns.count, 3);
    EXPECT_EQ(dial->GetState(), ButtonState::Up);
}

TEST_F(DialControlTest, IsHitWhereItsNeedleIs) {
    // The needle now points right, from x = 140.5 to 180.5. The two misses lie where it stood
    // before and on the far side of its foot, both within the dial's rectangle.
    dial->SetAngle(Pi / 2);
    EXPECT_EQ(manager.ControlAt({175, 142}), dial.Get());
    EXPECT_NE(manager.ControlAt({140, 110}), dial.Get());
    EXPECT_NE(manager.ControlAt({105, 142}), dial.Get());
}
