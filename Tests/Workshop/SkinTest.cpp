/*
 * Builds solids by joining and cutting simple shapes, turns them into skins, and measures the
 * result: closed surface, volume, centre of mass, inertia, and the data that rounds the look of
 * the edges. MakeCases supplies the solids for the tests of closedness and of edge normals, with
 * volumes worked out by hand. The sides of triangles are matched by rounded positions, since
 * corners at the same place may have separate entries in a mesh. The last test checks the
 * collision boxes made from a solid.
 */
#include "Workshop/Design.h"
#include "Workshop/Picture.h"
#include "Workshop/Shapes.h"
#include <gtest/gtest.h>
#include <map>

using namespace PLOQ::Workshop;

namespace {
double CircleArea(double radius) {
    const int sides = CircleSides(radius);
    return 0.5 * sides * radius * radius * std::sin(2 * Pi / sides);
}

struct Case {
    const char* name;
    Solid solid;
    // Compared by the first test alone, so the cases that are added for the edges pass 0.
    double volume;
};

// Each joins or cuts in a way that leaves fragments, shared planes or touching corners.
std::vector<Case> MakeCases() {
    const Solid cube = MakeBox({0, 0, 0}, {1, 1, 1});
    // The knobs begin at a height of 1, exactly in the plane of the top. Each adds 0.2 times its
    // circle to the volume, 0.4 for the two.
    Solid knobbed = MakeBox({0, 0, 0}, {1.6, 1, 0.8});
    for (const double x : {0.4, 1.2})
        knobbed.Append(MakeRod(1, 1.2, 0.24).Placed(Placement::At({x, 0, 0.4})));
    // The rods are turned to lie along z and stick out at both ends, so no end of a rod falls in a
    // face of the body. Three holes through a depth of 0.8 take away 2.4 times the circle.
    Solid holed = MakeBox({0, 0, 0}, {2.4, 1, 0.8});
    for (const double x : {0.4, 1.2, 2.0})
        holed = holed - MakeRod(-1, 2, 0.25).Placed(Placement::At({x, 0.5, 0}) * Placement::Turn({1, 0, 0}, 90));
    // What overlaps counts once: 0.5 cubed is 0.125, so the two boxes fill 1.875. The crossing
    // holes take 0.16 each, but share a cube of 0.4 cubed, 0.064, which is given back. The tube's
    // inner outline has as many sides as the outer one, so its area is a quarter of CircleArea(1),
    // not CircleArea(0.5).
    return {
        {"a box", cube, 1},
        {"boxes side by side", cube + MakeBox({1, 0, 0}, {2, 1, 1}), 2},
        {"boxes that overlap", cube + MakeBox({0.5, 0.5, 0.5}, {1.5, 1.5, 1.5}), 2 - 0.125},
        {"boxes that share an edge", cube + MakeBox({1, 1, 0}, {2, 2, 1}), 2},
        {"a hollow box", cube - MakeBox({0.1, -1, 0.1}, {0.9, 0.9, 0.9}), 1 - 0.8 * 0.8 * 0.9},
        {"a hollow inside", cube - MakeBox({0.1, 0.1, 0.1}, {0.9, 0.9, 0.9}), 1 - 0.512},
        {"knobs that only touch", knobbed, 1.28 + 0.4 * CircleArea(0.24)},
        {"a row of holes", holed, 1.92 - 2.4 * CircleArea(0.25)},
        {"crossing holes", cube - MakeBox({0.3, 0.3, -1}, {0.7, 0.7, 2}) - MakeBox({-1, 0.3, 0.3}, {2, 0.7, 0.7}),
         1 - 2 * 0.16 + 0.064},
        {"a tube", MakeTurned({{0.5, 0}, {1, 0}, {1, 2}, {0.5, 2}}), 2 * (CircleArea(1) - 0.25 * CircleArea(1))},
    };
}

using Key = std::array<long, 3>;
// Rounds to steps of 0.00001, so that corners which differ by rounding errors give the same key:
// 0.25 becomes 25000.
Key KeyOf(Vec v) {
    return {std::lround(v.x * 1e5), std::lround(v.y * 1e5), std::lround(v.z * 1e5)};
}
}

// Every side of every triangle must have its counterpart, so there is no gap a light could shine through.
TEST(Skin, IsClosedAndWoundOutwards) {
    for (const Case& c : MakeCases()) {
        const Skin skin = MakeSkin(c.solid.GetPolygons());
        // The message is put together only after a failure, so faults[0] isn't read from an empty
        // list.
        EXPECT_TRUE(skin.faults.empty()) << c.name << ": " << skin.faults[0];
        EXPECT_NEAR(skin.volume, c.volume, 1e-6) << c.name;
        std::map<std::pair<Key, Key>, int> sides;
        const Mesh& mesh = skin.surfaces[0];
        for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
            Vec corners[3];
            for (int k = 0; k < 3; ++k)
                corners[k] = mesh.positions[mesh.indices[i + k]];
            // The order of the corners decides where this normal points. A triangle wound inwards
            // gives a negative product with the stored normal. The limit of 0.9, about 26 degrees,
            // leaves room for the smoothed normals of round surfaces.
            const Vec normal = Unit(Cross(corners[1] - corners[0], corners[2] - corners[0]));
            for (int k = 0; k < 3; ++k) {
                // Sides have a direction: a neighbour wound the same way runs along the common
                // side from the other end. They are counted, not just noted, because two boxes
                // that share an edge have four faces there, so each direction occurs twice.
                ++sides[{KeyOf(corners[k]), KeyOf(corners[(k + 1) % 3])}];
                EXPECT_GT(Dot(normal, mesh.normals[mesh.indices[i + k]]), 0.9) << c.name;
            }
        }
        for (const auto& [side, count] : sides) {
            const auto back = sides.find({side.second, side.first});
            ASSERT_TRUE(back != sides.end() && back->second == count) << c.name;
        }
    }
}

TEST(Skin, WeighsTheBody) {
    const Skin skin = MakeSkin(MakeBox({1, 0, 0}, {3, 1, 4}).GetPolygons());
    // The box measures 2 by 1 by 4. Its mass is its volume, 8, and the inertia is taken about this
    // centre, not about the origin.
    EXPECT_NEAR(Length(skin.centreOfMass - Vec{2, 0.5, 2}), 0, 1e-9);
    // Mass 8 times the squared sides across the axis, by 12.
    EXPECT_NEAR(skin.inertia[0][0], 8.0 / 12 * (1 + 16), 1e-9);
    EXPECT_NEAR(skin.inertia[1][1], 8.0 / 12 * (4 + 16), 1e-9);
    EXPECT_NEAR(skin.inertia[2][2], 8.0 / 12 * (4 + 1), 1e-9);
    EXPECT_NEAR(skin.inertia[0][1], 0, 1e-9);
}

// The example in Content/README.md.
TEST(RoundEdges, TellTheDistanceToEachEdge) {
    const Skin skin = MakeSkin(MakeBox({-0.4, 0, -0.4}, {0.4, 0.32, 0.4}).GetPolygons());
    const Mesh& mesh = skin.surfaces[0];
    int corners = 0;
    for (std::size_t i = 0; i < mesh.indices.size(); ++i) {
        const std::uint32_t corner = mesh.indices[i];
        // Leaves the top face, whose two triangles give the 6 corners counted at the end.
        if (mesh.normals[corner].y < 0.9)
            continue;
        ++corners;
        // The order of the records doesn't matter, but their number does, as two of them are equal
        // to the other two.
        std::multiset<std::array<float, 4>> records;
        for (int record = 0; record < 4; ++record) {
            // The entries belong to the place in the index list, not to the vertex, so corners
            // that share a vertex can have different records.
            const float* values = &mesh.edges[mesh.edgeEntries[i] + record * 4];
            records.insert({values[0], values[1], values[2], values[3]});
        }
        // A corner of the square lies on two of its edges, at distance 0, and 0.8 from the two
        // opposite ones.
        const std::array<float, 4> near{0, 1, 0, 0}, far{0.8f, 1, 0, 0};
        EXPECT_EQ(records, (std::multiset<std::array<float, 4>>{near, near, far, far}));
    }
    EXPECT_EQ(corners, 6);
}

// On an edge the two faces must lean to the same normal, or the light would jump there; a little inside, none leans.
TEST(RoundEdges, MeetWithoutASeam) {
    std::vector<Case> cases = MakeCases();
    cases.push_back({"a wedge", MakePrism({{0, 0}, {2, 0}, {0, 1}}, 0, 1), 0});
    cases.push_back({"a corner piece", MakePrism({{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}}, 0, 1), 0});
    for (const Case& c : cases) {
        const Skin skin = MakeSkin(c.solid.GetPolygons());
        const Mesh& mesh = skin.surfaces[0];
        struct Side {
            Vec flat, bent;
        };
        std::map<std::pair<Key, Key>, Side> sides;
        for (std::size_t i = 0; i < mesh.indices.size(); i += 3)
            for (int k = 0; k < 3; ++k) {
                // Weights of the triangle's corners for the middle of side k: half for each end
                // and nothing for the corner opposite. For k = 1 that is 0, 0.5, 0.5.
                double share[3] = {0.5, 0.5, 0.5};
                share[(k + 2) % 3] = 0;
                const std::uint32_t a = mesh.indices[i + k], b = mesh.indices[i + (k + 1) % 3];
                sides[{KeyOf(mesh.positions[a]), KeyOf(mesh.positions[b])}] = {Unit(mesh.normals[a] + mesh.normals[b]),
                                                                               BendNormal(mesh, i, share)};
            }
        int edges = 0;
        for (const auto& [ends, side] : sides) {
            // Throws if a side has no counterpart, so the skin has to be closed.
            const Side& other = sides.at({ends.second, ends.first});
            // In the units of KeyOf, so the 0.12e5 below is a length of 0.12.
            const Vec along{static_cast<double>(ends.second[0] - ends.first[0]),
                            static_cast<double>(ends.second[1] - ends.first[1]),
                            static_cast<double>(ends.second[2] - ends.first[2])};
            // True for outer edges whose faces differ by more than about 26 degrees. Between the
            // top and front of a cube, the side of the top runs along x, and so does the cross
            // product of y and z. At an inner corner the product is negative.
            const bool isEdge = Dot(side.flat, other.flat) < 0.9 && Dot(Cross(side.flat, other.flat), along) > 0;
            // Short pieces lie so near to a corner that a third face has its say.
            if (!isEdge || Length(along) < 0.12e5)
                continue;
            ++edges;
            EXPECT_GT(Dot(side.bent, other.bent), 0.995) << c.name;
            // The common normal must also be halfway between the faces: for the top and front of a
            // cube, about (0, 0.71, 0.71).
            EXPECT_GT(Dot(side.bent, Unit(side.flat + other.flat)), 0.995) << c.name;
        }
        // A case without any edge to compare would otherwise pass.
        EXPECT_GT(edges, 0) << c.name;
    }
}

TEST(CollisionBoxes, LieInsideAndLeaveHolesFree) {
    const Solid body = MakeBox({0, 0, 0}, {2.4, 1, 0.8}) - MakeBox({0.95, 0.25, -1}, {1.45, 0.75, 2});
    double volume = 0;
    const std::vector<CollisionVolume> boxes = MakeCollisionBoxes(body);
    for (const CollisionVolume& box : boxes) {
        // The size is measured from the centre, so it is half the extent, and the volume below
        // needs the factor 8. Adding it to the origin like this holds for boxes that aren't
        // turned.
        const Vec low = box.frame.origin - box.size, high = box.frame.origin + box.size;
        // Boxes keep 0.01 away from the outside, with 0.0001 allowed for rounding.
        EXPECT_TRUE(low.x > 0.0099 && low.y > 0.0099 && low.z > 0.0099 && high.x < 2.3901 && high.y < 0.9901 &&
                    high.z < 0.7901);
        // A box may reach 0.01 into the hole, which goes from 0.95 to 1.45 and from 0.25 to 0.75.
        // The hole runs right through, so z isn't asked.
        EXPECT_FALSE(low.x < 1.44 && high.x > 0.96 && low.y < 0.74 && high.y > 0.26) << "a box fills the hole";
        volume += 8 * box.size.x * box.size.y * box.size.z;
    }
    EXPECT_LE(boxes.size(), 4u);
    // The hole takes 0.5 * 0.5 * 0.8 = 0.2 from 1.92. The boxes must fill nine tenths of the rest,
    // so few boxes or small ones don't pass.
    EXPECT_GT(volume, 0.9 * (1.92 - 0.2));
}
