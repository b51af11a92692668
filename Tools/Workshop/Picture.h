#pragma once
#include "Workshop/Skin.h"
#include <string>

namespace PLOQ::Workshop {
struct Colour {
    double red = 0, green = 0, blue = 0, alpha = 1; // 0 to 1

    friend Colour operator*(Colour c, double s) { return {c.red * s, c.green * s, c.blue * s, c.alpha}; }
};

class Picture {
public:
    Picture(int newWidth, int newHeight, Colour fill = {0, 0, 0, 0});
    int Width() const { return width; }
    int Height() const { return height; }
    // The first row is the top.
    Colour& At(int x, int y) { return pixels[static_cast<std::size_t>(y) * width + x]; }
    const Colour& At(int x, int y) const { return pixels[static_cast<std::size_t>(y) * width + x]; }
    // The bytes of a PNG file, 8 bits a channel.
    enum class Channels { RGB, RGBA };
    std::string MakePNG(Channels channels = Channels::RGBA) const;

private:
    int width, height;
    std::vector<Colour> pixels;
};

// The normal that the round-edge shaders give a place of a triangle, told by its three shares of the corners: what
// "Round edges" in Content/README.md says, for a rounding of 0.03.
Vec BendNormal(const Mesh&, std::size_t firstIndex, const double (&share)[3]);

struct PlacedSkin {
    Skin skin;
    Placement place;
    Colour colour;
};
// Draws skins into a square of the picture, seen from the direction, with their round edges as the shaders draw them.
// Where a skin shows its back it becomes glaring pink.
void DrawSkins(Picture&, int x, int y, int size, const std::vector<PlacedSkin>&, Vec from);
}
