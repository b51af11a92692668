/*
 * Builds small scenes from catalogue designs, changes them and checks that the bricks end up
 * placed and joined as before. The edits in WaysBack are shared: the first tests run each of them
 * for every angle or design, in a new scene each time, so nothing is carried over from one run to
 * the next. The later tests each look at one rule about lifting, dropping, turning or opening.
 */
#include "CatalogueScene.h"
#include "Support/SceneCheck.h"
#include <functional>

// Whatever the scene has allowed, it takes back.
namespace PLOQ {
// Each edit gets a scene and a brick that stands in it, and must leave the scene as it found it.
// The edits check little themselves; the calling test compares places, connections or counts
// afterwards.
static const struct {
    const char* name;
    std::function<void(CatalogueScene&, Brick&)> edit;
} WaysBack[] = {
    {"saved and opened", [](CatalogueScene& test, Brick&) { EXPECT_TRUE(test.ComesBackFromItsFile()); }},
    {"deleted and brought back",
     [](CatalogueScene& test, Brick& brick) {
         // The array holds references, so the brick stays alive between its removal from the scene
         // and its return.
         const BasicArray<RefPointer<Brick>> bricks{&brick};
         test.scene->DeleteBricks(bricks);
         test.scene->InsertBricks(bricks);
     }},
    {"lifted and let go",
     [](CatalogueScene& test, Brick& brick) {
         const RefPointer<Scene> hand = test.brickConnect->NewScene();
         // A failed ASSERT leaves only this lambda. The calling test still goes on to its own
         // checks.
         ASSERT_TRUE(test.scene->MovePartsTo(brick.GetParts(), *hand));
         test.scene->MergeScene(*hand, test.scene->FindFormerPlacement(*hand));
     }},
    {"moved and moved back",
     [](CatalogueScene& test, Brick&) {
         Scene::Poses before;
         test.scene->GetAllElementPoses(before);
         // All elements are moved by the same 8, not just those of the given brick, so their
         // places relative to each other stay the same.
         Scene::Poses away = before;
         for (ElementPose& pose : away)
             pose.transform = At({8, 0, 0}) * pose.transform;
         test.scene->ApplyPoses(away);
         // Shows that the poses were really applied. Otherwise going back to `before` would prove
         // nothing.
         EXPECT_TRUE(IsNear(away[0].element->GetWorldTransform(), away[0].transform));
         test.scene->ApplyPoses(before);
     }},
};

// At some angles a wall of the plate comes so near the brick's other knob that nobody could put it there.
TEST(WayBack, APlateThatWasTurnedOnItsKnobStaysOnIt) {
    // Counts the places that a fresh plate is refused. At least one is needed, or the test would
    // no longer cover the case it is written for.
    int blockedCount = 0;
    for (const float degrees : {-206.0f, -63.0f, 20.0f, 63.0f, 206.0f})
        for (const auto& [name, edit] : WaysBack) {
            SCOPED_TRACE(testing::Message() << name << " at " << degrees);
            CatalogueScene test;
            Brick &brick = test.Place(2103, {}), &plate = test.Place(1407, At({0.8f, 0.96f, 0}));
            // An angle that the joint doesn't reach is left out, as there is no turned plate to
            // bring back.
            if (!HeldJoint(GetElement(plate), GetElement(brick)).Turn(degrees))
                continue;
            const Matrix3D place = GetElement(plate).GetWorldTransform();
            // The same brick alone in a second scene, where the plate is put straight to its
            // turned place. The answer is only counted, since it may differ from angle to angle.
            CatalogueScene byHand;
            byHand.Place(2103, {});
            blockedCount += !byHand.TryPlace(1407, place);

            edit(test, plate);
            EXPECT_TRUE(IsNear(GetElement(plate).GetWorldTransform(), place));
            // The right place is not enough: a plate can lie on the knob without being joined to
            // it.
            EXPECT_TRUE(GetElement(plate).GetConnections().Contains(&GetElement(brick)));
            EXPECT_TRUE(IsSound(*test.scene));
        }
    EXPECT_GT(blockedCount, 0) << "the angles no longer show the fault";
}

// A pull may leave any link as far apart as its fields allow.
TEST(WayBack, AStretchedStringStaysInOnePiece) {
    for (const unsigned design : {3801, 3802, 3803, 9052})
        for (const auto& [name, edit] : WaysBack) {
            SCOPED_TRACE(testing::Message() << design << ", " << name);
            CatalogueScene test;
            Brick& brick = test.Place(design, {});
            const unsigned connections = test.scene->GetStatistics().primitiveConnections;
            Scene::Poses poses;
            test.scene->GetAllElementPoses(poses);
            // In order of x, each element is moved 0.039 further than the one before: 0, 0.039,
            // 0.078 and so on. Unsorted, neighbours could be torn apart by several times that
            // much.
            std::ranges::sort(poses, {}, [](const ElementPose& pose) { return pose.transform.GetPosition().x; });
            for (unsigned i = 0; i < poses.Size(); ++i)
                poses[i].transform = At({0.039f * i, 0, 0}) * poses[i].transform;
            test.scene->ApplyPoses(poses);
            edit(test, brick);
            EXPECT_EQ(test.scene->GetStatistics().primitiveConnections, connections);
        }
}

// No tool puts it there, but files have such strings.
TEST(WayBack, AStringThatRunsThroughBricksComesBack) {
    for (const unsigned design : {3801, 3802, 3803, 9052})
        for (const auto& [name, edit] : WaysBack) {
            SCOPED_TRACE(testing::Message() << design << ", " << name);
            CatalogueScene test;
            // Off only while bricks are put where the string runs. The edit itself runs with the
            // checks on and has to accept the overlap that is already there.
            test.scene->physicsChecks = false;
            test.Place(1001, At({2.2f, -0.3f, 0}));
            Brick& brick = test.Place(design, {});
            test.Place(1101, At({3.4f, -0.2f, 0}));
            test.Place(3802, At({4.6f, -0.2f, 4}, {0, 1, 0}, 90));
            test.scene->physicsChecks = true;
            edit(test, brick);
            // The string and the three bricks around it. None may be dropped on the way.
            EXPECT_EQ(test.scene->GetBricks().Size(), 4u);
        }
}

TEST(WayBack, EachPartIsEitherInTheHandOrInTheModel) {
    CatalogueScene test;
    Brick &figure = test.Place(9031, {}), &brick = test.Place(1009, At({8, 0, 0}));
    const unsigned connections = test.scene->GetStatistics().primitiveConnections;
    // One part of a figure that has more, and the only part of a brick. The figure stays behind
    // incomplete, while nothing of the brick does.
    const BasicArray<RefPointer<Part>> lifted{figure.GetParts().Back(), &brick.GetPart(0)};
    const RefPointer<Scene> hand = test.brickConnect->NewScene();
    ASSERT_TRUE(test.scene->MovePartsTo(lifted, *hand));
    BasicArray<RefPointer<Part>> parts;
    hand->GetParts(parts);
    EXPECT_EQ(parts, lifted);
    test.scene->GetParts(parts);
    EXPECT_EQ(parts.Size(), figure.GetPartCount() - 1);

    test.scene->MergeScene(*hand, test.scene->FindFormerPlacement(*hand));
    // The part must rejoin the figure it came from; as a brick of its own it would make three.
    EXPECT_EQ(test.scene->GetBricks().Size(), 2u);
    EXPECT_EQ(test.scene->GetStatistics().primitiveConnections, connections);
}

// Half a knob aside, only the tube in the middle of a round brick finds a knob; the other places have none.
TEST(WayBack, WhatIsDroppedOnAKnobIsJoinedWithItAtOnce) {
    for (const unsigned design : {1402, 1410, 3501}) {
        CatalogueScene test, hand;
        test.Place(1901, {});
        hand.Place(design, {});
        test.scene->BeginPlacement(*hand.scene);
        Placement dropped;
        // SnapNear fills `dropped`, which MergeScene then applies. The single connection counted
        // below shows that the merge joins the brick as well as placing it.
        ASSERT_TRUE(test.scene->SnapNear(At({1.2f, 0.16f, 1.2f}), 0.0001f, dropped)) << design;
        test.scene->MergeScene(*hand.scene, dropped);
        EXPECT_EQ(test.scene->GetStatistics().primitiveConnections, 1u) << design;
        EXPECT_TRUE(IsSound(*test.scene) && test.ComesBackFromItsFile()) << design;
    }
}

// Whoever takes the cover off brings the knob back.
TEST(WayBack, NothingGoesWhereACoveredKnobIs) {
    // A box 0.1 high. Set down at 0.34 it lies just above 0.32, where brick and plate meet, and so
    // inside the covered knob.
    const RefPointer<Primitive> crumb = MakeDesign(75000, {-0.05f, 0, -0.05f, 0.05f, 0.1f, 0.05f}, {});
    CatalogueScene test;
    test.Place(1101, {});
    test.Place(1009, At({0, 0.32f, 0}));
    EXPECT_FALSE(test.Add(crumb.Get(), At({0, 0.34f, 0})));
    EXPECT_TRUE(test.Add(crumb.Get(), At({2.4f, 0.34f, 0}))) << "the hollow has room where there is no knob";
}

TEST(WayBack, NothingIsTurnedToWhereACoveredKnobIs) {
    // A slope on one knob swings its free end towards a shrub, whose round foot leaves the knobs under it half open.
    CatalogueScene test;
    const Brick &jumper = test.Place(1207, At({-0.4f, 0, 0})), &slope = test.Place(1311, At({0, 0.32f, 0}));
    test.Place(1107, At({0.9f, 0, 0.9f}));
    Brick& shrub = test.Place(3503, At({0.9f, 0.32f, 0.9f}));
    HeldJoint joint(GetElement(slope), GetElement(jumper));
    int degrees = 0;
    // Goes on degree by degree until something is in the way. The limit of 360 ends the loop if
    // nothing is.
    while (degrees < 360 && joint.Turn(1))
        ++degrees;
    EXPECT_GT(degrees, 10) << "its own knob is not in its way";
    // The slope keeps the angle at which it was stopped, and the file must open with it.
    test.scene->DeleteBricks({&shrub});
    EXPECT_TRUE(test.ComesBackFromItsFile());
}

// Places are rounded whenever bricks are moved.
TEST(WayBack, BricksThatStandFlushOpenAgainThoughTheyAreAHairTooClose) {
    // At 1.58 the two volumes just touch. At 1.5795 the overlap still passes as rounding, but at
    // 1.57 the file must be refused.
    for (const auto& [overlap, opens] : {std::pair(0.0005f, true), {0.01f, false}}) {
        CatalogueScene test;
        test.Place(1007, {});
        // The volumes lie 0.01 inside the faces.
        Brick& other = test.Place(1007, At({1.58f, 0.1f, 0}));
        test.scene->ApplyPoses({{&GetElement(other), At({1.58f - overlap, 0.1f, 0})}});
        EXPECT_EQ(bool(test.ComesBackFromItsFile()), opens) << overlap;
    }
}

TEST(WayBack, ADoorThatIsAjarStopsWhereItsHingeIsFoundAgain) {
    for (const float goal : {135.0f, 0.0f}) {
        CatalogueScene test;
        const Brick& door = test.Place(9021, {});
        HeldJoint hinge(*door.GetPart(1).GetElements()[0], GetElement(door));
        // Finds out which way the door opens. If it is the positive way, the angle goes 10, 0 and
        // stays at 0; if the negative, it stays at 0 and then goes to -10 and -20.
        ASSERT_TRUE(hinge.Turn(10) && hinge.Turn(-10) && hinge.Turn(-10));
        const float opening = Abs(hinge->GetHingeAngle()) > Degree ? -1 : 1;
        // Turn takes a difference, not a goal. From -20 to -0.2 it has to be 19.8.
        ASSERT_TRUE(hinge.Turn(opening * 0.2f - hinge->GetHingeAngle() / Degree));
        EXPECT_NEAR(hinge->GetHingeAngle() / Degree, opening * 0.2f, 0.001f);
        EXPECT_TRUE(hinge.Turn(opening * goal - hinge->GetHingeAngle() / Degree));
        // The hinge ends at 110. A turn towards 135 still succeeds, but stops there.
        EXPECT_NEAR(hinge->GetHingeAngle() / Degree, opening * Min(goal, 110), 0.001f);
        EXPECT_TRUE(test.ComesBackFromItsFile()) << goal;
    }
}
}
