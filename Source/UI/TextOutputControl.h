#pragma once
#include "Render/Font.h"
#include "UI/ArrayLayoutControl.h"

namespace PLOQ {
// A list of lines that grows downwards, as a console's output does, and forgets the oldest when it gets too long. It is
// as large as its lines, so it belongs in a ContainerControl.
class TextOutputControl : public ArrayLayoutControl {
public:
    static constexpr int MaxLineWidth = 10000;
    static constexpr float MaxHeight = 2000;
    // In letters. More than can be read here, and few enough to be laid out at once.
    static constexpr unsigned MaxLength = 20'000;

    explicit TextOutputControl(ControlManager& controlManager);

    // Also of the lines that are there.
    void SetFont(Font* newFont);
    // Does nothing for an empty text. A very long one loses its end.
    void AddLine(const String& text);

private:
    RefPointer<Font> font;
};
}
