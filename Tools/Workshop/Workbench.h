#pragma once
#include "Workshop/Description.h"
#include "Workshop/Design.h"
#include <functional>

namespace PLOQ::Workshop {
// Where one design is made. The steps of its description (see Content/README.md) call these operations.
class Workbench {
public:
    using Attributes = std::vector<std::pair<std::string, std::string>>;
    enum Layer { SkinAndBumper, SkinOnly, BumperOnly };

    explicit Workbench(Design& newDesign) : design(newDesign) {}

    // Carries out one step. Throws a DescriptionError when there is something wrong with it.
    void Do(Step);

    // Shapes stand in the frame. Layers: what people see, and what other bricks bump into.
    void Add(const Solid&, Layer = SkinAndBumper);
    void Cut(const Solid&, Layer = SkinAndBumper);
    // For things that touch the rest in whole faces at most, and that no brick should bump into: knobs, tubes.
    // The piece tells where they are and what covers them.
    void Attach(const Solid&, Piece);
    void AddVolume(CollisionVolume);
    // Belongs to the bone at its middle, which is seen from its own frame.
    void Connect(std::string element, const Placement&, Attributes, std::string cells = {}, Vec middle = {});

    Design& design;
    Placement frame;
    // What the steps "cut", "show" and "bump" set for the step behind them.
    Layer layer = SkinAndBumper;
    bool isCutting = false;
};

// What can stand at the beginning of a step. To add one, add a row to the table that it belongs to.
using StepTable = std::map<std::string, std::function<void(Workbench&, Step&)>>;
extern const StepTable ShapeSteps, BodySteps, FittingSteps, ConnectionSteps;

// All designs of a description file.
std::vector<Design> ReadDesigns(const std::string& path);
}
