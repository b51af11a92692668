#pragma once

namespace PLOQ {
class Control;
class LayoutContext;
class LayoutElement;

// Gives the control the anchors that the children of an element "Anchors" describe; the others stay.
void LayoutAnchors(Control& control, const LayoutElement& anchors, const LayoutContext& context);
}
