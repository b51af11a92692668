#pragma once
#include "Foundation/String.h"

namespace PLOQ {
// A text for the user, filled from its key in the current language:
//
//     window->SetTitle(LocalizedString("MAINWINDOWTITLE"));
class LocalizedString : public String {
public:
    LocalizedString() : String(u"????") {}
    explicit LocalizedString(const String& key) { Lookup(key); }
    virtual ~LocalizedString() = default;

    // False when there is no such text; it is then "??key??".
    bool Lookup(const String& key);
};
}
