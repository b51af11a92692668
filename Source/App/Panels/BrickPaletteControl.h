#pragma once
#include "App/Panels/BricksControlItemPressedObserver.h"
#include "App/Panels/CellBuffers.h"
#include "App/Panels/FilterControlManager.h"
#include "App/Panels/MainGroupDividerControl.h"
#include "App/Panels/PaletteMaterialControl.h"
#include "Catalogue/BrickFilter.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/SliderControl.h"

namespace PLOQ {
class BrickPaletteControl;

class BrickPaletteControlObserver : public Observer<BrickPaletteControl, BrickPaletteControlObserver> {
public:
    // One of them, or all.
    virtual void OnMainGroupsToggled(bool /*areExpanded*/) {}
    // One was added or removed. The text of the search doesn't count.
    virtual void OnFiltersChanged() {}
};

// The bricks that the user builds with: a thumbnail for each that passes the filters, in groups that open and close.
// Its owner gives it a parent and a width, and scrolls it; it is as high as its rows.
//
//     RefPointer<BrickPaletteControl> bricks(new BrickPaletteControl(manager, sceneManager, *colorPopUp));
//     bricks->Create({64, 64});
//     bricks->SetBrickPalette(palette);           // and again whenever that has changed
//     pickUpObserver->AddSubject(bricks.Get());
//
// As the observer of a slider it takes that one's value for its size, in per cent.
class BrickPaletteControl : public MatrixLayoutControl,
                            public FilterControlManager,
                            public BricksControlItemPressedNotifier,
                            public Notifier<BrickPaletteControlObserver>,
                            public SliderControlObserver,
                            private ControlObserver,
                            private ToggleControlObserver,
                            private PaletteMaterialControlObserver,
                            private PreferencesObserver,
                            private BrickConnectSceneControlObserver {
public:
    enum class Dividers { Shown, None };

    // The scene manager outlives it. The pop-up offers only what passes the palette's filters.
    BrickPaletteControl(ControlManager& controlManager, BrickConnectSceneManager& resources,
                        PaletteMaterialControl& colors, Dividers dividerUse = Dividers::Shown);
    ~BrickPaletteControl() override;
    void Create(const Vector2& cellSides);

    // Shows its current bucket.
    void SetBrickPalette(const BrickPalette& shown);
    unsigned GetNumberOfBags() const;
    // For editions with free colours: every brick is shown, found and taken in this one, until the next palette.
    void SetItemsMaterial(unsigned material);

    // Any text opens all groups. A wrong letter is forgiven where no brick has the text as it was typed, unless
    // that is a colour or short.
    void SetBrickFilterDescription(const String& text);
    void AddFilter(const RefPointer<BrickFilter>& added) override;
    void RemoveFiltersOfKind(const BrickFilter& like) override;
    void RemoveFilter(const RefPointer<BrickFilter>& removed) override;
    void ClearFilter() override;
    const CompositeBrickFilter& GetFilter() const override { return *filter; }
    // Whether the filter of that kind keeps any brick out.
    bool IsNarrowedBy(BrickFilter::Kind kind) const;
    // Each design once; its other colours come in the pop-up.
    void SetHideMaterials(bool hides);

    // Made, closed, with the first call. Null when its pictures are missing.
    MainGroupDividerControl* GetMainGroupDivider(unsigned mainGroup);
    void ExpandAllMainGroups() { SetAllExpanded(true); }
    void CollapseAllMainGroups() { SetAllExpanded(false); }
    // Both hold without any divider.
    bool AreAllMainGroupsExpanded() const { return !HasDivider(false); }
    bool AreAllMainGroupsCollapsed() const { return !HasDivider(true); }

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    void ScaleChanged(const Vector2& oldScale) override;
    void OnFinalRelease() override;

    // The observers of its three subjects join here.
    using BricksControlItemPressedNotifier::AddObserver;
    using BricksControlItemPressedNotifier::RemoveObserver;
    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<BrickPaletteControlObserver>::AddObserver;
    using Notifier<BrickPaletteControlObserver>::RemoveObserver;

private:
    struct Item {
        RefPointer<const BrickPalette::Brick> entry;
        RefPointer<BricksControl> cell;
        bool passesFilter = true;
    };

    void ReleaseItems();
    void AddBrickItem(const BrickPalette::Brick& entry, ItemTooltip tooltip);
    bool MatchItems();
    void ApplyFilter();
    void FiltersChanged();
    void UpdateLayout();
    void MarkFolded(BricksControl& cell, bool isFolded);
    bool HasDivider(bool isExpanded) const;
    void ToggleAllDividers(bool isExpanded);
    void SetAllExpanded(bool isExpanded);
    void MainGroupsToggled(bool isExpanded);
    void UpdateBrickCounting();
    void UpdateTooltips();
    void TellPressed(BricksControl& cell);

    void OnMousePressed(Control& sender, const Vector2&, int button) override;
    void OnBrickChosen(BricksControl& cell) override { TellPressed(cell); }
    void OnToggledOn(ToggleControl&) override { MainGroupsToggled(true); }
    void OnToggledOff(ToggleControl&) override { MainGroupsToggled(false); }
    void OnPreferenceChanged(const String& key) override;
    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnBrickCountsChanged() override;
    void OnAttached(SliderControl* slider) override;
    void OnSliderControlValueChanged(SliderControl&, float percent, float) override;

    BrickConnectSceneManager& sceneManager;
    const RefPointer<PaletteMaterialControl> colorPopUp;
    const bool showsDividers;
    const RefPointer<CompositeBrickFilter> filter;
    const RefPointer<DescriptionBrickFilter> descriptionFilter;
    RefPointer<const BrickPalette> palette;
    // In the palette's order, in which groups and designs stand together.
    BasicArray<Item> items;
    BasicMap<unsigned, RefPointer<MainGroupDividerControl>> dividers;
    CellBuffers buffers;
    // 0 while each brick has its own.
    unsigned itemsMaterial = 0;
    bool hidesMaterials = false;
};
}
