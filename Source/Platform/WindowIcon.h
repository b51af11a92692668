#pragma once
#include "Foundation/String.h"

namespace PLOQ {
// The native file of the picture that a WindowDescription names by its number; empty when there is none.
// 1 is the program's own icon. More of them: one line each in WindowIcon.cpp, and the file among the assets.
String FindWindowIcon(int icon);
}
