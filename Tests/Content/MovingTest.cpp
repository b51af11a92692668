/*
 * Moves bricks the way a user would and checks that they arrive, connect and stay whole. Rigid
 * bricks are brought together by MoveTogether or by a click pull along a ray of sight, and the
 * joints of assemblies are turned through their full range. Hoses, strings and chains are rows of
 * bones: GetBodies lists their bodies in order, so that one end can be anchored and pulled while
 * the rest follows. A pull is created from the scene, given its anchors and stepped with
 * StepSolver; connections are committed while it still runs, and EndSolver comes last where a test
 * goes on to use the scene.
 */
#include "CatalogueScene.h"
#include "Model/ClickPullSolverCallback.h"
#include "Model/StringPullSolverCallback.h"
#include "Support/SceneCheck.h"
#include <map>

namespace PLOQ {
TEST(MovingBricks, SnapOntoEachOtherFromAnywhere) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    const struct {
        const char* name;
        unsigned moving, standing;
        // Knobs are 0.8 apart and a full brick is 0.96 high. The single knob sits in the middle of
        // its plate, 0.4 from the origin, so the brick on it is shifted by 0.4 and only 0.32 up.
        Vector3 place; // of the moving one
    } cases[] = {
        {"2 x 2 on 2 x 2", 1007, 1007, {0, 0.96f, 0}},
        {"2 x 4 on 2 x 2", 1009, 1007, {0, 0.96f, 0}},
        {"2 x 4 on a single one", 1009, 1207, {0.4f, 0.32f, 0}},
    };
    for (const auto& c : cases)
        for (const float turn : {0.0f, 0.4f, -0.7f}) {
            TestScene test;
            const Brick* standing = test.Add(database->GetPrimitive(c.standing), {});
            Matrix3D start;
            start.SetRotation({1, 2, 0}, turn);
            start.SetPosition({6, 4, -3});
            const Brick* moving = test.Add(database->GetPrimitive(c.moving), start);
            ASSERT_TRUE(standing && moving);
            ASSERT_TRUE(test.scene->MoveTogether(GetKnob(GetElement(*moving), Face::Bottom),
                                                 GetKnob(GetElement(*standing), Face::Top)));
            PhysicsScene::StepResult result = PhysicsScene::Running;
            // There is no limit on the steps: the loop relies on the solver ending with success or
            // failure.
            while (result == PhysicsScene::Running)
                result = test.scene->StepSolver(1);
            EXPECT_EQ(result, PhysicsScene::Succeeded) << c.name << ", " << turn;
            EXPECT_TRUE(IsNear(GetElement(*moving).GetWorldTransform().GetPosition(), c.place)) << c.name;
            EXPECT_TRUE(GetElement(*standing).GetConnections().Contains(&GetElement(*moving))) << c.name;
        }
}

TEST(MovingBricks, AreConnectedByThePointer) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    for (const unsigned design : {1007, 1009})
        for (const float turn : {0.0f, 0.3f}) {
            TestScene test;
            ASSERT_TRUE(test.Add(database->GetPrimitive(1007), {}));
            Matrix3D start;
            start.SetRotationAboutY(turn);
            start.SetPosition({6, 0, 0});
            const Brick* brick = test.Add(database->GetPrimitive(design), start);
            ASSERT_TRUE(brick);
            RigidElement& body = *GetElement(*brick).GetRigidElement();
            const RefPointer<ClickPullSolverCallback> pull = test.scene->CreateClickPullSolverCallback();
            // The pointed place is the top of the standing brick, 0.96 up, and the ray is
            // normalized to go from the eye right through it.
            const Vector3 eye(0, 10, 10), pointed(0, 0.96f, 0);
            Vector3 look = pointed - eye;
            look.Normalize();
            ASSERT_TRUE(pull->AddAnchor(body, {}, start, {&body}, {eye, look}, start.GetPosition()));
            // Arriving ends the loop early; a brick that never arrives uses up the 2000 steps and
            // then fails the checks below instead of hanging the test.
            for (int i = 0; i < 2000 && pull->GetAlignmentState() != AnchorPhysicsSolverAnchor::Arrived; ++i)
                test.scene->StepSolver(1 / 60.0f);
            EXPECT_TRUE(IsNear(GetElement(*brick).GetWorldTransform().GetPosition(), pointed, 0.001f)) << design;
            Placement found;
            EXPECT_TRUE(pull->CommitConnections(found)) << design << " turned by " << turn;
            EXPECT_FALSE(found.connections.IsEmpty()) << design << " turned by " << turn;
        }
}

// In small steps, until something stops it or it has gone round.
static float TurnAllTheWay(HeldJoint& joint, float stepDegrees) {
    const double start = joint->GetTurnedAngle();
    // The counter only goes up after a turn that succeeded, and a refused turn ends the loop.
    // Steps of 5 degrees make at most 72 turns.
    for (int i = 0; i < 360 / Abs(stepDegrees) && joint.Turn(stepDegrees);)
        ++i;
    return static_cast<float>(std::abs(joint->GetTurnedAngle() - start)) / Degree;
}

TEST(MovingBricks, NothingInAnAssemblyIsInTheWayOfItsJoints) {
    // By their designs; all others go round.
    const std::map<unsigned, float> limitedDegrees{{3102, 100}, {3402, 110}, {3404, 110},
                                                   {3406, 110}, {4022, 135}, {4024, 135}};
    constexpr unsigned hand = 4031;
    int joints = 0;
    for (const unsigned design : {9001, 9002, 9003, 9021, 9022, 9023, 9031, 9032, 9033})
        for (const float wristDegrees : {0.0f, 25.0f, 50.0f, 90.0f}) {
            CatalogueScene test;
            for (const RefPointer<Part>& part : test.Place(design, {}).GetParts())
                if (PrimitiveElement& element = *part->GetElements()[0]; part->GetDesignID() == hand) {
                    ASSERT_TRUE(HeldJoint(element, *element.GetConnections().begin()->first).Turn(wristDegrees));
                }
            Scene::Poses start;
            test.scene->GetAllElementPoses(start);
            for (const ElementPose& a : start)
                for (const ElementPose& b : start) {
                    const unsigned turned = a.element->GetPrimitive().designID,
                                   still = b.element->GetPrimitive().designID;
                    // A joint shows up twice, as a on b and as b on a; the comparison keeps the
                    // one where the higher design number turns. Connected elements of the same
                    // rigid body have no joint between them.
                    if (turned < still || !a.element->GetConnections().Contains(b.element) ||
                        a.element->GetRigidElement() == b.element->GetRigidElement())
                        continue;
                    ++joints;
                    HeldJoint joint(*a.element, *b.element);
                    // The first run goes to one end without being measured, so that the second
                    // covers the whole range. A joint limited to 100 degrees that starts in its
                    // middle would otherwise give only 50.
                    TurnAllTheWay(joint, -5);
                    EXPECT_NEAR(TurnAllTheWay(joint, 5),
                                limitedDegrees.contains(turned) ? limitedDegrees.at(turned) : 360, 0.1f)
                        << turned << " on " << still << " in " << design << ", wrists at " << wristDegrees;
                    // Brings everything back, as the next joint has to be measured from the same
                    // start and not with this one at its end.
                    test.scene->ApplyPoses(start);
                }
        }
    // Guards against joints that silently go missing: 26 in the nine assemblies together, once for
    // each of the four wrist angles.
    EXPECT_EQ(joints, 4 * 26);
}

constexpr unsigned Hose = 3801, Cord = 3802, Chain = 3803;

// The bodies are in the order of the bones, so the front and the back of the array are the two
// ends.
static BasicArray<RigidElement*> GetBodies(const Brick& brick) {
    BasicArray<RigidElement*> bodies;
    for (const RefPointer<PrimitiveElement>& bone : brick.GetPart(0).GetElements())
        bodies.PushBack(bone->GetRigidElement());
    return bodies;
}

// The greatest angle between two bones that follow each other.
static float GetSharpestBendDegrees(const Brick& brick) {
    const auto& bones = brick.GetPart(0).GetElements();
    // Starts at the cosine of 0 degrees, the answer for a single bone. The smallest cosine belongs
    // to the greatest angle, so one arc cosine at the end is enough: bends of 20 and 60 degrees
    // leave 0.5, which gives 60.
    float cosine = 1;
    for (unsigned i = 1; i < bones.Size(); ++i) {
        const auto getAlong = [&](unsigned bone) { return bones[bone]->GetWorldTransform().GetAxisX(); };
        cosine = Min(cosine, Vector3::Dot(getAlong(i - 1), getAlong(i)));
    }
    // The product of two unit vectors can round to slightly more than 1, where a plain arc cosine
    // has no result.
    return SafeAcos(cosine) / Degree;
}

TEST(FlexibleBricks, ArriveAtThePointerWithinAHundredSteps) {
    const struct {
        const char* name;
        unsigned design;
        Vector3 pointed;
        bool connects;
        float bendDegrees; // that the design allows
    } cases[] = {
        {"hose, through the air", Hose, {3, 5, 1}, false, 25},
        {"hose, back over itself", Hose, {-3, 3, 1}, false, 25},
        {"hose, into a hole", Hose, {6, 0.72f, -3.6f}, true, 25},
        {"string, through the air", Cord, {3, 5, 1}, false, 60},
        {"string, onto a knob", Cord, {8, 0.16f, -1.6f}, true, 60},
        {"chain, through the air", Chain, {-3, 3, 1}, false, 60},
        {"chain, onto a knob", Chain, {8, 0.16f, -1.6f}, true, 60},
    };
    for (const auto& c : cases)
        for (const bool isFirstEnd : {true, false}) {
            SCOPED_TRACE(testing::Message() << c.name << (isFirstEnd ? ", by its first end" : ", by its last end"));
            CatalogueScene test;
            test.Place(1901, At({4.8f, 0, -6.4f}));
            test.Place(2102, At({5.6f, 0.16f, -4}));
            const Brick& brick = test.Place(c.design, At({0, 1.5f, 1}));
            const BasicArray<RigidElement*> bodies = GetBodies(brick);
            RigidElement& end = *(isFirstEnd ? bodies.Front() : bodies.Back());
            // The eye is 10 above and 10 in front of the pointed place, and (0, -1, -1) has the
            // length sqrt(2), so the ray is a unit vector that meets that place exactly.
            const Vector3 eye = c.pointed + Vector3(0, 10, 10);
            const Ray ray{eye, Vector3(0, -1, -1) / Sqrt(2.0f)};
            const RefPointer<ClickPullSolverCallback> pull = test.scene->CreateClickPullSolverCallback();
            ASSERT_TRUE(pull->AddAnchor(end, {}, end.GetTransform(), bodies, ray, end.GetTransform().GetPosition()));
            int steps = 0;
            float sharpest = 0, gap = 0;
            // Bend and gap are taken after each step, because a kink or a tear on the way could be
            // gone again on arrival. The limit is far above the 100 steps allowed, so that a slow
            // pull reports its real number.
            for (; steps < 3000 && pull->GetAlignmentState() != AnchorPhysicsSolverAnchor::Arrived; ++steps) {
                test.scene->StepSolver(0.1f);
                sharpest = Max(sharpest, GetSharpestBendDegrees(brick));
                gap = Max(gap, test.GetGap());
            }
            EXPECT_LE(steps, 100);
            EXPECT_LT(sharpest, c.bendDegrees + 1);
            EXPECT_LT(gap, 0.01f);
            for (int i = 0; i < 100; ++i)
                test.scene->StepSolver(0.1f);
            EXPECT_EQ(pull->GetAlignmentState(), AnchorPhysicsSolverAnchor::Arrived) << "it waits for a late click";
            Placement found;
            // Committing has to succeed in the open air too; whether anything connects shows in
            // the list of connections, which is then applied before the solver ends.
            EXPECT_TRUE(pull->CommitConnections(found));
            EXPECT_EQ(!found.connections.IsEmpty(), c.connects);
            test.scene->ApplyPrimitiveConnections(found.connections);
            test.scene->EndSolver(false);
            EXPECT_TRUE(test.ComesBackFromItsFile());
        }
}

TEST(FlexibleBricks, LeaveNoGapForAThinWall) {
    // A wall 0.05 thick, from -0.025 to 0.025 along x.
    const RefPointer<Primitive> wall = MakeDesign(75000, {-0.025f, -1, -1, 0.025f, 1, 1}, {});
    for (const unsigned design : {Hose, Cord, Chain, 9052u}) {
        CatalogueScene test;
        const BoundingBox box = test.Place(design, {}).GetBoundingBox(Element::Bounds::Exact);
        // Adding fails where something is in the way. The places are 0.03 apart, so a gap of 0.08
        // or more, which leaves a wall of 0.05 that much play, can't be missed. The range stays
        // 0.1 inside the ends, beyond which the wall would stand free.
        for (float x = box.minimum.x + 0.1f; x < box.maximum.x - 0.1f; x += 0.03f)
            ASSERT_FALSE(test.Add(wall.Get(), At({x, 0, 0}))) << design << " at " << x;
    }
}

TEST(FlexibleBricks, ThatArePulledPastAPillarStayOutsideOfIt) {
    // The pillar's bricks are 1.6 wide with their middle at x = 4.4 and z = -2, so 0.78 is their
    // half width less 0.02 for light contact. The height is left out, which needs a pillar that
    // reaches well above and below the string.
    const auto isInside = [](const Vector3& place) { return Max(Abs(place.x - 4.4f), Abs(place.z + 2)) < 0.78f; };
    for (const unsigned design : {Hose, Cord, Chain})
        for (const float x : {0.0f, 3.0f, 6.0f}) {
            CatalogueScene test;
            for (int layer = -3; layer < 4; ++layer)
                test.Place(1007, At({4, 0.96f * layer, -2.4f}));
            const Brick& brick = test.Place(design, {});
            const BasicArray<RigidElement*> bodies = GetBodies(brick);
            const RefPointer<StringPullSolverCallback> pull = test.scene->CreateStringPullSolverCallback();
            // Both ends are pulled to far behind the pillar, at z = -5 and -6, so that the bones
            // between them are dragged against it.
            pull->CreateAnchor(*bodies.Back(), {}, bodies.Back()->GetTransform(), bodies)
                ->SetTargetTransform(At({6, 0, -5}));
            pull->CreateAnchor(*bodies.Front(), {}, bodies.Front()->GetTransform(), bodies)
                ->SetTargetTransform(At({x, 0, -6}));
            for (int i = 0; i < 40; ++i)
                test.scene->StepSolver(0.1f);
            test.scene->EndSolver(false);
            for (const RefPointer<PrimitiveElement>& bone : brick.GetPart(0).GetElements())
                for (const float along : {-0.2f, -0.1f, 0.0f, 0.1f})
                    ASSERT_FALSE(isInside(bone->GetWorldTransform().TransformPoint({along, 0, 0})))
                        << design << " pulled to " << x;
        }
}

TEST(FlexibleBricks, ThatArePulledAgainstAWallComeBackFromTheirFile) {
    for (const unsigned design : {Hose, Cord, Chain})
        for (int steps = 15; steps < 60; steps += 4) {
            SCOPED_TRACE(testing::Message() << design << " after " << steps << " steps");
            CatalogueScene test;
            for (int layer = 0; layer < 3; ++layer)
                for (const float x : {3.2f, 6.4f})
                    test.Place(1009, At({x, 0.96f * layer, -3.2f}));
            const BasicArray<RigidElement*> bodies = GetBodies(test.Place(design, At({0, 1.2f, 0})));
            RigidElement& end = *bodies.Back();
            const Matrix3D start = end.GetTransform();
            const RefPointer<StringPullSolverCallback> pull = test.scene->CreateStringPullSolverCallback();
            const RefPointer<AnchorPhysicsSolverAnchor> anchor = pull->CreateAnchor(end, {}, start, bodies);
            anchor->SetTargetTransform(At({6, 1.2f, -8}));
            for (int i = 0; i < steps; ++i)
                test.scene->StepSolver(0.1f);
            // Taken before the anchor lets go, since ending the solver may still shift the end; up
            // to 0.2 is allowed.
            const Vector3 seen = end.GetTransform().GetPosition();
            anchor->Detach();
            test.scene->EndSolver(false);
            EXPECT_TRUE(IsNear(end.GetTransform().GetPosition(), seen, 0.2f)) << "it stays where it was let go";
            EXPECT_TRUE(test.ComesBackFromItsFile());
        }
}

// Whatever a step does to make room, the next picture shows it.
TEST(FlexibleBricks, ThatCatchOnOthersHoldTogetherInEveryStep) {
    for (const float start : {0.0f, 3.2f})
        for (const Vector3& goal : {Vector3(3.2f, 0.16f, 2.4f), Vector3(4.8f, 0.16f, 4)}) {
            CatalogueScene test;
            test.Place(1901, {});
            const BasicArray<RigidElement*> bodies = GetBodies(test.Place(Chain, At({-0.8f, 0.16f, start})));
            // The bricks cover z from 1.2 to 2.8 and from 4.4 to 6, so a chain that starts at z =
            // 3.2 lies between them and one at z = 0 lies beside the first.
            for (const float z : {1.6f, 4.8f})
                test.Place(1009, At({1.6f, 0.16f, z}));
            RigidElement& end = *bodies.Front();
            const RefPointer<StringPullSolverCallback> pull = test.scene->CreateStringPullSolverCallback();
            pull->CreateAnchor(end, {}, end.GetTransform(), bodies)->SetTargetTransform(At(goal));
            for (int i = 0; i < 60; ++i) {
                test.scene->StepSolver(0.1f);
                // A wider gap is allowed here than in a free pull, where it stays below 0.01, as
                // the chain is caught on the bricks while it is pulled.
                ASSERT_LT(test.GetGap(), 0.08f) << "from " << start << " to " << goal << " in step " << i;
            }
        }
}

// Such a string has no place where it is all free, to go back to.
TEST(FlexibleBricks, ThatRunThroughABrickAreNotLeftWithAnEndInOne) {
    for (int steps = 1; steps < 40; steps += 6) {
        CatalogueScene test;
        for (int layer = 0; layer < 3; ++layer)
            test.Place(1009, At({6.4f, 0.96f * layer, -2.4f}));
        const BasicArray<RigidElement*> bodies = GetBodies(test.Place(Cord, At({0, 1.2f, 0})));
        // The brick goes in around the string, which runs through it at y = 1.2 and z = 0.
        test.scene->InsertBricks({test.MakeBrick(test.GetCatalogue().GetPrimitive(1011), At({0.8f, 1, -0.4f}))});
        // The start itself has to come back from its file, or a failure after the pull would say
        // nothing about the pull.
        ASSERT_TRUE(test.ComesBackFromItsFile());
        RigidElement& end = *bodies.Back();
        const RefPointer<StringPullSolverCallback> pull = test.scene->CreateStringPullSolverCallback();
        pull->CreateAnchor(end, {}, end.GetTransform(), bodies)->SetTargetTransform(At({7.5f, 1.2f, -6}));
        for (int i = 0; i < steps; ++i)
            test.scene->StepSolver(0.1f);
        test.scene->EndSolver(false);
        EXPECT_TRUE(test.ComesBackFromItsFile()) << steps << " steps";
    }
}
}
