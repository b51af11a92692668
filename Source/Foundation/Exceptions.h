#pragma once

namespace PLOQ {
class String;

// Exceptions tell of mistakes in the program. What the outside world does wrong is reported by results and errors.
class Exception {
public:
    virtual ~Exception() = default;
};

// A position outside a text, or a length that doesn't fit.
class RangeException : public Exception {};

// An Object is not of the class that ObjectCast was asked for.
class CastException : public Exception {};

// The main thread will not do, or could not finish, what another thread asked of it. It ends that thread's work.
class CancelledException : public Exception {};

// What the exception that is being handled says of itself, or else its class. Only inside a catch block.
String DescribeException();
}
