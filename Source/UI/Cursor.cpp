/*
 * Registers the cursor with its manager and takes it back out.
 */
#include "UI/Cursor.h"
#include "UI/ControlManager.h"

namespace PLOQ {
bool Cursor::Attach() {
    return GetControlManager().SetCursorObject(*this);
}

void Cursor::Detach() {
    GetControlManager().RemoveCursorObject(*this);
}
}
