#pragma once
#include "Workshop/Catalogue.h"

namespace PLOQ::Workshop {
// A model that a text file in Content/Models describes, with everything where it stands in the world.
struct Model {
    struct Part {
        int design = 0, material = 0;
        std::map<int, int> decorations; // by surface
        std::vector<Placement> bones;
    };
    struct Brick {
        int design = 0;
        std::string place; // the line that describes it
        std::vector<Part> parts;
    };
    struct Group {
        std::string name;
        std::vector<Brick> bricks;
    };
    std::vector<Group> groups;
    // From where it looks best, in degrees: how high above the horizon, and how far to the right of its front.
    double latitude = 25, longitude = 30;
};

// Throws a DescriptionError at the first mistake.
Model ReadModel(const std::string& path, const Catalogue&);
}
