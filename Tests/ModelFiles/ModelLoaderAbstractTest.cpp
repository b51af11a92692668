/*
 * Feeds the general loader good, faulty and hostile model texts and checks both the model and the
 * errors that come out. The same sample in several versions has to give equal models, compared
 * through Describe. Faults fall into two kinds: those that make the whole file unusable, told by
 * their exact error text, and those that cost one entry while the rest of the model is still
 * filled in. The last tests cut, damage, nest and oversize the texts, where the loader has to
 * answer without crashing or asking for huge memory.
 */
#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelLoaderQBFML5.h"
#include "ModelFiles/ModelSaverQBFML4.h"
#include "SampleModels.h"
#include "Support/MemoryFolder.h"

using namespace PLOQ;

// Each description ends in a line break, so the expected texts below do too, and a second,
// unexpected error would show as an extra line.
static AString DescribeErrors(const ModelLoader& loader) {
    String text;
    for (const auto& error : loader.errors) {
        error->AppendDescription(text);
        text += "\n";
    }
    return text.ToUTF8();
}

static AString Load(const AString& text) {
    StorageScene2 model;
    ModelLoaderAbstract loader(nullptr);
    EXPECT_TRUE(loader.Load(text, model, 0)) << DescribeErrors(loader);
    return Describe(model);
}

TEST(ModelLoaderAbstract, EveryVersionGivesTheSameModel) {
    const AString expected = Load(Sample5);
    // 501 is the sample's decoration. Were it lost in loading, the texts could agree with each
    // other and still be wrong.
    EXPECT_GT(expected.Find("501"), 0);
    for (const char* version : {"4", "2"})
        EXPECT_EQ(Load(OlderSample(version)), expected) << "version " << version;
    // In version 3 assemblies had designs of their own; without them it is the same again.
    const auto withoutAssembly = [](const char* version) {
        AString text = OlderSample(version);
        text.ReplaceAll("assemblyID=\"2001\" assemblyRefID=\"3\"", "");
        return text;
    };
    EXPECT_EQ(Load(withoutAssembly("3")), Load(withoutAssembly("4")));
}

TEST(ModelLoaderAbstract, TellsWhatIsWrongInTheWordsOfTheRightReader) {
    // Takes the material from the part of design 1001, the one place where this attribute has the
    // value 21.
    const AString badPart4 = [] {
        AString text = OlderSample("4");
        text.ReplaceAll("materialID=\"21\"", "");
        return text;
    }();
    const AString badPart3 = [&] {
        AString text = badPart4;
        text.ReplaceAll("versionMajor=\"4\"", "versionMajor=\"3\"");
        return text;
    }();
    const struct {
        const char* name;
        AString text;
        const char* errors;
    } cases[] = {
        {"another root", "<House/>", "unknown error detail missingQBFMLTag\n"},
        {"a newer version", "<QBFML versionMajor=\"6\"/>", "versionError expected Version 5 actual Version 6\n"},
        {"no version", "<QBFML/>", "versionError expected Version 5 actual Version 0\n"},
        {"damaged", "<QBFML versionMajor=\"5\"><Bricks>", "parserError\n"},
        {"version 4, cut off", OlderSample("4").Substring(0, 700), "parserError\n"},
        {"no bricks", "<QBFML versionMajor=\"5\"/>", "miscError Description: The file doesn't hold a whole model\n"},
        {"version 5 without materials",
         "<QBFML versionMajor=\"5\"><Bricks><Brick refID=\"0\" designID=\"7\"><Part refID=\"0\" "
         "designID=\"8\"/></Brick>"
         "</Bricks></QBFML>",
         "partError error detail missingMaterial design id 8\n"},
        {"version 4 without material", badPart4, "partError error detail notOneMaterial\n"},
        {"version 3 without material", badPart3, "partError error detail notOneMaterial\n"},
        {"no model at all", "Dear Sir or Madam", "parserError\n"},
    };
    for (const auto& c : cases) {
        StorageScene2 model;
        ModelLoaderAbstract loader(nullptr);
        EXPECT_FALSE(loader.Load(c.text, model, 0)) << c.name;
        EXPECT_EQ(DescribeErrors(loader), c.errors) << c.name;
    }
}

TEST(ModelLoaderAbstract, AFaultyEntryCostsOnlyItself) {
    const auto with4 = [](const char* parts) {
        AString text = OlderSample("4");
        text.ReplaceAll("<Group refID=\"7\">", AString("<Group refID=\"7\">") + parts);
        return text;
    };
    // The entry goes right behind `place`. With the closing bracket included, designID="1001">
    // matches the Brick tag alone, since in the Part tag more attributes follow the number.
    const auto with5 = [](const char* place, const char* entry) {
        AString text(Sample5);
        text.ReplaceAll(place, AString(place) + entry);
        return text;
    };
    // Two parts with one flexRefID and the control points 0 and 1 make one brick, so a case that
    // holds them expects the sample's two bricks and one more.
    const char* const point = "<Part refID='20' designID='3' materialID='1' flexRefID='1' controlPoint='0'/>"
                              "<Part refID='21' designID='3' materialID='1' flexRefID='1' controlPoint='1'/>";
    const struct {
        const char* name;
        AString text;
        unsigned bricks, errors;
    } cases[] = {
        {"a brick's behavior without a name", with5("designID=\"1001\">", "<Behavior/>"), 2, 1},
        {"the model's", with5("</Meta>", "<Behaviors><Behavior/><Behavior/></Behaviors>"), 2, 2},
        {"an attribute without a key",
         with5("</Meta>", "<Behaviors><Behavior BehaviorName='a'><Attribute Value='1'/></Behavior></Behaviors>"), 2, 1},
        {"a flexible part", with4(point), 3, 0},
        {"beside one that lacks a point",
         with4(
             (AString(point) + "<Part refID='22' designID='3' materialID='1' flexRefID='2' controlPoint='1'/>").Data()),
         3, 1},
        {"beside one that is half in an assembly",
         with4((AString(point) + "<Part refID='22' designID='3' materialID='1' flexRefID='2' controlPoint='0'/>"
                                 "<Part refID='23' designID='3' materialID='1' flexRefID='2' controlPoint='1' "
                                 "assemblyID='2001' assemblyRefID='3'/>")
                   .Data()),
         3, 1},
        {"behind a point with a wild number",
         with4((AString("<Part refID='22' designID='3' materialID='1' flexRefID='2' controlPoint='4000'/>") + point)
                   .Data()),
         3, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        StorageScene2 model;
        ModelLoaderAbstract loader(nullptr);
        // An error in one entry makes Load return false, but the model is filled in all the same,
        // so the brick counts below are checked in both outcomes.
        EXPECT_EQ(loader.Load(c.text, model, 0), c.errors == 0);
        EXPECT_EQ(loader.errorCount, c.errors) << DescribeErrors(loader);
        EXPECT_EQ(loader.errorMask & ~ModelLoader::PartErrorCode, 0u) << "what makes a whole file unusable";
        EXPECT_EQ(model.bricks.Size(), c.bricks);
        // Holds whichever brick comes last: the assembly 2001 and the flexible brick have two
        // parts each.
        EXPECT_EQ(model.bricks.Back()->parts.Size(), 2u);
    }
}

TEST(ModelLoaderAbstract, LoadsFiles) {
    MemoryFolder folder;
    folder.Write("gate.qbfml", Sample5);
    folder.Write("empty.qbfml", "");
    StorageScene2 model;
    ModelLoaderAbstract loader(nullptr);
    EXPECT_TRUE(loader.LoadFile(folder.GetPath("gate.qbfml"), model, 0));
    EXPECT_EQ(model.bricks.Size(), 2u);
    EXPECT_FALSE(loader.LoadFile(folder.GetPath("empty.qbfml"), model, 0));
    // An empty file gets a description of its own instead of the parser's.
    EXPECT_EQ(DescribeErrors(loader), "unknown error detail empty\n");
    EXPECT_FALSE(loader.LoadFile(folder.GetPath("none.qbfml"), model, 0));
    EXPECT_EQ(loader.errorMask, 1u);
    EXPECT_GT(DescribeErrors(loader).Find("none.qbfml"), 0);
}

// Whatever is cut off or turned round: an answer, no crash, and never a model that the next save would destroy.
TEST(ModelLoaderAbstract, SurvivesDamagedFiles) {
    for (const AString& whole : {AString(Sample5), OlderSample("4"), OlderSample("3")}) {
        // Stops one short of the whole length: even without its last character the root isn't
        // closed, so each of these texts has to fail.
        for (unsigned length = 0; length < whole.Length(); ++length) {
            StorageScene2 model;
            EXPECT_FALSE(ModelLoaderAbstract(nullptr).Load(whole.Substring(0, length), model, 0)) << length;
        }
        for (unsigned place = 0; place < whole.Length(); ++place) {
            AString damaged = whole;
            // Flips two bits, which keeps much of the text readable: '4' becomes '1', a double
            // quote an apostrophe and '<' the digit 9. A changed letter in a name may do no harm,
            // hence no fixed outcome.
            damaged.GetBuffer()[place] ^= 5;
            StorageScene2 model;
            // Describe expects the saver to accept the model, which is the real check for a
            // damaged file that still loads.
            if (ModelLoaderAbstract(nullptr).Load(damaged, model, 0))
                Describe(model);
        }
    }
}

TEST(ModelLoaderAbstract, OnlyAGuideMayBeNestedBeyondReason) {
    // The 5,000 opening tags come before the first closing tag, so the steps lie inside one
    // another and not side by side.
    AString steps;
    for (const char* tag : {"<Step>deep", "</Step>"})
        for (int i = 0; i < 5000; ++i)
            steps += tag;
    for (const AString& whole : {AString(Sample5), OlderSample("4")}) {
        // Gives 0 for a refused load, which can't be mistaken for success, since the plain sample
        // has bricks.
        const auto countBricks = [&](const char* section) {
            AString text = whole;
            text.ReplaceAll("</QBFML>", AString("<BuildingInstructions/><") + section + "><BuildingInstruction>" +
                                            steps + "</BuildingInstruction></" + section + "></QBFML>");
            StorageScene2 model;
            return ModelLoaderAbstract(nullptr).Load(text, model, 0) ? model.bricks.Size() : 0;
        };
        StorageScene2 plain;
        ASSERT_TRUE(ModelLoaderAbstract(nullptr).Load(whole, plain, 0));
        EXPECT_EQ(countBricks("BuildingInstructions"), plain.bricks.Size());
        EXPECT_EQ(countBricks("Other"), 0u);
    }
}

TEST(ModelLoaderAbstract, RefusesWhatAsksForTooMuch) {
    const auto withPart = [](const char* part) {
        return AString("<QBFML versionMajor=\"4\"><Scene><Model><Group>") + part + "</Group></Model></Scene></QBFML>";
    };
    AString deep5 = "<QBFML versionMajor=\"5\"><Bricks/><GroupSystems><GroupSystem>",
            deep4 = "<QBFML versionMajor=\"4\">";
    // The tags are never closed. A reader that called itself for each level could use up its stack
    // before it reached the end of the text and found that out.
    for (int i = 0; i < 100000; ++i) {
        deep5 += "<Group>";
        deep4 += "<Step>";
    }
    // Numbers that serve as places in an array: 4,000,000,000 would ask for that many entries, and
    // -1 taken as unsigned for 4,294,967,295. In the fourth case two parts claim the same control
    // point of one flexible part.
    const AString cases[] = {
        withPart("<Part refID=\"1\" designID=\"1\" materialID=\"1\"><SubMaterial surfaceID=\"-1\" "
                 "materialID=\"2\"/></Part>"),
        withPart("<Part refID=\"1\" designID=\"1\" materialID=\"1\"><Decoration surfaceID=\"4000000000\" "
                 "decorationID=\"2\"/>"
                 "</Part>"),
        withPart("<Part refID=\"1\" designID=\"1\" materialID=\"1\" flexRefID=\"1\" controlPoint=\"4000000000\"/>"),
        withPart("<Part refID=\"1\" designID=\"1\" materialID=\"1\" flexRefID=\"1\" controlPoint=\"0\"/>"
                 "<Part refID=\"2\" designID=\"1\" materialID=\"1\" flexRefID=\"1\" controlPoint=\"0\"/>"),
        deep5,
        deep4,
    };
    for (const AString& text : cases) {
        StorageScene2 model;
        ModelLoaderAbstract loader(nullptr);
        // Cuts the message short, as the deep texts run to 600,000 characters and more.
        EXPECT_FALSE(loader.Load(text, model, 0)) << text.Substring(0, 200);
        EXPECT_FALSE(loader.errors.IsEmpty());
    }
}
