#include "Storage/Descriptor.h"

namespace PLOQ {
bool MatchWildcard(const String& name, const String& pattern) {
    const int firstStar = pattern.FindChar('*');
    if (firstStar < 0)
        return name.EqualsNoCase(pattern);
    const unsigned lastStar = pattern.ReverseFindChar('*');
    const unsigned head = firstStar, tail = pattern.Length() - lastStar - 1;
    // What stands before the first "*" and behind the last one is tied to the ends of the name.
    if (name.Length() < head + tail || !name.EqualsNoCaseAt(0, head, pattern.Substring(0, head)) ||
        !name.EqualsNoCaseAt(name.Length() - tail, tail, pattern.Substring(lastStar + 1)))
        return false;
    // Everything in between takes its first place, which leaves the most room for the rest.
    unsigned position = head;
    for (unsigned star = head; star < lastStar;) {
        const unsigned next = pattern.FindChar('*', star + 1);
        const String piece = pattern.Substring(star + 1, next - star - 1);
        if (!piece.IsEmpty()) {
            const int found = name.FindNoCase(piece, position);
            if (found < 0 || found + piece.Length() > name.Length() - tail)
                return false;
            position = found + piece.Length();
        }
        star = next;
    }
    return true;
}
}
