#pragma once
#include "Model/Part.h"

namespace PLOQ {
// A face that a view shows as if it had been painted, with all faces that would follow it. The model stays as it is.
struct PaintPreview {
    // Null for no preview.
    RefPointer<Part> part;
    unsigned face = 0, material = 0;
};
}
