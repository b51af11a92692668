/*
 * Exercises saving a model with its picture into one container file and opening it again, with
 * bare model files going through the same calls. The fixture loads a sample model for each test,
 * and models are compared as text through Describe. The rest deals with trouble: a save that the
 * system cuts short has to leave the old file readable, and a small archive that unpacks into far
 * too much is refused, while a large regular model still opens.
 */
#include "ModelFiles/ModelContainer.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "SampleModels.h"
#include "Storage/SafeSave.h"
#include "Support/MemoryFolder.h"
#include "Support/TemporaryFolder.h"
#include <csignal>
#include <random>
#include <sys/resource.h>

using namespace PLOQ;

class ModelContainer : public testing::Test {
protected:
    ModelContainer() {
        UseStorage();
        EXPECT_TRUE(loader.Load(Sample5, sample, 0));
    }
    Path GetPath(const char* name) const {
        return Path(String("file") + (folder.GetPath() / name).c_str(), RootDirectory::Get());
    }
    // A container with any text for its model, made heavier by `ballast` bytes that can't be packed.
    Path Pack(const AString& text, unsigned ballast = 0) const {
        // The default seed gives the same bytes in each run. Random bytes hardly compress, so the
        // archive grows by about `ballast` bytes while the model text stays as it is.
        std::string noise(ballast, 0);
        std::generate(noise.begin(), noise.end(), std::minstd_rand());
        SafeSave save(GetPath("packed.qbf"));
        const auto add = [&](const char* name, std::uint64_t size, const char* bytes) {
            EXPECT_TRUE(save.GetArchive()->OpenFile(name, FileAccess::Alone, IfMissing::Create)->Write(size, bytes));
        };
        add("IMAGE100.QBFML", text.Length(), text.Data());
        add("noise", noise.size(), noise.data());
        EXPECT_TRUE(save.Commit());
        return GetPath("packed.qbf");
    }

    TemporaryFolder folder;
    ModelLoaderAbstract loader{nullptr};
    StorageScene2 sample, model;
    AString png;
    String problem;
};

TEST_F(ModelContainer, KeepsModelAndPicture) {
    const Path path = GetPath("gate.qbf");
    ASSERT_TRUE(SaveModelFile(path, sample, "picture", problem)) << problem;
    EXPECT_TRUE(IsModelContainer(path));
    ASSERT_TRUE(OpenModelFile(path, loader, model, 0));
    EXPECT_EQ(Describe(model), Describe(sample));
    ASSERT_TRUE(ReadModelPicture(path, png));
    EXPECT_EQ(png, "picture");

    ASSERT_TRUE(SaveModelFile(path, model, "", problem)) << problem;
    EXPECT_FALSE(ReadModelPicture(path, png)) << "the old picture shows another model";
}

TEST_F(ModelContainer, OpensBareModelsToo) {
    const Path path = GetPath("gate.qbfml");
    const AString text = OlderSample("4");
    ASSERT_TRUE(SaveFile(path, text.Length(), text.Data()));
    EXPECT_FALSE(IsModelContainer(path));
    EXPECT_FALSE(ReadModelPicture(path, png));
    ASSERT_TRUE(OpenModelFile(path, loader, model, 0));
    EXPECT_EQ(loader.format, ModelFormat::Older);
    EXPECT_FALSE(OpenModelFile(Path(), loader, model, 0));
    EXPECT_EQ(loader.errorMask, ModelLoader::PathErrorCode);
}

TEST_F(ModelContainer, AFailedSaveTellsWhyAndLeavesTheOldModel) {
    const Path path = GetPath("gate.qbf");
    ASSERT_TRUE(SaveModelFile(path, sample, "", problem));
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // The soft limit drops to 200 bytes while the hard one keeps its value, since an unprivileged
    // process couldn't raise that again.
    const rlimit small{200, usual.rlim_max};
    // Going over the limit raises SIGXFSZ, which ends the process by default. Ignored, it lets the
    // write fail with EFBIG, whose text is the "File too large" expected below.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const bool isSaved = SaveModelFile(path, sample, "picture", problem);
    ModelSaverQBFML5 saver;
    const bool isBareSaved = saver.Save(GetPath("gate.qbfml"), sample);
    // The limit holds for the whole process, so it is lifted before the first check that could
    // print or return early.
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);

    EXPECT_FALSE(isSaved || isBareSaved);
    EXPECT_EQ(problem, "File too large");
    EXPECT_GT(saver.message.Find("File too large"), 0) << saver.message;
    ASSERT_TRUE(OpenModelFile(path, loader, model, 0));
    EXPECT_EQ(Describe(model), Describe(sample));
}

TEST_F(ModelContainer, RefusesWhatSwellsBeyondReason) {
    const auto repeat = [](const char* piece, unsigned count) {
        AString text;
        while (count-- > 0)
            text += piece;
        return text;
    };
    const auto inRoot = [](const AString& text) { return "<QBFML versionMajor=\"5\"><Bricks/>" + text + "</QBFML>"; };
    // The first two texts are about 4 MB of one repeated piece, 2,000,000 times 2 bytes and
    // 1,000,000 times 4, and pack to very little. The third comes with 100,000 bytes of noise, so
    // the archive as a whole looks far less tightly packed though its text swells as before.
    const struct {
        const char* name;
        AString text;
        unsigned ballast;
    } cases[] = {
        {"lines", repeat("1\n", 2'000'000), 0},
        {"elements", inRoot(repeat("<a/>", 1'000'000)), 0},
        {"elements in a heavier archive", inRoot(repeat("<a/>", 1'000'000)), 100'000},
    };
    for (const auto& c : cases) {
        EXPECT_FALSE(OpenModelFile(Pack(c.text, c.ballast), loader, model, 0)) << c.name;
        // The first text isn't XML at all, yet the mask must hold the misc error alone and not the
        // parser's.
        EXPECT_EQ(loader.errorMask, ModelLoader::MiscErrorCode) << c.name;
    }
}

TEST_F(ModelContainer, OpensTheMostRegularLargeModel) {
    StorageScene2 tower;
    // The counterpart to the refusals above: 30,000 equal bricks also pack very tightly, but they
    // are a real model and must come back in full.
    for (unsigned i = 0; i < 30'000; ++i) {
        const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(1001));
        brick->parts.PushBack(new StorageScene2::Part(1001));
        brick->parts[0]->materials = {21};
        brick->parts[0]->bones.PushBack(new StorageScene2::Bone);
        tower.bricks.PushBack(brick);
    }
    ASSERT_TRUE(SaveModelFile(GetPath("tower.qbf"), tower, "", problem));
    ASSERT_TRUE(OpenModelFile(GetPath("tower.qbf"), loader, model, 0));
    EXPECT_EQ(model.bricks.Size(), 30'000u);
}
