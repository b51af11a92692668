#include "Settings/LocalizedString.h"
#include "Settings/TextLocale.h"

namespace PLOQ {
bool LocalizedString::Lookup(const String& key) {
    return TextLocale::Instance()->GetText(*this, key);
}
}
