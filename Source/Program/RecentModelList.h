#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/String.h"

// The preference "RecentModels": paths joined by "#", or "none". A path that holds "#" or "%23" itself is written with
// "%23" for "#" and "%25" for "%"; all others stand as they are.
namespace PLOQ {
String RecentModelsToText(const BasicArray<String>& paths);
BasicArray<String> RecentModelsFromText(const String& text);
}
