/*
 * Runs ImageLoader over a small XML description and checks which rectangle and texture each dotted
 * name leads to. The picture and the description are written to the test folder, which serves as
 * the assets directory while names are looked up. Failed lookups and a missing description file
 * are then tried on the same loader.
 */
#include "Render/ImageLoader.h"
#include "Platform/Platform.h"
#include "Support/DrawingTest.h"
#include <QBuffer>

namespace PLOQ {
using ImageLoaderTest = DrawingTest;

TEST_F(ImageLoaderTest, FindsImagesByTheirNames) {
    QBuffer sheet;
    QImage(64, 32, QImage::Format_RGB888).save(&sheet, "PNG");
    folder.Write("panel.png", AString(sheet.data().constData(), static_cast<unsigned>(sheet.size())));
    folder.Write("images.xml", R"(<Images>
        <Panel file="panel.png" subRect="0,0,64,32">
            <Corner subPosSize="4,4,8,8"><Inner subRect="1;1;3;5"/></Corner>
            <Whole/>
            <Moved subRect="2,1"/>
        </Panel>
        <Sheet file="panel.png"><Part subPosSize="10,10,5,5"/></Sheet>
        <Missing file="missing.png" subRect="0,0,1,1"/>
    </Images>)");
    const RefPointer<Directory> assets = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Assets, true);
    Platform::Get().SetStandardDirectory(StandardDirectoryKind::Assets, &folder.Get());

    const RefPointer<ImageLoader> loader(new ImageLoader);
    loader->SetRender(render.Get());
    ASSERT_TRUE(loader->LoadDescriptions(folder.GetPath("images.xml")));
    // Child rectangles count from the parent's corner: Corner starts at 4,4 with size 8,8 and so
    // ends at 12,12, and Inner's 1;1;3;5 becomes 5,5,7,9. Moved gives just two numbers and gets
    // its parent's whole rectangle.
    const struct {
        const char* name;
        Rect rect;
    } cases[] = {
        {"Panel", {0, 0, 64, 32}},       {"Panel.Corner", {4, 4, 12, 12}}, {"Panel.Corner.Inner", {5, 5, 7, 9}},
        {"Panel.Whole", {0, 0, 64, 32}}, {"Panel.Moved", {0, 0, 64, 32}},  {"Sheet.Part", {10, 10, 15, 15}},
    };
    RefPointer<Texture> texture;
    for (const auto& c : cases) {
        Rect rect;
        const RefPointer<Texture> found = loader->LoadTexture(c.name, rect);
        ASSERT_TRUE(found) << c.name;
        EXPECT_EQ(rect, c.rect) << c.name;
        // These names lead to one file, so each lookup must return the texture of the one before.
        EXPECT_TRUE(!texture || texture == found) << c.name;
        texture = found;
    }
    Rect untouched(1, 2, 3, 4);
    EXPECT_FALSE(loader->LoadTexture("Sheet", untouched)) << "it has no rectangle";
    EXPECT_FALSE(loader->LoadTexture("panel", untouched));
    EXPECT_EQ(untouched, Rect(1, 2, 3, 4));
    EXPECT_FALSE(loader->LoadTexture("Missing", untouched));
    EXPECT_FALSE(loader->LoadDescriptions(folder.GetPath("missing.xml")));
    Platform::Get().SetStandardDirectory(StandardDirectoryKind::Assets, assets);
}
}
