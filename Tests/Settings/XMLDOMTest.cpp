/*
 * Parses XML from strings and files into two document models, XMLDOM with wide text and
 * XMLDOMAString with UTF-8 bytes, and checks what they hold, refuse and write. Saving is tested on
 * XMLDOM, by comparing its output to the byte behind the common Header. Failures matter as much as
 * successes: a refused parse must leave an empty document, and a refused save must leave the old
 * output. A tester passed to Parse can also turn a document down while it is being read.
 */
#include "Settings/XMLDOM.h"
#include "Settings/XMLDOMAString.h"
#include "Storage/Path.h"
#include "Storage/StorageFixture.h"

namespace PLOQ {
static const AString Header = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\" ?>\r\n";

TEST(XMLDOM, ReadsAndWritesDocuments) {
    const struct {
        const char* name;
        // Two of the texts contain zero bytes and therefore state their length. The first has 12
        // bytes: the mark takes 2, and five characters take 2 each.
        AString read;
        // Text is gathered from around the children, trimmed line by line and written behind them.
        // " first " and " half\n\n second " join to "first  half" and "second": the two blanks in
        // the middle come from both sides of the Brick, and the empty line is dropped.
        const char* written;
    } cases[] = {
        {"empty root", "<Model></Model>", "<Model/>\r\n"},
        {"one line of text", "<Note>\n  red brick\t</Note>", "<Note>red brick</Note>\r\n"},
        {"lines of text behind the children", "<Note> first <Brick>\n</Brick> half\n\n second </Note>",
         "<Note>\r\n\t<Brick/>\r\n\tfirst  half\r\n\tsecond\r\n</Note>\r\n"},
        {"attributes in their order, names by letter case", "<Brick b='1' a='2' A='3'/>",
         "<Brick b=\"1\" a=\"2\" A=\"3\"/>\r\n"},
        {"reserved characters", "<Brick name='&lt;&amp;&gt;&apos;&quot;'><![CDATA[a<b]]>&#233;</Brick>",
         "<Brick name=\"&lt;&amp;&gt;&apos;&quot;\">a&lt;b\xC3\xA9</Brick>\r\n"},
        {"white space in attributes", "<Brick name='a&#10;b&#9;c&#13;d'/>", "<Brick name=\"a&#10;b&#9;c&#13;d\"/>\r\n"},
        {"another encoding", "<?xml version='1.0' encoding='ISO-8859-1'?><Gr\xF6n>\xE9</Gr\xF6n>",
         "<Gr\xC3\xB6n>\xC3\xA9</Gr\xC3\xB6n>\r\n"},
        {"the mark of UTF-8", "\xEF\xBB\xBF<a/>", "<a/>\r\n"},
        {"UTF-16", AString("\xFE\xFF\0 \0<\0a\0/\0>", 12), "<a/>\r\n"},
        {"UTF-16 without its mark", AString("<\0a\0/\0>\0", 8), "<a/>\r\n"},
        {"behind many blanks", AString(std::string(5000, ' ').c_str()) + "<a/>", "<a/>\r\n"},
    };
    for (const auto& c : cases) {
        XMLDOM document;
        ASSERT_TRUE(document.Parse(c.read)) << c.name;
        AString written;
        ASSERT_TRUE(document.SaveToString(written)) << c.name;
        EXPECT_EQ(written, Header + c.written) << c.name;
        // What was written must read back to the same document, so a second round may not change a
        // single byte.
        XMLDOM again;
        AString writtenAgain;
        EXPECT_TRUE(again.Parse(written) && again.SaveToString(writtenAgain)) << c.name;
        EXPECT_EQ(writtenAgain, written) << c.name;
    }
}

TEST(XMLDOM, WritesOnlyWhatCanBeReadAgain) {
    // The code 1, half a surrogate pair and 0xFFFF are no characters in XML 1.0. They are left out
    // on writing, so that only "ab" remains.
    const char16_t odd[] = {'a', 1, 0xD800, 0xFFFF, 'b', 0};
    XMLDOM document;
    document.name = "Brick";
    document.SetAttribute("name", "old");
    document.SetAttribute("Name", "other");
    // Replaces the value where it stands: "name" keeps its place before "Name", which counts as
    // another attribute because of its capital.
    document.SetAttribute("name", odd);
    AString written;
    ASSERT_TRUE(document.SaveToString(written));
    EXPECT_EQ(written, Header + "<Brick name=\"ab\" Name=\"other\"/>\r\n");

    document.children.PushBack(new XMLDOMNode);
    // Kept for comparison, since a save that fails halfway through the tree must not touch the
    // caller's string.
    const AString before = written;
    EXPECT_FALSE(document.SaveToString(written)) << "a child without a name";
    EXPECT_EQ(written, before);
}

// Both models refuse the same texts, and are empty afterwards.
template <class Document> static void ExpectEmptyAfter(const AString& xml, const std::string& name) {
    Document document;
    EXPECT_FALSE(document.Parse(xml)) << name;
    // Some of these texts fail only after a root with an attribute has been read, so the parser
    // has to clear what it had already built.
    EXPECT_TRUE(document.name.IsEmpty() && document.attributes.IsEmpty() && document.children.IsEmpty() &&
                document.text.IsEmpty())
        << name;
}

TEST(XMLDOM, RefusesBrokenDocuments) {
    const auto nested = [](unsigned depth) {
        AString xml;
        for (unsigned i = 0; i < depth; ++i)
            xml += "<a>";
        for (unsigned i = 0; i < depth; ++i)
            xml += "</a>";
        return xml;
    };
    const struct {
        const char* name;
        AString xml;
    } cases[] = {
        {"nothing", ""},
        {"wrong end", "<Model a='1'><Brick></Model></Brick>"},
        {"text behind the root", "<Model a='1'>text</Model><More/>"},
        {"unknown encoding", "<?xml version='1.0' encoding='Brick'?><Model/>"},
        {"nested too deep", nested(1001)},
    };
    for (const auto& c : cases) {
        ExpectEmptyAfter<XMLDOM>(c.xml, c.name);
        ExpectEmptyAfter<XMLDOMAString>(c.xml, c.name);
    }
    // One level less than the refused text, which shows that the depth was the reason there and
    // not the way the text is put together.
    EXPECT_TRUE(XMLDOM().Parse(nested(1000)));
}

TEST(XMLDOM, FindsItsWay) {
    const AString xml = "<Model><Brick id='1'/><Brick id='2'/><Note lang='d\xC3\xA4'>\xC3\xA9\n\nb </Note></Model>";
    XMLDOM document;
    XMLDOMAString quick;
    ASSERT_TRUE(document.Parse(xml) && quick.Parse(xml));

    String value = "old";
    // Of two children with the same name the first is found, hence the 1. The failed search for
    // "ID" below then leaves that value in place.
    EXPECT_TRUE(document.FindChild("Brick")->GetAttribute("id", value));
    EXPECT_EQ(value, "1");
    EXPECT_FALSE(document.FindChild("Brick")->GetAttribute("ID", value));
    EXPECT_EQ(value, "1");
    EXPECT_EQ(document.FindChild("brick"), nullptr);
    EXPECT_EQ(document.FindChild("Note")->GetText(), u"\u00E9\nb");

    const XMLDOMNodeAString& note = *quick.FindChild("Note");
    AString bytes;
    // The type of the output picks the form: an AString receives the UTF-8 bytes as they are, a
    // String receives them converted.
    EXPECT_TRUE(note.GetAttribute("lang", bytes) && note.GetAttribute(AString("lang"), value));
    EXPECT_EQ(bytes, "d\xC3\xA4");
    EXPECT_EQ(value, u"d\u00E4");
    EXPECT_EQ(note.GetText(), "\xC3\xA9\nb");
    note.GetText(value);
    EXPECT_EQ(value, u"\u00E9\nb");
}

TEST(XMLDOM, LetsATesterTurnDocumentsDown) {
    class VersionTester : public XMLDOMNodeAStringTester {
    public:
        bool Test(const XMLDOMNodeAString& root) override {
            ++calls;
            // The tester sees the root with its attributes before any child is read, so an
            // unwanted document costs little. In the accepted text the Brick appears only after
            // Test has returned true.
            EXPECT_TRUE(root.children.IsEmpty());
            AString version;
            if (root.name != "Model")
                throw RangeException();
            return root.GetAttribute("version", version) && version == "5";
        }
        int calls = 0;
    } tester;
    XMLDOMAString welcome, old, foreign;
    EXPECT_TRUE(welcome.Parse("<Model version='5'><Brick/></Model>", &tester));
    EXPECT_EQ(welcome.children.Size(), 1u);
    EXPECT_FALSE(old.Parse("<Model version='4'><Brick/></Model>", &tester));
    EXPECT_TRUE(old.name.IsEmpty());
    // An exception from the tester passes through Parse to the caller, and this call still counts
    // as the third.
    EXPECT_THROW(std::ignore = foreign.Parse("<Palette/>", &tester), RangeException);
    EXPECT_EQ(tester.calls, 3);
}

class XMLDOMFileTest : public StorageFixture {};

TEST_F(XMLDOMFileTest, LoadsAndSaves) {
    const Path path("house.xml", folder.Get());
    // Longer than what is saved over it, so that a tail of the old text would show up behind the
    // new one.
    WriteNative("house.xml", "<Model name='a much longer name than the new one'/>");
    XMLDOM document;
    ASSERT_TRUE(document.Load(path));
    document.SetAttribute("name", "house");
    ASSERT_TRUE(document.Save(path));
    EXPECT_EQ(ReadNative("house.xml"), Header.Data() + std::string("<Model name=\"house\"/>\r\n"));

    EXPECT_TRUE(XMLDOMAString().Load(path));
    // Opened only after the document was loaded by its path, since an opening for writing keeps
    // ordinary readers out.
    const RefPointer<File> file = path.OpenFile(FileAccess::Writing);
    EXPECT_TRUE(XMLDOMAString().Load(*file));
    document.attributes.Clear();
    // The file has just been read through the same object, yet the new text must start at the
    // front and end the file, although it is shorter.
    ASSERT_TRUE(document.SaveToFile(*file));
    EXPECT_EQ(ReadNative("house.xml"), Header.Data() + std::string("<Model/>\r\n"));

    document.name.Clear();
    // A root without a name cannot be written. Both ways must notice this before they empty the
    // file.
    EXPECT_FALSE(document.Save(path) || document.SaveToFile(*file));
    EXPECT_NE(ReadNative("house.xml"), "");
    EXPECT_FALSE(document.Load(Path("missing.xml", folder.Get())));
}
}
