/*
 * Checks that a key's name leads back to its code, and that other spellings and unknown names are
 * handled.
 */
#include "UI/KeyNameTable.h"
#include <gtest/gtest.h>

namespace PLOQ {
TEST(KeyNameTable, NamesAndCodesLeadToEachOther) {
    int named = 0;
    for (std::uint16_t code = 0; code < 256; ++code)
        if (const char* name = KeyNameTable::GetName(Key(code))) {
            // This also shows that no two codes share a name.
            EXPECT_EQ(KeyNameTable::GetCode(name), Key(code)) << name;
            ++named;
        }
    EXPECT_EQ(named, 105);
    EXPECT_EQ(KeyNameTable::GetCode("ESCAPE"), Key::Escape);
    EXPECT_EQ(KeyNameTable::GetCode("Command"), Key::Control);
    EXPECT_EQ(KeyNameTable::GetCode("no such key"), Key::None);
    // A sign is accepted as a name, but the way back gives the word.
    EXPECT_STREQ(KeyNameTable::GetName(KeyNameTable::GetCode("-")), "Minus");
    EXPECT_STREQ(KeyNameTable::GetName(KeyNameTable::GetCode("\\")), "Backslash");
}
}
