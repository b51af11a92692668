#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Foundation/String.h"
#include "Platform/Key.h"
#include <QKeyEvent>

namespace PLOQ {
// What a key event of Qt means; Key::None for a key that only writes, such as a comma.
Key MapKey(const QKeyEvent& event);
// The other way: a Qt::Key, or 0.
int ToQtKey(Key key);
int MapModifiers(Qt::KeyboardModifiers modifiers);

// How a menu names the key. The letter or digit that the key writes, or what is printed on it; for some keys the text
// comes from the user's language. Empty for Key::None and numbers that are no key.
String GetKeyLabel(Key key);
}
