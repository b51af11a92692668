#pragma once
#include "UI/StretchableButtonControl.h"
#include "UI/ToggleControl.h"

// Small controls in the program's look. The caller holds them; null means that a picture or the text layout is missing.
namespace PLOQ {
// A transparent text, just as large as it needs to be.
RefPointer<RenderControl> CreateTextLabel(Control& parent, Font* font, const String& text);

// A box at `position` and its text `labelX` further right; a click on either toggles. They are the toggle's image
// target and text target.
RefPointer<ToggleControl> CreateCheckBox(Control& parent, const Vector2& position, const String& text, float labelX);

// 120 x 20 until it is given another size.
RefPointer<StretchableButtonControl> CreateStretchableTextButton(Control& parent, const String& text);
}
