/*
 * Keeps one table of cursor shapes and their names, open to additions, and searches it in both
 * directions.
 */
#include "UI/CursorNameTable.h"
#include "Foundation/Containers.h"

namespace PLOQ {
static BasicMap<CursorId, String>& GetNames() {
    using enum CursorId;
    // Built at the first call, so names can be added at any time, even while other statics are
    // being set up.
    static BasicMap<CursorId, String> names = {
        {None, "none"},
        {Pointer, "pointer"},
        {Clickable, "clickable"},
        {Clicked, "clicked"},
        {Grabable, "grabable"},
        {Grabbed, "grabbed"},
        {Release, "release"},
        {Drop, "drop"},
        {Pickable, "pickable"},
        {Picked, "picked"},
        {Up, "up"},
        {Down, "down"},
        {Left, "left"},
        {Right, "right"},
        {DiagonalRightUpLeftDown, "diagonalRightUpLeftDown"},
        {DiagonalRightDownLeftUp, "diagonalRightDownLeftUp"},
        {GoodJob, "goodJob"},
        {Busy, "busy"},
    };
    return names;
}

void CursorNameTable::Add(CursorId id, const String& name) {
    GetNames()[id] = name;
}

std::optional<CursorId> CursorNameTable::FindId(const String& text, unsigned& pos) {
    // A name counts only when a delimiter follows, so an added "upper" isn't mistaken for "up",
    // wherever the two stand in the table.
    for (const auto& [id, name] : GetNames())
        if (text.MatchTokenAt(pos, name, u','))
            return id;
    return std::nullopt;
}

String CursorNameTable::GetName(CursorId id) {
    // Looks the shape up without entering it in the table.
    const auto found = GetNames().find(id);
    return found == GetNames().end() ? String() : found->second;
}
}
