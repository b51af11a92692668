/*
 * Builds a skin of triangles out of loose polygon fragments. Corners are welded into numbered
 * places, fragments of one plane or facet merge into outlines, and the outlines become faces with
 * holes that are filled with triangles. SkinMaker does all of it in its constructor; each step
 * reads what earlier ones left in sides, faces, faceLeftOf and isNeedless, so their order is
 * fixed. Besides the meshes it yields records of the sharp rims near each triangle corner, texture
 * coordinates, chained edge lines, volume, centre of mass and inertia. Problems are gathered as
 * text in skin.faults.
 */
#include "Workshop/Skin.h"
#include "Workshop/Triangulate.h"
#include <algorithm>
#include <map>
#include <unordered_map>

namespace PLOQ::Workshop {
// Corners nearer than this are one. Far above the rounding of the cuts, and so small that two corners hardly ever come
// that close by chance.
static constexpr double WeldDistance = 1e-6;
// Neighbouring faces that differ less are one smooth skin.
static constexpr double SharpCosine = 0.978; // 12 degrees

namespace {
// Gives every place a number, the same one to places that lie together.
class Places {
public:
    // A match keeps the coordinates of the place that came first and drops the new ones, so the
    // order of calls matters. With corners at 0, 0.8e-6 and 1.6e-6 on a line, the second becomes
    // the first, but the third is 1.6e-6 away from it and gets a number of its own.
    int Find(Vec place) {
        // Mostly one cell; near the border of cells also the next.
        const auto cellOf = [](double at) { return static_cast<long>(std::floor(at / Cell)); };
        for (long x = cellOf(place.x - WeldDistance); x <= cellOf(place.x + WeldDistance); ++x)
            for (long y = cellOf(place.y - WeldDistance); y <= cellOf(place.y + WeldDistance); ++y)
                for (long z = cellOf(place.z - WeldDistance); z <= cellOf(place.z + WeldDistance); ++z) {
                    // The key is only a hash, so other cells can turn up in this range; the
                    // distance test below sorts them out.
                    const auto [first, last] = cells.equal_range(Key(x, y, z));
                    for (auto found = first; found != last; ++found)
                        if (Length(all[found->second] - place) < WeldDistance)
                            return found->second;
                }
        all.push_back(place);
        // Filing a place under its own cell alone is enough, because the search above visits every
        // cell that the surroundings of the wanted place touch.
        cells.emplace(Key(cellOf(place.x), cellOf(place.y), cellOf(place.z)), static_cast<int>(all.size()) - 1);
        return static_cast<int>(all.size()) - 1;
    }
    // A place of its own, even if others lie there.
    int Add(Vec place) {
        // Not entered in cells, so Find never returns it.
        all.push_back(place);
        return static_cast<int>(all.size()) - 1;
    }
    Vec operator[](int index) const { return all[index]; }
    int Count() const { return static_cast<int>(all.size()); }

private:
    static constexpr double Cell = 100 * WeldDistance;
    // The casts to unsigned let negative cell numbers wrap around in a defined way. Two cells with
    // the same key cost time but do not change the result of Find.
    static std::uint64_t Key(long x, long y, long z) {
        return static_cast<std::uint64_t>(x) * 0x9e3779b97f4a7c15 ^ static_cast<std::uint64_t>(y) * 0xc2b2ae3d27d4eb4f ^
               static_cast<std::uint64_t>(z) * 0x165667b19e3779f9;
    }
    std::vector<Vec> all;
    std::unordered_multimap<std::uint64_t, int> cells;
};

// Finds the places that lie on a line, coarsely sorted into cells.
class PlacesOnLines {
public:
    // Takes stock of the places once. Those added later are not found, so every corner must be
    // welded before this is built.
    explicit PlacesOnLines(const Places& newPlaces) : places(newPlaces) {
        for (int i = 0; i < places.Count(); ++i)
            cells[KeyOf(places[i])].push_back(i);
    }
    // In order, without the ends.
    std::vector<int> Between(int start, int end) const {
        // The two ends must be different places, or the division by the squared length below
        // fails. CollectSides sees to that when it drops repeated corners.
        const Vec from = places[start], along = places[end] - from;
        const double length = Length(along);
        std::vector<std::pair<double, int>> found;
        Box box;
        box.Add(from);
        box.Add(places[end]);
        // All cells of the box around the line are searched, not just those the line crosses. The
        // margin catches places that lie within the welding distance but just over the border of a
        // cell.
        std::array<int, 3> low = KeyOf(box.low - Margin), high = KeyOf(box.high + Margin), at;
        for (at[0] = low[0]; at[0] <= high[0]; ++at[0])
            for (at[1] = low[1]; at[1] <= high[1]; ++at[1])
                for (at[2] = low[2]; at[2] <= high[2]; ++at[2]) {
                    const auto cell = cells.find(at);
                    if (cell == cells.end())
                        continue;
                    for (int index : cell->second) {
                        // How far along the line the place lies, from 0 at the start to 1 at the
                        // end. For a line from (0 0 0) to (4 0 0), the place (1 0 0) gives 4 / 16
                        // = 0.25. The same t gives the nearest point of the line, from which the
                        // distance is measured.
                        const double t = Dot(places[index] - from, along) / (length * length);
                        if (index != start && index != end && t > 0 && t < 1 &&
                            Length(from + along * t - places[index]) < WeldDistance)
                            found.emplace_back(t, index);
                    }
                }
        // The cells come in the order of their keys, not along the line; sorting by t puts the
        // places in the order in which the side has to be split.
        std::sort(found.begin(), found.end());
        std::vector<int> result;
        for (const auto& [t, index] : found)
            result.push_back(index);
        return result;
    }

private:
    static constexpr Vec Margin{WeldDistance, WeldDistance, WeldDistance};
    // Cells are half a unit wide: 1.3 falls into cell 2, -0.2 into cell -1. Rounding with floor
    // keeps the cells around zero as wide as the others.
    static std::array<int, 3> KeyOf(Vec p) {
        return {static_cast<int>(std::floor(p.x * 2)), static_cast<int>(std::floor(p.y * 2)),
                static_cast<int>(std::floor(p.z * 2))};
    }
    // Only a reference: the places must outlive this object, and it reads their coordinates anew
    // in each search.
    const Places& places;
    std::map<std::array<int, 3>, std::vector<int>> cells;
};

// Where fragments belong together: one plane, or one facet of a curved skin.
struct Group {
    // The normal of the first fragment that came; later fragments of a flat group may look the
    // other way.
    Vec normal;
    double distance;
    int surface;
    const Facet* curvedFacet; // null for flat faces
    double facetSide;         // -1 when the facet was cut out of something, and is seen from behind
};

// One connected piece of the skin: its outer loop counter-clockwise around the normal, then its holes clockwise.
struct Face {
    // For flat faces the direction in which the face looks, which can be against the normal of its
    // group. On a curved facet NormalAt asks the facet instead, but this one still serves for
    // directions within the face.
    Vec normal;
    int surface;
    const Facet* curvedFacet;
    double facetSide;
    std::vector<std::vector<int>> loops;

    Vec NormalAt(Vec place) const { return curvedFacet ? curvedFacet->NormalAt(place) * facetSide : normal; }
};

// A directed piece of an outline between two places. Seen from where the normal of its face
// points, the face lies on the left; the neighbour has the same piece the other way round.
struct Side {
    int group, start, end;
};

// A straight side of a face, as the face sees it.
struct Rim {
    int start, end;
    // Unit vector across the side, away from the material: out of the face on an outer loop, into
    // the opening on the loop of a hole.
    Vec outward;
    bool isSharp;
    double towards[2], along[2]; // the leans at both ends
};
using Loop = std::vector<Rim>;

// Groups and faces keep pointers to the facets of the polygons, so these must stay alive and in
// place until the constructor is done.
class SkinMaker {
public:
    explicit SkinMaker(const std::vector<Polygon>& polygons) {
        CollectSides(polygons);
        MakeFaces();
        FindNeighbours();
        FindNeedlessPlaces();
        FillFaces();
        for (Mesh& mesh : skin.surfaces)
            if (&mesh != &skin.surfaces[0])
                SpreadTexture(mesh);
        // Both remaining steps come after the filling for different reasons: the edge lines need
        // only the outlines and faces, while the weighing reads the finished triangles.
        CollectEdgeLines();
        Weigh();
    }
    // Moves the result out, so it is good for one call.
    Skin Take() { return std::move(skin); }

private:
    using Pair = std::pair<int, int>;

    void CollectSides(const std::vector<Polygon>&);
    int FindGroup(const Polygon&);
    void MakeFaces();
    std::vector<std::vector<int>> TraceLoops(Vec normal, std::vector<Side>::const_iterator begin,
                                             std::vector<Side>::const_iterator end) const;
    bool IsAround(const std::vector<int>& loop, Vec place, Vec normal) const;
    void FindNeighbours();
    void FindNeedlessPlaces();
    void FillFaces();
    Rim MakeRim(const Face&, int start, int end, const Face& neighbour) const;
    void FillFace(const Face&, const std::vector<Loop>& loops);
    void FillWithFan(const Face&, const Loop&);
    bool FillWithStrips(const Face&, const std::vector<Loop>& loops, double width);
    void FillPlainly(const Face&, const std::vector<Loop>& loops, const std::vector<const Rim*>& rims);
    void AddTriangle(const Face&, std::array<int, 3> corners, const std::vector<const Rim*>& rims, double stretch = 1);
    std::uint32_t AddCorner(const Face&, int place);
    std::uint32_t AddEdgeGroup(int surface, const std::array<float, 16>&);
    static void SpreadTexture(Mesh&);
    void CollectEdgeLines();
    void Weigh();

    Skin skin;
    // Only grows, so a number stays valid throughout. Centres and strip corners added during the
    // filling come after the places of the outlines, and isNeedless does not cover them.
    Places places;
    std::vector<Group> groups;
    std::vector<int> flatGroups;
    // Keyed by the address of the facet: fragments belong together only if they point to the same
    // Facet object, not to an equal one.
    std::unordered_map<const Facet*, int> curvedGroups;
    std::vector<Side> sides; // the outlines of all groups
    std::vector<Face> faces;
    // For a side from a to b, {a, b} gives the face itself and {b, a} the neighbour across it.
    std::map<Pair, int> faceLeftOf; // by directed side
    std::vector<bool> isNeedless;   // places on a straight line between two faces
    // A place needs one mesh corner for each different normal there: a corner of a cube becomes
    // three. The normal is kept as whole numbers so that tiny differences do not split a corner.
    struct CornerKey {
        int place;
        std::array<int, 3> normal;
        auto operator<=>(const CornerKey&) const = default;
    };
    std::vector<std::map<CornerKey, std::uint32_t>> cornerOf;
    // For each surface, where a group of 16 numbers starts in the edges of its mesh, counted in
    // floats: 0, 16, 32 and so on.
    std::vector<std::map<std::array<float, 16>, std::uint32_t>> edgeGroupOf;
};
}

// Fragments of a curved facet are matched by the facet, flat ones by surface and plane. A plane of
// another surface makes a group of its own, so a border between two surfaces stays an outline.
int SkinMaker::FindGroup(const Polygon& polygon) {
    const Facet& facet = *polygon.facet;
    if (!facet.normals.empty()) {
        const auto [entry, isNew] = curvedGroups.emplace(&facet, static_cast<int>(groups.size()));
        if (isNew) {
            // Compares the winding of the facet with the normal of the fragment. If they are
            // opposed, the normals of the facet have to be turned round later. The first fragment
            // decides for the whole group.
            const Vec facetNormal = Cross(facet.corners[1] - facet.corners[0], facet.corners[2] - facet.corners[1]);
            groups.push_back({polygon.normal, polygon.distance, facet.surface, &facet,
                              Dot(facetNormal, polygon.normal) < 0 ? -1.0 : 1.0});
        }
        return entry->second;
    }
    // Fragments that face each other count to one group, so that they cancel out: a knob and the face under it.
    for (int index : flatGroups) {
        // Normal times distance is the same vector for a plane and its reverse: (0 1 0) with 2 and
        // (0 -1 0) with -2 both give (0 2 0). Together with the absolute value of the dot product
        // this matches fragments of either direction.
        const Group& group = groups[index];
        if (group.surface == facet.surface && std::abs(Dot(group.normal, polygon.normal)) > 1 - 1e-8 &&
            Length(group.normal * group.distance - polygon.normal * polygon.distance) < WeldDistance)
            return index;
    }
    flatGroups.push_back(static_cast<int>(groups.size()));
    groups.push_back({polygon.normal, polygon.distance, facet.surface, nullptr, 1});
    return flatGroups.back();
}

// Works in two passes: first all corners are welded, then the sides are split at every place that
// lies on them. A large fragment beside two small ones thus gets the same pieces as they have, and
// the pieces can cancel out.
void SkinMaker::CollectSides(const std::vector<Polygon>& polygons) {
    std::vector<std::vector<int>> loops;
    for (const Polygon& polygon : polygons) {
        std::vector<int>& loop = loops.emplace_back();
        for (const Vec corner : polygon.corners) {
            // Corners that fall together after welding are entered once, also where the last meets
            // the first; otherwise there would be sides without length.
            const int place = places.Find(corner);
            if (loop.empty() || (loop.back() != place && loop.front() != place))
                loop.push_back(place);
        }
    }
    const PlacesOnLines onLines(places);
    for (std::size_t i = 0; i < polygons.size(); ++i) {
        const std::vector<int>& loop = loops[i];
        // Welding has shrunk this fragment to a line or a point, so it has no area to contribute.
        if (loop.size() < 3)
            continue;
        const int group = FindGroup(polygons[i]);
        for (std::size_t k = 0; k < loop.size(); ++k) {
            int start = loop[k];
            const int end = loop[(k + 1) % loop.size()];
            for (int between : onLines.Between(start, end)) {
                sides.push_back({group, start, between});
                start = between;
            }
            sides.push_back({group, start, end});
        }
    }

    // Sides between two fragments of a group run both ways and vanish; what stays is its outline.
    const auto key = [](const Side& s) {
        // Leaves out the direction, so that sorting puts a side next to its reverse. The group
        // comes first, which also keeps the sides of a group together.
        return std::tuple(s.group, std::min(s.start, s.end), std::max(s.start, s.end));
    };
    std::stable_sort(sides.begin(), sides.end(), [&](const Side& a, const Side& b) { return key(a) < key(b); });
    std::vector<Side> outlines;
    for (std::size_t i = 0; i < sides.size();) {
        // Counts the runs from the lower to the higher number against those the other way. With 3
        // to 7 twice and 7 to 3 once, the surplus is 1 and a single side from 3 to 7 stays; with
        // one of each, nothing stays.
        int surplus = 0;
        std::size_t end = i;
        for (; end < sides.size() && key(sides[end]) == key(sides[i]); ++end)
            surplus += sides[end].start < sides[end].end ? 1 : -1;
        const auto [group, low, high] = key(sides[i]);
        for (; surplus > 0; --surplus)
            outlines.push_back({group, low, high});
        for (; surplus < 0; ++surplus)
            outlines.push_back({group, high, low});
        i = end;
    }
    // Still sorted by group, and MakeFaces relies on that when it takes the sides of a group as
    // one run.
    sides = std::move(outlines);
}

// Follows the sides from place to place and uses up each one, until the walk is back at its start;
// then it begins again with what is left. Every side lands in one walk at most, so the loop comes
// to an end.
std::vector<std::vector<int>> SkinMaker::TraceLoops(Vec normal, std::vector<Side>::const_iterator begin,
                                                    std::vector<Side>::const_iterator end) const {
    std::multimap<int, int> ways;
    for (auto side = begin; side != end; ++side)
        ways.emplace(side->start, side->end);
    std::vector<std::vector<int>> loops;
    while (!ways.empty()) {
        std::vector<int>& loop = loops.emplace_back();
        const int start = ways.begin()->first;
        int at = start;
        do {
            const auto [first, last] = ways.equal_range(at);
            if (first == last)
                break; // open; FindNeighbours tells it
            auto chosen = first;
            if (std::next(first) != last && !loop.empty()) {
                // Parts of the face touch in this corner: the way that turns most to the left stays in this part.
                const Vec back = places[loop.back()] - places[at];
                // Measures each way out clockwise from the way back. Coming from the west, a way
                // to the north is at 90 degrees and one to the south at 270, so north is taken,
                // which is the left turn. A way straight back would be 0 and is counted as a full
                // turn, so that it is the last choice.
                double least = 1e30;
                for (auto way = first; way != last; ++way) {
                    const Vec out = places[way->second] - places[at];
                    double clockwise = -std::atan2(Dot(Cross(back, out), normal), Dot(back, out));
                    if (clockwise <= 1e-9)
                        clockwise += 2 * Pi;
                    if (clockwise < least) {
                        least = clockwise;
                        chosen = way;
                    }
                }
            }
            loop.push_back(at);
            at = chosen->second;
            ways.erase(chosen);
        } while (at != start);
    }
    return loops;
}

// Adds up the angles under which the sides appear from the place, which should lie in the plane of
// the loop. They come to a full turn, 2 Pi either way, if the loop runs around it, and to 0 if
// not; Pi is the middle between the two.
bool SkinMaker::IsAround(const std::vector<int>& loop, Vec place, Vec normal) const {
    double turn = 0;
    for (std::size_t i = 0; i < loop.size(); ++i) {
        const Vec a = places[loop[i]] - place, b = places[loop[(i + 1) % loop.size()]] - place;
        turn += std::atan2(Dot(Cross(a, b), normal), Dot(a, b));
    }
    return std::abs(turn) > Pi;
}

// Sorts the loops of each group into faces. In one plane some faces can look up and others down.
void SkinMaker::MakeFaces() {
    for (auto begin = sides.cbegin(); begin != sides.cend();) {
        // All loops of the group are judged against this one normal, so the sign of an area tells
        // which way a loop runs: positive is counter-clockwise.
        const Group& group = groups[begin->group];
        const auto end = std::find_if(begin, sides.cend(), [&](const Side& s) { return s.group != begin->group; });
        const std::vector<std::vector<int>> loops = TraceLoops(group.normal, begin, end);
        begin = end;

        std::vector<std::pair<double, int>> bySize;
        std::vector<double> areas;
        for (std::size_t i = 0; i < loops.size(); ++i) {
            Vec sum;
            for (std::size_t k = 0; k < loops[i].size(); ++k)
                sum += Cross(places[loops[i][k]] - places[loops[i][0]],
                             places[loops[i][(k + 1) % loops[i].size()]] - places[loops[i][0]]);
            areas.push_back(Dot(sum, group.normal) / 2);
            // Negative, so that sorting in ascending order brings the largest loop first. Whatever
            // surrounds a loop is then dealt with before it.
            bySize.emplace_back(-std::abs(areas.back()), static_cast<int>(i));
        }
        std::sort(bySize.begin(), bySize.end());
        // Going from the largest to the smallest: what is there on the inside of each loop (1 a face that looks along
        // the normal, -1 one that looks against it, 0 nothing), and which face that is.
        std::vector<int> inside(loops.size()), faceOf(loops.size(), -1);
        for (std::size_t rank = 0; rank < bySize.size(); ++rank) {
            const int index = bySize[rank].second;
            // The middle of a side rather than a corner, as loops can touch each other in their
            // corners.
            const Vec middle = Mix(places[loops[index][0]], places[loops[index][1]], 0.5);
            // Later hits replace earlier ones, and they are smaller, so the closest surrounding
            // loop remains. The factor demands a clearly larger area, so loops of equal size do
            // not count as being around each other.
            int around = -1;
            for (std::size_t other = 0; other < rank; ++other)
                if (bySize[other].first < bySize[rank].first * 1.0001 &&
                    IsAround(loops[bySize[other].second], middle, group.normal))
                    around = bySize[other].second;
            // A counter-clockwise loop adds 1, a clockwise one takes 1 away. A plate gives 1 and
            // becomes a face, a hole in it gives 0 and joins that face, and an island in the hole
            // gives 1 again and becomes a new face. A clockwise loop with nothing around it gives
            // -1: a face that looks against the normal.
            inside[index] = (around < 0 ? 0 : inside[around]) + (areas[index] > 0 ? 1 : -1);
            if (inside[index] == 0) {
                faceOf[index] = faceOf[around];
                faces[faceOf[around]].loops.push_back(loops[index]);
            } else {
                faceOf[index] = static_cast<int>(faces.size());
                faces.push_back(
                    {group.normal * inside[index], group.surface, group.curvedFacet, group.facetSide, {loops[index]}});
            }
        }
    }
}

// Enters every side of every face first and only then looks for the reverses, since the neighbour
// can be a later face. A side without its reverse is a gap in the skin; the report stops at ten
// faults.
void SkinMaker::FindNeighbours() {
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (const std::vector<int>& loop : faces[i].loops)
            for (std::size_t k = 0; k < loop.size(); ++k)
                faceLeftOf[{loop[k], loop[(k + 1) % loop.size()]}] = static_cast<int>(i);
    for (const Side& side : sides)
        if (!faceLeftOf.contains({side.end, side.start}) && skin.faults.size() < 10) {
            const Vec a = places[side.start], b = places[side.end];
            char text[200];
            std::snprintf(text, sizeof text, "open between (%.3f %.3f %.3f) and (%.3f %.3f %.3f)", a.x, a.y, a.z, b.x,
                          b.y, b.z);
            skin.faults.push_back(text);
        }
}

// A place is needless if its outlines lead to just two other places, in opposite directions. This
// is decided once for all faces, so both faces along an edge leave it out and their triangles
// still meet. A place where a third side begins stays.
void SkinMaker::FindNeedlessPlaces() {
    std::vector<std::vector<int>> neighbours(places.Count());
    for (const Side& side : sides)
        for (const auto& [from, to] : {Pair(side.start, side.end), Pair(side.end, side.start)})
            if (std::find(neighbours[from].begin(), neighbours[from].end(), to) == neighbours[from].end())
                neighbours[from].push_back(to);
    isNeedless.resize(places.Count());
    for (int i = 0; i < places.Count(); ++i)
        isNeedless[i] = neighbours[i].size() == 2 && Dot(Unit(places[neighbours[i][0]] - places[i]),
                                                         Unit(places[neighbours[i][1]] - places[i])) < -1 + 1e-7;
}

void SkinMaker::FillFaces() {
    int surfaces = 1;
    for (const Face& face : faces)
        surfaces = std::max(surfaces, face.surface + 1);
    // All meshes are made before the first triangle, as the filling addresses them by surface
    // number.
    skin.surfaces.resize(surfaces);
    cornerOf.resize(surfaces);
    edgeGroupOf.resize(surfaces);
    for (int surface = 0; surface < surfaces; ++surface)
        AddEdgeGroup(surface, {}); // the first group is the one without edges

    for (const Face& face : faces) {
        std::vector<Loop> loops;
        for (const std::vector<int>& loop : face.loops) {
            // The neighbour across a straight side is the one across its first piece.
            std::vector<int> corners, neighbours;
            for (std::size_t i = 0; i < loop.size(); ++i)
                if (!isNeedless[loop[i]]) {
                    const auto neighbour = faceLeftOf.find({loop[(i + 1) % loop.size()], loop[i]});
                    corners.push_back(loop[i]);
                    // Without a neighbour the face is later compared with itself. The normals then
                    // agree, and the rim does not count as sharp.
                    neighbours.push_back(neighbour == faceLeftOf.end() ? -1 : neighbour->second);
                }
            Loop rims;
            for (std::size_t i = 0; i < corners.size(); ++i)
                rims.push_back(MakeRim(face, corners[i], corners[(i + 1) % corners.size()],
                                       neighbours[i] < 0 ? face : faces[neighbours[i]]));
            if (rims.size() > 2)
                loops.push_back(std::move(rims));
        }
        if (!loops.empty())
            FillFace(face, loops);
    }
}

// Compares the normals of both faces at each end of the side, because on curved facets they change
// along it. An end that is smooth or points inwards keeps a lean of 0; one sharp end is enough to
// make the whole rim sharp.
Rim SkinMaker::MakeRim(const Face& own, int start, int end, const Face& other) const {
    Rim rim{start, end, Unit(Cross(places[end] - places[start], own.normal)), false, {}, {}};
    for (int i = 0; i < 2; ++i) {
        const Vec place = places[i == 0 ? start : end];
        const Vec normal = own.NormalAt(place), otherNormal = other.NormalAt(place);
        if (Dot(normal, otherNormal) > SharpCosine || Dot(Cross(normal, otherNormal), places[end] - places[start]) < 0)
            continue; // smooth, or a corner that points inwards
        rim.isSharp = true;
        // Half way between the two; on a blade, where they are opposite, straight ahead.
        const Vec sum = normal + otherNormal, half = Length(sum) > 0.01 ? Unit(sum) : rim.outward;
        // Stretched so that its part along the normal is 1, which is then taken off; what remains
        // lies in the face. At a right angle half / 0.707 is the sum of both normals, so the lean
        // is the other normal: towards is 1 and along is 0. The lower limit of 0.1 holds it to 10
        // on a blade.
        const Vec lean = half * (1 / std::max(Dot(half, normal), 0.1)) - normal;
        rim.towards[i] = Dot(lean, rim.outward);
        rim.along[i] = Dot(lean, Cross(normal, rim.outward));
    }
    return rim;
}

// Picks the simplest filling in which each triangle knows the edges near it. A corner has room for
// four edges, so up to four can go to all triangles. More of them need a fan or strips, where each
// triangle gets only those beside it. The last resort fills the face without edges.
void SkinMaker::FillFace(const Face& face, const std::vector<Loop>& loops) {
    std::vector<const Rim*> sharp;
    for (const Loop& loop : loops)
        for (const Rim& rim : loop)
            if (rim.isSharp)
                sharp.push_back(&rim);
    // True if no corner of the face, holes included, lies beyond the line of this rim. Only then
    // is the distance to the line never negative within the face, apart from the tolerance.
    const auto isInside = [&](const Rim& rim) {
        for (const Loop& loop : loops)
            for (const Rim& other : loop)
                if (Dot(places[other.start] - places[rim.start], rim.outward) > 1e-4)
                    return false;
        return true;
    };
    const bool isConvexAlongEdges =
        std::all_of(sharp.begin(), sharp.end(), [&](const Rim* rim) { return isInside(*rim); });
    // The line of an edge counts as the edge itself: fine as long as the face lies on one side of it.
    if (sharp.size() <= 4 && isConvexAlongEdges)
        return FillPlainly(face, loops, sharp);
    if (loops.size() == 1 && isConvexAlongEdges && sharp.size() == loops[0].size())
        return FillWithFan(face, loops[0]);
    // Narrower strips fit where wide ones would run into each other. Strips are inset with a
    // single normal, so curved facets do without them.
    for (const double width : {EdgeReach, EdgeReach * 0.6, EdgeReach * 0.35})
        if (!face.curvedFacet && FillWithStrips(face, loops, width))
            return;
    FillPlainly(face, loops, {});
}

static std::vector<std::vector<Vec>> PlacesOf(const std::vector<std::vector<int>>& loops, const Places& places) {
    std::vector<std::vector<Vec>> result;
    for (const std::vector<int>& loop : loops) {
        result.emplace_back();
        for (int place : loop)
            result.back().push_back(places[place]);
    }
    return result;
}

// Triangulate numbers the corners through all loops in turn; all has the same order and turns
// these numbers back into places.
void SkinMaker::FillPlainly(const Face& face, const std::vector<Loop>& loops, const std::vector<const Rim*>& rims) {
    std::vector<std::vector<int>> corners;
    std::vector<int> all;
    for (const Loop& loop : loops) {
        corners.emplace_back();
        for (const Rim& rim : loop) {
            corners.back().push_back(rim.start);
            all.push_back(rim.start);
        }
    }
    const std::vector<Triangle> triangles = Triangulate(PlacesOf(corners, places), face.normal);
    if (triangles.empty())
        skin.faults.push_back("a face crosses itself");
    for (const Triangle& t : triangles)
        AddTriangle(face, {all[t[0]], all[t[1]], all[t[2]]}, rims);
}

// Whether the corner between two sides is one of its own, and not just a step of a round edge.
static bool IsCorner(const Rim& before, const Rim& after) {
    // The limit is about 32 degrees. The sides of a regular twelve-sided face turn by 30 (0.866)
    // and count as round; those of a hexagon turn by 60 (0.5) and count as corners.
    return Dot(before.outward, after.outward) < 0.85;
}

void SkinMaker::FillWithFan(const Face& face, const Loop& loop) {
    Vec sum;
    for (const Rim& rim : loop)
        sum += places[rim.start];
    // The average of the corners lies inside, since this is called only for a face that lies
    // behind all its sides. Add instead of Find gives it a number that no outline uses.
    const int centre = places.Add(sum * (1.0 / static_cast<double>(loop.size())));
    for (std::size_t i = 0; i < loop.size(); ++i) {
        const Rim &before = loop[(i + loop.size() - 1) % loop.size()], &rim = loop[i],
                  &after = loop[(i + 1) % loop.size()];
        // At a real corner the neighbouring edge comes near this triangle too, so it goes along.
        // That makes three rims at most, within the four that AddTriangle can hold.
        std::vector<const Rim*> rims{&rim};
        if (IsCorner(before, rim))
            rims.push_back(&before);
        if (IsCorner(rim, after))
            rims.push_back(&after);
        AddTriangle(face, {rim.start, rim.end, centre}, rims);
    }
}

// Lays a strip along each loop that has edges; in the rest of the face no edge is near.
bool SkinMaker::FillWithStrips(const Face& face, const std::vector<Loop>& loops, double width) {
    const Vec normal = face.normal;
    std::vector<std::vector<Vec>> inner;
    std::vector<bool> isInset;
    for (const Loop& loop : loops) {
        isInset.push_back(std::any_of(loop.begin(), loop.end(), [](const Rim& rim) { return rim.isSharp; }));
        std::vector<Vec>& places2 = inner.emplace_back();
        for (std::size_t i = 0; i < loop.size(); ++i) {
            const Vec corner = places[loop[i].start];
            // The outward directions of the sides before and after this corner. The corner moves
            // against their sum, scaled so that it ends up exactly one width from both lines: at a
            // right angle, by one width along each. The sharper the point, the further it moves,
            // and the limit of -0.9 keeps that below about 4.5 widths.
            const Vec a = loop[(i + loop.size() - 1) % loop.size()].outward, b = loop[i].outward;
            if (isInset.back() && Dot(a, b) < -0.9)
                return false; // too pointed
            places2.push_back(isInset.back() ? corner - (a + b) * (width / (1 + Dot(a, b))) : corner);
        }
        // A side that has turned round was shorter than the strip is wide.
        for (std::size_t i = 0; i < loop.size(); ++i)
            if (Dot(places2[(i + 1) % loop.size()] - places2[i], places[loop[i].end] - places[loop[i].start]) <= 1e-9)
                return false;
    }
    // Two lines cross if each has the ends of the other on different sides. Products of 0 do not
    // count, so lines that merely share a corner pass.
    const auto crosses = [&](Vec a, Vec b, Vec c, Vec d) {
        const auto side = [&](Vec p, Vec q, Vec r) { return Dot(Cross(q - p, r - p), normal); };
        return side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0;
    };
    // Holds the inner border of each strip, and the short lines from the outer to the inner
    // corners, against the borders of all loops. This finds strips that overlap each other or
    // reach over a hole.
    for (std::size_t i = 0; i < inner.size(); ++i)
        for (std::size_t k = 0; isInset[i] && k < inner[i].size(); ++k)
            for (std::size_t j = 0; j < inner.size(); ++j)
                for (std::size_t m = 0; m < inner[j].size(); ++m)
                    if (const Vec start = inner[j][m], end = inner[j][(m + 1) % inner[j].size()];
                        crosses(inner[i][k], inner[i][(k + 1) % inner[i].size()], start, end) ||
                        crosses(places[loops[i][k].start], inner[i][k], start, end))
                        return false;

    std::vector<std::vector<int>> innerLoops;
    std::vector<int> all;
    for (std::size_t i = 0; i < loops.size(); ++i) {
        innerLoops.emplace_back();
        // Loops without edges keep their own corners, so the rest of the face reaches right up to
        // them.
        for (std::size_t k = 0; k < loops[i].size(); ++k)
            innerLoops.back().push_back(isInset[i] ? places.Add(inner[i][k]) : loops[i][k].start);
        all.insert(all.end(), innerLoops.back().begin(), innerLoops.back().end());
    }
    const std::vector<Triangle> rest = Triangulate(PlacesOf(innerLoops, places), normal);
    if (rest.empty())
        return false;
    for (std::size_t i = 0; i < loops.size(); ++i) {
        const Loop& loop = loops[i];
        for (std::size_t k = 0; isInset[i] && k < loop.size(); ++k) {
            const std::size_t next = (k + 1) % loop.size(), last = (k + loop.size() - 1) % loop.size();
            std::vector<const Rim*> rims{&loop[k]};
            // Only where the outline turns outwards does the neighbouring edge matter. At a corner
            // that points inwards, this strip lies beyond the line of the neighbour, and the
            // distances to it would be negative.
            const auto sticksOut = [&](const Rim& a, const Rim& b) {
                return Dot(Cross(a.outward, b.outward), normal) > 0;
            };
            if (IsCorner(loop[last], loop[k]) && sticksOut(loop[last], loop[k]))
                rims.push_back(&loop[last]);
            if (IsCorner(loop[k], loop[next]) && sticksOut(loop[k], loop[next]))
                rims.push_back(&loop[next]);
            // Makes a narrow strip count as a full one: at 0.6 of the reach the stretch is 1 /
            // 0.6, so the inner border still measures one whole EdgeReach. There the effect of the
            // edge ends, and the rest of the face can do without edges.
            const double stretch = EdgeReach / width;
            AddTriangle(face, {loop[k].start, loop[k].end, innerLoops[i][next]}, rims, stretch);
            AddTriangle(face, {loop[k].start, innerLoops[i][next], innerLoops[i][k]}, rims, stretch);
        }
    }
    for (const Triangle& t : rest)
        AddTriangle(face, {all[t[0]], all[t[1]], all[t[2]]}, {});
    return true;
}

void SkinMaker::AddTriangle(const Face& face, std::array<int, 3> corners, const std::vector<const Rim*>& rims,
                            double stretch) {
    const int surface = face.surface;
    Mesh& mesh = skin.surfaces[surface];
    // For each corner of the triangle four records of four numbers: the distance to the edge, the
    // lean towards it, the lean along it and a 0. Unused records stay 0.
    std::array<std::array<float, 16>, 3> groups{};
    int record = 0;
    for (const Rim* rim : rims) {
        std::array<double, 3> distances{};
        for (int i = 0; i < 3; ++i)
            distances[i] = Dot(places[rim->start] - places[corners[i]], rim->outward) * stretch;
        // Distances change evenly over a triangle, so the smallest is at a corner. If even that
        // one is out of reach, the edge would only take up one of the four records.
        if (!rim->isSharp || record == 4 || *std::min_element(distances.begin(), distances.end()) > EdgeReach - 1e-6)
            continue;
        const Vec along = places[rim->end] - places[rim->start];
        for (int i = 0; i < 3; ++i) {
            // Where the corner lies along the rim, from 0 to 1, to mix the leans of both ends.
            // Corners beyond the ends take the lean of the nearer end.
            const double t =
                std::clamp(Dot(places[corners[i]] - places[rim->start], along) / Dot(along, along), 0.0, 1.0);
            // Rounded, so that equal corners of equal faces share a group.
            const auto set = [&](int place, double value) {
                // Keeps five decimals: 0.1234567 becomes 0.12346. Adding 0.0 turns a negative zero
                // into a plain one.
                groups[i][record * 4 + place] = static_cast<float>(std::round(value * 1e5) / 1e5 + 0.0);
            };
            set(0, distances[i]);
            set(1, std::lerp(rim->towards[0], rim->towards[1], t));
            set(2, std::lerp(rim->along[0], rim->along[1], t));
        }
        // Raised once for all three corners, so that the same record means the same edge in each
        // of them.
        ++record;
    }
    for (int i = 0; i < 3; ++i) {
        // Indices and edge entries grow in step, one of each per triangle corner. A mesh corner
        // can therefore be shared by triangles that have different edges near them.
        mesh.indices.push_back(AddCorner(face, corners[i]));
        mesh.edgeEntries.push_back(AddEdgeGroup(surface, groups[i]));
    }
}

std::uint32_t SkinMaker::AddCorner(const Face& face, int place) {
    Mesh& mesh = skin.surfaces[face.surface];
    const Vec normal = face.NormalAt(places[place]);
    // Steps of 1/2000. Normals that round alike share a corner, and the one that came first is
    // stored.
    const auto round = [](double value) { return static_cast<int>(std::lround(value * 2000)); };
    const CornerKey key{place, {round(normal.x), round(normal.y), round(normal.z)}};
    const auto [entry, isNew] = cornerOf[face.surface].emplace(key, static_cast<std::uint32_t>(mesh.positions.size()));
    if (isNew) {
        mesh.positions.push_back(places[place]);
        mesh.normals.push_back(normal);
    }
    return entry->second;
}

std::uint32_t SkinMaker::AddEdgeGroup(int surface, const std::array<float, 16>& group) {
    std::vector<float>& edges = skin.surfaces[surface].edges;
    // The size before the insertion is where a new group will start, so it must be taken here and
    // not after the numbers are appended.
    const auto [entry, isNew] = edgeGroupOf[surface].emplace(group, static_cast<std::uint32_t>(edges.size()));
    if (isNew)
        edges.insert(edges.end(), group.begin(), group.end());
    return entry->second;
}

// Lays the picture flat over the surface, upright as somebody sees it who looks at the surface from outside.
void SkinMaker::SpreadTexture(Mesh& mesh) {
    Vec outward;
    for (const Vec normal : mesh.normals)
        outward += normal;
    outward = Unit(outward);
    // On a surface that lies nearly flat, Up would point almost along the normal and give no
    // usable direction across it.
    const Vec up = std::abs(outward.y) > 0.75 ? -Front : Up;
    const Vec right = Unit(Cross(up, outward)), down = Cross(right, outward);
    double low[2] = {1e30, 1e30}, high[2] = {-1e30, -1e30};
    for (const Vec place : mesh.positions) {
        const double at[2] = {Dot(place, right), Dot(place, down)};
        for (int i = 0; i < 2; ++i) {
            low[i] = std::min(low[i], at[i]);
            high[i] = std::max(high[i], at[i]);
        }
    }
    // Scales the extent to 0 to 1, from the left and from the top. If the surface reaches from -2
    // to 2 across, a place at 1 gets 3 / 4 = 0.75.
    for (const Vec place : mesh.positions)
        mesh.textureCoordinates.push_back({static_cast<float>((Dot(place, right) - low[0]) / (high[0] - low[0])),
                                           static_cast<float>((Dot(place, down) - low[1]) / (high[1] - low[1]))});
}

// The long edges that stick out, chained; knobs, tubes and holes would only clutter them.
void SkinMaker::CollectEdgeLines() {
    // Holds each edge in both directions, so that a line can be followed from either end. Both
    // entries must be removed together, or the edge would be walked twice.
    std::multimap<int, int> ways;
    const auto add = [&](int a, int b) {
        ways.emplace(a, b);
        ways.emplace(b, a);
    };
    const auto remove = [&](int a, int b) {
        const auto [first, last] = ways.equal_range(a);
        ways.erase(std::find_if(first, last, [&](const auto& way) { return way.second == b; }));
    };
    for (const Side& side : sides) {
        const auto own = faceLeftOf.find({side.start, side.end}), other = faceLeftOf.find({side.end, side.start});
        // Each edge occurs as a side of both its faces; taking only the one that starts at the
        // lower number adds it once.
        if (side.start > side.end || other == faceLeftOf.end())
            continue;
        const Vec middle = Mix(places[side.start], places[side.end], 0.5);
        const Vec a = faces[own->second].NormalAt(middle), b = faces[other->second].NormalAt(middle);
        if (Dot(a, b) < SharpCosine && Dot(Cross(a, b), places[side.end] - places[side.start]) > 0)
            add(side.start, side.end);
    }
    while (!ways.empty()) {
        std::vector<int> line{ways.begin()->first, ways.begin()->second};
        remove(line[0], line[1]);
        remove(line[1], line[0]);
        // Extends the line at its back, turns it round, and extends the other end in the same way.
        // The second reversal restores the first direction.
        for (int end = 0; end < 2; ++end) {
            for (bool goesOn = true; goesOn;) {
                goesOn = false;
                const int at = line.back(), before = line[line.size() - 2];
                const auto [first, last] = ways.equal_range(at);
                for (auto way = first; way != last; ++way) {
                    const int to = way->second;
                    // Goes on only where the line bends by less than about 41 degrees; at the
                    // corner of a box it ends and another line begins.
                    if (Dot(Unit(places[to] - places[at]), Unit(places[at] - places[before])) < 0.75)
                        continue;
                    // This erases the entry that way points to; hence the copy in to, and the
                    // break before the loop could step on.
                    remove(at, to);
                    remove(to, at);
                    line.push_back(to);
                    goesOn = true;
                    break;
                }
            }
            std::reverse(line.begin(), line.end());
        }
        double length = 0;
        std::vector<Vec> points;
        for (std::size_t i = 0; i < line.size(); ++i) {
            if (i > 0)
                length += Length(places[line[i]] - places[line[i - 1]]);
            // Needless places count for the length but are left out of the points. The ends always
            // stay, so that a closed line still closes.
            if (i == 0 || i + 1 == line.size() || !isNeedless[line[i]])
                points.push_back(places[line[i]]);
        }
        const bool isClosed = line.front() == line.back();
        // Closed lines must be much longer, which drops small round rims: a circle needs a
        // diameter of about 0.67 to reach 2.1.
        if (length > (isClosed ? 2.1 : 0.25))
            skin.edgeLines.push_back(std::move(points));
    }
}

// Sums over the tetrahedra between the origin and each triangle.
void SkinMaker::Weigh() {
    Vec moment;
    double products[3][3] = {}; // the integrals of x*x, x*y, ...
    for (const Mesh& mesh : skin.surfaces)
        for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
            const Vec corners[] = {mesh.positions[mesh.indices[i]], mesh.positions[mesh.indices[i + 1]],
                                   mesh.positions[mesh.indices[i + 2]]};
            const double volume = Dot(corners[0], Cross(corners[1], corners[2])) / 6;
            const Vec sum = corners[0] + corners[1] + corners[2];
            skin.volume += volume;
            // The centre of a tetrahedron is the average of its four corners. The fourth is the
            // origin and adds nothing, hence the sum of three divided by 4.
            moment += sum * (volume / 4);
            for (int a = 0; a < 3; ++a)
                for (int b = 0; b < 3; ++b) {
                    double product = Axis(sum, a) * Axis(sum, b);
                    for (const Vec corner : corners)
                        product += Axis(corner, a) * Axis(corner, b);
                    // The exact integral over a tetrahedron with one corner in the origin: the
                    // product of the sums plus the products of the single corners, times volume /
                    // 20.
                    products[a][b] += product * volume / 20;
                }
        }
    // Returns before the division; centre of mass and inertia are then not computed.
    if (skin.volume <= 0)
        return skin.faults.push_back("the skin has no inside");
    skin.centreOfMass = moment * (1 / skin.volume);
    // Moves the integrals from the origin to the centre of mass, so this has to come after the
    // centre is known and before the inertia is made from them.
    for (int a = 0; a < 3; ++a)
        for (int b = 0; b < 3; ++b)
            products[a][b] -= skin.volume * Axis(skin.centreOfMass, a) * Axis(skin.centreOfMass, b);
    // The inertia for a density of 1. For a cube with sides of 1 each diagonal integral is 1/12,
    // the trace 1/4, and the inertia about each axis 1/4 - 1/12 = 1/6.
    const double trace = products[0][0] + products[1][1] + products[2][2];
    for (int a = 0; a < 3; ++a)
        for (int b = 0; b < 3; ++b)
            skin.inertia[a][b] = (a == b ? trace : 0) - products[a][b];
}

Skin MakeSkin(const std::vector<Polygon>& polygons) {
    return SkinMaker(polygons).Take();
}
}
