/*
 * Keeps two tallies of the bricks: how many use each palette entry, and which can't be bought.
 * Bricks are linked to their entries before they are counted, because the entry is the key of the
 * count. Edits add or take off single steps, and a total that differs from the scene's leads to a
 * new count on the next question. The methods that can change buyability note the state beforehand
 * and pass it to TellBuyability, which speaks only when it has flipped.
 */
#include "Editing/BrickCounts.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Model/Scene.h"
#include "Program/QMZApplication.h"
#include "Settings/LocalizedString.h"
#include "Settings/Preferences.h"
#include "View/QMZBrick.h"

namespace PLOQ {
static void Warn(const char* key) {
    if (Preferences::Instance()->GetBoolOr("NotifyAboutBuyability", false))
        QMZApplication::Get().ShowMessage(WarningMessage, LocalizedString(key), LocalizedString("DIALOGWARNING"),
                                          LocalizedString("OK"), {}, {});
}

// Waits for the next update: a message box must not open in the middle of an edit.
class BrickCounts::Notice : public UpdateObserver {
public:
    void Post(const char* textKey) {
        // Only the pointer is kept, so the key must outlive the wait; a literal does. A second
        // post before the update replaces the first.
        key = textKey;
        SetSubject(MainUpdater::Instance().Get());
    }
    void Update() override {
        // Comes before the message, so that an update during the open box can't show it again.
        Detach();
        Warn(key);
    }

private:
    const char* key = nullptr;
};

BrickCounts::BrickCounts(BrickConnectSceneControl& owner) : control(owner), notice(new Notice) {}

BrickCounts::~BrickCounts() = default;

void BrickCounts::OnFinalRelease() {
    BrickPaletteObserver::OnFinalRelease();
    ModelBuyabilityNotifier::OnFinalRelease();
}

// --- Counting ---

void BrickCounts::SetBrickCountingEnabled(bool enabled) {
    if (std::exchange(isCountingEnabled, enabled) != enabled)
        RecountBricks();
}

bool BrickCounts::IsBrickCountingActive() const {
    return isCountingEnabled && !QMZApplication::Get().IsRestrictedBrand();
}

void BrickCounts::RecountBricks() {
    counts.clear();
    countedBricks = 0;
    Count(control.GetScene().GetBricks(), 1);
    TellCounts();
}

// Goes by the entry that a brick has now, so a brick must be taken off before it is linked to
// another one.
void BrickCounts::Count(const Bricks& bricks, int step) const {
    for (const RefPointer<Brick>& brick : bricks) {
        counts[QMZBrick::From(*brick).GetPaletteBrick()] += step;
        countedBricks += step;
    }
}

void BrickCounts::TellCounts() {
    // While LinkToPalette runs, a newly added entry can lead here through OnBrickAdded, when the
    // counts don't fit the links yet.
    if (IsBrickCountingActive() && !isLinking)
        control.Tell(&BrickConnectSceneControlObserver::OnBrickCountsChanged);
}

unsigned BrickCounts::GetBrickCount(const BrickPalette::Brick& entry) const {
    if (!IsBrickCountingActive())
        return 0;
    // With 5 bricks in the scene and 4 counted, all are counted anew. Only totals are compared, so
    // a change that keeps the number, such as a new colour, must be reported through
    // OnLooksChanged.
    if (const Bricks& bricks = control.GetScene().GetBricks(); countedBricks != static_cast<int>(bricks.Size())) {
        counts.clear();
        countedBricks = 0;
        Count(bricks, 1);
    }
    const auto found = counts.find(&entry);
    return found == counts.end() ? 0 : static_cast<unsigned>(found->second);
}

// --- Matching ---

BrickCounts::Bricks BrickCounts::LinkToPalette(const Bricks& bricks) {
    const BrickDatabase& database = control.GetSceneManager().GetDatabase();
    Bricks relinked;
    isLinking = true;
    for (const RefPointer<Brick>& each : bricks) {
        QMZBrick& brick = QMZBrick::From(*each);
        const RefPointer<BrickPalette::Brick> entry = control.GetClipBoard().FindOrAddBrick(brick, database);
        if (entry != brick.GetPaletteBrick()) {
            brick.SetPaletteBrick(entry.Get());
            relinked.PushBack(each);
        }
        // Asked of every brick, also of one that keeps its entry. As this is a set, a brick that
        // comes twice does no harm.
        if (brick.IsBuyable(database))
            nonBuyable.erase(&brick);
        else
            nonBuyable.insert(&brick);
    }
    isLinking = false;
    return relinked;
}

// From 0 such bricks to 2, it posts the plural text and tells false; from 2 to 3 it is silent;
// back at 0 it withdraws a notice not yet shown and tells true.
void BrickCounts::TellBuyability(bool wereAllBuyable) {
    if (AreAllBricksBuyable() == wereAllBuyable)
        return;
    if (wereAllBuyable)
        notice->Post(nonBuyable.size() > 1 ? "NONBUYABLEBRICKSINSERTED" : "ANONBUYABLEBRICKINSERTED");
    else
        notice->Detach();
    Notify(&ModelBuyabilityObserver::OnModelBuyabilityChanged, !wereAllBuyable);
}

// Doesn't tell the counts, and neither does OnBricksRemoved: that takes a call of TellCounts.
void BrickCounts::OnBricksInserted(const Bricks& bricks) {
    const bool wereAllBuyable = AreAllBricksBuyable();
    LinkToPalette(bricks);
    Count(bricks, 1);
    TellBuyability(wereAllBuyable);
}

void BrickCounts::OnBricksRemoved(const Bricks& bricks) {
    const bool wereAllBuyable = AreAllBricksBuyable();
    for (const RefPointer<Brick>& brick : bricks)
        nonBuyable.erase(brick.Get());
    Count(bricks, -1);
    TellBuyability(wereAllBuyable);
}

void BrickCounts::OnLooksChanged(const Bricks& bricks) {
    const bool wereAllBuyable = AreAllBricksBuyable();
    // Under the old entries, before linking replaces them. A recoloured brick takes its old entry
    // from 3 to 2 and its new one from 0 to 1; the total stays.
    Count(bricks, -1);
    const Bricks relinked = LinkToPalette(bricks);
    Count(bricks, 1);
    if (!relinked.IsEmpty())
        control.Tell(&BrickConnectSceneControlObserver::OnPartsDescriptionChanged, relinked);
    TellCounts();
    TellBuyability(wereAllBuyable);
}

void BrickCounts::OnPaletteChanged() {
    const bool wereAllBuyable = AreAllBricksBuyable();
    LinkToPalette(control.GetScene().GetBricks());
    RecountBricks();
    TellBuyability(wereAllBuyable);
}

void BrickCounts::OnModelReplaced() {
    notice->Detach();
    // The set holds plain pointers to bricks of the former model, so it is emptied before the new
    // ones are linked. Observers are then told in any case, and no notice is posted.
    nonBuyable.clear();
    LinkToPalette(control.GetScene().GetBricks());
    RecountBricks();
    Notify(&ModelBuyabilityObserver::OnModelBuyabilityChanged, AreAllBricksBuyable());
}

void BrickCounts::WarnOfLoadedModel() const {
    if (!AreAllBricksBuyable())
        Warn("LOADEDMODELCONTAINSNONBUYABLEBRICKS");
}
}
