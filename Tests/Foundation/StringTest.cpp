/*
 * Checks the string type: shared memory, edits, searches, trimming, letter case, splitting and use
 * from several threads. Copies share a block until one of them changes, so some checks look at
 * Data, Capacity and IsShared besides the text. The random test makes the same edits on a
 * std::u16string and compares the two after each step.
 */
#include "Foundation/String.h"
#include "Support/IsNear.h"
#include <random>
#include <string>
#include <thread>
#include <vector>

namespace PLOQ {
static std::u16string Plain(const String& text) {
    return {text.begin(), text.end()};
}

TEST(String, SharesItsMemoryUntilOneOfTheCopiesChanges) {
    String text(31, 'a');
    EXPECT_EQ(text.Capacity(), 31u);
    // The 32nd character does not fit into 31, so the block grows to twice 31.
    text.AppendChars(1, 'b');
    EXPECT_EQ(text.Capacity(), 62u) << "a block of its own doubles";

    String copy = text;
    EXPECT_EQ(copy.Data(), text.Data());
    // Writing to a shared text gives it a new block for 32 + 1 characters, without the reserve
    // that a sole owner gets.
    copy += "c";
    EXPECT_FALSE(text.IsShared() || copy.IsShared());
    EXPECT_EQ(text, String(31, 'a') + "b");
    EXPECT_EQ(copy, text + "c");
    EXPECT_EQ(copy.Capacity(), 33u) << "a copy gets just what it needs";

    String part;
    // A part is copied, whereas the whole text below shares its block.
    part.Assign(text, 0, 31);
    EXPECT_FALSE(part.IsShared());
    part.Assign(text);
    EXPECT_TRUE(part.IsShared());
}

// Random edits, with the text's own memory among the sources, give what std::u16string gives.
TEST(String, EditsLikeAPlainText) {
    // The default seed gives the same edits in each run, so a failing step can be repeated.
    std::mt19937 random;
    // Gives 0 to limit - 1. With length + 1 a position may be the very end, and a count may reach
    // beyond it, where both strings cut it off.
    const auto below = [&](unsigned limit) { return static_cast<unsigned>(random() % limit); };
    String text;
    std::u16string plain;
    String kept;
    std::u16string plainKept;
    for (int i = 0; i < 20000; ++i) {
        const unsigned length = text.Length(), pos = below(length + 1), count = below(12);
        const unsigned from = below(length + 1), size = std::min(below(12), length - from);
        // Copied before the edit, while text is handed a pointer into its own block, which the
        // edit may move or overwrite.
        const std::u16string source = plain.substr(from, size);
        const String other = String(u"knob").Substring(0, below(5));
        const int action = static_cast<int>(below(10));
        switch (action) {
        case 0: text.Append(text.Data() + from, size), plain += source; break;
        case 1: text += other, plain += Plain(other); break;
        case 2: text.Replace(pos, count, text.Data() + from, size), plain.replace(pos, count, source); break;
        case 3: text.Replace(pos, count, other.Data(), other.Length()), plain.replace(pos, count, Plain(other)); break;
        case 4: text.InsertChars(pos, count, 'x'), plain.insert(pos, count, 'x'); break;
        case 5: text.Erase(pos, count), plain.erase(pos, count); break;
        // From here kept may share the block of text, and later edits of text must not show in it.
        case 6: kept = text, plainKept = plain; break;
        case 7: text.AppendChars(count, 'o'), plain.append(count, 'o'); break;
        case 8:
            // Cuts a text of more than 200 characters back to at most 11, so that it does not grow
            // with the number of steps.
            if (length > 200)
                text.Assign(text, from, size), plain = source;
            break;
        case 9:
            if (length > 200)
                text.Assign(text.Data() + from, size), plain = source;
            break;
        }
        ASSERT_EQ(Plain(text), plain) << "step " << i << ", action " << action;
        ASSERT_EQ(Plain(kept), plainKept) << "step " << i << ", action " << action;
        ASSERT_EQ(text.Data()[text.Length()], 0);
        // Find gives -1 for an empty text, where std::u16string would report a match, so the
        // expected value is adjusted. As pos dates from before the edit, it may lie behind the new
        // end.
        const auto found = other.IsEmpty() || pos >= plain.size() ? plain.npos : plain.find(Plain(other), pos);
        ASSERT_EQ(text.Find(other, pos), found == plain.npos ? -1 : static_cast<int>(found));
        ASSERT_EQ(text < kept, plain < plainKept);
    }
    // The end itself is a valid position, as the edits above have used it; one further throws.
    EXPECT_THROW(text.InsertChars(text.Length() + 1, 1, 'x'), RangeException);
    EXPECT_THROW(text.Replace(text.Length() + 1, 0, u"", 0), RangeException);
    EXPECT_THROW(text.AppendChars(ToEnd, 'x'), RangeException);
}

TEST(String, SearchesFromBothEnds) {
    // The slashes are at 6 and 12, the dot is at 17 and the last character at 20.
    const String path = u"Models/House/Roof.qbf";
    EXPECT_EQ(path.FindChar('/', 7), 12);
    EXPECT_EQ(path.ReverseFindChar('/'), 12);
    EXPECT_EQ(path.ReverseFindChar('/', 11), 6);
    EXPECT_EQ(path.FindNoCase(u"ROOF"), 13);
    EXPECT_EQ(path.FindFirstOf(u"./"), 6);
    EXPECT_EQ(path.FindLastOf(u"./"), 17);
    EXPECT_EQ(path.FindFirstNotOf(u"Models"), 6);
    EXPECT_EQ(path.FindLastNotOf(u".qbf"), 15); // the "o" before "f"
    EXPECT_EQ(path.Find(u"o", 2), 8);
    EXPECT_EQ(path.Find(u""), -1);
    EXPECT_EQ(path.FindChar('M', 99), -1);
    EXPECT_EQ(String().ReverseFindChar('/'), -1);
    EXPECT_TRUE(path.IsCharAt(-1, 'f') && path.EndsWithChar('f') && !path.IsCharAt(99, 'f'));

    unsigned pos = 0;
    const String options = u"-model house";
    EXPECT_TRUE(options.StartsWithDash());
    EXPECT_EQ(options.NextToken(pos), "-model");
    // The position stays on the blank behind the token. A caller has to step over it, or gets
    // empty tokens from then on.
    EXPECT_EQ(pos, 6u);
    EXPECT_EQ(options.NextToken(pos), "") << "stays in front of the blank";
    EXPECT_EQ(options.NextToken(++pos), "house");
}

TEST(String, TrimsAndIgnoresLetterCaseBeyondAscii) {
    // The no-break space U+00A0 and the ideographic space U+3000 count as blanks too.
    String text = u"\u00A0\t Fl\u00DCgel \u3000\r\n";
    text.Trim();
    EXPECT_EQ(text, u"Fl\u00DCgel");
    EXPECT_TRUE(text.EqualsNoCase(u"FL\u00FCGEL"));
    EXPECT_TRUE(String(u"b").LessNoCase(u"C") && !String(u"C").LessNoCase(u"b"));
    // Only "Kno" and "KNO" are compared. Without a limit, as below, the shorter text comes first.
    EXPECT_EQ(CompareNoCase("Knob", "KNOT", 3), 0);
    EXPECT_EQ(CompareNoCase("Knob", "KNOBS"), -1);
    text.ToLower();
    EXPECT_EQ(text, u"fl\u00FCgel");
    // Takes single characters of the set from the end, in whatever order they come: l, e, g.
    text.TrimRightOf(u"gle");
    EXPECT_EQ(text, u"fl\u00FC");
    // In UTF-8 the bytes 0x85 and 0xA0 are parts of characters.
    AString bytes = " \xC3\x85\xC3\xA0 ";
    // Read as Latin-1, 0xA0 would be a blank and 0xC3 a capital letter, so both calls may change
    // ASCII only.
    bytes.Trim();
    bytes.ToLower();
    EXPECT_EQ(bytes, "\xC3\x85\xC3\xA0");
}

TEST(String, SplitsAndJoins) {
    // A separator at the end opens no further piece, but one at the start or behind another leaves
    // an empty piece.
    const struct {
        const char16_t* text;
        BasicArray<String> pieces;
    } cases[] = {
        {u"a,,b,", {"a", "", "b"}},
        {u",a", {"", "a"}},
        {u"whole", {"whole"}},
        {u"", {}},
    };
    for (const auto& c : cases) {
        // The old entry must vanish, as Split replaces the contents of the array.
        BasicArray<String> pieces = {"old"};
        String(c.text).Split(u',', pieces);
        EXPECT_EQ(pieces, c.pieces) << String(c.text);
    }
    BasicArray<String> lines;
    // Both "\r\n" and "\n\r" are one line break, while "\n\n" is two and leaves an empty line.
    String::SplitLines(u"one\r\ntwo\rthree\n\rfour\n\nsix", lines);
    EXPECT_EQ(lines, (BasicArray<String>{"one", "two", "three", "four", "", "six"}));
    EXPECT_EQ(String::Join({"", "a", "", "b"}, ", "), "a, , b");

    String text = u"aaa";
    // The replacement contains the text searched for, so the search has to go on behind it or
    // would never end.
    text.ReplaceAll(u"a", u"aa");
    EXPECT_EQ(text, "aaaaaa");
    text.ReplaceAll(u"aaaa", u"");
    EXPECT_EQ(text, "aa");
}

TEST(String, GoesFromThreadToThread) {
    const String shared = u"knob and tube";
    std::vector<std::thread> threads;
    // All copies start on one block, so the four threads change its reference count at the same
    // time.
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([copy = shared]() mutable {
            for (int turn = 0; turn < 2000; ++turn) {
                String own = copy;
                own += "s";
                copy = own.Substring(0, own.Length() - 1);
            }
            EXPECT_EQ(copy, "knob and tube");
        });
    for (std::thread& thread : threads)
        thread.join();
    // The threads and their copies are gone, so only this reference is left.
    EXPECT_FALSE(shared.IsShared());
}
}
