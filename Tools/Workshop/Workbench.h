#pragma once
#include "Workshop/Description.h"
#include "Workshop/Design.h"

namespace PLOQ::Workshop {
// Where a face with knobs looks, and the way its grid runs: x to the right of somebody who looks at it, z down.
// "up" has x to the right and z to the viewer, as on the ground.
Placement FacingTowards(const std::string& direction, const Step&);

// Carries out the steps of one design; Content/README.md lists them. Everything stands in the frame that the last
// "frame" step has set.
class Workbench {
public:
    explicit Workbench(Design& newDesign) : design(newDesign) {}
    void Do(Step);

private:
    using Attributes = std::vector<std::pair<std::string, std::string>>;
    enum class Layer { Both, Skin, Bumper };

    bool DoOnOtherStep(Step&);
    bool DoShape(Step&);
    bool DoFamily(Step&);
    bool DoFeature(Step&);
    bool DoConnection(Step&);
    bool DoSetting(Step&);

    void Add(const Solid&, Layer = Layer::Both);
    void Cut(const Solid&, Layer = Layer::Both);
    // For things that touch the rest in whole faces at most, and that no brick should bump into.
    void Attach(const Solid&);
    void Connect(std::string element, const Placement&, Attributes, std::string cells = {});
    void AddVolume(CollisionVolume);

    // Families: whole bodies from a few numbers.
    void MakeBody(int columns, int rows, double height);
    void MakeSlope(Step&);
    void MakeArch(Step&);
    void MakeRoundBrick(Step&);
    void MakeHoleBrick(Step&);
    void MakeBeam(Step&);

    // Features: a shape and its connection in one. `along` has its y axis where the thing runs.
    void AddKnobs(int columns, int rows, const Placement& firstKnob, double radius, bool isHollow);
    void AddUnderside(int columns, int rows, Vec first, double depth, bool isRound = false);
    void AddTubes(int columns, int rows, Vec first, double height, double within);
    void ConnectUnderside(int columns, int rows, Vec first);
    void AddPinHole(const Placement& along, double length, bool hasRim);
    void AddCrossHole(const Placement& along, double length);
    void AddAxle(const Placement& along, double length);
    void AddPin(const Placement& along, double length);
    void AddBar(const Placement& along, double length);
    void AddClip(const Placement& along, double length);
    void MakeBones(Step&);

    Design& design;
    Placement frame;
    Layer layer = Layer::Both;
    bool isCutting = false;
};

// All designs of a description file.
std::vector<Design> ReadDesigns(const std::string& path);
}
