/*
 * Reckons the colour seen in one direction, for a viewer whose eye is one unit above flat ground.
 * Each of the two views splits at the horizon: above it the sky is painted layer over layer, below
 * it the direction is followed to the point where it meets the ground. The colour depends on
 * nothing but the direction, so directions may be asked in any order and from several threads.
 */
#include "PaintPictures/Landscape.h"
#include "PaintPictures/Noise.h"
#include <algorithm>

namespace PLOQ::Workshop {
// Clamps t, so callers may pass shares that run a little over, as SeeSky and SeeGrass do.
static Colour Blend(Colour a, Colour b, double t) {
    t = std::clamp(t, 0.0, 1.0);
    return {std::lerp(a.red, b.red, t), std::lerp(a.green, b.green, t), std::lerp(a.blue, b.blue, t)};
}
// The ends may be given in falling order: Step(0.05, 0.0, x) is 1 at 0 and falls to 0 at 0.05.
// They must differ, or it divides by zero.
static double Step(double from, double to, double x) {
    const double t = std::clamp((x - from) / (to - from), 0.0, 1.0);
    return t * t * (3 - 2 * t);
}

static constexpr Colour Haze{0.80, 0.88, 0.94};

static Colour SeeSky(Vec d) {
    const Vec sun = Unit({0.5, 0.55, 0.6});
    const double height = std::max(d.y, 0.0);
    Colour sky = Blend(Haze, {0.24, 0.47, 0.80}, std::pow(height, 0.55) * 1.05);
    // The high power keeps the glow near the sun: 10 degrees away it is down to about 0.54, and
    // half of that is blended in.
    sky = Blend(sky, {1, 0.98, 0.92}, 0.5 * std::pow(std::max(Dot(d, sun), 0.0), 40));
    // The clouds hang on a ceiling; towards the horizon they melt into the haze.
    const Vec ceiling{d.x / (height + 0.12) * 1.3, 0, d.z / (height + 0.12) * 1.3};
    const double thickness = Step(0.50, 0.74, Clouds(ceiling, 6));
    const double shade = Step(0.45, 0.8, Clouds(ceiling + Vec{-0.12, 0.3, -0.14}, 4));
    const Colour cloud = Blend({1, 1, 1}, {0.78, 0.82, 0.88}, 0.8 * shade * thickness);
    return Blend(sky, cloud, 0.92 * thickness * Step(0.02, 0.25, height));
}

// How high the hills stand over the horizon, the farthest first.
static constexpr struct {
    double base, height, frequency;
    Colour colour;
} Ridges[] = {
    {0.055, 0.085, 2.2, {0.60, 0.72, 0.82}},
    {0.030, 0.075, 3.1, {0.47, 0.62, 0.62}},
    {0.008, 0.060, 4.3, {0.38, 0.53, 0.38}},
};
// Must stay above every ridge, or SeeMeadow would cut off the tops. The farthest reaches at most
// 0.055 + 0.085 + 0.002 = 0.142.
static constexpr double HighestHill = 0.16;

// `round` is the direction without its height, `rise` the height that goes with it.
static Colour SeeHills(Vec round, double rise, Colour seen) {
    int number = 0;
    const double trees = Clouds(round * 70 + Vec{0, rise * 70, 0}, 3);
    // Each ridge is painted over what was seen so far, so the order from far to near lets the near
    // ones hide the others.
    for (const auto& ridge : Ridges) {
        ++number;
        // Brought to the range from -1 to 1. The shift by the number gives each ridge waves of its
        // own.
        const double wave = 2 * Clouds(round * ridge.frequency + Vec{0, 11.0 * number, 0}, 3) - 1;
        const double top = ridge.base + ridge.height * wave + 0.002 * number * trees;
        const Colour wood = Blend(ridge.colour * 0.85, ridge.colour * 1.12, trees);
        // The narrow step softens the edge of the ridge, and the haze thickens towards the
        // horizon, up to one half.
        seen = Blend(seen, Blend(wood, Haze, 0.5 * Step(0.05, 0.0, rise)), Step(-0.0008, 0.0008, top - rise));
    }
    return seen;
}

static Colour SeeGrass(Vec place) {
    const double distance = Length(place);
    Colour grass = Blend({0.34, 0.48, 0.24}, {0.50, 0.61, 0.33}, Clouds(place * 0.7, 4) * 1.4 - 0.2);
    // Blades can only be told apart nearby.
    if (distance < 8)
        grass = grass * std::lerp(0.82 + 0.36 * Clouds(place * 30, 3), 1.0, Step(1, 8, distance));
    return Blend(grass, Haze, 0.55 * Step(3, 60, distance));
}

Colour SeeMeadow(Vec d) {
    // Dividing by -d.y stretches the direction until it has dropped by one unit: {0.6, -0.8, 0}
    // meets the ground at x = 0.75.
    if (d.y < 0)
        return SeeGrass({d.x / -d.y, 0, d.z / -d.y});
    const double across = std::sqrt(d.x * d.x + d.z * d.z);
    // Compared without dividing, so looking straight up, where across is 0, ends here and never
    // reaches the divisions below.
    if (d.y > HighestHill * across)
        return SeeSky(d);
    return SeeHills({d.x / across, 0, d.z / across}, d.y / across, SeeSky(d));
}

static Colour SeeEveningSky(Vec d) {
    const Vec sun = Unit({-0.55, 0.07, -0.8});
    const double nearSun = std::max(Dot(d, sun), 0.0);
    Colour sky = Blend({0.99, 0.80, 0.62}, {0.85, 0.62, 0.66}, Step(0, 0.2, d.y));
    sky = Blend(sky, {0.27, 0.34, 0.60}, Step(0.08, 0.75, d.y));
    sky = Blend(sky, {1, 0.86, 0.55}, 0.8 * std::pow(nearSun, 30));
    // The disc of the sun: full within about 2 degrees of its middle, gone at about 2.6.
    sky = Blend(sky, {1, 0.98, 0.88}, Step(0.9990, 0.9994, nearSun));
    // Long streaks, lit from below.
    const double streak = Step(0.55, 0.8, Clouds({d.x * 2.5, d.y * 16, d.z * 2.5}, 4));
    return Blend(sky, {1, 0.76, 0.66}, 0.7 * streak * Step(0.03, 0.15, d.y) * Step(0.7, 0.3, d.y));
}

Colour SeeSeaside(Vec d) {
    if (d.y >= 0)
        return SeeEveningSky(d);
    const Vec place{d.x / -d.y, 0, d.z / -d.y};
    const double distance = Length(place);
    // The sea mirrors the sky, the more the flatter it is seen; ripples bend the look.
    const double ripple =
        distance < 60 ? (Clouds({place.x * 1.5, 0, place.z * 4}, 2) - 0.5) * Step(60, 5, distance) : 0;
    // The height is turned over for the mirrored look, and abs keeps it above the horizon when a
    // ripple would push it under.
    const Colour mirrored = SeeEveningSky(Unit({d.x, std::abs(-d.y + 0.2 * ripple), d.z}));
    // The share of the sky runs from 0.2 straight down to 0.8 at the horizon.
    const Colour sea = Blend({0.16, 0.36, 0.48}, mirrored, 0.2 + 0.6 * std::pow(1 + d.y, 6));
    // Leaves no seam: from here on shore is at least 7 - 3.2 - 2.5 = 1.3, where the shallows have
    // already turned wholly into sea.
    if (distance > 7)
        return sea;
    // The viewer stands on a sandbank.
    const double shore = distance - 3.2 - 2.5 * Clouds(place * 0.35, 3);
    const Colour sand = Colour{0.87, 0.74, 0.58} * (0.92 + 0.14 * Clouds(place * 14, 2));
    const Colour shallows = Blend({0.42, 0.62, 0.62}, sea, Step(0, 1.2, shore));
    // Shore is negative on the sand. The last half unit before the water darkens as if wet, and
    // the water sets in softly around 0.
    return Blend(Blend(sand, sand * 0.8, Step(-0.5, 0, shore)), shallows, Step(-0.03, 0.06, shore));
}
}
