#pragma once
#include "Foundation/String.h"
#include "UI/CursorId.h"
#include <optional>

namespace PLOQ {
// The names by which layouts ask for a cursor. Those up to "busy" are there from the start. Main thread only.
class CursorNameTable {
public:
    // Takes the place of the name that the shape had.
    static void Add(CursorId id, const String& name);
    // The shape whose name stands at `pos`, in any letter case, before a comma, white space or the end. `pos` moves
    // behind it.
    static std::optional<CursorId> FindId(const String& text, unsigned& pos);
    // Empty for a shape without one.
    static String GetName(CursorId id);
};
}
