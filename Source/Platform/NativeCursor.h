#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Platform/WindowCursor.h"
#include <QCursor>

namespace PLOQ {
struct WindowCursor::Native {
    QCursor cursor;
};
}
