#pragma once
#include <string>
#include <typeinfo>

namespace PLOQ {
// The name as it stands in the code, "PLOQ::Brick"; the same in every build and run.
const std::string& GetClassName(const std::type_info& type);
}
