#include "Model/Connectivity/ConnectionFieldAxle.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

// Moving bricks with the physics.
namespace PLOQ {
enum Face { Top, Bottom };
// The feature in the middle of a face's first knob.
static Scene::Feature GetKnob(const Brick& brick, Face face) {
    PrimitiveElement& element = GetElement(brick);
    const auto& field = static_cast<ConnectionFieldPlanar&>(*element.GetFields()[face]);
    Scene::Feature feature{&element, element.GetFields()[face].Get(), field.GetCellIndex(1, 1), {}};
    feature.offset.SetPosition(field.GetCellPosition(feature.cell));
    return feature;
}

static PhysicsScene::StepResult Solve(Scene& scene) {
    PhysicsScene::StepResult result = PhysicsScene::Running;
    for (int i = 0; i < 5000 && result == PhysicsScene::Running; ++i)
        result = scene.StepSolver(1);
    return result;
}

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
        EXPECT_EQ(test.scene->StepSolver(1), PhysicsScene::NoSolver);
        EXPECT_FALSE(test.scene->EndSolver(true));
    }
}

TEST(MoveTogether, AnAxleMayStayAnywhereInItsHole) {
    const auto makeAxle = [](unsigned designID, int subtype, float length) {
        AxleSettings settings;
        settings.length = length;
        const RefPointer<Primitive> design = MakeDesign(designID, {-0.1f, 0, -0.1f, 0.1f, length, 0.1f},
                                                        {CreateAxleConnectionField({}, subtype, settings)});
        design->bones.Front().collisionVolumes.Clear(); // the hole has none of its own
        return design;
    };
    const auto getFeature = [](const Brick& brick) {
        return Scene::Feature{&GetElement(brick), GetElement(brick).GetFields()[0].Get(), 0, {}};
    };
    TestScene test;
    const RefPointer<Primitive> post = makeAxle(73001, 4, 8), ring = makeAxle(73002, 5, 0.8f);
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
}
