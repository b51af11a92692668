#pragma once
#include "Foundation/String.h"

namespace PLOQ {
// A dotted version number such as 1.2.0.4. What is not given is 0.
struct Version {
    std::uint32_t major = 0, minor = 0, revision = 0, build = 0;

    friend auto operator<=>(const Version&, const Version&) = default;

    // Appends the number without the zeros at its end: "1.2", but always the major part.
    void ToString(String& out) const;
    // Reads at `pos` and leaves it behind the last part. Parts that the text doesn't give stay as they are.
    static bool Parse(const String& text, unsigned& pos, Version& out);
};
}
