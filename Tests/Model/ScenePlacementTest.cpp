/*
 * Holds a dragged scene over a target scene and checks where it snaps, what it would connect with
 * and when a place is refused. A placement begins once the dragged scene has its bricks; each snap
 * then fills in a transform and the connections found there, and merging the scene makes those
 * connections real. The last test does without dragging: bodies are moved by their physics, the
 * scene is notified, and their connections are first looked up and then applied.
 */
#include "Connectivity/ConnectionFieldAxle.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

// Dragging the bricks of one scene over another one.
namespace PLOQ {
// Takes the place in units, whereas AddBrick counts knobs and brick heights: knob place 6, 1, 6 is
// 4.8, 0.96, 4.8 here.
static Matrix3D At(const Vector3& place, float degrees = 0) {
    Matrix3D transform;
    transform.SetRotationAboutY(degrees * Pi / 180);
    transform.SetPosition(place);
    return transform;
}

class ScenePlacement : public testing::Test {
protected:
    ScenePlacement() {
        ground = target.AddBrick({8, 8}, {0, 0, 0});
        dragged.AddBrick({2, 2}, {0, 0, 0});
        // Comes after the dragged brick has been added. The target may still change afterwards, as
        // several tests do, but whoever adds to the dragged scene begins the placement again.
        target.scene->BeginPlacement(*dragged.scene);
    }

    // Looks straight down on the place where the dragged scene is held, from high above.
    bool SnapFromAbove(const Vector3& place) {
        // The height of the given place is not used: the scene is held at 2 whatever it says. The
        // 0.4 in x and z sends the ray through the middle of the dragged brick, which is two knobs
        // wide and has its origin at a corner knob.
        const Vector3 held(place.x, 2, place.z);
        return target.scene->SnapAlongRay(candidates, {held + Vector3(0.4f, 200, 0.4f), {0, -1, 0}}, At(held), 100000,
                                          placement, isFallback);
    }

    TestScene target, dragged;
    Brick* ground;
    BasicArray<PrimitiveElement*> candidates; // all
    Placement placement;
    bool isFallback = false;
};

// The one placement is used for all cases, so a refused snap has to reset it: the expected
// transform is then that of the origin, without connections. A free place with nothing near is
// possible too, and leaves the scene where it is held.
TEST_F(ScenePlacement, SnapsToTheNearestPlace) {
    target.AddBrick({1, 1}, {6, 1, 6});
    const struct {
        const char* name;
        Vector3 held;
        float degrees;
        Vector3 snapped;
        bool isPossible, connects;
    } cases[] = {
        {"a little off", {0.9f, 1.1f, 0.7f}, 0, {0.8f, 0.96f, 0.8f}, true, true},
        {"and turned a little", {0.9f, 1.1f, 0.7f}, 9, {0.8f, 0.96f, 0.8f}, true, true},
        {"in the air", {0.9f, 3, 0.7f}, 0, {0.9f, 3, 0.7f}, true, false},
        {"in the ground", {0.9f, 0.4f, 0.7f}, 0, {}, false, false},
        {"where something stands", {4.9f, 1, 4.9f}, 0, {}, false, false},
        {"beside it", {3.1f, 1, 4.9f}, 0, {3.2f, 0.96f, 4.8f}, true, true},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(target.scene->SnapNear(At(c.held, c.degrees), 0.25f, placement), c.isPossible) << c.name;
        EXPECT_EQ(!placement.connections.IsEmpty(), c.connects) << c.name;
        EXPECT_TRUE(IsNear(placement.transform, At(c.snapped))) << c.name;
    }
    target.scene->EndPlacement();
    EXPECT_FALSE(target.scene->SnapNear(At({0, 3, 0}), 0.25f, placement)) << "nothing is dragged any more";
}

TEST_F(ScenePlacement, ConnectsWithAHiddenBrickWhereItComesToRest) {
    // This is at x 16, well past the end of the ground at x 6, so the hidden brick is the one
    // thing to connect with.
    target.AddBrick({2, 2}, {20, 1, 0})->SetHidden(true);
    EXPECT_TRUE(target.scene->SnapNear(At({16.2f, -0.3f, 0}), 0.25f, placement));
    EXPECT_TRUE(IsNear(placement.transform, At({16.2f, -0.3f, 0}))) << "what can't be seen draws nothing to it";
    // Held exactly under the hidden brick, at 0 with the other at 0.96, it needs no snapping, and
    // the connection is made all the same.
    ASSERT_TRUE(target.scene->SnapNear(At({16, 0, 0}), 0.25f, placement));
    target.scene->MergeScene(*dragged.scene, placement);
    EXPECT_EQ(target.scene->GetStatistics().primitiveConnections, 1u);
}

TEST_F(ScenePlacement, SnapsToWhatThePointerShows) {
    candidates = {&GetElement(*target.AddBrick({2, 2}, {20, 0, 0}))};
    EXPECT_FALSE(SnapFromAbove({1.7f, 0, 1.5f})) << "the ground is no candidate";
    candidates.Clear();
    EXPECT_TRUE(SnapFromAbove({1.7f, 0, 1.5f}));
    EXPECT_TRUE(IsNear(placement.transform, At({1.6f, 0.96f, 1.6f})));
    target.scene->MergeScene(*dragged.scene, placement);
    EXPECT_TRUE(IsSound(*target.scene));
    // Counted by pairs of bricks, not by knobs: the four knobs under the brick make one
    // connection.
    EXPECT_EQ(target.scene->GetStatistics().primitiveConnections, 1u);
}

// The brick would fill the heights from 0.96 to 1.92, and the roof lies from 1.5 to 1.7. The
// refused place is still reported, with the fallback flag set. The second round must give the same
// answer as the first, and deleting the roof must make the scene look again.
TEST_F(ScenePlacement, RemembersARefusalUntilTheSceneChanges) {
    // They leave no room for a brick between them and the ground, and nothing can be put onto them.
    const RefPointer<Primitive> board = MakeDesign(72000, {-0.4f, 0, -0.4f, 6, 0.2f, 6}, {});
    const RefPointer<Brick> roof = target.Add(board.Get(), At({0, 1.5f, 0}));
    ASSERT_TRUE(roof && target.Add(board.Get(), At({0, -0.5f, 0})));
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(SnapFromAbove({1.7f, 0, 1.5f}));
        EXPECT_TRUE(isFallback) << "it would be there but for the roof";
        EXPECT_TRUE(IsNear(placement.transform, At({1.6f, 0.96f, 1.6f})));
    }
    target.scene->DeleteBricks({roof});
    EXPECT_TRUE(SnapFromAbove({1.7f, 0, 1.5f}));
    EXPECT_FALSE(isFallback);

    ground->SetHidden(true);
    EXPECT_FALSE(SnapFromAbove({1.7f, 0, 1.5f})) << "nobody snaps to what can't be seen";
}

// The second brick is 12 knobs or 9.6 units along, so held at -9.5 it is at x 0.1 and y 1.2, close
// to the knobs at 0 and 0.96. The first one hangs beside the ground, which begins at x -0.4. A
// lead that isn't in the dragged scene must count as none. The snap succeeds in every case, as the
// held place is free; what differs is whether it connects.
TEST_F(ScenePlacement, OnlyTheLeadLooksForAPlace) {
    // Two bricks far apart: the second one is over the ground, the first one isn't.
    const Brick *first = dragged.scene->GetBricks().Front().Get(), *second = dragged.AddBrick({2, 2}, {12, 0, 0});
    const Matrix3D held = At({-9.5f, 1.2f, 0.1f});
    const struct {
        const char* name;
        const Brick* lead;
        Scene::Lead use;
        bool connects;
    } cases[] = {
        {"everybody looks", nullptr, Scene::Lead::First, true},
        {"only the first one", first, Scene::Lead::Only, false}, // only the second is near a knob
        {"first the first", first, Scene::Lead::First, true},
        {"only the second", second, Scene::Lead::Only, true},
        {"a stranger", ground, Scene::Lead::First, true},
    };
    for (const auto& c : cases) {
        target.scene->BeginPlacement(*dragged.scene, c.lead ? &GetElement(*c.lead) : nullptr, c.use);
        EXPECT_TRUE(target.scene->SnapNear(held, 0.25f, placement)) << c.name;
        EXPECT_EQ(!placement.connections.IsEmpty(), c.connects) << c.name;
    }
}

TEST(Scene, SlidesAlongAnAxleThatIsFoundOnce) {
    // A long upright axle, and a ring for it.
    const auto makeAxle = [](int subtype, float length) {
        AxleSettings settings;
        settings.length = length;
        return CreateAxleConnectionField({}, subtype, settings);
    };
    const RefPointer<Primitive> axle = MakeDesign(72001, {-0.2f, 0, -0.2f, 0.2f, 8, 0.2f}, {makeAxle(4, 8)}),
                                ring = MakeDesign(72002, {-0.6f, 0, -0.6f, 0.6f, 0.8f, 0.6f}, {makeAxle(5, 0.8f)});
    TestScene target, dragged;
    target.scene->physicsChecks = false; // the ring is a whole box
    ASSERT_TRUE(target.Add(axle.Get(), {}));
    ASSERT_TRUE(dragged.Add(ring.Get(), {}));
    target.scene->BeginPlacement(*dragged.scene);
    const Vector3 eye(0, 3, 20);
    for (const float height : {2.0f, 2.3f, 4.1f}) {
        Vector3 direction = Vector3(0, height, 0) - eye;
        direction.Normalize();
        Placement placement;
        bool isFallback;
        ASSERT_TRUE(
            target.scene->SnapAlongRay({}, {eye, direction}, At({0, height, 0.1f}), 10000, placement, isFallback))
            << height;
        EXPECT_EQ(placement.connections.Size(), 1u);
        EXPECT_TRUE(IsNear(placement.transform.GetPosition(), Vector3(0, height, 0), 0.08f));
    }
}

TEST(Scene, MovedBodiesFindTheirNewNeighboursOnce) {
    TestScene test;
    Brick *lower = test.AddBrick({2, 2}, {0, 0, 0}), *left = test.AddBrick({2, 2}, {5, 0, 0}),
          *upper = test.AddBrick({2, 2}, {9, 0, 0});
    // As a solver moves them.
    GetElement(*left).GetRigidElement()->GetPhysicsElement().SetTransform(KnobPlace{0, 1, 0}.GetTransform());
    GetElement(*upper).GetRigidElement()->GetPhysicsElement().SetTransform(KnobPlace{0, 2, 0}.GetTransform());
    test.scene->NotifyTransformsChanged();
    Placement found;
    ASSERT_TRUE(test.scene->CanConnectRigidElements(
        {GetElement(*left).GetRigidElement(), GetElement(*upper).GetRigidElement()}, found));
    // One between the lower brick and the left one, one between the two moved bodies. The latter
    // could be found from either side and must be listed once.
    EXPECT_EQ(found.connections.Size(), 2u);
    test.scene->ApplyPrimitiveConnections(found.connections);
    // The lowest and the highest brick don't touch; they share a body because each is connected
    // with the one between them.
    EXPECT_EQ(GetElement(*lower).GetRigidElement(), GetElement(*upper).GetRigidElement());
    EXPECT_TRUE(IsSound(*test.scene));
}
}
