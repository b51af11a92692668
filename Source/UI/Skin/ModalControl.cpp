/*
 * Puts a veil with a centred window over the main root, and passes input and keyboard focus from
 * one dialog to the next. Create builds the frame once, Show hangs the control under the main
 * root, and Hide takes it out again. A shown dialog keeps in formerFocus and formerModal what it
 * displaced, so dialogs shown over each other form a chain, which LeaveToDialogAbove mends when
 * one leaves it from the middle. The watcher turns keys and clicks into calls of Accept, Cancel
 * and ButtonClicked.
 */
#include "UI/Skin/ModalControl.h"
#include "Program/QMZApplication.h"
#include "UI/ControlManager.h"
#include "UI/Skin/QMZButtonControl.h"
#include "UI/Skin/QMZWindowControl.h"
#include "UI/Skin/ScrollContainerControl.h"

namespace PLOQ {
ModalControl::ModalControl(ControlManager& controlManager)
    : RenderControl(controlManager), content(new RenderControl(controlManager)) {
    SetBlendColor({0.5f, 0.5f, 0.5f, 0.4f});
    SetFillAnchors();
    SetEnable(true);
    SetActive(true);
    content->SetTransparent(true);
}

ModalControl::~ModalControl() = default;

bool ModalControl::Create() {
    const RefPointer<QMZWindowControl> made(new QMZWindowControl(GetManager()));
    if (!made->Create(QMZWindowControl::Buttons::None) ||
        !made->Create({.parent = this, .rectangle = {0, 0, 300, 200}}))
        return false;
    // Set only when both steps have worked, so SetTitle, FitContent and Show can take a frame that
    // is not null for a finished one.
    frame = made;
    frame->SetResizable(false);
    frame->SetContent(*content);
    frame->SetAnchor(AnchorPoint::Center, AnchorPoint::Center);
    return true;
}

bool ModalControl::SetTitle(const String& title) {
    return frame && frame->SetTitle(title);
}

void ModalControl::SetContentSize(const Vector2& size) {
    wantedSize = size;
    FitContent();
}

void ModalControl::FitContent() {
    if (!frame || !wantedSize)
        return;
    // What the frame adds around the content is taken off the window's height. With a window of
    // 600, a frame of 240 and a content of 200, 40 is lost and 560 is left, so a wanted height of
    // 700 becomes 560.
    const float room = GetManager().GetMainRoot().GetSize().y - (frame->GetSize().y - content->GetSize().y);
    content->SetSize({wantedSize->x, Min(wantedSize->y, Max(room, 0))});
}

void ModalControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    // The veil fills its parent, so a resized window arrives here. As wantedSize keeps the full
    // wish, a content that was cut short grows back once there is room.
    FitContent();
    RenderControl::RectangleChanged(oldPosition, oldSize);
}

RefPointer<RenderControl> ModalControl::CreateLabel(FontUse font, const Rect& rectangle) {
    const RefPointer<RenderControl> label(new RenderControl(GetManager()));
    label->SetTransparent(true);
    const bool isMade = label->Create({.parent = content.Get(), .rectangle = rectangle, .behaviour = WrapsText}) &&
                        label->SetFont(QMZApplication::Get().GetFont(font));
    return isMade ? label : nullptr;
}

RefPointer<QMZButtonControl> ModalControl::CreateButton(const String& text) {
    const RefPointer<QMZButtonControl> button(new QMZButtonControl(GetManager()));
    if (!button->Create(text, content.Get()))
        return nullptr;
    watcher.AddSubject(button.Get());
    return button;
}

RefPointer<ContainerControl> ModalControl::CreateScroller(Control& part) {
    const RefPointer<ScrollContainerControl> scroller(new ScrollContainerControl(GetManager()));
    if (!scroller->Control::Create({.parent = content.Get()}) || !scroller->CreateBars())
        return nullptr;
    // The bars get no room of their own.
    scroller->SetMargins(
        {.right = -scroller->GetTrack(Axis::Y)->GetSize().x, .bottom = -scroller->GetTrack(Axis::X)->GetSize().y});
    scroller->GetTrack(Axis::X)->SetVisible(false);
    scroller->SetContent(part);
    return scroller;
}

bool ModalControl::Show() {
    if (!frame)
        return false;
    const HeldControl held(this);
    // A dialog that is already on top keeps what it has stored, or it would become its own
    // formerModal. One that lies under another first leaves its old place in the chain, and then
    // goes on top.
    if (GetManager().GetModalControl() != this) {
        LeaveToDialogAbove();
        formerFocus = GetManager().GetFocusOrParkedControl();
        formerModal = GetManager().GetModalControl();
    }
    if (!SetParent(&GetManager().GetMainRoot()))
        return false;
    FitContent();
    SetVisible(true);
    TakeInput();
    return true;
}

// One that was shown over this one will give back, in its place, what this one has taken.
void ModalControl::LeaveToDialogAbove() {
    auto* above = dynamic_cast<ModalControl*>(GetManager().GetModalControl());
    // Goes down the chain from the top to the dialog that was shown directly over this one. It
    // ends at null when there is none, as when this one is on top or not shown.
    while (above && above->formerModal.Get() != this)
        above = dynamic_cast<ModalControl*>(above->formerModal.Get());
    if (!above)
        return;
    // With A, B and C shown in that order, hiding B makes A the formerModal of C.
    above->formerFocus = formerFocus.Get();
    above->formerModal = formerModal.Get();
}

// Runs in Show, and again when the dialog above is hidden. The watcher may then still have the
// manager as its subject, so it is taken off before it is put back.
void ModalControl::TakeInput() {
    // As a new observer it doesn't hear the key that is just being told, which has closed the dialog above.
    watcher.SetSubject(nullptr);
    watcher.SetSubject(&GetManager());
    GetManager().SetModalControl(*this);
}

void ModalControl::Hide() {
    if (!IsShown())
        return;
    // Has to come before the two fields are cleared, since it copies them to the dialog above.
    LeaveToDialogAbove();
    const HeldControl held(this), focus(formerFocus.Get()), modal(formerModal.Get());
    formerFocus = nullptr;
    formerModal = nullptr;
    watcher.SetSubject(nullptr);
    const bool wasOnTop = GetManager().EndModalControl(*this);
    SetParent(nullptr);
    // When this dialog was not on top, the one above keeps the input. Another dialog gets it
    // through TakeInput, because its watcher must be joined anew; a plain control is just made
    // modal.
    if (wasOnTop && modal && modal->IsEffectivelyVisible()) {
        if (auto* dialog = dynamic_cast<ModalControl*>(modal.Get()))
            dialog->TakeInput();
        else
            GetManager().SetModalControl(*modal);
    }
    if (focus)
        focus->SetKeyboardFocus(true);
}

void ModalControl::Watcher::OnMouseClicked(Control& sender, const Vector2&, int button) {
    const HeldControl held(&dialog);
    if (button == LeftButton)
        dialog.ButtonClicked(sender);
}

void ModalControl::Watcher::OnManagerKeyPressed(Key key, int, bool repeated) {
    // A key that is still held from before would answer a question that nobody has read.
    if (repeated || dialog.GetManager().GetModalControl() != &dialog)
        return;
    const HeldControl held(&dialog);
    // The buttons are only tested for null here. Accept or Cancel runs directly, without a click
    // on them.
    if (dialog.acceptButton && (key == Key::Return || key == Key::Space))
        dialog.Accept();
    else if (dialog.cancelButton && key == Key::Escape)
        dialog.Cancel();
}
}
