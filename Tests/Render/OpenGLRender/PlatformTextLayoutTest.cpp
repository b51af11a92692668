/*
 * Checks how text layouts turn into textures. Make builds a layout with a font of its own, and
 * Draw puts the layout's texture on a rectangle of the same size, so that one unit of text is one
 * unit of the picture. The tests compare a whole picture, add up the brightness of letters, and
 * follow when a layout replaces its texture.
 */
#include "Render/TextLayoutRender.h"
#include "Support/DrawingTest.h"

namespace PLOQ {
class PlatformTextLayoutTest : public DrawingTest {
protected:
    RefPointer<TextLayoutRender> Make(const String& text, Font::SystemType type, int size, const Color& color) {
        Font::SystemTypeFontArgs fontArgs(type);
        fontArgs.size = size;
        fontArgs.color = color;
        TextLayout::CreateArgs args(text);
        args.font = render->CreateObject<Font>(fontArgs);
        return render->CreateObject<TextLayoutRender>(args);
    }

    // Needs a begun picture, and blending if the ground is to show between the letters. The
    // corners go top left, top right, bottom left, bottom right, as a strip of two triangles needs
    // them, and the texture coordinates follow the same order.
    void Draw(TextLayoutRender& text, float x, float y) {
        VertexBuffer::CreateArgs args(4, 4);
        args.dynamic = true;
        args.texCoordDims = {2};
        const RefPointer<VertexBuffer> sheet = render->CreateVertexBuffer(args);
        const Rect from = text.GetTexCoords(), to(Vector2(x, y), text.GetSize());
        const float positions[] = {to.x0, to.y0, 0, to.x1, to.y0, 0, to.x0, to.y1, 0, to.x1, to.y1, 0};
        const float coordinates[] = {from.x0, from.y0, from.x1, from.y0, from.x0, from.y1, from.x1, from.y1};
        const int indices[] = {0, 1, 2, 3};
        sheet->SetPositionsRaw(positions, 0, 4, 0);
        sheet->SetTexCoordsRaw(coordinates, 0);
        sheet->SetIndices(indices, 0, 4, 0);
        sheet->SetPrimitiveType(PrimitiveType::TriangleStrip);
        render->SetTexture(text.GetTexture(), 0);
        render->SetVertexBuffer(sheet.Get());
        render->DrawVertexBuffer();
    }
};

TEST_F(PlatformTextLayoutTest, DrawsLetters) {
    BeginPicture(Color(0.9f, 0.9f, 0.8f, 1));
    render->EnableBlending(true);
    // The escape ends before the r, which is no hex digit; a letter from a to f there would be
    // read as part of the number.
    const auto title = Make("Bausteine f\xFCr alle", Font::SystemType::TitleBar, 0, Color::Blue());
    const auto small = Make("1 x 2 plate, knob on top (10 pixels)", Font::SystemType::System, 0, Color::Black());
    const auto large = Make("Turn it\nby 90\xB0", Font::SystemType::Label, 32, Color::Red());
    large->SetHorizontalAlignment(TextLayout::HorizontalAlignment::Right);
    const auto wrapped = Make("Drag a brick from the palette, then click where it belongs.", Font::SystemType::Message,
                              12, Color::Black());
    wrapped->SetMaxWidth(110);
    Draw(*title, 10, 10);
    Draw(*small, 10, 30);
    Draw(*large, 10, 60);
    Draw(*wrapped, 140, 60);
    const auto cut = Make("Drag a brick from the palette", Font::SystemType::Message, 12, Color::Black());
    // The same width as for the wrapped text, but here the rest is cut off instead of going on to
    // another line.
    cut->SetMaxWidth(110);
    cut->SetEllipsis(true);
    Draw(*cut, 140, 150);
    EXPECT_TRUE(MatchesPicture(ReadPicture(), "Text"));
    render->EndFrame();
}

TEST_F(PlatformTextLayoutTest, AJKeepsItsHookAtTheStartOfALine) {
    // White letters on black: the sum of the green values grows with the area that the letters
    // cover.
    const auto measureInk = [&](const String& letters) {
        BeginPicture();
        render->EnableBlending(true);
        Draw(*Make(letters, Font::SystemType::Label, 32, Color::White()), 10, 10);
        const QImage picture = ReadPicture(64, 64);
        render->EndFrame();
        int ink = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                ink += qGreen(picture.pixel(x, y));
        return ink;
    };
    // The hook of a J can reach left of where the letter starts. After a space it has room, so a J
    // at the start of a line must have the same ink within 2 percent.
    EXPECT_NEAR(measureInk("J"), measureInk(" J"), measureInk(" J") / 50);
}

TEST_F(PlatformTextLayoutTest, DrawsAnewOnlyWhenAskedAfterAChange) {
    const auto text = Make("Brick", Font::SystemType::System, 12, Color::Black());
    const RefPointer<Texture> texture = text->GetTexture();
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->GetSize(), text->GetSize() + Vector2(2, 2));
    EXPECT_EQ(text->GetTextureSize(), texture->GetAllocatedSize());
    text->SetText("Brick");
    EXPECT_EQ(text->GetTexture(), texture);
    // The old texture is still held by the test, so the new one can't lie at its address and the
    // comparison means something.
    text->SetText("Plate");
    EXPECT_NE(text->GetTexture(), texture);
    text->SetText("");
    // Empty text has no texture at all, so callers must be ready for null.
    EXPECT_FALSE(text->GetTexture());
    EXPECT_EQ(text->GetTexCoords(), Rect());
}
}
