/*
 * Rethrows the exception in flight to sort it by type, taking what() as UTF-8 or else naming its
 * class.
 */
#include "Foundation/Exceptions.h"
#include "Foundation/ClassName.h"
#include "Foundation/TextConversion.h"
#include <cxxabi.h>
#include <exception>

namespace PLOQ {
String DescribeException() {
    try {
        throw;
    } catch (const std::exception& exception) {
        return FromUTF8(exception.what());
    } catch (...) {
        return GetClassName(*abi::__cxa_current_exception_type()).c_str();
    }
}
}
