/*
 * Saves three small models as templates whose file times lie a second apart, loads their folder
 * into a palette and checks that the library groups follow the times, not the names.
 */
#include "App/Shell/PaletteLoading.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Storage/StandardDirectories.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/Program/TestProgram.h"
#include "Support/TemporaryFolder.h"
#include <gtest/gtest.h>

namespace PLOQ {
TEST(PaletteLoading, TemplatesStandInTheOrderInWhichTheyWereMade) {
    const BrickDatabase& database = TestProgram::Get().GetDatabase();
    const TemporaryFolder folder;
    auto time = std::filesystem::file_time_type::clock::now();
    std::filesystem::create_directory(folder.GetPath() / "Crafton");
    for (const char* name : {"b.qbfml", "c.qbfml", "a.qbfml"}) {
        const std::filesystem::path file = folder.GetPath() / "Crafton" / name;
        const RefPointer<StorageScene2> model = MakeWall(1);
        // The palette takes a model as a library group only if it names an edition.
        model->metas.PushBack({{{"name", "Crafton"}}, "Brand", {}});
        ASSERT_TRUE(ModelSaverQBFML5().Save(OpenNativePath(file.c_str()), *model));
        // Files written this quickly could carry the same time, so each gets its own. The order b,
        // c, a differs from that of the names, so sorting by name would fail.
        std::filesystem::last_write_time(file, time += std::chrono::seconds(1));
    }
    BrickPalette palette(QMZBrands::Crafton);
    LoadPalettes(palette, database, nullptr, nullptr, OpenNativeDirectory(folder.GetPath().c_str()).Get());
    String order;
    for (const auto& group : palette.GetLibraryGroups())
        order += group.path.GetText().Substring(0, 1);
    EXPECT_EQ(order, "bca");
}
}
