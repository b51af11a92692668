#pragma once
#include "Foundation/Rect.h"
#include "Render/TextLayout.h"

namespace PLOQ {
class Texture;

// A text layout that can be drawn: a rectangle of the layout's size, textured with GetTexture and GetTexCoords,
// blended, in the font's colour.
class TextLayoutRender : public TextLayout {
public:
    using TextLayout::TextLayout;

    // Where the text lies in the texture; all 0 without one.
    virtual Rect GetTexCoords() = 0;
    // Of the texture's storage in pixels.
    virtual Vector2 GetTextureSize() = 0;
    // Null while there is nothing to draw.
    virtual Texture* GetTexture() = 0;
};
}
