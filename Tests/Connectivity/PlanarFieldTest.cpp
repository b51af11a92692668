/*
 * Tests how two planar faces find, join, leave and cover each other. The usual path is that
 * TestConnection compares two placed faces and fills in pairs of cell indices, and Connect and
 * Disconnect then take those same pairs to use up and give back the room in the cells. Snapping,
 * picking by ray and picking by distance build on the same grid, in which neighbouring cells are
 * 0.4 apart and neighbouring knobs 0.8. Limits on distance are squared throughout.
 */
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Placing.h"
#include "Support/Allocations.h"
#include <algorithm>
#include <vector>

namespace PLOQ {
using Field = ConnectionField;
using Planar = RefPointer<ConnectionFieldPlanar>;

// A default matrix leaves everything in place, so a face given this one lies at the origin without
// a turn.
static const Matrix3D Here;

// Faces by the number of their knobs.
static Planar Knobs(int columns, int rows) {
    // A knob lies on an odd column and row, so each knob adds two cells each way. Knobs(2, 1) is 4
    // by 2 and has 5 * 3 = 15 cells, with its knobs at indices 6 and 8.
    return CreatePlanarConnectionField(Here, 3, 2 * columns, 2 * rows);
}
static Planar Tubes(int columns, int rows) {
    return CreatePlanarConnectionField(Here, 12, 2 * columns, 2 * rows);
}

TEST(PlanarField, ConnectsOnItsGrid) {
    const auto knobs = Knobs(2, 2);
    const struct {
        const char* name;
        Planar face;
        float x, y, z;
        int rule;
        unsigned pairs;
    } cases[] = {
        {"face on face", Tubes(2, 2), 0, 0, 0, 2, 4},
        {"one knob", Tubes(2, 2), 0.8f, 0, 0.8f, 4, 1},
        {"a bit off", Tubes(2, 2), 0.05f, 0, -0.05f, 2, 4},
        {"one step along an axle, and a rounding", Tubes(2, 2), 0.08001f, 0, -0.08001f, 2, 4},
        {"between the cells", Tubes(2, 2), 0.2f, 0, 0, 0, 0}, // cells are 0.4 apart
        {"side by side", Tubes(2, 2), 1.6f, 0, 0, 0, 0},
        {"far away", Tubes(2, 2), 8, 0, 0, 0, 0},
        {"a bit above", Tubes(2, 2), 0, 0.03f, 0, 2, 4},
        {"above", Tubes(2, 2), 0, 0.05f, 0, 0, 0},
        {"rib on knob", Tubes(2, 2), 0.4f, 0, 0, 1, 0},
        {"knobs on knobs", Knobs(2, 2), 0, 0, 0, 1, 0},
    };
    // The rules in the table are the numbers of the enumerators: 0 is Unrelated, 1 Blocked, 2
    // Rigid and 4 Movable. One knob in one tube can still turn and is Movable, while four of them
    // at once are Rigid. The indices are compared just for rules that connect.
    for (const auto& c : cases) {
        Field::ConnectionIndices indices;
        EXPECT_EQ(knobs->TestConnection(Here, *c.face, At(c.x, c.y, c.z), &indices), c.rule) << c.name;
        if (Field::Connects(c.rule)) {
            EXPECT_EQ(indices.Size(), c.pairs) << c.name;
            EXPECT_EQ(knobs->GetConnectionKind(*c.face, indices), c.rule) << c.name;
        }
    }
    // Half a turn about X sends z to -z, and the shift by 1.6 brings the tubes back over the same
    // area. Position alone would match, so it is the direction of the face that rules this out.
    EXPECT_EQ(knobs->TestConnection(Here, *Tubes(2, 2), Turned(AlongX, 180, At(0, 0, 1.6f)), nullptr), 0)
        << "upside down";
}

// Every pair of kinds in every quarter turn, against the rule applied to all cells that lie in one place.
TEST(PlanarField, PairsTheCellsThatLieInOnePlace) {
    const int kinds[] = {3, 5, 10, 12, 14, 18, 20};
    const Matrix3D world = Turned({1, 2, 3}, 40, At(5, 6, 7));
    for (const int kind : kinds)
        for (const int otherKind : kinds)
            for (int quarter = 0; quarter < 4; ++quarter)
                for (int column = -3; column <= 4; ++column) {
                    // The field spans 1.6 by 0.8 and has 5 * 3 = 15 cells, the other face 3 * 7 =
                    // 21, which are the bounds of the loops over a and b below.
                    const auto field = CreatePlanarConnectionField(Here, kind, 4, 2);
                    const auto other = CreatePlanarConnectionField(Here, otherKind, 2, 6);
                    // Whole steps of 0.4 and quarter turns keep the cells of both faces on one
                    // common grid, so the brute force search can match them by position.
                    const Matrix3D offset = Turned(AlongY, -90.0f * quarter, At(column * 0.4f, 0, 0.8f));
                    int rule = Field::Unrelated;
                    std::vector<Field::ConnectionIndex> pairs;
                    for (int a = 0; a < 15; ++a)
                        for (int b = 0; b < 21; ++b) {
                            const Vector3 place = offset.TransformPoint(other->GetCellPosition(b));
                            if (!place.AlmostEqual(field->GetCellPosition(a), 0.01f))
                                continue;
                            const int pair =
                                PlanarConnectionRules[field->GetCells()[a].type][other->GetCells()[b].type];
                            if (Field::Connects(pair))
                                pairs.push_back({a, b});
                            // Unrelated pairs change nothing, and Blocked stays once it is
                            // reached. A first Movable pair makes the whole Movable. Any further
                            // contact makes it Rigid, since two pairs together no longer allow a
                            // turn: Movable, then Movable, gives Rigid.
                            if (pair != Field::Unrelated && rule != Field::Blocked)
                                rule = pair == Field::Movable && rule == Field::Unrelated ? pair
                                       : pair == Field::Blocked                           ? Field::Blocked
                                                                                          : Field::Rigid;
                        }
                    // Where only edges touch, nothing happens.
                    const Vector3 corner = offset.TransformPoint(other->GetCellPosition(20));
                    // Elements 12 and 14 are the x and z of the other face's origin, and cell 20
                    // is its opposite corner, so the two points bound it at any quarter turn.
                    // Without a turn it starts at z = 0.8, where the field ends. The cells there
                    // coincide, but 0.8 is above 0.79 and the rule is Unrelated.
                    if (std::max(offset[12], corner.x) < 0.01f || std::min(offset[12], corner.x) > 1.59f ||
                        std::max(offset[14], corner.z) < 0.01f || std::min(offset[14], corner.z) > 0.79f)
                        rule = Field::Unrelated;

                    Field::ConnectionIndices indices;
                    // Both faces are carried along by the same tilted world matrix, so the result
                    // may depend only on how they lie to each other.
                    ASSERT_EQ(field->TestConnection(world, *other, world * offset, &indices), rule)
                        << kind << " and " << otherKind << ", turned " << quarter << " quarters, at " << column;
                    if (Field::Connects(rule)) {
                        // The pairs have to be the same, but their order is left open.
                        ASSERT_TRUE(std::is_permutation(indices.begin(), indices.end(), pairs.begin(), pairs.end()));
                    }
                }
}

TEST(PlanarField, MeetsCellsAtOtherAngles) {
    // Four knobs in a row, and one tube that is turned on one of them.
    const auto knobs = Knobs(4, 1), tube = CreatePlanarConnectionField(Here, 22, 2, 2);
    ASSERT_TRUE(tube->SetCustomCell(1, 1, ReceptacleCell, 4, 0, 0));
    Matrix3D place = Turned(AlongY, 30);
    // Subtracting the turned offset of the tube's cell puts that cell, not the face's corner, at
    // (1.2, 0, 0.4), where the second knob is. Index 4 is the middle of a 3 by 3 grid of cells.
    place.SetPosition(Vector3(1.2f, 0, 0.4f) - place.TransformVector({0.4f, 0, 0.4f}));
    Field::ConnectionIndices indices;
    EXPECT_EQ(knobs->TestConnection(Here, *tube, place, &indices), Field::Movable);
    ASSERT_EQ(indices.Size(), 1u);
    EXPECT_EQ(indices.Front(), (Field::ConnectionIndex{knobs->GetCellIndex(3, 1), 4}));
    // Half the distance between two cells leaves the tube over none of them.
    place.Translate({0.2f, 0, 0});
    EXPECT_EQ(knobs->TestConnection(Here, *tube, place, nullptr), Field::Unrelated);
}

// A model that was built one way may be loaded the other way round.
TEST(PlanarField, AgreesWithItsPartnerAtEveryAngle) {
    const auto knobs = Knobs(8, 4), tubes = Tubes(6, 2);
    int connected = 0;
    for (int degrees = 0; degrees < 360; ++degrees) {
        // On a common knob.
        Matrix3D place = Turned(AlongY, static_cast<float>(degrees));
        // The point (2, 1.2) is the knob in column 5, row 3, and (1.2, 0.4) is the tube face's
        // receptacle in column 3, row 1. They coincide at every angle, while the cells around them
        // meet or miss.
        place.SetPosition(Vector3(2, 0, 1.2f) - place.TransformVector({1.2f, 0, 0.4f}));
        const int rule = knobs->TestConnection(Here, *tubes, place, nullptr);
        EXPECT_EQ(tubes->TestConnection(place, *knobs, Here, nullptr), rule) << degrees;
        connected += Field::Connects(rule);
    }
    // Without this the test would also pass if both sides answered Unrelated at every angle.
    EXPECT_GT(connected, 100);
}

TEST(PlanarField, FillsUpAndEmpties) {
    const auto knobs = Knobs(2, 1), first = Tubes(1, 1), second = Tubes(1, 1), third = Tubes(2, 1);
    const Matrix3D beside = At(0.8f, 0, 0);
    Field::ConnectionIndices firstPairs, secondPairs;
    Field::Attributes joint;
    EXPECT_EQ(knobs->TestConnection(Here, *first, Here, &firstPairs), Field::Movable);
    knobs->Connect(*first, firstPairs, joint);
    EXPECT_TRUE(first->IsFull());
    EXPECT_FALSE(knobs->IsFull());
    // The first brick has used up the left knob, so that knob refuses another partner although the
    // second brick's cell is still free.
    EXPECT_FALSE(knobs->CanConnectCells(firstPairs.Front().first, *second, 4));
    EXPECT_EQ(knobs->GetPartner(firstPairs.Front().first), &first->GetCells()[4]);
    // The third brick covers both knobs. One taken knob blocks it as a whole, even though the
    // other has room.
    EXPECT_EQ(knobs->TestConnection(Here, *third, Here, nullptr), Field::Blocked);
    // This time the brick is asked, not the knobs. In each pair the first index belongs to the
    // face that was asked, so the same face must also be the one to connect and disconnect with
    // these pairs.
    EXPECT_EQ(second->TestConnection(beside, *knobs, Here, &secondPairs), Field::Movable);
    second->Connect(*knobs, secondPairs, joint);
    EXPECT_TRUE(knobs->IsFull());
    EXPECT_EQ(SnapNearest(*knobs, Here, *third, Here).rule, Field::Unrelated);

    second->Disconnect(*knobs, secondPairs);
    knobs->Disconnect(*first, firstPairs);
    const auto untouched = Knobs(2, 1);
    // Compares every cell, not just the knobs, because the cells around a knob must get back their
    // room as well.
    for (unsigned i = 0; i < knobs->GetCells().Size(); ++i) {
        EXPECT_EQ(knobs->GetCells()[i].remaining, untouched->GetCells()[i].remaining);
        EXPECT_EQ(knobs->GetPartner(i), nullptr);
    }
    EXPECT_FALSE(first->IsFull());
    EXPECT_EQ(knobs->TestConnection(Here, *third, Here, nullptr), Field::Rigid);
}

// Cells of models from elsewhere can be taken by more bricks than they have room for.
TEST(PlanarField, CountsItsFreeCellsInWhateverOrderBricksComeOff) {
    const auto makeCell = [](int subtype, CellType type, unsigned capacity) {
        const Planar face = CreatePlanarConnectionField(Here, subtype, 2, 2);
        // An EXPECT is used because an ASSERT returns without a value, which a lambda that returns
        // a face can't do.
        EXPECT_TRUE(face->SetCustomCell(1, 1, type, capacity, 0, 0));
        return face;
    };
    const Planar knob = makeCell(23, KnobCell, 4), small = makeCell(22, ReceptacleCell, 1),
                 large = makeCell(22, ReceptacleCell, 4);
    Field::ConnectionIndices pairs;
    pairs.PushBack({4, 4});
    Field::Attributes joint;
    // The two partners have room for 1 and 4, together more than the knob's 4. Once the small one
    // is gone the large one still fills the knob, so the face must stay full until that one leaves
    // too. Connecting again shows that the count of free cells didn't drift on the way.
    knob->Connect(*small, pairs, joint);
    knob->Connect(*large, pairs, joint);
    knob->Disconnect(*small, pairs);
    EXPECT_TRUE(knob->IsFull());
    knob->Disconnect(*large, pairs);
    EXPECT_FALSE(knob->IsFull());
    knob->Connect(*large, pairs, joint);
    EXPECT_TRUE(knob->IsFull());
}

TEST(PlanarField, ClonesStandOnTheirOwn) {
    const auto knobs = CreatePlanarConnectionField(At(1, 2, 3), 3, 4, 2), tubes = Tubes(2, 1);
    // Taken right before the clone is made, so that the faces above don't count.
    const int allocated = GetAllocationCount();
    const RefPointer<Field> clone = knobs->Clone();
    EXPECT_EQ(GetAllocationCount() - allocated, 2) << "the field, and all of its cells";
    EXPECT_TRUE(IsNear(clone->GetTransformation(), At(1, 2, 3)));
    EXPECT_EQ(clone->GetSubtype(), 3);
    Field::ConnectionIndices indices;
    Field::Attributes joint;
    // The clone keeps its transformation of (1, 2, 3), yet meets tubes at the origin:
    // TestConnection goes by the matrices it is given and doesn't add the field's own.
    ASSERT_EQ(clone->TestConnection(Here, *tubes, Here, &indices), Field::Rigid);
    clone->Connect(*tubes, indices, joint);
    EXPECT_TRUE(clone->IsFull());
    EXPECT_FALSE(knobs->IsFull());
}

TEST(PlanarField, SnapsToTheNearestCells) {
    const auto plate = Knobs(8, 8), brick = Tubes(2, 4);
    const struct {
        const char* name;
        float degrees, x, height, z;
        bool snaps;
        float newDegrees, newX, newZ;
    } cases[] = {
        {"nearly there", 0, 0.9f, 0.3f, 1.5f, true, 0, 0.8f, 1.6f},
        {"turned a little", 40, 2.3f, 0.1f, 1.7f, true, 0, 2.4f, 1.6f},
        {"turned to the next quarter", -50, 4.7f, 0, 1.7f, true, -90, 4.8f, 1.6f},
        {"turned half round", 170, 4.7f, 0, 4.9f, true, 180, 4.8f, 4.8f},
        {"half a knob off", 0, 1.2f, 0, 1.6f, true, 0, 1.6f, 1.6f},
        {"too high", 0, 0.9f, 0.45f, 1.5f, false, 0, 0, 0},
        {"beside the plate", 0, 7, 0, 0, false, 0, 0, 0},
    };
    for (const auto& c : cases) {
        const Matrix3D place = Turned(AlongY, c.degrees, At(c.x, c.height, c.z));
        // The limit of 0.2 is a squared distance. The first case is off by 0.1, 0.3 and 0.1, which
        // gives 0.11 and snaps. At a height of 0.45 the height alone gives 0.2025, which is too
        // much.
        const Snap snap = SnapNearest(*plate, Here, *brick, place, 0.2f);
        EXPECT_EQ(snap.rule, c.snaps ? Field::Rigid : Field::Unrelated) << c.name;
        if (c.snaps) {
            EXPECT_TRUE(IsNear(snap.aligned, Turned(AlongY, c.newDegrees, At(c.newX, 0, c.newZ)))) << c.name;
        }
    }
    // A brick that leans on a slope isn't turned more than it must.
    Matrix3D leaning = Turned(AlongZ, 40) * Turned(AlongY, 25);
    // The brick already stands at a valid place. Undoing the lean and the turn of 25 degrees must
    // leave it there, and not add a quarter turn.
    leaning.SetPosition({2.4f, 0, 2.4f});
    EXPECT_TRUE(IsNear(SnapNearest(*plate, Here, *brick, leaning).aligned, At(2.4f, 0, 2.4f)));
}

TEST(PlanarField, SnapsByWholeKnobsWhereItIsCoarse) {
    const auto knob = CreatePlanarConnectionField(Here, 23, 8, 8), hole = CreatePlanarConnectionField(Here, 22, 2, 2);
    // The cells fill row 3 without gaps, so the hole could also connect at the places between
    // whole knobs.
    for (int column = 1; column < 8; ++column)
        ASSERT_TRUE(knob->SetCustomCell(column, 3, 31, 4, 0, 0));
    ASSERT_TRUE(hole->SetCustomCell(1, 1, 32, 4, 0, 0));
    const Snap snap = SnapNearest(*knob, Here, *hole, At(1.1f, 0, 0.7f));
    EXPECT_EQ(snap.rule, Field::Movable);
    // The hole is at x = 1.5 at first, and the nearest cell is at 1.6, which would put the face at
    // 1.2. It goes to 0.8 instead, since the face moves in steps of 0.8, two cells at a time.
    EXPECT_TRUE(IsNear(snap.aligned, At(0.8f, 0, 0.8f)));
}

TEST(PlanarField, SnapsWhereItIsSeen) {
    const auto plate = Knobs(32, 32), brick = Tubes(2, 4);
    const struct {
        const char* name;
        Vector3 eye;
        Vector3 axis;
        float degrees;
    } cases[] = {
        {"straight", {13, 20, 30}, AlongY, 0},
        {"turned by a quarter", {13, 20, 30}, AlongY, 90},
        {"turned", {13, 20, 30}, AlongY, 33},
        {"tilted", {13, 20, 30}, AlongX, 30},
        {"tilted away", {13, 20, 30}, AlongX, -30},
        {"with the plate's corners behind the eye", {13, 3, 16}, AlongY, 33},
    };
    for (const auto& c : cases) {
        // Held halfway between the eye and the middle of the plate.
        const Vector3 goal(12.8f, 0, 10);
        Matrix3D place = Turned(c.axis, c.degrees);
        const Vector3 middle(0.8f, 0, 1.6f);
        // Puts the middle of the brick, whatever its turn, on the line from the eye to the goal.
        place.SetPosition((c.eye + goal) * 0.5f - place.TransformVector(middle));
        const Snap snap = SnapAlongRay(*plate, Here, *brick, place, c.eye);
        ASSERT_EQ(snap.rule, Field::Rigid) << c.name;
        EXPECT_EQ(plate->TestConnection(Here, *brick, snap.aligned, nullptr), Field::Rigid) << c.name;
        // Straight bricks follow their origin, others the middle of what is seen.
        const bool isStraight = c.axis.y == 1 && c.degrees != 33;
        // Follows the line from the eye through the brick's origin down to the plate at y = 0.
        // With the eye at 20 and the origin at 10 the factor is 20 / 10 = 2, twice as far as the
        // brick is held.
        const Vector3 seen = c.eye + (place.GetPosition() - c.eye) * (c.eye.y / (c.eye.y - place[13]));
        EXPECT_TRUE(IsNear(isStraight ? snap.aligned.GetPosition() : snap.aligned.TransformPoint(middle),
                           isStraight ? seen : goal, isStraight ? 0.45f : 0.85f))
            << c.name;
        // The distance is measured from the eye to the snapped origin, not from where the brick
        // was held.
        EXPECT_NEAR(snap.distanceSquared, Vector3::DistanceSquared(c.eye, snap.aligned.GetPosition()), 0.01f) << c.name;
    }
    const Vector3 eye(13, 20, 30);
    // The brick is held at 25, above the eye at 20, so the line of sight rises and never meets the
    // plate.
    EXPECT_EQ(SnapAlongRay(*plate, Here, *brick, At(12, 25, 20), eye).rule, Field::Unrelated) << "above the horizon";
    EXPECT_EQ(SnapAlongRay(*plate, Here, *brick, Turned(AlongY, 33, At(12, 25, 20)), eye).rule, Field::Unrelated);
    // Here the line comes down at (67, 0, 10), far beyond the plate, which is 25.6 wide.
    EXPECT_EQ(SnapAlongRay(*plate, Here, *brick, Turned(AlongY, 33, At(40, 10, 20)), eye).rule, Field::Unrelated);
    // The eye is 20 above the plate, so any squared distance is at least 400, over the limit of
    // 100.
    EXPECT_EQ(SnapAlongRay(*plate, Here, *brick, At(13, 10, 20), eye, 100).rule, Field::Unrelated) << "too far away";
}

TEST(PlanarField, IsHitByRays) {
    const auto knobs = Knobs(2, 1);
    const struct {
        const char* name;
        Vector3 origin, direction;
        int cell; // -1 for none
    } cases[] = {
        {"on a knob", {0.45f, 5, 0.35f}, -AlongY, 6},
        {"in the first corner", {0.05f, 5, 0.05f}, -AlongY, 0},
        {"in the last corner", {1.55f, 5, 0.75f}, -AlongY, 14},
        {"beside it", {1.65f, 5, 0.4f}, -AlongY, -1},
        {"past it", {0.4f, 5, 0.4f}, AlongX, -1},
        {"behind the ray", {0.4f, 5, 0.4f}, AlongY, -1},
        {"too far away", {0.4f, 11, 0.4f}, -AlongY, -1},
    };
    for (const auto& c : cases) {
        float distanceSquared;
        int cell = -1;
        Matrix3D offset;
        // The limit of 100 is squared as well: from a height of 5 the hit is at 25, from 11 it
        // would be at 121. A ray hits the nearest cell, so (0.45, 0.35) gives column 1, row 1,
        // index 6. On a miss the cell must still be -1.
        EXPECT_EQ(knobs->PickByRay(Here, {c.origin, c.direction}, 100, distanceSquared, cell, offset), c.cell >= 0)
            << c.name;
        EXPECT_EQ(cell, c.cell) << c.name;
        if (c.cell >= 0) {
            EXPECT_TRUE(IsNear(offset.GetPosition(), knobs->GetCellPosition(c.cell))) << c.name;
        }
    }
}

TEST(PlanarField, OffersItsNearestFreeCells) {
    const auto knobs = Knobs(4, 4), tube = Tubes(1, 1);
    // A world that is turned and moved shows that the point is brought into the face's own space
    // before distances are taken.
    const Matrix3D world = Turned(AlongX, 90, At(10, 0, 0));
    Field::ConnectionIndices pairs;
    Field::Attributes joint;
    ASSERT_TRUE(Field::Connects(knobs->TestConnection(Here, *tube, At(0.8f, 0, 0.8f), &pairs)));
    knobs->Connect(*tube, pairs, joint);
    // Over the knob that is taken, and a little towards the next one.
    const Vector3 point = world.TransformPoint({1.3f, 0.5f, 1.2f});

    Field::PickerAccumulator picks;
    EXPECT_EQ(picks.GetNearest(), nullptr);
    // The point is 0.5 above the face, so nothing can be nearer than 0.25, and 0.24 must find
    // nothing.
    knobs->AccumulatePicks(world, point, 0.24f, picks);
    EXPECT_EQ(picks.GetNearest(), nullptr);
    knobs->AccumulatePicks(world, point, 9, picks);
    ASSERT_EQ(picks.features[Field::Planar].Size(), 2u) << "a knob and a junction";
    for (const auto& feature : picks.features[Field::Planar]) {
        if (feature.key == KnobCell) {
            // The position is given in the face's own space. The taken knob at (1.2, 0, 1.2) is
            // passed over for the one at x = 2, whose squared distance is 0.7 * 0.7 + 0.5 * 0.5 =
            // 0.74.
            EXPECT_TRUE(IsNear(feature.position, Vector3(2, 0, 1.2f)));
            EXPECT_NEAR(feature.distanceSquared, 0.74f, 0.001f);
        }
    }
    // The junction at (1.6, 0, 1.6) is at 0.09 + 0.25 + 0.16 = 0.5, nearer than the free knob.
    EXPECT_EQ(picks.GetNearest()->key, JunctionCell);
}

// Owners that stand or turn.
struct Owner : ConnectionFieldContext {
    Matrix3D world;
    int group = 0;
    Matrix3D GetWorldTransformation() const override { return world; }
    bool IsInSameRigidGroup(const ConnectionFieldContext& other) const override {
        // The cast holds because the contexts set in this test are all Owners.
        return static_cast<const Owner&>(other).group == group;
    }
    VisualDebugger* GetSceneMonitor() const override { return nullptr; }
};

TEST(PlanarField, TellsHowFarItIsCovered) {
    using Link = Field::LinkRecord;
    // Declared before the fields that are given their addresses, so they are destroyed after the
    // handles to those fields.
    Owner owner, partnerOwner;
    const auto tubes = CreatePlanarConnectionField(Here, 22, 2, 2), knob = CreatePlanarConnectionField(Here, 23, 2, 2);
    const auto setUp = [&](unsigned flags, unsigned partnerFlags) {
        ASSERT_TRUE(tubes->SetCustomCell(1, 1, ReceptacleCell, 4, flags, 0));
        ASSERT_TRUE(knob->SetCustomCell(1, 1, KnobCell, 4, partnerFlags, 0));
    };
    tubes->SetContext(&owner, 0);
    knob->SetContext(&partnerOwner, 0);
    // The records are taken by value, so each check starts from a fresh list.
    const auto state = [&](std::vector<Link> records, bool partnersOnly = false) {
        return tubes->GetLinkState(partnersOnly, records);
    };
    const auto stateOf = [&](unsigned cell, unsigned coveringOfKindOne = 0, bool partnersOnly = false) {
        return state({Link{cell, {0, coveringOfKindOne, 0}}}, partnersOnly);
    };
    EXPECT_EQ(stateOf(4), Field::Uncovered);

    Field::ConnectionIndices pairs;
    Field::Attributes joint;
    setUp(1, 1);
    tubes->TestConnection(Here, *knob, Here, &pairs);
    tubes->Connect(*knob, pairs, joint);
    // With the same partner in place, a count of 0 in the record gives Covered, 1 PartlyCovered
    // and 2 Uncovered.
    EXPECT_EQ(stateOf(4), Field::Covered);
    EXPECT_EQ(stateOf(4, 1), Field::PartlyCovered);
    EXPECT_EQ(stateOf(4, 2), Field::Uncovered);
    // Cell 3 has no partner, and one such cell decides the result for the whole list.
    EXPECT_EQ(state({{4, {0, 0, 0}}, {3, {0, 0, 0}}}), Field::Uncovered) << "one cell is free";
    EXPECT_EQ(stateOf(99), Field::Uncovered) << "no such cell";
    // The state is worked out from the owners' matrices at the time of the call, so moving an
    // owner changes it without connecting anew. A quarter turn counts as aligned, 30 degrees
    // don't.
    partnerOwner.world = Turned(AlongY, 30);
    EXPECT_EQ(stateOf(4), Field::PartlyCovered) << "turned";
    partnerOwner.world = Turned(AlongY, 90);
    EXPECT_EQ(stateOf(4), Field::Covered);
    // The group stays 1 from here on, which is why the checks after hiding and transparency are
    // undone expect PartlyCovered and not Covered.
    partnerOwner.group = 1;
    EXPECT_EQ(stateOf(4), Field::PartlyCovered) << "moves on its own";

    knob->SetHidden(true);
    EXPECT_EQ(stateOf(4), Field::Uncovered) << "hidden";
    // Asking for partners only looks past both the hiding and the separate group.
    EXPECT_EQ(stateOf(4, 0, true), Field::Covered);
    knob->SetHidden(false);
    EXPECT_EQ(stateOf(4), Field::PartlyCovered);
    // The list is indexed by the cells' group. The knob was set with group 0, so the first entry
    // applies to it.
    knob->OnMaterialsChanged({{true, ConnectionPoint::IsTransparent}});
    EXPECT_EQ(stateOf(4), Field::Uncovered) << "transparent";
    knob->OnMaterialsChanged({{true, 0}});
    EXPECT_EQ(stateOf(4), Field::PartlyCovered);

    setUp(0, 3);
    EXPECT_EQ(stateOf(4), Field::Uncovered) << "a kind of partner that there is none of";
}

TEST(PlanarField, LeavesFacesAloneThatThePartLacks) {
    const auto face = CreatePlanarConnectionField(Here, 23, 1, 1);
    ASSERT_TRUE(face->SetCustomCell(0, 0, KnobCell, 4, 0, 1));
    ASSERT_TRUE(face->SetCustomCell(1, 0, KnobCell, 4, 0, 200));
    // The list has entries for groups 0 and 1. The first cell takes the second entry, while the
    // second cell's group of 200 lies beyond the end and must be left as it is, not read past the
    // list.
    face->OnMaterialsChanged({{false, 0}, {true, ConnectionPoint::IsTransparent}});
    EXPECT_TRUE(face->GetCells()[0].flags & ConnectionPoint::IsTransparent);
    EXPECT_FALSE(face->GetCells()[1].flags & ConnectionPoint::IsTransparent);
}
}
