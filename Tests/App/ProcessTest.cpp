#include "Support/Display.h"
#include "Support/Picture.h"
#include "Support/RunningProgram.h"
#include <gtest/gtest.h>

using namespace PLOQ;

namespace {
// The kept pictures have smooth outlines. Where GLX has none to offer, the program gets them through EGL.
struct SmoothOutlines : testing::Environment {
    void SetUp() override {
        if (!CanDisplaySmooth())
            setenv("QT_XCB_GL_INTEGRATION", "xcb_egl", 1);
    }
};
[[maybe_unused]] testing::Environment* const outlines = testing::AddGlobalTestEnvironment(new SmoothOutlines);
}

// The trace holds nothing but the graphics card and how long things took.
static testing::AssertionResult IsClean(const QString& output) {
    for (const QString& line : output.split('\n'))
        for (const char* sign : {"Error", "error", "Warning", "failed", "could not", "Caught", "<Layout>", "file/"})
            // A machine that tests has no sound.
            if (line.contains(sign) && !line.startsWith("PulseAudioService"))
                return testing::AssertionFailure() << output.toStdString();
    return testing::AssertionSuccess();
}

// The middle of the 3D view, so that the face may change, and half as large: the pictures are kept with the source.
static QImage TakeView(const QImage& window) {
    const QImage view = window.copy(260, 120, 700, 580);
    return view.scaled(view.size() / 2, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .convertToFormat(QImage::Format_RGB32);
}

static testing::AssertionResult ComesToShow(RunningProgram& program, const std::string& sample) {
    const auto matches = [&](const QImage& window) { return MatchesPicture(TakeView(window), sample); };
    const QImage window = program.WaitForPicture(matches);
    return window.isNull() ? testing::AssertionFailure() << program.ReadOutput().toStdString() : matches(window);
}

TEST(Process, ShowsTheModelThatIsNamedAndCloses) {
    RunningProgram program({"Models/Crane.qbf"});
    EXPECT_TRUE(ComesToShow(program, "Crane"));
    EXPECT_TRUE(program.Close());
    EXPECT_TRUE(IsClean(program.ReadOutput()));
}

TEST(Process, BeginsWithTheHouseAndASecondStartHandsItsFileOver) {
    RunningProgram program({});
    EXPECT_TRUE(ComesToShow(program, "House"));
    EXPECT_TRUE(program.StartAgain({"Models/Car.qbf"}));
    EXPECT_TRUE(ComesToShow(program, "Car"));
    EXPECT_TRUE(program.Close());
    EXPECT_TRUE(IsClean(program.ReadOutput()));
}

TEST(Process, FitsTheScreenThoughItWasLargerLastTime) {
    RunningProgram program({"-WindowSize", "2560,1440"});
    const QImage window = program.WaitForPicture([](const QImage&) { return true; });
    ASSERT_FALSE(window.isNull());
    EXPECT_EQ(window.size(), QGuiApplication::primaryScreen()->size());
}
