/*
 * Writes model files into a folder in memory, loads them with LoadModelFile and checks three
 * results: the flags and problems of the LoadedModel, the scene that was filled, and the message
 * boxes the program collected. The program is shared by all tests, so Load resets it before it
 * opens a file. The scene belongs to the test and is used again by each load, so checks on it must
 * stand right behind the load they mean.
 */
#include "Program/ModelLoading.h"
#include "Catalogue/BrickDatabase.h"
#include "ModelFiles/ModelContainer.h"
#include "Settings/LocalizedString.h"
#include "Support/IsNear.h"
#include "Support/MemoryFolder.h"
#include "Support/Program/TestProgram.h"
#include <random>

using namespace PLOQ;

// A folder of files that people try to open.
class ModelLoading : public testing::Test {
protected:
    // Resets the program first, so that WasTold judges the boxes of this load alone. A test that
    // needs an answer or a recent model has to set it after the reset, and therefore calls
    // LoadModelFile itself.
    LoadedModel Load(const char* name, LoadErrors errors = LoadErrors::Show,
                     HugeModels hugeModels = HugeModels::NeedConsent) {
        program.Reset();
        return LoadModelFile(files.GetPath(name), model, program.GetDatabase(), errors, hugeModels);
    }
    LoadedModel LoadText(const AString& text) {
        files.Write("model", text);
        return Load("model");
    }
    // Whether there was one box for each key, and no other.
    testing::AssertionResult WasTold(const BasicArray<const char*>& keys) const {
        // Boxes and keys are compared in order. Different counts make isSame false at once, and
        // the short-circuit below then keeps keys[i] from being read past its end, while the loop
        // still collects all texts for the failure message.
        bool isSame = keys.Size() == program.messages.Size();
        testing::Message told;
        for (unsigned i = 0; i < program.messages.Size(); ++i) {
            const String text = program.messages[i].text + program.messages[i].caption;
            isSame = isSame && text.Find(LocalizedString(keys[i])) >= 0 && text.Find("??") < 0;
            told << text.ToUTF8().Data() << '\n';
        }
        return testing::AssertionResult(isSame) << told;
    }

    TestProgram& program = TestProgram::Get();
    MemoryFolder files;
    StorageScene2 model;
};

TEST_F(ModelLoading, ASmallFileOfAHugeModelNeedsTheUsersConsent) {
    constexpr unsigned brick2x4 = 1009, largestGround = 1903, wormGear = 2506;
    // The first two blocks differ in their vertical step alone, 0.96 against 2, yet one is huge
    // and the other isn't. So the number of bricks can't decide it; what counts is how much they
    // cover each other.
    const struct Block {
        const char* name;
        unsigned design, count;
        Vector3 step;
        bool isHuge;
    } blocks[] = {
        {"bricks that cover each other", brick2x4, 20'000, {3.2f, 0.96f, 1.6f}, false},
        {"the same with air between the layers", brick2x4, 20'000, {3.2f, 2, 1.6f}, true},
        {"worm gears", wormGear, 5'000, {2, 2, 2}, true},
        {"ground plates", largestGround, 358, {25.6f, 1, 25.6f}, true},
    };
    const auto save = [&](const Block& block, const AString& picture) {
        StorageScene2 many;
        for (unsigned i = 0; i < block.count; ++i) {
            const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(block.design));
            part->materials = {21};
            part->bones.PushBack(new StorageScene2::Bone);
            // Fills layers of 20 by 20: x runs fastest, then z, then y. Brick 425 stands at x step
            // 5, z step 1, layer 1. The divisions must stay whole-numbered, or the layers would
            // turn into a slope.
            part->bones[0]->transformation.SetPosition(
                {block.step.x * (i % 20), block.step.y * (i / 400), block.step.z * (i / 20 % 20)});
            many.bricks.PushBack(new StorageScene2::Brick(block.design));
            many.bricks[i]->parts.PushBack(part);
        }
        String problem;
        EXPECT_TRUE(SaveModelFile(files.GetPath("many.qbf"), many, picture, problem));
    };
    for (const Block& block : blocks) {
        save(block, "");
        EXPECT_TRUE(Load("many.qbf")) << block.name;
        // The load succeeds even where a box appears, so the answer after a reset counts as
        // consent. The loop further down tries both buttons.
        EXPECT_EQ(program.messages.Size(), block.isHuge ? 1u : 0u) << block.name;
    }

    // The file still holds the last block, the ground plates. With errors hidden nobody can be
    // asked, so the huge model is refused and the reason is found in problems alone.
    const LoadedModel unasked = Load("many.qbf", LoadErrors::Hide);
    EXPECT_FALSE(unasked || unasked.problems.IsEmpty());
    EXPECT_TRUE(WasTold({}));
    for (const int button : {0, 1}) {
        program.Reset();
        program.answer = button;
        EXPECT_EQ(LoadModelFile(files.GetPath("many.qbf"), model, program.GetDatabase(), LoadErrors::Show).isUsable,
                  button == 0);
        EXPECT_TRUE(WasTold({"UNABLETOLOADFILE"}));
    }

    // A caller may give consent beforehand. The model is then loaded without a question but is
    // still marked as huge.
    EXPECT_TRUE(Load("many.qbf", LoadErrors::Hide, HugeModels::AreUsable).isHuge);

    // The user knows it, unless another one has taken its place.
    for (const unsigned count : {358, 1200}) {
        // Both rounds save under the same path and put it on the recent list before loading. 358
        // plates open without a box, while 1200 plates bring the question back, so a known path
        // alone isn't enough.
        save({"ground plates", largestGround, count, {25.6f, 1, 25.6f}, true}, "");
        program.Reset();
        program.AddRecentModel(files.GetPath("many.qbf"));
        EXPECT_TRUE(LoadModelFile(files.GetPath("many.qbf"), model, program.GetDatabase(), LoadErrors::Show));
        EXPECT_EQ(program.messages.Size(), count == 1200 ? 1u : 0u);
    }

    // Random bytes can't be packed smaller, so this picture adds about 1,100,000 bytes to the
    // file. The same 358 plates that were refused above with hidden errors now open, because the
    // size of the file is weighed against the size of the model. The generator has its default
    // seed, so each run gets the same noise.
    std::string noise(1'100'000, 0);
    std::ranges::generate(noise, std::mt19937());
    save(blocks[3], AString(noise.data(), noise.size()));
    EXPECT_TRUE(Load("many.qbf", LoadErrors::Hide)) << "a large file may hold a large model";
}

TEST_F(ModelLoading, TellsInPlainWordsWhyAFileCantBeOpened) {
    files.Get().OpenDirectory("folder", IfMissing::Create);
    files.Write("empty.qbf", "");
    files.Write("letter.txt", "Dear bricks");
    files.Write("list.txt", "1 loaf of bread\n2 eggs\n");
    files.Write("page.xml", "<Page/>");
    // The length is given because the text contains zero bytes: without it the string would end
    // after the first 8 of its 22 bytes.
    files.Write("picture.png", AString("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\n1 2 3", 22));
    files.Write("half.qbfml", "<?xml version=\"1.0\"?>\n<QBFML versionMajor=\"5\" versionMinor=\"0\"><Bri");
    files.Write("later.qbfml", "<?xml version=\"1.0\"?>\n<QBFML versionMajor=\"99\" versionMinor=\"0\"/>");
    files.Write("ship.ldr", "1 4 0 0 0 1 0 0 0 1 0 0 0 1 ship.dat\n");
    files.Write("bare.qbfml",
                "<QBFML versionMajor='5'><Bricks><Brick refID='0' designID='1001'><Part/></Brick></Bricks></QBFML>");
    String problem;
    ASSERT_TRUE(SaveModelFile(files.GetPath("scratched.qbf"), StorageScene2(), "", problem));
    AString scratched = files.Read("scratched.qbf");
    // Spoils three bytes in the middle and leaves the first 60 alone, so the file still begins
    // like a real one.
    std::fill_n(scratched.GetBuffer() + 60, 3, 'x');
    files.Write("scratched.qbf", scratched);
    const struct {
        const char* name;
        const char* key;
    } cases[] = {
        {"missing.qbf", "ModelFileMissing"},     {"folder", "ModelIsFolder"},
        {"empty.qbf", "PARSER_LOADFILEERROR"},   {"letter.txt", "PARSER_LOADFILEERROR"},
        {"list.txt", "PARSER_LOADFILEERROR"},    {"page.xml", "PARSER_LOADFILEERROR"},
        {"picture.png", "PARSER_LOADFILEERROR"}, {"half.qbfml", "PARSER_LOADFILEERROR"},
        {"later.qbfml", "ModelTooNew"},          {"ship.ldr", "ModelPartsUnknown"},
        {"bare.qbfml", "NothingReadable"},       {"scratched.qbf", "PARSER_LOADFILEERROR"},
    };
    // Each file is loaded twice. Shown errors must give exactly one box with the key's text;
    // hidden errors must give no box but the same text in problems. For ship.ldr that is
    // ModelPartsUnknown both times.
    for (const auto& c : cases) {
        EXPECT_FALSE(Load(c.name)) << c.name;
        EXPECT_TRUE(WasTold({c.key})) << c.name;
        EXPECT_GE(Load(c.name, LoadErrors::Hide).problems.Find(LocalizedString(c.key)), 0) << c.name;
        EXPECT_TRUE(WasTold({})) << c.name;
    }
}

TEST_F(ModelLoading, OpensWhatIsLeftOfADamagedModelAndSaysSo) {
    // Camera 7 and part 5 are referred to but don't exist. Each gives a box of its own, the
    // instructions are dropped, and the one part still arrives as a brick.
    const LoadedModel older = LoadText(R"(<QBFML versionMajor="4"><Scene cameraRefID="7"><Model><Group>
        <Part refID="0" designID="1001" materialID="21"/></Group></Model></Scene><BuildingInstructions>
        <BuildingInstruction><Step><PartRef partRefID="5"/></Step></BuildingInstruction></BuildingInstructions></QBFML>)");
    EXPECT_TRUE(older && !older.isWhole);
    EXPECT_TRUE(WasTold({"BI_LOADFILEERROR", "CAMERA_LOADFILEERROR"}));
    EXPECT_EQ(model.bricks.Size(), 1u);
    EXPECT_TRUE(model.buildingInstructions.IsEmpty());

    // The second brick repeats refID 0 and has no part. The model opens as not whole, and the
    // group that refers to part 0 is kept.
    const LoadedModel twice = LoadText(R"(<QBFML versionMajor="5"><Bricks>
        <Brick refID="0" designID="1001"><Part refID="0" designID="1001" materials="21"><Bone refID="0"/></Part></Brick>
        <Brick refID="0" designID="1002"/></Bricks>
        <GroupSystems><GroupSystem><Group partRefs="0"/></GroupSystem></GroupSystems></QBFML>)");
    EXPECT_TRUE(twice && !twice.isWhole);
    EXPECT_TRUE(WasTold({"PART_LOADFILEERROR"}));
    EXPECT_EQ(model.groupSystems.Size(), 1u);
}

TEST_F(ModelLoading, CountsWhatIsMissingInsteadOfListingEachPlace) {
    AString text("1 4 0 0 0 1 0 0 0 1 0 0 0 1 qmz1002.dat\n1 0x2FF8000 0 0 0 1 0 0 0 1 0 0 0 1 qmz1002.dat\n1 4 0\n");
    for (int i = 0; i < 3000; ++i)
        text += "1 4 0 0 0 1 0 0 0 1 0 0 0 1 boat.dat\n";
    // The turned-round boat.dat raises the 3000 of the loop to 3001 unknown parts and isn't
    // counted as distorted, so an unknown part is reported once. The mirrored and the doubled
    // qmz1002.dat make the 2 distorted ones, and the short line "1 4 0" is the 1 entry left out.
    text += "1 4 0 0 0 -1 0 0 0 1 0 0 0 1 qmz1002.dat\n1 4 0 0 0 2 0 0 0 2 0 0 0 2 qmz1002.dat\n"
            "1 4 0 0 0 -1 0 0 0 1 0 0 0 1 boat.dat\n";
    const LoadedModel loaded = LoadText(text + "1 4 0 0 0 1 0 0 0 1 0 0 0 1 my ship.ldr \n");
    EXPECT_TRUE(loaded && !loaded.isWhole);
    EXPECT_TRUE(WasTold({"PART_LOADFILEERROR"}));
    EXPECT_EQ(loaded.problems, LocalizedString("PART_LOADFILEERROR") + "\n" + LocalizedString("ModelPartsUnknown") +
                                   " 3001 x boat.dat, 1 x my ship.ldr\n" + LocalizedString("ModelColoursUnknown") +
                                   " 1 x 0x2FF8000\n" + LocalizedString("ModelPartsDistorted") + " 2 x qmz1002.dat\n" +
                                   LocalizedString("ModelEntriesLeftOut") + " 1");
    EXPECT_EQ(DescribeLeftOutBricks({}, model.bricks), LocalizedString("ModelBricksUnplaced") + " 1 x 1002");
}

TEST_F(ModelLoading, OnlyAWholeModelOfOurOwnIsSavedOverItsFile) {
    const LoadedModel foreign = LoadText("1 1 0 0 0 1 0 0 0 1 0 0 0 1 qmz1002.dat\n");
    // Being whole isn't enough: the LDraw format alone rules out saving over the file. Once the
    // same scene is saved as own.qbf and loaded again, it may be saved over.
    EXPECT_TRUE(foreign.isWhole && foreign.format == ModelFormat::LDraw && !foreign.CanBeSavedOver());
    constexpr unsigned blue = 195;
    // Colour 1 in the LDraw line has become material 195.
    EXPECT_EQ(model.bricks[0]->parts[0]->materials[0], blue);
    String problem;
    ASSERT_TRUE(SaveModelFile(files.GetPath("own.qbf"), model, "", problem));
    EXPECT_TRUE(Load("own.qbf").CanBeSavedOver());
    EXPECT_TRUE(WasTold({}));
    ASSERT_TRUE(SaveModelFile(files.GetPath("new.qbf"), StorageScene2(), "", problem));
    EXPECT_TRUE(Load("new.qbf")) << "an empty model is a model";
}
