#pragma once
#include "UI/Skin/QMZCursor.h"

namespace PLOQ {
// The picture of the keys that turn a carried brick. It hangs on the mouse while the cursor is the closed hand, if the
// preference "SHOWBRICKREORIENTATION" was on when the hand closed.
class BrickReorientationControl : public RenderControl, private ControlObserver, private QMZCursorObserver {
public:
    explicit BrickReorientationControl(QMZCursor& followed);

    // Under the cursor's parent. False without the picture.
    [[nodiscard]] bool Create(Control* newParent);

    void OnFinalRelease() override;

private:
    void OnCursorChanged(CursorId shape) override;
    void OnRectangleChanged(Control&, const Vector2&, const Vector2&) override;

    RefPointer<QMZCursor> pointer;
};
}
