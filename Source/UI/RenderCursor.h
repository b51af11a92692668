#pragma once
#include "UI/Cursor.h"
#include "UI/RenderControl.h"

namespace PLOQ {
// A cursor that is also a control: while attached it lies on the overlay root, with its corner at the mouse.
class RenderCursor : public RenderControl, public Cursor {
public:
    using RenderControl::RenderControl;

    ControlManager& GetControlManager() const override { return GetManager(); }
    void Show(bool isShown) override { SetVisible(isShown); }
    void MoveTo(const Vector2& mousePosition) override { SetPosition(mousePosition); }

    void OnFinalRelease() override {
        Detach();
        RenderControl::OnFinalRelease();
    }
};
}
