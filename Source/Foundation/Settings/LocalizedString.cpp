/*
 * Fills the string with its key's text in the current language.
 */
#include "Foundation/Settings/LocalizedString.h"
#include "Foundation/Settings/TextLocale.h"

namespace PLOQ {
bool LocalizedString::Lookup(const String& key) {
    return TextLocale::Instance()->GetText(*this, key);
}
}
