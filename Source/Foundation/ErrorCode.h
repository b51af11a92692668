#pragma once
#include "Foundation/FourCharacterCode.h"

namespace PLOQ {
// What went wrong, in one number: severity (bits 56 to 63), type (48 to 55), facility (16 to 47) and value (0 to 15).
using ErrorCode = std::uint64_t;

enum class ErrorSeverity : std::uint8_t { Warning, Error, Other = 255 };
enum class ErrorType : std::uint8_t {
    Generic,
    System,
    Engine,
    Handle,
    Interface,
    Hook,
    RVK, // the framework's own errors
    Internal,
    External,
    Application,
    Other = 255
};

// The facility is mostly a FourCharacterCode; `value` numbers the errors within it.
constexpr ErrorCode MakeErrorCode(ErrorSeverity severity, std::uint32_t facility, ErrorType type, std::uint16_t value) {
    return static_cast<ErrorCode>(severity) << 56 | static_cast<ErrorCode>(type) << 48 |
           static_cast<ErrorCode>(facility) << 16 | value;
}
constexpr ErrorSeverity GetSeverity(ErrorCode code) {
    return static_cast<ErrorSeverity>(code >> 56);
}
constexpr ErrorType GetType(ErrorCode code) {
    return static_cast<ErrorType>(code >> 48);
}
constexpr std::uint32_t GetFacility(ErrorCode code) {
    return static_cast<std::uint32_t>(code >> 16);
}
constexpr std::uint16_t GetValue(ErrorCode code) {
    return static_cast<std::uint16_t>(code);
}
}
