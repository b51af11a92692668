/*
 * Makes UUIDs from the system's random numbers and converts them to and from their text of 32 hex
 * digits and 4 dashes. Writing and reading walk the same positions, with IsDashAt telling where a
 * dash stands instead of a digit.
 */
#include "Foundation/Uuid.h"
#include <sys/random.h>

namespace PLOQ {
static constexpr unsigned TextLength = 36;

static bool IsDashAt(unsigned pos) {
    return pos == 8 || pos == 13 || pos == 18 || pos == 23;
}

void CreateNilUuid(Uuid& uuid) {
    uuid = Uuid();
}

bool CreateUuid(Uuid& uuid) {
    if (getrandom(uuid.bytes.data(), uuid.bytes.size(), 0) != static_cast<ssize_t>(uuid.bytes.size())) {
        CreateNilUuid(uuid);
        return false;
    }
    // Version 4, of random numbers, in the usual variant.
    uuid.bytes[6] = (uuid.bytes[6] & 0x0F) | 0x40;
    // Keeps the low six bits and sets the top two to 10, so FF becomes BF.
    uuid.bytes[8] = (uuid.bytes[8] & 0x3F) | 0x80;
    return true;
}

void AppendUuid(String& text, const Uuid& uuid) {
    if (uuid.IsNil())
        return;
    char form[TextLength];
    for (unsigned pos = 0, digit = 0; pos < TextLength; ++pos) {
        if (IsDashAt(pos)) {
            form[pos] = '-';
            continue;
        }
        // Two digits share a byte, the high half first: position 9, after one dash, is digit 8,
        // the high half of byte 4.
        const std::uint8_t byte = uuid.bytes[digit / 2];
        form[pos] = "0123456789abcdef"[digit % 2 == 0 ? byte >> 4 : byte & 15];
        ++digit;
    }
    text.AppendAscii(form, TextLength);
}

void UuidToString(String& text, const Uuid& uuid) {
    text.Clear();
    AppendUuid(text, uuid);
}

// -1 when it is none.
static int HexDigit(char16_t unit) {
    if (unit >= '0' && unit <= '9')
        return unit - '0';
    const char16_t lower = unit | 0x20;
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

bool ParseUuid(const String& text, Uuid& uuid) {
    CreateNilUuid(uuid);
    if (text.Length() != TextLength)
        return false;
    // Filled apart from `uuid`, so that a bad character halfway leaves the caller the nil UUID.
    Uuid parsed;
    for (unsigned pos = 0, digit = 0; pos < TextLength; ++pos) {
        if (IsDashAt(pos)) {
            if (text[pos] != '-')
                return false;
            continue;
        }
        const int value = HexDigit(text[pos]);
        if (value < 0)
            return false;
        // The first digit moves up when the second arrives: "a7" gives 0A, then A7.
        parsed.bytes[digit / 2] = static_cast<std::uint8_t>(parsed.bytes[digit / 2] << 4 | value);
        ++digit;
    }
    uuid = parsed;
    return true;
}
}
