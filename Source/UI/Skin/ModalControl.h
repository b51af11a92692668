#pragma once
#include "UI/ControlManagerObserver.h"
#include "UI/RenderControl.h"

namespace PLOQ {
class ContainerControl;
class QMZButtonControl;
class QMZWindowControl;
enum class FontUse : unsigned;

// The base of dialogs: a grey veil over the whole window, with a framed window in its middle. While it is shown, input
// reaches only the dialog. A dialog is made once, and is out of the tree between Hide and Show.
//
//     bool RenameDialog::Create() {
//         if (!ModalControl::Create()) return false;
//         SetContentSize({300, 100});   // the frame follows
//         ok = CreateButton(LocalizedString("OK"));
//         SetAcceptButton(ok.Get());
//         ...
//
// One dialog may be shown over another, which goes on afterwards. They may be hidden in any order.
class ModalControl : public RenderControl {
public:
    explicit ModalControl(ControlManager& controlManager);
    ~ModalControl() override;

    // False when a picture is missing.
    [[nodiscard]] virtual bool Create();
    // False before Create.
    bool SetTitle(const String& title);
    // Where the parts of the dialog go.
    RenderControl& GetContent() const { return *content; }

    // Returns at once. False before Create.
    virtual bool Show();
    // Gives the keyboard focus back.
    virtual void Hide();
    bool IsShown() const { return GetParent() != nullptr; }

    // Both only hide it.
    virtual void Accept() { Hide(); }
    virtual void Cancel() { Hide(); }

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;

protected:
    // The content gets that size, but is never higher than the window has room for. So anchor buttons to its bottom,
    // and put what may be too high into a scroller.
    void SetContentSize(const Vector2& size);
    // With the first, Enter and Space accept; with the second, Escape cancels. Null for none. Clicks are up to the
    // dialog.
    void SetAcceptButton(Control* button) { acceptButton = button; }
    void SetCancelButton(Control* button) { cancelButton = button; }

    // Parts under the content, which the caller holds. The label's text breaks at its width. A click on the button
    // comes to ButtonClicked. Null when a picture is missing.
    RefPointer<RenderControl> CreateLabel(FontUse font, const Rect& rectangle);
    RefPointer<QMZButtonControl> CreateButton(const String& text);
    virtual void ButtonClicked(Control&) {}
    // Its thumb lies over the right edge, and shows only while `part` is too high. The caller anchors it.
    RefPointer<ContainerControl> CreateScroller(Control& part);

private:
    // A member and no base, so that derived classes are free to be observers of their own.
    class Watcher : public ControlObserver, public ControlManagerObserver {
    public:
        explicit Watcher(ModalControl& owner) : dialog(owner) {}
        void OnMouseClicked(Control& sender, const Vector2&, int button) override;
        void OnManagerKeyPressed(Key key, int modifiers, bool repeated) override;
        void OnFinalRelease() override {}

    private:
        ModalControl& dialog;
    };

    void LeaveToDialogAbove();
    void TakeInput();
    void FitContent();

    RefPointer<QMZWindowControl> frame; // null before Create
    RefPointer<RenderControl> content;
    std::optional<Vector2> wantedSize; // of the content
    RefPointer<Control> acceptButton, cancelButton;
    WeakControl formerFocus, formerModal;
    Watcher watcher{*this};
};
}
