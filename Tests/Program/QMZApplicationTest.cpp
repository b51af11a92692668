/*
 * Checks the list of recent models, the stored settings with their observers, and how drawing
 * falls back when shaders fail to compile. The tests of the program work on one shared
 * TestProgram, so each begins with Reset. The last one also exchanges the folder of assets and has
 * to put it back, since later tests draw with the same program.
 */
#include "Program/RecentModelList.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"
#include "Support/MemoryFolder.h"
#include "Support/Program/TestProgram.h"
#include "Support/TemporaryFolder.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace PLOQ {
TEST(RecentModelList, KeepsEveryPathWhole) {
    const BasicArray<String> paths = {"file/a.qbf", "file/#1/b.qbf", "file/100%.qbf",  "file/%23.qbf",
                                      "file/%25",   "file/5%#%25",   "file/%2523.qbf", "file/%252523"};
    EXPECT_TRUE(RecentModelsFromText(RecentModelsToText(paths)) == paths);
    // The character # separates the paths, so one inside a path is written as %23, while the % in
    // 100%.qbf stays as it is. Paths that already contain %23 or %25 are in the list above because
    // they must not come back as something shorter.
    EXPECT_TRUE(RecentModelsToText({"file/100%.qbf", "file/#1"}) == "file/100%.qbf#file/%231");
    EXPECT_TRUE(RecentModelsFromText(RecentModelsToText({})).IsEmpty());
}

TEST(QMZApplication, RemembersTheTenNewestModelsOnceEach) {
    TestProgram& program = TestProgram::Get();
    program.Reset();
    // After k the limit of ten has pushed out a. The second f moves to the front instead of
    // appearing twice, and removing j leaves f, k, i, h, g, e, d, c, b.
    for (const char* name : {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j", "k", "f"})
        program.AddRecentModel(OpenNativePath(String("/tmp/") + name));
    program.RemoveRecentModels({"file/tmp/j"});
    String names;
    for (const String& path : program.GetRecentModels())
        names += path.Substring(path.Length() - 1);
    EXPECT_TRUE(names == "fkihgedcb");
}

TEST(QMZApplication, RemembersAModelOnceThoughALinkLeadsToIt) {
    TestProgram& program = TestProgram::Get();
    program.Reset();
    const TemporaryFolder folder;
    std::filesystem::create_directory(folder.GetPath() / "Mine");
    std::ofstream(folder.GetPath() / "Mine/House.qbf") << "a model";
    std::filesystem::create_symlink("Mine", folder.GetPath() / "Link");
    // The third path reaches the first file through the link, so three calls leave two entries,
    // and the newest name wins. Car.qbf is never created but is remembered all the same.
    for (const char* name : {"Mine/House.qbf", "Mine/Car.qbf", "Link/House.qbf"})
        program.AddRecentModel(OpenNativePath((folder.GetPath() / name).c_str()));
    ASSERT_EQ(program.GetRecentModels().Size(), 2u);
    EXPECT_GE(program.GetRecentModels().Front().Find("Link/House.qbf"), 0) << "as the user has named it";
}

TEST(QMZApplication, StoresBrandAndLongTipsAndTellsOfChangesOnly) {
    struct Counter : QMZApplicationObserver {
        void OnBrandChanged(QMZBrands) override { ++count; }
        void OnExtendedTooltipChanged(bool) override { ++count; }
        int count = 0;
    } counter;
    TestProgram& program = TestProgram::Get();
    program.Reset();
    counter.SetSubject(&program);
    // The second round sets the same values again and must stay silent: two calls in all, not
    // four.
    for (int i = 0; i < 2; ++i) {
        program.SetBrand(QMZBrands::QMZExtended);
        program.SetTooltipsExtended(false);
    }
    EXPECT_EQ(counter.count, 2);
    EXPECT_FALSE(Preferences::Instance()->GetBoolOr("ShowLongTips", true));
    String stored;
    EXPECT_TRUE(Preferences::Instance()->GetString("Brand", stored) && stored == "QMZExtended");
    EXPECT_TRUE(program.GetFont(FontUse::NegativeCount) && program.IsPostProcessingAvailable());
}

// A program calls it once, at its start.
struct BeginsAgain : QMZApplication {
    using QMZApplication::BeginDrawing;
    // The pointer to member belongs to the class that declares BeginDrawing, not to BeginsAgain.
    // That is why it can be applied to a TestProgram, which is no BeginsAgain.
    static void In(TestProgram& program) { (program.*&BeginsAgain::BeginDrawing)(program.GetRender()); }
};

TEST(QMZApplication, DoesWithoutTheShadersThatADriverFailsOn) {
    TestProgram& program = TestProgram::Get();
    program.Reset();
    // Losing a shader for round edges costs the round edges alone; losing Decal.frag as well costs
    // all shaders. The empty case comes last to show that a good start brings everything back.
    const struct {
        std::vector<const char*> failing;
        bool hasRoundEdges, hasShaders;
    } cases[] = {
        {{"RoundEdge/ShinySteel.frag"}, false, true},
        {{"RoundEdge/ShinySteel.frag", "Decal.frag"}, false, false},
        {{}, true, true},
    };
    for (const auto& c : cases) {
        // Each source is compiled once.
        MemoryFolder assets;
        ASSERT_TRUE(GetStandardDirectory(StandardDirectoryKind::Assets, false)->Copy("Shaders", &assets.Get(), ""));
        // Overwrites the copy in memory, not the real file. No version 999 of the shader language
        // exists, so the source can't compile.
        for (const char* file : c.failing)
            assets.Write(String("Shaders/") + file, "#version 999");
        SetStandardDirectory(StandardDirectoryKind::Assets, &assets.Get());
        BeginsAgain::In(program);
        EXPECT_EQ(program.UseRoundEdges(), c.hasRoundEdges);
        EXPECT_EQ(program.UseShadersInScene(), c.hasShaders);
        EXPECT_EQ(program.UseShadersInPalette(), c.hasShaders);
    }
    // The last folder in memory ended with its round, so it must be taken out before drawing
    // begins anew for the tests that follow.
    SetStandardDirectory(StandardDirectoryKind::Assets, nullptr);
    BeginsAgain::In(program);
}
}
