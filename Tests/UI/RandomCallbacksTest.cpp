/*
 * Drives the controls with random input while an observer changes, moves and releases controls
 * from inside their events. Each turn makes one direct change and one move of the driver; the
 * events of both reach Meddle, which may call Act again, and so on until the turn's budget is
 * spent. After each turn the surviving controls are checked against the rules in IsSound. Twelve
 * slots hold the counted references, and an empty slot is filled when it is drawn. Each seed
 * starts a new vandal, and nothing may be left in the tree when it has gone.
 */
#include "EventLog.h"
#include "Support/UI/ControlTest.h"
#include "UI/ArrayLayoutControl.h"
#include "UI/ContainerControl.h"
#include "UI/ControlDrawContext.h"
#include "UI/DialControl.h"
#include "UI/FrameAugmentation.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/SliderControl.h"
#include "UI/SlidingHideAugmentation.h"
#include "UI/StandardTextTooltipAugmentation.h"
#include "UI/TextInputControl.h"
#include "UI/ToggleControl.h"
#include "UI/WindowControl.h"
#include <random>

namespace PLOQ {
namespace {
// Does something to some control from inside every event that there is. Most telling under the address sanitizer.
class Vandal : public ControlManagerObserver,
               public ToggleControlObserver,
               public SliderControlObserver,
               public DialControlObserver,
               public TextInputControlObserver {
public:
    Vandal(ControlDriver& hands, unsigned seed) : driver(hands), manager(hands.manager), random(seed) {
        // The manager's events come through this, those of single controls through the log and
        // through the observers added in MakeControl.
        SetSubject(&manager);
        log.onEvent = [this](const std::string&) { Meddle(); };
    }
    ~Vandal() override {
        // Letting go of controls raises events too. Without a budget they change nothing;
        // otherwise Act could fill slots that have just been emptied.
        budget = 0;
        // The slots are emptied by hand because members are destroyed in reverse order: the log
        // and the random numbers would be gone before the array released its controls.
        for (RefPointer<Control>& control : controls)
            control = nullptr;
    }

    void TakeTurn() {
        // The budget covers the whole turn, nested events included, so a chain of changes must
        // come to an end.
        budget = 12;
        // Nobody reads the text; taking it keeps it from growing.
        log.Take();
        Act();
        const int button = static_cast<int>(Draw(2));
        switch (Draw(12)) {
        case 0: return driver.Press(button);
        case 1: return driver.ReleaseButton(button);
        case 2: return driver.Click(DrawPlace(), button);
        case 3: return driver.DoubleClick(DrawPlace());
        case 4: return driver.Drag(DrawPlace(), DrawPlace());
        case 5: return driver.Wheel(1);
        case 6: return driver.PressKey(Key::A);
        case 7: return driver.Type("x");
        case 8:
            // Either a menu opens and closes, or the window loses the keyboard, something changes
            // in between, and the window gets it back.
            return Draw(2) ? driver.window.WindowEnterMenuLoop(), driver.window.WindowExitMenuLoop()
                           : (driver.window.WindowKeyboardFocus(false, 0, 0), Act(),
                              driver.window.WindowKeyboardFocus(true, 0, 0));
        // A frame is drawn in about one turn of 120: one case of twelve, and then one time in ten.
        case 9: return void(Draw(10) == 0 && manager.Draw());
        default: return driver.MoveMouse(DrawPlace());
        }
    }

    // Counts the changes made from within events, not the direct one of each turn.
    unsigned meddlings = 0;
    RefPointer<Control> controls[12];

    // The vandal is a local variable of the test, so there is nothing to delete here.
    void OnFinalRelease() override {}

private:
    // Meddles from its own virtual methods, where the running control itself may lose its last
    // reference.
    struct Drawing : RenderControl {
        Drawing(ControlManager& controlManager, Vandal& owner) : RenderControl(controlManager), vandal(owner) {}
        void Draw(ControlDrawContext& context) override {
            // The base class draws after this call, so whoever calls Draw must keep the control
            // alive until it returns.
            vandal.Meddle();
            RenderControl::Draw(context);
        }
        void MouseMoved(const Vector2&) override { vandal.Meddle(); }
        void Detached() override { vandal.Meddle(); }
        void Hidden() override { vandal.Meddle(); }
        Vandal& vandal;
    };

    unsigned Draw(unsigned count) { return static_cast<unsigned>(random() % count); }
    // Controls start at 0 to 29 and are 70 wide at first, so places from 0 to 99 on the root often
    // hit one.
    Vector2 DrawPlace(unsigned most = 100) {
        const auto x = static_cast<float>(Draw(most)), y = static_cast<float>(Draw(most));
        return {x, y};
    }
    RefPointer<Control>& DrawSlot() { return controls[Draw(std::size(controls))]; }
    // The result may be null, the control itself or one of its descendants. Such parents are
    // wanted here, and SetParent has to cope with them.
    Control* DrawParent() { return Draw(2) ? &driver.root : DrawSlot().Get(); }

    void Meddle() {
        // One event in three leads to a change. With the budget at zero no random number is drawn.
        if (budget == 0 || Draw(3) != 0)
            return;
        // This comes before Act, so that events raised inside it already see the smaller budget.
        --budget;
        ++meddlings;
        Act();
    }

    RefPointer<Control> MakeControl() {
        // Three numbers of eleven fall through to Drawing, which makes it the most frequent kind.
        switch (Draw(11)) {
        case 0: return new ArrayLayoutControl(manager);
        case 1: return new MatrixLayoutControl(manager);
        case 2: {
            const RefPointer<ToggleControl> toggle(new ToggleControl(manager));
            ToggleControlObserver::AddSubject(toggle.Get());
            return toggle;
        }
        case 3: return new ContainerControl(manager);
        case 4: {
            const RefPointer<WindowControl> frame(new WindowControl(manager));
            frame->SetMeasures({10, 10, 10, 10, 30, 15});
            return frame;
        }
        case 5: {
            const RefPointer<SliderControl> slider(new SliderControl(manager, 0, 10, 1, 0));
            slider->SetLook({.track = {0, 0, 60, 10}});
            SliderControlObserver::AddSubject(slider.Get());
            return slider;
        }
        case 6: {
            const RefPointer<DialControl> dial(new DialControl(manager));
            DialControlObserver::AddSubject(dial.Get());
            return dial;
        }
        case 7: {
            const RefPointer<TextInputControl> field(new TextInputControl(manager));
            TextInputControlObserver::AddSubject(field.Get());
            return field;
        }
        default: return new Drawing(manager, *this);
        }
    }

    // Never with a reference of its own: the control must see to it that it lives through the call.
    void Act() {
        RefPointer<Control>& slot = DrawSlot();
        Control* control = slot.Get();
        if (!control) {
            slot = MakeControl();
            // Watching begins before Create, so the events of creation can already lead to
            // changes. The name is empty because just the callback matters.
            log.Watch(*slot, "");
            // The temporary reference ends with this statement, and from then on the control has
            // to hold its tooltip.
            RefPointer<TooltipAugmentation>(new StandardTextTooltipAugmentation("tip"))->Attach(*slot);
            // Nothing may use `slot` after this call: an event within it may have emptied or
            // refilled the slot.
            slot->Create(
                {DrawParent(), nullptr, {DrawPlace(30), {70, 70}}, TakesMouseInput | TakesKeyboardFocus, true});
            return;
        }
        switch (Draw(20)) {
        case 0:
        // Moving empties the slot first. Events raised while the control goes find the slot free
        // and may put a new control there.
        case 1: return void(RefPointer<Control>(std::move(slot)));
        // Draw(3) is true two times in three here and below, so controls are more often visible,
        // enabled and active than not.
        case 2: return control->SetVisible(Draw(3));
        case 3: return control->SetEnable(Draw(3));
        case 4: return void(control->SetActive(Draw(3)));
        case 5: return void(control->SetParent(DrawParent()));
        case 6: return void(control->MoveAfter(DrawSlot().Get()));
        case 7: return void(control->SetGeometry(DrawPlace(50), DrawPlace()));
        // The target may be null, the control itself or a control elsewhere in the tree.
        case 8: return control->SetAnchor(AnchorPoint::Center, AnchorPoint::Left, {}, DrawSlot().Get());
        case 9: return control->SetFillAnchors();
        // Joining two numbers favours set flags: the two lowest bits are on three times in four,
        // the third one half of the time.
        case 10: return void(control->SetBehaviourFlags(Draw(8) | Draw(4)));
        case 11: return void(control->SetKeyboardFocus(Draw(3)));
        case 12: return Draw(2) ? void(control->CaptureMouse()) : manager.ReleaseCapture();
        case 13: return ChangeModality(*control);
        case 14: return void(control->SetScale({Draw(2) ? 1.0f : 2.0f, 1}));
        case 15: return control->FitToChildren();
        case 16: return Augment(*control);
        case 17:
        case 18: return ChangeParts(*control);
        default: return ChangeItems(*control);
        }
    }

    void Augment(Control& control) {
        // A slide that is there is mostly started and sometimes detached, which may happen while
        // it is running.
        if (auto* slide = dynamic_cast<SlidingHideAugmentation*>(control.GetAugmentation("slide")))
            Draw(4) ? slide->Start(0) : slide->Detach();
        else if (Draw(3))
            RefPointer<ControlAugmentation>(new SlidingHideAugmentation)->Attach(control, "slide");
        else
            RefPointer<ControlAugmentation>(new FrameAugmentation)->Attach(control, "frame");
    }

    // These hold their parts too.
    void ChangeParts(Control& whole) {
        // An empty slot or a control of another kind gives no part, and the call then does
        // nothing.
        auto* part = ObjectCast<RenderControl>(DrawSlot().Get());
        if (!part)
            return;
        if (auto* container = ObjectCast<ContainerControl>(&whole))
            Draw(2) ? container->SetContent(*part) : container->SetScrollBar(Axis::Y, *part, 30);
        else if (auto* frame = ObjectCast<WindowControl>(&whole))
            Draw(2) ? frame->SetContent(*part) : frame->IsMinimized() ? frame->Restore() : frame->Minimize();
    }

    void ChangeModality(Control& control) {
        // Any modal control is ended at once, but a new one is set just one time in three, so
        // input is not blocked for long.
        if (Control* modal = manager.GetModalControl())
            manager.EndModalControl(*modal);
        else if (Draw(3) == 0)
            manager.SetModalControl(control);
    }

    // Layouts hold their items, so only what is no layout becomes one: two must not hold each other.
    void ChangeItems(Control& layout) {
        auto* item = ObjectCast<RenderControl>(DrawSlot().Get());
        // One body serves both kinds of layout. A list that is null, because the layout is of the
        // other kind, is passed over. The item to remove need not be in the list.
        const auto change = [&](auto* list) {
            if (list && item)
                Draw(4) ? list->AddControl(*item) : Draw(2) ? list->RemoveControl(*item) : list->RemoveControls();
        };
        // This cast has to come before the first change. Changing an array may raise events that
        // release the layout, and it could not be looked at afterwards.
        auto* matrix = ObjectCast<MatrixLayoutControl>(&layout);
        change(ObjectCast<ArrayLayoutControl>(&layout));
        change(matrix);
    }

    void OnToggledOn(ToggleControl&) override { Meddle(); }
    void OnSliderControlValueChanged(SliderControl&, float, float) override { Meddle(); }
    void OnDialAngleChanged(DialControl&, float, float) override { Meddle(); }
    void OnTextChanged(TextInputControl&) override { Meddle(); }
    void OnManagerMouseEnteredControl(Control&, const Vector2&) override { Meddle(); }
    void OnManagerMouseLeftControl(Control&, const Vector2&) override { Meddle(); }
    void OnManagerMouseMoved(const Vector2&) override { Meddle(); }
    void OnManagerHotControlChanged(Control*, Control*) override { Meddle(); }
    void OnManagerKeyboardFocusChanged(FocusReason, Control*, Control*, int) override { Meddle(); }
    void OnManagerModalControl(bool, Control&) override { Meddle(); }

    ControlDriver& driver;
    RenderControlManager& manager;
    std::mt19937 random;
    // Zero until the first turn, so events before it change nothing.
    unsigned budget = 0;
    EventLog log;
};

testing::AssertionResult IsSound(const Control& control) {
    const Control* parent = control.GetParent();
    // An effective state needs the control's own flag and the same state in its parent. A control
    // that is set visible under a hidden parent must not count as visible, and without a parent
    // none of the four states may hold.
    const auto follows = [&](auto isEffective, bool isSet) {
        return (control.*isEffective)() == (isSet && parent && (parent->*isEffective)());
    };
    // At most one control is hot, and the mouse may be inside, or a button held on, that one
    // alone.
    const bool isHot = control.GetManager().GetHotControl() == &control;
    const struct {
        const char* name;
        bool holds;
    } rules[] = {
        {"attached", follows(&Control::IsAttached, true)},
        {"visible", follows(&Control::IsEffectivelyVisible, control.IsVisible())},
        {"enabled", follows(&Control::IsEffectivelyEnabled, control.IsEnabled())},
        {"active", follows(&Control::IsEffectivelyActive, control.IsActive())},
        {"listed", !parent || std::ranges::count(parent->GetChildren(), &control) == 1},
        {"hot", !isHot || (control.IsEffectivelyVisible() && control.HasBehaviour(TakesMouseInput))},
        {"mouse inside", isHot || !control.IsMouseInside()},
        {"pressed", isHot || !control.GetPressedButtons()},
        {"focus", !control.HasKeyboardFocus() || control.IsAttached()},
    };
    // The first broken rule gives the message; later ones are not reported.
    for (const auto& rule : rules)
        if (!rule.holds)
            return testing::AssertionFailure() << "wrong: " << rule.name;
    return testing::AssertionSuccess();
}
}

using RandomCallbacks = ControlTest;

TEST_F(RandomCallbacks, BreakNothing) {
    // The tooltips need this shared control, so it is made once, before the first vandal.
    ASSERT_TRUE(StandardTextTooltipAugmentation::CreateSharedTooltipControl(manager, nullptr, {}, {}, {}));
    for (unsigned seed = 0; seed < 40; ++seed) {
        {
            Vandal vandal(*this, seed);
            for (int turn = 0; turn < 400; ++turn) {
                vandal.TakeTurn();
                // Seed and turn in the message say where to stop when a failure is run again.
                for (const RefPointer<Control>& control : vandal.controls)
                    ASSERT_TRUE(!control ? testing::AssertionSuccess() : IsSound(*control))
                        << "seed " << seed << ", turn " << turn;
                // The window and the manager each keep a modal state, and the two must agree after
                // each turn.
                ASSERT_EQ(window.IsModal(), manager.GetModalControl() != nullptr);
            }
            // Guards the test itself: with too few changes from inside events it would pass
            // without having tried much.
            EXPECT_GT(vandal.meddlings, 100u);
        }
        // The vandal's block has ended and its references are gone. Whatever is still listed, hot,
        // focused or modal now was kept by mistake.
        ASSERT_TRUE(root.GetChildren().IsEmpty() && manager.GetOverlayRoot().GetChildren().IsEmpty()) << seed;
        ASSERT_FALSE(manager.GetHotControl() || manager.GetFocusControl() || window.IsModal()) << seed;
    }
}
}
