#include "Foundation/ValueText.h"
#include "Support/IsNear.h"

using namespace PLOQ;

TEST(ValueText, WritesAndReadsValues) {
    String text;
    AppendValue(text, true);
    AppendValue(text, " ");
    AppendValue(text, 4000000000u);
    AppendValue(text, " ");
    AppendValue(text, Vector2(1, -2.5f));
    AppendValue(text, " ");
    AppendValue(text, Rect(0, 0.25f, 10, 20));
    EXPECT_EQ(text, "yes 4000000000 1 -2.5 0 0.25 10 20");

    unsigned pos = 0;
    bool flag = false;
    std::uint32_t number = 0;
    Vector2 point;
    Rect rect;
    String rest;
    EXPECT_TRUE(ParseValue(text, pos, flag) && ParseValue(text, ++pos, number) && ParseValue(text, pos, point) &&
                ParseValue(text, pos, rect) && ParseValue(text, pos, rest));
    EXPECT_TRUE(flag);
    EXPECT_EQ(number, 4000000000u);
    EXPECT_EQ(point, Vector2(1, -2.5f));
    EXPECT_EQ(rect, Rect(0, 0.25f, 10, 20));
    EXPECT_TRUE(rest.IsEmpty());

    EXPECT_TRUE(ParseValue("5,#,6,#", rect));
    EXPECT_EQ(rect, Rect(5, 0.25f, 6, 20));
    EXPECT_FALSE(ParseValue("1 2 3", rect));
    EXPECT_FALSE(ParseValue("maybe", flag));
    EXPECT_FALSE(ParseValue("1", point));
}

TEST(Uuid, HasATextForm) {
    const String form = "00112233-4455-6677-8899-aabbccddeeff";
    Uuid uuid;
    EXPECT_TRUE(ParseUuid("00112233-4455-6677-8899-AABBCCDDEEFF", uuid));
    String text = "old";
    UuidToString(text, uuid);
    EXPECT_EQ(text, form);
    for (const String& wrong :
         {String("{00112233-4455-6677-8899-aabbccddeeff}"), form + "0", form.Substring(1), String("")}) {
        ParseUuid(form, uuid);
        EXPECT_FALSE(ParseUuid(wrong, uuid)) << wrong;
        EXPECT_TRUE(uuid.IsNil()) << wrong;
    }
    EXPECT_FALSE(ParseUuid("0011223344-55-6677-8899-aabbccddeeff", uuid));
    UuidToString(text, uuid);
    EXPECT_EQ(text, "");

    Uuid first, second;
    EXPECT_TRUE(CreateUuid(first) && CreateUuid(second));
    EXPECT_FALSE(first == second);
    UuidToString(text, first);
    EXPECT_TRUE(ParseUuid(text, second));
    EXPECT_EQ(first, second);
}
