#pragma once
#include "Foundation/String.h"
#include <array>

namespace PLOQ {
// A number that is unique in the world, in the order of its text form; nil, all zero, until it is given a value.
struct Uuid {
    std::array<std::uint8_t, 16> bytes{};

    bool IsNil() const { return *this == Uuid(); }
    friend bool operator==(const Uuid&, const Uuid&) = default;
};

void CreateNilUuid(Uuid& uuid);
// False when the system has no random numbers; the UUID is nil then.
bool CreateUuid(Uuid& uuid);

// "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx" in lower case; nothing for the nil UUID.
void AppendUuid(String& text, const Uuid& uuid);
void UuidToString(String& text, const Uuid& uuid);
// Reads that form, in any letter case. The UUID is nil when it can't.
bool ParseUuid(const String& text, Uuid& uuid);
}
