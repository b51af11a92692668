/*
 * Writes and reads versions of up to four numbers with points between them.
 */
#include "Foundation/Version.h"

namespace PLOQ {
void Version::ToString(String& out) const {
    out.AppendUInt(major);
    const std::uint32_t parts[] = {minor, revision, build};
    unsigned given = 3;
    while (given > 0 && parts[given - 1] == 0)
        --given;
    for (unsigned i = 0; i < given; ++i) {
        out.AppendChars(1, '.');
        out.AppendUInt(parts[i]);
    }
}

bool Version::Parse(const String& text, unsigned& pos, Version& out) {
    if (!text.ParseInt(pos, out.major))
        return false;
    for (std::uint32_t* part : {&out.minor, &out.revision, &out.build}) {
        // The text may end after any number; the parts not given keep what `out` held.
        if (pos >= text.Length() || text[pos] != '.')
            return true;
        if (!text.ParseInt(++pos, *part))
            return false;
    }
    return true;
}
}
