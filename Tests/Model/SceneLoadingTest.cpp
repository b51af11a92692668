/*
 * Loads models from QBFML text into a scene, saves them again and checks what is kept, what is
 * handed back and what a cancelled load leaves behind. The fixture gives the path: Read parses
 * text to a StorageScene2, Load fills the scene and sorts failures into unplaced and unbuilt, and
 * Save with Describe leads back to text. The catalogue is shared by the whole suite, while the
 * scene and the lists are new for each test. Load empties the lists before it starts but not the
 * scene, so tests clear the scene themselves between full loads.
 */
#include "Model/SceneLoading.h"
#include "Catalogue/Primitive.h"
#include "Content/StarterCatalogue.h"
#include "Model/BrickGroup.h"
#include "Model/ElementDescription.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelLoaderQBFML5.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Settings/LocalizedString.h"
#include "Storage/StandardDirectories.h"
#include "Support/MemoryFolder.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"
#include <limits>
#include <thread>

// Between scenes and the models of files.
namespace PLOQ {
namespace {
using Records = BasicArray<RefPointer<StorageScene2::Brick>>;

class SceneLoading : public testing::Test {
protected:
    // Loading the catalogue once serves the whole suite. If that fails, the check in SetUp stops
    // each test before it can use the null pointer.
    static void SetUpTestSuite() { catalogue = LoadCatalogue("db"); }
    static void TearDownTestSuite() { catalogue = nullptr; }
    void SetUp() override {
        ASSERT_TRUE(catalogue);
        // Files meant for the application data folder land in memory here, where a test can read
        // them back.
        SetStandardDirectory(StandardDirectoryKind::AppData, &appData.Get());
    }

    static RefPointer<StorageScene2> Read(const AString& text) {
        const RefPointer<StorageScene2> model(new StorageScene2);
        ModelLoaderQBFML5 loader(catalogue.Get());
        // Callers give just the content; the root element with its version is added here.
        EXPECT_TRUE(loader.Load("<QBFML versionMajor='5' versionMinor='0'>" + text + "</QBFML>", *model, 0));
        return model;
    }
    bool Load(const StorageScene2& model, Scene::LoadCallback* callback = nullptr) {
        loaded = {};
        unplaced.Clear();
        unbuilt.Clear();
        return test.scene->LoadFromStorageScene2(model, loaded, unplaced, unbuilt, *catalogue, callback, nullptr);
    }
    RefPointer<StorageScene2> Save() const {
        const RefPointer<StorageScene2> model(new StorageScene2);
        SceneSaveMap saved;
        test.scene->SaveToStorageScene2(*model, saved);
        return model;
    }
    // Equal texts are equal models.
    static AString Describe(const StorageScene2& model) {
        AString text;
        EXPECT_TRUE(ModelSaverQBFML5().MakeText(model, text));
        return text;
    }

    static RefPointer<BrickDatabase> catalogue;
    MemoryFolder appData;
    TestScene test;
    SceneLoadMap loaded;
    Records unplaced, unbuilt;
};
RefPointer<BrickDatabase> SceneLoading::catalogue;

// A brick on another one, a door that stands open, and a chain.
constexpr const char* House = R"(
<Behaviors><Behavior BehaviorName="Notes"><Attribute Key="Author" Value="Ann"/></Behavior></Behaviors>
<Bricks>
  <Brick refID="0" designID="1009" itemNos="300926"><Behavior BehaviorName="Price"/>
    <Part refID="0" designID="1009" materials="26"><Bone refID="0" t="0,0,0"/></Part></Brick>
  <Brick refID="1" designID="1301"><Part refID="1" designID="1301" materials="21" decoration="501"><Bone refID="1" t="0.8,0.96,0"/></Part></Brick>
  <Brick refID="2" designID="9021">
    <Part refID="2" designID="3401" materials="1"><Bone refID="2" t="8,0,0"/></Part>
    <Part refID="3" designID="3402" materials="21"><Behavior BehaviorName="Bell"/>
      <Bone refID="3" angle="-90" a="0,1,0" t="7.78,0.2,0.4"/></Part></Brick>
  <Brick refID="3" designID="3803"><Part refID="4" designID="3803" materials="199">CHAIN</Part></Brick>
</Bricks>
<GroupSystems><GroupSystem><Group name="House" t="1,2,3" pivot="4,5,6" partRefs="0,1,99">
  <Behavior BehaviorName="Locked"/><Group name="Entrance" partRefs="2,3"/></Group></GroupSystem></GroupSystems>)";
}

// The House text uses bone numbers 0 to 3, so the chain's bones start at 4. They are placed as the
// design has them, but shifted by -8 in z to keep clear of the other bricks.
static AString GetHouse(const Primitive& chain) {
    AString bones, text = House;
    for (unsigned i = 0; i < chain.bones.Size(); ++i) {
        const Vector3 place = chain.bones[i].transform.GetPosition();
        const std::string bone = "<Bone refID='" + std::to_string(4 + i) + "' t='" + std::to_string(place.x) + "," +
                                 std::to_string(place.y) + "," + std::to_string(place.z - 8) + "'/>";
        bones += AString(bone.c_str());
    }
    text.ReplaceAll("CHAIN", bones);
    return text;
}

TEST_F(SceneLoading, KeepsAllThatAModelHas) {
    const RefPointer<StorageScene2> model = Read(GetHouse(*catalogue->GetPrimitive(3803)));
    ASSERT_TRUE(Load(*model));
    EXPECT_TRUE(unplaced.IsEmpty() && unbuilt.IsEmpty());
    EXPECT_TRUE(IsSound(*test.scene));
    EXPECT_EQ(test.scene->GetStatistics().hingedElements, 3u);
    EXPECT_EQ(loaded.elements.Size(), test.scene->GetPrimitiveElements().Size());
    EXPECT_EQ(test.scene->GetAllBehaviors().Size(), 3u);

    const RefPointer<StorageScene2> saved = Save();
    ASSERT_EQ(saved->bricks.Size(), 4u);
    for (unsigned i = 0; i < saved->bricks.Size(); ++i) {
        const StorageScene2::Brick &brick = *saved->bricks[i], &original = *model->bricks[i];
        EXPECT_EQ(brick.itemNos, original.itemNos);
        ASSERT_EQ(brick.parts.Size(), original.parts.Size());
        for (unsigned j = 0; j < brick.parts.Size(); ++j) {
            EXPECT_EQ(brick.parts[j]->designID, original.parts[j]->designID);
            ASSERT_EQ(brick.parts[j]->bones.Size(), original.parts[j]->bones.Size());
            for (unsigned bone = 0; bone < brick.parts[j]->bones.Size(); ++bone)
                EXPECT_TRUE(IsNear(brick.parts[j]->bones[bone]->transformation,
                                   original.parts[j]->bones[bone]->transformation));
        }
    }
    EXPECT_EQ(saved->rigidSystems.Size(), 3u);
    const StorageScene2::Group& house = *saved->groupSystems[0].groups[0];
    // The text lists parts 0, 1 and 99, but there is no part 99, so two remain.
    EXPECT_EQ(house.parts.Size(), 2u);
    EXPECT_EQ(house.groups[0]->parts.Size(), 2u);

    // Once more gives the same file.
    const AString text = Describe(*saved);
    // Find gives a position, so 0 or more means found. The word hinge isn't in the source text; it
    // has to come from the saver.
    for (const char* kept : {"Author", "Price", "Bell", "Locked", "Entrance", "decoration", "hinge"})
        EXPECT_GE(text.Find(kept), 0) << kept;
    test.scene->Clear();
    ASSERT_TRUE(Load(*saved));
    // The first save may differ in form from the text that was read, but loading and saving it
    // again must not change a single character.
    EXPECT_EQ(Describe(*Save()), text);
}

// Tested each against each, they would take many minutes.
TEST_F(SceneLoading, KeepsOneOfAHeapOfBricksAtOnePlace) {
    AString text = "<Bricks>";
    for (unsigned i = 0; i < 10000; ++i) {
        AString brick = "<Brick refID='N' designID='1009'><Part refID='N' designID='1009' materials='1'><Bone "
                        "refID='N'/></Part></Brick>";
        // Brick, part and bone of one entry get the same number; the capital N occurs nowhere else
        // in it. The bones have no place given, so all the bricks coincide.
        brick.ReplaceAll("N", std::to_string(i).c_str());
        text += brick;
    }
    ASSERT_TRUE(Load(*Read(text + "</Bricks>")));
    EXPECT_EQ(test.scene->GetBricks().Size(), 1u);
    EXPECT_EQ(unplaced.Size(), 9999u);
}

TEST_F(SceneLoading, AnElementIsDescribedWithItsWholeBrick) {
    ASSERT_TRUE(Load(*Read(
        "<Bricks><Brick refID='0' designID='9001'><Part refID='0' designID='3101' materials='1'><Bone "
        "refID='0'/></Part>"
        "<Part refID='1' designID='3102' materials='21'><Bone refID='1' t='0,0.64,0'/></Part></Brick></Bricks>")));
    // Just one element is handed over, yet both parts of its brick must be listed. The names of
    // the materials are looked up, so the test doesn't fix their wording.
    EXPECT_EQ(DescribeSelectedElement(*catalogue, GetElement(*test.scene->GetBricks()[0])),
              "Hinge Brick\r\nAssembly: 9001 (Hinge Brick) \r\n  Part: 3101\r\n    Material: 1 - " +
                  LocalizedString("Material1") + "\r\n  Part: 3102\r\n    Material: 21 - " +
                  LocalizedString("Material21") + "\r\n");
}

TEST_F(SceneLoading, ReturnsWhatItCantBuild) {
    constexpr float notANumber = std::numeric_limits<float>::quiet_NaN(),
                    infinite = std::numeric_limits<float>::infinity();
    using Part = StorageScene2::Part;
    const struct {
        const char* name;
        std::function<void(Part&)> spoil;
    } cases[] = {
        {"a design that is unknown", [](Part& part) { part.designID = 99999; }},
        {"a bone too many", [](Part& part) { part.bones.PushBack(new StorageScene2::Bone); }},
        {"no bone", [](Part& part) { part.bones.Clear(); }},
        {"a place that is no number", [](Part& part) { part.bones[0]->transformation[12] = notANumber; }},
        {"an endless way", [](Part& part) { part.bones[0]->transformation[13] = infinite; }},
        {"nearly as far", [](Part& part) { part.bones[0]->transformation[13] = 1e30f; }},
        {"a giant's size", [](Part& part) { part.bones[0]->transformation.SetScale(1000, 1000, 1000); }},
        {"no size", [](Part& part) { part.bones[0]->transformation.SetScale(0, 0, 0); }},
    };
    for (const auto& c : cases) {
        const RefPointer<StorageScene2> model = Read(GetHouse(*catalogue->GetPrimitive(3803)));
        // The damage is done to the second part of the door, but the whole brick must come back:
        // its good first part may not be loaded alone.
        c.spoil(*model->bricks[2]->parts[1]);
        // A brick that can't be built doesn't make the load fail; it is handed back in unbuilt,
        // and the other three are placed.
        ASSERT_TRUE(Load(*model)) << c.name;
        EXPECT_EQ(unbuilt, Records{model->bricks[2]}) << c.name;
        EXPECT_FALSE(loaded.parts.Contains(model->bricks[2]->parts[0].Get())) << c.name;
        EXPECT_EQ(test.scene->GetBricks().Size(), 3u) << c.name;
        EXPECT_TRUE(IsSound(*test.scene)) << c.name;
        test.scene->Clear();
    }
    // A chain that is torn apart, and a brick of more parts than any assembly has.
    const RefPointer<StorageScene2> model = Read(GetHouse(*catalogue->GetPrimitive(3803)));
    // With its own two parts the brick now has 302.
    for (int i = 0; i < 300; ++i)
        model->bricks[2]->parts.PushBack(RefPointer(model->bricks[2]->parts[0]));
    // Lifts the second bone by 1 and leaves the others, so neighbouring links no longer meet.
    model->bricks[3]->parts[0]->bones[1]->transformation[13] += 1;
    ASSERT_TRUE(Load(*model));
    EXPECT_EQ(unbuilt, (Records{model->bricks[2], model->bricks[3]}));
}

TEST_F(SceneLoading, ReturnsWhatCollidesAndShowsIt) {
    const RefPointer<StorageScene2> model = Read(GetHouse(*catalogue->GetPrimitive(3803)));
    // Lowered from 0.96 to 0.5, the brick sinks into the one below it. It can still be built, but
    // there is no room for it, so it belongs in unplaced.
    model->bricks[1]->parts[0]->bones[0]->transformation[13] = 0.5f;
    ASSERT_TRUE(Load(*model));
    EXPECT_EQ(unplaced, Records{model->bricks[1]});
    EXPECT_EQ(test.scene->GetBricks().Size(), 3u);
    EXPECT_TRUE(IsSound(*test.scene));

    const RefPointer<StorageScene2> dump(new StorageScene2);
    ModelLoaderQBFML5 loader(catalogue.Get());
    ASSERT_TRUE(loader.Load(appData.Read("PLOQ Company/UnplaceableBricksDump.qbfml"), *dump, 0));
    BasicArray<unsigned> colours;
    for (const RefPointer<StorageScene2::Brick>& brick : dump->bricks)
        for (const RefPointer<StorageScene2::Part>& part : brick->parts) {
            ASSERT_EQ(part->materials.Size(), 1u);
            colours.PushBack(part->materials[0]);
        }
    // The four parts of the three placed bricks come first, with material 24 whatever they had
    // before; the part that found no place follows with 21.
    EXPECT_EQ(colours, (BasicArray<unsigned>{24, 24, 24, 24, 21}));
}

TEST_F(SceneLoading, KeepsBricksThatATurnedJointHasBroughtTogether) {
    // A stem between the knobs of a plate that has turned under it.
    const RefPointer<StorageScene2> model = Read(R"(<Bricks>
<Brick refID="0" designID="3501"><Part refID="0" designID="3501" materials="28"><Bone refID="0" t="16.8,0.16,2.4"/></Part></Brick>
<Brick refID="1" designID="1904"><Part refID="1" designID="1904" materials="28">
  <Bone refID="1" angle="150.6879" a="0,1,0" t="15.570873,0,6.29984"/></Part></Brick></Bricks>)");
    ASSERT_TRUE(Load(*model));
    EXPECT_TRUE(unplaced.IsEmpty() && unbuilt.IsEmpty());
    EXPECT_EQ(test.scene->GetStatistics().hingedElements, 1u) << "by the cells that are not blocked";
    EXPECT_TRUE(IsSound(*test.scene));
}

TEST_F(SceneLoading, CanBeCancelledAtAnyTime) {
    struct Callback : Scene::LoadCallback {
        bool AcceptBrick(const StorageScene2::Brick&, Brick&) override { return true; }
        // Returning false cancels. A load is therefore stopped at the first report of end or more,
        // even if the exact number is skipped.
        bool Progress(int percent) override {
            EXPECT_GE(percent, last);
            last = percent;
            return percent < end;
        }
        int last = 0, end = 0;
    };
    const RefPointer<StorageScene2> model = Read(GetHouse(*catalogue->GetPrimitive(3803)));
    // Stands 20 knobs away in z, clear of the house, and shows that a cancelled load takes back
    // what it added and no more.
    Brick* present = test.AddBrick({2, 2}, {0, 0, 20});
    for (const int end : {1, 20, 30, 49, 60, 75}) {
        // A new callback for each round, since last must start at 0 again for the check against
        // falling percentages.
        Callback callback;
        callback.end = end;
        EXPECT_FALSE(Load(*model, &callback)) << end;
        EXPECT_EQ(test.scene->GetBricks(), BasicArray<RefPointer<Brick>>{present}) << end;
        EXPECT_TRUE(IsSound(*test.scene)) << end;
    }
    Callback callback;
    // The percentage ends at 100, so 101 is out of reach and the load runs through.
    callback.end = 101;
    EXPECT_TRUE(Load(*model, &callback));
    EXPECT_EQ(callback.last, 100);
}

TEST_F(SceneLoading, AWorkerLoadsWhileObserversWait) {
    struct Listener : SceneObserver {
        void OnContentChanged() override { callers.push_back(std::this_thread::get_id()); }
        std::vector<std::thread::id> callers;
    };
    const RefPointer<Listener> listener(new Listener);
    listener->SetSubject(test.scene.Get());
    const RefPointer<StorageScene2> model = Read(GetHouse(*catalogue->GetPrimitive(3803)));
    // The open update holds the notification back while another thread changes the scene.
    test.scene->BeginUpdate();
    // join returns after the worker is done, so the later reads of the callers and the scene don't
    // run beside it.
    std::thread([&] { EXPECT_TRUE(Load(*model)); }).join();
    EXPECT_TRUE(listener->callers.empty());
    test.scene->EndUpdate();
    // There must be exactly one call, made in the thread that ended the update and not in the one
    // that loaded, although four bricks came in.
    EXPECT_EQ(listener->callers, std::vector{std::this_thread::get_id()});
    EXPECT_EQ(test.scene->GetBricks().Size(), 4u);
}
}
