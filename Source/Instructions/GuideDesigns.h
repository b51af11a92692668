#pragma once
#include <vector>

// What guides know of the catalogue. The numbers are those of the folder "Content"; any list may be empty.
namespace PLOQ::GuideDesigns {
using Designs = std::vector<unsigned>;

// Bricks whose parts are put in place one by one: doors, windows and figures.
inline const Designs SplitAssemblies = {9021, 9022, 9023, 9031, 9032, 9033};
// Parts that are put in place by themselves, whatever brick they belong to.
inline const Designs StandAloneParts = {};

// Main groups.
inline constexpr unsigned GroundPlates = 218, Wheels = 274;
inline constexpr unsigned TorsosAndArms = 240, Heads = 245, Hats = 250, HipsAndLegs = 251, HandsAndTools = 252;

inline const Designs Torsos = {4001};
// Beyond those of their main groups.
inline const Designs FurtherArms = {};

inline const Designs SkeletonTorsos = {4004};
inline const Designs SkeletonHeads = {};
inline const Designs SkeletonArms = {4002, 4003};
// What sits on a skeleton's torso and has legs or other things on it in turn.
inline const Designs SkeletonLimbs = {4021};
}
