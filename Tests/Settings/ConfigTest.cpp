/*
 * Checks how settings files with sections are read and written, down to their exact bytes.
 * Describe turns a section into one string, so whole files can be compared in a table of cases.
 * The other tests save a Config and look at the file or load it into a second Config, or try to
 * open a file that is still held.
 */
#include "Settings/Config.h"
#include "Storage/StorageFixture.h"

namespace PLOQ {
class ConfigTest : public StorageFixture {
protected:
    // "name=value;" for each key of the section.
    static std::string Describe(Config& config, const String& section) {
        struct Describer : Config::KeyEnumerator {
            bool OnKey(const String& name, const String& value) override {
                text += name + u"=" + value + u";";
                return true;
            }
            String text;
        } describer;
        const Config::Section* found = config.FindSection(section);
        // Tells a missing section from one without keys, which gives an empty string.
        if (!found)
            return "(none)";
        found->Enumerate(describer);
        return describer.text.ToUTF8().Data();
    }

    Path path{"settings.ini", folder.Get()};
    Config config;
};

// A section that appears twice is merged, and a repeated key keeps its first spelling but takes
// the last value. "[broken" is neither a header nor a key, so b=2 still goes to General, while
// "[]" leads back to the root. A name without = adds an empty value but doesn't replace an
// existing one: c stays 1.
TEST_F(ConfigTest, ReadsKeysInSections) {
    using namespace std::string_literals;
    const struct {
        const char* name;
        // The suffix s keeps the zero bytes of the UTF-16 cases. The byte order mark is a literal
        // of its own, as the letter a would otherwise become part of the hex escape.
        std::string text, root, general;
    } cases[] = {
        {"nothing", "", "", "(none)"},
        {"root and section", "a=1\r\n[General]\nb = 2 \n\n[other]\nc=3\n[GENERAL]\rd=4", "a=1;", "b=2;d=4;"},
        {"letter case", "KEY=1\nkey=2", "KEY=2;", "(none)"},
        {"comments between lines", "; a=1\n// b=2\nrem c=3\n/* d=4\ne=5 */ f=6\n\n;g=7", "f=6;", "(none)"},
        {"a comment that never ends", "a=1\n/* b=2\nc=3", "a=1;", "(none)"},
        {"values that look like comments", "a=; x\nb=//host\nc=/* d\nREMARK=REM e\nf=1 ; g",
         "a=; x;b=//host;c=/* d;REMARK=REM e;f=1 ; g;", "(none)"},
        {"values over nothing", "a=\nb\nc=1\nc\n=2\nd=3", "a=;b=;c=1;d=3;", "(none)"},
        {"headers", "[General] x=0\na=1\n[broken\nb=2\n[ other ]\nc=3\n[]\nd=4", "d=4;", "a=1;b=2;"},
        {"quotes", "a=\" x \"\nb=\"y\"\nc=\"\nd=\" \"", "a= x ;b=\"y\";c=\";d= ;", "(none)"},
        {"Latin-1", "name=\xE9t\xE9", "name=\xC3\xA9t\xC3\xA9;", "(none)"},
        {"UTF-16, lower byte first",
         "\xFF\xFE"
         "a\0=\0\xAC\x20!"s,
         "a=\xE2\x82\xAC;", "(none)"},
        {"UTF-16, higher byte first",
         "\xFE\xFF"
         "\0a\0=\x20\xAC"s,
         "a=\xE2\x82\xAC;", "(none)"},
    };
    for (const auto& c : cases) {
        WriteNative("settings.ini", c.text);
        ASSERT_TRUE(config.Load(path)) << c.name;
        EXPECT_EQ(Describe(config, ""), c.root) << c.name;
        EXPECT_EQ(Describe(config, "general"), c.general) << c.name;
    }
    EXPECT_FALSE(config.Load(Path("missing.ini", folder.Get())));
    EXPECT_EQ(config.FindSection(""), nullptr) << "nothing of the last file is left";
}

TEST_F(ConfigTest, WritesWhatItReads) {
    config.SetValue("Window", "title", "2 x 4");
    // Each line break character becomes a space; otherwise "language=xx" would be read back as a
    // key of its own.
    config.SetValue("", "RecentModels", "/home/me/odd\r\nlanguage=xx");
    // Spaces at the ends are lost in reading, so such a value is written in quotes.
    config.SetValue("", "indent", "  ");
    ASSERT_TRUE(config.Save(path));
    EXPECT_EQ(ReadNative("settings.ini"),
              "RecentModels=/home/me/odd  language=xx\r\nindent=\"  \"\r\n\r\n[Window]\r\ntitle=2 x 4\r\n\r\n")
        << "the root section has no header, so it stands first";

    // Written as they are, many of these would come back changed, for instance without their
    // spaces or quotes.
    const String odd[] = {u"; x", u"// x", u"/* x", u"REM x",   u"\"x\"", u"\" x\"", u"\"\"x \"\"",
                          u"a=b", u" x",   u"x\t",  u"\u00A0x", u"[x]",   u""};
    for (const String& value : odd) {
        config.SetValue("Window", "title", value);
        // A fresh object makes sure that the value comes from the file and not from memory.
        Config again;
        String read;
        ASSERT_TRUE(config.Save(path) && again.Load(path));
        EXPECT_TRUE(again.GetValue("window", "TITLE", read));
        EXPECT_EQ(read, value);
        EXPECT_TRUE(again.GetValue("", "indent", read));
        EXPECT_EQ(read, "  ");
    }

    // The euro sign isn't in Latin-1, so the file becomes UTF-16 with a byte order mark. The
    // length is given because the text contains zeros: 2 bytes for the mark, 6 for "a=€" and 8 for
    // two line ends.
    Config euro;
    euro.SetValue("", "a", u"\u20AC");
    ASSERT_TRUE(euro.Save(path));
    EXPECT_EQ(ReadNative("settings.ini"), std::string("\xFF\xFE"
                                                      "a\0=\0\xAC\x20\r\0\n\0\r\0\n\0",
                                                      16));
    EXPECT_FALSE(euro.Save(Path()));
}

TEST_F(ConfigTest, KeepsAFileOpen) {
    WriteNative("settings.ini", "a=a long value\n");
    ASSERT_TRUE(config.Load(path, Config::AfterUse::KeepOpen));
    // The file is held open, so even the same object can't open it a second time.
    EXPECT_FALSE(config.Load(path));
    EXPECT_FALSE(path.OpenFile(FileAccess::Reading)) << "nobody else reads it";
    config.SetValue("", "a", "b");
    ASSERT_TRUE(config.Save(path));
    // The new text is shorter than the old one, and nothing of the old may remain behind it.
    EXPECT_EQ(ReadNative("settings.ini"), "a=b\r\n\r\n");
    // Clear also lets go of the file, so it can be loaded again.
    config.Clear();
    EXPECT_TRUE(config.Load(path));
}
}
