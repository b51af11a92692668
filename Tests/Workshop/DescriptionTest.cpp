#include "Workshop/Catalogue.h"
#include <fstream>
#include <gtest/gtest.h>

using namespace PLOQ::Workshop;

namespace {
// What goes wrong with a description file of that text, or nothing.
std::string ProblemWith(const std::string& text) {
    const std::string path = testing::TempDir() + "Example.txt";
    std::ofstream(path) << text;
    try {
        (void)ReadDesigns(path);
    } catch (const std::exception& problem) {
        return problem.what();
    }
    return "";
}
}

TEST(Description, TellsWhereItIsWrong) {
    const struct {
        const char *name, *text, *problem;
    } cases[] = {
        {"fine",                "group 201 Bricks\n1001 Brick: brick 2 1 # long\n  knobs 1 1 0 2 0\n", ""                                                                  },
        {"no such step",        "1001 Brick: brik 2 1",                                                "Example.txt:1: brik 2 1: there is no such step"                    },
        {"a number is missing", "1001 Brick: brick 2",                                                 "Example.txt:1: brick 2: something is missing at the end"           },
        {"a word too many",     "1001 Brick:\n  brick 2 1 high",
         "Example.txt:2: brick 2 1 high: \"high\" is not expected here"                                                                                                    },
        {"an unknown option",   "1001 Brick: brick 2 1 hight=3",
         "Example.txt:1: brick 2 1 hight=3: there is no option \"hight\" here"                                                                                             },
        {"no number",           "1001 Brick: brick two 1",                                             "Example.txt:1: \"two\" is not a number"                            },
        {"an open parenthesis", "1001 Brick: prism z 0 1 (0 0 1 1",
         "Example.txt:1: prism z 0 1 (0 0 1 1: a parenthesis is not closed"                                                                                                },
        {"a line by itself",    "brick 2 1",                                                           "Example.txt:1: expected \"group NUMBER\" or \"NUMBER NAME: STEPS\""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ProblemWith(c.text), c.problem) << c.name;
}

TEST(Description, PutsPartsTogetherByTheirConnections) {
    const std::string folder = testing::TempDir();
    std::ofstream(folder + "Parts.txt") << "1 Frame: box 0 0 0 1 1 1; hinge 16 1 0 1 up right\n"
                                           "2 Leaf: box 0 0 0 1 1 1; hinge 17 0 0 0 up front\n";
    std::map<int, Design> designs;
    for (Design& design : ReadDesigns(folder + "Parts.txt"))
        designs[design.id] = design;
    std::ofstream(folder + "Whole.txt") << "9 Door:\n  1 21\n  2 1 on 1 Hinge 16\n";
    const Assembly door = ReadAssemblies(folder + "Whole.txt", designs).at(0);
    // The leaf's front must come to look to the right.
    const Placement leaf = door.parts.at(1).place;
    EXPECT_NEAR(Length(leaf.origin - Vec{1, 0, 1}), 0, 1e-9);
    EXPECT_NEAR(Length(leaf.Direction({0, 0, 1}) - Vec{1, 0, 0}), 0, 1e-9);

    std::ofstream(folder + "Whole.txt") << "9 Door:\n  1 21\n  2 1 on 1 Hinge 16\n  2 1 on 1 Hinge 16\n";
    EXPECT_THROW((void)ReadAssemblies(folder + "Whole.txt", designs), DescriptionError);
}
