#pragma once
#include <stdexcept>

namespace PLOQ {
// Native code has used a script value in a way that its type doesn't allow. The text is the condition that failed.
// Inside a function that a script has called it becomes an error of that script.
class LuaException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};
}
