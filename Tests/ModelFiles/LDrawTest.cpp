/*
 * Checks the way from LDraw text to a model and back. The fixture puts a small mapping into a
 * folder in memory and makes that the resource directory, where the loader finds it. Tests feed in
 * a few lines and look at designs, poses and the number of errors; those that save read their
 * files back in. The assembly finder is compared with a plain search that tries everything, and
 * the mapping loader is given wrong entries on its own.
 */
#include "Foundation/Rotation.h"
#include "ModelFiles/LDrawAssemblyFinder.h"
#include "ModelFiles/LDrawPlacement.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelLoaderLDraw.h"
#include "ModelFiles/ModelSaverLDraw.h"
#include "ModelFiles/ModelSaverQBFML4.h"
#include "SampleModels.h"
#include "Storage/StandardDirectories.h"
#include "Support/MemoryFolder.h"
#include <random>

using namespace PLOQ;

// Two plain designs, and an axle with two wheels that LDraw has as three parts.
static const char* const Mapping = R"(<LDrawMapping versionMajor="1">
  <Material ldraw="4" ploq="21"/><Material ldraw="15" ploq="1"/>
  <Brick ldraw="brick.dat" ploq="1001"/><Brick ldraw="axle.dat" ploq="1301"/><Brick ldraw="wheel.dat" ploq="1302"/>
  <Transformation ldraw="brick.dat" ty="0.96"/>
  <Transformation ldraw="1002.dat"/><Transformation ldraw="axle.dat"/><Transformation ldraw="wheel.dat"/>
  <Transformation ldraw="set.dat"/>
  <Assembly ldraw="set.dat" ploq="2001">
    <Part ldraw="axle.dat" color="4" m3="1" m7="1" m11="1"/>
    <Part ldraw="wheel.dat" color="15" m0="1" m3="1" m7="1" m11="1"/>
    <Part ldraw="wheel.dat" color="15" m0="-1" m3="1" m7="1" m11="1"/>
  </Assembly>
</LDrawMapping>)";

class LDraw : public testing::Test {
protected:
    void SetUp() override {
        folder.Write("ldraw.xml", Mapping);
        // The folder is handed over by pointer and belongs to the fixture, so TearDown has to take
        // it back before the fixture goes.
        SetStandardDirectory(StandardDirectoryKind::Resource, &folder.Get());
    }
    void TearDown() override { SetStandardDirectory(StandardDirectoryKind::Resource, nullptr); }

    // Errors are counted even where none are expected, so each text loaded here also proves that
    // no line was left out. The loader gets no brick database, only the mapping.
    RefPointer<StorageScene2> Load(const AString& text, unsigned errorCount = 0) {
        RefPointer<StorageScene2> model(new StorageScene2);
        ModelLoaderAbstract loader(nullptr);
        EXPECT_TRUE(loader.Load(text, *model, 0));
        EXPECT_EQ(loader.errors.Size(), errorCount);
        return model;
    }

    MemoryFolder folder;
};

TEST_F(LDraw, ReadsPartsInItsOwnUnits) {
    // The mark is a literal of its own, because a 1 right after \xBF would be read as part of the
    // hex escape. Letter case, tabs and line ends differ from line to line, and none of that may
    // matter.
    const auto model = Load("\xEF\xBB\xBF" // the mark of some editors
                            "1 4 25 -50 75 1 0 0 0 1 0 0 0 1 BRICK.DAT\r\n \t1\t4 0 0 0\t1 0 0 0 1 0 0 0 1 1002.dat\t\n"
                            "1 15 0 0 0 0 0 1 0 1 0 -1 0 0 1002.dat\n");
    ASSERT_EQ(model->bricks.Size(), 3u);
    EXPECT_EQ(model->bricks[0]->designID, 1001u);
    EXPECT_EQ(model->bricks[0]->parts[0]->materials, BasicArray<unsigned>({21}));
    // 25 LDraw units make one of ours, and y and z change sign: 25, -50, 75 become 1, 2, -3. The
    // mapping then raises brick.dat by 0.96.
    EXPECT_TRUE(IsNear(model->bricks[0]->parts[0]->bones[0]->transformation.GetPosition(), {1, 2.96f, -3}));
    // The mapping has no Brick entry for 1002.dat; the number in the name is the design.
    EXPECT_EQ(model->bricks[1]->designID, 1002u);
    // The block takes LDraw's x to its -z, which is our z.
    EXPECT_TRUE(IsNear(model->bricks[2]->parts[0]->bones[0]->transformation.GetAxisX(), {0, 0, 1}));
}

TEST_F(LDraw, TellsWhatItLeavesOut) {
    // Only the first line is right. Each of the eight others costs one error, and the load as a
    // whole still succeeds.
    Load("1 4 0 0 0 1 0 0 0 1 0 0 0 1 brick.dat\n"
         "1 4 0 0 0 1 0 0 0 1 0 0 0 1\n"             // no name
         "1 99 0 0 0 1 0 0 0 1 0 0 0 1 brick.dat\n"  // no such colour
         "1 4 0 0 0 1 0 0 0 1 0 0 0 1 tree.dat\n"    // no such part
         "1 4 0 0 0 -1 0 0 0 1 0 0 0 1 brick.dat\n"  // mirrored
         "1 4 0 0 0 0 0 0 0 0 0 0 0 0 brick.dat\n"   // flat
         "1 4 0 0 0 2 0 0 0 2 0 0 0 2 brick.dat\n"   // twice the size
         "1 4 0 up 0 1 0 0 0 1 0 0 0 1 brick.dat\n"  // no number
         "1 15 0 0 0 1 0 0 0 1 0 0 0 1 wheel.dat\n", // half an assembly
         8);
}

TEST_F(LDraw, TakesNoOtherTextForAModel) {
    // Some of these begin like an LDraw line, with a 0 or a 1, but none has a complete part line.
    // Blank text is no model either.
    for (const char* text : {"Shopping\n2 eggs\n", "1990 12\n2000 14\n", "0 apples\n1 pear\n", " \n"}) {
        StorageScene2 model;
        EXPECT_FALSE(ModelLoaderAbstract(nullptr).Load(text, model, 0)) << text;
    }
    // A comment and a drawn line are proper LDraw without any part: a model, but an empty one.
    EXPECT_TRUE(Load("0 Nothing yet\n\n2 24 0 0 0 1 1 1\n")->bricks.IsEmpty());
}

// Nearly none and nearly half: there the angle of a turn is hard to tell.
TEST_F(LDraw, KeepsEveryTurnAlsoWithFewDigits) {
    const auto model = Load("1 4 0 0 0 1 0 0 0 1 0 0 0 1 1002.dat\n");
    // Refers into the model, so each turn set below is what the savers write.
    Matrix3D& turn = model->bricks[0]->parts[0]->bones[0]->transformation;
    const auto turnOf = [&](const AString& text) {
        return Load(text)->bricks.Front()->parts[0]->bones[0]->transformation;
    };
    std::mt19937 random(3);
    std::normal_distribution<float> any;
    for (const float degrees : {0.25f, 37.0f, 179.0f, 179.8f, 180.0f})
        for (int i = 0; i < 20; ++i) {
            // Three normally distributed numbers point evenly in all directions, so no axis is
            // preferred.
            turn.SetRotation({any(random), any(random), any(random)}, degrees * Pi / 180);
            ASSERT_TRUE(ModelSaverLDraw().Save(folder.GetPath("turned.ldr"), *model));
            ASSERT_TRUE(ModelSaverQBFML4().Save(folder.GetPath("turned.qbfml"), *model));
            for (const char* file : {"turned.ldr", "turned.qbfml"})
                ASSERT_TRUE(turnOf(folder.Read(file)).AlmostEqual(turn, 3e-5f)) << file << ' ' << degrees;

            String rounded = "1 4";
            // The numbers come in the order of a part line, place first and then the matrix. Three
            // decimals make 0.707 of 0.70711, an error of up to 0.0005 in each.
            for (const float number : ToLDrawPlacement(turn)) {
                rounded += " ";
                rounded.AppendFloat(std::round(number * 1000) / 1000);
            }
            // Rounded numbers are no exact rotation any more. The loader has to make one of them
            // again, true to 1e-5, without straying more than 0.001 from the turn that was meant.
            const Matrix3D read = turnOf((rounded + " 1002.dat").ToUTF8());
            ASSERT_TRUE(read.AlmostEqual(turn, 0.001f) && IsRotation(read, 1e-5f)) << rounded;
        }
}

// In the mapping m0 is the x of a member, so the wheels belong 1 to either side of the axle, or 25
// in LDraw units. For the axle at x 25, z 100 these are the wheels at 0, 100 and at 50, 101.
TEST_F(LDraw, FindsTheWheelsOfEachAxle) {
    // Two axles side by side; the second one's wheels come first, and one lies a little off.
    const auto model = Load("1 15 0 0 100 1 0 0 0 1 0 0 0 1 wheel.dat\n1 15 50 0 101 1 0 0 0 1 0 0 0 1 wheel.dat\n"
                            "1 15 -25 0 0 1 0 0 0 1 0 0 0 1 wheel.dat\n1 4 0 0 0 1 0 0 0 1 0 0 0 1 axle.dat\n"
                            "1 15 25 0 0 1 0 0 0 1 0 0 0 1 wheel.dat\n1 4 25 0 100 1 0 0 0 1 0 0 0 1 axle.dat\n");
    ASSERT_EQ(model->bricks.Size(), 2u);
    for (const auto& brick : model->bricks) {
        EXPECT_EQ(brick->designID, 2001u);
        ASSERT_EQ(brick->parts.Size(), 3u);
        // m[14] is the z of the place. The wheel that is off differs by 0.04, one of the other
        // axle would differ by about 4.
        for (const auto& part : brick->parts)
            EXPECT_LT(Abs(part->bones[0]->transformation.m[14] - brick->parts[0]->bones[0]->transformation.m[14]),
                      0.1f);
    }
    // The exact fit at z 0 is made first, though its parts come later in the text. Within the
    // brick the parts keep the order of the text, so the wheel at -25 leads.
    EXPECT_TRUE(IsNear(model->bricks[0]->parts[0]->bones[0]->transformation.GetPosition(), {-1, 0, 0}));
}

// The rule as it stands: the parts in the order in which assemblies are made of them, each time the tightest of all.
static BasicArray<RefPointer<StorageScene::Part>> RegroupByTryingAll(const LdrawMapXMLLoader::Assemblies& assemblies,
                                                                     LDrawAssemblyFinder::Bag bag) {
    // Each round tries every part as the anchor of every assembly that has its name, takes the
    // cheapest complete match out of bag, which is a copy, and starts over.
    BasicArray<RefPointer<StorageScene::Part>> grouped;
    for (;;) {
        // Has to be below MaxFloat: a member that finds no part adds MaxFloat to the cost, so an
        // incomplete assembly can never become the best.
        float bestCost = 1000000000;
        BasicArray<unsigned> best;
        for (const auto& [anchorPart, anchorName] : bag)
            for (const auto& [name, assembly] : assemblies) {
                // Where this part, taken as that member, would put the reference point of the
                // assembly: the member's pose is undone, then the part's applied. Parts that fit
                // exactly give the same point, at distance 0.
                const auto locate = [&](const StorageScene::Part& part, const LdrawMapXMLLoader::AssemblyPart& member) {
                    Matrix3D inverse;
                    EXPECT_TRUE(inverse.Invert(member.matrix));
                    return (part.transformation * inverse).TransformPoint(assembly.translation);
                };
                // An anchor stands for the first member of its name only: a wheel is not tried as
                // the second wheel.
                const auto first = std::find_if(assembly.parts.begin(), assembly.parts.end(),
                                                [&](const auto& member) { return member.name == anchorName; });
                if (first == assembly.parts.end())
                    continue;
                const Vector3 anchor = locate(*anchorPart, *first);
                float cost = 0;
                BasicArray<unsigned> taken;
                for (const auto& member : assembly.parts) {
                    float nearest = MaxFloat;
                    unsigned chosen = 0;
                    for (unsigned i = 0; i < bag.Size(); ++i) {
                        // A part can fill one place only; otherwise both wheels of a cart could be
                        // the same part.
                        if (bag[i].second != member.name || taken.Contains(i))
                            continue;
                        const float distance = Vector3::DistanceSquared(locate(*bag[i].first, member), anchor);
                        // Strictly less, so of equally near parts the one earlier in the bag wins.
                        // The finder must settle ties the same way.
                        if (distance < nearest) {
                            nearest = distance;
                            chosen = i;
                        }
                    }
                    cost += nearest;
                    taken.PushBack(chosen);
                }
                // On a tie the earlier match stays: first by the anchor's place in the bag, then
                // by the order of the assemblies.
                if (cost < bestCost) {
                    bestCost = cost;
                    best = taken;
                }
            }
        if (best.IsEmpty())
            return grouped;
        std::sort(best.begin(), best.end());
        for (const unsigned i : best)
            grouped.PushBack(bag[i].first);
        // From the back, so that the indices still to come stay valid: of 2 and 5, 5 goes first.
        // This and the order of the group need the sorting above.
        for (unsigned i = best.Size(); i-- > 0;)
            bag.Erase(&bag[best[i]]);
    }
}

TEST(LDrawAssemblyFinder, FindsWhatTryingAllFinds) {
    // x serves as the angle too, so the two wheels differ in their turn as well as in their place.
    const auto member = [](const char* name, float x, float z) {
        LdrawMapXMLLoader::AssemblyPart part{name, 0, {}};
        part.matrix.SetRotationAboutY(x);
        part.matrix.SetPosition({x, 0, z});
        return part;
    };
    // Both assemblies need wheels, so they compete for them.
    const LdrawMapXMLLoader::Assemblies assemblies = {
        {"cart", {{member("wheel", 1, 0), member("wheel", -1, 0), member("axle", 0, 0)}, 2001, {0, 1, 0}}},
        {"crane", {{member("hook", 0, 0), member("wheel", 0, 2)}, 2002, {}}},
    };
    std::mt19937 random(7);
    for (int round = 0; round < 30; ++round) {
        LDrawAssemblyFinder::Bag bag;
        // Thirty parts on 16 places, so some must share one.
        for (int i = 0; i < 30; ++i) {
            const RefPointer<StorageScene::Part> part(new StorageScene::Part);
            // Few places, so that many distances are equal.
            part->transformation.SetPosition({static_cast<float>(random() % 4), 0, static_cast<float>(random() % 4)});
            bag.PushBack({part, std::array{"wheel", "wheel", "axle", "hook"}[random() % 4]});
        }
        StorageScene::Rigid group;
        const auto leftOver = LDrawAssemblyFinder(assemblies).Regroup(bag, group);
        EXPECT_EQ(group.parts, RegroupByTryingAll(assemblies, bag)) << round;
        EXPECT_EQ(group.parts.Size() + leftOver.Size(), bag.Size());
    }
}

// Every axle is nearest to the same wheels, time and again.
TEST_F(LDraw, PairsAHeapOfAxlesWithARowOfWheels) {
    AString text;
    // The axles all lie at the origin, the wheel pairs one behind the other. Searching anew for
    // each axle, as RegroupByTryingAll does, would mean 4000 rounds, the first with 12000 anchors
    // and as many candidates for each.
    for (int i = 0; i < 4000; ++i) {
        text += "1 4 0 0 0 1 0 0 0 1 0 0 0 1 axle.dat\n";
        for (const char* x : {"-25", "25"})
            text += AString("1 15 ") + x + " 0 " + std::to_string(i).c_str() + " 1 0 0 0 1 0 0 0 1 wheel.dat\n";
    }
    EXPECT_EQ(Load(text)->bricks.Size(), 4000u);
}

TEST_F(LDraw, ComesBackAsItWent) {
    const auto model = Load("1 4 10 -8 30 0 0 1 0 1 0 -1 0 0 brick.dat\n1 4 0 0 0 1 0 0 0 1 0 0 0 1 set.dat\n");
    ASSERT_EQ(model->bricks.Size(), 2u);
    ModelSaverLDraw saver;
    ASSERT_TRUE(saver.Save(folder.GetPath("house.ldr"), *model));
    EXPECT_EQ(saver.leftOutParts, 0u);
    const AString text = folder.Read("house.ldr");
    EXPECT_EQ(Describe(*Load(text)), Describe(*model));
    // The 0.96 added on loading must be taken off again: y -8 is 0.32 of our units, 1.28 with the
    // shift, and would otherwise be written as -32.
    EXPECT_EQ(text.Find("1 4 10 -8"), 0) << text;
    ASSERT_TRUE(saver.Save(folder.GetPath("again.ldr"), *Load(text)));
    EXPECT_EQ(folder.Read("again.ldr"), text);

    // The name is a comment, whatever it says.
    model->name = "House\n1 4 0 0 0 1 0 0 0 1 0 0 0 1 brick.dat";
    ASSERT_TRUE(saver.Save(folder.GetPath("named.ldr"), *model));
    // The second line of the name looks like a part. Written as it is, it would come back as a
    // third brick.
    EXPECT_EQ(Load(folder.Read("named.ldr"))->bricks.Size(), 2u);
}

TEST_F(LDraw, SavesNothingWhenNothingFits) {
    StorageScene2 model;
    // The mapping has no entry for design 5, so nothing of this model can be written, and no file
    // may appear.
    const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(5));
    brick->parts.PushBack(RefPointer<StorageScene2::Part>(new StorageScene2::Part(5)));
    model.bricks.PushBack(brick);
    ModelSaverLDraw saver;
    EXPECT_FALSE(saver.Save(folder.GetPath("house.ldr"), model));
    EXPECT_FALSE(saver.message.IsEmpty());
    EXPECT_FALSE(folder.GetPath("house.ldr").FileExists());
}

TEST_F(LDraw, SaysThatTheMappingIsMissing) {
    // Takes away what SetUp wrote. The line loaded below is a right one, so the failure comes from
    // the mapping alone.
    ASSERT_TRUE(folder.GetPath("ldraw.xml").Delete());
    StorageScene2 model;
    ModelLoaderAbstract loader(nullptr);
    EXPECT_FALSE(loader.Load("1 4 0 0 0 1 0 0 0 1 0 0 0 1 brick.dat\n", model, 0));
    ASSERT_EQ(loader.errors.Size(), 1u);
    EXPECT_EQ(loader.errors[0]->description.Find("Could not read file: "), 0);
}

TEST(LdrawMapXMLLoader, RefusesWrongEntries) {
    // The rows after the first get past the version check, so their message comes from the entry:
    // a missing number, a negative one, a missing name, an assembly with design 0.
    const struct {
        const char* content;
        const char* message;
    } cases[] = {
        {"<LDrawMapping versionMajor='2'/>", "Invalid XML version"},
        {"<LDrawMapping version='1'><Material ldraw='4'/></LDrawMapping>", "Invalid color mapping values"},
        {"<LDrawMapping version='1'><Material ldraw='4' ploq='-1'/></LDrawMapping>", "Invalid color mapping values"},
        {"<LDrawMapping version='1'><Brick ploq='4'/></LDrawMapping>", "Invalid partId mapping values"},
        {"<LDrawMapping version='1'><Assembly ldraw='a' ploq='0'/></LDrawMapping>",
         "Invalid ldrawPart or PLOQ assembly id"},
    };
    MemoryFolder folder;
    for (const auto& c : cases) {
        folder.Write("map.xml", c.content);
        LdrawMapXMLLoader loader;
        LdrawMapXMLLoader::ImportTables tables;
        EXPECT_FALSE(loader.LoadForImport(folder.GetPath("map.xml"), tables)) << c.content;
        EXPECT_EQ(loader.message, c.message) << c.content;
    }
}
