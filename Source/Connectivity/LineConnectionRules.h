#pragma once

namespace PLOQ {
// The subtypes of axles that our designs use.
namespace LineType {
enum : int { Clip = 2, Bar = 3, CrossAxle = 4, CrossHole = 5, Pin = 6, RoundHole = 7, WheelPin = 14, Wheel = 15 };
}

// How two axles stand to each other by their subtypes, in the values of ConnectionField::Rule: 0 they pass through each
// other, 1 they are in each other's way, 2 they hold firmly, 4 they hold and can turn or slide. A pair that holds is
// always one of an even and an odd subtype.
inline constexpr int AxleSubtypeCount = 22;
// clang-format off
inline constexpr unsigned char LineConnectionRules[AxleSubtypeCount][AxleSubtypeCount] = {
    //       0                   1                   2
    //       0 1 2 3 4 5 6 7 8 9 0 1 2 3 4 5 6 7 8 9 0 1
    /*  0 */ {0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0},
    /*  1 */ {0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1},
    /*  2 */ {0,0,0,4,1,4,0,0,0,0,0,0,0,4,0,0,0,4,0,4,0,0},
    /*  3 */ {0,1,4,1,1,1,0,1,4,1,0,1,0,1,1,1,0,1,0,1,0,1},
    /*  4 */ {0,0,1,1,0,2,0,4,0,0,0,0,0,1,0,0,0,0,0,1,0,4},
    /*  5 */ {0,1,4,1,2,1,1,1,4,1,0,1,4,1,1,1,0,1,0,1,0,1},
    /*  6 */ {0,0,0,0,0,1,0,4,0,0,0,0,0,1,0,0,0,0,0,0,0,4},
    /*  7 */ {0,1,0,1,4,1,4,1,0,1,0,1,0,1,1,1,0,1,0,0,0,1},
    /*  8 */ {0,0,0,4,0,4,0,0,0,0,0,0,0,4,0,0,0,0,0,4,0,0},
    /*  9 */ {0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1},
    /* 10 */ {0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0},
    /* 11 */ {0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1},
    /* 12 */ {0,0,0,0,0,4,0,0,0,0,0,0,0,4,0,0,0,0,0,0,0,0},
    /* 13 */ {0,1,4,1,1,1,1,1,4,1,0,1,4,1,1,1,0,1,0,1,0,1},
    /* 14 */ {0,0,0,1,0,1,0,1,0,0,0,0,0,1,0,4,0,0,0,1,0,1},
    /* 15 */ {0,1,0,1,0,1,0,1,0,1,0,1,0,1,4,1,0,1,0,0,0,0},
    /* 16 */ {0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0},
    /* 17 */ {0,1,4,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1,0,1},
    /* 18 */ {0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0},
    /* 19 */ {0,1,4,1,1,1,0,0,4,1,0,1,0,1,1,0,0,1,0,1,0,0},
    /* 20 */ {0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0},
    /* 21 */ {0,1,0,1,4,1,4,1,0,1,0,1,0,1,1,0,0,1,0,0,0,1},
};
// clang-format on

constexpr bool AreLineMates(int subtype, int otherSubtype) {
    const auto isKnown = [](int type) { return type >= 0 && type < AxleSubtypeCount; };
    return isKnown(subtype) && isKnown(otherSubtype) && LineConnectionRules[subtype][otherSubtype] >= 2;
}
}
