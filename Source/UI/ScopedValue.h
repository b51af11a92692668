#pragma once
#include <utility>

namespace PLOQ {
// Gives a variable a value until the end of the scope, however that is left.
template <class T> class ScopedValue {
public:
    ScopedValue(T& changed, const T& value) : variable(changed), before(std::exchange(changed, value)) {}
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;
    ~ScopedValue() { variable = before; }

private:
    T& variable;
    T before;
};
}
