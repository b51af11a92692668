/*
 * Moves the KeepsBuffer behaviour from cells that have left the window to those that have come
 * into it. Follow picks a grid's cells by their vertical position and hands them to Keep, which
 * compares them with the list from the call before and then stores the new one.
 */
#include "App/Panels/CellBuffers.h"
#include "UI/BufferedAbleRenderControl.h"
#include "UI/ControlManager.h"
#include "UI/MatrixLayoutControl.h"

namespace PLOQ {
CellBuffers::CellBuffers() = default;

CellBuffers::~CellBuffers() = default;

// Both edges are turned into the panel's own coordinates, where its children have their positions,
// so Meets converts nothing.
CellBuffers::Sight::Sight(const Control& panel)
    : top(panel.ToLocalPoint({}).y), bottom(panel.ToLocalPoint(panel.GetManager().GetMainRoot().GetSize()).y) {}

bool CellBuffers::Sight::Meets(const Control& child) const {
    // Touching isn't enough: with the top at 100, a cell at 80 that is 20 high ends at 100 and
    // stays out.
    return child.GetPosition().y + child.GetSize().y > top && child.GetPosition().y < bottom;
}

void CellBuffers::Follow(const MatrixLayoutControl& grid, float resolution) {
    const Sight sight(grid);
    Cells inSight;
    for (const RefPointer<Control>& each : grid.GetControls())
        if (auto* cell = sight.Meets(*each) ? dynamic_cast<BufferedAbleRenderControl*>(each.Get()) : nullptr)
            inSight.PushBack(cell);
    Keep(grid, std::move(inSight), resolution);
}

void CellBuffers::Keep(const Control& panel, Cells inSight, float resolution) {
    const Vector2 resolutionScale(panel.GetScale().x * resolution, panel.GetScale().y * resolution);
    for (const auto& cell : buffered)
        if (!inSight.Contains(cell))
            cell->RemoveBehaviour(KeepsBuffer);
    for (const auto& cell : inSight) {
        // Cells that stay get the format again too, since the panel's scale may have changed.
        cell->SetBufferFormat({.resolutionScale = resolutionScale});
        // Where the graphics card has refused, it is not asked again while the cell stays.
        if (!buffered.Contains(cell))
            cell->AddBehaviour(KeepsBuffer);
    }
    buffered.Swap(inSight);
}
}
