#pragma once
#include "UI/ControlManager.h"
#include "UI/Skin/QMZPopUpControl.h"

namespace PLOQ {
class BrickDatabase;
class MaterialGrid;
class MaterialGridControl;
class MaterialItemControl;

class MaterialGridControlObserver : public Observer<MaterialGridControl, MaterialGridControlObserver> {
public:
    // The user has clicked its swatch, which may have been the selected one.
    virtual void OnMaterialSelected(unsigned material) = 0;
};

// A pop-up with a swatch for each colour, in titled groups. It hides after a choice, and at a press beside it.
//
//     if (colors->Create(&root)) {
//         colors->SetMaterialGrid(palette.GetCurrentMaterialGrid(database));
//         observer->SetSubject(colors.Get());
//         colors->ShowAt(corner);
//     }
class MaterialGridControl : public QMZPopUpControl,
                            public ControlObserver,
                            public ControlManagerObserver,
                            public Notifier<MaterialGridControlObserver> {
public:
    // The catalogue outlives it.
    MaterialGridControl(ControlManager& controlManager, const BrickDatabase& catalogue);
    ~MaterialGridControl() override;

    [[nodiscard]] bool Create(Control* newParent, Control* after = nullptr) override;
    // Fills it anew, with nothing selected, and gives it its size. The spacer is room at its foot for others' controls.
    void SetMaterialGrid(const MaterialGrid& grid, float spacerHeight = 0);
    // None when it has no such swatch. Observers hear nothing.
    void SelectMaterial(unsigned material);
    // Null when it has none.
    MaterialItemControl* FindSwatch(unsigned material) const;

    void Shown() override;
    void Hidden() override;
    void OnFinalRelease() override;

    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<MaterialGridControlObserver>::AddObserver;
    using Notifier<MaterialGridControlObserver>::RemoveObserver;

private:
    using Rows = BasicArray<BasicArray<unsigned>>;

    // Answers the bottom right corner of what it has added.
    Vector2 AddGroup(const Rows& rows, const char* titleKey, const Vector2& corner);
    void AddTitle(const char* titleKey, const Rect& line);
    void AddCell(unsigned material, const Vector2& corner);
    void OnMouseClicked(Control& sender, const Vector2& point, int button) override;
    void OnManagerMousePressed(const Vector2& pointer, int button) override;

    const BrickDatabase& database;
    // Titles, lines and cells.
    BasicArray<RefPointer<Control>> content;
    BasicMap<unsigned, MaterialItemControl*> swatches;
};
}
