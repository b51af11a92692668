#pragma once
#include "Foundation/Color.h"
#include "UI/Control.h"
#include "UI/ControlDrag.h"
#include "UI/ControlManagerObserver.h"

namespace PLOQ {
class TextLayoutRender;

// A window inside the user interface: a frame with a title around one content control. It is moved by its title bar and
// resized by its borders, follows the size of its content, and comes to the top when the keyboard focus enters it.
// Derived classes give it its measures and draw the frame.
class WindowControl : public Control {
public:
    using DragZone = PLOQ::DragZone;
    struct Measures {
        // The borders.
        float left = 0, top = 0, right = 0, bottom = 0;
        // From the window's top edge.
        float titleHeight = 0;
        // How far a corner reaches along the borders.
        float cornerSize = 0;
    };
    struct TitleLook {
        // What the text is aligned in; a longer one ends in an ellipsis.
        Rect rect = {};
        Color color = {};
        // Lies one unit to the right and down.
        std::optional<Color> shadow = {};
    };

    // It takes the mouse and the keyboard focus, which it hands on to its content.
    explicit WindowControl(ControlManager& controlManager);
    ~WindowControl() override;

    // The window keeps it and gives it the room inside the frame. One that refuses to be activated is not taken.
    Control* GetContent() const { return content.Get(); }
    void SetContent(Control& newContent);
    // False when the renderer makes no text layout.
    bool SetTitle(const String& title);

    void SetMeasures(const Measures& newMeasures);
    void SetTitleLook(const TitleLook& look);
    // Unlike the minimum size of any control, this one doesn't hold while the window is minimised.
    void SetMinimumWindowSize(const Vector2& smallest);
    void SetResizable(bool resizable) { isResizable = resizable; }
    bool CanResize() const { return isResizable && !isMinimized; }

    // Down to the title bar, and back.
    bool IsMinimized() const { return isMinimized; }
    void Minimize();
    void Restore();
    // Whether the keyboard focus is inside.
    bool IsActiveWindow() const { return isActiveWindow; }

    DragZone HitZone(const Vector2& point) const;
    // None outside a drag.
    DragZone GetDragZone() const { return drag.GetZone(); }

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    void MouseMoved(const Vector2& point) override;
    void MousePressed(const Vector2& point, int button) override;
    void MouseReleased(const Vector2& point, int button) override;
    void Draw(ControlDrawContext& context) override;

protected:
    // Below the title; the viewport is set.
    virtual void DrawFrame(ControlDrawContext&) {}
    // Bold and white, so that the title's colour is what shows. Null when the renderer refuses.
    virtual RefPointer<TextLayoutRender> CreateTitleLayout();
    virtual void Resized(const Vector2& /*oldSize*/) {}
    virtual void Activated() {}
    virtual void Deactivated() {}
    virtual void Minimized() {}
    virtual void Restored() {}
    // Chooses the cursor for the zone that is dragged, or else for the one at this point.
    virtual void UpdateCursor(const Vector2& point);

private:
    // A member and no base, so that derived classes are free to be observers of their own.
    class Watcher : public ControlObserver, public ControlManagerObserver {
    public:
        explicit Watcher(WindowControl& owner) : window(owner) {}
        void OnRectangleChanged(Control&, const Vector2&, const Vector2&) override;
        void OnManagerHotControlChanged(Control* oldHot, Control*) override;
        void OnManagerKeyboardFocusChanged(FocusReason, Control*, Control* focus, int) override {
            window.FollowFocus(focus);
        }
        void OnFinalRelease() override {}

    private:
        WindowControl& window;
    };

    Rect GetContentRect() const;
    Vector2 GetSizeAroundContent() const;
    Vector2 GetAllowedSize() const;
    void FitContent();
    void FollowFocus(const Control* focus);
    void DrawTitle(ControlDrawContext& context);

    RefPointer<Control> content;
    RefPointer<TextLayoutRender> titleLayout;
    Measures measures;
    TitleLook titleLook;
    Vector2 smallestSize;
    bool isResizable = true, isMinimized = false, isActiveWindow = false, isFittingContent = false;
    ControlDrag drag;
    Watcher watcher{*this};
};
}
