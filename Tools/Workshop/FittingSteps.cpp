/*
 * Turns the words of a description into fittings on a workbench. A table at the end picks a reader
 * by the step's first word; the reader takes its arguments in the order they are written and hands
 * them to a function that builds the fitting. That function changes up to three things: the skin
 * one sees, the shapes for collisions, and the connections other bricks join. Fittings along a
 * line are made in a frame of their own that starts at the origin and runs along y, then placed.
 */
#include "Workshop/Directions.h"
#include "Workshop/Fittings.h"

namespace PLOQ::Workshop {
void AddKnobs(Workbench& bench, const FaceGrid& grid, const Placement& first, double radius, KnobKind kind) {
    const bool isHollow = kind == KnobKind::Hollow;
    // The hollow of 0.16 is as wide as the bar that AddBar makes.
    const Solid knob = MakeTube(isHollow ? 0.16 : 0, radius, KnobHeight);
    // Comes before the knobs are attached, because ConnectFace may test the skin below the face,
    // and each piece needs the connection's number.
    const std::uint32_t connection =
        ConnectFace(bench, grid, first, isHollow ? FaceKind::HollowKnobs : FaceKind::Knobs);
    for (int column = 0; column < grid.columns; ++column)
        for (int row = 0; row < grid.rows; ++row) {
            if (!grid.Has(column, row))
                continue;
            const Placement foot = first * Placement::At({column * Knob, 0, row * Knob});
            Piece piece{isHollow ? Piece::HollowKnob : Piece::Knob, {}, connection, {grid.GetCell(column, row)}};
            piece.cylinders.push_back({foot.origin, foot.y, radius, KnobHeight});
            bench.Attach(knob.Placed(foot), piece);
            if (isHollow)
                bench.Connect("Axel", foot, LineAttributes(LineType::Clip, KnobHeight));
        }
}

// The first place is given by its middle, so the hollow begins 0.4 before it. A round hollow takes
// its radius and middle from the columns alone and so suits a grid with as many rows: 4 columns
// give a middle of 1.2 and a radius of 1.6 less the wall.
void AddUnderside(Workbench& bench, const FaceGrid& grid, Vec first, double depth, Hollow hollow) {
    const double radius = grid.columns * 0.4 - Wall, middle = grid.columns * 0.4 - 0.4;
    if (hollow == Hollow::Round)
        bench.Cut(MakeRod(-1, depth, radius).Placed(Placement::At(first + Vec{middle, 0, middle})));
    // Without the wall all around; where places are missing, the hollows of rows and columns run into each other.
    const auto cut = [&](int column, int row, int columns, int rows) {
        const Vec start = first + Vec{column * Knob - 0.4, 0, row * Knob - 0.4};
        // Starts 1 below the face, so that no skin stays behind across the opening.
        bench.Cut(MakeBox(start + Vec{Wall, -1, Wall}, start + Vec{columns * Knob - Wall, depth, rows * Knob - Wall}));
    };
    if (hollow == Hollow::Square && grid.IsWhole()) {
        cut(0, 0, grid.columns, grid.rows);
    } else if (hollow == Hollow::Square) {
        for (int row = 0; row < grid.rows; ++row)
            for (int column = 0, length; column < grid.columns; column += length + 1) {
                // Has answers false past the edge, which ends the last run too. For a row 1101
                // this cuts 2 places at column 0, steps over the gap to column 3 and cuts 1 there.
                for (length = 0; grid.Has(column + length, row);)
                    ++length;
                if (length > 0)
                    cut(column, row, length, 1);
            }
        // The rows alone would leave walls standing between them; the same runs down the columns
        // break through.
        for (int column = 0; column < grid.columns; ++column)
            for (int row = 0, length; row < grid.rows; row += length + 1) {
                for (length = 0; grid.Has(column, row + length);)
                    ++length;
                if (length > 0)
                    cut(column, row, 1, length);
            }
    }
    // In a round hollow, tubes that would reach its wall are left out; 1e3 sets no such bound for
    // the others.
    AddTubes(bench, grid, first, depth, hollow == Hollow::Round ? radius : 1e3);
}

void AddTubes(Workbench& bench, const FaceGrid& grid, Vec first, double height, double within, FaceKind kind) {
    // Tubes between every four knobs; in a single row pins between every two. They touch the knobs around them.
    const bool isColumn = grid.columns == 1, isRow = grid.rows == 1, hasPins = isColumn || isRow;
    // The middle between four knobs lies half a diagonal from each, between two knobs half a
    // spacing; less the knob's radius, that leaves the tube's.
    const double radius = (hasPins ? 0.4 : Knob * std::sqrt(0.5)) - KnobRadius;
    const Solid tube = MakeTube(hasPins ? 0 : KnobRadius, radius, height);
    const Vec middle{grid.columns * 0.4 - 0.4, 0, grid.rows * 0.4 - 0.4};
    Solid tubes;
    // The connection is made even where no tube fits, as under a single knob.
    Piece piece{Piece::Tubes, {}, ConnectFace(bench, grid, Placement::At(first), kind), {}};
    // A tube belongs to the place after it, so counting starts at 1 where there are neighbours: 3
    // by 2 knobs give two tubes, 1 by 3 give two pins.
    for (int column = isColumn ? 0 : 1; column < grid.columns; ++column)
        for (int row = isRow ? 0 : 1; row < grid.rows; ++row) {
            const Vec place{column * Knob - (isColumn ? 0 : 0.4), 0, row * Knob - (isRow ? 0 : 0.4)};
            // In a single row or column the offset is 0, so the same two places are just asked for
            // twice.
            const bool isBetweenAll = grid.Has(column, row) && grid.Has(column - !isColumn, row) &&
                                      grid.Has(column, row - !isRow) && grid.Has(column - !isColumn, row - !isRow);
            // A single place counts as both row and column and would otherwise get a pin in its
            // own middle.
            if (grid.columns * grid.rows > 1 && isBetweenAll && Length(place - middle) + radius < within) {
                tubes.Append(tube.Placed(Placement::At(first + place)));
                // Runs from the deep end down to the opening, as a knob's runs from its foot to
                // its free end.
                piece.cylinders.push_back({first + place + Up * height, -Up, radius, height});
            }
        }
    // Through any place that is open, one can see them all.
    for (int row = 0; row < grid.rows; ++row)
        for (int column = 0; column < grid.columns; ++column)
            if (grid.Has(column, row))
                piece.cells.push_back(grid.GetCell(column, row));
    if (!tubes.IsEmpty())
        bench.Attach(tubes, piece);
}

Workbench::Attributes LineAttributes(int type, double length, bool isStartCapped, bool isEndCapped) {
    Workbench::Attributes attributes{{"type", std::to_string(type)}, {"length", NumberText(length)}};
    if (isStartCapped)
        attributes.emplace_back("startCapped", "1");
    if (isEndCapped)
        attributes.emplace_back("endCapped", "1");
    return attributes;
}

// For collisions a hole is square: that leaves few boxes around it.
static void CutHoleForBumper(Workbench& bench, const Placement& along, double length) {
    // Half a side of 0.25 encloses the bore of 0.245, and the capsules of pins and axles, 0.2 in
    // radius, fit in with room to spare.
    bench.Cut(MakeBox({-0.25, -1, -0.25}, {0.25, length + 1, 0.25}).Placed(along), Workbench::BumperOnly);
}

void AddPinHole(Workbench& bench, const Placement& along, double length, Rim rim) {
    // The wide ends, 0.31, have room for the lip of a pin, 0.255, which is too wide for the bore.
    // With a length of 0.8 the bore runs from 0.08 to 0.72.
    const double wide = rim == Rim::Stepped ? 0.31 : 0.245, step = 0.08;
    const std::vector<Corner> half{{0, -1},
                                   {wide, -1},
                                   {wide, step},
                                   {0.245, step},
                                   {0.245, length - step},
                                   {wide, length - step},
                                   {wide, length + 1},
                                   {0, length + 1}};
    const Solid hole = rim == Rim::Stepped ? MakeTurned(half) : MakeRod(-1, length + 1, wide);
    bench.Cut(hole.Placed(along), Workbench::SkinOnly);
    CutHoleForBumper(bench, along, length);
    bench.Connect("Axel", along, LineAttributes(LineType::RoundHole, length));
}

static Solid MakeCrossRod(double from, double to, double radius, double halfWidth) {
    // Turned about x so that the prism runs along y, like the other fittings.
    return MakePrism(MakeCross(radius, halfWidth), from, to).Placed(Placement::Turn(Right, -90));
}

void AddCrossHole(Workbench& bench, const Placement& along, double length) {
    // Leaves 0.01 around the axle, which has 0.235 and 0.085.
    bench.Cut(MakeCrossRod(-1, length + 1, 0.245, 0.095).Placed(along), Workbench::SkinOnly);
    CutHoleForBumper(bench, along, length);
    bench.Connect("Axel", along, LineAttributes(LineType::CrossHole, length));
}

void AddBlock(Workbench& bench, Vec low, Vec high) {
    // A box is given by its middle and half its size, so low must not exceed high in any
    // direction.
    bench.AddVolume({CollisionVolume::Kind::Box, (high - low) * 0.5, Placement::At((low + high) * 0.5)});
}

// The length includes both round ends and must be at least twice the radius. With 1 and 0.2 the
// first centre lies at 0.2 and the second 0.6 further on, so the whole runs from 0 to 1.
CollisionVolume MakeCapsule(const Placement& along, double length, double radius) {
    // A capsule runs along x from its first centre.
    const Placement start = along * Placement::At(Up * radius) * Placement::Turn(Front, 90);
    return {CollisionVolume::Kind::Capsule, {length - 2 * radius, radius, 0}, start};
}

static void AddAxle(Workbench& bench, const Placement& along, double length) {
    bench.Add(MakeCrossRod(0, length, 0.235, 0.085).Placed(along), Workbench::SkinOnly);
    bench.AddVolume(MakeCapsule(along, length, 0.2));
    bench.Connect("Axel", along, LineAttributes(LineType::CrossAxle, length));
}

// Starts at a collar or a wall, which stops it; a slit lets it give.
static void AddPin(Workbench& bench, const Placement& along, double length) {
    // The last 0.1 is the lip, so a pin must be longer than that.
    const double lip = length - 0.1;
    const std::vector<Corner> half{{0, 0}, {0.235, 0}, {0.235, lip}, {0.255, lip}, {0.255, length}, {0, length}};
    // Splits the last 0.45 across the whole pin: one of 0.8 is slit from 0.35 on.
    const Solid slit = MakeBox({-0.05, length - 0.45, -1}, {0.05, length + 1, 1});
    bench.Add((MakeTurned(half) - slit).Placed(along), Workbench::SkinOnly);
    bench.AddVolume(MakeCapsule(along, length, 0.2));
    bench.Connect("Axel", along, LineAttributes(LineType::Pin, length, true));
}

// For hands and clips.
static void AddBar(Workbench& bench, const Placement& along, double length) {
    bench.Add(MakeRod(0, length, 0.16).Placed(along), Workbench::SkinOnly);
    bench.AddVolume(MakeCapsule(along, length, 0.15));
    bench.Connect("Axel", along, LineAttributes(LineType::Bar, length));
}

// Holds a bar; open towards its x axis.
static void AddClip(Workbench& bench, const Placement& along, double length) {
    // The gap is 0.26 wide and a bar 0.32 thick, so the bar has to snap in and stays held.
    const Solid gap = MakeBox({0, -1, -0.13}, {1, length + 1, 0.13});
    bench.Add((MakeTube(0.17, 0.27, length) - gap).Placed(along), Workbench::SkinOnly);
    bench.Connect("Axel", along, LineAttributes(LineType::Clip, length));
}

static void Knobs(Workbench& bench, Step& step) {
    const FaceGrid grid(step);
    const Vec first = step.Place();
    const KnobKind kind = step.Has("hollow") ? KnobKind::Hollow : KnobKind::Solid;
    // A facing has no place of its own; without one the knobs keep the unturned frame.
    const Placement facing = step.HasMore() ? ReadFacing(step) : Placement{};
    AddKnobs(bench, grid, Placement::At(first) * facing, step.Option("r", KnobRadius), kind);
}

static void Underside(Workbench& bench, Step& step) {
    const FaceGrid grid(step);
    const Vec first = step.Place();
    AddUnderside(bench, grid, first, step.Option("depth", 0.2), step.Has("round") ? Hollow::Round : Hollow::Square);
}

// For fittings that run along a line: "pin 0 0 0 right 0.8".
static auto AlongLine(void (*add)(Workbench&, const Placement&, double)) {
    return [add](Workbench& bench, Step& step) {
        // Kept in a variable so that the line is read before the length; two arguments of one call
        // could be read in either order.
        const Placement along = ReadLine(step);
        add(bench, along, step.Number());
    };
}

static void PinHole(Workbench& bench, Step& step) {
    const Placement along = ReadLine(step);
    const double length = step.Number();
    AddPinHole(bench, along, length, step.Has("plain") ? Rim::None : Rim::Stepped);
}

// Body and collisions keep inside the foot of the teeth, so that gears mesh.
static void Gear(Workbench& bench, Step& step) {
    const Placement along = ReadLine(step);
    const int teeth = step.Whole();
    const double width = step.Number(), radius = teeth * 0.05, tooth = 0.2;
    // 24 teeth give a radius of 1.2 and a body of 1.08. It takes at least 3 teeth to keep the
    // body's radius above 0.
    bench.Add(MakeRod(0, width, radius - tooth / 2 - 0.02).Placed(along), Workbench::BumperOnly);
    bench.Add(MakePrismAlong('y', MakeGear(teeth, radius, tooth), 0, width).Placed(along), Workbench::SkinOnly);
}

// Makes the design flexible: bones in a row, joined by balls half way between them. It comes before what they carry.
static void Bones(Workbench& bench, Step& step) {
    const int count = step.Whole();
    if (count < 2 || count > 1000)
        step.Fail("a flexible design has 2 to 1000 bones");
    const Vec first = step.Place(), stride = step.Place();
    const double radius = step.Option("r", 0.1), bend = step.Option("bend", 30.0);
    // Replaces whatever bones there were, along with their connections and volumes.
    bench.design.bones.assign(count, {});
    // From one bone to the next: least and greatest twist, greatest bend, and how stiffly each springs back.
    const std::string limits = NumberText(-bend) + "," + NumberText(bend) + "," + NumberText(bend) + ",0.1,0.1";
    for (int i = 0; i < count; ++i) {
        Bone& bone = bench.design.bones[i];
        bone.place = first + stride * i;
        bone.parent = std::max(0, i - 1);
        // The number of the parent's joint towards this bone. The first bone has only the joint
        // ahead, number 0; later ones have the joint behind first, so the one ahead is number 1.
        bone.parentJoint = i > 1 ? 1 : 0;
        // Its round ends lie about the joints, so that no bend opens a gap. The first and the last one stop short of
        // what the design's ends are stuck into.
        const double half = Length(stride) / 2, toEnd = std::max(half - 0.01, radius);
        // With a stride of 0.8 and a radius of 0.1, a bone in between reaches 0.5 both ways, which
        // puts the centres of its round ends on the joints at 0.4. The outer ends reach 0.39.
        const double back = i > 0 ? half + radius : toEnd, ahead = i + 1 < count ? half + radius : toEnd;
        bone.volumes.push_back(MakeCapsule(Placement::Along(stride) * Placement::At(Up * -back), back + ahead, radius));
        const auto join = [&](double side, const char* type) {
            // Measured from the bone's own place, half a stride away, so the joints of two
            // neighbours meet in one point.
            Connection joint{"Ball", Placement::At(stride * (side / 2)) * Placement::Along(stride), {}, {}};
            joint.attributes.emplace_back("type", type);
            joint.attributes.emplace_back("flexAttributes", limits);
            bone.connections.push_back(std::move(joint));
        };
        // The joint behind must be added first, since parentJoint counts on that order.
        if (i > 0)
            join(-1, "999001");
        if (i + 1 < count)
            join(1, "999000");
    }
}

// Fittings that need just a line and a length share AlongLine; the others have readers of their
// own.
const StepTable FittingSteps = {
    {"knobs", Knobs},
    {"underside", Underside},
    {"pinhole", PinHole},
    {"crosshole", AlongLine(AddCrossHole)},
    {"axle", AlongLine(AddAxle)},
    {"pin", AlongLine(AddPin)},
    {"bar", AlongLine(AddBar)},
    {"clip", AlongLine(AddClip)},
    {"gear", Gear},
    {"bones", Bones},
};
}
