/*
 * Keeps a text with its font and alignment, and measures it only when someone asks for the size.
 * Setters pass a real change to NotifyChanged, which marks the size as stale and tells the
 * observers; GetSize then measures once, however many changes came before. AlignRect uses that
 * size to place the block in a container.
 */
#include "Render/TextLayout.h"
#include "Render/TextRasterizer.h"

namespace PLOQ {
TextLayout::TextLayout(const CreateArgs& args)
    : text(args.text), font(args.font), horizontalAlignment(args.horizontalAlignment),
      verticalAlignment(args.verticalAlignment), maxWidth(args.maxWidth) {}

bool TextLayout::SetText(const String& newText) {
    if (newText == text)
        return true;
    text = newText;
    // Without a font there is nothing to see, so neither the observers nor the stored size are
    // touched. SetFont does the same while the text is empty.
    if (font)
        NotifyChanged();
    return true;
}

bool TextLayout::SetFont(Font* newFont) {
    if (font == newFont)
        return true;
    font = newFont;
    if (!text.IsEmpty())
        NotifyChanged();
    return true;
}

template <class T> bool TextLayout::Change(T& member, const T& value) {
    if (member != value) {
        member = value;
        NotifyChanged();
    }
    return true;
}

bool TextLayout::SetHorizontalAlignment(HorizontalAlignment horizontal) {
    return Change(horizontalAlignment, horizontal);
}
bool TextLayout::SetVerticalAlignment(VerticalAlignment vertical) {
    return Change(verticalAlignment, vertical);
}
bool TextLayout::SetMaxWidth(int pixels) {
    return Change(maxWidth, pixels);
}
bool TextLayout::SetEllipsis(bool cutLines) {
    return Change(ellipsis, cutLines);
}

bool TextLayout::SetAlignment(HorizontalAlignment horizontal, VerticalAlignment vertical) {
    if (horizontal == horizontalAlignment && vertical == verticalAlignment)
        return true;
    // Both are stored before the one notification, so observers never see only half of the change,
    // as they would with two separate setters.
    horizontalAlignment = horizontal;
    verticalAlignment = vertical;
    NotifyChanged();
    return true;
}

void TextLayout::NotifyChanged() {
    // Set before the observers are told, so that one that calls GetSize in its handler gets the
    // new size. An override has to call this method to keep that so.
    isSizeStale = true;
    Notify(&TextLayoutObserver::OnTextLayoutChanged, this);
}

TextBlock TextLayout::GetBlock() const {
    // The cast gives null without a font or with one that isn't a FontPlatform. Vertical alignment
    // is left out because only AlignRect uses it.
    return {text, dynamic_cast<const FontPlatform*>(font.Get()), horizontalAlignment, maxWidth, ellipsis};
}

const Vector2& TextLayout::GetSize() {
    if (isSizeStale) {
        isSizeStale = false;
        size = MeasureText(GetBlock());
    }
    return size;
}

// The part of the free room that lies in front of the block.
static float Offset(int alignment, float room) {
    // Indexed by the alignment enums, so the order must stay Left, Right, Center and Top, Bottom,
    // Center. With 60 pixels of room the offsets are 0, 60 and 30.
    constexpr float parts[] = {0, 1, 0.5f};
    return parts[alignment] * room;
}

Vector2 TextLayout::AlignRect(const Vector2& containerSize, const Vector2& position) {
    // A block of 60 by 20 in a container of 100 by 40 leaves 40 by 20; with Right and Center, the
    // position (10, 10) becomes (50, 20). A block that is too large makes the room negative, and
    // when centred it sticks out equally on both sides.
    const Vector2 room = containerSize - GetSize();
    return position + Vector2(Offset(static_cast<int>(horizontalAlignment), room.x),
                              Offset(static_cast<int>(verticalAlignment), room.y));
}

template <class Alignment>
static bool ParseAlignment(const String& text, unsigned& pos, const char* const (&words)[3], Alignment& alignment) {
    for (int i = 0; i < 3; ++i)
        if (text.MatchTokenAt(pos, words[i], ',')) {
            // The place of the word is the value of the enum, so both lists need the same order.
            // Without a match `alignment` keeps its value.
            alignment = static_cast<Alignment>(i);
            return true;
        }
    return false;
}

bool ParseHorizontalTextAlignment(const String& text, unsigned& pos, TextLayout::HorizontalAlignment& alignment) {
    return ParseAlignment(text, pos, {"Left", "Right", "Center"}, alignment);
}
bool ParseVerticalTextAlignment(const String& text, unsigned& pos, TextLayout::VerticalAlignment& alignment) {
    return ParseAlignment(text, pos, {"Top", "Bottom", "Center"}, alignment);
}
}
