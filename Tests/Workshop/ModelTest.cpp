/*
 * Reads short model descriptions against a small catalogue and checks where the bones of the
 * bricks come to lie, or which message a wrong text gives. The catalogue is built once for all the
 * tests here, and they only read it. Read wraps each text in a group and returns that group's
 * bricks. Positions are compared in the lengths of the designs, where a column or row is 0.8 and a
 * low body is 0.32 high.
 */
#include "Workshop/Model.h"
#include <fstream>
#include <gtest/gtest.h>

using namespace PLOQ::Workshop;
namespace fs = std::filesystem;

namespace {
// A catalogue of a brick, a lid that swings on a box, and a string of three bones.
class ModelDescription : public testing::Test {
protected:
    // Runs once before the first test. The streams close at the end of their statements, so the
    // files are complete when the catalogue reads them.
    static void SetUpTestSuite() {
        const fs::path content = fs::path(testing::TempDir()) / "ModelDescription";
        fs::create_directories(content / "Designs");
        std::ofstream(content / "Materials.txt") << "1: 255 255 255\n21: 180 0 0\n";
        std::ofstream(content / "Decorations.txt") << "";
        std::ofstream(content / "Designs/All.txt") << "1010 Brick: brick 4 2\n"
                                                      "1011 Box: box 0 0 0 1 1 1; hinge 16 0 1 0 right up 0 90\n"
                                                      "1012 Lid: box 0 0 0 1 0.1 1; hinge 17 0 0 0 right up\n"
                                                      "1013 String: bones 3 0 0 0 1 0 0; show rod 0 0 0 right 2 0.1\n";
        std::ofstream(content / "Assemblies.txt") << "9090 Chest:\n  1011 1\n  1012 1 on 1 Hinge 16\n";
        catalogue = new Catalogue(content);
    }
    static void TearDownTestSuite() { delete catalogue; }

    static std::vector<Model::Brick> Read(const std::string& text) {
        const std::string path = testing::TempDir() + "Example.txt";
        std::ofstream(path) << "group All\n" << text;
        return ReadModel(path, *catalogue).groups.at(0).bricks;
    }
    static void ExpectNear(Vec place, Vec expected) {
        EXPECT_LT(Length(place - expected), 1e-9) << place.x << ' ' << place.y << ' ' << place.z;
    }

    static const Catalogue* catalogue;
};
const Catalogue* ModelDescription::catalogue;
}

TEST_F(ModelDescription, CountsFromTheLeftmostRearmostKnob) {
    // Wherever the front looks, the brick covers the columns from 2 and the rows from 1.
    const struct {
        const char* facing;
        Vec origin;
    } cases[] = {
        {"", {1.6, 0.96, 0.8}},
        {"right", {1.6, 0.96, 3.2}},
        {"back", {4.0, 0.96, 1.6}},
        {"left", {2.4, 0.96, 0.8}},
    };
    for (const auto& c : cases) {
        // A failure is reported inside ExpectNear, and this adds which facing it was.
        SCOPED_TRACE(c.facing);
        ExpectNear(Read("1010 21 2 3 1 " + std::string(c.facing)).at(0).parts[0].bones[0].origin, c.origin);
    }
}

TEST_F(ModelDescription, RepeatsInFrames) {
    const std::vector<Model::Brick> bricks = Read("frame 10 0 0 y 90\nrepeat 2 0 3 0 repeat 3 4 0 0 1010 1 0 0 0\n");
    // Two times three bricks, the inner repeat running fastest. The last one is 8 columns along
    // and 3 up in the frame. The frame starts at column 10, or 8.0, and its turn leads the 8
    // columns to z = -6.4.
    ASSERT_EQ(bricks.size(), 6u);
    // The row runs to the frame's right, which is the back.
    ExpectNear(bricks[5].parts[0].bones[0].origin, {8, 0.96, -6.4});
}

TEST_F(ModelDescription, MovesJoints) {
    // The lid's front goes up.
    const Model::Brick chest = Read("9090 - 0 0 0\n  part 2 21 turned=90\n").at(0);
    EXPECT_EQ(chest.parts[1].material, 21);
    ExpectNear(chest.parts[1].bones[0].Point({0, 0, 1}), {0, 2, 0});

    // Half way between its bones the string bends down.
    const Model::Brick string = Read("1013 1 0 0 0\n  bend 2 2 z -90\n").at(0);
    ExpectNear(string.parts[0].bones[1].origin, {1, 0, 0});
    ExpectNear(string.parts[0].bones[2].origin, {1.5, -0.5, 0});

    // A lid for a box that has none, found by its name.
    const Model::Brick lid = Read("1011 1 5 0 0 name=box\n1012 21 on box Hinge 16\n").at(1);
    ExpectNear(lid.parts[0].bones[0].origin, {4, 1, 0});
}

TEST_F(ModelDescription, TellsWhereItIsWrong) {
    // The chest has two parts and the string two joints, so 3 is just too many in both.
    const struct {
        const char *text, *problem;
    } cases[] = {
        {"1010 21 0 0", "1010 21 0 0: something is missing at the end"},
        {"99 21 0 0 0", "99 21 0 0 0: there is no such design"},
        {"1010 7 0 0 0", "1010 7 0 0 0: there is no colour \"7\""},
        {"1010 1 0 0 0 with=501", "1010 1 0 0 0 with=501: no surface takes that picture"},
        {"1010 1 on box knobs", "1010 1 on box knobs: no brick above has the name \"box\""},
        {"1011 1 0 0 0 name=a\n1010 1 on a Hinge 16", "1010 1 on a Hinge 16: this brick has nothing that fits there"},
        {"9090 - 0 0 0\n  part 3 21", "part 3 21: expected \"part\" and the number of one"},
        {"1013 1 0 0 0\n  bend 1 3 z 10",
         "bend 1 3 z 10: expected \"bend\" and the numbers of the first and last joint that bend"},
        {"frame 0 0 0\n  part 1 21", "an indented line belongs below a brick"},
    };
    for (const auto& c : cases) {
        std::string problem;
        try {
            (void)Read(c.text);
        } catch (const DescriptionError& error) {
            problem = error.what();
        }
        const int line = std::string(c.text).find('\n') == std::string::npos ? 2 : 3;
        EXPECT_EQ(problem, "Example.txt:" + std::to_string(line) + ": " + c.problem);
    }
}
