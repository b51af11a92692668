#pragma once
#include "Platform/OpenGLWindow.h"
#include "Render/BitmapCodec.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Support/IsNear.h"
#include "Support/MemoryFolder.h"
#include "Support/Picture.h"
#include <vector>

namespace PLOQ {
// Remembers which faces of a texture were changed.
class ChangeCounter : public TextureObserver {
public:
    void OnTextureChanged(int face) override { faces.push_back(face); }
    std::vector<int> faces;
};

// A test that draws: a window of its own with a renderer, for the programs that know OpenGLRender.
//
//     TEST_F(MyTest, LooksLikeThis) {
//         BeginPicture();
//         ... draw with `render` ...
//         EXPECT_TRUE(MatchesPicture(ReadPicture(), "MyPicture"));
//     }
class DrawingTest : public testing::Test {
protected:
    // Of the part of the window that is read.
    static constexpr unsigned Width = 256, Height = 192;

    explicit DrawingTest(int samplesPerPixel = 0) : window(new OpenGLWindow(0, samplesPerPixel)) {
        static const bool registered = BitmapCodec::RegisterFactories();
        EXPECT_TRUE(registered);
        WindowDescription description;
        description.size = {400, 300};
        if (window->SetDescription(description))
            render = MakeRender(0);
    }
    void SetUp() override { ASSERT_TRUE(render) << "There is no window, or no OpenGL in it."; }
    ~DrawingTest() override { window->Destroy(); }

    // Another renderer on the same window. Null when it can't work.
    RefPointer<OpenGLRender> MakeRender(unsigned compatibilityModeLevel) {
        RefPointer<OpenGLRender> made(new OpenGLRender(*window, compatibilityModeLevel));
        return made->Initialise() ? made : nullptr;
    }

    // An empty picture on the window, with one unit a pixel from the top left corner.
    void BeginPicture(const Color& background = Color::Black()) {
        const Rect picture(0, 0, Width, Height);
        render->BeginFrame();
        render->SetRenderTarget(nullptr);
        render->SetViewport(picture);
        render->DisableScissor();
        render->SetClearColor(background);
        render->Clear(Render::ColorBuffer | Render::DepthBuffer);
        Matrix3D projection;
        projection.MakeOrthographic(picture, -1000, 1000);
        render->SetProjectionMatrix(projection);
        render->SetViewMatrix(Matrix3D::Identity());
    }
    // What has been drawn to the present target.
    QImage ReadPicture(unsigned width = Width, unsigned height = Height) {
        QImage picture(static_cast<int>(width), static_cast<int>(height), QImage::Format_RGB32);
        EXPECT_TRUE(render->ReadPixels(picture.bits(), width, height, true));
        return picture;
    }

    RefPointer<OpenGLWindow> window;
    RefPointer<OpenGLRender> render;
    // For the test's files.
    MemoryFolder folder;
};
}
