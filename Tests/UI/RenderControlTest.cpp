/*
 * Checks what controls put on the screen by arranging a few in the test window, reading its
 * picture back and comparing pixels with colours worked out beforehand. The fixture makes filled
 * rectangles that count their draws, and a sheet of coloured cells that shows which part of an
 * image landed where. The later tests also count draws and ask for the dirty state, to find out
 * when a buffer or the window is painted again. There the order of changes and draws matters, as a
 * draw between two changes is part of what is tested.
 */
#include "Render/Render.h"
#include "Support/IsNear.h"
#include "Support/UI/ControlTest.h"
#include "UI/ControlDrawContext.h"
#include "UI/StretchableButtonControl.h"
#include "UI/StretchableControl.h"
#include "UI/StretchableToggleControl.h"

namespace PLOQ {
namespace {
// A control that counts its draws and lets a test run code during one, such as drawing a line,
// throwing or changing the control itself.
struct Painter : RenderControl {
    using RenderControl::RenderControl;
    void Draw(ControlDrawContext& context) override {
        // Counted before anything else, so that a draw in which `paint` throws is in the count
        // too.
        ++drawCount;
        RenderControl::Draw(context);
        // Runs after the base class, so what it draws lies over the control's own picture.
        if (paint)
            paint(context);
    }
    int drawCount = 0;
    std::function<void(ControlDrawContext&)> paint;
};

struct Drawing : ControlTest {
    // The rectangle is in the parent's coordinates and ends with its right and bottom edges, so
    // {10, 0, 30, 20} is 20 x 20.
    RefPointer<Painter> Fill(const Rect& rectangle, const Color& color, Control* parent = nullptr) {
        const auto control = Make<Painter>({.parent = parent, .rectangle = rectangle});
        control->SetBlendColor(color);
        return control;
    }

    // 32 x 32 in magenta, with a square of 3 x 3 cells of 4 pixels at (2, 2) and another at (18, 2).
    static QRgb GetCellColor(int square, int column, int row) { return qRgb(100 * column, 100 * row, 200 * square); }
    RefPointer<Texture> MakeSheet() {
        QImage sheet(32, 32, QImage::Format_RGBA8888);
        // Magenta is no cell's colour. A frame that takes in pixels from beyond its square
        // therefore fails in ShowsFrame.
        sheet.fill(Qt::magenta);
        // One counter walks through both squares, 144 pixels each. For i = 161 the square is 1, x
        // is 5 and y is 13 % 12 = 1, so pixel (23, 3) gets the colour of cell (1, 0), which is
        // (100, 0, 200).
        for (int i = 0; i < 2 * 12 * 12; ++i) {
            const int square = i / 144, x = i % 12, y = i / 12 % 12;
            sheet.setPixel(2 + 16 * square + x, 2 + y, GetCellColor(square, x / 4, y / 4));
        }
        Texture::CreateArgs2D arguments;
        // A row of 32 pixels with 4 bytes each takes 128 bytes. QImage aligns rows to 4 bytes, so
        // there is no padding and the pitch is exactly that.
        arguments.bitmap = {.width = 32,
                            .height = 32,
                            .pixelFormat = PixelFormats::RGBA,
                            .byteSize = 32 * 32 * 4,
                            .pitch = 32 * 4,
                            .pixels = sheet.bits()};
        return program.GetRender().CreateTexture(arguments);
    }
    // Every pixel of a control of 100 x 40 at the window's corner has the colour of its cell.
    testing::AssertionResult ShowsFrame(int square, bool hasCenter = true) {
        const QImage picture = ReadPicture();
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 100; ++x) {
                // The borders must stay 4 pixels wide however far the middle is stretched: columns
                // change at x = 4 and 96, rows at y = 4 and 36. Pixel (97, 20) is in column 2 and
                // row 1, so square 0 gives it (200, 100, 0).
                const int column = (x >= 4) + (x >= 96), row = (y >= 4) + (y >= 36);
                const bool isEmpty = !hasCenter && column == 1 && row == 1;
                // With an empty centre the black of the window has to show through there.
                if (picture.pixel(x, y) != (isEmpty ? qRgb(0, 0, 0) : GetCellColor(square, column, row)))
                    return testing::AssertionFailure() << x << ", " << y << " is " << std::hex << picture.pixel(x, y);
            }
        return testing::AssertionSuccess();
    }
};

// Compares byte by byte, so the result is the largest error in any channel. Both images must have
// the same size and format, because the length of `a` is used for `b` as well.
int GetLargestDifference(const QImage& a, const QImage& b) {
    int largest = 0;
    for (qsizetype i = 0; i < a.sizeInBytes(); ++i)
        largest = std::max(largest, std::abs(a.bits()[i] - b.bits()[i]));
    return largest;
}
}

TEST_F(Drawing, ChildrenAreScaledAndCutAtTheirParent) {
    const auto panel = Fill({10, 0, 30, 20}, Color::Blue());
    const auto child = Fill({15, 5, 40, 10}, Color::Red(), panel.Get());
    panel->SetScale({2, 2});
    const QImage picture = ReadPicture();
    // Scaled by 2 about its corner, the panel covers x 10 to 50 and y 0 to 40. The child begins at
    // 10 + 2 * 15 = 40 and would reach to 90, but is cut at 50; its rows are 10 to 20. The pixels
    // lie on both sides of these edges.
    const struct {
        int x, y;
        QRgb color;
    } pixels[] = {{9, 0, 0xFF000000},   {10, 0, 0xFF0000FF},  {39, 10, 0xFF0000FF}, {40, 10, 0xFFFF0000},
                  {49, 19, 0xFFFF0000}, {50, 19, 0xFF000000}, {49, 20, 0xFF0000FF}, {49, 40, 0xFF000000}};
    for (const auto& pixel : pixels)
        EXPECT_EQ(picture.pixel(pixel.x, pixel.y), pixel.color) << pixel.x << ", " << pixel.y;
}

TEST_F(Drawing, FramesKeepTheirCornersAndNothingShinesIn) {
    const RefPointer<Texture> sheet = MakeSheet();
    const Rect whole(0, 0, 100, 40), first(2, 2, 14, 14), second(18, 2, 30, 14);
    const FrameWidths widths{4, 4, 4};
    {
        const auto frame = Make<RenderControl>();
        frame->SetImage(sheet.Get(), first);
        EXPECT_EQ(frame->GetSize(), Vector2(12, 12));
        frame->SetDrawImageAsFrame(true);
        frame->SetFrame(widths, {4, 9, 4});
        // The size becomes the sum of the parts: 4 + 4 + 4 = 12 wide and 4 + 9 + 4 = 17 high.
        EXPECT_EQ(frame->GetSize(), Vector2(12, 17));
        frame->SetRectangle(whole);
        EXPECT_TRUE(ShowsFrame(0));
        frame->SetFrame(widths, widths, RenderControl::FrameCenter::Empty);
        EXPECT_TRUE(ShowsFrame(0, false));
    }
    {
        const auto panel = Make<StretchableControl>({.rectangle = {0, 0, 20, 20}});
        ASSERT_TRUE(panel->CreateSlices(sheet.Get(), CutIntoSlices(second, widths, widths)));
        panel->SetRectangle(whole);
        EXPECT_TRUE(ShowsFrame(1));
    }
    {
        const auto button = Make<StretchableButtonControl>({.rectangle = whole});
        // The slices are cut from the first square, yet the button has to show the second one
        // under the mouse, so they must move along with the image of the current state.
        button->CreateSlices(CutIntoSlices(first, widths, widths), {});
        button->SetImages(sheet.Get(), {first, second, first, first});
        EXPECT_TRUE(ShowsFrame(0));
        MoveMouse(*button);
        EXPECT_TRUE(ShowsFrame(1));
    }
    const auto toggle = Make<StretchableToggleControl>({.rectangle = whole});
    toggle->CreateSlices(sheet.Get(), widths, widths);
    // Looks before the first toggled one show square 0 and the others square 1. The mouse stays
    // over the toggle after the click, but this can't change the result, since hovering doesn't
    // lead from one square to the other.
    for (unsigned look = 0; look < ToggleControl::LookCount; ++look)
        toggle->SetLookOffset(look, (look < ToggleControl::FirstToggledLook ? first : second).Position());
    EXPECT_TRUE(ShowsFrame(0));
    Click(*toggle);
    EXPECT_TRUE(ShowsFrame(1));
}

TEST_F(Drawing, ATiledImageRepeats) {
    const auto control = Make<RenderControl>({.rectangle = {0, 0, 100, 100}});
    control->SetTileImage(true);
    control->SetImage(MakeSheet().Get());
    // The tiles are 32 x 32, so this is pixel (13, 2) of the third tile across and the second
    // down: the last column of square 0, in its top row.
    EXPECT_EQ(ReadPicture().pixel(64 + 13, 32 + 2), GetCellColor(0, 2, 0));
}

TEST_F(Drawing, LinesAreOnePixelAndTextHasItsFontsColour) {
    const auto paper = Fill({0, 0, 100, 100}, Color::White());
    paper->paint = [](ControlDrawContext& context) { context.DrawLine({0, 90}, {100, 90}, Color::Black()); };
    Font::SystemFontArgs grey;
    grey.size = 60;
    grey.color = Color::Gray();
    paper->SetFont(program.GetRender().CreateObject<Font>(grey).Get());
    paper->SetText("H");

    const QImage picture = ReadPicture();
    // White on both sides of the line shows that it is not smeared over two rows. Any grey in row
    // 89 or 91 would bring the sum below 510.
    EXPECT_EQ(qRed(picture.pixel(50, 89)) + qRed(picture.pixel(50, 91)), 2 * 255);
    EXPECT_EQ(qRed(picture.pixel(50, 90)), 0);
    int darkest = 255;
    // Looks for the darkest pixel in a row through the letter, because those at its edges are
    // blended with the paper. A fully covered one must have the font's grey, neither lighter nor
    // darker.
    for (int x = 0; x < 100; ++x)
        darkest = std::min(darkest, qRed(picture.pixel(x, 30)));
    EXPECT_NEAR(darkest, 127, 1);
}

TEST_F(Drawing, TextGivesItsSizeAndWrapsAtTheWidth) {
    const auto label = Make<RenderControl>();
    label->SetFont(program.GetFont(FontUse::Label));
    label->SetText("several words in a row");
    label->ResizeToFitText();
    const Vector2 oneLine = label->GetSize();
    label->AddBehaviour(WrapsText);
    // 10 pixels less than the line needs force a second line. The height of 0 must not limit the
    // layout.
    label->SetSize({oneLine.x - 10, 0});
    EXPECT_EQ(label->GetTextLayout()->GetSize().y, 2 * oneLine.y);
    label->ResizeHeightToFitText();
    EXPECT_EQ(label->GetSize(), Vector2(oneLine.x - 10, 2 * oneLine.y));

    const auto button = Make<StretchableButtonControl>();
    button->CreateSlices({}, {7, 3});
    button->SetFont(label->GetFont());
    button->SetText(label->GetText());
    button->ResizeToFitText();
    // The margin of {7, 3} is added on both sides: 14 to the width and 6 to the height.
    EXPECT_EQ(button->GetSize(), oneLine + Vector2(14, 6));
    button->ResizeToFitText(50);
    // The limit of 50 is for the text, so the button may be 50 + 14 = 64 wide. It stays one line
    // high and doesn't wrap as the label did.
    EXPECT_TRUE(button->GetSize().x <= 64 && button->GetSize().y == oneLine.y + 6) << button->GetSize();
}

TEST_F(Drawing, ABufferLooksAsItsControlsDoWithout) {
    const auto ground = Fill({0, 0, 200, 100}, {0.9f, 0.9f, 0.9f, 1});
    const auto panel = Fill({10, 10, 110, 60}, Color::White());
    panel->SetTransparent(true);
    const auto glass = Fill({5, 5, 60, 45}, {1, 0, 0, 0.5f}, panel.Get());
    panel->SetFont(program.GetFont(FontUse::Label));
    panel->SetText("Shining through");
    const QImage direct = ReadPicture(ground->GetRect());

    ASSERT_TRUE(panel->SetBuffered(true));
    // Going through a buffer rounds the colours once more, hence the tolerance of 2.
    EXPECT_LE(GetLargestDifference(ReadPicture(ground->GetRect()), direct), 2);
    panel->SetAlpha(0.5f);
    // The panel's own white is not drawn, as it is transparent. The glass covers with 0.5 * 0.5 =
    // 0.25 and has no green, so 0.75 of the ground's 0.9 is left, about 172.
    EXPECT_NEAR(qGreen(ReadPicture().pixel(20, 50)), 0.9 * 0.75 * 255, 2);
    panel->SetAlpha(0);
    EXPECT_FALSE(panel->IsHitWithoutMask());
}

TEST_F(Drawing, ABufferIsDrawnOnlyAfterAChangeAndKeptWhileItSuits) {
    const auto panel = Fill({0, 0, 100, 100}, Color::White()), neighbour = Fill({200, 0, 210, 10}, Color::Red());
    const auto child = Fill({0, 0, 10, 10}, Color::Red(), panel.Get());
    panel->AddBehaviour(KeepsBuffer);
    manager.Draw();
    neighbour->SetBlendColor(Color::Blue());
    // Position and alpha take effect when the finished buffer is put on the screen, so neither
    // they nor the neighbour may cause the child to be drawn again.
    panel->SetPosition({5, 5});
    panel->SetAlpha(0.9f);
    manager.Draw();
    EXPECT_EQ(child->drawCount, 1);
    // A change inside the panel makes the second draw of the child, and the change of the display
    // the third.
    child->SetBlendColor(Color::Blue());
    manager.Draw();
    window.DisplayChanged();
    manager.Draw();
    EXPECT_EQ(child->drawCount, 3);

    const RefPointer<Texture> buffer = panel->GetBuffer();
    panel->SetSize({120, 64});
    EXPECT_EQ(panel->GetBuffer(), buffer.Get());
    panel->SetSize({60, 64});
    panel->SetBufferFormat({.resolutionScale = {2, 1}});
    // 60 pixels at twice the resolution need 120, for which 128 are allocated.
    EXPECT_EQ(panel->GetBuffer()->GetAllocatedSize(), Vector2(128, 64));
    EXPECT_NEAR(qBlue(ReadPicture().pixel(14, 14)), 0.9 * 255, 2);
}

TEST_F(Drawing, BuffersThatChangeOutOfSightComeBackFresh) {
    const auto view = Make({.rectangle = {0, 0, 50, 50}});
    const auto list = Fill({0, 0, 50, 200}, Color::White(), view.Get());
    const auto cell = Fill({0, 100, 50, 150}, Color::White(), list.Get());
    const auto dot = Fill({0, 0, 50, 50}, Color::Red(), cell.Get());
    cell->SetBuffered(true);
    for (const bool isListBuffered : {false, true}) {
        list->SetBuffered(isListBuffered);
        list->SetPosition({0, 0});
        manager.Draw();
        dot->SetBlendColor(isListBuffered ? Color::Blue() : Color::Green());
        // The cell is below the view during this draw. Its buffer must still count as outdated
        // afterwards, or the old colour would appear once the list is scrolled.
        manager.Draw();
        list->SetPosition({0, -100});
        EXPECT_EQ(ReadPicture().pixel(9, 9), isListBuffered ? 0xFF0000FF : 0xFF00FF00);
    }
    // Here the change falls between two moves without a draw, so the cell has to be fresh on the
    // first draw after its return.
    list->SetPosition({0, 500});
    dot->SetBlendColor(Color::Red());
    list->SetPosition({0, -100});
    EXPECT_EQ(ReadPicture().pixel(9, 9), 0xFFFF0000);
    // The same with a hidden parent: the dot vanishes while nothing is seen, and the white cell
    // must appear in its place.
    view->SetVisible(false);
    dot->SetVisible(false);
    view->SetVisible(true);
    EXPECT_EQ(ReadPicture().pixel(9, 9), 0xFFFFFFFF);
}

TEST_F(Drawing, TheWindowIsPaintedAfterAChangeAndOnlyThen) {
    const auto control = Fill({0, 0, 10, 10}, Color::Red()), hidden = Fill({0, 0, 10, 10}, Color::Red());
    hidden->SetVisible(false);
    control->paint = [](ControlDrawContext&) { throw std::runtime_error("once"); };
    EXPECT_THROW(manager.Draw(), std::runtime_error);

    // Each draw changes the control that is being drawn. Such a change must lead to another draw
    // and must not be lost when the window is marked as painted.
    control->paint = [&](ControlDrawContext&) { control->SetAlpha(control->GetBlendColor().a / 2); };
    control->SetBlendColor(Color::Blue());
    const Control& background = manager.GetBackgroundRoot();
    // The draw that threw has been counted already, so a count above 1 takes another one after it.
    ASSERT_TRUE(program.TickUntil([&] { return control->drawCount > 1 && !background.IsDirty(); }));
    // Neither a change to a hidden control nor a mouse move that alters no look may ask for a new
    // picture.
    hidden->SetBlendColor(Color::Blue());
    MoveMouse(*control);
    EXPECT_FALSE(background.IsDirty());
}
}
