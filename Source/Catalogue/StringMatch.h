#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/String.h"

namespace PLOQ {
// Finds a typed text inside longer ones, although a letter may be missing, added or wrong. Digits, "x" and "/" must be
// right: "2x3" is no slip of the finger for "2x4". Both texts are in lower case already.
class StringMatch {
public:
    explicit StringMatch(const String& typed);
    // How far the pattern is from the piece of the text that is most like it; 0 when the text has it as it is. Reuses
    // what it has, so it serves one thread at a time.
    unsigned Distance(const String& text) const;

private:
    const String pattern;
    // What passing over each character of the pattern costs.
    BasicArray<unsigned> skipCosts;
    mutable BasicArray<unsigned> rows[2];
};
}
