#include "App/Panels/CellBuffers.h"
#include "UI/BufferedAbleRenderControl.h"
#include "UI/ControlManager.h"
#include "UI/MatrixLayoutControl.h"

namespace PLOQ {
CellBuffers::CellBuffers() = default;

CellBuffers::~CellBuffers() = default;

void CellBuffers::Follow(const MatrixLayoutControl& grid) {
    const float top = grid.ToLocalPoint({}).y, bottom = grid.ToLocalPoint(grid.GetManager().GetMainRoot().GetSize()).y;
    BasicArray<RefPointer<BufferedAbleRenderControl>> inSight;
    for (const RefPointer<Control>& each : grid.GetControls()) {
        if (each->GetPosition().y + each->GetSize().y <= top || each->GetPosition().y >= bottom)
            continue;
        if (auto* cell = dynamic_cast<BufferedAbleRenderControl*>(each.Get()))
            inSight.PushBack(cell);
    }
    for (const auto& cell : buffered)
        if (!inSight.Contains(cell))
            cell->RemoveBehaviour(KeepsBuffer);
    for (const auto& cell : inSight) {
        // One pixel of the buffer for each of the screen.
        cell->SetBufferFormat({.resolutionScale = grid.GetScale()});
        // Where the graphics card has refused, it is not asked again while the cell stays.
        if (!buffered.Contains(cell))
            cell->AddBehaviour(KeepsBuffer);
    }
    buffered.Swap(inSight);
}
}
