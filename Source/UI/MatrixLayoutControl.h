#pragma once
#include "UI/LayoutControl.h"

namespace PLOQ {
// Gives each of its controls, visible or not, one cell of a grid, row by row, with as many columns as its width has
// room for.
class MatrixLayoutControl : public LayoutControl {
public:
    enum class AutoSizeMode {
        Height, // it is as high as its rows
        OneRow, // also as wide as all cells side by side
        Narrow, // also as wide as one cell and all the gaps
        None
    };

    explicit MatrixLayoutControl(ControlManager& controlManager) : LayoutControl(controlManager) {}

    // Of one cell.
    const Vector2& GetMatrixSize() const { return cellSize; }
    void SetMatrixSize(const Vector2& newCellSize);
    float GetSpacing() const { return spacing; }
    void SetSpacing(float gap);
    AutoSizeMode GetAutoSizeMode() const { return autoSizeMode; }
    void SetAutoSizeMode(AutoSizeMode mode);
    bool GetLeftToRight() const { return isLeftToRight; }
    void SetLeftToRight(bool beginsLeft);
    bool GetTopToBottom() const { return isTopToBottom; }
    void SetTopToBottom(bool beginsAtTop);

    // Makes it a child. Costs nothing for the cells that stay where they are.
    void AddControl(Control& control);
    // Another list, laid out once. Its controls become children; those that drop out stay children, as they are.
    void SetControls(BasicArray<RefPointer<Control>> controls);

    // Puts every control into its cell.
    void Layout() override { LayoutFrom(0); }
    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;

private:
    struct Grid {
        Vector2 first, step;
        unsigned columns = 1;
    };

    void LayoutFrom(unsigned firstNew);
    unsigned CountColumns(float width) const;
    Grid FitGrid();

    Vector2 cellSize;
    float spacing = 0;
    AutoSizeMode autoSizeMode = AutoSizeMode::Height;
    bool isLeftToRight = true, isTopToBottom = true, isInLayout = false, wasDisturbed = false;
    Grid grid;
};

// Reads "height", "column" (OneRow), "row" (Narrow), "none" or "0" to "3" at `pos`, before a comma, white space or the
// end. Anything else is false and Height.
bool ParseMatrixAutoSizeMode(const String& text, unsigned& pos, MatrixLayoutControl::AutoSizeMode& mode);
}
