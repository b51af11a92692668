/*
 * Opens files from a folder in memory as model documents and checks the two results: the scene,
 * and the text that tells people what went wrong. The fixture first makes that folder the resource
 * directory and puts a small LDraw mapping into it, then each test writes its files and opens them
 * by name through one helper. A document can have a scene and problems at once, so the tests check
 * both.
 */
#include "App/Shell/ModelDocument.h"
#include "Model/Scene.h"
#include "Platform/Platform.h"
#include "Settings/LocalizedString.h"
#include "Support/MemoryFolder.h"
#include "Support/TestScene.h"

using namespace PLOQ;

// A folder of files that people try to open, and a catalogue without bricks.
class ModelDocumentTest : public testing::Test {
protected:
    ModelDocumentTest() {
        files.Write("ldraw.xml", R"(<LDrawMapping versionMajor="1">
            <Material ldraw="4" ploq="21"/><Transformation ldraw="1002.dat"/></LDrawMapping>)");
        Platform::Get().SetStandardDirectory(StandardDirectoryKind::Resource, &files.Get());
    }
    // The platform was given the address of this fixture's own folder, so it has to let go before
    // the members are destroyed.
    ~ModelDocumentTest() override { Platform::Get().SetStandardDirectory(StandardDirectoryKind::Resource, nullptr); }

    ModelDocument Open(const char* name) {
        return OpenModelDocument(Path(name, &files.Get()), *database, *test.brickConnect);
    }

    MemoryFolder files;
    TestScene test;
    // Members are built in the order of their declaration, and the database takes the folder, so
    // it has to stand below files.
    RefPointer<BrickDatabase> database{new BrickDatabase(files.Get())};
};

TEST_F(ModelDocumentTest, TellsInPlainWordsWhyAFileCantBeOpened) {
    files.Get().OpenDirectory("folder", IfMissing::Create);
    files.Write("empty.qbf", "");
    files.Write("letter.txt", "Dear bricks");
    files.Write("list.txt", "1 loaf of bread\n2 eggs\n");
    // The length is given because the text holds zero bytes, at which a plain C string would end:
    // 8 + 4 + 4 + 1 + 5 = 22. The last line looks like numbers of a text model.
    files.Write("picture.png", AString("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\n1 2 3", 22));
    files.Write("half.qbfml", "<?xml version=\"1.0\"?>\n<QBFML versionMajor=\"5\" versionMinor=\"0\"><Bri");
    files.Write("later.qbfml", "<?xml version=\"1.0\"?>\n<QBFML versionMajor=\"99\" versionMinor=\"0\"/>");
    const struct {
        const char* name;
        const char* key;
    } cases[] = {
        {"missing.qbf", "ModelFileMissing"},
        {"folder",      "ModelIsFolder"   },
        {"empty.qbf",   "ModelDamaged"    },
        {"letter.txt",  "ModelDamaged"    },
        {"list.txt",    "ModelDamaged"    },
        {"picture.png", "ModelDamaged"    },
        {"half.qbfml",  "ModelDamaged"    },
        {"later.qbfml", "ModelTooNew"     },
    };
    for (const auto& c : cases) {
        const ModelDocument document = Open(c.name);
        EXPECT_FALSE(document.scene) << c.name;
        EXPECT_EQ(document.problems, LocalizedString(c.key)) << c.name;
    }
}

TEST_F(ModelDocumentTest, CountsWhatIsMissingInsteadOfListingEachPlace) {
    AString model("1 4 0 0 0 1 0 0 0 1 0 0 0 1 1002.dat\n1 4 0 0 0 1 0 0 0 1 0 0 0 1 ship.dat\n");
    for (int i = 0; i < 3000; ++i)
        model += "1 4 0 0 0 1 0 0 0 1 0 0 0 1 boat.dat\n";
    files.Write("harbour.ldr", model);
    const ModelDocument document = Open("harbour.ldr");
    // The 3000 equal lines come together as one count, which also keeps the whole text below 200
    // characters. The line with 1002.dat, which the mapping knows, is enough for a scene.
    EXPECT_GE(document.problems.Find("3000 x boat.dat, 1 x ship.dat\n"), 0) << document.problems.ToUTF8().Data();
    EXPECT_LT(document.problems.Length(), 200u);
    EXPECT_TRUE(document.scene);

    files.Write("ship.ldr", "1 4 0 0 0 1 0 0 0 1 0 0 0 1 ship.dat\n");
    const ModelDocument nothing = Open("ship.ldr");
    EXPECT_GE(nothing.problems.Find("1 x ship.dat"), 0);
    EXPECT_FALSE(nothing.scene) << "nothing is left to show";
}
