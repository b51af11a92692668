#include "Foundation/ClassName.h"
#include <cstdlib>
#include <cxxabi.h>
#include <map>
#include <mutex>
#include <typeindex>

namespace PLOQ {
// Asked for rarely (when factories are registered and looked up), so one lock will do.
const std::string& GetClassName(const std::type_info& type) {
    // Never destroyed: the registry lets go of its factories at the process's end, and they still look types up.
    static std::mutex& mutex = *new std::mutex;
    static std::map<std::type_index, std::string>& names = *new std::map<std::type_index, std::string>;
    std::lock_guard lock(mutex);
    auto [place, isNew] = names.try_emplace(type);
    if (isNew) {
        int status = 0;
        char* plain = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
        place->second = status == 0 ? plain : type.name();
        std::free(plain);
    }
    return place->second;
}
}
