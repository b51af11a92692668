/*
 * Checks that documents are read and then written in one normal form. Each case is parsed, saved
 * and compared with the expected text behind a common header. The result then goes through a
 * second document and must come out unchanged, so the written form is stable.
 */
#include "Foundation/Settings/XMLDOM.h"
#include "Foundation/Settings/XMLDOMAString.h"
#include "Support/IsNear.h"

namespace PLOQ {
// Expected in front of each result, whether the input had no declaration or named another
// encoding.
static const AString Header = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\" ?>\r\n";

// Text around children is joined and written behind them, a trimmed line at a time. In the third
// case " first " and " half" meet with two blanks between them, which stay, while the empty line
// before "second" is dropped.
TEST(XMLDOM, ReadsAndWritesDocuments) {
    // The literals break off before an "e" because it is a hex digit and would be read as part of
    // the escape.
    const struct {
        const char *name, *read, *written;
    } cases[] = {
        {"empty root",                                      "<Model></Model>",                                                 "<Model/>\r\n"              },
        {"one line of text",                                "<Note>\n  red brick\t</Note>",                                    "<Note>red brick</Note>\r\n"},
        {"lines of text behind the children",               "<Note> first <Brick/> half\n\n second </Note>",
         "<Note>\r\n\t<Brick/>\r\n\tfirst  half\r\n\tsecond\r\n</Note>\r\n"                                                                                },
        {"attributes in their order, names by letter case", "<Brick b='1' a='2' A='3'/>",
         "<Brick b=\"1\" a=\"2\" A=\"3\"/>\r\n"                                                                                                            },
        {"reserved characters",                             "<Brick name='&lt;&amp;&gt;&apos;&quot;'><![CDATA[a<b]]></Brick>",
         "<Brick name=\"&lt;&amp;&gt;&apos;&quot;\">a&lt;b</Brick>\r\n"                                                                                    },
        {"other encodings",
         "<?xml version='1.0' encoding='ISO-8859-1'?><Gr\xF6\xDF"
         "e>\xE9</Gr\xF6\xDF"
         "e>",                                                                                                                 "<Gr\xC3\xB6\xC3\x9F"
         "e>\xC3\xA9</Gr\xC3\xB6\xC3\x9F"
         "e>\r\n"                                                                                                                            },
    };
    for (const auto& c : cases) {
        XMLDOM document;
        ASSERT_TRUE(document.Parse(c.read)) << c.name;
        AString written;
        ASSERT_TRUE(document.SaveToString(written)) << c.name;
        EXPECT_EQ(written, Header + c.written) << c.name;
        XMLDOM again;
        AString writtenAgain;
        // Saves only if the parse succeeded, as the operands run from left to right.
        EXPECT_TRUE(again.Parse(written) && again.SaveToString(writtenAgain)) << c.name;
        EXPECT_EQ(writtenAgain, written) << c.name;
    }
}
}
