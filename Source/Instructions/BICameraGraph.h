#pragma once
#include "Foundation/BasicArray.h"

namespace PLOQ {
// Chooses one camera for each of a row of steps, so that it changes little and looks from above where it can.
class BICameraGraph {
public:
    struct Camera {
        unsigned number;
        bool isAbove;
    };
    // The cameras that would do for the next step; at least one.
    void AddLayer(const BasicArray<Camera>& cameras);
    // The number of a camera for each layer. It leaves the graph empty.
    BasicArray<unsigned> FindPath();

private:
    struct Node {
        Camera camera;
        unsigned layer;
        unsigned cost = ~0u; // of the cheapest way that is known from the first layer
        const Node* predecessor = nullptr;
    };
    void FindCosts();

    BasicArray<BasicArray<Node>> layers;
};
}
