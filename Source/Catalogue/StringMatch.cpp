/*
 * Scores how well a typed text occurs somewhere inside a longer one, as an edit distance whose
 * costs depend on the character. The constructor works out once what passing over each pattern
 * character costs; Distance then reads the text one character at a time, keeping two rows of the
 * table and swapping them.
 */
#include "Catalogue/StringMatch.h"

namespace PLOQ {
static bool IsSpecial(char16_t unit) {
    return IsDigit(unit) || unit == 'x' || unit == '/';
}

static unsigned SkipCost(char16_t unit) {
    return IsSpecial(unit) ? 4 : IsSpace(unit) ? 1 : 2;
}

static bool IsReplaceable(unsigned skipCost) {
    return skipCost == 2;
}

StringMatch::StringMatch(const String& typed) : pattern(typed) {
    for (const char16_t unit : pattern)
        skipCosts.PushBack(SkipCost(unit));
    for (auto& row : rows)
        row.Resize(pattern.Length() + 1);
}

unsigned StringMatch::Distance(const String& text) const {
    const unsigned length = pattern.Length();
    unsigned best = 2 * std::max(length, text.Length());
    // `previous[j]` is the cheapest way to have found the first j characters by now. The first is always 0, because the
    // pattern may begin anywhere.
    unsigned *previous = rows[0].Data(), *current = rows[1].Data();
    // The inner loop writes from index 1 on, so this 0 survives the swaps.
    current[0] = 0;
    for (unsigned j = 0; j <= length; ++j)
        previous[j] = 2 * j;
    for (const char16_t unit : text) {
        const unsigned skipText = SkipCost(unit);
        for (unsigned j = 0; j < length; ++j) {
            if (unit == pattern[j]) {
                current[j + 1] = previous[j];
                continue;
            }
            // "2x3" against "2x4" costs 4 for the wrong digit, "brack" against "brick" just 2 for
            // the wrong letter.
            const unsigned replace = IsReplaceable(skipText) && IsReplaceable(skipCosts[j]) ? 2 : 4;
            current[j + 1] = std::min({current[j] + skipCosts[j], previous[j + 1] + skipText, previous[j] + replace});
        }
        best = std::min(best, current[length]);
        if (best == 0)
            return 0;
        std::swap(previous, current);
    }
    return best;
}
}
