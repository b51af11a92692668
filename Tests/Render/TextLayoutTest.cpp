/*
 * Checks how a text layout measures, wraps and shortens text, places it in a container and reports
 * changes, and how alignments are read and system fonts chosen. Most tests make a layout with the
 * fixture's font and compare sizes with those of single words, so they don't depend on the exact
 * metrics of the font. The fixture also observes a layout to count its notifications.
 */
#include "Render/TextLayout.h"
#include "Render/FontPlatform.h"
#include "Support/IsNear.h"

namespace PLOQ {
using Horizontal = TextLayout::HorizontalAlignment;
using Vertical = TextLayout::VerticalAlignment;

// Plays the observer itself. It holds a reference to itself, so that references taken and dropped
// elsewhere cannot delete an object that the test framework owns.
class TextLayoutTest : public testing::Test, public TextLayoutObserver {
protected:
    TextLayoutTest() {
        Font::SystemTypeFontArgs fontArgs;
        fontArgs.size = 12;
        font = ObjectCast<Font>(FontPlatformFactory().Create(fontArgs));
        AddRef(); // the test itself is nobody's
    }
    void OnTextLayoutChanged(TextLayout*) override { ++changes; }

    RefPointer<TextLayout> Make(const String& text) const {
        TextLayout::CreateArgs args(text);
        args.font = font;
        return new TextLayout(args);
    }
    Vector2 Measure(const String& text) const { return Make(text)->GetSize(); }

    RefPointer<Font> font;
    int changes = 0;
};

TEST_F(TextLayoutTest, MeasuresLinesAndWraps) {
    const Vector2 word = Measure("Brick"), words = Measure("Brick Brick Brick");
    EXPECT_GT(word.x, 20);
    EXPECT_GT(word.y, 11);
    // The two spaces make the line wider than three words.
    EXPECT_GT(words.x, 3 * word.x);
    EXPECT_EQ(words.y, word.y);
    // The pair of \r and \n breaks the line once, and the width is that of the longest line.
    EXPECT_EQ(Measure("Brick\r\nBr"), Vector2(word.x, 2 * word.y));
    EXPECT_EQ(Measure(""), Vector2());
    EXPECT_GT(Measure("&Brick").x, word.x) << "a mark of menus is a letter here";

    const RefPointer<TextLayout> layout = Make("Brick Brick Brick");
    // Two words and a space fit into 2.5 words, but three do not, so the third goes to a second
    // line.
    layout->SetMaxWidth(static_cast<int>(2.5f * word.x));
    EXPECT_EQ(layout->GetSize().y, 2 * word.y);
    EXPECT_LE(layout->GetSize().x, 2.5f * word.x);
    // An ellipsis replaces wrapping: the text stays on one line and is cut, yet must keep more
    // than two words' width.
    layout->SetEllipsis(true);
    EXPECT_EQ(layout->GetSize().y, word.y);
    EXPECT_LE(layout->GetSize().x, 2.5f * word.x);
    EXPECT_GT(layout->GetSize().x, 2 * word.x);
    // Zero lifts the limit, so the full line returns although the ellipsis is still on.
    layout->SetMaxWidth(0);
    EXPECT_EQ(layout->GetSize(), words);
    // A word that no line can hold is broken somewhere.
    layout->SetEllipsis(false);
    layout->SetText("BrickBrickBrick");
    // The cast cuts off a fraction, so a line may hold less than "Brick". Hence at least three
    // lines, not exactly three.
    layout->SetMaxWidth(static_cast<int>(word.x));
    EXPECT_GE(layout->GetSize().y, 3 * word.y);
}

TEST_F(TextLayoutTest, TellsOnlyWhatCanBeSeen) {
    const RefPointer<TextLayout> layout = Make("Brick");
    SetSubject(layout.Get());
    // The setter runs as the argument, before the body, so its notifications are already counted
    // here. The exchange also resets the counter for the next line. Each setter must answer true
    // even if nothing changes.
    const auto count = [&](bool answer) {
        EXPECT_TRUE(answer);
        return std::exchange(changes, 0);
    };
    EXPECT_EQ(count(layout->SetText("Brick")), 0);
    EXPECT_EQ(count(layout->SetText("Plate")), 1);
    EXPECT_EQ(count(layout->SetAlignment(Horizontal::Center, Vertical::Bottom)), 1);
    EXPECT_EQ(count(layout->SetHorizontalAlignment(Horizontal::Center)), 0);
    // Losing the font changes the picture once. After that a new text shows nothing and tells
    // nothing, until a font returns.
    EXPECT_EQ(count(layout->SetFont(nullptr)), 1);
    EXPECT_EQ(count(layout->SetText("Tile")), 0) << "without a font";
    EXPECT_EQ(layout->GetSize(), Vector2());
    EXPECT_EQ(count(layout->SetFont(font.Get())), 1);
    EXPECT_GT(layout->GetSize().x, 0);
    // Unlinks the observer while the layout still exists; the layout goes at the end of this body,
    // before the fixture.
    Detach();
}

TEST_F(TextLayoutTest, StandsInItsContainer) {
    const RefPointer<TextLayout> layout = Make("Brick");
    const Vector2 size = layout->GetSize(), container(200, 100), corner(10, 20);
    EXPECT_EQ(layout->AlignRect(container, corner), corner);
    layout->SetAlignment(Horizontal::Right, Vertical::Center);
    // The right edge of the container is at 10 + 200 = 210, and half of the height left over goes
    // above the text.
    EXPECT_EQ(layout->AlignRect(container, corner), Vector2(210 - size.x, 20 + (100 - size.y) / 2));
}

TEST_F(TextLayoutTest, ReadsAlignments) {
    // Case is ignored and reading stops behind the word, so "center,Top" ends at 6 and leaves the
    // comma to the caller. A longer word such as "centered" is no match, and a failure leaves both
    // position and alignment as they were.
    const struct {
        const char* text;
        bool isRead;
        Horizontal alignment;
        unsigned end;
    } cases[] = {
        {"center,Top", true, Horizontal::Center, 6}, {"Right", true, Horizontal::Right, 5},
        {"LEFT now", true, Horizontal::Left, 4},     {"centered", false, Horizontal::Left, 0},
        {"Top", false, Horizontal::Left, 0},
    };
    for (const auto& c : cases) {
        unsigned pos = 0;
        Horizontal alignment = Horizontal::Left;
        EXPECT_EQ(ParseHorizontalTextAlignment(c.text, pos, alignment), c.isRead) << c.text;
        EXPECT_EQ(alignment, c.alignment) << c.text;
        EXPECT_EQ(pos, c.end) << c.text;
    }
    // Position 7 is the first letter behind the comma, where a caller goes on after reading the
    // horizontal part.
    unsigned pos = 7;
    Vertical vertical = Vertical::Top;
    EXPECT_TRUE(ParseVerticalTextAlignment("center,bottom", pos, vertical));
    EXPECT_EQ(vertical, Vertical::Bottom);
}

TEST(FontPlatformFactory, KnowsTheFontsOfTheInterface) {
    // Size 0 asks for the default of the type, 10 or 13. A given size wins, but the type still
    // decides on bold.
    const struct {
        Font::SystemType type;
        int size, expectedSize;
        bool isBold;
    } cases[] = {
        {Font::SystemType::System, 0, 10, false},
        {Font::SystemType::BoldSystem, 0, 10, true},
        {Font::SystemType::TitleBar, 0, 13, true},
        {Font::SystemType::TitleBar, 20, 20, true},
    };
    for (const auto& c : cases) {
        Font::SystemTypeFontArgs args(c.type);
        args.size = c.size;
        // Out of range on purpose: 2 must come back as 1 and -1 as 0.
        args.color = Color(2, 0.5f, -1, 1);
        const RefPointer<FontPlatform> font = ObjectCast<FontPlatform>(FontPlatformFactory().Create(args));
        ASSERT_TRUE(font);
        EXPECT_EQ(font->GetFace().size, c.expectedSize);
        EXPECT_EQ(font->GetFace().bold, c.isBold);
        EXPECT_EQ(font->GetColor(), Color(1, 0.5f, 0, 1));
    }
    ObjectFactoryArgs other;
    // Arguments of a type the factory does not know give null, not a default font.
    EXPECT_FALSE(FontPlatformFactory().Create(other));
}
}
