#pragma once
#include "View/QMZBrick.h"

namespace PLOQ {
struct ModelPrice {
    // For showing: negative while something is missing.
    std::int64_t GetSignedTotal() const { return isComplete ? total : -total; }

    // Of all amounts that are known.
    std::int64_t total = 0;
    // False when the fee or a price is missing, or a brick can't be bought.
    bool isComplete = true;
};

// The bricks' prices in that country, and the service fee that the application's palette has for it.
ModelPrice ComputeModelPrice(const BasicArray<RefPointer<QMZBrick>>& bricks, unsigned country,
                             const BrickDatabase& database);
}
