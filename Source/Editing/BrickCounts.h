#pragma once
#include "Catalogue/BrickPalette.h"
#include "Foundation/Updater.h"
#include <unordered_map>
#include <unordered_set>

namespace PLOQ {
class Brick;
class BrickConnectSceneControl;
class ModelBuyabilityNotifier;

class ModelBuyabilityObserver : public Observer<ModelBuyabilityNotifier, ModelBuyabilityObserver> {
public:
    virtual void OnModelBuyabilityChanged(bool areAllBuyable) = 0;
};

class ModelBuyabilityNotifier : public Notifier<ModelBuyabilityObserver> {};

// Matches the bricks of a scene control's model with the palette: how often each entry is used, and whether all can be
// bought. With the preference "NotifyAboutBuyability", the user hears when that has ceased to be so.
//
//     observer->SetSubject(&control.GetCounts());
class BrickCounts : public ModelBuyabilityNotifier, public BrickPaletteObserver {
public:
    using Bricks = BasicArray<RefPointer<Brick>>;

    explicit BrickCounts(BrickConnectSceneControl& owner);
    ~BrickCounts() override;
    void OnFinalRelease() override;

    // For a panel that shows counts. Editions with free colours have none.
    void SetBrickCountingEnabled(bool enabled);
    bool IsBrickCountingActive() const;
    // 0 while counting is not active.
    unsigned GetBrickCount(const BrickPalette::Brick& entry) const;
    // While it is active, the control's observers hear OnBrickCountsChanged.
    void RecountBricks();

    bool AreAllBricksBuyable() const { return nonBuyable.empty(); }

    // From the edits and from loading.
    void OnBricksInserted(const Bricks& bricks);
    void OnBricksLifted(const Bricks& bricks) { Count(bricks, -1); }
    void OnBricksRemoved(const Bricks& bricks);
    void OnLooksChanged(const Bricks& bricks);
    void OnModelReplaced();
    void TellCounts();
    // Returns when the user has read it.
    void WarnOfLoadedModel() const;

private:
    class Notice;

    void OnBagAdded(const BrickPalette::Bag&) override { TellCounts(); }
    void OnBrickAdded(const BrickPalette::Brick&) override { TellCounts(); }
    void OnPaletteChanged() override;

    void Count(const Bricks& bricks, int step) const;
    // Answers those that have another entry than before.
    Bricks LinkToPalette(const Bricks& bricks);
    void TellBuyability(bool wereAllBuyable);

    BrickConnectSceneControl& control;
    bool isCountingEnabled = false, isLinking = false;
    // The edits keep it up to date. When its sum isn't the scene's, all are counted anew as soon as somebody asks.
    mutable std::unordered_map<const BrickPalette::Brick*, int> counts;
    mutable int countedBricks = 0;
    // Also those that a tool carries.
    std::unordered_set<const Brick*> nonBuyable;
    const RefPointer<Notice> notice;
};
}
