#include "Foundation/Version.h"
#include "Support/IsNear.h"

namespace PLOQ {
TEST(Version, ReadsAndWritesItsText) {
    const struct {
        const char* text;
        Version version;
        bool isValid;
        unsigned end;
        const char* written;
    } cases[] = {
        {"3", {3, 0, 0, 0}, true, 1, "3"},
        {"2.1", {2, 1, 0, 0}, true, 3, "2.1"},
        {"1.0.0.4", {1, 0, 0, 4}, true, 7, "1.0.0.4"},
        {"1.0.3.0", {1, 0, 3, 0}, true, 7, "1.0.3"},
        {"1.2a", {1, 2, 0, 0}, true, 3, "1.2"},
        {"1.2.3.4.5", {1, 2, 3, 4}, true, 7, "1.2.3.4"},
        {"1.", {1, 0, 0, 0}, false, 2, "1"},
        {"", {0, 0, 0, 0}, false, 0, "0"},
    };
    for (const auto& c : cases) {
        Version version;
        unsigned pos = 0;
        EXPECT_EQ(Version::Parse(c.text, pos, version), c.isValid) << c.text;
        EXPECT_EQ(pos, c.end) << c.text;
        EXPECT_EQ(version, c.version) << c.text;
        String written;
        version.ToString(written);
        EXPECT_EQ(written, c.written);
    }
    EXPECT_LT((Version{1, 2}), (Version{1, 2, 0, 1}));
    EXPECT_GT((Version{1, 2}), (Version{1, 1, 9, 9}));
}
}
