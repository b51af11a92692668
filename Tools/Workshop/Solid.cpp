/*
 * Solids are lists of flat convex polygons. Joining and cutting build a space tree for each body,
 * clip each tree's polygons by the other tree and collect what is left. Fragments of a facet share
 * ownership of it, and so do copies of a solid, so moving, mirroring and decorating swap in
 * changed copies of facets and never write to the old ones.
 */
#include "Workshop/Solid.h"
#include "Workshop/SpaceTree.h"
#include <algorithm>
#include <unordered_map>

namespace PLOQ::Workshop {
// By mean value coordinates: exact for linear fields, and along an edge only its two corners count, so neighbours
// agree.
Vec Facet::NormalAt(Vec place) const {
    // Normals are read by corner number, so the facet must have one for each corner.
    const std::size_t count = corners.size();
    std::vector<Vec> towards(count);
    for (std::size_t i = 0; i < count; ++i) {
        towards[i] = corners[i] - place;
        // At a corner the weight below would divide by a length of zero.
        if (Length(towards[i]) < 1e-6)
            return normals[i];
    }
    std::vector<double> halfAngleTangent(count); // between corner i and the next
    for (std::size_t i = 0; i < count; ++i) {
        const Vec a = towards[i], b = towards[(i + 1) % count];
        const double product = Length(a) * Length(b), cosine = Dot(a, b), sine = Length(Cross(a, b));
        // On an edge the two corners lie in opposite directions, so the cosine is close to
        // -product and the tangent would grow without limit. The nearer corner counts more: a
        // quarter of the way along gives a share of 0.25 for the next one.
        if (product + cosine < 1e-9 * product) // on the edge
            return Unit(Mix(normals[i], normals[(i + 1) % count], Length(a) / (Length(a) + Length(b))));
        // The tangent of half an angle is sine / (1 + cosine), here with both scaled by product.
        // From the middle of a square each angle is 90 degrees and the result is 1.
        halfAngleTangent[i] = sine / (product + cosine);
    }
    Vec sum;
    for (std::size_t i = 0; i < count; ++i)
        sum += normals[i] * ((halfAngleTangent[(i + count - 1) % count] + halfAngleTangent[i]) / Length(towards[i]));
    // The weights need not add up to 1, since only the direction matters.
    return Unit(sum);
}

static Vec NormalOf(const std::vector<Vec>& corners) {
    // Each cross product is as long as twice its triangle's area, so thin triangles, whose
    // direction is least certain, hardly count. Corners all on one line leave the sum zero,
    // without a direction.
    Vec sum;
    for (std::size_t i = 1; i + 1 < corners.size(); ++i)
        sum += Cross(corners[i] - corners[0], corners[i + 1] - corners[0]);
    return Unit(sum);
}

// Members are set in the order of their declaration, so facet comes last and the pointer is moved
// away only after the corners have been read through it.
Polygon::Polygon(std::shared_ptr<const Facet> wholeFacet)
    : corners(wholeFacet->corners), normal(NormalOf(corners)), distance(Dot(normal, corners[0])),
      facet(std::move(wholeFacet)) {}

void Solid::AddFacet(std::vector<Vec> corners, std::vector<Vec> normals) {
    polygons.emplace_back(std::make_shared<Facet>(Facet{std::move(corners), std::move(normals)}));
}

// Changes each facet once, however many fragments of it there are.
template <class Change> class FacetChanger {
public:
    explicit FacetChanger(Change newChange) : change(newChange) {}
    std::shared_ptr<const Facet> operator()(const std::shared_ptr<const Facet>& facet) {
        // A facet seen for the first time gets an empty entry here, which is then filled. Later
        // fragments find that entry, so they still share one facet after the change.
        std::shared_ptr<const Facet>& changed = done[facet.get()];
        if (!changed) {
            auto copy = std::make_shared<Facet>(*facet);
            change(*copy);
            changed = std::move(copy);
        }
        return changed;
    }

private:
    Change change;
    std::unordered_map<const Facet*, std::shared_ptr<const Facet>> done;
};

// The corners keep their order, so the placement must not mirror, or they would run clockwise seen
// from outside.
Solid Solid::Placed(const Placement& placement) const {
    Solid result = *this;
    FacetChanger place([&](Facet& facet) {
        for (Vec& corner : facet.corners)
            corner = placement.Point(corner);
        for (Vec& normal : facet.normals)
            normal = placement.Direction(normal);
    });
    for (Polygon& polygon : result.polygons) {
        for (Vec& corner : polygon.corners)
            corner = placement.Point(corner);
        polygon.normal = placement.Direction(polygon.normal);
        polygon.distance = Dot(polygon.normal, polygon.corners[0]);
        polygon.facet = place(polygon.facet);
    }
    return result;
}

Solid Solid::Mirrored() const {
    Solid result = *this;
    const auto mirror = [](std::vector<Vec>& vectors) {
        for (Vec& v : vectors)
            v.x = -v.x;
        // Mirroring turns counter-clockwise into clockwise, and reversing the order undoes that.
        // Normals are reversed as well, to stay paired with their corners.
        std::reverse(vectors.begin(), vectors.end());
    };
    FacetChanger mirrorFacet([&](Facet& facet) {
        mirror(facet.corners);
        mirror(facet.normals);
    });
    for (Polygon& polygon : result.polygons) {
        mirror(polygon.corners);
        // The distance stays as it is: normal (1, 0, 0) with a corner at x = 2 becomes (-1, 0, 0)
        // with x = -2, and both give 2.
        polygon.normal.x = -polygon.normal.x;
        polygon.facet = mirrorFacet(polygon.facet);
    }
    return result;
}

Solid operator+(const Solid& a, const Solid& b) {
    Solid result;
    SpaceTree treeA(a.polygons), treeB(b.polygons);
    // Clipping takes polygons out of a tree but leaves its planes, so treeA still stands for the
    // whole of a when it cuts treeB next.
    treeA.CutAwayInside(treeB);
    treeB.CutAwayInside(treeA);
    // Where both have the same face, one of the two must go.
    treeB.TurnInsideOut();
    treeB.CutAwayInside(treeA);
    treeB.TurnInsideOut();
    treeA.Collect(result.polygons);
    treeB.Collect(result.polygons);
    return result;
}

// What is outside a, joined with b, seen from the other side.
Solid operator-(const Solid& a, const Solid& b) {
    Solid result;
    SpaceTree treeA(a.polygons), treeB(b.polygons);
    treeA.TurnInsideOut();
    treeA.CutAwayInside(treeB);
    // With a inside out, this drops what lies outside a, so that of b's skin the part within a is
    // left to line the hollow.
    treeB.CutAwayInside(treeA);
    treeB.TurnInsideOut();
    treeB.CutAwayInside(treeA);
    treeB.TurnInsideOut();
    treeA.TurnInsideOut();
    // This is the third turn for treeB, so its faces end up looking into the hollow, opposite to
    // how b had them.
    treeB.TurnInsideOut();
    treeA.Collect(result.polygons);
    treeB.Collect(result.polygons);
    return result;
}

void Solid::Append(const Solid& other) {
    polygons.insert(polygons.end(), other.polygons.begin(), other.polygons.end());
}

void Solid::SetSurface(int surface, Vec direction, double degrees, const Box& where) {
    // The slack lets a normal that matches the direction pass at 0 degrees despite rounding: the
    // limit is then 0.999999 and not 1.
    const double leastCosine = std::cos(degrees * Pi / 180) - 1e-6;
    FacetChanger assign([&](Facet& facet) { facet.surface = surface; });
    for (Polygon& polygon : polygons) {
        // This looks at the fragment's own corners, so of one facet the fragments within the box
        // can change while others keep the old surface.
        const bool isWithin = std::all_of(polygon.corners.begin(), polygon.corners.end(), [&](Vec c) {
            return c.x > where.low.x - 1e-4 && c.y > where.low.y - 1e-4 && c.z > where.low.z - 1e-4 &&
                   c.x < where.high.x + 1e-4 && c.y < where.high.y + 1e-4 && c.z < where.high.z + 1e-4;
        });
        if (isWithin && Dot(polygon.normal, Unit(direction)) >= leastCosine)
            polygon.facet = assign(polygon.facet);
    }
}

Box Solid::GetBounds() const {
    Box box;
    for (const Polygon& polygon : polygons)
        for (const Vec corner : polygon.corners)
            box.Add(corner);
    return box;
}

InsideTest::InsideTest(const Solid& solid) : tree(std::make_unique<SpaceTree>(solid.GetPolygons())) {}
// Defined here because the header only declares SpaceTree, and unique_ptr needs the whole type to
// delete it.
InsideTest::~InsideTest() = default;
bool InsideTest::IsInside(Vec place) const {
    return tree->IsInside(place);
}
}
