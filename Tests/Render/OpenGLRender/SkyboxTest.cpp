/*
 * Writes sky boxes of coloured images into a memory folder and looks around in them with a camera.
 * Red tells which box is shown and green which face, so a single pixel from the middle of the
 * picture answers both. Scan, Next and Select change the current box, and Look draws it for one
 * direction.
 */
#include "Render/Skybox.h"
#include "Render/Camera.h"
#include "Support/DrawingTest.h"
#include <QBuffer>

namespace PLOQ {
class SkyboxTest : public DrawingTest {
protected:
    // An image in one colour, with a white stripe along its upper edge.
    void WriteImage(const String& path, QRgb color) {
        QImage image(8, 8, QImage::Format_RGB32);
        image.fill(color);
        // Marks which way up an image is shown, which one colour couldn't tell.
        for (int x = 0; x < 8; ++x)
            image.setPixel(x, 0, 0xFFFFFFFF);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        ASSERT_TRUE(image.save(&buffer, "PNG"));
        folder.Write(path, AString(bytes.data(), static_cast<unsigned>(bytes.size())));
    }
    // Six faces whose red tells the box, and whose green tells the face.
    void WriteBox(const char* name, int red) {
        // The files are named 1.png to 6.png. The greens go from 40 to 240 and so fit into a byte.
        for (int face = 1; face <= 6; ++face) {
            String path(name);
            path += "/";
            path.AppendInt(face);
            WriteImage(path + ".png", qRgb(red, 40 * face, 0));
        }
    }

    // The middle of the picture, looking that way.
    QRgb Look(Skybox& skybox, const Vector3& direction, int upwards = 0) {
        Camera camera(0.9f, 1500, 20, 1400, Camera::Mode::Orbit);
        camera.SetViewportSize(Width, Height);
        // Anywhere: the sky is always as far away.
        camera.LookAt({50, 3, -20}, Vector3(50, 3, -20) + direction, {0, 1, 0});
        BeginPicture();
        render->SetProjectionMatrix(camera.GetProjectionMatrix());
        render->SetViewMatrix(camera.GetViewMatrix());
        skybox.Render();
        // The sky must leave depth writing on for whatever is drawn after it.
        EXPECT_TRUE(render->GetState().settings.depthWrite);
        const QRgb color = ReadPicture().pixel(Width / 2, Height / 2 - upwards);
        render->EndFrame();
        return color & 0xFFFFFF;
    }
    // Looks at the front face; 0 means that no box is drawn.
    int FindRed(Skybox& skybox) { return qRed(Look(skybox, {0, 0, -1})); }
};

TEST_F(SkyboxTest, SurroundsTheEye) {
    WriteBox("Sky", 100);
    const RefPointer<Skybox> skybox(new Skybox(*render, folder.Get()));
    EXPECT_EQ(FindRed(*skybox), 0) << "nothing before it is found";
    ASSERT_TRUE(skybox->Scan());
    // In the order of the file numbers: front, back, left, right, up, down.
    const Vector3 directions[] = {{0, 0, -1}, {0, 0, 1}, {-1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, -1, 0}};
    for (int face = 1; face <= 6; ++face)
        EXPECT_EQ(Look(*skybox, directions[face - 1]), qRgb(100, 40 * face, 0) & 0xFFFFFF) << face;
    // Half a right angle above the front lies the upper edge of its image.
    EXPECT_EQ(Look(*skybox, {0, 0.92f, -1}), 0xFFFFFFu);
}

TEST_F(SkyboxTest, GoesOnToTheNextUsableOne) {
    // Only C and E are usable: A is a file, B has a seventh image, and D lacks its sixth. The text
    // file in C doesn't count.
    folder.Write("A file", "1");
    WriteBox("B seven", 50);
    WriteImage("B seven/1 more.png", 0xFF00FF);
    WriteBox("C", 100);
    folder.Write("C/about.txt", "Not an image, and none of the six.");
    WriteBox("D", 150);
    EXPECT_TRUE(folder.Get().Delete("D/6.png"));
    WriteBox("E", 200);

    const RefPointer<Skybox> skybox(new Skybox(*render, folder.Get()));
    EXPECT_TRUE(skybox->Scan());
    EXPECT_EQ(FindRed(*skybox), 100);
    skybox->Next();
    EXPECT_EQ(FindRed(*skybox), 200);
    // After the last box it starts again with the first usable one.
    skybox->Next();
    EXPECT_EQ(FindRed(*skybox), 100);

    EXPECT_TRUE(skybox->Select("E"));
    EXPECT_EQ(skybox->GetName(), String("E"));
    // A failed choice keeps the current box, so E is still shown below.
    EXPECT_FALSE(skybox->Select("D"));
    EXPECT_FALSE(skybox->Select("F"));
    EXPECT_EQ(FindRed(*skybox), 200);

    const MemoryFolder empty;
    const RefPointer<Skybox> nothing(new Skybox(*render, empty.Get()));
    EXPECT_FALSE(nothing->Scan());
    // With no box to go to, this must simply return.
    nothing->Next();
    EXPECT_FALSE(nothing->Select("C"));
}
}
