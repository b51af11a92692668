/*
 * A solid's skin is sorted into a tree of planes, each taken from one of its polygons. Polygons of
 * another solid go down the tree and are split at each plane they cross, and single places go down
 * it to learn whether they are inside. Nodes lie in one vector and name their children by index.
 * Their planes stay when clipping removes polygons, so a tree that has been cut can still cut
 * another.
 */
#include "Workshop/SpaceTree.h"
#include <algorithm>

namespace PLOQ::Workshop {
// Far below the finest detail of a brick, far above the rounding of a few turns and cuts.
static constexpr double Thickness = 1e-8;

namespace {
// The same list may stand in several places: Build gathers both coplanar kinds in one, and Clip
// sends them on with front and back.
struct Split {
    std::vector<Polygon>&coplanarFront, &coplanarBack, &front, &back;
};
}

static void SplitByPlane(Vec normal, double distance, Polygon&& polygon, const Split& out) {
    // The values are bits, so joining the sides of all corners with | gives Both as soon as one is
    // in front and one behind, while corners on the plane change nothing.
    enum { Coplanar = 0, Front = 1, Back = 2, Both = 3 };
    const std::size_t count = polygon.corners.size();
    std::vector<int> sides(count);
    std::vector<double> heights(count);
    int side = Coplanar;
    for (std::size_t i = 0; i < count; ++i) {
        heights[i] = Dot(normal, polygon.corners[i]) - distance;
        sides[i] = heights[i] > Thickness ? Front : heights[i] < -Thickness ? Back : Coplanar;
        side |= sides[i];
    }
    if (side == Coplanar)
        return (Dot(normal, polygon.normal) > 0 ? out.coplanarFront : out.coplanarBack).push_back(std::move(polygon));
    if (side != Both)
        return (side == Front ? out.front : out.back).push_back(std::move(polygon));

    std::vector<Vec> front, back;
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t next = (i + 1) % count;
        const Vec corner = polygon.corners[i];
        if (sides[i] != Back)
            front.push_back(corner);
        if (sides[i] != Front)
            back.push_back(corner);
        // A side is cut only if its ends lie strictly on opposite sides, so the heights differ and
        // the division is sound. Heights of 3 and -1 put the cut at 3 / 4 of the way. A corner on
        // the plane has already gone to both halves.
        if ((sides[i] | sides[next]) == Both) {
            const Vec cut = Mix(corner, polygon.corners[next], heights[i] / (heights[i] - heights[next]));
            front.push_back(cut);
            back.push_back(cut);
        }
    }
    // Copying the whole polygon gives both halves the same plane and facet.
    Polygon behind = polygon;
    behind.corners = std::move(back);
    polygon.corners = std::move(front);
    out.front.push_back(std::move(polygon));
    out.back.push_back(std::move(behind));
}

SpaceTree::SpaceTree(const std::vector<Polygon>& polygons) {
    Build(polygons);
}

int SpaceTree::Build(std::vector<Polygon> polygons) {
    if (polygons.empty())
        return -1;
    // An index and not a reference, because the calls for the children grow the vector and may
    // move its nodes.
    const int index = static_cast<int>(nodes.size());
    nodes.emplace_back();
    // One from the middle: neighbouring facets of a round shape all lie on one side of each other.
    const Polygon& middle = polygons[polygons.size() / 2];
    // Copied, because the list is cleared before the node is filled in. The chosen polygon lies in
    // its own plane and so stays at this node, which makes the lists shorter with each level and
    // ends the recursion.
    const Vec normal = middle.normal;
    const double distance = middle.distance;
    std::vector<Polygon> coplanar, front, back;
    for (Polygon& polygon : polygons)
        SplitByPlane(normal, distance, std::move(polygon), {coplanar, coplanar, front, back});
    polygons.clear();
    const int frontNode = Build(std::move(front));
    const int backNode = Build(std::move(back));
    nodes[index] = {normal, distance, std::move(coplanar), frontNode, backNode};
    return index;
}

void SpaceTree::TurnInsideOut() {
    for (Node& node : nodes) {
        node.normal = -node.normal;
        node.distance = -node.distance;
        // A missing child in front means outside and one behind means inside, so swapping the two
        // exchanges inside and outside for every cell.
        std::swap(node.front, node.back);
        for (Polygon& polygon : node.polygons) {
            // Only the polygon turns. Its facet stays as the shape made it, so the two may now run
            // in opposite directions.
            std::reverse(polygon.corners.begin(), polygon.corners.end());
            polygon.normal = -polygon.normal;
            polygon.distance = -polygon.distance;
        }
    }
}

void SpaceTree::Clip(int index, std::vector<Polygon> polygons, std::vector<Polygon>& kept) const {
    if (polygons.empty())
        return;
    const Node& node = nodes[index];
    std::vector<Polygon> front, back;
    for (Polygon& polygon : polygons)
        SplitByPlane(node.normal, node.distance, std::move(polygon), {front, back, front, back});
    if (node.front >= 0)
        Clip(node.front, std::move(front), kept);
    else
        std::move(front.begin(), front.end(), std::back_inserter(kept));
    // Without a node behind, the cell is inside the solid, and what has arrived there is dropped.
    if (node.back >= 0)
        Clip(node.back, std::move(back), kept);
}

void SpaceTree::CutAwayInside(const SpaceTree& other) {
    if (other.nodes.empty())
        return;
    for (Node& node : nodes) {
        std::vector<Polygon> kept;
        other.Clip(0, std::move(node.polygons), kept);
        // Fragments stay in the plane of their polygon, so they still belong to this node.
        node.polygons = std::move(kept);
    }
}

void SpaceTree::Collect(std::vector<Polygon>& out) const {
    for (const Node& node : nodes)
        out.insert(out.end(), node.polygons.begin(), node.polygons.end());
}

bool SpaceTree::IsInside(Vec place) const {
    int index = 0;
    while (!nodes.empty()) {
        const Node& node = nodes[index];
        // There is no tolerance here: a place exactly on the plane counts as behind it.
        const bool isInFront = Dot(node.normal, place) > node.distance;
        index = isInFront ? node.front : node.back;
        if (index < 0)
            return !isInFront;
    }
    return false;
}
}
