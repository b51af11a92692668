#include "Support/Picture.h"
#include "Support/RunningProgram.h"
#include <gtest/gtest.h>

using namespace PLOQ;

// The trace holds nothing but the graphics card and how long things took.
static testing::AssertionResult IsClean(const QString& output) {
    for (const char* sign : {"Error", "error", "Warning", "failed", "could not", "file/"})
        if (output.contains(sign))
            return testing::AssertionFailure() << output.toStdString();
    return testing::AssertionSuccess();
}

// Without the menu bar, and half as large: the pictures are kept with the source.
static QImage TakeView(const QImage& window) {
    constexpr int menuHeight = 40;
    const QImage view = window.copy(window.rect().adjusted(0, menuHeight, 0, 0));
    return view.scaled(view.size() / 2, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .convertToFormat(QImage::Format_RGB32);
}

class ProgramTest : public testing::TestWithParam<const char*> {};

TEST_P(ProgramTest, ShowsASampleModelAndCloses) {
    RunningProgram program({QString("Models/") + GetParam() + ".qbf"});
    const QImage picture = program.WaitForStillPicture();
    ASSERT_FALSE(picture.isNull()) << program.ReadOutput().toStdString();
    EXPECT_TRUE(MatchesPicture(TakeView(picture), GetParam()));
    EXPECT_TRUE(program.Close());
    EXPECT_TRUE(IsClean(program.ReadOutput()));
}
INSTANTIATE_TEST_SUITE_P(Samples, ProgramTest, testing::Values("House", "Crane", "Car"),
                         [](const auto& info) { return info.param; });
