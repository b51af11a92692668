#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"
#include "Foundation/Vector2.h"

namespace PLOQ {
class BufferedAbleRenderControl;
class Control;
class MatrixLayoutControl;

// Has those cells of a long grid that lie within the window keep their pictures, and only those. The window is drawn
// whole for every move of a brick, and thumbnails seldom change; but buffers for thousands would fill the graphics
// card.
class CellBuffers {
public:
    using Cells = BasicArray<RefPointer<BufferedAbleRenderControl>>;
    // The stretch of a panel that lies within the window.
    class Sight {
    public:
        explicit Sight(const Control& panel);
        bool Meets(const Control& child) const;

    private:
        float top, bottom;
    };
    // Pixels of a buffer to one of the screen, for whole models: their bricks are only a few pixels large.
    static constexpr float ModelResolution = 2;

    CellBuffers();
    ~CellBuffers();

    // After the grid has moved, or has another scale or other cells. A cell that is missed only costs time.
    void Follow(const MatrixLayoutControl& grid, float resolution = 1);
    // The same for a panel that is no grid.
    void Keep(const Control& panel, Cells inSight, float resolution);

private:
    Cells buffered;
};
}
