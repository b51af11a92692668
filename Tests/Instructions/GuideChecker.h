#pragma once
#include <vector>

namespace PLOQ {
class BIStorage;
class Scene;

// What somebody finds who builds a model by its stored guide, brick by brick. It shares no code with the generators,
// and none with the physics. The lists name the designs.
struct GuideReport {
    GuideReport(const BIStorage& guide, const Scene& scene);

    std::vector<unsigned> missing, repeated;
    // Put down in the air, where nothing holds them yet, although they are joined with what is built in the end.
    std::vector<unsigned> floating;
    // Have no way to their places.
    std::vector<unsigned> forced;
    // Stand on the ground, and come after what stands on them: the guide goes from the top down. Wheels may.
    std::vector<unsigned> slippedUnder;
    // Steps, counted from 1, whose camera shows the underside of a ground plate.
    std::vector<unsigned> seenFromUnderGround;

    unsigned stepCount = 0, substepCount = 0, cameraTurns = 0;
    unsigned largestStep = 0; // in bricks
};
}
