/*
 * Tries the designs of the catalogue against each other in real scenes and checks which places
 * hold, which are refused and which stay free. The database is loaded once and shared by the
 * tests, while scenes are made afresh, so that what one trial inserts can't disturb another. Make
 * turns a list of parts into a brick; Add inserts such a brick for good, and CountConnections only
 * asks about it and lets it go again. ForEachDesign and ForEachField walk the catalogue, and their
 * fields' frames tell where to put a partner. Many tests end with a lower bound on how much they
 * tried, so that an empty or filtered catalogue can't pass unnoticed.
 */
#include "Catalogue/Primitive.h"
#include "Connectivity/ConnectionFieldLineHelper.h"
#include "Model/SceneMaps.h"
#include "StarterCatalogue.h"
#include "Support/TestScene.h"
#include <algorithm>
#include <array>
#include <random>

// Whether the bricks of the catalogue fit together: through the scene, so by the rules of the connections and by what
// bumps into what.
namespace PLOQ {
namespace {
constexpr unsigned Ground = 1901, SmallPlate = 1101, Axle = 2404, Pin = 2301;
// Planar fields count in half steps of this, 0.4, with the knobs at odd indices: index 1 lies at
// 0.4 and index 3 at 1.2, one pitch further.
constexpr float KnobPitch = 0.8f;

class Fitting : public testing::Test {
protected:
    static void SetUpTestSuite() { database = LoadCatalogue("db"); }
    static void TearDownTestSuite() { database = nullptr; }
    // A fatal failure here keeps googletest from running the body of the test, so the bodies use
    // the database without asking again.
    void SetUp() override { ASSERT_TRUE(database); }

    // One element for each bone of each part, where the catalogue has them.
    static RefPointer<Brick> Make(TestScene& test, const BasicArray<BrickDatabase::Part>& parts) {
        // The brick gets the number of its first part, so the list must not be empty, and an
        // assembly's own number is not in the brick.
        const RefPointer<Brick> brick = test.brickConnect->CreateBrick(parts[0].designID);
        for (const BrickDatabase::Part& entry : parts) {
            const Primitive* design = database->GetPrimitive(entry.designID);
            const RefPointer<Part> part = test.brickConnect->CreatePart(design);
            part->SetBrick(brick.Get());
            // The transforms are matched to the bones by index, so their order in the entry has to
            // be that of the design's bones.
            for (unsigned bone = 0; bone < entry.boneTransforms.Size(); ++bone)
                test.brickConnect->CreatePrimitiveElement(design, bone, entry.boneTransforms[bone])
                    ->SetPart(part.Get());
        }
        return brick;
    }
    // A single design, also one that is only had as a part of an assembly.
    static BasicArray<BrickDatabase::Part> PartsOf(const Primitive& design) {
        // The bones keep the transforms of the design, so a brick made from this and placed at
        // some matrix has its fields at that matrix times Field::frame.
        BrickDatabase::Part part;
        part.designID = design.designID;
        for (const Primitive::Bone& bone : design.bones)
            part.boneTransforms.PushBack(bone.transform);
        return {part};
    }

    // How many connections it would make there; -1 when it can't be there.
    static int CountConnections(TestScene& test, const BasicArray<BrickDatabase::Part>& parts, const Matrix3D& place) {
        // The brick is never inserted, so the same scene can be asked about many places in a row
        // without these getting in each other's way.
        const RefPointer<Brick> brick = Make(test, parts);
        Placement placement;
        // -1 and 0 mean different things to the callers: at 0 there is room but nothing holds. So
        // they test for > 0 where it must hold, >= 0 where it must only fit, and -1 where it must
        // bump.
        if (!test.scene->CanConnect(*brick, place, placement))
            return -1;
        // Bones and parts of one brick also connect with each other. These connections say nothing
        // about the scene, so they are taken off: of 5 connections with 3 inside, 2 are reported.
        const auto isInside = [](const PrimitiveConnectionInfo& info) {
            return info.elementA->GetPart()->GetBrick() == info.elementB->GetPart()->GetBrick();
        };
        return static_cast<int>(placement.connections.Size() -
                                std::count_if(placement.connections.begin(), placement.connections.end(), isInside));
    }
    // Having no connections is no reason to refuse, which is how the first brick gets into an
    // empty scene.
    static bool Add(TestScene& test, const BasicArray<BrickDatabase::Part>& parts, const Matrix3D& place) {
        const RefPointer<Brick> brick = Make(test, parts);
        Placement placement;
        if (!test.scene->CanConnect(*brick, place, placement))
            return false;
        test.scene->InsertBrick(*brick, placement);
        return true;
    }

    // Points into the database without owning anything, so it may be collected in a list and used
    // after the loop, as long as the database is loaded.
    struct Field {
        const Primitive* design;
        const ConnectionField* field;
        Matrix3D frame; // in the design
    };
    template <class Use> static void ForEachField(const Primitive& design, Use use) {
        // Leads from the field over its bone to the design, so the bone's transform has to stand
        // on the left.
        for (const Primitive::Bone& bone : design.bones)
            for (const RefPointer<ConnectionField>& field : bone.connectionFields)
                use(Field{&design, field.Get(), bone.transform * field->GetTransformation()});
    }
    template <class Use> static void ForEachDesign(Use use) {
        // The numbers are simply probed, and those without a primitive are skipped. Designs from
        // 9000 on are not reached; the tests of assemblies go through GetDesignIDs or GetBrick
        // instead.
        for (unsigned id = 1; id < 9000; ++id)
            if (const Primitive* design = database->GetPrimitive(id))
                use(*design);
    }
    static Matrix3D At(float x, float y, float z) {
        Matrix3D place;
        place.SetPosition({x, y, z});
        return place;
    }
    // Mostly used to put a field where it is wanted: with place = target * Inverse(frame), place *
    // frame is target again. A matrix that can't be inverted fails the test but doesn't stop it.
    static Matrix3D Inverse(const Matrix3D& matrix) {
        Matrix3D inverse;
        EXPECT_TRUE(inverse.Invert(matrix));
        return inverse;
    }
    static std::string NameOf(const Primitive& design) {
        return std::to_string(design.designID) + " " + design.attributes.at("designname").ToUTF8().Data();
    }

    using Triangle = std::array<Vector3, 3>;
    static std::vector<Triangle> TrianglesOf(const Primitive& design) {
        std::vector<Triangle> triangles;
        // Face 0 has the geometry of the material and the others are decorated faces with meshes
        // of their own. Without them the surface would have gaps that a ray slips through.
        for (unsigned face = 0; face < design.faceCount; ++face) {
            const auto mesh = face == 0 ? database->QueryMaterialGeometry(design, 0)
                                        : database->QueryDecorationFaceGeometry(design, face, 0);
            for (unsigned i = 0; i < mesh->indices.Size(); i += 3)
                triangles.push_back({mesh->positions[mesh->indices[i]], mesh->positions[mesh->indices[i + 1]],
                                     mesh->positions[mesh->indices[i + 2]]});
        }
        return triangles;
    }
    // How far along the ray it last meets a triangle; 0 when it meets nothing.
    static float FindLastHit(const std::vector<Triangle>& triangles, const Vector3& origin, const Vector3& direction) {
        // Starting at 0 leaves out whatever lies behind the origin or right at it. The result is a
        // distance only if the direction has length 1.
        float last = 0;
        for (const auto& [a, b, c] : triangles) {
            const Vector3 normal = Vector3::Cross(b - a, c - a);
            const float speed = Vector3::Dot(normal, direction);
            // The ray runs along the plane of the triangle, or the triangle has no area; dividing
            // would give a useless or infinite way.
            if (Abs(speed) < 1e-9f)
                continue;
            // The length of the normal cancels out, so it needn't be normalised. From a height of
            // 0.16 straight up to a flat triangle at 0.5, the way is 0.34.
            const float way = Vector3::Dot(normal, a - origin) / speed;
            const Vector3 hit = origin + direction * way;
            // The hit is on the inner side of an edge when this cross product points along the
            // normal. As the normal comes from the same order of corners, it works for triangles
            // facing either way. The small tolerance keeps a ray from slipping through between two
            // triangles that share an edge.
            const auto isInside = [&](const Vector3& from, const Vector3& to) {
                return Vector3::Dot(Vector3::Cross(to - from, hit - from), normal) >= -1e-9f;
            };
            if (way > last && isInside(a, b) && isInside(b, c) && isInside(c, a))
                last = way;
        }
        return last;
    }

    static RefPointer<BrickDatabase> database;
};
RefPointer<BrickDatabase> Fitting::database;
}

// Each design stands on a plate, takes another one on its knobs, and neighbours flush with its sides don't bump into
// it.
TEST_F(Fitting, EveryBrickStandsInAWall) {
    const BasicArray<BrickDatabase::Part> ground = PartsOf(*database->GetPrimitive(Ground));
    const BasicArray<BrickDatabase::Part> plate = PartsOf(*database->GetPrimitive(SmallPlate));
    int standing = 0;
    // The ASSERTs in here only leave the lambda, so a design that fails ends its own turn and the
    // next ones are still tried.
    ForEachDesign([&](const Primitive& design) {
        std::vector<Field> tops, undersides;
        ForEachField(design, [&](const Field& field) {
            // The odd side of a planar field has the knobs, the even side is what goes onto them.
            if (field.field->GetFieldType() == ConnectionField::Planar)
                (field.field->IsOddSide() ? tops : undersides).push_back(field);
        });
        // Hair and hats hang down around their knob, so they need a head: the sample models wear them all.
        if (undersides.empty() || design.attributes.at("maingroupid") == "250")
            return;
        ++standing;
        TestScene test;
        ASSERT_TRUE(Add(test, ground, {}));
        // In the middle of the plate, or over its front edge if a part of it hangs down there.
        constexpr unsigned anglePlateDown = 1605;
        const int column = 2, row = design.designID == anglePlateDown ? 7 : 2;
        // The first underside decides where the design stands. It is only moved there, not turned.
        const Vector3 corner = undersides[0].frame.GetPosition();
        // Puts the corner of the underside half a pitch before a knob of the ground plate, so that
        // its first cell is right over the knob: for column 2 the corner comes to 1.2 and the cell
        // to 1.6, which is 2 * 0.8.
        const Matrix3D place =
            At(column * KnobPitch - 0.4f - corner.x, 0.16f - corner.y, row * KnobPitch - 0.4f - corner.z);
        const bool stands = CountConnections(test, PartsOf(design), place) > 0;
        EXPECT_TRUE(stands) << NameOf(design) << " doesn't stand on a plate";
        if (!stands)
            return;
        // CountConnections left nothing behind, so the design has to be inserted now for the
        // plates below to meet it.
        ASSERT_TRUE(Add(test, PartsOf(design), place));
        // On a single knob that takes an entry in SpecialDesigns.cpp.
        if (design.bones.Size() == 1) {
            // The plate and the design on it must have become one rigid element. With more bones
            // there may rightly be more, so those designs are left out.
            EXPECT_EQ(test.scene->GetStatistics().rigidElements, 1u) << NameOf(design) << " turns loosely on its knob";
        }

        for (const Field& top : tops) {
            const auto& face = static_cast<const ConnectionFieldPlanar&>(*top.field);
            // The small plate is tried on each knob by itself. One knob that takes it is enough,
            // as others may be covered by the design's own shape.
            int taken = 0;
            for (int x = 1; x < face.GetWidth(); x += 2)
                for (int z = 1; z < face.GetHeight(); z += 2)
                    taken += CountConnections(test, plate, place * top.frame * At(0.4f * x, 0, 0.4f * z)) > 0;
            EXPECT_GT(taken, 0) << NameOf(design) << " takes nothing on its knobs";
        }

        // Where the design doesn't reach over the next knob, something can stand there.
        const auto& face = static_cast<const ConnectionFieldPlanar&>(*undersides[0].field);
        // The sides of the field in the design. With the corner at -0.4 and a width of 4 half
        // steps they are at -0.4 and 1.2, and the neighbours are tried half a pitch outside, at
        // -0.8 and 1.6.
        const float left = corner.x, right = corner.x + 0.4f * face.GetWidth();
        // The shape may be smaller than its field, but if it sticks out by more than a rounding
        // error, that side is not tried.
        const bool isFlushLeft = design.geometryBounds.minimum.x > left - 0.001f;
        const bool isFlushRight = design.geometryBounds.maximum.x < right + 0.001f;
        for (const auto& [isFlush, x] : {Pair(isFlushLeft, left - 0.4f), Pair(isFlushRight, right + 0.4f)})
            EXPECT_TRUE(!isFlush || CountConnections(test, plate, place * At(x, corner.y, corner.z + 0.4f)) >= 0)
                << NameOf(design) << " bumps into its neighbour";
    });
    EXPECT_GT(standing, 80);
}

// Whichever way a model is turned and wherever it stands, bricks snap onto each other, and leave no trace when they are
// taken off.
TEST_F(Fitting, BricksGoOnAndComeOffInEveryOrientation) {
    std::vector<const Primitive*> designs;
    ForEachDesign([&](const Primitive& design) {
        if (design.bones.Size() == 1 && !design.bones[0].connectionFields.IsEmpty())
            designs.push_back(&design);
    });
    // A fixed seed, so that a failure comes back in the next run.
    std::mt19937 random(1);
    // The count must not be 0. This holds for the fields too, since only designs that have some
    // are collected.
    const auto below = [&](std::size_t count) { return static_cast<unsigned>(random() % count); };
    // 10001 values from 0 to 10000, so that both ends can come up.
    const auto between = [&](float low, float high) { return low + (high - low) * below(10001) / 10000; };
    const auto turn = [](const Vector3& axis, float degrees) {
        Matrix3D rotation;
        rotation.SetRotation(axis, degrees * Pi / 180);
        return rotation;
    };
    constexpr int rightAngles = 24;
    for (int orientation = 0; orientation < rightAngles + 6; ++orientation) {
        // Each of six sides up, turned four ways; then some at no right angle.
        const int side = orientation % 6;
        // Sides 0 to 3 turn about X and 4 and 5 about Z, which brings each of the six up once.
        // Orientation 9, for example, is side 3, 270 degrees about X, with 9 / 6 = 1 quarter turn
        // about the plate's own Y.
        Matrix3D world = side < 4 ? turn({1, 0, 0}, 90.0f * side) : turn({0, 0, 1}, side == 4 ? 90 : -90);
        world = world * turn({0, 1, 0}, orientation < rightAngles ? 90.0f * (orientation / 6) : between(10, 80));
        // Far from the origin floats get coarse, near 1000 they are about 0.00006 apart, and
        // snapping has to cope with that.
        world.SetPosition({between(-1000, 1000), between(0, 1000), between(-1000, 1000)});
        TestScene test;
        ASSERT_TRUE(Add(test, PartsOf(*database->GetPrimitive(Ground)), world));

        // Many of these tries end early at one of the continues, so what counts is how many bricks
        // stand in the end.
        for (int i = 0; i < 1000; ++i) {
            // Fetched anew in each round, so bricks that were just inserted can be built upon as
            // well.
            const BasicArray<RefPointer<Brick>>& standing = test.scene->GetBricks();
            const PrimitiveElement& target = GetElement(*standing[below(standing.Size())]);
            const Primitive& design = *designs[below(designs.size())];
            const auto &targetFields = target.GetFields(), &fields = design.bones[0].connectionFields;
            const ConnectionField& field = *targetFields[below(targetFields.Size())];
            const ConnectionField& moving = *fields[below(fields.Size())];
            if (!field.CanConnect(moving))
                continue;
            // Held askew over the field, or over its rim.
            const Matrix3D fieldWorld = target.GetWorldTransform() * field.GetTransformation();
            // Any turn about the field's up axis, then a tilt of up to 20 degrees, like a brick
            // held by hand.
            Matrix3D held = fieldWorld * turn({0, 1, 0}, between(0, 360)) * turn({1, 0, 1}, between(-20, 20));
            // In the coordinates of the field, whose corner is at 0, so that -1 is outside it and
            // 6 is beyond the end of small ones.
            held.SetPosition(fieldWorld.TransformPoint({between(-1, 6), between(0, 0.3f), between(-1, 6)}));
            float distanceSquared;
            Matrix3D aligned;
            // Snapping only looks at the two fields; whether other bricks are in the way is up to
            // CanConnect below.
            if (!ConnectionField::Connects(field.SnapNearest(fieldWorld, moving, held, 100, distanceSquared, aligned)))
                continue;
            const RefPointer<Brick> brick = Make(test, PartsOf(design));
            // The snapped transform is that of the moving field, but the scene wants that of the
            // brick, so the way from brick to field is taken off again.
            const Matrix3D place = aligned * Inverse(design.bones[0].transform * moving.GetTransformation());
            Placement placement;
            if (!test.scene->CanConnect(*brick, place, placement))
                continue; // something else is there
            // The fields were just aligned to each other, so the scene has to find at least this
            // connection.
            EXPECT_FALSE(placement.connections.IsEmpty()) << NameOf(design) << " hangs loose, " << orientation;
            test.scene->InsertBrick(*brick, placement);
        }

        // A copy, because the list in the scene shrinks while bricks are deleted, and because its
        // references keep the bricks alive for the checks afterwards.
        BasicArray<RefPointer<Brick>> bricks = test.scene->GetBricks();
        // The ground plate is one of them, so at least nine others went on.
        EXPECT_GE(bricks.Size(), 10u) << orientation;
        // Taken off in another order than they were put on, so bricks also go from underneath
        // others.
        std::shuffle(bricks.begin(), bricks.end(), random);
        for (const RefPointer<Brick>& brick : bricks)
            test.scene->DeleteBricks({brick});
        for (const RefPointer<Brick>& brick : bricks)
            for (const RefPointer<ConnectionField>& field : GetElement(*brick).GetFields()) {
                // The field in the design was never connected and shows what an untouched one
                // looks like.
                EXPECT_EQ(field->IsFull(), GetElement(*brick).GetBone().connectionFields[field->GetIndex()]->IsFull());
                if (field->GetFieldType() != ConnectionField::Planar)
                    continue;
                // Each cell must have forgotten its partner and have all of its capacity back, or
                // nothing could be put there again.
                for (const ConnectionPoint& cell : static_cast<const ConnectionFieldPlanar&>(*field).GetCells())
                    ASSERT_TRUE(!cell.partner && cell.remaining == cell.capacity) << orientation;
            }
    }
}

// An axle goes through every hole, and a pin into every round one.
TEST_F(Fitting, EveryHoleTakesAnAxle) {
    const Primitive &axle = *database->GetPrimitive(Axle), &pin = *database->GetPrimitive(Pin);
    const Matrix3D axleFrame = axle.bones[0].connectionFields[0]->GetTransformation();
    const Matrix3D pinFrame = pin.bones[0].connectionFields[0]->GetTransformation();
    int holes = 0;
    ForEachDesign([&](const Primitive& design) {
        TestScene test;
        bool isIn = false;
        ForEachField(design, [&](const Field& field) {
            // Both of these subtypes must hold the axle, but only 7 has to take the pin as well.
            const int type = field.field->GetSubtype();
            if (field.field->GetFieldType() != ConnectionField::Axle || (type != 5 && type != 7))
                return;
            ++holes;
            // The design is inserted at its first hole and not again at the next ones, where it
            // would bump into itself.
            isIn = isIn || Add(test, PartsOf(design), {});
            // Set back by one pitch along the hole's line, which is its Y axis, so that the axle
            // reaches through and doesn't just begin there.
            const Matrix3D through = field.frame * At(0, -KnobPitch, 0) * Inverse(axleFrame);
            EXPECT_GT(CountConnections(test, PartsOf(axle), through), 0) << NameOf(design) << " holds no axle";
            EXPECT_TRUE(type == 5 || CountConnections(test, PartsOf(pin), field.frame * Inverse(pinFrame)) > 0)
                << NameOf(design) << " takes no pin";
        });
    });
    EXPECT_GT(holes, 60);
}

// Hinges, balls, rails and the like: for each there is something that it can be joined with.
TEST_F(Fitting, EveryJointFindsAPartner) {
    std::vector<Field> joints;
    ForEachDesign([&](const Primitive& design) {
        ForEachField(design, [&](const Field& field) {
            // The balls inside flexible designs have each other.
            if (field.field->GetFieldType() != ConnectionField::Planar && field.field->GetSubtype() < 999000)
                joints.push_back(field);
        });
    });
    std::set<ConnectionField::FieldType> types;
    for (const Field& joint : joints) {
        types.insert(joint.field->GetFieldType());
        // One scene does for all partners, since they are only tried and not inserted.
        TestScene test;
        ASSERT_TRUE(Add(test, PartsOf(*joint.design), {}));
        bool isJoined = false;
        // The joint itself is among the partners, so a design may also be joined by a second one
        // of its kind.
        for (const Field& partner : joints) {
            if (isJoined || !joint.field->CanConnect(*partner.field))
                continue;
            // Lines also meet the other way round, or with their middles together.
            std::vector<Matrix3D> places{{}};
            if (joint.field->GetFieldType() == ConnectionField::Axle) {
                const auto lengthOf = [](const Field& f) {
                    return static_cast<const ConnectionFieldLineHelper&>(*f.field).GetLength();
                };
                // Half the difference in length brings the middles together, rounded to steps of
                // 0.08. For lengths of 1.6 and 0.6 that is 0.5, or 6.25 steps, so the partner is
                // moved by 6 steps, 0.48.
                const float half = (lengthOf(joint) - lengthOf(partner)) / 2;
                Matrix3D turned;
                turned.SetRotation({1, 0, 0}, Pi);
                places.push_back(At(0, std::round(half / 0.08f) * 0.08f, 0));
                // Begins at the far end and, turned half around X, runs back along the line.
                places.push_back(At(0, lengthOf(joint), 0) * turned);
            }
            for (const Matrix3D& place : places)
                isJoined = isJoined || CountConnections(test, PartsOf(*partner.design),
                                                        joint.frame * place * Inverse(partner.frame)) > 0;
        }
        EXPECT_TRUE(isJoined) << NameOf(*joint.design) << ": nothing joins its field of type "
                              << joint.field->GetFieldType() << '/' << joint.field->GetSubtype();
    }
    // Planar fields were left out above, so these are the six other types.
    EXPECT_EQ(types.size(), 6u) << "some kind of connection is in no design";
}

// A hinge that only holds at a single angle has got something that is not made for it.
TEST_F(Fitting, WhateverGoesOnAHingeSwingsOnIt) {
    std::vector<Field> hinges;
    ForEachDesign([&](const Primitive& design) {
        ForEachField(design, [&](const Field& field) {
            if (field.field->GetFieldType() == ConnectionField::Hinge)
                hinges.push_back(field);
        });
    });
    int pairs = 0;
    for (const Field& still : hinges)
        for (const Field& moving : hinges) {
            // The side that stands still is the even one, so an even and an odd field aren't tried
            // both ways round and counted twice.
            if (still.field->IsOddSide() || !still.field->CanConnect(*moving.field))
                continue;
            TestScene test;
            ASSERT_TRUE(Add(test, PartsOf(*still.design), {}));
            int angles = 0;
            // Twelve angles, each with the moving design put on from either end of the hinge: 24
            // tries, of which four must hold.
            for (int degrees = 0; degrees < 360; degrees += 30)
                for (const float over : {0.0f, Pi}) {
                    Matrix3D turn, mounting;
                    turn.SetRotationAboutY(degrees * Pi / 180);
                    mounting.SetRotation({1, 0, 0}, over);
                    // Read from the right: the design's hinge field goes to the origin, is turned
                    // over, swings about the hinge's Y, and only then goes to the field that
                    // stands still. In another order it would swing about the wrong axis.
                    angles += CountConnections(test, PartsOf(*moving.design),
                                               still.frame * turn * mounting * Inverse(moving.frame)) > 0;
                }
            ++pairs;
            EXPECT_GE(angles, 4) << NameOf(*moving.design) << " on " << NameOf(*still.design);
        }
    EXPECT_GT(pairs, 20);
}

// Both halves stand at the same height on one plate, the second one further along Z: with 2 rows
// it is at 0.8 * 3 = 2.4, two pitches from the first at 0.8. There it must make exactly two
// connections, neither bumping into the first half nor missing a connection.
TEST_F(Fitting, TheHalvesOfAJointLieSideBySideOnAPlate) {
    const struct {
        unsigned half, other;
        int rows; // to the other one
    } joints[] = {{3103, 3104, 2}, {3105, 3106, 3}};
    for (const auto& joint : joints) {
        TestScene test;
        ASSERT_TRUE(Add(test, PartsOf(*database->GetPrimitive(Ground)), {}));
        ASSERT_TRUE(Add(test, PartsOf(*database->GetPrimitive(joint.half)), At(KnobPitch, 0.16f, KnobPitch)));
        EXPECT_EQ(CountConnections(test, PartsOf(*database->GetPrimitive(joint.other)),
                                   At(KnobPitch, 0.16f, KnobPitch * (1 + joint.rows))),
                  2)
            << joint.other;
    }
}

// Leaves out each part in turn and offers it to the rest as a brick of its own. Only so are its
// connections with the others counted, as those within one brick are taken off. The empty matrix
// keeps it where the assembly has it.
TEST_F(Fitting, AssembliesHoldTogether) {
    BasicArray<unsigned> designs;
    database->GetDesignIDs(designs);
    for (const unsigned id : designs) {
        const BasicArray<BrickDatabase::Part>& parts = database->GetBrick(id)->parts;
        // With a single part there would be no others left, and Make needs at least one.
        for (unsigned i = 0; i < parts.Size() && parts.Size() > 1; ++i) {
            TestScene test;
            BasicArray<BrickDatabase::Part> others = parts;
            others.Erase(others.begin() + i);
            ASSERT_TRUE(Add(test, others, {})) << id;
            EXPECT_GT(CountConnections(test, {parts[i]}, {}), 0)
                << id << ": part " << parts[i].designID << " hangs loose";
        }
    }
}

// Whatever is moved is taken apart and connected anew.
TEST_F(Fitting, EveryBrickStaysWholeWhenItIsMoved) {
    BasicArray<unsigned> designs;
    database->GetDesignIDs(designs);
    for (const unsigned id : designs) {
        TestScene test;
        ASSERT_TRUE(Add(test, database->GetBrick(id)->parts, {})) << id;
        // Nothing else is in the scene, so all of these connections are within the brick itself.
        const unsigned connections = test.scene->GetStatistics().fieldConnections;
        Scene::Poses poses;
        test.scene->GetAllElementPoses(poses);
        // The same matrix goes on the left of every pose, so the elements keep their places
        // relative to each other and should find the same partners again.
        for (ElementPose& pose : poses)
            pose.transform = KnobPlace{10, 1, 1, 1}.GetTransform() * pose.transform;
        test.scene->ApplyPoses(poses);
        EXPECT_EQ(test.scene->GetStatistics().fieldConnections, connections) << id;
    }
}

// An assembly with a part that bends.
TEST_F(Fitting, WiresComeBackFromTheirFile) {
    for (const unsigned id : {9051, 9052}) {
        TestScene test, other;
        ASSERT_TRUE(Add(test, database->GetBrick(id)->parts, {}));
        StorageScene2 model;
        SceneSaveMap saved;
        test.scene->SaveToStorageScene2(model, saved);
        // Make named the brick after its first part, so it has to get the number of the assembly
        // before the database can resolve it.
        model.bricks[0]->designID = id;
        EXPECT_TRUE(database->ResolveModelBrick(*model.bricks[0])) << id;
        SceneLoadMap loaded;
        BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
        // Loaded into a second, empty scene, so the connections counted there come from the model
        // and not from the brick that was saved.
        ASSERT_TRUE(other.scene->LoadFromStorageScene2(model, loaded, unplaced, unbuilt, *database, nullptr, nullptr));
        EXPECT_EQ(other.scene->GetStatistics().fieldConnections, test.scene->GetStatistics().fieldConnections) << id;
    }
}

// Not only where his feet hang over the edge.
TEST_F(Fitting, AFigureSitsAnywhereOnAPlate) {
    constexpr unsigned figure = 9031, rightLeg = 4022, leftLeg = 4024;
    BasicArray<BrickDatabase::Part> parts = database->GetBrick(figure)->parts;
    Matrix3D bent;
    // A quarter turn about X. It is multiplied from the right, so each leg bends about its own
    // origin and stays at the hip.
    bent.SetRotation({1, 0, 0}, -HalfPi);
    for (BrickDatabase::Part& part : parts)
        if (part.designID == rightLeg || part.designID == leftLeg)
            part.boneTransforms[0] = part.boneTransforms[0] * bent;
    TestScene test;
    ASSERT_TRUE(Add(test, PartsOf(*database->GetPrimitive(Ground)), {}));
    const auto countSeats = [&](float row) {
        // Rows are counted in knobs along Z and needn't be whole: row 0.2 is at -0.24 and row 7.2
        // at 5.36.
        return CountConnections(test, parts, At(3.5f * KnobPitch, 1, (row - 0.5f) * KnobPitch));
    };
    for (int row = 0; row < 8; ++row)
        EXPECT_EQ(countSeats(row + 0.2f), 2) << row;
    EXPECT_EQ(countSeats(7), 2) << "who sits in an older model falls off";
}

// Doors open and arms swing as far as their hinges let them, without bumping into what they hang on.
TEST_F(Fitting, HingesTurnFreely) {
    int hinges = 0;
    const auto turn = [&](const BrickDatabase::Part& still, const Field& stillField, const BrickDatabase::Part& moving,
                          const Field& movingField) {
        // The hinge in the coordinates of the assembly, about whose Y axis the other part is
        // turned.
        const Matrix3D hinge = still.boneTransforms[0] * stillField.frame;
        // Only asks whether the two fields still connect at this angle, whatever may be in the
        // way. The scene also looks for collisions, and where the two disagree the part bumps into
        // something.
        const auto isHinged = [&](const Matrix3D& turned) {
            return ConnectionField::Connects(stillField.field->TestConnection(
                hinge, *movingField.field, turned * moving.boneTransforms[0] * movingField.frame, nullptr));
        };
        // Most pairs of fields of an assembly have nothing to do with each other; only those that
        // are joined as the assembly is built are swung.
        if (stillField.field->GetFieldType() != ConnectionField::Hinge || !isHinged({}))
            return;
        ++hinges;
        TestScene test;
        ASSERT_TRUE(Add(test, {still}, {}));
        int angles = 0;
        // 36 angles; -180 is left out as it is the same as 180.
        for (int degrees = -170; degrees <= 180; degrees += 10) {
            Matrix3D rotation;
            rotation.SetRotation({0, 1, 0}, degrees * Pi / 180);
            // Goes into the frame of the hinge, turns there and goes back, so the part swings
            // about the hinge and not about the origin.
            const Matrix3D turned = hinge * rotation * Inverse(hinge);
            // The hinge itself doesn't allow this angle, so nothing is expected of it.
            if (!isHinged(turned))
                continue;
            ++angles;
            EXPECT_GT(CountConnections(test, {moving}, turned), 0)
                << moving.designID << " bumps into " << still.designID << " at " << degrees << " degrees";
        }
        EXPECT_GE(angles, 10) << moving.designID << " hardly turns on " << still.designID;
    };
    BasicArray<unsigned> designs;
    database->GetDesignIDs(designs);
    // Parts are told apart by their address, so two of the same design still meet. Each pair comes
    // up both ways round, with either part standing still.
    for (const unsigned id : designs)
        for (const BrickDatabase::Part& still : database->GetBrick(id)->parts)
            for (const BrickDatabase::Part& moving : database->GetBrick(id)->parts)
                if (&still != &moving)
                    ForEachField(*database->GetPrimitive(still.designID), [&](const Field& stillField) {
                        ForEachField(*database->GetPrimitive(moving.designID),
                                     [&](const Field& movingField) { turn(still, stillField, moving, movingField); });
                    });
    EXPECT_GT(hinges, 20);
}

// A smooth plate is tried at every place of the grid where a design, or an assembly, would be seen to be in it.
TEST_F(Fitting, NothingGoesWherePlasticIs) {
    const BasicArray<BrickDatabase::Part> plate = PartsOf(*database->GetPrimitive(1201));
    // Teeth reach between those of their partners however these are turned, so only what carries them can bump.
    const BasicArray<unsigned> toothed = {2501, 2503, 2504, 2506};
    // How deep a point of the surface must lie in the plate before the place counts as taken;
    // anything shallower may pass as touching.
    constexpr float unseenDepth = 0.07f, toothDepth = 0.11f;
    constexpr unsigned hips = 4021; // their axle lies in the legs, and is tried with the whole figure
    int tried = 0;
    const auto tryPlaces = [&](unsigned id, const BasicArray<BrickDatabase::Part>& parts) {
        // A set, because many points of the surface fall into the same place and it needs to be
        // tried only once.
        std::set<std::array<long, 3>> taken;
        const auto note = [&](const Vector3& point) {
            // The place of the plate around this point. Places are centred on multiples of 0.8
            // sideways, but begin at multiples of 0.32 in height, hence the 0.5: a height of 0.56
            // gives 1.25, so place 1, which reaches from 0.32 to 0.64.
            const std::array place{std::lround(point.x / KnobPitch), std::lround(point.y / 0.32f - 0.5f),
                                   std::lround(point.z / KnobPitch)};
            const Vector3 inPlate = point - Vector3(KnobPitch * place[0], 0.32f * place[1], KnobPitch * place[2]);
            const float fromSide = 0.4f - Max(Abs(inPlate.x), Abs(inPlate.z));
            // The plate is open from below: more than 0.12 from its sides and lower than 0.2 there
            // is nothing to bump into.
            const bool isInHollow = fromSide > 0.12f && inPlate.y < 0.2f;
            // The distance to the nearest face of the plate. A point 0.2 from the side and 0.24 up
            // is 0.08 below the top: enough to count for most designs, but not for the toothed
            // ones.
            const float depth = Min(fromSide, Min(inPlate.y, 0.32f - inPlate.y));
            if (!isInHollow && depth > (toothed.Contains(id) ? toothDepth : unseenDepth))
                taken.insert(place);
        };
        for (const BrickDatabase::Part& part : parts) {
            const Primitive& design = *database->GetPrimitive(part.designID);
            // The mesh is in the coordinates of the design, so it is moved by what the first bone
            // was moved. For a single design this changes nothing.
            const Matrix3D place = part.boneTransforms[0] * Inverse(design.bones[0].transform);
            for (const auto& [a, b, c] : TrianglesOf(design)) {
                // Steps of less than 0.05, finer than the depths above, so that large triangles
                // aren't missed between their corners. An edge of 0.12 gets 3 steps of 0.04. The 1
                // that is added keeps an edge without length from dividing by 0.
                const int alongB = static_cast<int>((b - a).Length() / 0.05f) + 1,
                          alongC = static_cast<int>((c - a).Length() / 0.05f) + 1;
                // Stays inside the triangle, where the shares of both edges add up to 1 at most,
                // and compares whole numbers to avoid rounding. With 2 and 4 steps and i = 1, j
                // goes up to 2, which is half of each edge.
                for (int i = 0; i <= alongB; ++i)
                    for (int j = 0; j * alongB <= (alongB - i) * alongC; ++j)
                        note(place.TransformPoint(a + (b - a) * (1.0f * i / alongB) + (c - a) * (1.0f * j / alongC)));
            }
        }
        TestScene test;
        ASSERT_TRUE(Add(test, parts, {})) << id;
        for (const auto& [x, y, z] : taken) {
            ++tried;
            EXPECT_EQ(CountConnections(test, plate, At(KnobPitch * x, 0.32f * y, KnobPitch * z)), -1)
                << id << " at " << x << ' ' << y << ' ' << z;
        }
    };
    ForEachDesign([&](const Primitive& design) {
        // Large ground plates are like the small one.
        if (design.geometryBounds.Size().x <= 10 && design.designID != hips)
            tryPlaces(design.designID, PartsOf(design));
    });
    BasicArray<unsigned> designs;
    database->GetDesignIDs(designs);
    // Single designs were tried above.
    for (const unsigned id : designs)
        if (database->GetBrick(id)->parts.Size() > 1)
            tryPlaces(id, database->GetBrick(id)->parts);
    EXPECT_GT(tried, 1000);
}

// The knobs that a design stands on neither show at its sides nor flicker in its top.
TEST_F(Fitting, NoKnobShowsThroughWhatStandsOnIt) {
    std::set<std::pair<float, float>> corners; // of a knob's top
    // Only the knobs reach above 0.4. Corners shared by several triangles come up repeatedly, and
    // the set keeps each once.
    for (const Triangle& triangle : TrianglesOf(*database->GetPrimitive(SmallPlate)))
        for (const Vector3& corner : triangle)
            if (corner.y > 0.4f)
                corners.insert({corner.x, corner.z});
    // With no corners the loops below would check nothing and pass.
    ASSERT_GE(corners.size(), 8u);
    ForEachDesign([&](const Primitive& design) {
        const std::vector<Triangle> triangles = TrianglesOf(design);
        ForEachField(design, [&](const Field& field) {
            if (field.field->GetFieldType() != ConnectionField::Planar || field.field->IsOddSide())
                return;
            const auto& face = static_cast<const ConnectionFieldPlanar&>(*field.field);
            for (int x = 1; x < face.GetWidth(); x += 2)
                for (int z = 1; z < face.GetHeight(); z += 2) {
                    // Knobs further in are surrounded by the design; only those along its edge
                    // could show at a side. With a width of 4 the last knob is at x = 3.
                    const bool isAtRim = x == 1 || z == 1 || x + 1 == face.GetWidth() || z + 1 == face.GetHeight();
                    // A row of cells has one more than the width, as both edges count: with a
                    // width of 4, x = 3 and z = 1 it is cell 8. Without capacity no knob goes in
                    // there.
                    if (!isAtRim || face.GetCells()[z * (face.GetWidth() + 1) + x].capacity == 0)
                        continue;
                    for (const auto& [cornerX, cornerZ] : corners) {
                        const Vector3 rim = field.frame.TransformPoint({0.4f * x + cornerX, 0.16f, 0.4f * z + cornerZ});
                        // Looks straight up from the edge of the knob's top. Nothing above gives
                        // 0, so the knob sticks out beside the design; a last hit within 0.005
                        // means that both tops lie in one plane and flicker.
                        ASSERT_GT(FindLastHit(triangles, rim, field.frame.GetAxisY()), 0.005f)
                            << NameOf(design) << ", knob " << x / 2 << ' ' << z / 2;
                    }
                }
        });
    });
}

TEST_F(Fitting, BeamsAreSolidToTheirEnds) {
    const BasicArray<BrickDatabase::Part> brick = PartsOf(*database->GetPrimitive(1001));
    for (const unsigned id : {2201, 2202, 2203, 2204, 2205, 2206}) {
        const Primitive& beam = *database->GetPrimitive(id);
        TestScene test;
        ASSERT_TRUE(Add(test, PartsOf(beam), {}));
        for (const float depth : {0.0f, 0.06f})
            for (const float x :
                 {beam.geometryBounds.minimum.x - 0.4f + depth, beam.geometryBounds.maximum.x + 0.4f - depth})
                EXPECT_EQ(CountConnections(test, brick, At(x, 0, 0)), depth > 0 ? -1 : 0)
                    << NameOf(beam) << " at " << x;
    }
}

// The plate at the end of a string moves as one with its knob, its hollow and what bumps into others.
TEST_F(Fitting, AFittingOfAFlexibleDesignHangsOnTheBoneNearestToIt) {
    int faces = 0;
    ForEachDesign([&](const Primitive& design) {
        if (design.bones.Size() < 2)
            return;
        for (const Primitive::Bone& bone : design.bones)
            for (const Primitive::CollisionVolume& volume : bone.collisionVolumes)
                EXPECT_LT(volume.sizes[0], 0.6f) << NameOf(design) << " bumps with something that doesn't bend with it";
        const RefPointer<BrickGeometry> mesh = database->QueryMaterialGeometry(design, 0);
        ForEachField(design, [&](const Field& field) {
            if (field.field->GetFieldType() != ConnectionField::Planar)
                return;
            ++faces;
            // The middle of the field's first cell, half a pitch from its corner both ways.
            const Vector3 middle = field.frame.TransformPoint({0.4f, 0, 0.4f});
            const auto distanceTo = [&](const Vector3& place) {
                // Measured from above only; the height doesn't count.
                return std::hypot(place.x - middle.x, place.z - middle.z);
            };
            // Gives a place within design.bones, so it can be compared with the addresses of the
            // bones below.
            const auto nearest = std::ranges::min_element(design.bones, {}, [&](const Primitive::Bone& bone) {
                return distanceTo(bone.transform.GetPosition());
            });
            const auto isTheField = [&](const RefPointer<ConnectionField>& other) {
                return other.Get() == field.field;
            };
            EXPECT_TRUE(std::ranges::any_of(nearest->connectionFields, isTheField)) << NameOf(design);
            // A box of another bone this close would stay behind when the fitting moves with its
            // own bone.
            for (const Primitive::Bone& bone : design.bones)
                for (const Primitive::CollisionVolume& volume : bone.collisionVolumes)
                    EXPECT_TRUE(&bone == nearest || volume.kind != volume.Box ||
                                distanceTo((bone.transform * volume.transform).GetPosition()) > 0.4f)
                        << NameOf(design);
            // Every vertex within half a pitch, and a little for rounding, must follow the nearest
            // bone alone. With a share of a second bone the fitting would be bent along with the
            // string.
            for (unsigned vertex = 0; vertex < mesh->positions.Size(); ++vertex) {
                if (distanceTo(mesh->positions[vertex]) > 0.401f)
                    continue;
                unsigned count;
                const BrickGeometry::FlexWeight* weights = mesh->GetFlexWeights(vertex, count);
                ASSERT_TRUE(count == 1 && &design.bones[weights[0].bone] == nearest) << NameOf(design) << " is dented";
            }
        });
    });
    EXPECT_GE(faces, 8);
}
}
