/*
 * Tests settings that come from four layers: command line, the user's file, the file beside the
 * program and built-in values, of which the first that knows a key wins. Start sets them up with
 * all folders inside the test's folder. Changes go to the user's layer and reach the disk through
 * Save or when the object ends. Further tests cover typed values, observers and folders or files
 * that can't be opened.
 */
#include "Settings/Preferences.h"
#include "Foundation/ErrorRoot.h"
#include "Storage/StandardDirectories.h"
#include "Storage/StorageFixture.h"

namespace PLOQ {
// The user's files and those beside the program lie in the test's folder.
class PreferencesTest : public StorageFixture {
protected:
    PreferencesTest() {
        // The folders must exist before the user's file can be written into them.
        std::filesystem::create_directories(native / "PLOQ Company/Bricks");
        // Both files name a language and the built-in values do too, so the answer shows which
        // layer was asked first.
        WriteNative("preferences.ini", "language=en\nPlaySound=yes\nbricks=100\n");
        WriteNative(UserFile, "Language=da\nsize=800 600\n");
    }
    ~PreferencesTest() override {
        // These folders are set for the whole process, so they are reset before another test can
        // meet this one's.
        for (const auto kind : {StandardDirectoryKind::AppData, StandardDirectoryKind::Resource})
            SetStandardDirectory(kind, nullptr);
    }

    // Starts as the program does, with these further arguments.
    RefPointer<Preferences> Start(const BasicArray<String>& moreArguments = {}) {
        const String place = native.c_str();
        BasicArray<String> arguments = {"-appDataDirectory", place, "-resourceDirectory", place};
        arguments.Append(moreArguments);
        RefPointer<Preferences> preferences(new Preferences);
        preferences->Init("Bricks", arguments, {{"language", "xx"}, {"zoom", "1.5"}, {"bricks", "7"}});
        // Init takes the options and their values out of the array; what is left are the plain
        // arguments.
        leftArguments = arguments;
        return preferences;
    }
    static String Get(const Preferences& preferences, const String& key) {
        String value;
        return preferences.GetString(key, value) ? value : String("(none)");
    }

    static constexpr const char* UserFile = "PLOQ Company/Bricks/preferences.ini";
    BasicArray<String> leftArguments;
};

TEST_F(PreferencesTest, AsksFourPlacesInTurn) {
    // Both spellings mean the same key, and the later value 30 wins. The options stand between
    // file names to show that only they are removed.
    const RefPointer<Preferences> preferences = Start({"house.qbf", "-BRICKS", "20", "roof.qbf", "-Bricks", "30"});
    EXPECT_EQ(leftArguments, (BasicArray<String>{"house.qbf", "roof.qbf"}));
    EXPECT_EQ(Get(*preferences, "bricks"), "30") << "command line";
    EXPECT_EQ(Get(*preferences, "language"), "da") << "user's file";
    EXPECT_EQ(Get(*preferences, "playsound"), "yes") << "file beside the program";
    EXPECT_EQ(Get(*preferences, "ZOOM"), "1.5") << "built in";
    EXPECT_EQ(Get(*preferences, "missing"), "(none)");

    // The new value goes to the user's layer. It stays hidden here but is saved below.
    preferences->SetString("bricks", "40");
    EXPECT_EQ(Get(*preferences, "bricks"), "30") << "the command line stays above the new value";
    // Only the user's "da" is removed, so the "en" of the file beside the program shows again.
    preferences->Remove("LANGUAGE");
    EXPECT_EQ(Get(*preferences, "language"), "en");

    Preferences::Values all;
    preferences->GetAll(all);
    // Each key is listed with the value that wins, the same one that a single query gives.
    for (const auto& [key, value] : all)
        EXPECT_EQ(Get(*preferences, key), value) << key;
    EXPECT_EQ(all.Size(), 7u) << "language, zoom, bricks, PlaySound, size and two folders";

    ASSERT_TRUE(preferences->Save());
    // Only the user's layer is written: neither the 30 of the command line nor the built-in zoom
    // appears.
    EXPECT_EQ(ReadNative(UserFile), "size=800 600\r\nbricks=40\r\n\r\n");
}

TEST_F(PreferencesTest, KeepsValuesOfManyTypes) {
    // The option is the last argument, so no value follows it.
    const RefPointer<Preferences> preferences = Start({"-last"});
    preferences->SetBool("snap", true);
    // Too large for a signed 32-bit integer, so it shows that the full unsigned range is kept.
    preferences->SetUInt("count", 4000000000u);
    preferences->SetRect("window", {0, 0.5f, 800, 600});
    EXPECT_EQ(Get(*preferences, "snap") + " " + Get(*preferences, "window"), "yes 0 0.5 800 600");

    bool snap = false;
    std::uint32_t count = 1;
    Vector2 size;
    // Starts with a value that isn't nil, to show that a failed GetUuid clears it. A failed GetInt
    // leaves its target alone.
    Uuid id = {{1}};
    EXPECT_TRUE(preferences->GetBool("snap", snap) && snap);
    EXPECT_TRUE(preferences->GetInt("count", count));
    EXPECT_EQ(count, 4000000000u);
    EXPECT_FALSE(preferences->GetInt("snap", count));
    EXPECT_EQ(count, 4000000000u) << "stays as it was";
    EXPECT_TRUE(preferences->GetVector2("size", size));
    EXPECT_EQ(size, Vector2(800, 600));
    EXPECT_FALSE(preferences->GetUuid("missing", id));
    EXPECT_TRUE(id.IsNil());
    EXPECT_FALSE(preferences->GetBoolOr("last", false)) << "an option without a value is empty";
    EXPECT_TRUE(preferences->GetBoolOr("snap", false));
}

TEST_F(PreferencesTest, TellsObservers) {
    class Listener : public PreferencesObserver {
    public:
        void OnPreferenceChanged(const String& key) override { heard += key + " "; }
        String heard;
    };
    const RefPointer<Preferences> preferences = Start();
    const RefPointer<Listener> listener(new Listener);
    listener->SetSubject(preferences.Get());
    preferences->SetBool("snap", true);
    // Observers are told of a removal even when the key didn't exist.
    preferences->Remove("missing");
    listener->Detach();
    // Comes after Detach, so "snap" is heard only once.
    preferences->Remove("snap");
    EXPECT_EQ(listener->heard, "snap missing ");
}

TEST_F(PreferencesTest, NeverLosesTheUsersFile) {
    // The temporary pointer is the only owner, so the object ends with this statement and saves
    // itself.
    Start()->SetString("size", "1024 768");
    EXPECT_EQ(ReadNative(UserFile), "Language=da\r\nsize=1024 768\r\n\r\n") << "saved at the end";

    const RefPointer<Preferences> unused(new Preferences);
    unused->SetString("size", "1 1");
    EXPECT_FALSE(unused->Save()) << "it doesn't know its file yet";

    // What can't be read is not written over.
    std::filesystem::remove(native / UserFile);
    // A folder in place of the file makes reading fail even though the path exists. The other
    // layers still answer, but Save must refuse.
    std::filesystem::create_directory(native / UserFile);
    const RefPointer<Preferences> blind = Start();
    EXPECT_EQ(Get(*blind, "language"), "en");
    EXPECT_FALSE(blind->Save());
}

TEST_F(PreferencesTest, ReportsFoldersThatItCannotOpen) {
    class Listener : public ErrorHandler {
    public:
        void Handle(ReportedError& error) override {
            heard = error.GetDescription();
            error.SetHandled();
        }
        String heard;
    };
    // Handlers stay for as long as the thread.
    static Listener listener;
    AddErrorHandler(&listener);
    // The two folders that Start passes can be opened, so the error heard is about the third.
    Start({"-tempDirectory", "/no/such/place"});
    EXPECT_EQ(listener.heard, "Preferences could not open tempDirectory with path: /no/such/place");
}
}
