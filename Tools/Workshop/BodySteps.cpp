#include "Workshop/Fittings.h"
#include <algorithm>

// Whole bodies from a few numbers. They begin at the first knob, which stands over the origin.
namespace PLOQ::Workshop {
static constexpr double HoleHeight = 0.56; // of the holes in bricks, so that they meet in walls of any height

static void SetTopSurface(Workbench& bench, double height) {
    const Box atTheTop{{-1e3, height, -1e3}, {1e3, height, 1e3}};
    bench.design.skin.SetSurface(1, Up, 1, atTheTop);
}

static Solid MakeBlock(const FaceGrid& grid, double height) {
    return MakeBox({-0.4, 0, -0.4}, {grid.columns * Knob - 0.4, height, grid.rows * Knob - 0.4});
}

static void BrickOrPlate(Workbench& bench, Step& step, double usualHeight) {
    const FaceGrid grid(step);
    const double height = step.Option("height", usualHeight);
    bench.Add(MakeBlock(grid, height));
    AddUnderside(bench, grid, {}, height - Wall);
    if (!step.Has("bare"))
        AddKnobs(bench, grid, Placement::At({0, height, 0}));
}

static void Tile(Workbench& bench, Step& step) {
    const FaceGrid grid(step);
    bench.Add(MakeBlock(grid, LowBody));
    AddUnderside(bench, grid, {}, LowBody - Wall);
    SetTopSurface(bench, LowBody);
}

// Flat below: nothing holds on to it there.
static void Ground(Workbench& bench, Step& step) {
    const FaceGrid grid(step);
    const double height = KnobHeight;
    bench.Add(MakeBlock(grid, height));
    AddKnobs(bench, grid, Placement::At({0, height, 0}));
}

// Falls from the back to the front: rows of knobs at the top, then the slope, then a low lip.
static void Slope(Workbench& bench, Step& step) {
    const int columns = step.Whole(), rows = step.Whole();
    const int top = static_cast<int>(step.Option("top", 1.0));
    const double height = step.Option("height", HighBody), lip = step.Option("lip", 0.16);
    const double back = -0.4, front = rows * Knob - 0.4, edge = back + top * Knob;
    const double left = -0.4, right = columns * Knob - 0.4;
    const std::vector<Corner> side{{back, 0}, {front, 0}, {front, lip}, {edge, height}, {back, height}};
    bench.Add(MakePrismAlong('x', side, left, right));

    // The hollow keeps the wall's thickness everywhere, under the slope too.
    const double fall = (height - lip) / (front - edge), drop = Wall * std::sqrt(1 + fall * fall);
    const auto ceiling = [&](double z) { return std::min(lip + (front - z) * fall - drop, height - Wall); };
    const double bend = front - (height - Wall + drop - lip) / fall;
    std::vector<Corner> hollow{{back + Wall, -1}, {front - Wall, -1}, {front - Wall, ceiling(front - Wall)}};
    if (bend > back + Wall + 0.01)
        hollow.push_back({bend, height - Wall});
    hollow.push_back({back + Wall, ceiling(back + Wall)});
    bench.Cut(MakePrismAlong('x', hollow, left + Wall, right - Wall));
    for (int row = 1; row < rows; ++row)
        for (int column = 1; column < columns; ++column) {
            // A little into the ceiling, where that is lowest over the tube.
            const double z = row * Knob - 0.4, r = Knob * std::sqrt(0.5) - KnobRadius, tall = ceiling(z + r) + 0.03;
            const Solid tube = MakeTube(KnobRadius, r, tall);
            bench.Add(tube.Placed(Placement::At({column * Knob - 0.4, 0, z})), Workbench::SkinOnly);
        }
    ConnectFace(bench, {columns, rows}, {}, FaceKind::Underside);

    const Vec outward = Unit({0, front - edge, height - lip});
    bench.design.skin.SetSurface(1, bench.frame.Direction(outward), 1, Box::Everywhere());
    if (top > 0)
        AddKnobs(bench, {columns, top}, Placement::At({0, height, 0}));
}

// Two feet of one knob each, and a round opening between them.
static void Arch(Workbench& bench, Step& step) {
    const int columns = step.Whole();
    const double height = step.Option("height", HighBody), top = height - 0.16;
    const double left = 0.4, right = columns * Knob - 1.2, radius = std::min(top, (right - left) / 2);
    bench.Add(MakeBox({-0.4, 0, -0.4}, {columns * Knob - 0.4, height, 0.4}));
    const std::vector<Corner> opening{{left, -1, 0}, {right, -1, 0}, {right, top, radius}, {left, top, radius}};
    bench.Cut(MakePrism(opening, -1, 1));
    for (const int foot : {0, columns - 1})
        AddUnderside(bench, {1, 1}, {foot * Knob, 0, 0}, 0.2);
    AddKnobs(bench, {columns, 1}, Placement::At({0, height, 0}));
}

static void Round(Workbench& bench, Step& step) {
    const int knobs = step.Whole();
    const double height = step.Option("height", HighBody), top = step.Option("top", 1.0);
    const double radius = knobs * 0.4, middle = radius - 0.4, topRadius = radius * top;
    const Placement centre = Placement::At({middle, 0, middle});
    // A cone stands straight as high as the knobs under it reach.
    const std::vector<Corner> half{
        {0, 0}, {radius, 0}, {radius, top < 1 ? KnobHeight + 0.01 : 0.1}, {topRadius, height}, {0, height}};
    bench.Add(MakeTurned(half).Placed(centre));
    // Under a cone the hollow stays low.
    const double depth = top < 1 ? 0.2 : height - Wall, inner = knobs == 1 ? 0.3 : radius - Wall;
    bench.Cut(MakeRod(-1, depth, inner).Placed(centre), Workbench::SkinOnly);
    // No box fits into a thin round wall, so for collisions it is solid above the knobs that it takes.
    bench.Cut(MakeRod(-1, std::min(depth, 0.2), inner).Placed(centre), Workbench::BumperOnly);
    // The corners of the square around a large circle have no room for a knob, above or below.
    const auto inside = [](int count, double within) { return FaceGrid::InCircle(count, within - 0.2); };
    const FaceGrid places = inside(knobs, radius);
    // The hollow reaches into those corners, where nothing need be under it.
    AddTubes(bench, places, {}, depth, inner, places.IsWhole() ? FaceKind::Underside : FaceKind::OpenUnderside);
    const int topKnobs = static_cast<int>(std::floor(knobs * top + 0.01));
    if (step.Has("smooth")) {
        SetTopSurface(bench, height);
    } else if (!step.Has("bare") && topKnobs > 0) {
        // Those of a 2 x 2 are slightly smaller, or they would stand on the rounding of the rim.
        const double knobRadius = knobs == 2 && topKnobs == 2 ? 0.225 : KnobRadius;
        const double first = middle - (topKnobs - 1) * 0.4;
        AddKnobs(bench, inside(topKnobs, topRadius), Placement::At({first, height, first}), knobRadius,
                 step.Has("hollow") ? KnobKind::Hollow : KnobKind::Solid);
    }
}

static void HoleBrick(Workbench& bench, Step& step) {
    const int columns = step.Whole();
    const bool isCross = step.Has("cross");
    bench.Add(MakeBox({-0.4, 0, -0.4}, {columns * Knob - 0.4, HighBody, 0.4}));
    AddUnderside(bench, {columns, 1}, {}, 0.2);
    AddKnobs(bench, {columns, 1}, Placement::At({0, HighBody, 0}));
    // Between the knobs; a brick of one knob has its hole under it.
    for (int i = 0; i < std::max(1, columns - 1); ++i) {
        const Vec place{columns == 1 ? 0 : i * Knob + 0.4, HoleHeight, -0.4};
        const Placement hole = Placement::At(place) * Placement::Along(Front);
        isCross ? AddCrossHole(bench, hole, Knob) : AddPinHole(bench, hole, Knob, Rim::Stepped);
    }
}

// A bar with round ends from one hole to another, which lie in a row or a column.
static void AddArm(Workbench& bench, Vec from, Vec to, double half) {
    const double r = 0.4;
    const std::vector<Corner> outline{
        {from.x - r, from.y - r, r}, {to.x + r, from.y - r, r}, {to.x + r, to.y + r, r}, {from.x - r, to.y + r, r}};
    bench.Add(MakePrism(outline, -half, half), Workbench::SkinOnly);
    // Boxes that lie inside the round ends: the whole length, slimmer, and the part between the outer holes.
    const double slim = 0.28;
    const bool isColumn = to.y > from.y;
    const Vec across = isColumn ? Vec{r, 0, half} : Vec{0, r, half}, slimmer{slim, slim, half};
    bench.Add(MakeBox(from - slimmer, to + slimmer), Workbench::BumperOnly);
    bench.Add(MakeBox(from - across, to + across), Workbench::BumperOnly);
    // What the holes leave of the ends is too little for a box of its own. The corners of these turn within the
    // rounding.
    const Vec along = isColumn ? Up : Right;
    const Vec size = isColumn ? Vec{0.12, 0.055, half - 0.01} : Vec{0.055, 0.12, half - 0.01};
    for (const Vec middle : {from - along * 0.315, to + along * 0.315})
        AddBlock(bench, middle - size, middle + size);
}

// "beam 5" is a row of holes; "beam 5 3" rises by a column of three at its end.
static void Beam(Workbench& bench, Step& step) {
    const int holes = step.Whole(), column = step.HasMore() ? step.Whole() : 1;
    const double thickness = step.Option("thickness", Knob), half = thickness / 2;
    const Vec first{0, 0.4, 0}, corner{(holes - 1) * Knob, 0.4, 0}, last = corner + Vec{0, (column - 1) * Knob, 0};
    AddArm(bench, first, corner, half);
    if (column > 1)
        AddArm(bench, corner, last, half);
    const std::vector<std::string> crosses = SplitText(step.Option("cross", std::string()), ',');
    for (int i = 0; i < holes + column - 1; ++i) {
        const Vec place = i < holes ? first + Vec{i * Knob, 0, 0} : corner + Vec{0, (i - holes + 1) * Knob, 0};
        const Placement hole = Placement::At(place - Vec{0, 0, half}) * Placement::Along(Front);
        if (std::find(crosses.begin(), crosses.end(), std::to_string(i + 1)) != crosses.end())
            AddCrossHole(bench, hole, thickness);
        else
            AddPinHole(bench, hole, thickness, thickness > 0.5 ? Rim::Stepped : Rim::None);
    }
}

static void Brick(Workbench& bench, Step& step) {
    BrickOrPlate(bench, step, HighBody);
}

static void Plate(Workbench& bench, Step& step) {
    BrickOrPlate(bench, step, LowBody);
}

const StepTable BodySteps = {
    {"brick", Brick}, {"plate", Plate}, {"tile", Tile},           {"ground", Ground}, {"slope", Slope},
    {"arch", Arch},   {"round", Round}, {"holebrick", HoleBrick}, {"beam", Beam},
};
}
