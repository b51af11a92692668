/*
 * Checks how bricks are gathered into assemblies, rigid bodies and rigid groups, and which kind of
 * joint remains between two bodies. The first tests stack real bricks and count the groups that
 * come out. The later ones use plain boxes, all in one place, whose only purpose is to carry
 * matching halves of hinges, balls and rails. From these it is worked out whether several joints
 * together still allow a movement, how bounds pass to the bodies, and when a triangle of joints
 * locks.
 */
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

namespace PLOQ {
static std::array<unsigned, 3> CountGroupings(const Scene& scene) {
    const Scene::Statistics counts = scene.GetStatistics();
    return {counts.hingedElements, counts.rigidElements, counts.primitiveRigidElements};
}

TEST(Regrouping, TheBoxOfABodyShrinksWithIt) {
    TestScene test;
    BasicArray<RefPointer<Brick>> stairs;
    // Each step rests on the one below it with half its length, so the five form a single body.
    for (int i = 0; i < 5; ++i)
        stairs.PushBack(test.AddBrick({4, 2}, {2 * i, i, 0}));
    // Each of these is an end of the stairs at the time it goes: 4 at the top, 0 at the bottom,
    // then 3 as the new top. The body stays in one piece, and brick 1 is there throughout to find
    // it by.
    for (const int gone : {4, 0, 3}) {
        test.scene->DeleteBricks({stairs[gone]});
        const RigidElement& body = *GetElement(*stairs[1]).GetRigidElement();
        // The box that the body keeps must equal one worked out afresh. A box that only grew would
        // still reach to the deleted brick.
        const BoundingBox kept = body.GetBoundingBox(Element::Bounds::Kept),
                          exact = body.GetBoundingBox(Element::Bounds::Exact);
        EXPECT_TRUE(IsNear(kept.minimum, exact.minimum) && IsNear(kept.maximum, exact.maximum)) << gone;
    }
}

TEST(Regrouping, GroupsBricksByHowTheyHoldEachOther) {
    struct PlacedBrick {
        KnobSize size;
        KnobPlace place;
    };
    // A single shared knob lets two bricks turn, so they stay two bodies in one assembly: the
    // brick at {1, 1, 1} covers one knob of the lower one and gives {1, 2, 2}. With two or more
    // knobs in common they become one body.
    const struct {
        const char* name;
        std::vector<PlacedBrick> bricks;
        std::array<unsigned, 3> groupings; // assemblies, bodies, rigid groups
    } cases[] = {
        {"one brick", {{{2, 2}, {0, 0, 0}}}, {1, 1, 1}},
        {"side by side", {{{2, 2}, {0, 0, 0}}, {{2, 2}, {2, 0, 0}}}, {2, 2, 2}},
        {"one upon the other", {{{2, 2}, {0, 0, 0}}, {{2, 2}, {0, 1, 0}}}, {1, 1, 1}},
        {"turning on a knob", {{{2, 2}, {0, 0, 0}}, {{2, 2}, {1, 1, 1}}}, {1, 2, 2}},
        {"joined from above", {{{2, 2}, {0, 0, 0}}, {{2, 2}, {2, 0, 0}}, {{4, 2}, {0, 1, 0}}}, {1, 1, 1}},
        {"a plank on a single knob each of two bricks",
         {{{2, 2}, {0, 0, 0}}, {{2, 2}, {3, 0, 0}}, {{3, 1}, {1, 1, 1}}},
         {1, 3, 3}},
        {"tied by a turning tower", {{{4, 1}, {0, 0, 0}}, {{1, 1}, {0, 1, 0}}, {{4, 1}, {0, 2, 0}}}, {1, 3, 3}},
        {"two hinges to one body",
         {{{4, 1}, {0, 0, 0}}, {{1, 1}, {0, 1, 0}}, {{1, 1}, {3, 1, 0}}, {{4, 1}, {0, 2, 0}}},
         {1, 4, 4}},
    };
    for (const auto& c : cases) {
        TestScene test;
        for (const PlacedBrick& brick : c.bricks)
            EXPECT_TRUE(test.AddBrick(brick.size, brick.place)) << c.name;
        EXPECT_EQ(CountGroupings(*test.scene), c.groupings) << c.name;
        EXPECT_TRUE(IsSound(*test.scene)) << c.name;
    }
}

TEST(Regrouping, ABrickTurnsBetweenTwoKnobsAlthoughItSitsALittleBesideThem) {
    TestScene test;
    test.scene->physicsChecks = false; // the post is in its way
    Matrix3D beside = KnobPlace{0, 1, 0}.GetTransform();
    // Moves the small brick by 0.07 along x, so its axis no longer runs exactly through the knobs
    // below and above it.
    beside.SetPosition(beside.GetPosition() + Vector3(0.07f, 0, 0));
    test.AddBrick({2, 1}, {0, 0, 0});
    test.Add(GetBrickDesign({1, 1}, HeldDesign), KnobPlace{1, 1, 0}.GetTransform());
    test.Add(GetBrickDesign({1, 1}), beside);
    test.AddBrick({2, 1}, {0, 2, 0});
    // One assembly of two bodies: the small brick by itself, and the other three, which the post
    // ties together.
    EXPECT_EQ(CountGroupings(*test.scene), (std::array{1u, 2u, 2u}));
    EXPECT_TRUE(IsSound(*test.scene));
}

// --- Joints ---

enum Half { Even = 0, Odd = 1 };
// A place where two designs of a test are joined: a hinge with its axis, a ball or a rail.
struct TestJoint {
    ConnectionField::FieldType type;
    Vector3 point, axis = {0, 1, 0};

    RefPointer<ConnectionField> MakeHalf(Half half) const {
        Matrix3D place;
        // Builds a right-handed frame with the given axis as its y direction. The axis goes in as
        // it is, so it must have length 1. Both halves get the same frame and therefore coincide
        // when their boxes do.
        Vector3 x = Vector3::AnyPerpendicular(axis);
        x.Normalize();
        const Vector3 z = Vector3::Cross(x, axis);
        // The axes start at every fourth number of the matrix, and the last number of each stays
        // as it was.
        std::copy_n(x.Data(), 3, place.m);
        std::copy_n(axis.Data(), 3, place.m + 4);
        std::copy_n(z.Data(), 3, place.m + 8);
        place.SetPosition(point);
        // The two halves differ by one in their type, such as 10 and 11 for a hinge, which makes
        // them fit each other.
        if (type == ConnectionField::Hinge)
            return CreateHingeConnectionField(place, 10 + half, {});
        if (type == ConnectionField::Ball)
            return CreateBallConnectionField(place, 2 + half);
        return CreateRailConnectionField(place, 2 + half, 1);
    }
};
static const auto Hinge = [](const Vector3& point, const Vector3& axis = {0, 1, 0}) {
    return TestJoint{ConnectionField::Hinge, point, axis};
};
static const auto Ball = [](const Vector3& point) { return TestJoint{ConnectionField::Ball, point}; };
static const auto Rail = [](const Vector3& point, const Vector3& up = {0, 1, 0}) {
    return TestJoint{ConnectionField::Rail, point, up};
};

// Adds one box for each list of half joints, all at the origin.
static TestScene JoinBoxes(const std::vector<BasicArray<RefPointer<ConnectionField>>>& boxes) {
    TestScene test;
    // The boxes lie inside each other, so with the checks on there would be no room for the second
    // one.
    test.scene->physicsChecks = false;
    unsigned design = 80000;
    for (const auto& fields : boxes)
        EXPECT_TRUE(test.Add(MakeDesign(design++, {-2, -2, -2, 2, 2, 2}, fields).Get(), {}));
    return test;
}

TEST(Regrouping, CombinesAllThatJoinsTwoBodies) {
    const struct {
        const char* name;
        std::vector<TestJoint> joints;
        // What is left of the movement when all the joints hold at once. Two balls leave a turn
        // about the line through them, which is a hinge, and a third one beside that line locks
        // it. Balls only 0.02 apart count as one place, since they give no line to rely on.
        Joint::Kind kind;
    } cases[] = {
        {"a hinge", {Hinge({})}, Joint::Hinge},
        {"hinges on one line", {Hinge({}), Hinge({0, 1, 0})}, Joint::Hinge},
        {"hinges side by side", {Hinge({}), Hinge({1, 0, 0})}, Joint::Rigid},
        {"a hinge and a ball on its axis", {Hinge({}), Ball({0, 1, 0})}, Joint::Hinge},
        {"a ball and a hinge through it", {Ball({0, 1, 0}), Hinge({})}, Joint::Hinge},
        {"a hinge and a ball beside it", {Hinge({}), Ball({1, 1, 0})}, Joint::Rigid},
        {"a ball", {Ball({})}, Joint::Ball},
        {"two balls", {Ball({}), Ball({1, 1, 0})}, Joint::Hinge},
        {"two balls in one place", {Ball({}), Ball({0.02f, 0, 0})}, Joint::Ball},
        {"three balls in a row", {Ball({}), Ball({1, 0, 0}), Ball({-1, 0, 0})}, Joint::Hinge},
        {"three balls in a triangle", {Ball({}), Ball({1, 0, 0}), Ball({0, 0, 1})}, Joint::Rigid},
        {"parallel rails", {Rail({}), Rail({1, 0, 0})}, Joint::Slider},
        {"crossing rails", {Rail({}), Rail({1, 0, 0}, {0, 0, 1})}, Joint::Rigid},
        {"a rail and a hinge", {Rail({}), Hinge({})}, Joint::Rigid},
    };
    for (const auto& c : cases) {
        // The first box gets one half of every joint and the second box the other, so that they
        // all join the same two bodies.
        BasicArray<RefPointer<ConnectionField>> even, odd;
        for (const TestJoint& joint : c.joints) {
            even.PushBack(joint.MakeHalf(Even));
            odd.PushBack(joint.MakeHalf(Odd));
        }
        const TestScene test = JoinBoxes({even, odd});
        const PrimitiveElement& element = GetElement(*test.scene->GetBricks().Front());
        // However many joints there are, they must end up in a single connection. The test stops
        // here otherwise, because the next line reads the first entry.
        ASSERT_EQ(element.GetConnections().Size(), 1u) << c.name;
        EXPECT_EQ(element.GetConnections().begin()->second->GetJoint().kind, c.kind) << c.name;
        EXPECT_TRUE(IsSound(*test.scene)) << c.name;
    }
}

TEST(Regrouping, HandsTheBoundsOfAHingeToItsBodies) {
    Matrix3D place;
    // A slanting axis away from the origin, so that a mix-up of the frames of body and world would
    // show.
    place.SetRotation({1, 2, 3}, 1);
    place.SetPosition({1, 0, 0});
    const RefPointer<Primitive> halves[] = {
        MakeDesign(1, {0, 0, 0, 1, 1, 1},
                   {CreateHingeConnectionField(place, 10, {.hasLimits = true, .limits = {-0.2f, 1}})}),
        MakeDesign(2, {0, 0, 0, 1, 1, 1}, {CreateHingeConnectionField(place, 11, {})})};
    // Tries both orders of adding, since either body may become the first one of the connection.
    for (const Half first : {Even, Odd}) {
        TestScene test;
        test.scene->physicsChecks = false;
        const Matrix3D world = KnobPlace{3, 4, 5, 1}.GetTransform();
        const Brick *one = test.Add(halves[first].Get(), world), *other = test.Add(halves[1 - first].Get(), world);
        const RigidElement* evenBody = GetElement(first == Even ? *one : *other).GetRigidElement();
        ASSERT_EQ(evenBody->GetConnections().Size(), 1u);
        const RigidConnection& connection = *evenBody->GetConnections().begin()->second;
        const Joint& joint = connection.GetJoint();
        ASSERT_EQ(joint.attributes.Size(), 1u);
        const Joint::Attributes& bounds = joint.attributes.Front();
        const bool isEvenFirst = connection.GetA() == evenBody;
        // The bounds are seen from body A. If that is the body with the other half, the turn
        // counts the other way, so -0.2 to 1 becomes -1 to 0.2: both change their sign and swap
        // places.
        EXPECT_EQ(bounds.lowerAngularBound, isEvenFirst ? -0.2f : -1);
        EXPECT_EQ(bounds.upperAngularBound, isEvenFirst ? 1 : 0.2f);
        EXPECT_TRUE(IsNear(bounds.a.axis, joint.a.axis));
        EXPECT_TRUE(IsNear(bounds.b.anchor, joint.b.anchor));
        // The anchor is stored relative to its body. Taken into the world, it must fall on the
        // spot where the hinge was placed.
        EXPECT_TRUE(
            IsNear(connection.GetA()->GetTransform().TransformPoint(bounds.a.anchor), (world * place).GetPosition()));
    }
}

TEST(Regrouping, ATriangleOfJointsTurnsOnlyAboutACommonAxis) {
    const struct {
        const char* name;
        TestJoint ab, bc, ca;
        // If one hinge is off the line of the other two, its two bodies lock and the third still
        // turns. With ab off the line, A and B become one body and C turns on it, which makes 2.
        // Three different axes leave 1. The triangles with balls or a rail are not locked and keep
        // all 3.
        unsigned bodies;
    } cases[] = {
        {"one axis", Hinge({}), Hinge({0, 0.5f, 0}), Hinge({0, 1, 0}), 3},
        {"three axes", Hinge({}), Hinge({1, 0, 0}), Hinge({0, 0, 1}), 1},
        {"the first one is odd", Hinge({1, 0, 0}), Hinge({}), Hinge({0, 1, 0}), 2},
        {"the second one is odd", Hinge({}), Hinge({1, 0, 0}), Hinge({0, 1, 0}), 2},
        {"the third one is odd", Hinge({}), Hinge({0, 1, 0}), Hinge({1, 0, 0}), 2},
        {"balls on the axis of a hinge", Hinge({}), Ball({0, 1, 0}), Ball({0, -1, 0}), 3},
        {"balls only", Ball({}), Ball({1, 0, 0}), Ball({0, 0, 1}), 3},
        {"with a rail", Rail({}), Hinge({1, 0, 0}), Hinge({0, 0, 1}), 3},
    };
    for (const auto& c : cases) {
        // Each box carries a half of the two joints it takes part in, so the three boxes close a
        // ring.
        const TestScene test = JoinBoxes({{c.ab.MakeHalf(Even), c.ca.MakeHalf(Odd)},
                                          {c.ab.MakeHalf(Odd), c.bc.MakeHalf(Even)},
                                          {c.bc.MakeHalf(Odd), c.ca.MakeHalf(Even)}});
        EXPECT_EQ(test.scene->GetStatistics().rigidElements, c.bodies) << c.name;
        EXPECT_TRUE(IsSound(*test.scene)) << c.name;
        // What the third body has locked is free without it.
        test.scene->DeleteBricks({test.scene->GetBricks().Back()});
        // Only the joint ab remains, and any single joint leaves its two bodies free to move, so
        // the count is 2 for every row.
        EXPECT_EQ(test.scene->GetStatistics().rigidElements, 2u) << c.name;
        EXPECT_TRUE(IsSound(*test.scene)) << c.name;
    }
}
}
