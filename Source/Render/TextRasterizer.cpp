/*
 * Lays a text out with QTextLayout, and then either tells its size in whole pixels or paints it
 * white on black, so that the grey values are the coverage. Measuring and drawing both build a
 * LaidOutText, whose constructor does all the work: it joins the lines, places them from top to
 * bottom and aligns them by the width that placing has found. Without a font, a text or a desktop
 * nothing is laid out.
 */
#include "Render/TextRasterizer.h"
#include "Platform/Desktop.h"
#include "Platform/QtText.h"
#include "Render/QtFont.h"
#include <QFontMetricsF>
#include <QImage>
#include <QPainter>
#include <QTextLayout>
#include <cmath>

namespace PLOQ {
QFont ToQtFont(const FontPlatform::Face& face) {
    QFont font(ToQt(face.family));
    // In pixels and not in points, which would depend on the screen's resolution.
    font.setPixelSize(face.size);
    font.setBold(face.bold);
    font.setItalic(face.italic);
    font.setStyleHint(QFont::SansSerif);
    // So that texts measure the same whatever the desktop is set to.
    font.setHintingPreference(QFont::PreferVerticalHinting);
    // Colour fringes can't be told from coverage.
    font.setStyleStrategy(static_cast<QFont::StyleStrategy>(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
    return font;
}

namespace {
class LaidOutText {
public:
    // A maxWidth above 0 either cuts or wraps, never both: at 200 with ellipsis, each line is
    // shortened to 200 and placed without wrapping; without ellipsis it wraps at 200. At 0 or
    // below, lines keep their full length.
    explicit LaidOutText(const TextBlock& block) : font(ToQtFont(block.font->GetFace())), layout({}, font) {
        const bool isLimited = block.maxWidth > 0;
        QTextOption option;
        option.setWrapMode(isLimited && !block.ellipsis ? QTextOption::WrapAtWordBoundaryOrAnywhere
                                                        : QTextOption::NoWrap);
        layout.setTextOption(option);
        layout.setText(JoinedLines(block, isLimited && block.ellipsis));
        PlaceLines(isLimited && !block.ellipsis ? block.maxWidth : Unlimited);
        AlignLines(block.alignment);
    }

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    void Draw(QPainter& painter) const { layout.draw(&painter, {}); }

private:
    // QTextLayout breaks lines at its own separator only.
    QString JoinedLines(const TextBlock& block, bool elide) const {
        BasicArray<String> lines;
        String::SplitLines(block.text, lines);
        QString joined;
        for (const String& line : lines) {
            // Compares places in the array and not texts, so that a later line equal to the first
            // still gets its separator.
            if (&line != lines.begin())
                joined += QChar::LineSeparator;
            joined += elide ? QFontMetricsF(font).elidedText(ToQt(line), Qt::ElideRight, block.maxWidth) : ToQt(line);
        }
        return joined;
    }

    // How many pixels a letter reaches to the left of its place, as the hook of a "J" does. Slivers don't count.
    int FindOverhang(int place) const {
        const QString text = layout.text();
        // An empty last line starts at the end of the text, where there is no letter to look at.
        if (place >= text.size() || !text[place].isLetter() || QFontMetricsF(font).leftBearing(text[place]) >= 0)
            return 0;
        // In its own size a letter is measured in whole pixels, and the least sliver is one.
        QFont large = font;
        large.setPixelSize(1000);
        // At 20 pixels, a bearing of -70 in the large font gives 1.4, less 0.2 is 1.2, and the
        // indent is 2. A bearing of -8 gives 0.16, which ends as 0.
        const qreal overhang = -QFontMetricsF(large).leftBearing(text[place]) * font.pixelSize() / large.pixelSize();
        return static_cast<int>(std::max(0.0, std::ceil(overhang - 0.2)));
    }
    static int GetRightEnd(const QTextLine& line) {
        return static_cast<int>(std::ceil(line.x() + line.naturalTextWidth()));
    }

    void PlaceLines(qreal lineWidth) {
        layout.beginLayout();
        for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
            const int indent = FindOverhang(line.textStart());
            // The indent comes off the width, so that a wrapped line still ends within the limit:
            // of 200 with an indent of 2, 198 are left from x = 2.
            line.setLineWidth(lineWidth - indent);
            line.setPosition({qreal(indent), qreal(height)});
            height += static_cast<int>(std::ceil(line.height()));
            width = std::max(width, GetRightEnd(line));
        }
        layout.endLayout();
    }

    // Aligns within the widest line, not within maxWidth, and so needs the final width from
    // PlaceLines. Next to a line of 100, one of 61 moves by 39 to the right, or by 19 to be
    // centred.
    void AlignLines(TextLayout::HorizontalAlignment alignment) {
        if (alignment == TextLayout::HorizontalAlignment::Left)
            return;
        for (int i = 0; i < layout.lineCount(); ++i) {
            QTextLine line = layout.lineAt(i);
            const int free = width - GetRightEnd(line);
            // Letters are only sharp on whole pixels.
            line.setPosition(
                {line.x() + (alignment == TextLayout::HorizontalAlignment::Right ? free : free / 2), line.y()});
        }
    }

    // More than any text takes, and within what QTextLayout can count.
    static constexpr int Unlimited = 10'000'000;

    // Must stay ahead of the layout: members are made in this order, and the layout is made from
    // the font.
    QFont font;
    QTextLayout layout;
    int width = 0, height = 0;
};
}

Vector2 MeasureText(const TextBlock& block) {
    if (!block.font || block.text.IsEmpty() || !Desktop::Connect())
        return {};
    const LaidOutText text(block);
    return {static_cast<float>(text.GetWidth()), static_cast<float>(text.GetHeight())};
}

BasicArray<std::uint8_t> RasterizeText(const TextBlock& block, int width, int height) {
    BasicArray<std::uint8_t> coverage;
    coverage.Resize(std::size_t(width) * height);
    if (!block.font || block.text.IsEmpty() || !Desktop::Connect())
        return coverage;
    QImage image(width, height, QImage::Format_Grayscale8);
    image.fill(Qt::black);
    QPainter painter(&image);
    painter.setPen(Qt::white);
    LaidOutText(block).Draw(painter);
    // The painter has to be finished before the pixels are read.
    painter.end();
    for (int y = 0; y < height; ++y)
        std::copy_n(image.constScanLine(y), width, coverage.Data() + std::size_t(y) * width);
    return coverage;
}
}
