/*
 * Sums the service fee and the bricks' prices for one country in a single pass, which goes on
 * after an unknown amount: that adds 0 and makes isComplete false for good.
 */
#include "View/ModelPrice.h"
#include "Program/QMZApplication.h"

namespace PLOQ {
ModelPrice ComputeModelPrice(const BasicArray<RefPointer<QMZBrick>>& bricks, unsigned country,
                             const BrickDatabase& database) {
    ModelPrice price;
    const auto add = [&](std::optional<unsigned> amount) {
        price.total += amount.value_or(0);
        price.isComplete &= amount.has_value();
    };
    add(QMZApplication::Get().GetBrickPalette().GetServiceFee(country));
    for (const RefPointer<QMZBrick>& brick : bricks)
        add(brick->IsBuyable(database) ? brick->GetPaletteBrick()->GetPrice(country) : std::nullopt);
    return price;
}
}
