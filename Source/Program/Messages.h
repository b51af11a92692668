#pragma once
#include "Program/QMZApplication.h"

namespace PLOQ {
// The text of the key, with `filling` for every "%s".
String FillText(const char* key, const String& filling);
// A message box with the one button OK.
void TellUser(MessageKind kind, const String& text, const char* captionKey);
// A question with the buttons Yes and No. True for the first.
bool AskUser(const char* textKey, const char* captionKey);
}
