#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Exceptions.h"
#include "Foundation/LetterCase.h"
#include <atomic>
#include <cassert>
#include <compare>
#include <cstdint>
#include <cstring>
#include <limits>

namespace PLOQ {
// "Everything from here to the end", for counts of units.
inline constexpr unsigned ToEnd = ~0u;

template <class Unit> unsigned StrLen(const Unit* text) {
    const Unit* end = text;
    while (*end)
        ++end;
    return static_cast<unsigned>(end - text);
}

// -1, 0 or 1. Units count as unsigned; of two texts of which one begins with the other, the shorter one is smaller.
template <class Unit> int CompareUnits(const Unit* a, unsigned aLength, const Unit* b, unsigned bLength) {
    using Unsigned = std::make_unsigned_t<std::conditional_t<sizeof(Unit) == 1, char, short>>;
    const unsigned common = std::min(aLength, bLength);
    unsigned i = 0;
    // Names mostly begin alike: pass over that eight bytes at a time.
    constexpr unsigned atOnce = sizeof(std::uint64_t) / sizeof(Unit);
    for (; i + atOnce <= common; i += atOnce)
        if (std::memcmp(a + i, b + i, sizeof(std::uint64_t)) != 0)
            break;
    for (; i < common; ++i)
        if (a[i] != b[i])
            return static_cast<Unsigned>(a[i]) < static_cast<Unsigned>(b[i]) ? -1 : 1;
    return aLength == bLength ? 0 : aLength < bLength ? -1 : 1;
}
template <class Unit> int CompareUnitsNoCase(const Unit* a, unsigned aLength, const Unit* b, unsigned bLength) {
    for (unsigned i = 0, common = std::min(aLength, bLength); i < common; ++i) {
        const Unit x = LowerCase(a[i]), y = LowerCase(b[i]);
        if (x != y)
            return CompareUnits(&x, 1, &y, 1);
    }
    return aLength == bLength ? 0 : aLength < bLength ? -1 : 1;
}

// The same for texts that end with a 0.
template <class Unit> int StrCmp(const Unit* a, const Unit* b) {
    return CompareUnits(a, StrLen(a), b, StrLen(b));
}
// Looks at no more than so many units of each, which then need no 0.
template <class Unit> int CompareNoCase(const Unit* a, const Unit* b, unsigned atMost = ToEnd) {
    for (; atMost != 0; --atMost, ++a, ++b) {
        const Unit x = LowerCase(*a), y = LowerCase(*b);
        if (x != y)
            return CompareUnits(&x, 1, &y, 1);
        if (x == 0)
            break;
    }
    return 0;
}

// What String (16-bit units) and AString (8-bit units) have in common. Copies share one block of memory until one of
// them changes, so handing text around costs next to nothing, between threads too. `Text` is the class that derives
// from it. Searches answer -1 when nothing is found.
template <class Unit, class Text> class TextBuffer {
public:
    TextBuffer() = default;
    TextBuffer(const TextBuffer& other) : units(other.units) {
        if (units)
            GetHeader().shares.fetch_add(1, std::memory_order_relaxed);
    }
    TextBuffer(TextBuffer&& other) noexcept : units(std::exchange(other.units, nullptr)) {}
    TextBuffer& operator=(const TextBuffer& other) {
        if (units != other.units) {
            TextBuffer copy(other);
            std::swap(units, copy.units);
        }
        return *this;
    }
    TextBuffer& operator=(TextBuffer&& other) noexcept {
        std::swap(units, other.units);
        return *this;
    }
    ~TextBuffer() { Clear(); }

    unsigned Length() const { return units ? GetHeader().length : 0; }
    bool IsEmpty() const { return Length() == 0; }
    // Never null, and a 0 unit follows the text. Ends with the next change.
    const Unit* Data() const {
        static constexpr Unit empty = 0;
        return units ? units : &empty;
    }
    // The length itself may be asked for too, and gives 0.
    Unit operator[](unsigned index) const { return Data()[index]; }
    const Unit* begin() const { return Data(); }
    const Unit* end() const { return Data() + Length(); }
    unsigned Capacity() const { return units ? GetHeader().capacity : 0; }
    // Whether another text looks at the same block.
    bool IsShared() const { return units && GetHeader().shares.load(std::memory_order_acquire) > 0; }
    Text Substring(unsigned pos, unsigned count = ToEnd) const {
        Text result;
        result.Assign(Self(), pos, count);
        return result;
    }

    void Clear() {
        if (Unit* old = std::exchange(units, nullptr))
            Drop(old);
    }
    // Makes the block just as large, which may cut the text.
    void SetCapacity(unsigned count) {
        if (count == 0)
            Clear();
        else if (count != Capacity() || IsShared())
            Reallocate(count);
    }
    // Room for `count` units in a block of our own; `count` is not below the length.
    void Reserve(unsigned count) {
        if (count == 0)
            Clear();
        else if (IsShared())
            Reallocate(count);
        else if (Capacity() < count)
            Reallocate(std::max(count, DoubleCapacity()));
    }
    // The block itself, for filling it directly: Reserve first, SetLength afterwards.
    Unit* GetBuffer() {
        Unshare();
        return units;
    }
    void SetLength(unsigned length) {
        assert(length <= Capacity());
        if (!units)
            return;
        GetHeader().length = length;
        units[length] = 0;
    }

    void Assign(const Text& other, unsigned pos = 0, unsigned count = ToEnd) {
        const unsigned otherLength = other.Length();
        count = pos < otherLength ? std::min(count, otherLength - pos) : 0;
        if (count == otherLength || &other == &Self()) {
            *this = static_cast<const TextBuffer&>(other);
            Erase(pos + count, ToEnd);
            Erase(0, count == 0 ? ToEnd : pos);
            return;
        }
        Assign(other.Data() + pos, count);
    }
    void Assign(const Unit* text, unsigned count) {
        if (count == 0) {
            Clear();
            return;
        }
        if (IsInside(text)) {
            const TextBuffer keep(std::move(*this));
            Assign(text, count);
            return;
        }
        if (!units || IsShared() || Capacity() < count) {
            Clear();
            Reallocate(count);
        }
        std::memcpy(units, text, count * sizeof(Unit));
        SetLength(count);
    }

    void Append(const Text& other) { Append(other.Data(), other.Length()); }
    void Append(const Text& other, unsigned pos, unsigned count) {
        if (pos < other.Length())
            Append(other.Data() + pos, std::min(count, other.Length() - pos));
    }
    void Append(const Unit* text, unsigned count) {
        if (HasRoom(count))
            std::memcpy(Extend(count), text, count * sizeof(Unit));
        else if (count != 0)
            AppendToNewBlock(text, count);
    }
    // Nothing for a unit of 0.
    void AppendChars(unsigned count, Unit unit) {
        if (count != 0 && unit != 0)
            std::fill_n(Grow(count), count, unit);
    }
    Text& operator+=(const Text& other) {
        Append(other);
        return Self();
    }

    // Both throw a RangeException when `pos` lies behind the end.
    void InsertChars(unsigned pos, unsigned count, Unit unit) {
        if (pos > Length())
            throw RangeException();
        if (count == 0 || unit == 0)
            return;
        Grow(count);
        std::memmove(units + pos + count, units + pos, (Length() - count - pos) * sizeof(Unit));
        std::fill_n(units + pos, count, unit);
    }
    void Replace(unsigned pos, unsigned count, const Unit* text, unsigned textLength) {
        const unsigned length = Length();
        if (pos > length)
            throw RangeException();
        if (IsInside(text)) {
            const TextBuffer keep(*this);
            Unshare();
            Replace(pos, count, text, textLength);
            return;
        }
        count = std::min(count, length - pos);
        if (length - count + textLength == 0) {
            Clear();
            return;
        }
        if (textLength > count)
            Grow(textLength - count);
        else
            Unshare();
        std::memmove(units + pos + textLength, units + pos + count, (length - pos - count) * sizeof(Unit));
        if (textLength != 0)
            std::memcpy(units + pos, text, textLength * sizeof(Unit));
        SetLength(length - count + textLength);
    }
    // What a replacement brings in is not searched again.
    void ReplaceAll(const Text& pattern, const Text& replacement) {
        if (pattern.IsEmpty())
            return;
        int found = Find(pattern);
        if (found < 0)
            return;
        Text result;
        unsigned copied = 0;
        for (; found >= 0; found = Find(pattern, copied)) {
            result.Append(Self(), copied, found - copied);
            result.Append(replacement);
            copied = found + pattern.Length();
        }
        result.Append(Self(), copied, ToEnd);
        *this = std::move(static_cast<TextBuffer&>(result));
    }
    void Erase(unsigned pos, unsigned count) {
        const unsigned length = Length();
        if (pos >= length || count == 0)
            return;
        count = std::min(count, length - pos);
        Unshare();
        std::memmove(units + pos, units + pos + count, (length - pos - count) * sizeof(Unit));
        SetLength(length - count);
    }
    void ToLower() {
        if (IsEmpty())
            return;
        Unshare();
        for (unsigned i = 0, length = Length(); i < length; ++i)
            units[i] = LowerCase(units[i]);
    }
    void TrimLeft() {
        unsigned start = 0;
        while (start < Length() && IsSpace(units[start]))
            ++start;
        Erase(0, start);
    }
    void Trim() {
        unsigned end = Length();
        while (end > 0 && IsSpace(units[end - 1]))
            --end;
        Erase(end, ToEnd);
        TrimLeft();
    }
    // Takes away the units at the end that all belong to the set.
    void TrimRightOf(const Text& set) { Erase(FindLastNotOf(set) + 1, ToEnd); }

    // No default for `from` here: a literal and one number mean a text and the place to start from.
    int Find(const Unit* pattern, unsigned count, unsigned from) const {
        return FindWhere(pattern, count, from, [](Unit a, Unit b) { return a == b; });
    }
    int Find(const Text& pattern, unsigned from = 0) const { return Find(pattern.Data(), pattern.Length(), from); }
    int FindNoCase(const Unit* pattern, unsigned count, unsigned from) const {
        return FindWhere(pattern, count, from, [](Unit a, Unit b) { return LowerCase(a) == LowerCase(b); });
    }
    int FindNoCase(const Text& pattern, unsigned from = 0) const {
        return FindNoCase(pattern.Data(), pattern.Length(), from);
    }
    int FindChar(Unit unit, unsigned from = 0) const {
        return FirstWhere(from, [=](Unit u) { return u == unit; });
    }
    int FindCharNoCase(Unit unit) const { return FindNoCase(&unit, 1, 0); }
    int ReverseFindChar(Unit unit, unsigned from = ToEnd) const {
        return LastWhere(from, [=](Unit u) { return u == unit; });
    }
    int FindFirstOf(const Text& set, unsigned from = 0) const {
        return FirstWhere(from, [&](Unit u) { return set.FindChar(u) >= 0; });
    }
    int FindLastOf(const Text& set, unsigned from = ToEnd) const {
        return LastWhere(from, [&](Unit u) { return set.FindChar(u) >= 0; });
    }
    int ReverseFindAnyOf(const Text& set, unsigned from = ToEnd) const { return FindLastOf(set, from); }
    int FindFirstNotOf(const Text& set, unsigned from = 0) const {
        return FirstWhere(from, [&](Unit u) { return set.FindChar(u) < 0; });
    }
    int FindLastNotOf(const Text& set) const {
        return LastWhere(ToEnd, [&](Unit u) { return set.FindChar(u) < 0; });
    }

    // An index of -1 means the last unit.
    bool IsCharAt(int index, Unit unit) const {
        return HasAt(index, [=](Unit u) { return u == unit; });
    }
    bool IsSpaceAt(int index) const {
        return HasAt(index, [](Unit u) { return IsSpace(u); });
    }
    bool IsDigitAt(int index) const {
        return HasAt(index, [](Unit u) { return IsDigit(u); });
    }
    bool StartsWithDash() const { return IsCharAt(0, '-'); }
    bool EndsWithChar(Unit unit) const { return IsCharAt(-1, unit); }
    // The units up to the next white space, where `pos` is left.
    Text NextToken(unsigned& pos) const {
        const unsigned start = pos;
        if (start >= Length())
            return Text();
        while (pos < Length() && !IsSpace(units[pos]))
            ++pos;
        return Substring(start, pos - start);
    }

    // -1, 0 or 1.
    int Compare(const Text& other) const { return CompareUnits(Data(), Length(), other.Data(), other.Length()); }
    int Compare(unsigned pos, unsigned count, const Unit* text, unsigned textLength) const {
        return CompareUnits(Data() + std::min(pos, Length()), ClippedCount(pos, count), text, textLength);
    }
    int Compare(unsigned pos, unsigned count, const Text& other, unsigned otherPos, unsigned otherCount) const {
        return Compare(pos, count, other.Data() + std::min(otherPos, other.Length()),
                       other.ClippedCount(otherPos, otherCount));
    }
    int CompareNoCase(const Text& other) const { return CompareNoCase(0, ToEnd, other); }
    int CompareNoCase(unsigned pos, unsigned count, const Text& other) const {
        return CompareUnitsNoCase(Data() + std::min(pos, Length()), ClippedCount(pos, count), other.Data(),
                                  other.Length());
    }
    bool EqualsNoCase(const Text& other) const { return Length() == other.Length() && CompareNoCase(other) == 0; }
    bool EqualsNoCaseAt(unsigned pos, unsigned count, const Text& other) const {
        return ClippedCount(pos, count) == other.Length() && CompareNoCase(pos, count, other) == 0;
    }
    bool LessNoCase(const Text& other) const { return CompareNoCase(other) < 0; }

    friend bool operator==(const Text& a, const Text& b) {
        const unsigned length = a.Length();
        return length == b.Length() &&
               (a.Data() == b.Data() || std::memcmp(a.Data(), b.Data(), length * sizeof(Unit)) == 0);
    }
    friend bool operator==(const Text& a, const Unit* b) {
        return CompareUnits(a.Data(), a.Length(), b, StrLen(b)) == 0;
    }
    friend std::strong_ordering operator<=>(const Text& a, const Text& b) { return a.Compare(b) <=> 0; }
    friend Text operator+(const Text& a, const Text& b) {
        Text result;
        result.Reserve(a.Length() + b.Length());
        result.Append(a);
        result.Append(b);
        return result;
    }

    // The pieces between separators, empty ones included, except for an empty last one.
    void Split(const Text& separator, BasicArray<Text>& pieces) const {
        pieces.Clear();
        unsigned start = 0;
        for (int found; (found = Find(separator, start)) >= 0; start = found + separator.Length())
            pieces.PushBack(Substring(start, found - start));
        if (start < Length())
            pieces.PushBack(Substring(start));
    }
    void Split(Unit separator, BasicArray<Text>& pieces) const { Split(Text(1, separator), pieces); }

protected:
    // Room for `count` more units, which the caller fills: their place.
    Unit* Grow(unsigned count) {
        if (!HasRoom(count))
            MakeRoom(count);
        return Extend(count);
    }

private:
    struct Header {
        std::atomic<int> shares; // holders beyond the first
        unsigned capacity;       // units before the closing 0
        unsigned length;
    };
    // Places are told as int, and a block needs one unit more.
    static constexpr unsigned MaxLength = std::numeric_limits<int>::max() - 2;

    const Text& Self() const { return static_cast<const Text&>(*this); }
    Text& Self() { return static_cast<Text&>(*this); }

    static Header& HeaderOf(Unit* block) { return reinterpret_cast<Header*>(block)[-1]; }
    Header& GetHeader() const { return HeaderOf(units); }
    unsigned DoubleCapacity() const { return std::min(2 * Capacity(), MaxLength); }
    unsigned ClippedCount(unsigned pos, unsigned count) const {
        return pos < Length() ? std::min(count, Length() - pos) : 0;
    }
    bool IsInside(const Unit* text) const {
        return units && !std::less<const Unit*>()(text, units) &&
               std::less<const Unit*>()(text, units + Capacity() + 1);
    }

    static void Drop(Unit* block) {
        Header& header = HeaderOf(block);
        if (header.shares.load(std::memory_order_acquire) == 0 ||
            header.shares.fetch_sub(1, std::memory_order_acq_rel) == 0)
            ::operator delete(&header);
    }
    void Unshare() {
        if (IsShared())
            Reallocate(Length());
    }
    [[gnu::noinline]] void AppendToNewBlock(const Unit* text, unsigned count) {
        // The text may be a part of this one.
        const TextBuffer keep = IsInside(text) ? *this : TextBuffer();
        std::memcpy(Grow(count), text, count * sizeof(Unit));
    }
    // Takes the next `count` units, for which there is room, into the text.
    Unit* Extend(unsigned count) {
        Unit* place = units + GetHeader().length;
        GetHeader().length += count;
        place[count] = 0;
        return place;
    }
    // For `count` units more in a block of our own.
    bool HasRoom(unsigned count) const {
        return units && GetHeader().capacity - GetHeader().length >= count && !IsShared();
    }
    void MakeRoom(unsigned count) {
        const unsigned length = Length();
        if (count > MaxLength - length)
            throw RangeException();
        // A shared block never doubles: mostly the copy gets just one ending.
        Reallocate(units && !IsShared() ? std::max(length + count, DoubleCapacity()) : length + count);
    }
    // A block of our own with room for `count` units, and as much of the text as fits.
    void Reallocate(unsigned count) {
        if (count > MaxLength)
            throw RangeException();
        const unsigned withEnd = (count + 1) | 32, length = std::min(Length(), count);
        void* memory = ::operator new(sizeof(Header) + std::size_t(withEnd) * sizeof(Unit));
        Header* header = ::new (memory) Header{0, withEnd - 1, length};
        Unit* block = reinterpret_cast<Unit*>(header + 1);
        if (length != 0)
            std::memcpy(block, units, length * sizeof(Unit));
        block[length] = 0;
        Clear();
        units = block;
    }

    template <class Same> int FindWhere(const Unit* pattern, unsigned count, unsigned from, Same same) const {
        const unsigned length = Length();
        if (count == 0 || from >= length || count > length - from)
            return -1;
        const Unit* found = std::search(units + from, units + length, pattern, pattern + count, same);
        return found == units + length ? -1 : static_cast<int>(found - units);
    }
    template <class Matches> int FirstWhere(unsigned from, Matches matches) const {
        for (unsigned i = from; i < Length(); ++i)
            if (matches(units[i]))
                return static_cast<int>(i);
        return -1;
    }
    template <class Matches> int LastWhere(unsigned from, Matches matches) const {
        for (int i = static_cast<int>(std::min(from, Length() - 1)); Length() != 0 && i >= 0; --i)
            if (matches(units[i]))
                return i;
        return -1;
    }
    template <class Matches> bool HasAt(int index, Matches matches) const {
        const unsigned place = index == -1 ? Length() - 1 : static_cast<unsigned>(index);
        return place < Length() && matches(units[place]);
    }

    Unit* units = nullptr;
};
}
