/*
 * Loads the sample models from the build folder and checks that they are whole and that their
 * movable parts move. The fixture loads the brick database once for all its tests. ReadSample
 * turns a model's text into a storage model through Read, and Load then builds the scene from it.
 * One test saves the scene to text, loads it again and compares the two; the other measures how
 * far each hinge turns with MeasureFreedom.
 */
#include "Model/ConnectionManipulator.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "StarterCatalogue.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

namespace PLOQ {
namespace {
class SampleModels : public testing::Test {
protected:
    static void SetUpTestSuite() { database = LoadCatalogue("db"); }
    // Releases the database with the suite instead of leaving it to the end of the program.
    static void TearDownTestSuite() { database = nullptr; }

    // Expects that every brick finds its place.
    static void Load(Scene& scene, StorageScene2& model) {
        // The model's bricks have to be matched with the database before the scene is built from
        // them.
        database->ResolveModelBricks(model);
        SceneLoadMap loaded;
        BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
        EXPECT_TRUE(scene.LoadFromStorageScene2(model, loaded, unplaced, unbuilt, *database, nullptr, nullptr));
        EXPECT_TRUE(unplaced.IsEmpty());
        EXPECT_TRUE(unbuilt.IsEmpty());
    }
    static RefPointer<StorageScene2> Read(const AString& text) {
        RefPointer<StorageScene2> model(new StorageScene2);
        ModelLoaderAbstract loader(database.Get());
        // A failed expectation doesn't end the function, so the caller gets a model even when the
        // text can't be read.
        EXPECT_TRUE(loader.Load(text, *model, 0));
        EXPECT_TRUE(loader.errors.IsEmpty());
        return model;
    }
    static RefPointer<StorageScene2> ReadSample(const String& name) {
        AString text;
        EXPECT_TRUE(LoadTextFile(*OpenBuildFolder(), "Models/" + name + ".qbf/IMAGE100.QBFML", text)) << name;
        return Read(text);
    }

    // How many degrees somebody can turn a hinge with the mouse, from one end to the other; 360 when it has no ends.
    static double MeasureFreedom(ConnectionManipulator& joint, PhysicsSide side) {
        constexpr float step = 5 * Pi / 180;
        // The angle is added up from the start of the measurement, and low and high keep its
        // extremes. A hinge that goes 30 degrees one way and 80 the other ends with 30 and -80,
        // which makes 110.
        double turned = 0, low = 0, high = 0;
        for (const float direction : {step, -step})
            for (int i = 0; i < 144 && high - low < 2 * Pi; ++i) {
                const float before = joint.GetHingeAngle();
                joint.TurnHinge(side, direction);
                // The hinge angle may jump by a whole round between two steps. The remainder takes
                // the short way, so that going from 179 to -179 degrees counts as 2 and not as
                // -358; this needs steps below half a round.
                turned += std::remainder(joint.GetHingeAngle() - before, 2 * Pi);
                low = std::min(low, turned);
                high = std::max(high, turned);
            }
        return (high - low) * 180 / Pi;
    }

    static RefPointer<BrickDatabase> database;
};
RefPointer<BrickDatabase> SampleModels::database;
}

TEST_F(SampleModels, AreWhole) {
    for (const String name : {"House", "Crane", "Car"}) {
        const RefPointer<StorageScene2> model = ReadSample(name);
        EXPECT_TRUE(OpenBuildFolder()->FileExists("Models/" + name + ".qbf/IMAGE100.PNG")) << name;
        EXPECT_GE(model->bricks.Size(), 50u) << name;
        EXPECT_LE(model->bricks.Size(), 300u) << name;
        TestScene test;
        Load(*test.scene, *model);
        EXPECT_TRUE(IsSound(*test.scene)) << name;
        EXPECT_EQ(test.scene->GetHingedElements().Size(), 1u) << name << " doesn't hang together";

        // Saved and loaded again it is the same.
        const RefPointer<StorageScene2> saved(new StorageScene2);
        SceneSaveMap saves;
        test.scene->SaveToStorageScene2(*saved, saves);
        AString text;
        ASSERT_TRUE(ModelSaverQBFML5().MakeText(*saved, text));
        TestScene again;
        // The pointer that Read returns lives until the end of this statement, so the model
        // outlasts the loading.
        Load(*again.scene, *Read(text));
        const auto &elements = test.scene->GetPrimitiveElements(), &copies = again.scene->GetPrimitiveElements();
        // Ends the test when the numbers differ, as the loop below uses one index for both lists.
        // It also expects that saving keeps the order of the elements.
        ASSERT_EQ(copies.Size(), elements.Size());
        for (unsigned i = 0; i < elements.Size(); ++i) {
            EXPECT_EQ(copies[i]->GetPrimitive().designID, elements[i]->GetPrimitive().designID);
            EXPECT_EQ(copies[i]->GetPart()->GetMaterials(), elements[i]->GetPart()->GetMaterials());
            EXPECT_EQ(copies[i]->GetPart()->GetDecorations(), elements[i]->GetPart()->GetDecorations());
            EXPECT_TRUE(IsNear(copies[i]->GetWorldTransform(), elements[i]->GetWorldTransform()));
        }
        EXPECT_EQ(again.scene->GetHingedElements().Size(), 1u);
        EXPECT_EQ(again.scene->GetGroups().Size(), test.scene->GetGroups().Size());
    }
}

TEST_F(SampleModels, Move) {
    const struct {
        const char *model, *what;
        unsigned design; // of the part that is turned
        int count;
        // The least freedom that is accepted, 1 degree below the 110 at which doors, shutters and
        // panes stop, to allow for rounding.
        double degrees;
    } cases[] = {
        {"House", "door", 3402, 1, 109},      {"House", "shutter", 3406, 6, 109}, {"House", "pane", 3404, 5, 109},
        {"Crane", "turntable", 3110, 1, 360}, {"Crane", "jib", 2106, 2, 100},     {"Crane", "winch", 2404, 1, 360},
        {"Car", "axle", 2404, 2, 360},
    };
    for (const auto& c : cases) {
        TestScene test;
        Load(*test.scene, *ReadSample(c.model));
        int count = 0;
        for (const RefPointer<PrimitiveElement>& element : test.scene->GetPrimitiveElements()) {
            if (element->GetPrimitive().designID != c.design)
                continue;
            ++count;
            const RefPointer<ConnectionManipulator> joint = element->CreateConnectionManipulator();
            ASSERT_TRUE(joint) << c.what;
            // The side of the element's own body is the one turned, so the door moves and not the
            // house.
            const PhysicsSide side = joint->GetSide(*element->GetRigidElement());
            // The hinge isn't turned back afterwards, so the next part is measured with this one
            // left where its measurement ended.
            EXPECT_GE(MeasureFreedom(*joint, side), c.degrees) << c.what << ' ' << count;
        }
        // Without the count, a model that lacks the part would pass, as the loop would have
        // nothing to check.
        EXPECT_EQ(count, c.count) << c.what;
    }
}
}
