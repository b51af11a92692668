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
}
