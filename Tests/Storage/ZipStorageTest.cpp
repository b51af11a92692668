#include "Storage/SafeSave.h"
#include "StorageFixture.h"
#include <cstdlib>

namespace PLOQ {
class ZipStorageTest : public StorageFixture {
protected:
    // In the test's folder; whether the command succeeded.
    bool Run(const std::string& command) const {
        return std::system(("cd '" + native.string() + "' && (" + command + ") >output 2>&1").c_str()) == 0;
    }
    // Other tools find the archive and everything in it whole.
    testing::AssertionResult IsWhole(const std::string& archive) const {
        if (Run("unzip -t " + archive) && Run("zipinfo " + archive))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << ReadNative("output");
    }
};

TEST_F(ZipStorageTest, ReadsWhatTheZipCommandWrites) {
    const std::string text = std::string(100000, 'x') + Noise(100000);
    std::filesystem::create_directories(native / "tree/Häuschen");
    WriteNative("tree/large", text);
    WriteNative("tree/Häuschen/empty", "");
    WriteNative("tree/Häuschen/gate", "gate");
    std::filesystem::permissions(native / "tree/Häuschen/gate", std::filesystem::perms(0555));
    const struct {
        const char *name, *command;
    } cases[] = {
        {"deflated",                                              "zip -r a.zip tree"                                        },
        {"stored",                                                "zip -0r a.zip tree"                                       },
        {"written in one go, with the sizes behind the contents", "zip -r - tree | cat > a.zip"                              },
        {"with a comment",                                        "zip -r a.zip tree && (echo PK; echo house) | zip -z a.zip"},
        {"without folders of their own",                          "zip -rD a.zip tree"                                       },
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(Run(c.command)) << ReadNative("output");
        const RefPointer<Directory> archive = folder->OpenDirectory("a.zip");
        ASSERT_TRUE(archive) << c.name;
        EXPECT_TRUE(ReadText(*archive, "tree/large") == text) << c.name;
        EXPECT_EQ(ReadText(*archive, u"tree/Häuschen/empty"), "") << c.name;
        EXPECT_EQ(ReadText(*archive, u"tree/häuschen/GATE"), "gate") << c.name;
        EXPECT_EQ(List(*archive, "tree/*"), "Häuschen/ large ") << c.name;
        StorageAttributes attributes;
        EXPECT_TRUE(archive->GetAttributesAt(u"tree/Häuschen/gate", attributes));
        EXPECT_EQ(attributes, (StorageAttributes{.readable = true, .executable = true})) << c.name;
        // And changes it without harm to the rest.
        EXPECT_TRUE(archive->Delete(u"tree/Häuschen/empty") && WriteText(*archive, "tree/large", "small")) << c.name;
        EXPECT_TRUE(IsWhole("a.zip")) << c.name;
        std::filesystem::remove(native / "a.zip");
    }
    ASSERT_TRUE(Run("zip a.zip output && zip -d a.zip output"));
    ASSERT_TRUE(folder->OpenDirectory("a"));
    EXPECT_TRUE(folder->OpenDirectory("a")->IsEmpty());
}

TEST_F(ZipStorageTest, WritesWhatOthersRead) {
    const std::string noise = Noise(1000), words(1000, 'x');
    WriteNative("house.qbf", "");
    EXPECT_TRUE(folder->OpenDirectory("house.qbf")->IsEmpty());
    EXPECT_EQ(ReadNative("house.qbf"), "") << "changed by a mere look";
    ASSERT_TRUE(WriteText(*folder, "house.qbf/a.xml", ""));
    EXPECT_EQ(ReadNative("house.qbf").size(), 35u + 51u + 22u);
    ASSERT_TRUE(WriteText(*folder, "house.qbf/a.xml", words) && WriteText(*folder, u"house.qbf/Häuschen/b", noise));
    EXPECT_TRUE(IsWhole("house.qbf"));
    EXPECT_TRUE(Run("LC_ALL=C.UTF-8 unzip house.qbf"));
    EXPECT_EQ(ReadNative("a.xml"), words);
    EXPECT_TRUE(ReadNative("Häuschen/b") == noise);
    EXPECT_LT(ReadNative("house.qbf").size(), 1500u) << "the words are not deflated";
}
}
