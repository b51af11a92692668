#include "Model/ClickPullSolverCallback.h"
#include "StarterCatalogue.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

namespace PLOQ {
enum class Face { Top, Bottom };
// The feature in the middle of the first knob.
static Scene::Feature GetFirstKnob(const Brick& brick, Face face) {
    for (const RefPointer<ConnectionField>& field : GetElement(brick).GetFields()) {
        if (field->GetFieldType() != ConnectionField::Planar || field->IsOddSide() != (face == Face::Top))
            continue;
        const auto& cells = static_cast<const ConnectionFieldPlanar&>(*field);
        Scene::Feature feature{&GetElement(brick), field.Get(), cells.GetCellIndex(1, 1), {}};
        feature.offset.SetPosition(cells.GetCellPosition(feature.cell));
        return feature;
    }
    ADD_FAILURE() << "no knobs";
    return {};
}

TEST(MovingBricks, SnapOntoEachOtherFromAnywhere) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    const struct {
        const char* name;
        unsigned moving, standing;
        Vector3 place; // of the moving one
    } cases[] = {
        {"2 x 2 on 2 x 2",        1007, 1007, {0, 0.96f, 0}   },
        {"2 x 4 on 2 x 2",        1009, 1007, {0, 0.96f, 0}   },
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
            ASSERT_TRUE(
                test.scene->MoveTogether(GetFirstKnob(*moving, Face::Bottom), GetFirstKnob(*standing, Face::Top)));
            PhysicsScene::StepResult result = PhysicsScene::Running;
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
            const Vector3 eye(0, 10, 10), pointed(0, 0.96f, 0);
            Vector3 look = pointed - eye;
            look.Normalize();
            ASSERT_TRUE(pull->AddAnchor(body, {}, start, {&body}, {eye, look}, start.GetPosition()));
            for (int i = 0; i < 2000 && pull->GetAlignmentState() != AnchorPhysicsSolverAnchor::Arrived; ++i)
                test.scene->StepSolver(1 / 60.0f);
            EXPECT_TRUE(IsNear(GetElement(*brick).GetWorldTransform().GetPosition(), pointed, 0.001f)) << design;
            Placement found;
            EXPECT_TRUE(pull->CommitConnections(found)) << design << " turned by " << turn;
            EXPECT_FALSE(found.connections.IsEmpty()) << design << " turned by " << turn;
        }
}
}
