/*
 * Carries out the steps that make plain shapes, run another step in a changed setting, or set
 * properties of the design. ShapeSteps maps a step's word to its function, which reads its
 * arguments from the Step in the order they are written and then acts on the Workbench. Shapes end
 * in AddOrCut, while steps such as Cut, Show and Repeat change `isCutting`, `layer` or `frame`,
 * hand the rest of the step back to the bench, and then reset what they changed.
 */
#include "Workshop/Directions.h"
#include "Workshop/Workbench.h"

// Plain shapes, what can be done with another step, and settings of the design.
namespace PLOQ::Workshop {
static void AddOrCut(Workbench& bench, const Solid& solid) {
    bench.isCutting ? bench.Cut(solid) : bench.Add(solid);
}

static void AddBox(Workbench& bench, Step& step) {
    // The box gathers both places, so any two opposite corners will do, in either order.
    Box box;
    box.Add(step.Place());
    box.Add(step.Place());
    AddOrCut(bench, MakeBox(box.low, box.high));
}

static void Prism(Workbench& bench, Step& step) {
    const std::string axis = step.Word();
    if (axis != "x" && axis != "y" && axis != "z")
        step.Fail("a prism runs along x, y or z");
    // Read into variables first, because C++ does not fix the order in which the arguments of a
    // call are evaluated.
    const double from = step.Number(), to = step.Number();
    AddOrCut(bench, MakePrismAlong(axis[0], step.Outline(), from, to));
}

static void Turned(Workbench& bench, Step& step) {
    const Placement along = ReadLine(step);
    AddOrCut(bench, MakeTurned(step.Outline()).Placed(along));
}

static void Rod(Workbench& bench, Step& step) {
    const Placement along = ReadLine(step);
    const double length = step.Number(), radius = step.Number();
    AddOrCut(bench, MakeRod(0, length, radius).Placed(along));
}

static void Ball(Workbench& bench, Step& step) {
    const Vec place = step.Place();
    const double r = step.Number();
    // Half a circle made of two rounded corners. Each turns by 90 degrees, so its arc begins r
    // before the corner and ends r after it: with r = 1, from (0, -1) to (1, 0) and on to (0, 1),
    // with no straight side left between.
    const std::vector<Corner> half{{0, -r, 0}, {r, -r, r}, {r, r, r}, {0, r, 0}};
    AddOrCut(bench, MakeTurned(half).Placed(Placement::At(place)));
}

static void Pipe(Workbench& bench, Step& step) {
    const double radius = step.Number();
    AddOrCut(bench, MakePipe(step.Path(), radius, static_cast<int>(step.Option("pieces", 1.0))));
}

static void Cut(Workbench& bench, Step& step) {
    // AddOrCut looks at this flag, so it must stay set until the inner step is done.
    bench.isCutting = true;
    bench.Do(step.Rest());
    bench.isCutting = false;
}

static void DoOnLayer(Workbench& bench, Step& step, Workbench::Layer layer) {
    bench.layer = layer;
    bench.Do(step.Rest());
    bench.layer = Workbench::SkinAndBumper;
}

static void Show(Workbench& bench, Step& step) {
    DoOnLayer(bench, step, Workbench::SkinOnly);
}

static void Bump(Workbench& bench, Step& step) {
    DoOnLayer(bench, step, Workbench::BumperOnly);
}

static void Repeat(Workbench& bench, Step& step) {
    const int count = step.Whole();
    const Vec stride = step.Place();
    const Step repeated = step.Rest();
    const Placement start = bench.frame;
    for (int i = 0; i < count; ++i) {
        // Counted from `start` each time, not from the last copy. The first copy stays in place:
        // three copies with a stride of 2 stand at 0, 2 and 4.
        bench.frame = start * Placement::At(stride * i);
        bench.Do(repeated);
    }
    bench.frame = start;
}

static void Around(Workbench& bench, Step& step) {
    const int count = step.Whole();
    const double x = step.Number(), z = step.Number();
    const Step repeated = step.Rest();
    const Placement start = bench.frame;
    for (int i = 0; i < count; ++i) {
        // Read from the right: the axis through x and z moves to the origin, the turn happens
        // there, and the axis moves back. Four copies stand at 0, 90, 180 and 270 degrees.
        bench.frame =
            start * Placement::At({x, 0, z}) * Placement::Turn(Up, 360.0 * i / count) * Placement::At({-x, 0, -z});
        bench.Do(repeated);
    }
    bench.frame = start;
}

static void Frame(Workbench& bench, Step& step) {
    // Replaces the earlier frame instead of adding to it; without arguments the step just resets
    // it.
    bench.frame = {};
    if (step.HasMore())
        bench.frame = Placement::At(step.Place());
    while (step.HasMore()) {
        const std::string turn = step.Word();
        if (turn != "x" && turn != "y" && turn != "z")
            step.Fail("a frame turns about x, y or z");
        const Vec axis = turn == "x" ? Right : turn == "y" ? Up : Front;
        // Multiplied from the right, so each turn is about the axes as the turns before it left
        // them.
        bench.frame = bench.frame * Placement::Turn(axis, step.Number());
    }
}

static void Surface(Workbench& bench, Step& step) {
    const int surface = step.Whole();
    const Vec direction = ReadDirection(step);
    // Without groups the setting applies everywhere; with them, only within the box around the
    // given places, whose radii play no part.
    Box box = Box::Everywhere();
    if (!step.Groups().empty()) {
        box = {};
        for (const Bend& corner : step.Path())
            box.Add(corner.place);
    }
    bench.design.skin.SetSurface(surface, direction, step.Option("within", 1.0), box);
}

static void Camera(Workbench& bench, Step& step) {
    const double latitude = step.Number(), longitude = step.Number();
    // Written in degrees, kept in radians: 90 becomes about 1.571.
    bench.design.camera = {latitude * Pi / 180, longitude * Pi / 180};
}

static void Alias(Workbench& bench, Step& step) {
    // A later alias step replaces the word of an earlier one.
    bench.design.annotations["aliases"] = step.Word();
}

// The functions above are static, so a step can be reached only through its entry here.
const StepTable ShapeSteps = {
    {"box", AddBox},    {"prism", Prism}, {"turned", Turned},   {"rod", Rod},       {"ball", Ball},
    {"pipe", Pipe},     {"cut", Cut},     {"show", Show},       {"bump", Bump},     {"repeat", Repeat},
    {"around", Around}, {"frame", Frame}, {"surface", Surface}, {"camera", Camera}, {"alias", Alias},
};
}
