#include "UI/MatrixLayoutControl.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
// Events during a layout may ask for another one, and so may that.
static constexpr int MostPasses = 4;

void MatrixLayoutControl::SetMatrixSize(const Vector2& newCellSize) {
    if (std::exchange(cellSize, newCellSize) != newCellSize)
        Layout();
}

void MatrixLayoutControl::SetSpacing(float gap) {
    if (std::exchange(spacing, RoundToPixel(gap)) != RoundToPixel(gap))
        Layout();
}

void MatrixLayoutControl::SetAutoSizeMode(AutoSizeMode mode) {
    autoSizeMode = mode;
    Layout();
}

void MatrixLayoutControl::SetLeftToRight(bool beginsLeft) {
    isLeftToRight = beginsLeft;
    Layout();
}

void MatrixLayoutControl::SetTopToBottom(bool beginsAtTop) {
    isTopToBottom = beginsAtTop;
    Layout();
}

void MatrixLayoutControl::AddControl(Control& control) {
    const HeldControl held(this);
    RefPointer<Control> item(&control);
    control.SetParent(this);
    items.PushBack(std::move(item));
    LayoutFrom(items.Size() - 1);
}

void MatrixLayoutControl::SetControls(BasicArray<RefPointer<Control>> controls) {
    const HeldControl held(this);
    for (const RefPointer<Control>& control : controls)
        if (control->GetParent() != this)
            control->SetParent(this);
    items.Swap(controls);
    Layout();
}

void MatrixLayoutControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    // Scrolling only moves it, which changes nothing inside.
    if (!isInLayout && GetSize() != oldSize)
        Layout();
    LayoutControl::RectangleChanged(oldPosition, oldSize);
}

unsigned MatrixLayoutControl::CountColumns(float width) const {
    const float pitch = cellSize.x + spacing;
    return pitch > 0 ? static_cast<unsigned>(Min(Max((width + spacing) / pitch, 1), 1e9f)) : 1;
}

MatrixLayoutControl::Grid MatrixLayoutControl::FitGrid() {
    const float count = static_cast<float>(items.Size());
    float width = GetSize().x;
    if (autoSizeMode == AutoSizeMode::OneRow)
        width = (count - 1) * spacing + count * cellSize.x;
    else if (autoSizeMode == AutoSizeMode::Narrow)
        width = (count - 1) * spacing + cellSize.x;

    Grid fitted{{}, cellSize + Vector2(spacing, spacing), CountColumns(width)};
    const float rows = static_cast<float>((items.Size() + fitted.columns - 1) / fitted.columns);
    if (autoSizeMode != AutoSizeMode::None)
        SetSize({width, (rows - 1) * spacing + rows * cellSize.y});
    // Another height may have brought a scroll bar, and that another width.
    if (autoSizeMode == AutoSizeMode::Height && GetSize().x != width)
        wasDisturbed = true;

    if (!isLeftToRight) {
        fitted.first.x = GetSize().x - cellSize.x;
        fitted.step.x = -fitted.step.x;
    }
    if (!isTopToBottom) {
        fitted.first.y = GetSize().y - cellSize.y;
        fitted.step.y = -fitted.step.y;
    }
    return fitted;
}

// The controls before `firstNew` lie in the cells of the last grid.
void MatrixLayoutControl::LayoutFrom(unsigned firstNew) {
    wasDisturbed = true;
    if (isInLayout)
        return;
    const HeldControl held(this);
    const ScopedValue inLayout(isInLayout, true);
    for (int pass = 0; pass < MostPasses && std::exchange(wasDisturbed, false); ++pass, firstNew = 0) {
        const Grid old = std::exchange(grid, FitGrid());
        const bool haveOldCellsStayed =
            grid.first == old.first && std::min(grid.columns, firstNew) == std::min(old.columns, firstNew);
        for (unsigned i = haveOldCellsStayed ? firstNew : 0; i < items.Size(); ++i) {
            const Vector2 steps(static_cast<float>(i % grid.columns), static_cast<float>(i / grid.columns));
            items[i]->SetGeometry(grid.first + Vector2(steps.x * grid.step.x, steps.y * grid.step.y), cellSize);
        }
    }
}

bool ParseMatrixAutoSizeMode(const String& text, unsigned& pos, MatrixLayoutControl::AutoSizeMode& mode) {
    const char* const keywords[] = {"height", "column", "row", "none", "0", "1", "2", "3"};
    for (int i = 0; i < 8; ++i)
        if (text.MatchTokenAt(pos, keywords[i], u',')) {
            mode = MatrixLayoutControl::AutoSizeMode(i % 4);
            return true;
        }
    mode = MatrixLayoutControl::AutoSizeMode::Height;
    return false;
}
}
