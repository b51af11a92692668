#pragma once
#include "Workshop/Solid.h"

namespace PLOQ::Workshop {
// Planes that part space into cells that are wholly inside or outside a solid, with the polygons that lie in each
// plane.
class SpaceTree {
public:
    explicit SpaceTree(const std::vector<Polygon>&);
    void TurnInsideOut();
    // Cuts away what lies inside the other solid, and the faces that the two share and that look the other way.
    void CutAwayInside(const SpaceTree& other);
    void Collect(std::vector<Polygon>& out) const;
    bool IsInside(Vec place) const;

private:
    struct Node {
        Vec normal;
        double distance = 0;
        std::vector<Polygon> polygons;
        int front = -1, back = -1; // -1 in front is outside, behind is inside
    };
    int Build(std::vector<Polygon> polygons);
    void Clip(int node, std::vector<Polygon> polygons, std::vector<Polygon>& kept) const;

    std::vector<Node> nodes; // the root is the first
};
}
