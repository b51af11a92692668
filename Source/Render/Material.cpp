#include "Render/Material.h"
#include <atomic>

namespace PLOQ {
static std::atomic<unsigned> materialCount;

// No material at all is number 0.
Material::Material() : number(++materialCount) {}
}
