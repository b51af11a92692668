/*
 * Checks the OpenGL side of a window and the choice of its pixel format. The first two tests open
 * a real window and follow its context through hiding, full screen and destruction. The one about
 * crashes runs the application in a child process and judges it by the exit code. The scoring of
 * pixel formats is mere arithmetic and needs no window.
 */
#include "Platform/PixelFormat.h"
#include "Support/TraceListener.h"
#include "TestApplication.h"
#include "WindowFixture.h"
#include <GL/gl.h>

using namespace PLOQ;

static std::string ReadPixel(int x, int y) {
    unsigned char pixel[3];
    glReadPixels(x, y, 1, 1, GL_RGB, GL_UNSIGNED_BYTE, pixel);
    return std::to_string(pixel[0]) + " " + std::to_string(pixel[1]) + " " + std::to_string(pixel[2]);
}

class OpenGLWindowTest : public WindowFixture {};

TEST_F(OpenGLWindowTest, CanBeDrawnInWhileItIsHiddenShownAndFillsTheScreen) {
    description.hidden = true;
    Open();
    EXPECT_TRUE(window->MakeCurrent());
    // The version text begins with its number, and atof ignores what follows. Without a current
    // context there would be no text at all, hence MakeCurrent first.
    EXPECT_GE(std::atof(reinterpret_cast<const char*>(glGetString(GL_VERSION))), 2.1);
    // Only the compatibility profile answers these.
    EXPECT_NE(glGetString(GL_EXTENSIONS), nullptr);
    int depth = 0, stencil = 0, frameBuffer = -1;
    glGetIntegerv(GL_DEPTH_BITS, &depth);
    glGetIntegerv(GL_STENCIL_BITS, &stencil);
    glGetIntegerv(0x8CA6 /* GL_FRAMEBUFFER_BINDING */, &frameBuffer);
    EXPECT_EQ(glGetError(), static_cast<GLenum>(GL_NO_ERROR));
    EXPECT_GE(depth, 24);
    EXPECT_EQ(stencil, 8);
    EXPECT_EQ(frameBuffer, 0);

    unsigned texture = 0;
    glGenTextures(1, &texture);
    // Generating only reserves a name; binding makes it a texture, which is what glIsTexture asks
    // about later. The name still being known after the change to full screen shows that the
    // context's objects survived.
    glBindTexture(GL_TEXTURE_2D, texture);
    window->SetHidden(false);
    description = window->GetDescription();
    description.fullScreen = true;
    ASSERT_TRUE(window->SetDescription(description));
    Type("sleep 0.1");
    ASSERT_TRUE(window->MakeCurrent());
    EXPECT_TRUE(glIsTexture(texture));
    glViewport(0, 0, 1280, 1000);
    glClearColor(1, 0.2f, 0, 1);
    // The driver finds out with the first picture that the window has grown.
    for (int picture = 0; picture < 2; ++picture) {
        glClear(GL_COLOR_BUFFER_BIT);
        window->SwapBuffers();
    }
    glClear(GL_COLOR_BUFFER_BIT);
    // The green of 0.2 comes back as 0.2 * 255 = 51. Column 1279 is the last of the screen, so the
    // picture has to reach its full width.
    EXPECT_EQ(ReadPixel(1279, 0), "255 51 0");
}

TEST_F(OpenGLWindowTest, ItsContextIsThereForTheLastTimeWhenItGoes) {
    struct Last : WindowObserver {
        // Without a current context glGetString gives null, so this notes whether observers can
        // still release what they hold in OpenGL.
        void WindowDestroyed() override { wasCurrent = GetSubject() && glGetString(GL_VERSION) != nullptr; }
        bool wasCurrent = false;
    };
    Open();
    RefPointer<Last> last(new Last);
    last->Observe(window.Get());
    window->Destroy();
    EXPECT_TRUE(last->wasCurrent);
    EXPECT_FALSE(window->MakeCurrent());
    EXPECT_TRUE(window->SetDescription(description)) << "it may come again";
    EXPECT_TRUE(window->MakeCurrent());
}

// In a process of its own, since there is no way back from it.
TEST(OpenGLCrashTest, IsReportedOnceAndEndsTheProgram) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            TestApplication& application = TestApplication::Get();
            const TraceListener trace;
            RefPointer<OnUpdate> task(new OnUpdate(MainUpdater::Instance().Get(), [] {
                for (const int line : {12, 13})
                    ReportOpenGLCrash("Render.cpp", line);
            }));
            const bool result = application.Run();
            const bool isTold =
                trace.Count("Detected") == 1 && trace.Count("Detected OpenGL crash when called from: Render.cpp, 12, "
                                                            "compatibility mode level: 0.") == 1;
            task = nullptr;
            TestApplication::End();
            std::_Exit(!result && isTold && Application::AreUpdatesSuspended() ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}

TEST(PixelFormat, PrefersAccelerationThenDoubleBuffersThenDepth) {
    using enum PixelFormat::Acceleration;
    // The level decides who may take part: a format on the processor gets 0 at level 0, and a card
    // gets 0 at level 100. The other scores show the order: alpha is worth 2, swapping by copy
    // costs 6, a single buffer costs 2568, and partial acceleration falls below even that.
    const struct {
        const char* name;
        PixelFormat format;
        unsigned level;
        float score;
    } cases[] = {
        {"the usual one", {.alphaBits = 8}, 0, 13059},
        {"without alpha", {}, 0, 13057},
        {"some acceleration", {.alphaBits = 8, .acceleration = Partial}, 99, 7939},
        {"the processor at 0", {.acceleration = None}, 0, 0},
        {"the processor at 1", {.acceleration = None}, 1, 2817},
        {"a card at 100", {}, 100, 0},
        {"single buffer", {.doubleBuffered = false}, 0, 10491},
        {"copied when swapped", {.swapsByExchange = false, .swapsByCopy = true}, 0, 13053},
        {"another colour depth", {.colourBits = 16}, 0, 0},
        {"too little depth", {.depthBits = 8}, 0, 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ScorePixelFormat(c.format, 24, c.level), c.score) << c.name;
    // Adds about 2.207 to 13047. The thirds and 255ths have no exact float, hence the tolerance.
    EXPECT_NEAR(ScorePixelFormat({.accumulationBits = 64, .auxiliaryBuffers = 1}, 24, 0),
                13047 + (191.0 / 255 + (254.0 / 255 + 10) / 3) / 2, 0.001);

    const PixelFormat software{.acceleration = None}, card;
    // The result counts from 1, and 0 means that there was nothing to choose from. Of two equal
    // cards the first wins, so 2 and not 3. Two formats that both score 0 still give the first.
    EXPECT_EQ(SelectPixelFormat({software, card, card}, 24, 0), 2);
    EXPECT_EQ(SelectPixelFormat({card, software}, 24, 100), 2);
    EXPECT_EQ(SelectPixelFormat({software, software}, 24, 0), 1);
    EXPECT_EQ(SelectPixelFormat({}, 24, 0), 0);
}
