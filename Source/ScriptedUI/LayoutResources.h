#pragma once
#include "Foundation/Rect.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include <optional>

// The fonts, images and masks that layouts name. What is missing is null, with a line in the trace. Fonts and images
// are made once for each control manager, and stay until it is closed.
namespace PLOQ {
class ControlManager;
class Font;
class LayoutElement;
class LayoutStore;
class SelectionMask;
class Texture;

// A file in the assets, or its copy in the folder of the language.
RefPointer<Texture> LoadLayoutTexture(const String& name, ControlManager& manager);

// What the attributes "image", "subRect" and "subPosSize" give. An image comes with its whole rectangle unless another
// one is named.
struct LayoutImage {
    std::optional<RefPointer<Texture>> texture;
    std::optional<Rect> rect;
};
LayoutImage ReadImageAttributes(const LayoutElement& element, ControlManager& manager);

// The font that the layout of that name describes. Nothing when that names no typeface: the font is to stay then.
std::optional<RefPointer<Font>> ReadFontDescription(const String& name, const LayoutStore& store,
                                                    ControlManager& manager);
// The same for the attribute "font"; nothing without it.
std::optional<RefPointer<Font>> ReadFontAttribute(const LayoutElement& element, const LayoutStore& store,
                                                  ControlManager& manager);

// Nothing without the attribute "selectionMask".
std::optional<RefPointer<SelectionMask>> ReadSelectionMask(const LayoutElement& element);

// The attribute "locText" in the user's language, or else "text".
std::optional<String> ReadShownText(const LayoutElement& element);
}
