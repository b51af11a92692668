#pragma once
#include "Foundation/TextConversion.h"

namespace PLOQ {
// The native name of the folder where the program stands with all that it reads. The macro itself is UTF-8: a String
// that is made of it directly is wrong as soon as the checkout's name has an accent.
inline String GetBuildFolder() {
    return FromUTF8(BUILD_FOLDER);
}
}
