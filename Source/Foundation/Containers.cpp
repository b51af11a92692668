#include "Foundation/Containers.h"
#include "Foundation/ClassName.h"

namespace PLOQ {
bool TypeInfoLess::operator()(const std::type_info* a, const std::type_info* b) const {
    if (*a == *b)
        return false;
    const int order = GetClassName(*a).compare(GetClassName(*b));
    // Two source files may each have a hidden class of the same name.
    return order != 0 ? order < 0 : a->before(*b);
}
}
