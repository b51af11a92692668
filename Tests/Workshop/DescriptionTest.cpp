/*
 * Feeds small description files to the readers of designs, assemblies and whole catalogues, and
 * compares what they say with the exact message expected. Every text is written to gtest's
 * temporary folder first, because the readers take paths. An empty problem means that the text was
 * accepted. One test goes further and checks where a part ends up when it is attached to another.
 */
#include "Workshop/Catalogue.h"
#include <fstream>
#include <gtest/gtest.h>

using namespace PLOQ::Workshop;

namespace {
// What goes wrong with a description file of that text, or nothing.
std::string ProblemWith(const std::string& text) {
    const std::string path = testing::TempDir() + "Example.txt";
    // The stream is a temporary, so the file is written and closed before it is read in the next
    // statement.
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
    // Messages begin with the file's name without its folder, then the line, counted from 1: the
    // extra word in the second line of its text gives "Example.txt:2". Most of them then quote the
    // step as it was written. The first case also covers a comment after # and steps that go on in
    // an indented line.
    const struct {
        const char *name, *text, *problem;
    } cases[] = {
        {"fine", "group 201 Bricks\n1001 Brick: brick 2 1 # long\n  knobs 1 1 0 2 0\n", ""},
        {"no such step", "1001 Brick: brik 2 1", "Example.txt:1: brik 2 1: there is no such step"},
        {"a number is missing", "1001 Brick: brick 2", "Example.txt:1: brick 2: something is missing at the end"},
        {"a word too many", "1001 Brick:\n  brick 2 1 high",
         "Example.txt:2: brick 2 1 high: \"high\" is not expected here"},
        {"an unknown option", "1001 Brick: brick 2 1 hight=3",
         "Example.txt:1: brick 2 1 hight=3: there is no option \"hight\" here"},
        {"no number", "1001 Brick: brick two 1", "Example.txt:1: \"two\" is not a number"},
        {"an open parenthesis", "1001 Brick: prism z 0 1 (0 0 1 1",
         "Example.txt:1: prism z 0 1 (0 0 1 1: a parenthesis is not closed"},
        {"no name", "1001: brick 2 1", "Example.txt:1: expected \"group NUMBER\" or \"NUMBER NAME: STEPS\""},
        {"no such shape", "1001 Brick: prism z 0 1 (0 0) (1 1)",
         "Example.txt:1: prism z 0 1 (0 0) (1 1): an outline needs three corners and an area"},
        {"a line by itself", "brick 2 1", "Example.txt:1: expected \"group NUMBER\" or \"NUMBER NAME: STEPS\""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ProblemWith(c.text), c.problem) << c.name;
}

TEST(Description, PutsPartsTogetherByTheirConnections) {
    const std::string folder = testing::TempDir();
    // The frame's hinge is at (1, 0, 1) with the directions up and right, the leaf's at its own
    // origin with up and front. Joining them puts the leaf's origin at (1, 0, 1) and turns it
    // about the upward axis until its front, (0, 0, 1), has become (1, 0, 0).
    std::ofstream(folder + "Parts.txt") << "1 Frame: box 0 0 0 1 1 1; hinge 16 1 0 1 up right\n"
                                           "2 Leaf: box 0 0 0 1 1 1; hinge 17 0 0 0 up front\n";
    std::map<int, Design> designs;
    // ReadAssemblies looks designs up by their number.
    for (Design& design : ReadDesigns(folder + "Parts.txt"))
        designs[design.id] = design;
    std::ofstream(folder + "Whole.txt") << "9 Door:\n  1 21\n  2 1 on 1 Hinge 16\n";
    const Assembly door = ReadAssemblies(folder + "Whole.txt", designs).at(0);
    // The leaf's front must come to look to the right.
    const Placement leaf = door.parts.at(1).place;
    EXPECT_NEAR(Length(leaf.origin - Vec{1, 0, 1}), 0, 1e-9);
    EXPECT_NEAR(Length(leaf.Direction({0, 0, 1}) - Vec{1, 0, 0}), 0, 1e-9);

    // Opening the file again replaces its text. The second leaf asks for a hinge that the first
    // has taken, and that has to throw.
    std::ofstream(folder + "Whole.txt") << "9 Door:\n  1 21\n  2 1 on 1 Hinge 16\n  2 1 on 1 Hinge 16\n";
    EXPECT_THROW((void)ReadAssemblies(folder + "Whole.txt", designs), DescriptionError);
}

// Whatever the program would pass over without a word stops the build.
TEST(Description, MustFitTheRestOfTheCatalogue) {
    namespace fs = std::filesystem;
    const fs::path content = testing::TempDir() + "SmallContent";
    // The first case adds nothing and shows that the basic content is accepted, so each later
    // problem comes from the added text alone. What is wrong with a line of materials or
    // decorations is reported with file and line. What is wrong with a finished design or assembly
    // is reported with its number and name.
    const struct {
        const char *file, *added, *problem;
    } cases[] = {
        {"Designs/Bricks.txt", "", ""},
        {"Designs/Bricks.txt", "190 Cube: box 0 0 0 1 1 1", "design 190, Cube: designs have numbers from 1000 to 8999"},
        {"Designs/Bricks.txt", "1001 Cube: box 0 0 0 1 1 1", "design 1001, Cube: Tile has the same number"},
        {"Assemblies.txt", "9001 Pair:\n  1001 7", "assembly 9001, Pair: there is no colour 7"},
        {"Assemblies.txt", "9001 Pair:", "assembly 9001, Pair: it has no parts"},
        {"Materials.txt", "21: 1 2 3", "Materials.txt:2: material  1 2 3: another colour has this number"},
        {"Materials.txt", "22: 1 2 300",
         "Materials.txt:2: material  1 2 300: red, green, blue and alpha go from 0 to 255"},
        {"Materials.txt", "22: 1 2 3 finish=shiny",
         "Materials.txt:2: material  1 2 3 finish=shiny: there is no finish \"shiny\""},
        {"Decorations.txt", "502 Dot: 8 8 1001.2",
         "Decorations.txt:2: picture  8 8 1001.2: there is no surface 1001.2"},
        {"Decorations.txt", "501 Dot: 8 8 1001.1",
         "Decorations.txt:2: picture  8 8 1001.1: another picture has this number"},
    };
    for (const auto& c : cases) {
        // Starts each case from the same four files, whatever the last case or a broken-off run
        // has left.
        fs::remove_all(content);
        fs::create_directories(content / "Designs");
        std::ofstream(content / "Designs/Bricks.txt") << "1001 Tile: tile 1 1\n";
        std::ofstream(content / "Assemblies.txt") << "";
        std::ofstream(content / "Materials.txt") << "21: 180 0 0\n";
        std::ofstream(content / "Decorations.txt") << "501 Smile: 8 8 1001.1\n";
        std::ofstream(content / c.file, std::ios::app) << c.added;
        // Stays empty if the catalogue is built without an exception.
        std::string problem;
        try {
            const Catalogue catalogue(content);
        } catch (const std::exception& thrown) {
            problem = thrown.what();
        }
        EXPECT_EQ(problem, c.problem);
    }
    fs::remove_all(content);
}
