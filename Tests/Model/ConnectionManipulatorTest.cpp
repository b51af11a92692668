/*
 * Takes hold of single joints between bodies and checks what that does to the scene. A manipulator
 * is asked for from an element or from its whole body, and while it lives the joint counts as
 * movable, even where the bricks would otherwise form one body. Through it the tests turn one side
 * about the hinge, step on to other joints and ask which bodies depend on the joint. An edit of
 * the scene or a second manipulator makes the first one let go, so the tests fetch a new one after
 * that.
 */
#include "Model/ConnectionManipulator.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

namespace PLOQ {
TEST(ConnectionManipulator, LoosensWhatIsHeldWhileItIsInTheHand) {
    TestScene test;
    test.AddBrick({4, 2}, {0, 0, 0});
    Brick* held = test.Add(GetBrickDesign({1, 1}, HeldDesign), KnobPlace{1, 1, 0}.GetTransform());
    const auto countBodies = [&] { return test.scene->GetStatistics().rigidElements; };
    EXPECT_EQ(countBodies(), 1u);

    RefPointer<ConnectionManipulator> joint = GetElement(*held).CreateConnectionManipulator();
    ASSERT_TRUE(joint);
    // The held brick was part of the body below it. Taking the joint splits that body, and
    // dropping the last reference to the manipulator joins the two again.
    EXPECT_EQ(countBodies(), 2u);
    EXPECT_EQ(joint->GetHingeAngle(), 0);
    // Which of the two bodies comes first is left open. The check is only that the answers differ,
    // so that exactly one of them is the first.
    EXPECT_NE(joint->IsFirstRigidElement(*GetElement(*held).GetRigidElement()),
              joint->IsFirstRigidElement(*GetElement(*test.scene->GetBricks().Front()).GetRigidElement()));
    EXPECT_TRUE(IsSound(*test.scene));
    joint = nullptr;
    EXPECT_EQ(countBodies(), 1u) << "put down";

    joint = GetElement(*held).CreateConnectionManipulator();
    test.AddBrick({2, 2}, {8, 0, 0});
    EXPECT_FALSE(joint->GetRigidConnection()) << "an edit takes it out of the hand";
    EXPECT_FALSE(joint->TurnHinge(PhysicsSide::A, 1));
    bool changed;
    EXPECT_FALSE(joint->Next(changed));
    // The first brick and the held one are a single body again, and the new brick at column 8
    // touches neither. Had the joint stayed loose, there would be three.
    EXPECT_EQ(countBodies(), 2u);
}

TEST(ConnectionManipulator, TurnsABrickOnItsKnob) {
    TestScene test;
    test.AddBrick({1, 1}, {0, 0, 0});
    const PrimitiveElement& arm = GetElement(*test.AddBrick({4, 1}, {0, 1, 0}));
    test.AddBrick({2, 1}, {2, 2, 0}); // goes along
    const RefPointer<ConnectionManipulator> joint = arm.GetRigidElement()->CreateConnectionManipulator();
    ASSERT_TRUE(joint);
    const PhysicsSide side = joint->GetSide(*arm.GetRigidElement());
    const float before = joint->GetHingeAngle();
    // Eight steps of an eighth of a turn make a full circle. The turned angle has to grow by two
    // pi and may not fall back to where it began.
    for (int i = 0; i < 8; ++i)
        EXPECT_TRUE(joint->TurnHinge(side, HalfPi / 2));
    EXPECT_NEAR(joint->GetTurnedAngle() - before, TwoPi, 0.001);
    EXPECT_TRUE(joint->TurnHinge(side, 1));
    // After the full circle the arm is back in its first direction, so one more radian leaves its
    // x axis at a cosine of about 0.54. The cosine is the same for either sense of turning.
    EXPECT_NEAR(std::abs(Vector3::Dot(arm.GetWorldTransform().GetAxisX(), {1, 0, 0})), std::cos(1), 0.001);
    EXPECT_TRUE(IsSound(*test.scene)) << "and it is found where it is now";
    // The arm stands one radian from its start. Two more would bring it to three, nearly opposite
    // to where it began and across this brick. The edit has released `joint`, so the next line
    // asks for a new one.
    test.AddBrick({1, 4}, {-3, 1, -1});
    EXPECT_FALSE(arm.GetRigidElement()->CreateConnectionManipulator()->TurnHinge(side, 2)) << "that one is in the way";
}

TEST(ConnectionManipulator, CountsNoFurtherThanTheBounds) {
    TestScene test;
    const RefPointer<ConnectionField> bounded =
        CreateHingeConnectionField({}, 10, {.hasLimits = true, .limits = {-0.2f, 1}});
    // The post lies above the plane y = 0 and the bar below it, with the hinge at the origin. They
    // only touch in that plane, so what stops the arm is the bounds and not a collision.
    const RefPointer<Primitive> post = MakeDesign(1, {-1, 0, -0.2f, 1, 0.4f, 0.2f}, {bounded});
    const RefPointer<Primitive> bar =
        MakeDesign(2, {-1, -0.4f, -0.2f, 1, 0, 0.2f}, {CreateHingeConnectionField({}, 11, {})});
    ASSERT_TRUE(test.Add(post.Get(), {}));
    const Brick* arm = test.Add(bar.Get(), {});
    ASSERT_TRUE(arm);
    const RefPointer<ConnectionManipulator> joint = GetElement(*arm).CreateConnectionManipulator();
    ASSERT_TRUE(joint);
    // A turn that goes too far still succeeds but ends at the bound. The turned angle must stop
    // there as well: if the two turns of 3 were counted in full, it would drift away from the
    // hinge angle.
    for (const float turn : {3.0f, 3.0f, -3.0f, 0.1f}) {
        EXPECT_TRUE(joint->TurnHinge(PhysicsSide::A, turn));
        EXPECT_LT(std::abs(joint->GetHingeAngle()), 1.01f);
        EXPECT_NEAR(joint->GetTurnedAngle(), joint->GetHingeAngle(), 0.0001f);
    }
}

TEST(ConnectionManipulator, GoesFromJointToJoint) {
    // A plank with a brick on a single knob at either end, one that sits tight in the middle, and a piece of a hose.
    TestScene test;
    test.scene->physicsChecks = false;
    Matrix3D end;
    // A copy of the brick design gets the extra ball field, not the design that GetBrickDesign
    // returned.
    const RefPointer<Primitive> plank(new Primitive(*GetBrickDesign({6, 1})));
    plank->bones.Front().connectionFields.PushBack(CreateBallConnectionField(end, 999000));
    const RefPointer<Primitive> hose = MakeDesign(1, {0, 0, 0, 1, 1, 1}, {CreateBallConnectionField(end, 999001)});
    PrimitiveElement& element = GetElement(*test.Add(plank.Get(), {}));
    test.Add(hose.Get(), {});
    const PrimitiveElement *left = &GetElement(*test.AddBrick({1, 1}, {0, 1, 0})),
                           *right = &GetElement(*test.AddBrick({1, 1}, {5, 1, 0}));
    test.AddBrick({2, 1}, {2, 1, 0});

    const RefPointer<ConnectionManipulator> joint = element.CreateConnectionManipulator();
    ASSERT_TRUE(joint);
    const auto getOther = [&] { return joint->GetRigidConnection()->GetOther(element.GetRigidElement()); };
    // The hose was added before both bricks, yet neither the first choice nor a call of Next leads
    // to it.
    EXPECT_EQ(getOther(), left->GetRigidElement()) << "the one that was made first";
    bool changed = false;
    EXPECT_TRUE(joint->Next(changed) && changed);
    EXPECT_EQ(getOther(), right->GetRigidElement());
    EXPECT_TRUE(joint->Next(changed) && changed);
    EXPECT_EQ(getOther(), left->GetRigidElement()) << "and round again";

    // The last brick is the one in the middle. It shares a body with the plank, so its body has
    // joints to offer, but the brick by itself has none.
    EXPECT_TRUE(GetElement(*test.scene->GetBricks().Back()).GetRigidElement()->CreateConnectionManipulator());
    EXPECT_FALSE(joint->GetRigidConnection()) << "there is only one hand";
    EXPECT_FALSE(GetElement(*test.scene->GetBricks().Back()).CreateConnectionManipulator()) << "nothing to turn";
}

// Bodies joined by hinges that all point in different directions. The first joint is that with the oldest neighbour.
TEST(ConnectionManipulator, KnowsWhoTurnsWithTheJoint) {
    using Edge = std::pair<int, int>;
    const struct {
        const char* name;
        std::vector<Edge> joints; // the first one is taken, from its first body
        // The connections that move along with the taken joint because they lie on a ring with it,
        // the joint itself included. A joint that is on no ring, such as that of the chain, stands
        // here alone.
        std::set<Edge> together;
        // For each body at one of those connections, the bodies that are reached through it
        // without passing along them. In the chain the joint is 1-0, so 2 and 3 hang on body 1 and
        // nothing hangs on 0. No ring has fewer than four bodies, since three joints on different
        // axes would lock a triangle into one body.
        std::map<int, std::set<int>> hanging;
    } cases[] = {
        {"a chain", {{1, 0}, {1, 2}, {2, 3}}, {{1, 0}}, {{0, {}}, {1, {2, 3}}}},
        {"a ring with a tail",
         {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {2, 4}},
         {{0, 1}, {1, 2}, {2, 3}, {3, 0}},
         {{0, {}}, {1, {}}, {2, {4}}, {3, {}}}},
        {"two rings that share a body",
         {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {3, 4}, {4, 5}, {5, 6}, {6, 3}},
         {{0, 1}, {1, 2}, {2, 3}, {3, 0}},
         {{0, {}}, {1, {}}, {2, {}}, {3, {4, 5, 6}}}},
        {"two rings that share a side",
         {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {2, 4}, {4, 5}, {5, 3}},
         {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {2, 4}, {4, 5}, {5, 3}},
         {{0, {}}, {1, {}}, {2, {}}, {3, {}}, {4, {}}, {5, {}}}},
        {"a joint between two rings",
         {{0, 1}, {0, 2}, {2, 3}, {3, 4}, {4, 0}, {1, 5}, {5, 6}, {6, 7}, {7, 1}},
         {{0, 1}},
         {{0, {2, 3, 4}}, {1, {5, 6, 7}}}},
    };
    for (const auto& c : cases) {
        std::vector<BasicArray<RefPointer<ConnectionField>>> fields(8);
        for (std::size_t i = 0; i < c.joints.size(); ++i) {
            Matrix3D place;
            // The tilt grows from 0.3 for the first joint to 2.7 for the ninth. That stays below
            // pi, so no two axes are parallel and no two joints can merge into one.
            place.SetRotation({1, 0, 0}, 0.3f * static_cast<float>(i + 1));
            place.SetPosition({static_cast<float>(i), 0, 0});
            fields[c.joints[i].first].PushBack(CreateHingeConnectionField(place, 10, {}));
            fields[c.joints[i].second].PushBack(CreateHingeConnectionField(place, 11, {}));
        }
        TestScene test;
        test.scene->physicsChecks = false;
        std::map<const RigidElement*, int> numbers;
        // Stops at the first number without a field, so the bodies of a case must be numbered from
        // 0 without gaps.
        for (int i = 0; i < 8 && !fields[i].IsEmpty(); ++i)
            numbers[GetElement(*test.Add(MakeDesign(i, {-9, -9, -9, 9, 9, 9}, fields[i]).Get(), {}))
                        .GetRigidElement()] = i;
        // Bricks are added in the order of their numbers, so a body number is also an index into
        // the bricks.
        const Brick& first = *test.scene->GetBricks()[c.joints.front().first];
        const RefPointer<ConnectionManipulator> joint = GetElement(first).CreateConnectionManipulator();
        ASSERT_TRUE(joint) << c.name;

        std::set<Edge> together;
        for (const RigidConnection* connection : joint->GetLoopConnections()) {
            const Edge edge{numbers[connection->GetA()], numbers[connection->GetB()]};
            const Edge reverse{edge.second, edge.first};
            // A connection may name its bodies the other way round from the table. For the chain,
            // 0-1 is not listed, so it is stored as 1-0 and the sets can be compared.
            together.insert(std::find(c.joints.begin(), c.joints.end(), edge) != c.joints.end() ? edge : reverse);
        }
        EXPECT_EQ(together, c.together) << c.name;
        std::map<int, std::set<int>> hanging;
        for (const auto& [body, others] : joint->GetLoopBodies()) {
            std::set<int>& found = hanging[numbers[body]];
            for (const RigidElement* other : others)
                found.insert(numbers[other]);
        }
        EXPECT_EQ(hanging, c.hanging) << c.name;
    }
}
}
