#pragma once

// Designs of Content/Designs that the program treats in a way of their own. Each list may be empty: that only switches
// its special case off.
namespace PLOQ::SpecialDesigns {
// Small figures. What joins their waist or neck switches other connections on and off.
inline constexpr unsigned Torso = 4001, SkeletonBody = 4004, Hips = 4021, ShortLegs = 4023;

// Assemblies whose parts are selected one by one.
inline constexpr unsigned SelectedByPart[] = {9021, 9022, 9023, 9031, 9032, 9033};
// Of those, parts that go together all the same.
struct PartPair {
    unsigned a, b;
};
inline constexpr PartPair SelectedTogether[] = {
    {4002, 4031}, // an arm and its hand
    {4003, 4031},
    {4021, 4022}, // hips and legs
};

// A single knob holds them, and yet they don't turn on it: hair and hats.
inline constexpr unsigned AlwaysRigid[] = {4041, 4042, 4043};
}
