#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include "Foundation/Vector2.h"
#include "Render/Font.h"

namespace PLOQ {
class TextLayout;
struct TextBlock;

class TextLayoutObserver : public Observer<TextLayout, TextLayoutObserver> {
public:
    // The text looks different now and may have another size.
    virtual void OnTextLayoutChanged(TextLayout* layout) = 0;
};

// A block of text in one font: one or several lines, aligned within the block and, by AlignRect, within a container.
// What can be drawn is a TextLayoutRender:
//
//     TextLayout::CreateArgs arguments("Brick");
//     arguments.font = font;
//     RefPointer<TextLayoutRender> label = render.CreateObject<TextLayoutRender>(arguments);
class TextLayout : public Notifier<TextLayoutObserver> {
public:
    enum class HorizontalAlignment { Left, Right, Center };
    enum class VerticalAlignment { Top, Bottom, Center };
    struct CreateArgs;

    explicit TextLayout(const CreateArgs& args);

    // Whether there is nothing to draw, for want of a text or of a font.
    bool IsEmpty() const { return text.IsEmpty() || !font; }

    // All setters answer true. Only a change that can be seen is told to the observers.
    const String& GetText() const { return text; }
    bool SetText(const String& newText);
    Font* GetFont() const { return font.Get(); }
    bool SetFont(Font* newFont);
    HorizontalAlignment GetHorizontalAlignment() const { return horizontalAlignment; }
    bool SetHorizontalAlignment(HorizontalAlignment horizontal);
    VerticalAlignment GetVerticalAlignment() const { return verticalAlignment; }
    bool SetVerticalAlignment(VerticalAlignment vertical);
    bool SetAlignment(HorizontalAlignment horizontal, VerticalAlignment vertical);
    // In pixels; 0 is no limit. Wider lines are wrapped or, with an ellipsis, cut.
    int GetMaxWidth() const { return maxWidth; }
    bool SetMaxWidth(int pixels);
    bool GetEllipsis() const { return ellipsis; }
    bool SetEllipsis(bool cutLines);

    // In whole pixels.
    const Vector2& GetSize();
    // Moves `position`, the corner of a container of that size, to the corner of the block inside it.
    Vector2 AlignRect(const Vector2& containerSize, const Vector2& position);

protected:
    virtual void NotifyChanged();
    // What measuring and drawing have in common.
    TextBlock GetBlock() const;

private:
    template <class T> bool Change(T& member, const T& value);

    String text;
    RefPointer<Font> font;
    HorizontalAlignment horizontalAlignment;
    VerticalAlignment verticalAlignment;
    int maxWidth;
    bool ellipsis = false;
    bool isSizeStale = true;
    Vector2 size;
};

struct TextLayout::CreateArgs : ObjectFactoryArgs {
    explicit CreateArgs(const String& newText) : text(newText) {}

    String text;
    RefPointer<Font> font;
    HorizontalAlignment horizontalAlignment = HorizontalAlignment::Left;
    VerticalAlignment verticalAlignment = VerticalAlignment::Top;
    int maxWidth = 0;
};

// Read "Left", "Right" or "Center", and "Top", "Bottom" or "Center", in any letter case, before a comma, white space or
// the end. They move `pos` behind the word; false when there is none.
bool ParseHorizontalTextAlignment(const String& text, unsigned& pos, TextLayout::HorizontalAlignment& alignment);
bool ParseVerticalTextAlignment(const String& text, unsigned& pos, TextLayout::VerticalAlignment& alignment);
}
