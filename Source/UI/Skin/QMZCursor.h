#pragma once
#include "Platform/WindowCursor.h"
#include "UI/RenderCursor.h"

namespace PLOQ {
class QMZCursor;

class QMZCursorObserver : public Observer<QMZCursor, QMZCursorObserver> {
public:
    virtual void OnCursorChanged(CursorId) {}
};

// The program's mouse pointer. The desktop draws it, in its own shapes or in ours; as a control it has no size, and
// only tells where the mouse is.
//
//     RefPointer<QMZCursor> cursor(new QMZCursor(manager));
//     if (!cursor->Attach()) ...
class QMZCursor : public RenderCursor, public Notifier<QMZCursorObserver> {
public:
    // A picture that is missing becomes the arrow.
    explicit QMZCursor(ControlManager& controlManager);

    bool Attach() override;
    void Show(bool shows) override;
    CursorId GetShape() const override { return shape; }
    bool SetShape(CursorId newShape) override;
    // What the window is given for a shape; null for None, and for a number without one.
    WindowCursor* GetWindowCursor(CursorId id) const;

    void OnFinalRelease() override;

    // The observers of both its subjects join here.
    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<QMZCursorObserver>::AddObserver;
    using Notifier<QMZCursorObserver>::RemoveObserver;

private:
    void UpdateWindow();

    BasicMap<CursorId, RefPointer<WindowCursor>> shapes;
    CursorId shape = CursorId::Pointer;
    bool isShown = true;
};

// Makes the program's own shapes, "openHand" to "hide", known to layouts. Before the scripts load.
void RegisterCursorNames();
}
