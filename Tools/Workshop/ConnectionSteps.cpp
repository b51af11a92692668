/*
 * Turns single steps of a description into joints, lines, sockets and collision volumes on a
 * workbench. The table at the end pairs the name of a step with its function, which takes the
 * words off the step, builds a placement from them and hands the result to the bench. Words are
 * used up as they are read, so the order of the reads is the order in which people must write
 * them.
 */
#include "Workshop/Directions.h"
#include "Workshop/Fittings.h"

// Connections without a shape of their own. Every step begins with the connection's type.
namespace PLOQ::Workshop {
static void Hinge(Workbench& bench, Step& step) {
    Workbench::Attributes attributes{{"type", std::to_string(step.Whole())}};
    const Placement joint = ReadJoint(step);
    // Has takes the word out of the step, so this must come before HasMore: an "oriented" left
    // there would be read as the first limit and fail as a number.
    if (step.Has("oriented"))
        attributes.emplace_back("oriented", "1");
    if (step.HasMore()) {
        // Limits are written in degrees and stored in radians: 0 90 gives LimMin 0 and LimMax
        // 1.570796, and for the other side -1.570796 and 0.
        const double low = step.Number() * Pi / 180, high = step.Number() * Pi / 180;
        attributes.emplace_back("LimMin", NumberText(low));
        attributes.emplace_back("LimMax", NumberText(high));
        // Met from the other side, the same hinge turns the other way.
        attributes.emplace_back("FlipLimMin", NumberText(-high));
        attributes.emplace_back("FlipLimMax", NumberText(-low));
    }
    bench.Connect("Hinge", joint, std::move(attributes));
}

static void BallJoint(Workbench& bench, Step& step) {
    const std::string type = std::to_string(step.Whole());
    bench.Connect("Ball", Placement::At(step.Place()), {{"type", type}});
}

static void Fixed(Workbench& bench, Step& step) {
    const std::string type = std::to_string(step.Whole());
    const Placement joint = ReadJoint(step);
    bench.Connect("Fixed", joint, {{"type", type}, {"axes", step.Has("turns") ? "1" : "0"}});
}

static void Line(Workbench& bench, Step& step) {
    const int type = step.Whole();
    const Placement along = ReadLine(step);
    const double length = step.Number();
    bench.Connect("Axel", along, LineAttributes(type, length, step.Has("startcapped"), step.Has("endcapped")));
}

// Runs in the first direction; the second is its upper side.
static void Rail(Workbench& bench, Step& step) {
    const int type = step.Whole();
    // Read from left to right: the place, the direction of the run, the upper side. The run
    // becomes -z, and x follows from y and z.
    const Vec place = step.Place(), z = -ReadDirection(step), y = ReadDirection(step);
    bench.Connect("Rail", {Cross(y, z), y, z, place}, LineAttributes(type, step.Number()));
}

static void Slider(Workbench& bench, Step& step) {
    const int type = step.Whole();
    const Placement joint = ReadJoint(step);
    const double length = step.Number();
    bench.Connect("Slider", joint, LineAttributes(type, length, step.Has("startcapped"), step.Has("endcapped")));
}

// Places that take knobs, in a hollow that another step has made.
static void Sockets(Workbench& bench, Step& step) {
    const FaceGrid grid(step);
    const Placement first = Placement::At(step.Place());
    ConnectFace(bench, grid, first, step.Has("open") ? FaceKind::OpenUnderside : FaceKind::Underside);
}

static void Volume(Workbench& bench, Step& step) {
    const Placement along = ReadLine(step);
    const double length = step.Number(), radius = step.Number();
    bench.AddVolume(MakeCapsule(along, length, radius));
}

static void Block(Workbench& bench, Step& step) {
    const Vec low = step.Place(), high = step.Place();
    // Negated as a whole, so that equal coordinates fail too, and so does a "nan", which compares
    // as false with everything.
    if (!(low.x < high.x && low.y < high.y && low.z < high.z))
        step.Fail("the first corner must be the lower one in x, y and z");
    AddBlock(bench, low, high);
}

const StepTable ConnectionSteps = {
    {"hinge", Hinge},   {"joint", BallJoint}, {"fixed", Fixed}, {"line", Line},     {"rail", Rail},
    {"slider", Slider}, {"sockets", Sockets}, {"block", Block}, {"volume", Volume},
};
}
