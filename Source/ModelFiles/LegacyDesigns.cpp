/*
 * Holds the tables for old designs, by the version of the model file. The functions hand out views
 * of static arrays, which stay valid as long as the program runs, so callers may keep them. A new
 * case needs just another row.
 */
#include "ModelFiles/LegacyDesigns.h"

namespace PLOQ {
// Designs from 98000 on were never part of a catalogue that is still around.

std::span<const DesignReplacement> DesignReplacements5() {
    static constexpr DesignReplacement table[] = {{98001, 1001}, {98002, 1002}};
    return table;
}

std::span<const PlacementCorrection> PlacementCorrections5() {
    static const PlacementCorrection table[] = {
        {98003, {68, 0, 0, 0}, 0, {0, 0, -0.4f}},
        {98004, {279, 0, 0, 0}, 0, {0, 0.96f, 0}},
        {98005, {279, 0, 0, 0}, 15, {0, -0.11f, 0.4f}},
    };
    return table;
}

std::span<const DesignReplacement> DesignReplacements4() {
    static constexpr DesignReplacement table[] = {{98011, 1001}};
    return table;
}

std::span<const PlacementCorrection> PlacementCorrections4() {
    // With 38.3 as its version, the second row still concerns a file made with brick set 38.2, but
    // not one made with 38.3.
    static const PlacementCorrection table[] = {
        {98012, {38, 0, 0, 0}, 0, {-0.8f, 0, 0}},
        {98013, {38, 3, 0, 0}, 0, {-0.8f, 0, 0}},
        {98014, {39, 0, 0, 0}, 0, {-0.8f, 0, 0}},
    };
    return table;
}

std::span<const PartConversion3> PartConversions3() {
    // Fields left out keep their defaults: 98022 stays the same design and is only turned by half
    // a circle, about an axis of length 1, as 0.5 + 0.5 is 1.
    static const PartConversion3 table[] = {
        {.legacyDesignID = 98021, .successor = 1009},
        {.legacyDesignID = 98022, .axis = {0, 0.70710678f, -0.70710678f}, .angleDegrees = 180},
        {.legacyDesignID = 98023, .angleDegrees = 90, .materials = {26, 1}},
        {.legacyDesignID = 98024,
         .successor = 3602,
         .extras = {{3602, {0, -1, 0}, 22.5f, {2.8020658f, 0, -13.286936f}}}},
        {.legacyDesignID = 98025,
         .extras = {{3602, {0, 1, 0}, 180, {18.400002f, 0, -37.6f}}, {3601, {0, 1, 0}, 0, {0, 0, -25.6f}}}},
    };
    return table;
}

std::span<const AssemblyConversion3> AssemblyConversions3() {
    // For an old part of material 1 both rows of 3303 fit, so the narrower one, with 199, stands
    // before the general one.
    static const AssemblyConversion3 table[] = {
        // A wheel in the colour of the old one, and its tyre, which was black or grey with it.
        {98031, 9011, 3302, {{.designID = 3302}, {3303, 1, 199}, {3303, 0, 26}}},
        {98032, 0, 1001, {{1001, 0, 21, 21}}},
    };
    return table;
}

const PairedAssembly3* GetPairedAssembly3() {
    static constexpr PairedAssembly3 hingeBrick{9001, 3102, 3101, 0.64f};
    return &hingeBrick;
}
}
