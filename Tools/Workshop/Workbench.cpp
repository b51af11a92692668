#include "Workshop/Workbench.h"
#include <algorithm>

namespace PLOQ::Workshop {
static constexpr double Knob = 0.8; // from one to the next
static constexpr double KnobRadius = 0.24, KnobHeight = 0.16;
static constexpr double HighBody = 0.96, LowBody = 0.32;
static constexpr double Wall = 0.12;
static constexpr double HoleHeight = 0.56; // of the holes in bricks, so that they meet in a wall of any height

static Vec Direction(const std::string& word, const Step& step) {
    const std::pair<const char*, Vec> directions[] = {
        {"up",    {0, 1, 0} },
        {"down",  {0, -1, 0}},
        {"right", {1, 0, 0} },
        {"left",  {-1, 0, 0}},
        {"front", {0, 0, 1} },
        {"back",  {0, 0, -1}}
    };
    for (const auto& [name, direction] : directions)
        if (word == name)
            return direction;
    step.Fail("\"" + word + "\" is no direction: up, down, left, right, front or back");
}

Placement FacingTowards(const std::string& word, const Step& step) {
    const Vec y = Direction(word, step);
    const Vec x = std::abs(y.y) > 0.5 ? Vec{1, 0, 0} : Cross({0, 1, 0}, y);
    return {x, y, Cross(x, y), {}};
}

// A place and a direction, with the frame's y axis along it.
static Placement ReadLine(Step& step) {
    const Vec place = step.Place();
    return Placement::At(place) * Placement::Along(Direction(step.Word(), step));
}

// A joint: its axis is y, and x shows where it points when it is straight.
static Placement ReadJoint(Step& step) {
    const Vec place = step.Place(), y = Direction(step.Word(), step), x = Direction(step.Word(), step);
    if (Dot(x, y) != 0)
        step.Fail("the two directions must stand square to each other");
    return {x, y, Cross(x, y), place};
}

void Workbench::Do(Step step) {
    if (!DoOnOtherStep(step) && !DoShape(step) && !DoFamily(step) && !DoFeature(step) && !DoConnection(step) &&
        !DoSetting(step))
        step.Fail("there is no such step");
    step.CheckAllUsed();
}

bool Workbench::DoOnOtherStep(Step& step) {
    const std::string& name = step.Name();
    if (name == "cut") {
        isCutting = true;
        Do(step.Rest());
        isCutting = false;
    } else if (name == "show" || name == "bump") {
        layer = name == "show" ? Layer::Skin : Layer::Bumper;
        Do(step.Rest());
        layer = Layer::Both;
    } else if (name == "repeat") {
        const int count = step.Whole();
        const Vec stride = step.Place();
        const Step repeated = step.Rest();
        const Placement start = frame;
        for (int i = 0; i < count; ++i) {
            Do(repeated);
            frame = frame * Placement::At(stride);
        }
        frame = start;
    } else if (name == "around") { // the vertical line through x and z
        const int count = step.Whole();
        const double x = step.Number(), z = step.Number();
        const Step repeated = step.Rest();
        const Placement start = frame;
        for (int i = 0; i < count; ++i) {
            frame = start * Placement::At({x, 0, z}) * Placement::Turn({0, 1, 0}, 360.0 * i / count) *
                    Placement::At({-x, 0, -z});
            Do(repeated);
        }
        frame = start;
    } else {
        return false;
    }
    return true;
}

void Workbench::Add(const Solid& solid, Layer only) {
    const Solid placed = solid.Placed(frame);
    if (layer != Layer::Bumper && only != Layer::Bumper)
        design.skin = design.skin + placed;
    if (layer != Layer::Skin && only != Layer::Skin)
        design.bumper = design.bumper + placed;
}

void Workbench::Cut(const Solid& solid, Layer only) {
    const Solid placed = solid.Placed(frame);
    if (layer != Layer::Bumper && only != Layer::Bumper)
        design.skin = design.skin - placed;
    if (layer != Layer::Skin && only != Layer::Skin)
        design.bumper = design.bumper - placed;
}

void Workbench::Attach(const Solid& solid) {
    design.attached.Append(solid.Placed(frame));
}

void Workbench::Connect(std::string element, const Placement& place, Attributes attributes, std::string cells) {
    Placement placed = frame * place;
    Bone& bone = *std::min_element(design.bones.begin(), design.bones.end(), [&](const Bone& a, const Bone& b) {
        return Length(a.place - placed.origin) < Length(b.place - placed.origin) - 1e-9;
    });
    placed.origin = placed.origin - bone.place;
    bone.connections.push_back({std::move(element), placed, std::move(attributes), std::move(cells)});
}

void Workbench::AddVolume(CollisionVolume volume) {
    volume.frame = frame * volume.frame;
    design.bones[0].volumes.push_back(volume);
}

// ---- plain shapes

// Outlines are written as one sees them: along x they lie in z and y, along y in x and z, along z in x and y.
static Solid MakePrismAlong(const std::string& axis, std::vector<Corner> outline, double from, double to,
                            const Step& step) {
    if (axis == "z")
        return MakePrism(outline, from, to);
    if (axis != "x" && axis != "y")
        step.Fail("a prism runs along x, y or z");
    for (Corner& corner : outline)
        (axis == "x" ? corner.x : corner.y) *= -1;
    const Placement place = axis == "x" ? Placement{{0, 0, -1}, {0, 1, 0}, {1, 0, 0}, {}}
                                        : Placement{{1, 0, 0}, {0, 0, -1}, {0, 1, 0}, {}};
    return MakePrism(outline, from, to).Placed(place);
}

bool Workbench::DoShape(Step& step) {
    const std::string& name = step.Name();
    Solid solid;
    if (name == "box") {
        const Vec a = step.Place(), b = step.Place();
        Box box;
        box.Add(a);
        box.Add(b);
        solid = MakeBox(box.low, box.high);
    } else if (name == "prism") {
        const std::string axis = step.Word();
        const double from = step.Number(), to = step.Number();
        solid = MakePrismAlong(axis, step.Outline(), from, to, step);
    } else if (name == "turned") {
        const Placement along = ReadLine(step);
        solid = MakeTurned(step.Outline()).Placed(along);
    } else if (name == "rod") {
        const Placement along = ReadLine(step);
        const double length = step.Number(), radius = step.Number();
        solid = MakeTurned({
                               {0,      0     },
                               {radius, 0     },
                               {radius, length},
                               {0,      length}
        })
                    .Placed(along);
    } else if (name == "ball") {
        const Vec place = step.Place();
        const double r = step.Number();
        solid = MakeTurned({
                               {0,  -r},
                               {r,  -r, r},
                               {r,  r,    r},
                               {0, r}
        })
                    .Placed(Placement::At(place));
    } else if (name == "pipe") {
        const double radius = step.Number();
        solid = MakePipe(step.Path(), radius, static_cast<int>(step.Option("pieces", 1.0)));
    } else if (name == "gear") {
        const Placement along = ReadLine(step);
        const int teeth = step.Whole();
        const double width = step.Number(), radius = teeth * 0.05, tooth = 0.2;
        const double foot = radius - tooth / 2 - 0.02;
        const Solid disc = MakeTurned({
            {0,    0    },
            {foot, 0    },
            {foot, width},
            {0,    width}
        });
        if (layer != Layer::Skin) // gears mesh: only their bodies bump
            Add(disc.Placed(along), Layer::Bumper);
        Add(MakePrismAlong("y", MakeGear(teeth, radius, tooth), 0, width, step).Placed(along), Layer::Skin);
        return true;
    } else {
        return false;
    }
    isCutting ? Cut(solid) : Add(solid);
    return true;
}

// ---- families

bool Workbench::DoFamily(Step& step) {
    const std::string& name = step.Name();
    if (name == "brick" || name == "plate" || name == "tile") {
        const int columns = step.Whole(), rows = step.Whole();
        const double height = step.Option("height", name == "brick" ? HighBody : LowBody);
        MakeBody(columns, rows, height);
        if (name == "tile")
            design.skin.SetSurface(1,
                                   {
                                       0, 1, 0
            },
                                   1, Box{{-1e3, height, -1e3}, {1e3, height, 1e3}});
        else if (!step.Has("smooth"))
            AddKnobs(columns, rows, Placement::At({0, height, 0}), KnobRadius, false);
    } else if (name == "ground") {
        const int columns = step.Whole(), rows = step.Whole();
        const double height = step.Option("height", 0.16);
        Add(MakeBox({-0.4, 0, -0.4}, {columns * Knob - 0.4, height, rows * Knob - 0.4}));
        AddKnobs(columns, rows, Placement::At({0, height, 0}), KnobRadius, false);
    } else if (name == "slope") {
        MakeSlope(step);
    } else if (name == "arch") {
        MakeArch(step);
    } else if (name == "round") {
        MakeRoundBrick(step);
    } else if (name == "holebrick") {
        MakeHoleBrick(step);
    } else if (name == "beam") {
        MakeBeam(step);
    } else {
        return false;
    }
    return true;
}

void Workbench::MakeBody(int columns, int rows, double height) {
    Add(MakeBox({-0.4, 0, -0.4}, {columns * Knob - 0.4, height, rows * Knob - 0.4}));
    AddUnderside(columns, rows, {}, height - Wall);
}

// Falls from the back to the front: rows of knobs at the top, then the slope, then a low lip.
void Workbench::MakeSlope(Step& step) {
    const int columns = step.Whole(), rows = step.Whole();
    const int top = static_cast<int>(step.Option("top", 1.0));
    const double height = step.Option("height", HighBody), lip = step.Option("lip", 0.16);
    const double back = -0.4, front = rows * Knob - 0.4, edge = back + top * Knob;
    const double left = -0.4, right = columns * Knob - 0.4;
    Add(MakePrismAlong("x",
                       {
                           {back,  0     },
                           {front, 0     },
                           {front, lip   },
                           {edge,  height},
                           {back,  height}
    },
                       left, right, step));

    // The hollow keeps the wall's thickness everywhere, under the slope too.
    const double fall = (height - lip) / (front - edge), drop = Wall * std::sqrt(1 + fall * fall);
    const auto ceiling = [&](double z) { return std::min(lip + (front - z) * fall - drop, height - Wall); };
    const double bend = front - (height - Wall + drop - lip) / fall;
    std::vector<Corner> hollow{
        {back + Wall,  -1                   },
        {front - Wall, -1                   },
        {front - Wall, ceiling(front - Wall)}
    };
    if (bend > back + Wall + 0.01)
        hollow.push_back({bend, height - Wall});
    hollow.push_back({back + Wall, ceiling(back + Wall)});
    Cut(MakePrismAlong("x", hollow, left + Wall, right - Wall, step));
    for (int row = 1; row < rows && columns > 1; ++row)
        for (int column = 1; column < columns; ++column) {
            const double z = row * Knob - 0.4, r = Knob * std::sqrt(0.5) - KnobRadius;
            const Solid tube = MakeTurned({
                {KnobRadius, 0                    },
                {r,          0                    },
                {r,          ceiling(z + r) + 0.03},
                {KnobRadius, ceiling(z + r) + 0.03}
            });
            Add(tube.Placed(Placement::At({column * Knob - 0.4, 0, z})), Layer::Skin);
        }
    ConnectUnderside(columns, rows, {});
    const double angle = std::atan2(front - edge, height - lip);
    design.skin.SetSurface(1,
                           frame.Direction({
                               0, std::sin(angle), std::cos(angle)
    }),
                           1, Box{{-1e3, -1e3, -1e3}, {1e3, 1e3, 1e3}});
    if (top > 0 && !step.Has("smooth"))
        AddKnobs(columns, top, Placement::At({0, height, 0}), KnobRadius, false);
}

// Two feet of one knob each, and a round opening between them.
void Workbench::MakeArch(Step& step) {
    const int columns = step.Whole();
    const double height = step.Option("height", HighBody), top = height - 0.16;
    const double left = 0.4, right = columns * Knob - 1.2, radius = std::min(top, (right - left) / 2);
    Add(MakeBox({-0.4, 0, -0.4}, {columns * Knob - 0.4, height, 0.4}));
    Cut(MakePrism(
        {
            {left,    -1},
            {     right,     -1  },
            { right, top,   radius},
            {  left, top,   radius}
    },
        -1, 1));
    for (const int foot : {0, columns - 1})
        AddUnderside(1, 1, {foot * Knob, 0, 0}, 0.2);
    AddKnobs(columns, 1, Placement::At({0, height, 0}), KnobRadius, false);
}

void Workbench::MakeRoundBrick(Step& step) {
    const int knobs = step.Whole();
    const double height = step.Option("height", HighBody), top = step.Option("top", 1.0);
    const double r = knobs * 0.4, middle = r - 0.4, topRadius = r * top;
    const Placement centre = Placement::At({middle, 0, middle});
    Add(MakeTurned({
                       {0,         0     },
                       {r,         0     },
                       {r,         0.1   },
                       {topRadius, height},
                       {0,         height}
    })
            .Placed(centre));
    // Under a cone the hollow stays low.
    const double depth = top < 1 ? 0.2 : height - Wall, inner = knobs == 1 ? 0.3 : r - Wall;
    Cut(MakeTurned({
                       {0,     -1   },
                       {inner, -1   },
                       {inner, depth},
                       {0,     depth}
    })
            .Placed(centre));
    if (knobs > 1)
        AddTubes(knobs, knobs, {}, depth, inner);
    // The corners of the square that a large circle fills have no room for a knob, above or below.
    const auto inRows = [&](int count, double radius, auto place) {
        for (int row = 0; row < count;) {
            const auto missingIn = [&](int at) {
                int missing = 0;
                while (std::hypot(missing * Knob - (count - 1) * 0.4, at * Knob - (count - 1) * 0.4) > radius - 0.2)
                    ++missing;
                return missing;
            };
            int rows = 1;
            while (row + rows < count && missingIn(row + rows) == missingIn(row))
                ++rows;
            const double first = middle - (count - 1) * 0.4;
            place(count - 2 * missingIn(row), rows, Vec{first + missingIn(row) * Knob, 0, first + row * Knob});
            row += rows;
        }
    };
    inRows(knobs, r, [&](int columns, int rows, Vec first) { ConnectUnderside(columns, rows, first); });
    if (step.Has("bare"))
        return;
    if (step.Has("smooth"))
        return design.skin.SetSurface(1,
                                      {
                                          0, 1, 0
        },
                                      1, Box{{-1e3, height, -1e3}, {1e3, height, 1e3}});
    const bool isHollow = step.Has("hollow");
    const int topKnobs = static_cast<int>(std::floor(knobs * top + 0.01));
    // Those of a 2 x 2 are slightly smaller, or they would stand out over the rim.
    const double radius = knobs == 2 && topKnobs == 2 ? 0.225 : KnobRadius;
    inRows(topKnobs, topRadius, [&](int columns, int rows, Vec first) {
        AddKnobs(columns, rows, Placement::At(first + Vec{0, height, 0}), radius, isHollow);
    });
}

void Workbench::MakeHoleBrick(Step& step) {
    const int columns = step.Whole();
    Add(MakeBox({-0.4, 0, -0.4}, {columns * Knob - 0.4, HighBody, 0.4}));
    AddUnderside(columns, 1, {}, 0.2);
    AddKnobs(columns, 1, Placement::At({0, HighBody, 0}), KnobRadius, false);
    const bool isCross = step.Has("cross");
    // Between the knobs; a brick of one knob has its hole under it.
    for (int i = 0; i < std::max(1, columns - 1); ++i) {
        const Placement hole =
            Placement::At({columns == 1 ? 0 : i * Knob + 0.4, HoleHeight, -0.4}) * Placement::Along({0, 0, 1});
        isCross ? AddCrossHole(hole, Knob) : AddPinHole(hole, Knob, true);
    }
}

// A row of holes in a bar with round ends. A second number bends it upwards.
void Workbench::MakeBeam(Step& step) {
    const int holes = step.Whole();
    const int upright = step.HasMore() ? step.Whole() : 1;
    const double thickness = step.Option("thickness", Knob), half = thickness / 2, end = (holes - 1) * Knob,
                 top = (upright - 1) * Knob;
    const auto addArm = [&](double x0, double y0, double x1, double y1) {
        Add(MakePrism(
                {
                    {x0 - 0.4, y0 - 0.4, 0.4},
                    {x1 + 0.4, y0 - 0.4, 0.4},
                    {x1 + 0.4, y1 + 0.4, 0.4},
                    {x0 - 0.4, y1 + 0.4, 0.4}
        },
                -half, half),
            Layer::Skin);
        // Boxes inside the round ends.
        Add(MakeBox({x0 - 0.28, y0 - 0.28, -half}, {x1 + 0.28, y1 + 0.28, half}), Layer::Bumper);
        Add(MakeBox({x0 - (y1 > y0 ? 0.4 : 0), y0 - (x1 > x0 ? 0.4 : 0), -half},
                    {x1 + (y1 > y0 ? 0.4 : 0), y1 + (x1 > x0 ? 0.4 : 0), half}),
            Layer::Bumper);
    };
    addArm(0, 0.4, end, 0.4);
    if (upright > 1)
        addArm(end, 0.4, end, 0.4 + top);
    const std::vector<std::string> crosses = SplitText(step.Option("cross", std::string()), ',');
    for (int i = 0; i < holes + upright - 1; ++i) {
        const Vec place{std::min(i * Knob, end), 0.4 + std::max(0, i - holes + 1) * Knob, -half};
        const Placement hole = Placement::At(place) * Placement::Along({0, 0, 1});
        if (std::find(crosses.begin(), crosses.end(), std::to_string(i + 1)) != crosses.end())
            AddCrossHole(hole, thickness);
        else
            AddPinHole(hole, thickness, thickness > 0.5);
    }
}

// ---- features

bool Workbench::DoFeature(Step& step) {
    const std::string& name = step.Name();
    if (name == "knobs") {
        const int columns = step.Whole(), rows = step.Whole();
        const Vec first = step.Place();
        const Placement facing = FacingTowards(step.HasMore() && !step.Has("hollow") ? step.Word() : "up", step);
        AddKnobs(columns, rows, Placement::At(first) * facing, step.Option("r", KnobRadius), step.Has("hollow"));
    } else if (name == "underside") {
        const int columns = step.Whole(), rows = step.Whole();
        const Vec first = step.Place();
        AddUnderside(columns, rows, first, step.Option("depth", 0.2), step.Has("round"));
    } else if (name == "pinhole" || name == "crosshole" || name == "axle" || name == "pin" || name == "bar" ||
               name == "clip") {
        const Placement along = ReadLine(step);
        const double length = step.Number();
        name == "pinhole"     ? AddPinHole(along, length, !step.Has("plain"))
        : name == "crosshole" ? AddCrossHole(along, length)
        : name == "axle"      ? AddAxle(along, length)
        : name == "pin"       ? AddPin(along, length)
        : name == "bar"       ? AddBar(along, length)
                              : AddClip(along, length);
    } else if (name == "bones") {
        MakeBones(step);
    } else {
        return false;
    }
    return true;
}

void Workbench::AddKnobs(int columns, int rows, const Placement& firstKnob, double radius, bool isHollow) {
    std::vector<Corner> shape{
        {0,      0         },
        {radius, 0         },
        {radius, KnobHeight},
        {0,      KnobHeight}
    };
    if (isHollow)
        shape = {
            {0.16,   0         },
            {radius, 0         },
            {radius, KnobHeight},
            {0.16,   KnobHeight}
        };
    const Solid knob = MakeTurned(shape);
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < rows; ++row)
            Attach(knob.Placed(firstKnob * Placement::At({column * Knob, 0, row * Knob})));
    Connect("Simple2DField",
            firstKnob * Placement::At({
                            -0.4, 0, -0.4
    }),
            {{"type", "3"}, {"width", std::to_string(columns * 2)}, {"height", std::to_string(rows * 2)}});
}

void Workbench::AddUnderside(int columns, int rows, Vec first, double depth, bool isRound) {
    const double radius = columns * 0.4 - Wall;
    if (isRound)
        Cut(MakeTurned({
                           {0,      -1   },
                           {radius, -1   },
                           {radius, depth},
                           {0,      depth}
        })
                .Placed(Placement::At(first + Vec{columns * 0.4 - 0.4, 0, columns * 0.4 - 0.4})));
    else
        Cut(MakeBox(first + Vec{Wall - 0.4, -1, Wall - 0.4},
                    first + Vec{columns * Knob - 0.4 - Wall, depth, rows * Knob - 0.4 - Wall}));
    AddTubes(columns, rows, first, depth, isRound ? radius : 1e3);
    ConnectUnderside(columns, rows, first);
}

// Tubes between every four knobs; in a single row pins between every two. Only those that stand within the radius.
void Workbench::AddTubes(int columns, int rows, Vec first, double height, double within) {
    const bool isRow = columns == 1 || rows == 1;
    const double r = isRow ? 0.4 - KnobRadius : Knob * std::sqrt(0.5) - KnobRadius, inner = isRow ? 0 : KnobRadius;
    const Solid tube = MakeTurned({
        {inner, 0     },
        {r,     0     },
        {r,     height},
        {inner, height}
    });
    const double halfX = columns * 0.4, halfZ = rows * 0.4;
    for (int column = columns == 1 ? 0 : 1; column < columns; ++column)
        for (int row = rows == 1 ? 0 : 1; row < rows; ++row) {
            const double x = column * Knob - (columns == 1 ? 0 : 0.4), z = row * Knob - (rows == 1 ? 0 : 0.4);
            if ((columns > 1 || rows > 1) && std::hypot(x + 0.4 - halfX, z + 0.4 - halfZ) + r < within)
                Attach(tube.Placed(Placement::At(first + Vec{x, 0, z})));
        }
}

void Workbench::ConnectUnderside(int columns, int rows, Vec first) {
    const char* type = columns == 1 && rows == 1 ? "20" : columns == 1 || rows == 1 ? "14" : "12";
    Connect("Simple2DField",
            Placement::At(first +
                          Vec{
                              -0.4, 0, -0.4
    }),
            {{"type", type}, {"width", std::to_string(columns * 2)}, {"height", std::to_string(rows * 2)}});
}

static std::vector<std::pair<std::string, std::string>>
LineAttributes(int type, double length, bool isStartCapped = false, bool isEndCapped = false) {
    std::vector<std::pair<std::string, std::string>> attributes{
        {"type",   std::to_string(type)},
        {"length", NumberText(length)  }
    };
    if (isStartCapped)
        attributes.emplace_back("startCapped", "1");
    if (isEndCapped)
        attributes.emplace_back("endCapped", "1");
    return attributes;
}

static Solid MakeRod(double from, double to, double radius) {
    return MakeTurned({
        {0,      from},
        {radius, from},
        {radius, to  },
        {0,      to  }
    });
}

void Workbench::AddPinHole(const Placement& along, double length, bool hasRim) {
    Cut(MakeRod(-1, length + 1, 0.245).Placed(along), Layer::Skin);
    if (hasRim)
        for (const auto& [from, to] : {
                 std::pair{-1.0,          0.08      },
                 {length - 0.08, length + 1}
        })
            Cut(MakeRod(from, to, 0.31).Placed(along), Layer::Skin);
    // A square hole leaves few boxes.
    Cut(MakeBox({-0.25, -1, -0.25}, {0.25, length + 1, 0.25}).Placed(along), Layer::Bumper);
    Connect("Axel", along, LineAttributes(7, length));
}

static Solid MakeCrossRod(double from, double to, double radius, double halfWidth) {
    return MakePrism(MakeCross(radius, halfWidth), from, to).Placed(Placement::Turn({1, 0, 0}, -90));
}

void Workbench::AddCrossHole(const Placement& along, double length) {
    Cut(MakeCrossRod(-1, length + 1, 0.245, 0.095).Placed(along), Layer::Skin);
    Cut(MakeBox({-0.25, -1, -0.25}, {0.25, length + 1, 0.25}).Placed(along), Layer::Bumper);
    Connect("Axel", along, LineAttributes(5, length));
}

// A capsule runs along x from its first centre.
static CollisionVolume MakeCapsule(const Placement& along, double length, double radius) {
    return {
        CollisionVolume::Kind::Capsule,
        {length - 2 * radius, radius, 0},
        along * Placement::At({0,                   radius, 0}
        ) * Placement::Turn({0,                   0,      1},
        90)
    };
}

void Workbench::AddAxle(const Placement& along, double length) {
    Add(MakeCrossRod(0, length, 0.235, 0.085).Placed(along), Layer::Skin);
    AddVolume(MakeCapsule(along, length, 0.2));
    Connect("Axel", along, LineAttributes(4, length));
}

// Starts at a collar or a wall, which stops it; a slit lets it give.
void Workbench::AddPin(const Placement& along, double length) {
    Solid pin = MakeTurned({
        {0,     0           },
        {0.235, 0           },
        {0.235, length - 0.1},
        {0.255, length - 0.1},
        {0.255, length      },
        {0,     length      }
    });
    pin = pin - MakeBox({-0.05, length - 0.45, -1}, {0.05, length + 1, 1});
    Add(pin.Placed(along), Layer::Skin);
    AddVolume(MakeCapsule(along, length, 0.2));
    Connect("Axel", along, LineAttributes(6, length, true));
}

void Workbench::AddBar(const Placement& along, double length) {
    Add(MakeRod(0, length, 0.16).Placed(along), Layer::Skin);
    AddVolume(MakeCapsule(along, length, 0.15));
    Connect("Axel", along, LineAttributes(3, length));
}

// Holds a bar; open towards its x axis.
void Workbench::AddClip(const Placement& along, double length) {
    const Solid ring = MakeTurned({
        {0.17, 0     },
        {0.27, 0     },
        {0.27, length},
        {0.17, length}
    });
    Add((ring - MakeBox({0, -1, -0.13}, {1, length + 1, 0.13})).Placed(along), Layer::Skin);
    Connect("Axel", along, LineAttributes(2, length));
}

// Makes the design flexible: bones in a row, joined by balls half way between them. It comes before what they carry.
void Workbench::MakeBones(Step& step) {
    const int count = step.Whole();
    const Vec first = step.Place(), stride = step.Place();
    const double radius = step.Option("r", 0.1), bend = step.Option("bend", 30.0);
    design.isStiffBetweenBones = step.Has("links");
    design.bones.assign(count, {});
    const std::string limits = NumberText(-bend) + "," + NumberText(bend) + "," + NumberText(bend) + ",0.1,0.1";
    for (int i = 0; i < count; ++i) {
        Bone& bone = design.bones[i];
        bone.place = first + stride * i;
        bone.parent = std::max(0, i - 1);
        bone.parentJoint = i > 1 ? 1 : 0;
        bone.volumes.push_back({
            CollisionVolume::Kind::Sphere, {radius, 0, 0},
             { }
        });
        const Placement along = Placement::Along(stride);
        const auto join = [&](double side, const char* type) {
            bone.connections.push_back({
                "Ball", Placement::At(stride * (side / 2)) * along, {{"type", type},            {"flexAttributes", limits}},
                        {                         }
            });
        };
        if (i > 0)
            join(-1, "999001");
        if (i + 1 < count)
            join(1, "999000");
    }
}

// ---- connections without a shape

bool Workbench::DoConnection(Step& step) {
    const std::string& name = step.Name();
    if (name == "hinge") {
        const std::string type = std::to_string(step.Whole());
        const Placement joint = ReadJoint(step);
        Attributes attributes{
            {"type", type}
        };
        if (step.Has("oriented"))
            attributes.emplace_back("oriented", "1");
        if (step.HasMore()) {
            const double low = step.Number() * Pi / 180, high = step.Number() * Pi / 180;
            // Met from the other side, the same hinge turns the other way.
            attributes.insert(attributes.end(), {
                                                    {"LimMin",     NumberText(low)  },
                                                    {"LimMax",     NumberText(high) },
                                                    {"FlipLimMin", NumberText(-high)},
                                                    {"FlipLimMax", NumberText(-low) }
            });
        }
        Connect("Hinge", joint, std::move(attributes));
    } else if (name == "joint") {
        const std::string type = std::to_string(step.Whole());
        Connect("Ball", Placement::At(step.Place()),
                {
                    {"type", type}
        });
    } else if (name == "fixed") {
        const std::string type = std::to_string(step.Whole());
        const Placement joint = ReadJoint(step);
        Connect("Fixed", joint,
                {
                    {"type", type                         },
                    {"axes", step.Has("turns") ? "1" : "0"}
        });
    } else if (name == "line") { // an axle's field by its type
        const int type = step.Whole();
        const Placement along = ReadLine(step);
        const double length = step.Number();
        Attributes attributes = LineAttributes(type, length, step.Has("startcapped"), step.Has("endcapped"));
        if (step.Has("grabbing"))
            attributes.emplace_back("grabbing", "1");
        Connect("Axel", along, std::move(attributes));
    } else if (name == "rail") { // runs to the back of its frame; the second direction is its upper side
        const int type = step.Whole();
        const Vec place = step.Place(), z = -Direction(step.Word(), step), y = Direction(step.Word(), step);
        Connect("Rail", {Cross(y, z), y, z, place}, LineAttributes(type, step.Number()));
    } else if (name == "slider") {
        const int type = step.Whole();
        const Placement joint = ReadJoint(step);
        const double length = step.Number();
        Connect("Slider", joint, LineAttributes(type, length, step.Has("startcapped"), step.Has("endcapped")));
    } else if (name == "sockets" || name == "studs") { // a planar field by its type, without a shape
        const std::string type = std::to_string(step.Whole());
        const int columns = step.Whole(), rows = step.Whole();
        const Vec first = step.Place();
        const Placement facing = FacingTowards(step.HasMore() ? step.Word() : "up", step);
        std::string cells;
        const std::string pattern = step.Option("cells", std::string());
        for (char c : pattern)
            cells += c == '/' ? ' ' : c; // the format allows blanks behind a comma only
        Connect(cells.empty() ? "Simple2DField" : "Custom2DField",
                Placement::At(first) * facing *
                    Placement::At({
                        -0.4, 0, -0.4
        }),
                {{"type", type}, {"width", std::to_string(columns * 2)}, {"height", std::to_string(rows * 2)}}, cells);
    } else {
        return false;
    }
    return true;
}

bool Workbench::DoSetting(Step& step) {
    const std::string& name = step.Name();
    if (name == "frame") {
        frame = {};
        if (step.HasMore())
            frame = Placement::At(step.Place());
        while (step.HasMore()) {
            const std::string turn = step.Word();
            const double degrees = step.Number();
            const Vec axis = turn == "x" ? Vec{1, 0, 0} : turn == "y" ? Vec{0, 1, 0} : Vec{0, 0, 1};
            if (turn != "x" && turn != "y" && turn != "z")
                step.Fail("a frame turns about x, y or z");
            frame = frame * Placement::Turn(axis, degrees);
        }
    } else if (name == "surface") {
        const int surface = step.Whole();
        const Vec direction = Direction(step.Word(), step);
        Box box{
            {-1e3, -1e3, -1e3},
            {1e3,  1e3,  1e3 }
        };
        const std::vector<Bend> corners = step.Groups().empty() ? std::vector<Bend>{} : step.Path();
        if (!corners.empty()) {
            box = {};
            for (const Bend& corner : corners)
                box.Add(corner.place);
        }
        design.skin.SetSurface(surface, direction, step.Option("within", 1.0), box);
    } else if (name == "volume") { // a capsule of its own, for slim things that turn in holes
        const Placement along = ReadLine(step);
        const double length = step.Number(), radius = step.Number();
        AddVolume(MakeCapsule(along, length, radius));
    } else if (name == "camera") {
        const double latitude = step.Number(), longitude = step.Number();
        design.camera = {latitude * Pi / 180, longitude * Pi / 180};
    } else if (name == "alias") {
        design.annotations["aliases"] = step.Word();
    } else {
        return false;
    }
    return true;
}

std::vector<Design> ReadDesigns(const std::string& path) {
    std::vector<Design> designs;
    std::vector<std::pair<std::size_t, Line>> steps; // which design, and the text of its steps
    std::string group;
    for (const Line& line : ReadLines(path)) {
        const std::size_t colon = line.text.find(':');
        if (line.isIndented) {
            if (designs.empty())
                throw DescriptionError(line.place + ": an indented line belongs to the design above it");
            steps.emplace_back(designs.size() - 1, line);
        } else if (line.text.starts_with("group ")) {
            group = SplitText(line.text.substr(6), ' ').at(0);
        } else if (colon != std::string::npos && std::isdigit(static_cast<unsigned char>(line.text[0]))) {
            const std::size_t blank = line.text.find(' ');
            Design& design = designs.emplace_back();
            design.id = static_cast<int>(ParseNumber(line.text.substr(0, blank), line.place));
            design.name = SplitText(line.text.substr(blank, colon - blank), '\n').at(0);
            design.annotations["maingroupid"] = group;
            steps.emplace_back(designs.size() - 1, Line{line.text.substr(colon + 1), line.place});
        } else {
            throw DescriptionError(line.place + ": expected \"group NUMBER\" or \"NUMBER NAME: STEPS\"");
        }
    }
    for (std::size_t i = 0; i < designs.size(); ++i) {
        Workbench workbench(designs[i]);
        for (const auto& [owner, line] : steps)
            if (owner == i)
                for (const std::string& step : SplitText(line.text, ';'))
                    workbench.Do(Step(step, line.place));
    }
    return designs;
}
}
