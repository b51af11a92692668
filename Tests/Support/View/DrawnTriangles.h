#pragma once
#include <functional>

namespace PLOQ {
// How many triangles and lines the renderer of the TestProgram draws meanwhile, into whatever target.
unsigned CountDrawnTriangles(const std::function<void()>& work);
}
