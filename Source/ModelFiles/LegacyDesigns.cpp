#include "ModelFiles/LegacyDesigns.h"

namespace PLOQ {
// Designs from 98000 on were never part of a catalogue that is still around.

std::span<const DesignReplacement> DesignReplacements5() {
    static constexpr DesignReplacement table[] = {
        {98001, 1001},
        {98002, 1002}
    };
    return table;
}

std::span<const PlacementCorrection> PlacementCorrections5() {
    static const PlacementCorrection table[] = {
        {98003, {68, 0, 0, 0},  0,  {0, 0, -0.4f}    },
        {98004, {279, 0, 0, 0}, 0,  {0, 0.96f, 0}    },
        {98005, {279, 0, 0, 0}, 15, {0, -0.11f, 0.4f}},
    };
    return table;
}

std::span<const DesignReplacement> DesignReplacements4() {
    static constexpr DesignReplacement table[] = {
        {98011, 1001}
    };
    return table;
}

std::span<const PlacementCorrection> PlacementCorrections4() {
    static const PlacementCorrection table[] = {
        {98012, {38, 0, 0, 0}, 0, {-0.8f, 0, 0}},
        {98013, {38, 3, 0, 0}, 0, {-0.8f, 0, 0}},
        {98014, {39, 0, 0, 0}, 0, {-0.8f, 0, 0}},
    };
    return table;
}
}
