// PaintPictures ASSETS
//
// Paints the pictures that are easier to reckon than to draw, into the folder of the program's assets: the sky boxes
// and what the shaders read.
#include "PaintPictures/Landscape.h"
#include "PaintPictures/Noise.h"
#include <filesystem>
#include <fstream>
#include <iostream>
#include <thread>

using namespace PLOQ::Workshop;

static void Save(const std::filesystem::path& path, const Picture& picture) {
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file << picture.MakePNG(Picture::Channels::RGB);
    if (!file.flush())
        throw std::runtime_error("cannot write " + path.string());
}

// A side of the sky box, seen from inside.
struct Side {
    const char* name;
    Vec middle, right, up;
};
static const Side Sides[] = {
    {"1.png", -Front, Right, Up}, {"2.png", Front, -Right, Up}, {"3.png", -Right, -Front, Up},
    {"4.png", Right, Front, Up},  {"5.png", Up, Right, Front},  {"6.png", -Up, Right, -Front},
};

static Picture PaintSide(const Side& side, Colour (*see)(Vec)) {
    constexpr int size = 1024;
    Picture picture(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const double across = (x + 0.5) * 2 / size - 1, upwards = 1 - (y + 0.5) * 2 / size;
            picture.At(x, y) = see(Unit(side.middle + side.right * across + side.up * upwards));
        }
    return picture;
}

// Sixteen directions, spread evenly and mixed, so that neighbours look far apart. Blue is a share of the way.
static Picture PaintRandomVectors() {
    constexpr int order[] = {0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5};
    Picture picture(4, 4);
    for (int i = 0; i < 16; ++i) {
        const double angle = order[i] * Pi / 8;
        picture.At(i % 4, i / 4) = {0.5 + 0.5 * std::cos(angle), 0.5 + 0.5 * std::sin(angle),
                                    (order[15 - i] + 0.5) / 16};
    }
    return picture;
}

// Random waves, so many across and so many down, that go on without a seam where the picture is repeated.
static double TiledNoise(double u, double v, int columns, int rows, int seed) {
    const double x = u * columns, y = v * rows;
    const int column = static_cast<int>(x), row = static_cast<int>(y);
    const auto corner = [&](int i, int j) {
        return Noise({static_cast<double>(i % columns), static_cast<double>(j % rows), static_cast<double>(seed)});
    };
    const double upper = std::lerp(corner(column, row), corner(column + 1, row), x - column);
    const double lower = std::lerp(corner(column, row + 1), corner(column + 1, row + 1), x - column);
    return std::lerp(upper, lower, y - row);
}

template <class Paint> static Picture PaintFinish(Paint paint) {
    constexpr int size = 256;
    Picture picture(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            picture.At(x, y) = paint((x + 0.5) / size, (y + 0.5) / size);
    return picture;
}
// What the surfaces of bricks look like from very near. Red and green are how far the surface leans, with 0.5 for not
// at all.
static Colour PaintGrain(double u, double v) {
    return {TiledNoise(u, v, 64, 64, 1), TiledNoise(u, v, 64, 64, 2), 0.5};
}
static Colour PaintStrokes(double u, double v) {
    return {0.5, (TiledNoise(u, v, 3, 128, 3) + TiledNoise(u, v, 5, 64, 4)) / 2, 0.5};
}
static Colour PaintFlakes(double u, double v) {
    return {TiledNoise(u, v, 128, 128, 5), TiledNoise(u, v, 128, 128, 6), 0.5};
}

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << "PaintPictures ASSETS\n";
        return 2;
    }
    const std::filesystem::path assets = arguments[1];
    try {
        std::vector<std::exception_ptr> failures(std::size(Sides));
        {
            std::vector<std::jthread> threads;
            for (std::size_t i = 0; i < std::size(Sides); ++i)
                threads.emplace_back([&, i] {
                    try {
                        Save(assets / "Graphics/Skyboxes/Meadow" / Sides[i].name, PaintSide(Sides[i], SeeMeadow));
                        Save(assets / "Graphics/Skyboxes/Seaside" / Sides[i].name, PaintSide(Sides[i], SeeSeaside));
                    } catch (...) {
                        failures[i] = std::current_exception();
                    }
                });
        }
        for (const std::exception_ptr& failure : failures)
            if (failure)
                std::rethrow_exception(failure);
        Save(assets / "Shaders/blue.png", PaintFinish(PaintGrain));
        Save(assets / "Shaders/red.png", PaintFinish(PaintStrokes));
        Save(assets / "Shaders/magenta.png", PaintFinish(PaintFlakes));
        // The build takes this one as the sign that all are there.
        Save(assets / "Shaders/SSAOVectorTexture.png", PaintRandomVectors());
    } catch (const std::exception& problem) {
        std::cerr << problem.what() << '\n';
        return 1;
    }
}
