#pragma once
#include "Foundation/Vector3.h"

namespace PLOQ {
// A half line, such as from the eye through the mouse. Whoever takes one says whether the direction must have length 1.
struct Ray {
    Vector3 origin, direction;

    Vector3 At(float t) const { return origin + direction * t; }
};
}
