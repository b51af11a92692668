/*
 * Draws the text of a layout into a texture that carries the font's colour everywhere and the
 * shape of the letters in its alpha. A change only marks the texture as stale; GetTexture draws it
 * again on the next request. GetTextureSize and GetTexCoords go through GetTexture as well, so
 * even asking for a size can draw.
 */
#include "Render/PlatformTextLayout.h"
#include "Render/BitmapObject.h"
#include "Render/Render.h"
#include "Render/TextRasterizer.h"
#include <cmath>
#include <cstring>

namespace PLOQ {
// A transparent frame around the text, so that smoothed edges fade out.
static constexpr int Border = 1;

PlatformTextLayout::PlatformTextLayout(const CreateArgs& args, Render& renderer)
    : TextLayoutRender(args), render(&renderer) {}
PlatformTextLayout::~PlatformTextLayout() = default;

// The flag is set first, so that whatever the base class sets off already finds the texture stale.
void PlatformTextLayout::NotifyChanged() {
    isTextureStale = true;
    TextLayoutRender::NotifyChanged();
}

// The whole bitmap gets the font's colour; only the letters are opaque.
static void Fill(const TextureSettings& bitmap, const Color& color, const BasicArray<std::uint8_t>& coverage) {
    // The coverage must have one byte for each pixel inside the frame, in rows without padding.
    // For a text of 10 by 4 the bitmap is 12 by 6, and the first coverage byte lands in row 1 at
    // byte 4 * (0 + 1) + 3 = 7.
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.height);
    const int textWidth = width - 2 * Border, textHeight = height - 2 * Border;
    const std::uint8_t pixel[4] = {static_cast<std::uint8_t>(color.r * 255), static_cast<std::uint8_t>(color.g * 255),
                                   static_cast<std::uint8_t>(color.b * 255), 0};
    for (int y = 0; y < height; ++y) {
        std::uint8_t* row = static_cast<std::uint8_t*>(bitmap.pixels) + std::ptrdiff_t(y) * bitmap.pitch;
        for (int x = 0; x < width; ++x)
            std::memcpy(row + 4 * x, pixel, 4);
        const int textY = y - Border;
        if (textY < 0 || textY >= textHeight)
            continue;
        for (int x = 0; x < textWidth; ++x)
            row[4 * (x + Border) + 3] = coverage[std::size_t(textY) * textWidth + x];
    }
}

RefPointer<Texture> PlatformTextLayout::DrawTexture() {
    const Vector2 size = GetSize();
    if (size.x < 1 || size.y < 1)
        return nullptr;
    // Rounded up, so that a partly covered pixel still has room: a width of 10.2 gives 11, and 13
    // with the frame.
    const int width = static_cast<int>(std::ceil(size.x)), height = static_cast<int>(std::ceil(size.y));
    Texture::MutableCreateArgs2D args;
    args.alphaMode = Texture::AlphaMode::AlphaChannel;
    args.width = static_cast<unsigned>(width + 2 * Border);
    args.height = static_cast<unsigned>(height + 2 * Border);
    RefPointer<Texture> drawn = render->CreateTexture(args);
    if (!drawn)
        return nullptr;
    const RefPointer<BitmapObject> bitmap = drawn->GetBitmap(0);
    Fill(bitmap->GetSettings(), GetFont()->GetColor(), RasterizeText(GetBlock(), width, height));
    bitmap->Commit();
    return drawn;
}

Texture* PlatformTextLayout::GetTexture() {
    if (isTextureStale) {
        // Cleared before drawing, so an empty or failed result stays null and isn't tried again
        // until the next change.
        isTextureStale = false;
        // The old one first: its storage may serve the new one.
        texture = nullptr;
        texture = DrawTexture();
    }
    return texture.Get();
}

Vector2 PlatformTextLayout::GetTextureSize() {
    const Texture* present = GetTexture();
    return present ? present->GetAllocatedSize() : Vector2();
}

Rect PlatformTextLayout::GetTexCoords() {
    const Vector2 storage = GetTextureSize();
    if (storage.IsZero())
        return {};
    // Skips the frame and divides by the allocated size: in storage 16 wide, the left edge is at
    // 1/16.
    Rect coordinates(Vector2(Border, Border), GetSize());
    coordinates.DivideBy(storage);
    return coordinates;
}

Object* PlatformTextLayoutFactory::Create(ObjectFactoryArgs& args) {
    const auto* layout = dynamic_cast<TextLayout::CreateArgs*>(&args);
    // A layout without a font is accepted; one with a font of another kind is refused with null.
    if (!layout || (layout->font && !ObjectCast<FontPlatform>(layout->font.Get())))
        return nullptr;
    return new PlatformTextLayout(*layout, render);
}
}
