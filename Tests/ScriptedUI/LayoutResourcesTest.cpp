/*
 * Checks how layouts and scripts find images and use them as hit masks. The fixture makes the
 * scripts' folder the assets directory, so each test writes its own files there and sees through a
 * control which one was loaded and where it can be hit.
 */
#include "Storage/StandardDirectories.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "UI/RenderControl.h"
#include <QBuffer>

using namespace PLOQ;

namespace {
struct LayoutResourcesTest : ScriptedUITest {
    LayoutResourcesTest() { SetStandardDirectory(StandardDirectoryKind::Assets, &scripts.GetFolder().Get()); }
    // The directory is shared by the whole process, so later tests need the old one back.
    ~LayoutResourcesTest() override { SetStandardDirectory(StandardDirectoryKind::Assets, assets); }

    // The width tells the images apart, since a control without a size takes that of its image.
    // The length is passed on because a PNG contains zero bytes.
    void WriteImage(const String& name, int width) {
        QImage image(width, 4, QImage::Format_ARGB32);
        image.fill(Qt::red);
        QBuffer file;
        image.save(&file, "PNG");
        scripts.GetFolder().Write(name, AString(file.data().data(), static_cast<unsigned>(file.size())));
    }

    // Initialized before the constructor's body runs, so it holds the directory from before the
    // change.
    const RefPointer<Directory> assets = GetStandardDirectory(StandardDirectoryKind::Assets);
};
}

TEST_F(LayoutResourcesTest, TheImageOfTheLanguageComesFirst) {
    WriteImage("Common.png", 1);
    WriteImage("Both.png", 2);
    WriteImage("en/Both.png", 3);
    scripts.Run("c = Control:New(background); c:SetImage('Common.png')");
    EXPECT_EQ(scripts.Evaluate("c:GetSize()"), "1 4");
    // Both folders have this name, and the width of 3 shows that the one under "en" wins.
    // Common.png is found although only the main folder has it.
    scripts.Run("c:SetImage('Both.png')");
    EXPECT_EQ(scripts.Evaluate("c:GetSize()"), "3 4");
}

TEST_F(LayoutResourcesTest, AMaskIsHitWhereItIsLikeItsSample) {
    // A BMP in run lengths, of one row: two pixels of 0, then two of 7.
    char header[54] = {};
    // Each value fits into the lowest byte of its little-endian field, and the other bytes stay
    // zero. The file size of 60 is the header of 54 and 6 bytes of pixels.
    const std::pair<int, char> fields[] = {{0, 'B'}, {1, 'M'}, {2, 60}, {10, 54}, {14, 40},
                                           {18, 4},  {22, 1},  {26, 1}, {28, 8},  {30, 1}};
    for (const auto& [offset, value] : fields)
        header[offset] = value;
    scripts.GetFolder().Write("Mask.bmp", AString(header, sizeof header) + AString("\2\0\2\7\0\1", 6));

    // The sample defaults to the first pixel, and "no" turns the choice round. With a part of the
    // mask, the sample counts from the corner of that part: pixels 1 to 3 are 0, 7, 7, so sample 1
    // is a 7. The part covers three pixels, and the fourth is no hit.
    const std::pair<const char*, const char*> cases[] = {
        {"selectionMask='Mask.bmp'", "xx.."},
        {"selectionMask='Mask.bmp' maskSample='3,0'", "..xx"},
        {"selectionMask='Mask.bmp' maskSample='3,0,no'", "xx.."},
        {"selectionMask='Mask.bmp' maskPosSize='1,0,3,1' maskSample='1,0'", ".xx."},
        {"selectionMask='' hit='yes'", "xxxx"},
    };
    scripts.Run("c = Control:New(background); c:SetSize(4, 1)");
    for (const auto& [attributes, expected] : cases) {
        scripts.AddLayouts(std::string("<Masked ") + attributes + "/>");
        // The same control is laid out again each time, so a layout must also override what the
        // one before has set.
        scripts.Run("c:Layout('Masked')");
        std::string hits;
        for (float x = 0; x < 4; ++x)
            hits += scripts.Find("c")->HitTest({x, 0}) ? 'x' : '.';
        EXPECT_EQ(hits, expected) << attributes;
    }
}
