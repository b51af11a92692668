#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Foundation/String.h"
#include <QString>

namespace PLOQ {
inline QString ToQt(const String& text) {
    return QString(reinterpret_cast<const QChar*>(text.Data()), static_cast<qsizetype>(text.Length()));
}
inline String FromQt(const QString& text) {
    return String(reinterpret_cast<const char16_t*>(text.utf16()), static_cast<unsigned>(text.size()));
}
}
