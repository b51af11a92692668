#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Rect.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include "UI/ControlAnchors.h"
#include "UI/ControlObserver.h"
#include "UI/CursorId.h"
#include <optional>

namespace PLOQ {
class ControlAugmentation;
class ControlDrawContext;
class ControlManager;
class HeldControl;
class SelectionMask;

// The bits of Control::SetBehaviourFlags. Scripts know these numbers; other bits are kept and mean nothing here.
enum ControlBehaviourFlags : unsigned {
    TakesMouseInput = 1,
    TakesKeyboardFocus = 2,
    KeepsBuffer = 4,            // see BufferedAbleRenderControl
    SizeFromImage = 0x40000000, // see RenderControl
    WrapsText = 0x80000000
};

// The bits that name sides of a rectangle.
enum ControlSides : unsigned { TopSide = 1, LeftSide = 2, BottomSide = 4, RightSide = 8, AllSides = 15 };

// What Control::Create sets in one go.
struct ControlSettings {
    // As in Control::SetParent.
    Control* parent = nullptr;
    Control* after = nullptr;
    Rect rectangle = {};
    // Is added to what the control has already.
    unsigned behaviour = 0;
    bool isHitWithoutMask = false;
    bool isVisible = true, isEnabled = true, isActive = true;
    bool takesFocus = false;
};

// A rectangle of the user interface, in the tree of one window's ControlManager. It draws nothing; RenderControl does.
//
//     RefPointer<Control> panel(new Control(manager));
//     panel->Create({.parent = &manager.GetMainRoot(), .behaviour = TakesMouseInput, .isHitWithoutMask = true});
//     panel->SetFillAnchors(-5, 5, -5, 5);
//
// A parent does not keep its children alive: whoever made a control holds it, and letting go takes it out of the tree.
// A new control is hidden, disabled and inactive until Create or the setters say otherwise. Its position is in the
// parent's units and its size in its own, both whole numbers; the scale turns own units into the parent's.
//
// Any event may change the tree or let go of any control. Everything here may be called from a constructor too. Main
// thread only.
class Control : public Notifier<ControlObserver> {
public:
    // Keeps the manager alive.
    explicit Control(ControlManager& controlManager);
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;
    ~Control() override;

    // False as soon as one of the steps is refused.
    bool Create(const ControlSettings& settings);
    ControlManager& GetManager() const { return manager; }

    Control* GetParent() const { return parent; }
    // From the lowest to the topmost. Whoever calls into them walks HoldChildren instead.
    const BasicArray<Control*>& GetChildren() const { return children; }
    BasicArray<HeldControl> HoldChildren() const;
    // The place among the siblings: on top for a null `after`, lowest when `after` is the parent, else just above that
    // sibling. With an `after`, a null parent means its parent; both null take the control out of the tree.
    // False for a root, for a parent below the control, and when its activation is refused: then it has no parent.
    bool SetParent(Control* newParent, Control* after = nullptr);
    bool MoveAfter(Control* after);
    // A control is not its own descendant.
    bool IsDescendantOf(const Control& ancestor) const;
    // One of the manager's three, which can't be moved, resized or given a parent.
    bool IsRoot() const { return isRoot; }
    // Whether it lies below the manager's roots.
    bool IsAttached() const { return isAttached; }
    // Its last reference has gone: it takes no more children, anchors or augmentations.
    bool IsReleased() const { return isReleased; }

    // The setters answer false for a root. Anchors and size limits stand above what they are given.
    const Vector2& GetPosition() const { return position; }
    bool SetPosition(const Vector2& newPosition) { return SetGeometry(newPosition, size); }
    const Vector2& GetSize() const { return size; }
    bool SetSize(const Vector2& newSize) { return SetGeometry(position, newSize); }
    // Without the scale.
    Rect GetRect() const { return {position, size}; }
    bool SetRectangle(const Rect& rectangle) { return SetGeometry(rectangle.Position(), rectangle.Size()); }
    bool SetGeometry(const Vector2& newPosition, const Vector2& newSize);
    const Vector2& GetScale() const { return scale; }
    // False unless both are above 0.
    bool SetScale(const Vector2& newScale);
    // What it takes up in its parent: the size times the scale.
    Vector2 GetExtent() const { return {size.x * scale.x, size.y * scale.y}; }
    // False when the minimum would be negative or above the maximum, or the maximum above 2^25.
    const Vector2& GetMinSize() const { return minSize; }
    bool SetMinSize(const Vector2& newMinSize);
    const Vector2& GetMaxSize() const { return maxSize; }
    bool SetMaxSize(const Vector2& newMaxSize);

    // Moves it into its parent; where it is too large, its top left corner stays inside.
    bool ConstrainToParent();
    // Around the children's rectangles, without their scales. Nothing without children.
    std::optional<Rect> GetChildrenBounds() const;
    // Moves these sides to the children's bounds; the children keep their places on the screen.
    void FitToChildren(unsigned sides = AllSides);
    // The same, only where children stick out.
    void GrowToChildren(unsigned sides = AllSides);
    // The same for any rectangle in own units.
    void FitToBounds(const Rect& bounds, unsigned sides = AllSides);

    // A null `dependent` is the parent, also a later one. Own point + offset = the dependent's point. An anchor rests
    // until some control lies above both ends: one to the parent needs a grandparent.
    void SetAnchor(AnchorPoint own, AnchorPoint other, const Vector2& offset = {}, Control* dependent = nullptr);
    void SetAxisAnchor(Axis axis, AnchorEdge own, AnchorEdge other, float offset = 0, Control* dependent = nullptr);
    void SetAxisAnchors(Axis axis, const AnchorDescription& first, const AnchorDescription& second);
    // Each edge on the same edge of the dependent: -5 at the start and 5 at the end keep it 5 inside.
    void SetAxisFillAnchors(Axis axis, float start = 0, float end = 0, Control* dependent = nullptr);
    void SetFillAnchors(float left = 0, float right = 0, float top = 0, float bottom = 0, Control* dependent = nullptr);
    // Null leaves that anchor as it is.
    void SetAnchors(const AnchorDescription* firstX, const AnchorDescription* secondX, const AnchorDescription* firstY,
                    const AnchorDescription* secondY);
    const AnchorDescription& GetAnchor(AnchorSlot slot) const { return anchors.Get(slot); }

    // Between own units and root units, which are the window's pixels.
    Vector2 ToLocalPoint(const Vector2& rootPoint) const;
    Vector2 ToRootPoint(const Vector2& point) const;
    // From own units to those of `destination`; null is the root.
    Vector2 ConvertPoint(const Control* destination, const Vector2& point) const;
    Vector2 GetRootPosition() const { return ToRootPoint({}); }
    // Whether its rectangle overlaps the parent's, hidden or not.
    bool IsVisibleInParent() const;

    // Each is effective while it is set here and in every control above, up to a root.
    bool IsVisible() const { return visible.isSet; }
    bool IsEffectivelyVisible() const { return visible.isEffective; }
    void SetVisible(bool isVisible);
    bool IsEnabled() const { return enabled.isSet; }
    bool IsEffectivelyEnabled() const { return enabled.isEffective; }
    void SetEnable(bool isEnabled);
    bool IsActive() const { return active.isSet; }
    bool IsEffectivelyActive() const { return active.isEffective; }
    // False when this control or one below refuses.
    bool SetActive(bool isActive);

    bool HasBehaviour(unsigned flags) const { return (behaviour & flags) == flags; }
    // All answer false when KeepsBuffer is refused; the other bits count then.
    bool SetBehaviourFlags(unsigned flags);
    bool AddBehaviour(unsigned flags) { return SetBehaviourFlags(behaviour | flags); }
    bool RemoveBehaviour(unsigned flags) { return SetBehaviourFlags(behaviour & ~flags); }

    // Where the mouse meets the control: as its mask says, and without one everywhere or nowhere. A control that is hit
    // but takes no mouse input hands it to the nearest one above that does.
    SelectionMask* GetSelectionMask() const { return selectionMask.Get(); }
    void SetSelectionMask(SelectionMask* mask);
    bool IsHitWithoutMask() const { return isHitWithoutMask; }
    void SetHitWithoutMask(bool isHit);
    // The topmost control that is hit, this one or one below. The point is in the parent's units.
    Control* FindControlAt(const Vector2& parentPoint);

    // It is the hot control, and the pointer is over it.
    bool IsMouseInside() const { return isMouseInside; }
    // Bit n: button n went down on this control and is still held.
    unsigned GetPressedButtons() const { return pressedButtons; }
    bool IsButtonPressed(int button) const { return (pressedButtons >> button & 1) != 0; }
    // Stays the hot control wherever the mouse goes. False unless it is visible, takes the mouse and may have input.
    bool CaptureMouse();
    void ReleaseMouse();
    bool IsCapturingMouse() const;
    // The shape while it is hot.
    CursorId GetCursor() const { return cursor; }
    void SetCursor(CursorId newCursor);

    bool HasKeyboardFocus() const;
    // Whether the wish holds afterwards.
    bool SetKeyboardFocus(bool takesFocus);

    // Null when the name is free. To add one, see ControlAugmentation::Attach.
    ControlAugmentation* GetAugmentation(const String& name) const;
    const BasicMap<String, RefPointer<ControlAugmentation>>& GetAugmentations() const { return augmentations; }

    // Has it drawn anew soon, if it can be seen.
    void Invalidate();
    // For what a Draw may change itself: does nothing while the window is being drawn.
    void InvalidateUnlessDrawing();
    bool IsDirty() const { return isDirty; }
    // Whether it draws through its buffer. Switching off keeps the buffer; false when there can't be one.
    bool IsBuffered() const { return isBuffered; }
    bool SetBuffered(bool drawsThroughBuffer);

    // The events, for derived classes to extend. Each tells the observers; points are in own units.
    virtual bool HitTest(const Vector2& point);
    // It has come below the roots, or has left them; parents hear it before their children.
    virtual void Attached();
    virtual void Detached();
    virtual void ParentChanged();
    virtual void OrderChanged();
    // Also lays out what is anchored to it.
    virtual void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize);
    virtual void ScaleChanged(const Vector2& oldScale);
    // These six follow the effective states.
    virtual void Shown();
    virtual void Hidden();
    virtual void Enabled();
    virtual void Disabled();
    virtual bool Activate();
    virtual void Deactivate();
    virtual void MouseEntered(const Vector2& point);
    virtual void MouseLeft(const Vector2& point);
    virtual void MouseMoved(const Vector2& point);
    virtual void MousePressed(const Vector2& point, int button);
    virtual void MouseReleased(const Vector2& point, int button);
    // After the release, when the pointer is still over the control.
    virtual void MouseClicked(const Vector2& point, int button);
    // After the second press, when the first click was on this control too.
    virtual void MouseDoubleClicked(const Vector2& point, int button);
    virtual void MouseWheel(int axis, float delta);
    virtual void CaptureGained();
    virtual void CaptureLost();
    virtual void KeyboardFocusGained(FocusReason reason, Control* previous, int modifiers);
    virtual void KeyboardFocusLost(Control* next);
    virtual void KeyPressed(Key key, int modifiers, bool repeated);
    virtual void KeyReleased(Key key, int modifiers);
    virtual void Char(char16_t character, int modifiers, bool repeated);
    virtual bool BeginBuffering();
    virtual void EndBuffering();

    // Draws the control itself; its children follow. Begin with ControlDrawContext::SetViewport.
    virtual void Draw(ControlDrawContext&) {}
    // Makes its buffer the target of Draw; false when it has none.
    virtual bool BeginBufferedDraw(ControlDrawContext&) { return false; }
    // Draws what the buffer holds.
    virtual void DrawBuffered(ControlDrawContext&) {}

    int AddRef() override;
    void OnFinalRelease() override;

protected:
    // Has the parent drawn anew, but not this control's buffer.
    void InvalidateParent();

private:
    friend class ControlAnchors;
    friend class ControlAugmentation;
    friend class ControlDrawPass;
    friend class ControlManager;
    friend class HeldControl;
    friend class MouseRouter;

    struct State {
        bool isSet = false, isEffective = false;
    };
    enum class Relayout { WhenChanged, Always };
    struct RootTag {};

    Control(ControlManager& controlManager, Control* above, RootTag);
    void Dissolve();
    void TakeOut();
    void Link(Control& newParent, const Control* after);
    void Unlink();
    bool EnterTree();
    void LeaveTree();
    void UpdateAttachment();
    bool FollowParent(State Control::* state);
    void UpdateEffectiveVisibility();
    void UpdateEffectiveEnable();
    bool UpdateEffectiveActive();
    bool UpdateBuffering();
    void DropKeyboardFocus();
    void RequestHitTest();
    void LayOut(Vector2 newPosition, Vector2 newSize, Relayout relayout);
    void RelayoutDependents();
    void ApplySizeLimits();
    bool Ask(bool (ControlObserver::*question)(Control&));

    // What a hit test reads of every sibling lies together.
    Vector2 position, size, scale = {1, 1};
    State visible, enabled, active;
    bool isRoot = false, isAttached = false, isShared = false, isReleased = false;
    bool isDirty = false, isBuffered = false, isHitWithoutMask = false, isMouseInside = false;
    unsigned behaviour = 0, pressedButtons = 0, layoutDepth = 0;
    CursorId cursor = CursorId::Pointer;
    Vector2 minSize, maxSize = {32768, 32768};

    ControlManager& manager;
    Control* parent = nullptr;
    BasicArray<Control*> children;
    ControlAnchors anchors{*this};
    RefPointer<SelectionMask> selectionMask;
    BasicMap<String, RefPointer<ControlAugmentation>> augmentations;
};

// Keeps a control alive across callbacks. Unlike a RefPointer it is also safe while nobody holds the control yet, as in
// its constructor. May be null.
class HeldControl {
public:
    HeldControl(Control* held) : control(held), reference(held && held->isShared ? held : nullptr) {}

    Control* Get() const { return control; }
    Control* operator->() const { return control; }
    Control& operator*() const { return *control; }
    explicit operator bool() const { return control != nullptr; }

private:
    Control* control;
    RefPointer<Control> reference;
};

// Points to a control without keeping it alive, and becomes null when it goes.
class WeakControl {
public:
    WeakControl& operator=(Control* control) {
        observer.RemoveAllSubjects();
        if (control && !control->IsReleased())
            observer.AddSubject(control);
        return *this;
    }
    Control* Get() const { return observer.GetSubjects().IsEmpty() ? nullptr : observer.GetSubjects().Front(); }

    WeakControl() = default;
    WeakControl(const WeakControl&) = delete;
    WeakControl& operator=(const WeakControl&) = delete;

private:
    ControlObserver observer;
};
}
