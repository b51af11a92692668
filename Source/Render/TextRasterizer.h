#pragma once
#include "Render/FontPlatform.h"
#include "Render/TextLayout.h"

namespace PLOQ {
// A text as it is to stand on the screen. It is laid out the same way for measuring and for drawing.
struct TextBlock {
    const String& text;
    // Null measures 0 and draws nothing.
    const FontPlatform* font;
    TextLayout::HorizontalAlignment alignment;
    int maxWidth;
    bool ellipsis;
};

// In whole pixels.
Vector2 MeasureText(const TextBlock& block);
// How much of each pixel is covered by letters, from 0 to 255, in rows of `width` bytes from the top.
BasicArray<std::uint8_t> RasterizeText(const TextBlock& block, int width, int height);
}
