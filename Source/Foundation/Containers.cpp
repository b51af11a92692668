#include "Foundation/Containers.h"
#include "Foundation/ClassName.h"

namespace PLOQ {
bool TypeInfoLess::operator()(const std::type_info* a, const std::type_info* b) const {
    return *a != *b && GetClassName(*a) < GetClassName(*b);
}
}
