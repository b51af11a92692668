/*
 * Reads pictures for the surfaces of designs from a text file and paints them pixel by pixel. A
 * line with a number, a size and surfaces starts a picture; the indented lines behind it go to
 * Draw, which chooses by the step's name what the brush does. The brush scales coordinates to
 * pixels and mixes its colour into what is there already, so later steps cover earlier ones. The
 * designs must have their skins before this runs, because the surfaces are looked up in them.
 */
#include "Workshop/Catalogue.h"
#include <algorithm>

namespace PLOQ::Workshop {
static Colour ParseColour(const std::string& text, const Step& step) {
    // Checked before std::stoi, which would also take a sign, a "0x" or just the front part of the
    // text. Six digits fit an int with room to spare.
    if (text.size() != 6 || text.find_first_not_of("0123456789abcdef") != std::string::npos)
        step.Fail("\"" + text + "\" is no colour such as f0c020");
    const int value = std::stoi(text, nullptr, 16);
    // The shift binds tighter than the "&". For f0c020 the parts are 240, 192 and 32, which gives
    // about 0.94, 0.75 and 0.13.
    return {(value >> 16) / 255.0, (value >> 8 & 255) / 255.0, (value & 255) / 255.0, 1};
}

namespace {
// Draws in a square of 100 by 100 that is stretched over the picture; strokes and dots stay round.
class Brush {
public:
    explicit Brush(Picture& newPicture)
        : picture(newPicture), scaleX(newPicture.Width() / 100.0), scaleY(newPicture.Height() / 100.0) {}

    // Fills the inside of an outline. A place is inside when a ray from it towards greater x
    // crosses the sides an odd number of times.
    void Fill(Colour colour, const std::vector<Corner>& corners) {
        std::vector<Corner> scaled;
        for (const Corner& corner : corners)
            scaled.push_back({corner.x * scaleX, corner.y * scaleY, corner.radius * scaleY});
        const Outline outline(scaled);
        Paint(colour, [&](double x, double y) {
            bool isInside = false;
            // A side counts when one of its ends is above the place and the other is not. That
            // leaves out level sides, so the division is never by zero, and a corner shared by two
            // sides is not counted twice.
            for (const Outline::Side& side : outline.sides)
                if ((side.start.y > y) != (side.end.y > y) &&
                    x < side.start.x + (side.end.x - side.start.x) * (y - side.start.y) / (side.end.y - side.start.y))
                    isInside = !isInside;
            return isInside;
        });
    }
    // Paints all places nearer to the path than half the width, which makes ends and joints round.
    // The width is measured in hundredths of the picture's height. A path with fewer than two
    // corners paints nothing.
    void Stroke(Colour colour, double width, const std::vector<Corner>& path) {
        Paint(colour, [&](double x, double y) {
            for (std::size_t i = 0; i + 1 < path.size(); ++i) {
                const Vec a{path[i].x * scaleX, path[i].y * scaleY, 0},
                    b{path[i + 1].x * scaleX, path[i + 1].y * scaleY, 0};
                const Vec along = b - a, place{x, y, 0};
                // How far along the piece its nearest point lies, from 0 to 1. When both ends are
                // the same place, t stays 0 and the piece becomes a dot; Draw relies on that.
                const double t =
                    Dot(along, along) > 0 ? std::clamp(Dot(place - a, along) / Dot(along, along), 0.0, 1.0) : 0;
                if (Length(a + along * t - place) < width * scaleY / 2)
                    return true;
            }
            return false;
        });
    }

private:
    // Asks the test at 16 places in each pixel, at 0.125, 0.375, 0.625 and 0.875 across and down,
    // and uses the share of hits as the cover. This smooths the edges.
    template <class Test> void Paint(Colour colour, Test isInside) {
        constexpr int finer = 4;
        for (int y = 0; y < picture.Height(); ++y)
            for (int x = 0; x < picture.Width(); ++x) {
                int hits = 0;
                for (int k = 0; k < finer * finer; ++k)
                    hits += isInside(x + (k % finer + 0.5) / finer, y + (k / finer + 0.5) / finer);
                if (hits == 0)
                    continue;
                const double cover = hits / static_cast<double>(finer * finer);
                Colour& under = picture.At(x, y);
                // Colours are stored without their alpha multiplied in, hence the division by the
                // new alpha, which can't be 0 here since at least one place was hit. With 8 of 16
                // hits, a transparent pixel takes the full colour at alpha 0.5, and an opaque one
                // becomes the average of both colours.
                const double alpha = cover + under.alpha * (1 - cover);
                const auto mix = [&](double above, double below) {
                    return (above * cover + below * under.alpha * (1 - cover)) / alpha;
                };
                under = {mix(colour.red, under.red), mix(colour.green, under.green), mix(colour.blue, under.blue),
                         alpha};
            }
    }

    Picture& picture;
    double scaleX, scaleY;
};
}

// Digits of seven strokes. `aspect`: how much narrower a unit is across than down.
static void DrawNumber(Brush& brush, Colour colour, double x, double y, double height, const std::string& digits,
                       double aspect) {
    // Segments: top, top right, bottom right, bottom, bottom left, top left, middle.
    static constexpr int lit[] = {0x3f, 0x06, 0x5b, 0x4f, 0x66, 0x6d, 0x7d, 0x07, 0x7f, 0x6f};
    static constexpr double ends[7][4] = {{0, 0, 1, 0}, {1, 0, 1, 1}, {1, 1, 1, 2}, {0, 2, 1, 2},
                                          {0, 1, 0, 2}, {0, 0, 0, 1}, {0, 1, 1, 1}};
    // The number is centred on x and y. With height 20, aspect 1 and "42", a digit is 10 wide and
    // the pitch 16, so both take 26: they start at x - 13 and x + 3.
    const double half = height / 2, width = half * aspect, pitch = width * 1.6;
    double left = x - (pitch * static_cast<double>(digits.size() - 1) + width) / 2;
    for (char digit : digits) {
        const double start = digit == '1' ? left - width / 2 : left; // it has only right-hand strokes
        const auto corner = [&](double across, double down) {
            return Corner{start + across * width, y - half + down * half};
        };
        // Bit 0 of a mask stands for the first segment, bit 6 for the last. The index needs a
        // character from 0 to 9, which Draw checks before it calls.
        for (int segment = 0; segment < 7; ++segment)
            if (lit[digit - '0'] >> segment & 1)
                brush.Stroke(colour, height * 0.16,
                             {corner(ends[segment][0], ends[segment][1]), corner(ends[segment][2], ends[segment][3])});
        left += pitch;
    }
}

static void Draw(Picture& picture, Step& step) {
    Brush brush(picture);
    const std::string& name = step.Name();
    const Colour colour = ParseColour(step.Word(), step);
    if (name == "fill") {
        brush.Fill(colour, step.Outline());
    } else if (name == "line") {
        const double width = step.Number();
        brush.Stroke(colour, width, step.Outline());
    } else if (name == "dot") {
        const double x = step.Number(), y = step.Number(), radius = step.Number();
        // A path from a place to itself: a stroke of no length is round, and its width is the
        // dot's diameter.
        brush.Stroke(colour, radius * 2, {{x, y}, {x, y}});
    } else if (name == "number") {
        const double x = step.Number(), y = step.Number(), height = step.Number();
        const std::string digits = step.Word();
        if (digits.find_first_not_of("0123456789") != std::string::npos)
            step.Fail("only digits can be drawn");
        // A picture twice as wide as high has aspect 0.5: a unit across covers twice as many
        // pixels as one down, so digits need half as many units to keep their shape.
        DrawNumber(brush, colour, x, y, height, digits, static_cast<double>(picture.Height()) / picture.Width());
    } else {
        step.Fail("there is no such thing to draw");
    }
}

static bool HasSurface(const Design& design, int surface) {
    const std::vector<Polygon>& polygons = design.skin.GetPolygons();
    return std::any_of(polygons.begin(), polygons.end(),
                       [&](const Polygon& polygon) { return polygon.facet->surface == surface; });
}

// "501 Smile: 128 128 4011.1", then indented lines of what is drawn.
std::vector<Decoration> ReadDecorations(const std::string& path, const std::map<int, Design>& designs) {
    std::vector<Decoration> decorations;
    for (const Line& line : ReadLines(path)) {
        // An indented line before the first picture has nothing to draw on and is read as the
        // start of a picture.
        if (line.isIndented && !decorations.empty()) {
            for (const std::string& step : SplitText(line.text, ';'))
                Step(step, line.place).Do([&](Step& used) { Draw(decorations.back().picture, used); });
            continue;
        }
        const std::size_t colon = line.text.find(':');
        if (colon == std::string::npos)
            throw DescriptionError(line.place + ": expected \"NUMBER NAME: WIDTH HEIGHT SURFACES\"");
        // The text behind the colon has no name of its own, and a step can't be without one, so
        // "picture" is put in front.
        Step step("picture " + line.text.substr(colon + 1), line.place);
        Decoration& decoration = decorations.emplace_back();
        decoration.id = static_cast<int>(ParseNumber(line.text.substr(0, line.text.find(' ')), line.place));
        // The new picture is in the list already, so the search stops before the last entry;
        // otherwise it would always find itself.
        if (std::any_of(decorations.begin(), decorations.end() - 1,
                        [&](const Decoration& other) { return other.id == decoration.id; }))
            step.Fail("another picture has this number");
        const int width = step.Whole(), height = step.Whole();
        // A power of two has a single bit, so side & (side - 1) is 0: 128 & 127 is 0, but 96 & 95
        // is 64. Zero would pass that test and is caught by side < 1.
        for (int side : {width, height})
            if (side < 1 || side > 1024 || (side & (side - 1)) != 0)
                step.Fail("the sides must be powers of two");
        decoration.picture = Picture(width, height);
        while (step.HasMore()) {
            const std::string word = step.Word();
            const std::vector<std::string> numbers = SplitText(word, '.');
            if (numbers.size() != 2)
                step.Fail("a surface is written as 4011.1");
            const int id = static_cast<int>(ParseNumber(numbers[0], line.place)),
                      surface = static_cast<int>(ParseNumber(numbers[1], line.place));
            const auto design = designs.find(id);
            if (design == designs.end() || surface < 1 || !HasSurface(design->second, surface))
                step.Fail("there is no surface " + word);
            decoration.surfaces.emplace_back(id, surface);
        }
    }
    return decorations;
}
}
