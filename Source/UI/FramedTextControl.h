#pragma once
#include "UI/RenderControl.h"

namespace PLOQ {
// A text that is always just as large as it needs to be, with a narrow margin for a frame.
class FramedTextControl : public RenderControl {
public:
    explicit FramedTextControl(ControlManager& controlManager);

    bool SetText(const String& text) override;
};
}
