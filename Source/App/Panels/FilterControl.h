#pragma once
#include "App/Panels/FilterItem.h"
#include "UI/ControlManagerObserver.h"
#include "UI/Skin/QMZPopUpControl.h"

namespace PLOQ {
class FilterControlManager;
class MatrixLayoutControl;

// A pop-up with filters of one kind, of which the user chooses one, and a button for none. It hides after a choice, at
// a press beside it, and when the pointer leaves it.
//
//     if (boxes->Create(&root)) {
//         boxes->SetItems(rows, {150, 20});
//         boxes->ShowAt(corner);
//     }
class FilterControl : public QMZPopUpControl, private ControlObserver, private ControlManagerObserver {
public:
    using Items = BasicArray<RefPointer<FilterItem>>;

    // `driven` outlives every use of it.
    FilterControl(ControlManager& controlManager, FilterControlManager& driven);
    ~FilterControl() override;

    [[nodiscard]] bool Create(Control* newParent, Control* after = nullptr) override;
    // One below the other, and it takes its size from them. A width of 0 is the one before. No filter changes.
    void SetItems(const Items& newItems, const Vector2& cellSize);
    const Items& GetItems() const { return items; }
    ButtonControl& GetRemoveButton() const { return *removeButton; }

    // Puts its filter in force.
    void SelectItem(FilterItem& item);
    // Only takes the mark away.
    void ClearSelection();

    void Shown() override;
    void Hidden() override;
    void OnFinalRelease() override;

private:
    bool Contains(const Control* control) const;
    void OnMouseClicked(Control& sender, const Vector2&, int button) override;
    void OnManagerHotControlChanged(Control*, Control* newHot) override;
    void OnManagerMousePressed(const Vector2& pointer, int) override;

    FilterControlManager& filters;
    const RefPointer<MatrixLayoutControl> layout;
    const RefPointer<ButtonControl> removeButton;
    Items items;
    // Since it was last shown.
    bool wasEntered = false;
};
}
