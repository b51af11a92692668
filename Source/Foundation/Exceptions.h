#pragma once

namespace PLOQ {
// Exceptions tell of mistakes in the program. What the outside world does wrong is reported by results and errors.
class Exception {
public:
    virtual ~Exception() = default;
};

// A position outside a text, or a length that doesn't fit.
class RangeException : public Exception {};

// An Object is not of the class that ObjectCast was asked for.
class CastException : public Exception {};
}
