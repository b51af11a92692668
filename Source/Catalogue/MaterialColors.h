#pragma once
#include "Foundation/Color.h"

namespace PLOQ {
// How a surface answers to light: what the catalogue says of a material, and what the renderer draws with.
struct MaterialColors {
    Color diffuse, ambient, specular, emission;
    // The exponent of the highlight: 0 is a wide sheen, 128 the sharpest point.
    float shininess = 0;
};
}
