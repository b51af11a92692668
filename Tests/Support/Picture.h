#pragma once
#include <QImage>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <source_location>
#include <string>

// Compares what was drawn with a picture that somebody has looked at:
//
//     EXPECT_TRUE(MatchesPicture(drawn, "Bricks"));
//
// The kept picture is Pictures/Bricks.png beside the test's source. When the two differ, both and their difference are
// left in the build folder, and the failure says where. To keep a new picture, look at it and copy it from there.
namespace PLOQ {
// Whether some pixel around (x, y) has nearly that colour: another driver may round an edge to the next pixel.
inline bool HasColorNear(const QImage& picture, int x, int y, QRgb color) {
    constexpr int tolerance = 10;
    const auto isNear = [&](int a, int b) { return std::abs(a - b) <= tolerance; };
    for (int nearY = std::max(y - 1, 0); nearY <= std::min(y + 1, picture.height() - 1); ++nearY)
        for (int nearX = std::max(x - 1, 0); nearX <= std::min(x + 1, picture.width() - 1); ++nearX) {
            const QRgb other = picture.pixel(nearX, nearY);
            if (isNear(qRed(other), qRed(color)) && isNear(qGreen(other), qGreen(color)) &&
                isNear(qBlue(other), qBlue(color)))
                return true;
        }
    return false;
}

// White where the pictures differ, black where they agree.
inline QImage FindDifference(const QImage& drawn, const QImage& kept, int& differentPixels) {
    QImage difference(kept.size(), QImage::Format_RGB32);
    differentPixels = 0;
    for (int y = 0; y < kept.height(); ++y)
        for (int x = 0; x < kept.width(); ++x) {
            // Both ways: neither may have anything that the other one lacks.
            const bool agrees =
                HasColorNear(kept, x, y, drawn.pixel(x, y)) && HasColorNear(drawn, x, y, kept.pixel(x, y));
            difference.setPixel(x, y, agrees ? 0xFF000000 : 0xFFFFFFFF);
            differentPixels += !agrees;
        }
    return difference;
}

// One pixel in a thousand may differ: smoothed corners and the ends of lines.
inline bool LooksAlike(const QImage& kept, int differentPixels) {
    return differentPixels <= kept.width() * kept.height() / 1000;
}

inline testing::AssertionResult MatchesPicture(const QImage& drawn, const std::string& name,
                                               std::source_location test = std::source_location::current()) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::read_symlink("/proc/self/exe").parent_path() / "Pictures";
    // The compiler names files as it found them from the build folder.
    const fs::path source = folder.parent_path().parent_path() / test.file_name();
    const fs::path keptFile = (source.parent_path() / "Pictures" / (name + ".png")).lexically_normal();
    const QImage kept(QString::fromStdString(keptFile.string()));
    int differentPixels = 0;
    QImage difference;
    if (kept.size() == drawn.size()) {
        difference = FindDifference(drawn, kept, differentPixels);
        if (LooksAlike(kept, differentPixels))
            return testing::AssertionSuccess();
    }
    fs::create_directories(folder);
    const auto leave = [&](const QImage& picture, const char* kind) {
        picture.save(QString::fromStdString((folder / (name + kind + ".png")).string()));
    };
    leave(drawn, "");
    leave(kept, "-kept");
    leave(difference, "-difference");
    return testing::AssertionFailure() << (kept.isNull() ? "There is no kept picture " : "It differs from ")
                                       << keptFile.string() << " in " << differentPixels << " pixels. See "
                                       << (folder / name).string() << "*.png";
}
}
