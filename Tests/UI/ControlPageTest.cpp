/*
 * Builds one card with buttons, tabs, text fields, a scrolling grid, a slider and a dial, then
 * compares its picture with a stored one and with itself in windows of other sizes. The members
 * load the font and the atlas before the constructor's body runs, and the Add methods then cut
 * looks out of the atlas and a few other sheets. The card keeps its size and hangs on the lower
 * right corner of the window, so the test can find it in any picture by its width and height
 * alone.
 */
#include "Render/Render.h"
#include "Storage/StandardDirectories.h"
#include "Support/Picture.h"
#include "Support/UI/ControlTest.h"
#include "UI/ArrayLayoutControl.h"
#include "UI/ContainerControl.h"
#include "UI/DialControl.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/SliderControl.h"
#include "UI/StretchableButtonControl.h"
#include "UI/StretchableToggleControl.h"
#include "UI/TextInputControl.h"
#include "UI/TextOutputControl.h"

namespace PLOQ {
namespace {
// The toolkit's controls side by side, on a card in the lower right corner of the window.
struct ControlPage : ControlTest {
    ControlPage() {
        ground->SetBlendColor(Color::FromBytes(0xcc, 0xd9, 0xe6));
        ground->SetFillAnchors();
        card->SetAnchor(AnchorPoint::BottomRight, AnchorPoint::BottomRight);
        // A Rect is written in two ways on this page. {{784, 84}, 24, 24} is a corner with a width
        // and a height, while {12, 12, 12, 40} names four edges: no width at x = 12, and a height
        // of 28.
        DressAsFrame(*card, {{784, 84}, 24, 24}, 9);
        AddButtons();
        AddTabs();
        AddFields();
        AddScrollingGrid();
        AddSliderAndDial();
    }

    RefPointer<Texture> LoadSheet(const char* name) {
        Texture::LoadArgs2D arguments(Path(name, GetStandardDirectory(StandardDirectoryKind::Assets)));
        return program.GetRender().CreateTexture(arguments);
    }
    // The plain reference that comes back stays good because `controls` holds a counted one for as
    // long as the page lives.
    template <class T, class... Arguments> T& Add(const Rect& rectangle, Arguments... arguments) {
        const RefPointer<T> control = Make<T>({.parent = card.Get(), .rectangle = rectangle}, arguments...);
        controls.PushBack(control);
        return *control;
    }
    void DressAsFrame(RenderControl& control, const Rect& source, float border) {
        control.SetDrawImageAsFrame(true);
        control.SetImage(atlas.Get(), source);
        // The side borders must leave at least 2 units of the source between them. The thumb is 12
        // wide and asks for 8, so it gets Min(8, 5) = 5; a source 24 wide keeps its 9. The height
        // has no such limit, so twice the border must fit into it.
        control.SetFrame({Min(border, source.Width() / 2 - 1), 0, Min(border, source.Width() / 2 - 1)},
                         {border, 0, border});
    }
    void Label(RenderControl& control, const String& text) {
        control.SetFont(font);
        control.SetText(text);
        control.SetTextAlignment(RenderControl::HorizontalAlignment::Center, RenderControl::VerticalAlignment::Center);
    }

    void AddButtons() {
        auto& row = Add<ArrayLayoutControl>({12, 12, 12, 40});
        row.SetSpacing(8);
        // The four looks stand side by side, 16 wide and 18 apart: state 0 begins at x = 99, state
        // 3 at 153.
        const auto look = [](float state) { return Rect({99 + 18 * state, 171}, 16, 26); };
        for (unsigned state = 0; state < ButtonControl::StateCount; ++state) {
            auto& button = Add<StretchableButtonControl>({});
            // The slices must add up to one look: 7 + 2 + 7 = 16 across and 8 + 10 + 8 = 26 down.
            button.CreateSlices(CutIntoSlices(look(0), {7, 2, 7}, {8, 10, 8}), {14, 5});
            button.SetImages(atlas.Get(), {look(0), look(1), look(2), look(3)});
            Label(button, std::array{"Up", "Over", "Down", "Disabled, and far too long"}[state]);
            button.ResizeToFitText(100);
            row.AddControl(button);
            button.SetState(ButtonState(state));
        }
    }

    void AddTabs() {
        // The second tab begins where the first one ends, 12 + 101 = 113, so they touch without a
        // gap.
        for (const bool isChosen : {false, true}) {
            auto& tab = Add<StretchableToggleControl>({{isChosen ? 113.0f : 12.0f, 50}, 101, 36});
            tab.CreateSlices(atlas.Get(), {8, 8, 8}, {8, 20, 8});
            // The slices have sizes only; this offset says where in the atlas each look begins.
            // Looks from FirstToggledLook on are taken 64 further right than the others.
            for (unsigned look = 0; look < ToggleControl::LookCount; ++look)
                tab.SetLookOffset(look, {look < ToggleControl::FirstToggledLook ? 592.0f : 656.0f, 248});
            Label(tab, isChosen ? "Templates" : "Groups");
            tab.SetToggled(isChosen);
        }
    }

    void AddFields() {
        DressAsFrame(Add<RenderControl>({12, 98, 214, 128}), {{592, 160}, 24, 24}, 8);
        auto& field = Add<TextInputControl>({20, 104, 206, 104});
        field.SetFont(font);
        // The rectangle above has equal top and bottom edges, so the field's height comes from
        // here.
        field.SetHeightInLines(1);
        field.SetText("Jumping bricks, 2 x 4");
        auto& output = Add<TextOutputControl>({12, 138, 12, 138});
        output.SetFont(font);
        output.AddLine("A first line of output,");
        output.AddLine("and a second one.");
    }

    void AddScrollingGrid() {
        // Cells of 36 with gaps of 2 fit four times into a width of 160, since 4 * 36 + 3 * 2 =
        // 150. Twenty cells make five rows, 188 high, which is more than the 120 of the container,
        // so there is something to scroll.
        auto& grid = Add<MatrixLayoutControl>({0, 0, 160, 0});
        grid.SetMatrixSize({36, 36});
        grid.SetSpacing(2);
        const RefPointer<Texture> icons = LoadSheet("Graphics/EditScreen/Toolbar.png");
        for (float i = 0; i < 20; ++i) {
            // The cells need no rectangle: the grid gives them place and size.
            auto& cell = Add<RenderControl>({});
            cell.SetImage(icons.Get(), Rect({38 * i, 0}, 36, 36));
            grid.AddControl(cell);
        }
        auto& thumb = Add<RenderControl>({0, 0, 12, 28});
        DressAsFrame(thumb, {{612, 296}, 12, 28}, 8);
        // The container is 178 wide; less 16 for the scroll bar that leaves 162, enough for the
        // grid's 160.
        auto& container = Add<ContainerControl>({230, 50, 408, 170});
        container.SetScrollBar(Axis::Y, thumb, 16);
        container.SetContent(grid);
        container.SetBuffered(true);
        container.ScrollTo(Axis::Y, 20);
    }

    void AddSliderAndDial() {
        auto& slider = Add<SliderControl>({12, 200, 12, 200}, 0.0f, 10.0f, 1.0f, 3.0f);
        const Rect track({99, 257}, 61, 7);
        // The offset centres the track on the taller knob: (15 - 7) / 2 = 4.
        slider.SetLook({.texture = atlas.Get(), .track = track, .knob = {{251, 267}, 11, 15}, .trackOffsetY = 4});
        slider.GetTrack().SetImage(atlas.Get(), track);
        auto& dial = Add<DialControl>({});
        dial.CreateDial({32, 80}, {16, 70});
        dial.SetStateDescription(ButtonState::Up, {LoadSheet("Graphics/General/Icon_BI2.png"), {320, 0}});
        dial.SetParent(card.Get());
        dial.SetPosition({80, 150});
        dial.SetAngle(1.9f);
    }

    // Members are initialised in the order of their declaration, after the base class. LoadSheet
    // may therefore use `program` here, and the constructor's body finds the font, the atlas and
    // the card ready.
    Font* font = program.GetFont(FontUse::Label);
    RefPointer<Texture> atlas = LoadSheet("Graphics/QMZgraphics01.png");
    RefPointer<RenderControl> ground = Make<RenderControl>(),
                              card = Make<RenderControl>({.rectangle = {0, 0, 421, 281}});
    BasicArray<RefPointer<Control>> controls;
};
}

TEST_F(ControlPage, IsTheSameToThePixelInEveryWindow) {
    // This is taken before the first resize and serves as the measure for the other sizes.
    const QImage usual = ReadPicture(card->GetRect());
    EXPECT_TRUE(MatchesPicture(usual, "ControlPage"));
    for (const Vector2 size : {Vector2(800, 600), Vector2(1367, 769), Vector2(2560, 1440)}) {
        ResizeWindow(size);
        const QImage whole = ReadPicture();
        // The far corner must show the ground's colour 0xcc, 0xd9, 0xe6 with full alpha, which
        // proves that the ground has grown with the window.
        EXPECT_EQ(whole.pixel(0, 0), 0xFFCCD9E6) << size.x;
        // These numbers repeat the size of the card and must change with it.
        const QImage page = whole.copy(whole.width() - 421, whole.height() - 281, 421, 281);
        int different = 0;
        // Bytes are compared by index, so both pictures need the same size and format. A channel
        // may be off by 8; a difference of 9 counts.
        for (qsizetype i = 0; i < page.sizeInBytes(); ++i)
            different += std::abs(page.bits()[i] - usual.bits()[i]) > 8;
        EXPECT_EQ(different, 0) << size.x;
    }
}
}
