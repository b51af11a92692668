/*
 * Checks how far a drawn picture may stray from the kept one before FindDifference and LooksAlike
 * call it different.
 */
#include "Support/Picture.h"
#include <QPainter>

namespace PLOQ {
static QImage Paint(int x, QRgb color, bool withLine) {
    QImage picture(200, 100, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.fillRect(x, 20, 50, 50, QColor(color));
    if (withLine)
        painter.drawLine(0, 90, 199, 90);
    return picture;
}

TEST(Picture, TellsFaultsFromRounding) {
    const QImage kept = Paint(20, 0xFF2060A0, true);
    // One pixel aside passes and three fail; 4 steps in each channel pass and 32 in green (0x60 to
    // 0x80) fail. The line is 200 of 20000 pixels, and losing so few must still count.
    const struct {
        const char* name;
        QImage drawn;
        bool looksAlike;
    } cases[] = {
        {"the same", kept, true},
        {"rounded to the next pixel", Paint(21, 0xFF2060A0, true), true},
        {"another driver's shade", Paint(20, 0xFF2464A4, true), true},
        {"in another place", Paint(23, 0xFF2060A0, true), false},
        {"another colour", Paint(20, 0xFF2080A0, true), false},
        {"a line is missing", Paint(20, 0xFF2060A0, false), false},
    };
    for (const auto& c : cases) {
        int differentPixels = 0;
        FindDifference(c.drawn, kept, differentPixels);
        EXPECT_EQ(LooksAlike(kept, differentPixels), c.looksAlike) << c.name << ": " << differentPixels;
    }
}
}
