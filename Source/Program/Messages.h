#pragma once
#include "Program/QMZApplication.h"

namespace PLOQ {
// The text of the key, with `filling` for every "%s".
String FillText(const char* key, const String& filling);
// A message box with the one button OK.
void TellUser(MessageKind kind, const String& text, const char* captionKey);
}
