/*
 * Ties a brick to its entry of the palette, carries that tie over to copies, and answers from it
 * whether the brick can be bought.
 */
#include "View/QMZBrick.h"
#include "Program/QMZApplication.h"

namespace PLOQ {
void QMZBrick::SetPaletteBrick(const BrickPalette::Brick* entry) {
    paletteBrick = entry;
    if (entry)
        SetItemNumbers(entry->itemNos);
}

bool QMZBrick::IsBuyable(const BrickDatabase& database) const {
    if (!paletteBrick || paletteBrick->buyable)
        return paletteBrick != nullptr;
    // The match is asked but not kept: the brick stays with its own entry, and so with that
    // entry's price.
    const RefPointer<BrickPalette::Brick> match =
        QMZApplication::Get().GetBrickPalette().FindOrAddBrick(*this, database);
    return match && match->buyable;
}

RefPointer<Brick> QMZBrickConnect::CreateBrick(unsigned designID) {
    return new QMZBrick(designID);
}

RefPointer<Brick> QMZBrickConnect::CopyBrick(const AbstractBrick& source) {
    const RefPointer<Brick> copy = BrickConnect::CopyBrick(source);
    if (const auto* brick = dynamic_cast<const QMZBrick*>(&source))
        QMZBrick::From(*copy).SetPaletteBrick(brick->GetPaletteBrick());
    return copy;
}
}
