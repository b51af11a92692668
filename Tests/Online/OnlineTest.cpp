/*
 * Checks the text form of collection sets and the search of an update list for files newer than
 * the installed version, here 5. Each list is written to a folder in memory and loaded, and the
 * result is flattened into one string to compare with the table.
 */
#include "Foundation/TextConversion.h"
#include "Online/BrickVersionLoaderXML.h"
#include "Online/Collections.h"
#include "Support/MemoryFolder.h"

namespace PLOQ {
TEST(Collections, ComeBackWithTheFirstNumberOfTheirVersions) {
    // Of A|7 and a|7 one remains, as case doesn't count; 2.5 is cut to 2, while a missing number
    // and x both become 0.
    EXPECT_TRUE(CollectionSetToText(CollectionSetFromText("b|2.5,A|7,C,d|x,a|7")) == "A|7,b|2,C|0,d|0");
    EXPECT_TRUE(CollectionSetFromText("").empty());
}

TEST(BrickVersionLoaderXML, FindsTheNewerSets) {
    const auto set = [](const char* attributes, const char* inside) {
        return std::string("<BrickSet ") + attributes + ">" + inside + "</BrickSet>";
    };
    const std::string six = set("version='6' fullUpdate='yes'", "<File name='six'/>");
    const std::string seven = set("version='7' fullUpdate='perhaps'", "<File name='seven'/>");
    // A full update clears what was found before it: seven then six leaves six alone, six then
    // seven keeps both. The value "perhaps" doesn't make a full update.
    const struct {
        const char* name;
        std::string sets;
        const char* found;
    } cases[] = {
        {"the installed one", set("version='5'", "<File name='a'/>"), ""},
        {"the last file counts", set("version='5.0.0.1'", "<File name='a'/><File name='b'/>"), "b "},
        {"after a full update", six + seven, "six seven full"},
        {"before a full update", seven + six, "six full"},
        {"inside the unknown", set("version='6'", "<X><Y/><File name='a'/></X>"), ""},
        {"names that lead elsewhere", set("version='6'", "<File name='../a'/><File name='a\\b'/><File name=''/>"), ""},
    };
    for (const auto& c : cases) {
        MemoryFolder folder;
        folder.Write("list.xml", ("<BrickSets>" + c.sets + "</BrickSets>").c_str());
        BrickUpdates updates;
        ASSERT_TRUE(BrickVersionLoaderXML::Load(*folder.Get().OpenFile("list.xml", FileAccess::Reading), {5}, updates));
        String found;
        for (const auto& [version, file] : updates.files)
            found += file + " ";
        EXPECT_TRUE(found + (updates.isFullUpdate ? "full" : "") == c.found) << c.name;
    }
}
}
