#pragma once
#include "Workshop/Vec.h"
#include <memory>
#include <vector>

namespace PLOQ::Workshop {
// A flat, convex piece of a skin as a shape made it. Cuts leave fragments of it; the facet stays, so that the skin can
// be put together again.
struct Facet {
    std::vector<Vec> corners; // counter-clockwise from outside
    std::vector<Vec> normals; // one a corner where the facet stands for a piece of a curved skin, else none
    int surface = 0;          // 0 the body, others take a decoration

    Vec NormalAt(Vec place) const;
};

struct Polygon {
    std::vector<Vec> corners;
    Vec normal;
    double distance = 0; // of the plane from the origin, along the normal
    std::shared_ptr<const Facet> facet;

    explicit Polygon(std::shared_ptr<const Facet> wholeFacet);
};

// A body with a closed skin. Joining and cutting leave a closed skin again.
class Solid {
public:
    Solid() = default;
    void AddFacet(std::vector<Vec> corners, std::vector<Vec> normals = {});
    bool IsEmpty() const { return polygons.empty(); }
    const std::vector<Polygon>& GetPolygons() const { return polygons; }

    Solid Placed(const Placement&) const;
    // Mirrored at the plane x = 0.
    Solid Mirrored() const;
    friend Solid operator+(const Solid&, const Solid&);
    friend Solid operator-(const Solid&, const Solid&);
    // For bodies that touch in whole faces at most, or not at all: takes them side by side without looking.
    void Append(const Solid&);

    // Makes the facets whose normal is within so many degrees of the direction, and whose corners lie in the box, take
    // a decoration.
    void SetSurface(int surface, Vec direction, double degrees, const Box& where);
    Box GetBounds() const;

private:
    std::vector<Polygon> polygons;
};

// Answers quickly whether a place is inside.
class InsideTest {
public:
    explicit InsideTest(const Solid&);
    ~InsideTest();
    bool IsInside(Vec place) const;

private:
    std::unique_ptr<class SpaceTree> tree;
};
}
