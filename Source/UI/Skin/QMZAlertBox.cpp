/*
 * Shows one question at a time in a box that is used again and again, and waits for the answer in
 * a nested modal loop. ShowModal keeps each question in its own local variable and points
 * `question` at it, so a call that comes during the loop can take the box over and then put the
 * earlier question back. Present fills and measures the box for a question. Buttons and keys end
 * in Answer, which stores the result and ends the loop.
 */
#include "UI/Skin/QMZAlertBox.h"
#include "UI/ContainerControl.h"
#include "UI/ControlManager.h"
#include "UI/ScopedValue.h"
#include "UI/Skin/QMZButtonControl.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/SkinWidgets.h"

namespace PLOQ {
static constexpr float UsualWidth = 390, Margin = 10, IconSize = 59, TextLeft = Margin + IconSize + Margin;

// The state of one ShowModal call. It refers to the caller's message, so it must not outlive that
// call. isChecked starts with the caller's value, and keeps the user's tick while another message
// has the box.
struct QMZAlertBox::Question {
    const Message& message;
    bool isChecked = message.checkValue && *message.checkValue;
    std::optional<int> answer = {};

    bool HasCheckBox() const { return message.checkValue && !message.checkText.IsEmpty(); }
    // With the buttons "Yes" and "No" this is 1; with "OK" alone it is 0.
    int GetCancelButton() const { return message.buttons[1].IsEmpty() ? 0 : 1; }
};

QMZAlertBox::QMZAlertBox(ControlManager& controlManager) : ModalControl(controlManager) {}

QMZAlertBox::~QMZAlertBox() = default;

bool QMZAlertBox::Create() {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(PopupAtlas, GetManager().GetRender());
    if (!atlas || !ModalControl::Create())
        return false;
    icon = new RenderControl(GetManager());
    icon->Create({.parent = &GetContent(), .rectangle = Rect({Margin, Margin}, 0, 0)});
    icon->SetImage(atlas.Get(), Rect());
    // Texts run from 79 to 380, which leaves 301 for a line. The height starts at nothing, and
    // Present sets it from the text.
    const Rect line(TextLeft, Margin, UsualWidth - Margin, Margin);
    titleLabel = CreateLabel(FontUse::DialogTitle, line);
    messageLabel = CreateLabel(FontUse::Message, line);
    messageScroller = messageLabel ? CreateScroller(*messageLabel) : nullptr;
    for (RefPointer<QMZButtonControl>& button : buttons)
        button = CreateButton({});
    if (!titleLabel || !messageScroller || !buttons[0] || !buttons[1] || !buttons[2])
        return false;
    buttons[0]->SetAnchor(AnchorPoint::BottomRight, AnchorPoint::BottomRight, {Margin, Margin});
    // Tied to the first button's left side, so it moves along when a new text changes that
    // button's width.
    buttons[1]->SetAnchor(AnchorPoint::BottomRight, AnchorPoint::BottomLeft, {Margin, 0}, buttons[0].Get());
    buttons[2]->SetAnchor(AnchorPoint::BottomLeft, AnchorPoint::BottomLeft, {-Margin, Margin});
    SetAcceptButton(buttons[0].Get());
    return true;
}

int QMZAlertBox::ShowModal(const Message& message) {
    const HeldControl held(this);
    Question asked{message};
    Question* interrupted = question;
    // Present is about to replace the check box, so the user's tick is saved in the interrupted
    // question first.
    if (interrupted && checkBox)
        interrupted->isChecked = checkBox->GetToggled();
    {
        const ScopedValue showing(question, &asked);
        Present(asked);
        if (Show())
            Application::Get()->RunModal(&GetManager().GetWindow(), nullptr);
    }
    // Written back even when the answer was to cancel. It must happen before Present, which would
    // put the interrupted question's check box in this one's place.
    if (asked.HasCheckBox() && checkBox)
        *message.checkValue = checkBox->GetToggled();
    if (interrupted)
        Present(*interrupted);
    else
        Hide();
    return asked.answer.value_or(asked.GetCancelButton());
}

static Rect GetIconRect(int kind) {
    switch (kind) {
    case InformationMessage: return Rect({389, 63}, IconSize, IconSize);
    case WarningMessage: return Rect({453, 0}, IconSize, IconSize);
    case ErrorMessage: return Rect({389, 126}, IconSize, IconSize);
    case QuestionMessage: return Rect({389, 0}, IconSize, IconSize);
    default: return {};
    }
}

void QMZAlertBox::Present(const Question& shown) {
    const Message& message = shown.message;
    icon->SetImageRect(GetIconRect(message.kind));
    titleLabel->SetText(message.title);
    titleLabel->ResizeHeightToFitText();
    messageLabel->SetText(message.text);
    messageLabel->ResizeHeightToFitText();
    messageScroller->ScrollTo(Axis::Y, 0);

    float buttonHeight = 0;
    for (unsigned i = 0; i < buttons.size(); ++i) {
        buttons[i]->SetVisible(i == 0 || !message.buttons[i].IsEmpty());
        buttons[i]->SetText(message.buttons[i]);
        buttons[i]->ResizeToFitText();
        buttonHeight = Max(buttonHeight, buttons[i]->GetSize().y);
    }
    SetCancelButton(buttons[shown.GetCancelButton()].Get());
    // Must come before the content size is worked out, because GetWidthOfButtons counts the check
    // box.
    PresentCheckBox(shown);
    const float above = titleLabel->GetRect().y1 + 4, below = buttonHeight + 2 * Margin;
    messageScroller->SetFillAnchors(-TextLeft, 0, -above, below);
    // With a title 20 high, a text of 30 and buttons of 26, `above` is 34 and `below` 46. The text
    // would end at 64 but the icon ends at 69, so the height is 115. If the window has less room,
    // the scroller shrinks, as it is anchored on all sides.
    SetContentSize(
        {Max(UsualWidth, GetWidthOfButtons()), Max(above + messageLabel->GetSize().y, Margin + IconSize) + below});
}

void QMZAlertBox::PresentCheckBox(const Question& shown) {
    checkBox = shown.HasCheckBox() ? CreateCheckBox(GetContent(), {}, shown.message.checkText, 20) : nullptr;
    if (!checkBox)
        return;
    checkBox->SetToggled(shown.isChecked);
    checkBox->SetAnchor(AnchorPoint::BottomLeft, AnchorPoint::BottomLeft, {-Margin, Margin});
}

// With long texts the box grows, rather than have them lie on each other.
float QMZAlertBox::GetWidthOfButtons() const {
    // Two buttons of 70 and no check box need 10 + 80 + 80 = 170, so the usual 390 stays. Three of
    // 150 need 490, and the box widens.
    float width = Margin + (checkBox ? checkBox->GetSize().x + Margin : 0);
    for (const RefPointer<QMZButtonControl>& button : buttons)
        if (button->IsVisible())
            width += button->GetSize().x + Margin;
    return width;
}

void QMZAlertBox::Cancel() {
    if (question)
        Answer(question->GetCancelButton());
}

void QMZAlertBox::ButtonClicked(Control& button) {
    // A button's place in the array is the number that ShowModal returns.
    Answer(static_cast<int>(std::ranges::find(buttons, &button, &RefPointer<QMZButtonControl>::Get) - buttons.begin()));
}

void QMZAlertBox::Answer(int button) {
    // A second answer before the loop has ended would end the loop around it.
    if (!question || question->answer)
        return;
    question->answer = button;
    // Only the loop ends here. ShowModal then hides the box, or gives it back to the interrupted
    // question.
    Application::Get()->EndModal();
}
}
