#include "Model/ConnectionManipulator.h"
#include "Model/PartSelection.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "StarterCatalogue.h"
#include "Storage/StandardDirectories.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"
#include <algorithm>
#include <random>

// What users do to real models, in random series, with all collisions tested: whatever has become of a model, its file
// brings it back.
namespace PLOQ {
namespace {
using Parts = BasicArray<RefPointer<Part>>;

class EditedSample {
public:
    EditedSample(const String& name, unsigned newSeed, const BrickDatabase& newDatabase)
        : seed(newSeed), random(newSeed), database(newDatabase) {
        steps << "seed " << seed << ", steps:\n";
        AString text;
        EXPECT_TRUE(LoadTextFile(*OpenBuildFolder(), "Models/" + name + ".qbf/IMAGE100.QBFML", text));
        Load(*test.scene, text);
    }

    void Run(int stepCount) {
        void (EditedSample::* const edits[])() = {&EditedSample::TurnJoint,    &EditedSample::TurnJoint,
                                                  &EditedSample::CarryParts,   &EditedSample::CopyParts,
                                                  &EditedSample::RemoveBricks, &EditedSample::GroupParts};
        for (int i = 0; i < stepCount && !testing::Test::HasFailure(); ++i) {
            (this->*edits[Pick(std::size(edits))])();
            EXPECT_TRUE(IsSound(*test.scene)) << steps.str();
            if (i % 5 == 4)
                CheckFile();
        }
    }

private:
    int Pick(std::size_t count) { return std::uniform_int_distribution<int>(0, static_cast<int>(count) - 1)(random); }
    Brick& PickBrick() { return *test.scene->GetBricks()[Pick(test.scene->GetBricks().Size())]; }
    // With their bricks, and perhaps with their groups.
    Parts PickParts(int most) {
        Parts picked, expanded;
        for (int i = Pick(most); i >= 0; --i)
            picked.PushBack(&PickBrick().GetPart(0));
        ExpandPartSelection(picked, expanded, {.wholeBricks = true, .wholeGroups = Pick(2) == 0});
        return expanded;
    }

    // --- Files ---

    // Expects that every brick finds its place.
    void Load(Scene& scene, const AString& text) {
        StorageScene2 model;
        ModelLoaderAbstract loader(&database);
        EXPECT_TRUE(loader.Load(text, model, 0) && loader.errors.IsEmpty());
        database.ResolveModelBricks(model);
        SceneLoadMap loaded;
        BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
        EXPECT_TRUE(scene.LoadFromStorageScene2(model, loaded, unplaced, unbuilt, database, nullptr, nullptr));
        for (const auto* list : {&unplaced, &unbuilt})
            for (const RefPointer<StorageScene2::Brick>& brick : *list)
                ADD_FAILURE() << "a " << brick->designID << " stays out at "
                              << brick->parts[0]->bones[0]->transformation << '\n'
                              << steps.str();
    }
    void CheckFile() {
        StorageScene2 model;
        SceneSaveMap saved;
        test.scene->SaveToStorageScene2(model, saved);
        AString text;
        EXPECT_TRUE(ModelSaverQBFML5().MakeText(model, text));
        TestScene again;
        Load(*again.scene, text);
        const Scene::Statistics before = test.scene->GetStatistics(), after = again.scene->GetStatistics();
        EXPECT_EQ(after.instanceBricks, before.instanceBricks) << steps.str();
        // What a joint has turned onto something else is connected with it only now.
        EXPECT_GE(after.primitiveConnections, before.primitiveConnections) << steps.str();
        EXPECT_LE(after.rigidElements, before.rigidElements) << steps.str();
        EXPECT_LE(after.hingedElements, before.hingedElements) << steps.str();
    }

    // --- The edits ---

    void TurnJoint() {
        PrimitiveElement& element = GetElement(PickBrick());
        const float angle = 0.01f * Pick(314);
        steps << "  turn a joint of a " << element.GetPrimitive().designID << " by " << angle << '\n';
        if (const RefPointer<ConnectionManipulator> joint = element.CreateConnectionManipulator())
            joint->TurnHinge(PhysicsSide(Pick(2) == 0), angle);
    }
    // Beside all that is there, or where it was.
    void PutDown(Scene& carried, bool canStay) {
        Matrix3D place;
        if (!canStay || Pick(2) == 0) {
            const BoundingBox all = test.scene->GetBoundingBox(Element::Bounds::Exact),
                              own = carried.GetBoundingBox(Element::Bounds::Exact);
            // What is carried can be as wide as all: always to the same side, places would soon be too far for floats.
            const Vector3 size = all.Size();
            const auto axis = std::min_element(size.Data(), size.Data() + 3) - size.Data();
            Vector3 way;
            way.Data()[axis] = all.maximum.Data()[axis] - own.minimum.Data()[axis] + 1;
            place.SetPosition(way);
        }
        Placement placement;
        EXPECT_TRUE(test.scene->CanConnectScene(carried, place, placement)) << steps.str();
        test.scene->MergeScene(carried, placement);
    }
    void CarryParts() {
        const Parts parts = PickParts(4);
        steps << "  carry " << parts.Size() << " parts\n";
        const unsigned before = test.scene->GetPrimitiveElements().Size();
        const RefPointer<Scene> carried = test.brickConnect->NewScene();
        EXPECT_TRUE(test.scene->MovePartsTo(parts, *carried)) << steps.str();
        PutDown(*carried, true);
        EXPECT_EQ(test.scene->GetPrimitiveElements().Size(), before) << steps.str();
    }
    void CopyParts() {
        const Parts parts = PickParts(4);
        steps << "  copy " << parts.Size() << " parts\n";
        const RefPointer<Scene> carried = test.brickConnect->NewScene();
        SceneCopyMap copies;
        test.scene->CopyPartsTo(parts, *carried, copies, Scene::CopyGroups::Yes, 0);
        EXPECT_EQ(copies.parts.Size(), parts.Size()) << steps.str();
        PutDown(*carried, false);
    }
    void RemoveBricks() {
        BasicArray<RefPointer<Brick>> removed;
        for (int i = Pick(4); i >= 0; --i)
            removed.PushBack(&PickBrick());
        const bool isUndone = Pick(2) == 0;
        steps << "  remove " << removed.Size() << " bricks" << (isUndone ? ", and put them back\n" : "\n");
        test.scene->RemoveBricks(removed);
        if (isUndone)
            test.scene->InsertBricks(removed);
    }
    void GroupParts() {
        const Parts parts = PickParts(4);
        steps << "  group " << parts.Size() << " parts\n";
        test.scene->CreateBrickGroup(nullptr, parts);
    }

    const unsigned seed;
    std::mt19937 random;
    const BrickDatabase& database;
    std::ostringstream steps;
    TestScene test;
};
}

TEST(EditedSamples, ComeBackFromTheirFiles) {
    MemoryFolder appData; // for pictures of what stays out
    SetStandardDirectory(StandardDirectoryKind::AppData, &appData.Get());
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    ASSERT_TRUE(database);
    for (const String name : {"House", "Crane", "Car"})
        for (unsigned seed = 1; seed <= 3 && !HasFailure(); ++seed)
            EditedSample(name, seed, *database).Run(80);
}
}
