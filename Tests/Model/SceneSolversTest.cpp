/*
 * Lets a physics solver carry bricks to each other and checks that they arrive, stay apart where
 * they must and can be connected. MoveTogether is given two features and, when it succeeds,
 * connects them and ends its solver by itself. Pulling by click or string works through anchors
 * instead: the test sets a target, steps the scene, reads the state of the anchor and looks up the
 * connections. For a click pull these are collected while the solver runs, and applied after it
 * has ended.
 */
#include "Connectivity/ConnectionFieldAxle.h"
#include "Model/ClickPullSolverCallback.h"
#include "Model/StringPullSolverCallback.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

// Moving bricks with the physics.
namespace PLOQ {
// Compared as whole values in MakeAxle, not tested as bits: both caps together would give an axle
// with none.
enum Cap { NoCap = 0, StartCapped = 1, EndCapped = 2 };
// Makes axles and holes alike, as one upright field with its origin at the lower end; the subtype
// tells which it is. Without the clearing of the volumes a hole would be a solid box and push out
// the axle that belongs in it.
static RefPointer<Primitive> MakeAxle(unsigned designID, int subtype, float length, int caps, bool grips = false) {
    const AxleSettings settings{{length, caps == StartCapped, caps == EndCapped}, grips};
    const RefPointer<Primitive> design =
        MakeDesign(designID, {-0.1f, 0, -0.1f, 0.1f, length, 0.1f}, {CreateAxleConnectionField({}, subtype, settings)});
    design->bones.Front().collisionVolumes.Clear(); // a hole has none of its own
    return design;
}

// The values are indices into the fields of a brick, so their order must stay that of the fields.
enum Face { Top, Bottom };
// The feature in the middle of a face's first knob.
static Scene::Feature GetKnob(const Brick& brick, Face face) {
    PrimitiveElement& element = GetElement(brick);
    const auto& field = static_cast<ConnectionFieldPlanar&>(*element.GetFields()[face]);
    // The cell alone doesn't move the feature: its position in the field has to be put into the
    // offset as well.
    Scene::Feature feature{&element, element.GetFields()[face].Get(), field.GetCellIndex(1, 1), {}};
    feature.offset.SetPosition(field.GetCellPosition(feature.cell));
    return feature;
}

// Gives up after 5000 steps and then returns Running, so a solver that doesn't settle fails the
// test instead of hanging it.
static PhysicsScene::StepResult Solve(Scene& scene) {
    PhysicsScene::StepResult result = PhysicsScene::Running;
    for (int i = 0; i < 5000 && result == PhysicsScene::Running; ++i)
        result = scene.StepSolver(1);
    return result;
}

// Success moves the brick along with the one on top of it and leaves one more connection. When the
// end place turns out to be blocked, all must be back where they were, with the old connection
// between the two kept.
TEST(MoveTogether, ConnectsWhatItHasBroughtTogether) {
    // The underside of something without a body is where that of the brick goes: nothing to bump into, but two
    // undersides can't be in one place.
    Matrix3D onPost;
    onPost.SetPosition({0.4f, 0.96f, -0.4f});
    const RefPointer<Primitive> ghost =
        MakeDesign(73000, {0.4f, 0.96f, 0, 1.2f, 0.96f, 0.8f}, {CreatePlanarConnectionField(onPost, 12, 2, 2)});
    ghost->bones.Front().collisionVolumes.Clear();
    for (const bool isBlocked : {false, true}) {
        TestScene test;
        Brick *post = test.AddBrick({1, 1}, {0, 0, 0}), *brick = test.AddBrick({2, 2}, {6, 3, 0}),
              *turning = test.AddBrick({1, 1}, {6, 4, 0});
        // Adds the ghost in the blocked round alone: otherwise the left side is already true and
        // the call is skipped.
        ASSERT_TRUE(!isBlocked || test.Add(ghost.Get(), {}));
        Scene::Poses before;
        test.scene->GetAllElementPoses(before);

        ASSERT_TRUE(test.scene->MoveTogether(GetKnob(*brick, Bottom), GetKnob(*post, Top)));
        EXPECT_EQ(Solve(*test.scene), isBlocked ? PhysicsScene::Failed : PhysicsScene::Succeeded);
        EXPECT_TRUE(IsSound(*test.scene));
        Scene::Poses moved;
        test.scene->DiffPoses(before, moved);
        EXPECT_EQ(moved.Size(), isBlocked ? 0u : 2u) << "the brick, and what stands on it";
        EXPECT_EQ(GetElement(*post).GetConnections().Contains(&GetElement(*brick)), !isBlocked);
        EXPECT_TRUE(GetElement(*turning).GetConnections().Contains(&GetElement(*brick)));
        // The solver is gone after success and after failure alike, so there is nothing left to
        // step or to end.
        EXPECT_EQ(test.scene->StepSolver(1), PhysicsScene::NoSolver);
        EXPECT_FALSE(test.scene->EndSolver(true));
    }
}

// If the two origins had to meet, the ring would end at the foot of the axle, at height 0. It
// keeps its height of 4 and its upside down turn, and moves sideways from x 3 to 0, since any
// place along the axle will do.
TEST(MoveTogether, AnAxleMayStayAnywhereInItsHole) {
    const auto getFeature = [](const Brick& brick) {
        return Scene::Feature{&GetElement(brick), GetElement(brick).GetFields()[0].Get(), 0, {}};
    };
    TestScene test;
    const RefPointer<Primitive> post = MakeAxle(73001, 4, 8, NoCap), ring = MakeAxle(73002, 5, 0.8f, NoCap);
    const Brick& standing = *test.Add(post.Get(), {});
    Matrix3D upsideDown;
    upsideDown.SetRotationAboutX(Pi);
    upsideDown.SetPosition({3, 4, 0});
    const Brick& loose = *test.Add(ring.Get(), upsideDown);
    ASSERT_TRUE(test.scene->MoveTogether(getFeature(loose), getFeature(standing)));
    EXPECT_EQ(Solve(*test.scene), PhysicsScene::Succeeded);
    const Matrix3D place = GetElement(loose).GetWorldTransform();
    EXPECT_TRUE(IsNear(place.GetPosition(), {0, 4, 0}, 0.01f));
    EXPECT_TRUE(IsNear(place.GetAxisY(), {0, -1, 0}, 0.01f)) << "it need not turn round";
    EXPECT_TRUE(GetElement(loose).GetConnections().Contains(&GetElement(standing)));
}

// --- Pulling ---

struct PulledBrick : TestScene {
    RefPointer<ClickPullSolverCallback> pull;
    Vector3 eye{0, 10, 10};

    Vector3 LookAt(const Vector3& point) const {
        Vector3 direction = point - eye;
        direction.Normalize();
        return direction;
    }
    // The callback is made once and kept, even after its solver has ended. A further Grab
    // therefore goes to the same one and returns false, both while a brick is held and after
    // Connect.
    bool Grab(const Brick& brick, const Vector3& pointed) {
        if (!pull)
            pull = scene->CreateClickPullSolverCallback();
        RigidElement& body = *GetElement(brick).GetRigidElement();
        return !!pull->AddAnchor(body, {}, body.GetTransform(), {&body}, {eye, LookAt(pointed)},
                                 body.GetTransform().GetPosition());
    }
    void Point(const Vector3& pointed) { pull->Update({eye, LookAt(pointed)}); }
    AnchorPhysicsSolverAnchor::State Pull() {
        AnchorPhysicsSolverAnchor::State state = AnchorPhysicsSolverAnchor::Moving;
        // At most 2000 steps of a 60th of a second, about 33 seconds of simulated time. If that
        // isn't enough the state is still Moving, which no test takes for arrived.
        for (int i = 0; i < 2000 && state == AnchorPhysicsSolverAnchor::Moving; ++i) {
            scene->StepSolver(1 / 60.0f);
            state = pull->GetAlignmentState();
        }
        return state;
    }
    // What the tool does once the brick has arrived.
    unsigned Connect() {
        Placement found;
        EXPECT_TRUE(pull->CommitConnections(found));
        scene->EndSolver(true);
        scene->ApplyPrimitiveConnections(found.connections);
        EXPECT_TRUE(IsSound(*scene));
        return found.connections.Size();
    }
};

// The brick that is pulled may start on the wrong side of the fixed one, even straight below the
// knob it is meant for, and has to go round it. The end is at 0.96 for the top and at -0.96 for
// the underside, where the top of the loose brick meets height 0.
TEST(ClickPull, AKnobComesInFromTheOpenSide) {
    const struct {
        const char* name;
        Vector3 eye, start, end;
    } cases[] = {
        {"onto the knob", {0, 10, 10}, {3, 3, 0}, {0, 0.96f, 0}},
        {"round the edge from below", {0, 10, 10}, {0.2f, -3, 0}, {0, 0.96f, 0}},
        {"from straight below", {0, 10, 10}, {0, -3, 0}, {0, 0.96f, 0}},
        {"under the brick", {0, -10, 10}, {3, -3, 1}, {0, -0.96f, 0}},
        {"under the brick, from above it", {0, -10, 10}, {0.1f, 3, 0.1f}, {0, -0.96f, 0}},
    };
    for (const auto& c : cases) {
        PulledBrick test;
        test.AddBrick({1, 1}, {0, 0, 0});
        Matrix3D place;
        place.SetPosition(c.start);
        const Brick& loose = *test.Add(GetBrickDesign({1, 1}), place);
        test.eye = c.eye;
        // Points at the face that the eye can see: the top at 0.96 from above, the underside at 0
        // from below.
        ASSERT_TRUE(test.Grab(loose, {0, c.eye.y > 0 ? 0.96f : 0, 0})) << c.name;
        EXPECT_EQ(test.Pull(), AnchorPhysicsSolverAnchor::Arrived) << c.name;
        EXPECT_TRUE(IsNear(GetElement(loose).GetWorldTransform().GetPosition(), c.end, 0.001f)) << c.name;
        EXPECT_EQ(test.Connect(), 1u) << c.name;
    }
}

TEST(ClickPull, NothingIsPulledIntoTheGround) {
    // The pointer is on the side of a brick, and the ray leaves it by the underside.
    for (const float height : {0.0f, 3.0f}) {
        PulledBrick test;
        Matrix3D place;
        place.SetPosition({0, height, 0});
        test.Add(GetBrickDesign({1, 1}), place);
        const Brick& loose = *test.AddBrick({1, 1}, {6, 0, 0});
        test.eye = {0, height + 10, 10};
        ASSERT_TRUE(test.Grab(loose, {0, height, 0}));
        // The state isn't checked, because the brick need not arrive when there is no place for
        // it.
        test.Pull();
        EXPECT_EQ(test.Connect(), height > 0 ? 1u : 0u) << "under a brick at " << height;
    }
}

TEST(ClickPull, ABrickGoesWhereThePointerShows) {
    PulledBrick test;
    test.AddBrick({1, 1}, {0, 0, 0});
    Brick* loose = test.AddBrick({1, 1}, {6, 0, 0});
    const auto getPlace = [&] { return GetElement(*loose).GetWorldTransform().GetPosition(); };
    const Vector3 onPost(0, 0.96f, 0);
    ASSERT_TRUE(test.Grab(*loose, onPost));
    EXPECT_FALSE(test.Grab(*loose, onPost)) << "one at a time";
    EXPECT_EQ(test.Pull(), AnchorPhysicsSolverAnchor::Arrived);
    EXPECT_TRUE(IsNear(getPlace(), onPost, 0.001f));

    // Off again, and over the ground at the same depth.
    test.Point({4, 0, 0});
    test.Pull();
    EXPECT_GT(getPlace().x, 2);
    test.Point(onPost);
    EXPECT_EQ(test.Pull(), AnchorPhysicsSolverAnchor::Arrived);
    EXPECT_EQ(test.Connect(), 1u);
    EXPECT_FALSE(test.Grab(*loose, onPost)) << "the solver has ended";
}

// Runs through 4 pairs, 3 caps on each part, either part moving and either way up: 144 pulls, each
// in a scene of its own. A cap closes one end, so the moving part may have to go round to the
// other one, and the message names the combination that failed.
TEST(ClickPull, EveryAxleFindsAWayIn) {
    const struct {
        const char* name;
        int subtype, partner;
        float length, partnerLength;
        bool grips;
    } pairs[] = {
        {"a cross axle", 4, 5, 4, 0.8f, false},
        {"a stepped axle", 2, 3, 0.8f, 1.6f, false},
        {"an axle with its end", 2, 17, 0.8f, 0.8f, false},
        {"a clip", 4, 5, 0.8f, 4, true},
    };
    for (const auto& pair : pairs)
        for (const int caps : {NoCap, StartCapped, EndCapped})
            for (const int partnerCaps : {NoCap, StartCapped, EndCapped})
                for (const bool movesAxle : {false, true})
                    for (const bool isTurned : {false, true}) {
                        const RefPointer<Primitive> axle = MakeAxle(74000, pair.subtype, pair.length, caps, pair.grips);
                        const RefPointer<Primitive> hole =
                            MakeAxle(74001, pair.partner, pair.partnerLength, partnerCaps);
                        PulledBrick test;
                        test.Add(movesAxle ? hole.Get() : axle.Get(), {});
                        Matrix3D place;
                        place.SetRotationAboutX(isTurned ? Pi : 0);
                        place.SetPosition({6, 1, 0});
                        const Brick& loose = *test.Add(movesAxle ? axle.Get() : hole.Get(), place);
                        // A height of 0.4 lies within even the shortest part, which is 0.8 long.
                        ASSERT_TRUE(test.Grab(loose, {0, 0.4f, 0}));
                        EXPECT_EQ(test.Pull(), AnchorPhysicsSolverAnchor::Arrived);
                        EXPECT_EQ(test.Connect(), 1u) << pair.name << " with caps " << caps << ", its hole with "
                                                      << partnerCaps << (movesAxle ? "; the axle" : "; the hole")
                                                      << " moves" << (isTurned ? " upside down" : "");
                    }
}

// The axle is 1.6 long in a hole of 4. Aimed at 3.6 it may slide, but its cap must not be drawn
// through the hole, nor may the axle slip out at the far end.
TEST(ClickPull, ACappedAxleStaysInItsHoleWhereverThePointerGoes) {
    const RefPointer<Primitive> hole = MakeAxle(74001, 5, 4, NoCap);
    for (const int caps : {StartCapped, EndCapped}) {
        const RefPointer<Primitive> axle = MakeAxle(74000, 4, 1.6f, caps);
        PulledBrick test;
        test.Add(hole.Get(), {});
        Matrix3D place;
        place.SetPosition({6, 1, 0});
        ASSERT_TRUE(test.Grab(*test.Add(axle.Get(), place), {0, 0.4f, 0}));
        EXPECT_EQ(test.Pull(), AnchorPhysicsSolverAnchor::Arrived);
        test.Point({0, 3.6f, 0}); // near the other end, which it didn't come in by
        test.Pull();
        // Goes on for a while after the pull has settled, so that an axle that slowly creeps out
        // would be noticed before the connections are counted.
        for (int i = 0; i < 100; ++i)
            test.scene->StepSolver(1 / 60.0f);
        EXPECT_EQ(test.Connect(), 1u) << "with caps " << caps;
    }
}

// The string is tied at the knot, above the hole by its length, and the target is given for the
// knot, not for the body. With a length of 2 and the hole meant for height 1, the string's end is
// held at height 3, still beside the axle, which is 4 long.
TEST(StringPull, AnAxleNearTheStringsEndIsConnected) {
    for (const float stringLength : {0.0f, 2.0f}) {
        TestScene test;
        const RefPointer<Primitive> axle = MakeAxle(74000, 4, 4, NoCap), hole = MakeAxle(74001, 5, 0.8f, NoCap);
        test.Add(axle.Get(), {});
        Matrix3D place, knot;
        place.SetPosition({6, 0, 0});
        RigidElement& body = *GetElement(*test.Add(hole.Get(), place)).GetRigidElement();
        knot.SetPosition({0, stringLength, 0});
        const RefPointer<StringPullSolverCallback> pull = test.scene->CreateStringPullSolverCallback();
        const RefPointer<AnchorPhysicsSolverAnchor> anchor = pull->CreateAnchor(body, knot, place * knot, {&body});
        ASSERT_TRUE(anchor);

        Placement found;
        // The anchor arrives at both places, as it goes where the string is held, axle or not. A
        // connection is found at 0.5 from the axle but not at 3, and asking for it doesn't make
        // it.
        for (const float x : {3.0f, 0.5f}) {
            place.SetPosition({x, 1, 0});
            anchor->SetTargetTransform(place * knot);
            // 500 steps are a little over 8 seconds of simulated time for each target.
            for (int i = 0; i < 500; ++i)
                test.scene->StepSolver(1 / 60.0f);
            EXPECT_EQ(anchor->Check(), AnchorPhysicsSolverAnchor::Arrived);
            EXPECT_EQ(test.scene->CanConnectRigidElements({&body}, found), x < 1)
                << "there is an axle within reach of the string's end, which is " << stringLength << " from the hole";
        }
        test.scene->EndSolver(true);
        EXPECT_FALSE(pull->CreateAnchor(body, {}, place, {&body})) << "the solver has ended";
    }
}
}
