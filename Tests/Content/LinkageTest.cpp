/*
 * Builds small models of beams, pins, plates and rails in a CatalogueScene, then closes, turns or
 * slides their joints and checks where the elements end up. Linkage places beams and pins by the
 * middle of a hole or pin, and GetLine picks such a hole or pin as the feature to align. The
 * Aligning tests pass two features to Align and check the connection it makes; several also check
 * that the base kept its pose. The Turning tests turn a HeldJoint in small steps, while the
 * Sliding test pulls a body with a solver callback. The order of placing matters where an element
 * is later looked up by its index.
 */
#include "CatalogueScene.h"
#include "Model/StringPullSolverCallback.h"
#include "Support/SceneCheck.h"

// Turning and aligning models with joints.
namespace PLOQ {
namespace {
constexpr unsigned Ground = 1902, MiddleKnob = 1207, Beam5 = 2202, Pin = 2301, LongPin = 2302;
// Beams turn about Front, and pins are laid along it by a quarter turn about Up.
const Vector3 Up(0, 1, 0), Front(0, 0, 1);

// Layers of beams are 0.8 apart, at z = 0, 0.8 and 1.6, and a short pin that joins two of them has
// its middle halfway between, at 0.4 or 1.2. A pin at another depth misses one of the beams, and
// the linkage falls into pieces.
struct Linkage : CatalogueScene {
    // Beams and pins lie in upright layers; layer 0 is at z = 0.
    PrimitiveElement& AddBeam(unsigned design, const Vector3& firstHole, float degrees) {
        // The shift by -0.4 applies first, in the beam's own frame, and brings its first hole to
        // the origin, so that the turn goes about that hole. With the factors swapped, the hole
        // would leave its point at any angle but 0.
        return GetElement(Place(design, At(firstHole, Front, degrees) * At({0, -0.4f, 0})));
    }
    PrimitiveElement& AddPin(const Vector3& middle) { return GetElement(Place(Pin, At(middle, Up, 90))); }
    // A brick with a row of holes in layer 0 that begins at the origin.
    PrimitiveElement& AddHoles() {
        // The height of the holes can only be read from an element that exists, so the brick goes
        // in at the origin first and is then lowered by that height, which brings the holes to y =
        // 0.
        PrimitiveElement& holes = GetElement(Place(2106, {}));
        scene->ApplyPoses({{&holes, At({-0.4f, -GetHoleHeight(holes), 0})}});
        return holes;
    }
    static float GetHoleHeight(const PrimitiveElement& holes) {
        // Relies on the last field being one of the holes. The height is in the element's own
        // frame, so it stays the same after the brick has been moved.
        return holes.GetFields().Back()->GetTransformation().GetPosition().y;
    }
    // The same high above a ground plate, which it returns.
    PrimitiveElement& AddStand() {
        // AddHoles also puts the brick with the holes into the scene; here only the height is
        // kept, because the bottom of that brick now lies at -hole.y.
        const Vector3 hole(0, GetHoleHeight(AddHoles()), 0);
        // Five bricks of 0.96 reach 4.8 below the brick with the holes, and the ground's own 0.16
        // makes 4.96, so that the layers touch without a gap.
        for (int layer = 1; layer <= 5; ++layer)
            Place(1001, At({-0.4f, -hole.y - 0.96f * layer, 0}));
        return GetElement(Place(Ground, At({-0.4f, -hole.y - 4.96f, 0})));
    }
};

// The nearest of the element's holes or pins, at this part of its length.
Scene::Feature GetLine(PrimitiveElement& element, const Vector3& point, float part) {
    // Stays as it is made here when the element has no fields.
    Scene::Feature nearest;
    float nearestDistance = MaxFloat;
    for (const RefPointer<ConnectionField>& field : element.GetFields()) {
        // The cast is unchecked, so GetLine is only for elements whose fields are all lines, such
        // as beams and pins.
        const float length = static_cast<const ConnectionFieldLineHelper&>(*field).GetLength();
        // A line starts at its field's origin and runs along the field's y axis, so its middle is
        // half the length up. Comparing middles in world space lets a test name a hole by the
        // point where it lies in the scene.
        const Vector3 middle =
            (element.GetWorldTransform() * field->GetTransformation()).TransformPoint({0, length / 2, 0});
        // Of two lines equally far away, the earlier field wins.
        if (Vector3::Distance(middle, point) < nearestDistance) {
            nearestDistance = Vector3::Distance(middle, point);
            nearest = {&element, field.Get(), 0, At({0, part * length, 0})};
        }
    }
    return nearest;
}
}

TEST(Aligning, APlateSwingsOntoASecondKnob) {
    // Both ways are 4 long, as 3.2 * 3.2 + 2.4 * 2.4 = 16, which is five knob distances of 0.8.
    // That is why knob 5 of the plate can reach the second knob while knob 0 stays on the first.
    const struct {
        const char* name;
        Vector3 way; // from the first knob to the second
    } cases[] = {{"in a row", {4, 0, 0}}, {"on a diagonal", {3.2f, 0, 2.4f}}};
    for (const auto& c : cases)
        for (const float degrees : {-70.0f, 25.0f, 100.0f}) {
            SCOPED_TRACE(testing::Message() << c.name << ", from " << degrees);
            CatalogueScene test;
            PrimitiveElement& ground = GetElement(test.Place(Ground, {}));
            const Vector3 first(4, 0.16f, 5.6f);
            test.Place(MiddleKnob, At(first));
            PrimitiveElement& second = GetElement(test.Place(MiddleKnob, At(first + c.way)));
            // The plate's origin is over the first knob, so the degrees swing it about that knob
            // and it stays attached at every starting angle.
            PrimitiveElement& plate = GetElement(test.Place(1105, At(first + Vector3(0.4f, 0.32f, 0), Up, degrees)));
            EXPECT_TRUE(test.Align(GetKnob(plate, Face::Bottom, 5), GetKnob(second, Face::Top)));
            EXPECT_TRUE(plate.GetConnections().Contains(&second));
            // The ground was placed without any shift or turn, so it must still have the identity
            // pose: the plate has to do the moving.
            EXPECT_TRUE(IsNear(ground.GetWorldTransform(), Matrix3D()));
            EXPECT_TRUE(test.ComesBackFromItsFile());
        }
}

TEST(Aligning, AHingePlateComesDownOnKnobs) {
    for (const float degrees : {5.0f, 10.0f, 30.0f, 45.0f, 60.0f, 85.0f})
        for (const int column : {0, 1}) {
            SCOPED_TRACE(testing::Message() << "from " << degrees << " by knob " << column);
            CatalogueScene test;
            PrimitiveElement& ground = GetElement(test.Place(Ground, {}));
            test.Place(3103, At({0, 0.16f, 0}));
            // The right factor sets the lid 0.16 below the hinge axis and 0.8 beyond it, and the
            // left one lifts it about that axis, at y = 0.32 and z = 0.8. At 0 degrees its origin
            // would be at y = 0.16 and z = 1.6, flat on the ground's knobs in row 2, the row it is
            // aligned with below.
            PrimitiveElement& lid =
                GetElement(test.Place(3104, At({0, 0.32f, 0.8f}, {1, 0, 0}, -degrees) * At({0, -0.16f, 0.8f})));
            EXPECT_TRUE(test.Align(GetKnob(lid, Face::Bottom, column), GetKnob(ground, Face::Top, column, 2)));
            // Once the knobs hold the lid, the hinge can't turn any more, and ground, hinge and
            // lid count as one rigid element.
            EXPECT_EQ(test.scene->GetStatistics().rigidElements, 1u);
        }
}

TEST(Aligning, TwoArmsCloseATriangleAndLeaveTheGroundLevel) {
    for (const float alongPin : {0.1f, 0.5f, 0.9f})
        for (const float alongHole : {0.0f, 0.5f, 1.0f}) {
            SCOPED_TRACE(testing::Message() << "clicked at " << alongPin << " and " << alongHole);
            Linkage test;
            PrimitiveElement& ground = test.AddStand();
            const Matrix3D level = ground.GetWorldTransform();
            // Both arms have 3.2 between their end holes and stand 3.2 apart. The left one is in
            // layer 0.8 and the right one in layer 1.6, so they can cross the same space without
            // colliding.
            test.AddBeam(Beam5, {0, 0, 0.8f}, 90);
            test.AddPin({0, 0, 0.4f});
            PrimitiveElement& tip = test.AddPin({0, 3.2f, 1.2f});
            PrimitiveElement& right = test.AddBeam(Beam5, {3.2f, 0, 1.6f}, 90);
            // The long pin has to reach from the stand in layer 0 to the right arm in layer 1.6,
            // past the layer of the left arm.
            test.Place(LongPin, At({3.2f, 0, 0.4f}, Up, -90));
            EXPECT_TRUE(
                test.Align(GetLine(tip, {0, 3.2f, 1.6f}, alongPin), GetLine(right, {3.2f, 3.2f, 1.6f}, alongHole)));
            // Three sides of 3.2 make an equilateral triangle, so its tip is at x = 1.6 and y =
            // 1.6 * sqrt(3), about 2.77. The depth stays 1.2 wherever the pin and the hole were
            // clicked, so the clicked parts must not shift the pin along its axis.
            EXPECT_TRUE(IsNear(tip.GetWorldTransform().GetPosition(), Vector3(1.6f, 1.6f * Sqrt(3.0f), 1.2f), 0.01f));
            EXPECT_TRUE(tip.GetConnections().Contains(&right));
            EXPECT_TRUE(IsNear(ground.GetWorldTransform(), level));
        }
}

TEST(Aligning, TheLowestOfEqualsStays) {
    for (const bool isPinBelow : {true, false})
        for (const bool isPinFirst : {true, false}) {
            SCOPED_TRACE(testing::Message() << "pin " << (isPinBelow ? "below" : "above") << ", first: " << isPinFirst);
            Linkage test;
            PrimitiveElement& base = test.AddHoles();
            const Matrix3D standing = base.GetWorldTransform();
            // The chain goes from the base to a lying beam and on to an upright arm, and the long
            // pin has to close it. The ends to be joined are 4.8 apart along the base, which two
            // beams of 3.2 can span, as 3.2 + 3.2 = 6.4.
            test.AddBeam(Beam5, {0, 0, 0.8f}, 0);
            test.AddPin({0, 0, 0.4f});
            PrimitiveElement& arm = test.AddBeam(Beam5, {3.2f, 0, 1.6f}, 90);
            test.AddPin({3.2f, 0, 1.2f});
            const Vector3 below(4.8f, 0, 0), above(3.2f, 3.2f, 1.6f);
            // The pin starts out either in the base, pointing to the front, or in the top hole of
            // the arm, pointing back. Its turn about Up changes sign with the side, so that its
            // free end points to the layer of the other hole.
            PrimitiveElement& pin = GetElement(
                test.Place(LongPin, isPinBelow ? At(below + Front * 0.4f, Up, -90) : At(above - Front * 0.4f, Up, 90)));
            // The point 1.2 away from the pin's own layer picks the line on its free side rather
            // than the one already in a hole.
            const Scene::Feature onPin = GetLine(pin, isPinBelow ? below + Front * 1.2f : above - Front * 1.2f, 0.75f),
                                 inHole = isPinBelow ? GetLine(arm, above, 0.5f) : GetLine(base, below, 0.5f);
            // Both orders must give the same result: which element stays may not depend on which
            // feature is named first.
            EXPECT_TRUE(isPinFirst ? test.Align(onPin, inHole) : test.Align(inHole, onPin));
            EXPECT_TRUE(pin.GetConnections().Contains(&arm) && pin.GetConnections().Contains(&base));
            EXPECT_TRUE(IsNear(base.GetWorldTransform(), standing));
        }
}

TEST(Aligning, ABeamThatLiesStaysBelowArmsThatStandOrLeanOnIt) {
    constexpr unsigned beam7 = 2203, beam9 = 2204;
    for (const float degrees : {90.0f, 60.0f})
        for (const bool isPinFirst : {true, false}) {
            SCOPED_TRACE(testing::Message() << "an arm at " << degrees << ", pin first: " << isPinFirst);
            Linkage test;
            PrimitiveElement& base = test.AddBeam(beam9, {0, 0, 0}, 0);
            const Matrix3D lying = base.GetWorldTransform();
            // The last hole of the left arm, worked out by the same turn that AddBeam uses; seven
            // holes have 4.8 between the first and the last.
            const Vector3 end = At({}, Front, degrees).TransformPoint({4.8f, 0, 0});
            test.AddBeam(beam7, {0, 0, 0.8f}, degrees);
            test.AddPin({0, 0, 0.4f});
            PrimitiveElement& tip = test.AddPin(end + Front * 1.2f);
            // The base has 6.4 between its end holes and each arm 4.8, so the arms can meet, as
            // 4.8 + 4.8 is more than 6.4.
            PrimitiveElement& right = test.AddBeam(beam7, {6.4f, 0, 1.6f}, 90);
            test.Place(LongPin, At({6.4f, 0, 0.4f}, Up, -90));
            const Scene::Feature onPin = GetLine(tip, end + Front * 1.6f, 0.5f),
                                 inHole = GetLine(right, {6.4f, 4.8f, 1.6f}, 0.5f);
            EXPECT_TRUE(isPinFirst ? test.Align(onPin, inHole) : test.Align(inHole, onPin));
            EXPECT_TRUE(tip.GetConnections().Contains(&right));
            EXPECT_TRUE(IsNear(base.GetWorldTransform(), lying));
        }
}

TEST(Aligning, BeamsInLineCloseATriangleWhicheverEndIsFirst) {
    constexpr unsigned beam3 = 2201, beam7 = 2203, beam9 = 2204;
    const struct {
        unsigned first, second, last;
    } rows[] = {{Beam5, Beam5, Beam5}, {beam9, beam3, beam9}, {beam9, Beam5, beam7}};
    // The distance between the first and last hole. It needs design numbers that follow each other
    // from beam3 on, each beam 1.6 longer than the one before: Beam5 gives 1.6 * 2 = 3.2.
    const auto getLength = [](unsigned beam) { return 1.6f * static_cast<float>(beam - beam3 + 1); };
    for (const auto& row : rows)
        for (const bool isPinFirst : {true, false}) {
            SCOPED_TRACE(testing::Message() << row.first << row.second << row.last << ", pin first: " << isPinFirst);
            Linkage test;
            // The beams start stretched out in one line, where a small turn of a joint hardly
            // brings the ends nearer to each other. In each row the longest side is shorter than
            // the other two together, such as 6.4 against 3.2 + 4.8, so that a triangle exists.
            const float second = getLength(row.first), last = second + getLength(row.second),
                        end = last + getLength(row.last);
            test.AddBeam(row.first, {0, 0, 0}, 0);
            test.AddBeam(row.second, {second, 0, 0.8f}, 0);
            PrimitiveElement& beam = test.AddBeam(row.last, {last, 0, 1.6f}, 0);
            test.AddPin({second, 0, 0.4f});
            test.AddPin({last, 0, 1.2f});
            PrimitiveElement& pin = GetElement(test.Place(LongPin, At({0, 0, 0.4f}, Up, -90)));
            const Scene::Feature onPin = GetLine(pin, {0, 0, 1.6f}, 0.75f),
                                 inBeam = GetLine(beam, {end, 0, 1.6f}, 0.5f);
            EXPECT_TRUE(isPinFirst ? test.Align(onPin, inBeam) : test.Align(inBeam, onPin));
            EXPECT_TRUE(pin.GetConnections().Contains(&beam));
        }
}

TEST(Turning, ACrankOnAPinLeavesTheGroundLevel) {
    Linkage test;
    PrimitiveElement& ground = test.AddStand();
    const Matrix3D level = ground.GetWorldTransform();
    PrimitiveElement& crank = test.AddBeam(2201, {0, 0, 0.8f}, 60);
    test.AddBeam(2201, {3.2f, 0, 0.8f}, 60);
    // The crank's far hole: 1.6 at 60 degrees gives x = 0.8 and y = 0.8 * sqrt(3). With the second
    // crank 3.2 beside it and a beam of 3.2 on top, the four sides form a parallelogram that can
    // swing.
    const Vector3 tip(0.8f, 0.8f * Sqrt(3.0f), 0);
    test.AddBeam(Beam5, tip + Front * 1.6f, 0);
    PrimitiveElement& pin = test.AddPin({0, 0, 0.4f});
    for (const Vector3& place : {Vector3(3.2f, 0, 0.4f), tip + Front * 1.2f, tip + Vector3(3.2f, 0, 1.2f)})
        test.AddPin(place);
    const Vector3 before = crank.GetWorldTransform().GetAxisX();
    HeldJoint joint(crank, pin);
    for (int i = 0; i < 8; ++i)
        EXPECT_TRUE(joint.Turn(5));
    EXPECT_TRUE(IsNear(ground.GetWorldTransform(), level));
    // The smaller the cosine, the greater the turn, so this asks for more than 20 of the 40
    // degrees that the eight turns add up to.
    EXPECT_LT(Vector3::Dot(before, crank.GetWorldTransform().GetAxisX()), Cos(20 * Degree));
    EXPECT_FALSE(joint->GetMovedBodies().Contains(ground.GetRigidElement()));
    EXPECT_TRUE(joint->GetMovedBodies().Contains(crank.GetRigidElement()));
    EXPECT_TRUE(test.ComesBackFromItsFile());
}

TEST(Turning, LongScissorsFollowAnyOfTheirJoints) {
    constexpr int stages = 16;
    constexpr float degrees = 40;
    // Two beams of 3.2 cross at their middles in each stage, so a stage is 2 * half wide and rise
    // high, about 2.45 by 2.06 at 40 degrees.
    const float half = 1.6f * Cos(degrees * Degree), rise = 3.2f * Sin(degrees * Degree);
    for (const int turnedStage : {0, stages / 2}) {
        Linkage test;
        PrimitiveElement *beam = nullptr, *pin = nullptr;
        for (int stage = 0; stage < stages; ++stage) {
            PrimitiveElement& rear = test.AddBeam(Beam5, {-half, stage * rise, 0}, degrees);
            test.AddBeam(Beam5, {half, stage * rise, 0.8f}, 180 - degrees);
            PrimitiveElement& middle = test.AddPin({0, (stage + 0.5f) * rise, 0.4f});
            // The pins at both sides join a stage to the one below it, so the lowest stage has
            // none.
            if (stage > 0)
                for (const float x : {-half, half})
                    test.AddPin({x, stage * rise, 0.4f});
            if (stage == turnedStage) {
                beam = &rear;
                pin = &middle;
            }
        }
        // If a pin had missed its holes, the stages would fall into several hinged elements, and
        // the turns below would prove nothing.
        ASSERT_EQ(test.scene->GetStatistics().hingedElements, 1u);
        HeldJoint joint(*beam, *pin);
        for (int i = 0; i < 3; ++i)
            EXPECT_TRUE(joint.Turn(2)) << "at stage " << turnedStage;
        // An error at one joint could add up over the 16 stages, so the whole chain has to stay
        // closed.
        EXPECT_LT(test.GetGap(), 0.001f);
    }
}

TEST(Turning, AShortCrankDrivesALongArm) {
    CatalogueScene test;
    test.Place(Ground, {});
    for (const float z : {0.0f, 4.0f})
        test.Place(MiddleKnob, At({0, 0.16f, z}));
    // Both arms run along x from the two middle knobs, and a rod joins them two knobs further on.
    PrimitiveElement& knob = *test.scene->GetPrimitiveElements()[1];
    PrimitiveElement& crank = GetElement(test.Place(1103, At({0.4f, 0.48f, 0})));
    test.Place(1106, At({0.4f, 0.48f, 4}));
    PrimitiveElement* tip = nullptr;
    // Each plate starts 3.2 further on and they alternate between two heights, 0.32 apart, so that
    // neighbours overlap and clamp each other into one stiff arm. The last one begins 42.4 from
    // the pivot, while the rod pushes only 1.6 from it.
    for (int i = 1; i <= 13; ++i)
        tip = &GetElement(test.Place(1106, At({0.4f + 3.2f * i + 0.8f, i % 2 == 0 ? 1.12f : 0.8f, 4})));
    // The rod lies across at x = 2, which is 1.6 from both pivots, and spans the 4 between the
    // arms. Knobs, arms and rod make a parallelogram, so the long arm turns by the same angle as
    // the crank.
    test.Place(1105, At({2, 0.8f, 4}, Up, 90));
    // The four joints of the parallelogram: each arm on its knob, and the rod on each arm.
    ASSERT_EQ(test.scene->GetStatistics().rigidConnections, 4u);
    HeldJoint joint(crank, knob);
    for (int i = 0; i < 5; ++i)
        EXPECT_TRUE(joint.Turn(2));
    EXPECT_NEAR(Vector3::Dot(tip->GetWorldTransform().GetAxisX(), knob.GetWorldTransform().GetAxisX()),
                Cos(10 * Degree), 0.001f);
}

TEST(Sliding, ACarriageStopsAtTheEndsOfItsTrack) {
    const struct {
        const char* name;
        int railCount;
        // The carriage's middle is 0.4 along its own x axis, so turning it round needs another
        // start for the same place. Across two rails, 5.6 + 0.4 and 6.4 - 0.4 both put the middle
        // at x = 6, right on the seam.
        Matrix3D start;
    } cases[] = {
        {"on one rail", 1, At({2.4f, 0.32f, 0})},
        {"the other way round", 1, At({2.4f, 0.32f, 0}, Up, 180)},
        {"across two rails", 2, At({5.6f, 0.32f, 0})},
        {"across two rails, the other way round", 2, At({6.4f, 0.32f, 0}, Up, 180)},
    };
    for (const auto& c : cases)
        for (const float way : {-20.0f, 20.0f}) {
            SCOPED_TRACE(testing::Message() << c.name << ", pulled by " << way);
            CatalogueScene test;
            test.Place(Ground, At({0, -0.16f, 0}));
            for (int i = 0; i < c.railCount; ++i)
                test.Place(3201, At({6.4f * i, 0, 0}));
            PrimitiveElement& carriage = GetElement(test.Place(3202, c.start));
            RigidElement& body = *carriage.GetRigidElement();
            const RefPointer<StringPullSolverCallback> pull = test.scene->CreateStringPullSolverCallback();
            // A target 20 away is beyond both ends of even the longer track, so only the track
            // itself can stop the carriage.
            pull->CreateAnchor(body, {}, c.start, {&body})->SetTargetTransform(At({way, 0, 0}) * c.start);
            for (int i = 0; i < 200; ++i)
                test.scene->StepSolver(1);
            test.scene->EndSolver(true);
            // Its middle is 0.6 beyond the end then.
            const Vector3 middle = carriage.GetWorldTransform().TransformPoint({0.4f, 0, 0});
            // The track begins at x = -0.4 and ends at 6.4 * railCount - 0.4, so the middle comes
            // to rest at -1 on one side and, on a single rail, at 6 + 0.6 = 6.6 on the other.
            EXPECT_TRUE(IsNear(middle, Vector3(way < 0 ? -1 : 6.4f * c.railCount + 0.2f, 0.32f, 0), 0.01f));
            test.scene->ReseatBricks({{}, {{&carriage, &carriage, nullptr, nullptr, {}}}});
            EXPECT_EQ(test.scene->GetStatistics().hingedElements, 1u) << "its joint is found again";
        }
}
}
