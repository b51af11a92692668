/*
 * Looks up texts by key in one file per language below the assets folder. The files hold fields
 * that end in a zero byte: the version, then keys and texts in turn. The chosen language is kept
 * in Preferences, so a new TextLocale takes it over. The tests cover the fallback for missing
 * texts, both file versions, switching while other threads read, and the texts of the program
 * itself.
 */
#include "Settings/TextLocale.h"
#include "Foundation/ObjectRegistry.h"
#include "Settings/LocalizedString.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"
#include "Storage/StorageFixture.h"
#include <thread>

namespace PLOQ {
using namespace std::string_literals;

// The test's folder is the assets folder.
class TextLocaleTest : public StorageFixture {
protected:
    TextLocaleTest() {
        SetStandardDirectory(StandardDirectoryKind::Assets, folder);
        // The suffix s keeps the zero bytes, at which a plain literal would end.
        WriteTexts("en", "2\0OPEN\0Open a model\0TOOL_WIN\0Tool\0EMPTY\0\0HINGE\0Scharni\xC3\xA8re\0\0\0"s);
    }
    ~TextLocaleTest() override { SetStandardDirectory(StandardDirectoryKind::Assets, nullptr); }

    void WriteTexts(const std::string& language, const std::string& texts) const {
        std::filesystem::create_directories(native / language);
        WriteNative(language + "/localizedStrings.loc", texts);
    }
    static String Get(TextLocale& locale, const String& key) {
        String text;
        const bool found = locale.GetText(text, key);
        // A missing text comes back as its key between question marks, so the result must be false
        // exactly when the text starts with them.
        EXPECT_EQ(found, text.Find("??") != 0) << key;
        return text;
    }
};

TEST_F(TextLocaleTest, SpeaksTheLanguageOfTheUser) {
    const RefPointer<TextLocale> locale = TextLocale::Instance();
    // Holds only while nothing else in the process has chosen a language.
    EXPECT_EQ(Get(*locale, "OPEN"), "??OPEN??") << "no language yet";
    EXPECT_EQ(LocalizedString(), "????");

    locale->SetLanguage("en");
    EXPECT_EQ(LocalizedString("open"), "Open a model");
    EXPECT_EQ(Get(*locale, "HINGE"), u"Scharni\u00E8re");
    // The file has only TOOL_WIN: the plain key is missing, so the one with the platform's suffix
    // answers.
    EXPECT_EQ(Get(*locale, "TOOL"), "Tool") << "by the platform's name";
    // GetText treats an empty text as missing, while Lookup in the next test reports it as found.
    EXPECT_EQ(Get(*locale, "EMPTY"), "??EMPTY??");
    String language;
    EXPECT_TRUE(Preferences::Instance()->GetString("language", language));
    EXPECT_EQ(language, "en");

    EXPECT_TRUE(locale->HasTexts("en"));
    EXPECT_FALSE(locale->HasTexts("da"));
    locale->SetLanguage("da");
    EXPECT_EQ(Get(*locale, "OPEN"), "??OPEN??");
    // The literal is split because the b and e of "ben" are hex digits and would join the escape
    // before them.
    WriteTexts("da", "2\0OPEN\0\xC3\x85"
                     "ben model\0\0\0\0"s);
    // A file that was missing at first must not be remembered as missing.
    EXPECT_EQ(Get(*locale, "OPEN"), u"\u00C5ben model") << "as soon as the file is there";
    const RefPointer<TextLocale> next(new TextLocale);
    EXPECT_EQ(next->GetLanguage(), "da") << "the setting outlives the object";
}

TEST_F(TextLocaleTest, ReadsBothVersionsOfItsFiles) {
    // Version 1 reads C3 A9 as two characters, version 2 as one. 4294967298 is 2^32 + 2 and would
    // pass for version 2 if it were cut to 32 bits. A key that begins in the last three bytes
    // isn't found, so the case with the empty value has more zeros behind it.
    const struct {
        const char* name;
        std::string file;
        bool isFound;
        const char16_t* text;
    } cases[] = {
        {"version 1, one character a byte", "1\0A\0\xC3\xA9\0"s, true, u"\u00C3\u00A9"},
        {"version 2, UTF-8", "2\0A\0\xC3\xA9\0"s, true, u"\u00E9"},
        {"first of equal keys", "2\0A\0x\0a\0y\0"s, true, u"x"},
        {"no 0 at the end", "2\0A\0long"s, true, u"long"},
        {"empty value", "2\0A\0\0\0\0"s, true, u""},
        {"in the last three bytes", "2\0A\0\0"s, false, u""},
        {"unknown version", "3\0A\0xyz\0"s, false, u""},
        {"version beyond 32 bits", "4294967298\0A\0xyz\0"s, false, u""},
        {"empty file", "", false, u""},
    };
    TextLocale locale;
    for (const auto& c : cases) {
        WriteNative(c.name, c.file);
        // Lookup must overwrite the old text even when it finds nothing.
        String text = "old";
        EXPECT_EQ(locale.Lookup(Path(c.name, folder.Get()), "a", text), c.isFound) << c.name;
        EXPECT_EQ(text, c.text) << c.name;
    }
    String text;
    EXPECT_FALSE(locale.Lookup(Path("missing", folder.Get()), "a", text));
}

TEST_F(TextLocaleTest, AnswersManyThreads) {
    WriteTexts("da", "2\0OPEN\0\xC3\x85"
                     "ben model\0\0\0\0"s);
    TextLocale locale;
    locale.SetLanguage("en");
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; ++i)
        threads.emplace_back([&] {
            // The threads read while the language changes. Either text is right, but a missing or
            // mixed one is not, so both files exist before the threads start.
            for (int turn = 0; turn < 300; ++turn) {
                String text;
                EXPECT_TRUE(locale.GetText(text, "OPEN"));
                EXPECT_TRUE(text == "Open a model" || text == u"\u00C5ben model") << text;
            }
        });
    for (const char* language : {"da", "en", "da"})
        locale.SetLanguage(language);
    // The threads use the locale by reference, so they must end before it does.
    for (std::thread& thread : threads)
        thread.join();
}

// The texts that the build has packed.
TEST_F(TextLocaleTest, KnowsTheTextsOfTheProgram) {
    const String program = GetStandardFolder(StandardDirectoryKind::App);
    // The packed assets lie beside the program's folder and are opened from the root, so the path
    // is first turned into the form that storage uses.
    const auto assets = RootDirectory::Get()->OpenDirectory(NativeToStoragePath(program) + "/../Assets");
    ASSERT_TRUE(assets);
    SetStandardDirectory(StandardDirectoryKind::Assets, assets);
    TextLocale locale;
    locale.SetLanguage("en");
    EXPECT_EQ(Get(locale, "MENUCTRL+"), "Ctrl+");
    // Shows that a line break inside a text survives the packing.
    EXPECT_GE(Get(locale, "GraphicFailureText").FindChar('\n'), 0);
}
}
