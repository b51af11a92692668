/*
 * Measures what controls cost: drawing, filling a grid, laying out anchors, finding one under the
 * mouse and an update without changes. Labels makes 1,000 controls with image and text;
 * PlainDrawing takes over their rectangles, textures and coordinates once and draws them with bare
 * OpenGL calls as the yardstick. Each figure makes its own driver and leaves that setup out of the
 * timing.
 */
#include "Render/Render.h"
#include "Storage/StandardDirectories.h"
#include "Support/Figure.h"
#include "Support/UI/ControlDriver.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/RenderControl.h"
#include <GL/gl.h>
#include <vector>

using namespace PLOQ;
using namespace Bench;

namespace {
Rect GetCell(unsigned number, const Vector2& size) {
    // Only whole columns count: cells of 24 give 42 columns, so number 43 lands in column 1 of row
    // 1, at 24, 24. The 1,000 labels fill 24 rows, 576 in height, which stays within the 768 that
    // PlainDrawing reckons with.
    const auto columns = static_cast<unsigned>(1024 / size.x);
    return {{static_cast<float>(number % columns) * size.x, static_cast<float>(number / columns) * size.y}, size};
}

// Controls of 24 x 24, each with a part of an atlas and a text.
struct Labels : ControlDriver {
    Labels() {
        Texture::LoadArgs2D arguments(
            Path("Graphics/QMZgraphics01.png", GetStandardDirectory(StandardDirectoryKind::Assets)));
        atlas = program.GetRender().CreateTexture(arguments);
        for (unsigned i = 0; i < 1000; ++i) {
            controls.push_back(Make<RenderControl>({.rectangle = GetCell(i, {24, 24})}));
            controls.back()->SetImage(atlas.Get(), Rect({592, 160}, 24, 24));
            controls.back()->SetFont(program.GetFont(FontUse::Count));
            String text;
            text.AppendUInt(i);
            controls.back()->SetText(text);
        }
    }

    RefPointer<Texture> atlas;
    std::vector<RefPointer<RenderControl>> controls;
};

// The calls that drawing those controls comes down to, with everything worked out beforehand.
class PlainDrawing {
public:
    explicit PlainDrawing(const Labels& labels) {
        Rect part = labels.controls[0]->GetImageRect();
        // Turns pixels of the atlas into texture coordinates: in a texture allocated 1,024 wide, x
        // 592 becomes 0.578. The labels all show the same part, so the first one's serves for all.
        part.DivideBy(labels.atlas->GetAllocatedSize());
        for (const RefPointer<RenderControl>& control : labels.controls) {
            TextLayoutRender& text = *control->GetTextLayout();
            cells.push_back({control->GetRect(), MakeQuad(*labels.atlas, control->GetSize(), part),
                             MakeQuad(*text.GetTexture(), text.GetSize(), text.GetTexCoords())});
        }
    }

    // Right after a frame of the controls, whose states and arrays are still switched on. It leaves them so.
    void Draw() const {
        constexpr GLuint indices[] = {0, 1, 2, 3};
        // The pops at the end undo what is changed from here on, so repeated calls find the same
        // states.
        glPushAttrib(GL_ALL_ATTRIB_BITS);
        glPushClientAttrib(GL_CLIENT_ALL_ATTRIB_BITS);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_SCISSOR_TEST);
        glEnable(GL_TEXTURE_2D);
        glMatrixMode(GL_MODELVIEW);
        for (const GLenum array : {GL_VERTEX_ARRAY, GL_COLOR_ARRAY, GL_TEXTURE_COORD_ARRAY})
            glEnableClientState(array);
        Quad quad;
        // The arrays point into quad, and OpenGL reads them at each draw call. Copying the next
        // quad into it is therefore enough, and the pointers are set only once.
        glVertexPointer(3, GL_FLOAT, 0, quad.positions);
        glColorPointer(4, GL_FLOAT, 0, quad.colors);
        glTexCoordPointer(2, GL_FLOAT, 0, quad.coordinates);
        for (const Cell& cell : cells) {
            // OpenGL takes matrices column by column, so the shift to the cell stands in the last
            // four values.
            const float matrix[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, cell.rect.x0, cell.rect.y0, 0, 1};
            glLoadMatrixf(matrix);
            // OpenGL counts from the bottom: a cell from y 24 to 48 starts at 768 - 48 = 720.
            glScissor(static_cast<GLint>(cell.rect.x0), 768 - static_cast<GLint>(cell.rect.y1), 24, 24);
            for (const Quad* next : {&cell.image, &cell.text}) {
                quad = *next;
                glBindTexture(GL_TEXTURE_2D, quad.texture);
                glDrawElements(GL_TRIANGLE_STRIP, 4, GL_UNSIGNED_INT, indices);
            }
        }
        glPopClientAttrib();
        glPopAttrib();
    }

private:
    struct Quad {
        GLuint texture;
        Vector3 positions[4];
        Vector2 coordinates[4];
        Color colors[4];
    };
    struct Cell {
        Rect rect;
        Quad image, text;
    };

    static Quad MakeQuad(Texture& texture, const Vector2& size, const Rect& part) {
        Render& render = TestProgram::Get().GetRender();
        // The texture's OpenGL name is read back from the binding, after Render has set the
        // texture and cleared.
        render.SetTexture(&texture, 0);
        render.Clear(Render::ColorBuffer);
        GLint name = 0;
        glGetIntegerv(GL_TEXTURE_BINDING_2D, &name);
        render.SetTexture(nullptr, 0);
        // The corners go in strip order, top left, top right, bottom left, bottom right, and must
        // match between positions and coordinates.
        return {static_cast<GLuint>(name),
                {{0, 0, 0}, {size.x, 0, 0}, {0, size.y, 0}, {size.x, size.y, 0}},
                {part.Position(), part.CornerX1Y0(), part.CornerX0Y1(), part.CornerX1Y1()},
                {}};
    }

    std::vector<Cell> cells;
};

void FillGrid(ControlDriver& driver, unsigned count) {
    // The references held here end on return, so letting go of them falls into the timing too.
    const auto grid = driver.Make<MatrixLayoutControl>({.rectangle = {0, 0, 200, 0}});
    grid->SetMaxSize({200, 1e6f});
    grid->SetMatrixSize({64, 64});
    for (unsigned i = 0; i < count; ++i) {
        const RefPointer<RenderControl> cell(new RenderControl(driver.manager));
        cell->Create({});
        grid->AddControl(*cell);
    }
}
}

FIGURE("Drawing 1,000 controls with image and text, against a hand-written loop", AtMost(1.5)) {
    Labels labels;
    labels.manager.Draw();
    const PlainDrawing plain(labels);
    // glFinish waits until the drawing is done; without it, a side could look fast by merely
    // queuing its calls.
    return TimeRatio([&] { labels.manager.Draw(), glFinish(); }, [&] { plain.Draw(), glFinish(); });
}

FIGURE("Filling a grid with 2,000 cells, one by one, and emptying it", AtMost(20, "ms")) {
    ControlDriver driver;
    return TimeMs([&] { FillGrid(driver, 2000); });
}

// Linear growth gives 2, growth with the square 4.
FIGURE("Filling a grid with 4,000 cells, against 2,000", AtMost(2.2)) {
    ControlDriver driver;
    return TimeRatio([&] { FillGrid(driver, 4000); }, [&] { FillGrid(driver, 2000); });
}

FIGURE("Laying out 1,000 anchored controls after a resize", AtMost(2, "ms")) {
    ControlDriver driver;
    const auto panel = driver.Make({.rectangle = {0, 0, 800, 600}});
    std::vector<RefPointer<Control>> controls;
    // Rows of ten: the first fills the panel, and each of the others the one before.
    for (unsigned i = 0; i < 1000; ++i) {
        controls.push_back(driver.Make<RenderControl>({.parent = panel.Get()}));
        controls[i]->SetFillAnchors(-1, 1, -1, 1, i % 10 ? controls[i - 1].Get() : nullptr);
    }
    // Switches between two sizes, so that each call is a real change.
    return TimeMs([&] { panel->SetSize(panel->GetSize().x == 800 ? Vector2(900, 700) : Vector2(800, 600)); });
}

FIGURE("Finding the lowest of 3,000 controls under the mouse", AtMost(20, "us")) {
    ControlDriver driver;
    std::vector<RefPointer<Control>> controls;
    for (unsigned i = 0; i < 3000; ++i)
        controls.push_back(driver.Make<RenderControl>({.rectangle = GetCell(i, {16, 16}), .isHitWithoutMask = true}));
    // Only cell 0, which reaches from 0 to 16, holds this point; the other 2,999 don't match. The
    // factor turns milliseconds into microseconds.
    return 1000 * TimeMs([&] { Keep(driver.manager.ControlAt({5, 5})); });
}

// For 1,000 controls, 1 us is 1 ns each, which leaves hardly any time to visit them one by one.
FIGURE("An update of 1,000 controls while nothing changes", AtMost(1, "us")) {
    Labels labels;
    labels.manager.Draw();
    return 1000 * TimeMs([&] { labels.manager.Update(); });
}
