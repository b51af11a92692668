#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class BufferedAbleRenderControl;
class MatrixLayoutControl;

// Has those cells of a long grid that lie within the window keep their pictures, and only those. The window is drawn
// whole for every move of a brick, and thumbnails seldom change; but buffers for thousands would fill the graphics
// card.
class CellBuffers {
public:
    CellBuffers();
    ~CellBuffers();

    // After the grid has moved, or has another scale or other cells. A cell that is missed only costs time.
    void Follow(const MatrixLayoutControl& grid);

private:
    BasicArray<RefPointer<BufferedAbleRenderControl>> buffered;
};
}
