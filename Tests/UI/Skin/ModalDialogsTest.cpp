/*
 * Runs modal dialogs as a user would meet them and checks their answers, the focus they give back
 * and their looks. ShowModal returns only with an answer, so Run starts it inside the running
 * program and feeds it scripted steps from a second observer, one at each tick, until the box
 * closes or the steps run out. ProgressBarDialog doesn't wait, so its tests call it directly. Both
 * kinds share the manager's modal control and the keyboard focus of `ground`, which must have them
 * back in the end. The last tests deal with buttons and pop-ups outside modal loops.
 */
#include "Foundation/SystemUpdater.h"
#include "Platform/Window.h"
#include "Support/Picture.h"
#include "Support/UI/ControlTest.h"
#include "UI/Skin/CommandButtonControl.h"
#include "UI/Skin/ProgressBarDialog.h"
#include "UI/Skin/QMZAlertBox.h"
#include "UI/Skin/QMZButtonControl.h"
#include "UI/Skin/QMZPopUpControl.h"
#include "UI/Skin/ScrollContainerControl.h"
#include "UI/ToggleControl.h"
#include <QPainter>
#include <deque>

using namespace PLOQ;

class ModalDialogsTest : public ControlTest {
protected:
    using Step = std::function<void()>;

    ModalDialogsTest() {
        EXPECT_TRUE(box->Create() && progress->Create());
        ground->SetBlendColor(Color::FromBytes(0xcc, 0xd9, 0xe6));
    }

    // Runs the program for the time of `work`. In its modal loops the user takes the steps, one at each tick; when
    // there are none left, the program ends.
    void Run(const Step& work, std::deque<Step> steps) {
        // Both observers live on the stack and their tasks refer to locals of Run. That holds
        // because program.Run() returns before they go out of scope.
        struct Task : UpdateObserver {
            void Update() override { task(); }
            Step task;
        } worker, user;
        worker.task = [&] {
            // Must come before the work, which may run a modal loop that ticks again; still
            // attached, the worker would start the same work inside itself.
            worker.Detach();
            work();
            program.Quit(true);
        };
        user.task = [&] {
            // With no steps left the user ends the program, which also closes a box that is still
            // open. Tests that just want to look at a box rely on this.
            if (steps.empty())
                return program.Quit(true);
            // Copied and taken off the list before it runs, because a step can open another modal
            // loop. This task is then called again from within and has to find the next step.
            const Step step = steps.front();
            steps.pop_front();
            step();
        };
        worker.SetSubject(MainUpdater::Instance().Get());
        user.SetSubject(SystemUpdater::Instance().Get());
        EXPECT_TRUE(program.Run());
        SystemUpdater::AcceptRequests(); // for the tests that follow
        // Steps are left over when the box closed sooner than the script expected.
        EXPECT_TRUE(steps.empty());
    }
    // The answer is the index of the chosen button. It starts at -1, which is no index, so a box
    // that gives no answer can't pass for one.
    int Ask(const QMZAlertBox::Message& message, std::deque<Step> steps) {
        int answer = -1;
        Run([&] { answer = box->ShowModal(message); }, std::move(steps));
        EXPECT_FALSE(box->IsShown());
        return answer;
    }

    // Searches the control and everything below it. Controls that are no RenderControl have no
    // text of their own, but their children are still searched.
    static bool Says(const Control& part, const String& text) {
        const auto* label = dynamic_cast<const RenderControl*>(&part);
        return (label && label->IsEffectivelyVisible() && label->GetText() == text) ||
               std::ranges::any_of(part.GetChildren(), [&](const Control* child) { return Says(*child, text); });
    }
    // The visible part of the box with that text, or whose label has it.
    Control* Find(const String& text) const {
        // Returns the direct child of the content even when the text sits deeper in it, so a label
        // leads to its button or scroller. The result is null if nothing visible has the text.
        for (Control* part : box->GetContent().GetChildren())
            if (Says(*part, text))
                return part;
        return nullptr;
    }
    Step Clicking(const char* text) {
        // The part is looked up when the step runs, since the box isn't on the screen yet when the
        // list of steps is written.
        return [this, text] {
            ASSERT_TRUE(Find(text)) << text;
            Click(*Find(text));
        };
    }
    Step Pressing(Key key) {
        return [this, key] { PressKey(key); };
    }

    // Fills the window and takes focus and mouse, so it shows whether a dialog withholds them and
    // later gives them back.
    const RefPointer<RenderControl> ground = Make<RenderControl>(
        {.rectangle = {0, 0, 1024, 768}, .behaviour = TakesMouseInput, .isHitWithoutMask = true, .takesFocus = true});
    const RefPointer<QMZAlertBox> box{new QMZAlertBox(manager)};
    const RefPointer<ProgressBarDialog> progress{new ProgressBarDialog(manager)};
    const QMZAlertBox::Message note = {InformationMessage, "Saved.", "Picture", {"OK"}};
    const QMZAlertBox::Message question = {
        QuestionMessage, "Delete this group? Its bricks stay in the model.", "Delete group", {"Yes", "No", "Later"}};
};

TEST_F(ModalDialogsTest, TheBoxAnswersWhatWasChosen) {
    // Return and Space choose button 0. Escape and the end of the program choose 1 when there are
    // three buttons, but 0 when there is just one. A key without a meaning, a click beside the box
    // and a Return without its release leave the box open, as the step after them still finds it.
    const struct {
        const char* name;
        QMZAlertBox::Message message;
        std::deque<Step> steps;
        int answer;
    } cases[] = {
        {"the third button", question, {Clicking("Later")}, 2},
        {"the end of the program", question, {}, 1},
        {"the first, after a click beside the box", question, {[&] { Click({5, 5}); }, Clicking("Yes")}, 0},
        {"the second", question, {Clicking("No")}, 1},
        {"Enter", question, {Pressing(Key::A), Pressing(Key::Return)}, 0},
        {"Space", question, {Pressing(Key::Space)}, 0},
        {"Escape, after an Enter that is still held",
         question,
         {[&] { window.KeyDown(Key::Return, 0, true); }, Pressing(Key::Escape)},
         1},
        {"Escape with one button",
         note,
         {[&] {
              // The same box has just shown three buttons, so those that this message doesn't need
              // must have been hidden again.
              EXPECT_EQ(std::ranges::count_if(box->GetContent().GetChildren(), &Control::IsVisible), 4)
                  << "sign, title, text, button";
          },
          Pressing(Key::Escape)},
         0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Ask(c.message, c.steps), c.answer) << c.name;
        EXPECT_FALSE(manager.GetModalControl() || window.IsModal()) << c.name;
    }
}

TEST_F(ModalDialogsTest, ASecondMessageInterruptsTheFirst) {
    bool isChecked = false;
    // The box writes the state of its tick through this pointer, so the variable has to outlive
    // the call.
    const QMZAlertBox::Message first = {WarningMessage, "Bricks are missing.", "Model", {"Go on", "Stop"},
                                        &isChecked,     "Never again"};
    // This step doesn't return until the second message is answered. The next step, answerTwice,
    // therefore runs inside it.
    const auto interrupt = [&] { EXPECT_EQ(box->ShowModal(note), 0); };
    const auto answerTwice = [&] {
        // The second message has no tick, so that of the first must be hidden meanwhile.
        EXPECT_FALSE(Find("Never again"));
        PressKey(Key::Return);
        // The first Return answers the second message. This one comes in the same step and must
        // not answer the message below, which the following step still finds.
        PressKey(Key::Return);
    };
    EXPECT_EQ(Ask(first, {Clicking("Never again"), interrupt, answerTwice,
                          [&] { EXPECT_TRUE(Find("Bricks are missing.")); }, Clicking("Go on")}),
              0);
    EXPECT_TRUE(isChecked);
}

TEST_F(ModalDialogsTest, ATextThatIsHigherThanTheWindowScrolls) {
    // 100 line breaks make 101 lines, more than the window's 768 pixels can hold.
    const String text = "first" + String(100, u'\n') + "last";
    const auto readToTheEnd = [&] {
        EXPECT_GE(box->GetChildren().Front()->GetPosition().y, 0) << "the frame";
        // Find returns the child of the box that holds the text, here the scroller. A cast to a
        // reference throws if it is something else.
        const auto& scroller = dynamic_cast<ContainerControl&>(*Find(text));
        MoveMouse(scroller);
        // The wheel goes to what is under the mouse, hence the move before it. The amount is far
        // more than needed, so the text must stop with its lower edge at that of the scroller.
        Wheel(-100);
        EXPECT_EQ(scroller.GetContent()->GetRect().y1, scroller.GetSize().y);
        EXPECT_LT(scroller.GetRect().y1, Find("Yes")->GetPosition().y);
    };
    EXPECT_EQ(Ask({WarningMessage, text, "Unknown parts", {"Yes", "No"}}, {readToTheEnd, Clicking("Yes")}), 0);
}

TEST_F(ModalDialogsTest, ProgressOnlyNotesThatItIsCancelledAndOutlastsAMessage) {
    progress->ShowProgress("Making the building guide");
    EXPECT_FALSE(ground->HasKeyboardFocus());
    // Return cancels, but this just sets a flag. The dialog stays until its owner calls Hide.
    PressKey(Key::Return);
    EXPECT_TRUE(progress->IsCancelled() && progress->IsShown());

    progress->ShowProgress("Once more");
    // The Escape belongs to the box on top. The flag, cleared by the new ShowProgress, must stay
    // clear although the progress dialog is shown underneath.
    Ask(note, {Pressing(Key::Escape)});
    EXPECT_FALSE(progress->IsCancelled());
    EXPECT_EQ(manager.GetModalControl(), progress.Get());
    Click(*progress->GetContent().GetChildren().Back());
    EXPECT_TRUE(progress->IsCancelled());
    progress->Hide();
    EXPECT_TRUE(ground->HasKeyboardFocus());
    EXPECT_FALSE(window.IsModal());
}

TEST_F(ModalDialogsTest, DialogsMayEndInAnyOrder) {
    const RefPointer<ProgressBarDialog> middle(new ProgressBarDialog(manager)), top(new ProgressBarDialog(manager));
    ASSERT_TRUE(middle->Create() && top->Create());
    for (ProgressBarDialog* dialog : {progress.Get(), middle.Get(), top.Get()})
        dialog->ShowProgress("Working");
    // Hiding a dialog from the middle may not disturb the one on top, and it must not come back
    // when that one goes.
    middle->Hide();
    EXPECT_EQ(manager.GetModalControl(), top.Get());
    top->Hide();
    EXPECT_EQ(manager.GetModalControl(), progress.Get());

    top->Show();
    // Shown a second time while it is already open, the dialog must still be gone after a single
    // Hide.
    progress->Show();
    progress->Hide();
    EXPECT_EQ(manager.GetModalControl(), top.Get());
    top->Hide();
    EXPECT_TRUE(ground->HasKeyboardFocus() && !window.IsModal());
}

// As when a file has been chosen in the desktop's box, and is loaded at once.
TEST_F(ModalDialogsTest, TheFocusComesBackThoughTheWindowWasWithoutTheKeyboard) {
    // `ground` loses the keyboard along with the window, before the dialog opens. The dialog has
    // to remember it all the same, or there would be nothing to return to.
    window.WindowKeyboardFocus(false, 0, 0);
    progress->ShowProgress("Loading");
    window.WindowKeyboardFocus(true, 0, 0);
    progress->Hide();
    EXPECT_TRUE(ground->HasKeyboardFocus());
}

TEST_F(ModalDialogsTest, ABoxThatOpensWhenTheCaptureEndsCanBeClicked) {
    struct Asker : ControlObserver {
        void OnCaptureLost(Control&) override { ask(); }
        Step ask;
    } asker;
    int answer = -1;
    // Runs within ReleaseMouse, which thus returns only after the box is answered. The box must
    // get its click although the end of the capture is still being dealt with.
    asker.ask = [&] { answer = box->ShowModal(question); };
    asker.AddSubject(ground.Get());
    ASSERT_TRUE(ground->CaptureMouse());
    Run([&] { ground->ReleaseMouse(); }, {Clicking("Later")});
    EXPECT_EQ(answer, 2);
    MoveMouse({5, 5});
    EXPECT_EQ(manager.GetHotControl(), ground.Get());
}

TEST_F(ModalDialogsTest, LookAsTheyShould) {
    // Two columns and three rows of 480 x 200. Each cell is cut from the middle of the window: 272
    // to 752 is centred on 512, and 284 to 484 on 384.
    QImage page(960, 600, QImage::Format_RGB32);
    const auto keep = [&](int column, int row) {
        QPainter(&page).drawImage(480 * column, 200 * row, ReadPicture({272, 284, 752, 484}));
    };
    bool isChecked = true;
    // One step takes the picture, then the lack of further steps closes the box. The answers don't
    // matter here.
    Ask(question, {[&] { MoveMouse(*Find("Yes")), keep(0, 0); }});
    // The mouse is still where the last button was, so it moves away to keep this one from
    // lighting up.
    Ask({WarningMessage, "Some bricks can't be bought.", "Warning", {"OK"}, &isChecked, "Don't tell me again"},
        {[&] { MoveMouse({5, 5}), keep(1, 0); }});
    Ask({ErrorMessage,
         "The picture could not be saved, because the disk is full. Make some room on it, and then try again.",
         "No picture",
         {"Try again in another folder", "Make some room first", "Give up"}},
        {[&] { keep(0, 1); }});
    progress->SetProgress(45, 100);
    progress->ShowProgress("Making the building guide");
    keep(1, 1);
    progress->Hide();

    const RefPointer<QMZPopUpControl> popUp(new QMZPopUpControl(manager));
    ASSERT_TRUE(popUp->Create(&root));
    popUp->SetSize({400, 170});
    popUp->ShowAt({300, 300});
    keep(0, 2);
    const auto list = Make<ScrollContainerControl>({.parent = popUp.Get(), .rectangle = {15, 15, 380, 150}});
    // Larger than the list in both directions, so that both bars have something to scroll.
    const auto rows = Make<RenderControl>({.rectangle = {0, 0, 900, 400}});
    rows->SetBlendColor(Color::FromBytes(0xe3, 0xee, 0xf6));
    ASSERT_TRUE(list->CreateBars());
    list->SetContent(*rows);
    list->ScrollTo(Axis::Y, 100);
    keep(1, 2);
    EXPECT_TRUE(MatchesPicture(page, "ModalDialogs"));
}

class SkinnedButtonsTest : public ControlTest {};

TEST_F(SkinnedButtonsTest, ADialogButtonFitsItsText) {
    const RefPointer<QMZButtonControl> button(new QMZButtonControl(manager));
    ASSERT_TRUE(button->Create("A", &root));
    const Vector2 small = button->GetSize();
    // A single letter needs far less, so 70 is the least width.
    EXPECT_EQ(small.x, 70);
    button->SetText(String(60, u'm'));
    button->ResizeToFitText();
    EXPECT_NEAR(button->GetSize().x, 313, 7) << "full lines of letters 13 wide";
    // 60 letters of 13 make 780, too wide for one line, and they have no space to break at.
    // Without the 8 that don't grow with the text, the height must be that of three lines.
    EXPECT_EQ(button->GetSize().y - 8, 3 * (small.y - 8));
}

TEST_F(SkinnedButtonsTest, ACommandButtonFollowsAndRunsItsCommand) {
    struct Counting : Command {
        using Command::Command;
        void Do() override { ++count; }
        int count = 0;
    };
    const RefPointer<Counting> command(new Counting(false));
    const auto button = Make<CommandButtonControl>({}, command.Get());
    button->SetSize({30, 30});
    EXPECT_EQ(button->GetState(), ButtonState::Disabled);
    // Has no effect, as the command starts disabled, and neither has the right button below. Just
    // the last click counts.
    Click(*button);
    command->SetEnable(true);
    Click(*button, RightButton);
    Click(*button);
    EXPECT_EQ(command->count, 1);
}

TEST_F(SkinnedButtonsTest, APopUpShowsOnTopAndInsideItsParent) {
    const RefPointer<QMZPopUpControl> popUp(new QMZPopUpControl(manager));
    ASSERT_TRUE(popUp->Create(&root));
    // Made after the pop-up and covering the whole window, so it would lie on top if ShowAt didn't
    // raise the pop-up.
    const auto later = Make({.rectangle = {0, 0, 1024, 768}, .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    popUp->SetSize({200, 100});
    EXPECT_FALSE(popUp->IsVisible());
    EXPECT_TRUE(popUp->ShowAt({900, 50}));
    // At 900 it would reach to 1100. It is moved left to 1024 - 200 = 824.
    EXPECT_EQ(popUp->GetPosition(), Vector2(824, 50));
    MoveMouse(*popUp);
    EXPECT_EQ(manager.GetHotControl(), popUp.Get());
}
