/*
 * Sets String against std::u16string in copying, appending and comparing. Each figure makes equal
 * texts of both types with MakeTexts, lets TimeRatio run the same work on either, and reports
 * through Worst the least favourable of the ratios for three lengths. Results go to Keep, so that
 * the compiler can't drop the work as unused.
 */
#include "Foundation/String.h"
#include "Support/Figure.h"
#include <algorithm>
#include <string>
#include <vector>

using namespace PLOQ;
using namespace Bench;

// The worst ratio over texts of several lengths, the shortest being 8 units.
template <class Measure> static double Worst(const Measure& measure) {
    double worst = 0;
    for (const unsigned length : {8, 30, 300})
        worst = std::max(worst, measure(length));
    return worst;
}

// Different texts of one length that begin alike, as names and keys do.
template <class Text> static std::vector<Text> MakeTexts(unsigned length) {
    std::vector<Text> texts;
    // 26 texts that differ in their last unit alone, such as xxxxxxxa to xxxxxxxz for length 8. A
    // comparison of two of them is settled only at the end.
    for (char16_t last = 'a'; last <= 'z'; ++last) {
        std::u16string text(length, u'x');
        // Needs a length of at least 1, since an empty text has no last unit.
        text.back() = last;
        texts.emplace_back(text.data(), length);
    }
    return texts;
}

FIGURE("String: copying, against std::u16string", AtMost(1.2)) {
    return Worst([](unsigned length) {
        const auto ours = MakeTexts<String>(length);
        const auto plain = MakeTexts<std::u16string>(length);
        // Copying the vector copies its 26 texts one by one, and both sides pay alike for the
        // vector itself.
        return TimeRatio([&] { Keep(std::vector<String>(ours)); }, [&] { Keep(std::vector<std::u16string>(plain)); });
    });
}

FIGURE("String: appending, against std::u16string", AtMost(1.2)) {
    return Worst([](unsigned length) {
        const auto ours = MakeTexts<String>(length);
        const auto plain = MakeTexts<std::u16string>(length);
        const auto appendAll = [](const auto& texts) {
            // The text type without const and reference, so one lambda serves both sides. The
            // whole starts empty and takes 260 appends, so the cost of growing counts as well.
            std::decay_t<decltype(texts[0])> whole;
            for (int i = 0; i < 10; ++i)
                for (const auto& text : texts)
                    whole += text;
            Keep(whole);
        };
        return TimeRatio([&] { appendAll(ours); }, [&] { appendAll(plain); });
    });
}

FIGURE("String: comparing, against std::u16string", AtMost(1.2)) {
    return Worst([](unsigned length) {
        const auto ours = MakeTexts<String>(length);
        const auto plain = MakeTexts<std::u16string>(length);
        // Copies of the texts, so that no two of them share their memory.
        const auto oursToo = MakeTexts<String>(length);
        const auto plainToo = MakeTexts<std::u16string>(length);
        // All 676 pairs are compared twice. In alphabetical order 26 pairs are equal and 325 are
        // less, so found ends at 351.
        const auto compareAll = [](const auto& left, const auto& right) {
            int found = 0;
            for (const auto& a : left)
                for (const auto& b : right)
                    found += (a == b) + (a < b);
            Keep(found);
        };
        return TimeRatio([&] { compareAll(ours, oursToo); }, [&] { compareAll(plain, plainToo); });
    });
}
