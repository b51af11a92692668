#pragma once
#include "UI/ControlManager.h"
#include "UI/StretchableControl.h"
#include "View/ItemControls.h"

namespace PLOQ {
class BrickConnectSceneManager;
class MatrixLayoutControl;

// The base of the small pop-ups that offer one brick in several looks, as rows of thumbnails that turn together. It
// closes after a click, when the pointer leaves it and when a dialog opens, and has cells only while it is shown.
//
//     BeginCells();
//     AddCell(CreateBrickItemControl(entry, GetItemPlace(), tooltip).Get());    // for each offer
//     return ShowCells();
class BrickChoiceControl : public StretchableControl, public ControlObserver, public ControlManagerObserver {
public:
    static constexpr float CellSide = 64;
    static constexpr unsigned MaxColumns = 8;

    ~BrickChoiceControl() override;

    // Hidden. False without the atlas.
    [[nodiscard]] virtual bool Create(Control* newParent, Control* after = nullptr);
    // With its corner just beyond a point of its parent, so that the pointer is over the first cell.
    void PlaceAtPointer(const Vector2& point);
    void Close();

    // From the top left, row by row.
    const BasicArray<RefPointer<Control>>& GetCells() const;

    void OnFinalRelease() override;

protected:
    struct Margins {
        // Where the cells begin, and by how much the pop-up is larger than they are.
        Vector2 corner, total;
    };
    // The scene manager outlives it.
    BrickChoiceControl(ControlManager& controlManager, BrickConnectSceneManager& resources, const Margins& around);

    // Drops those that it had.
    void BeginCells();
    ItemPlace GetItemPlace();
    // Null is left out.
    void AddCell(Control* cell);
    // Around the cells, above its siblings. False, and closed, when there are none.
    bool ShowCells();

    // It closes afterwards.
    virtual void OnCellClicked(Control& cell) = 0;

    BrickConnectSceneManager& sceneManager;

private:
    void OnMouseClicked(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnManagerMouseMoved(const Vector2& pointer) override;
    void OnManagerHotControlChanged(Control* oldHot, Control* newHot) override;
    void OnManagerModalControl(bool isModal, Control& control) override;
    bool IsShownWithout(const Vector2& rootPoint) const;

    const Margins margins;
    RefPointer<MatrixLayoutControl> layout;
};
}
