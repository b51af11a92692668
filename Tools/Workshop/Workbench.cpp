/*
 * Turns a description file into designs: a numbered line opens a design, and its steps run one by
 * one through the step tables. The steps call back into the workbench, which moves what they give
 * from its current frame into the design's space and stores it there. Frame and layer last from
 * step to step, so order matters; each design gets a new workbench.
 */
#include "Workshop/Workbench.h"

namespace PLOQ::Workshop {
void Workbench::Do(Step step) {
    // The first table with the name wins, so a row of the same name in a later table is never
    // reached.
    for (const StepTable* table : {&ShapeSteps, &BodySteps, &FittingSteps, &ConnectionSteps})
        if (const auto found = table->find(step.Name()); found != table->end()) {
            return step.Do([&](Step& used) { found->second(*this, used); });
        }
    step.Fail("there is no such step");
}

void Workbench::Add(const Solid& solid, Layer only) {
    const Solid placed = solid.Placed(frame);
    design.NoteShape(placed);
    // Both the step's layer and the caller's must allow a side: SkinOnly with BumperOnly changes
    // neither, though the shape is still noted.
    if (layer != BumperOnly && only != BumperOnly)
        design.skin = design.skin + placed;
    if (layer != SkinOnly && only != SkinOnly)
        design.bumper = design.bumper + placed;
}

// Takes away only from what is there already: a later Add can fill the hole again, and attached
// pieces stay whole.
void Workbench::Cut(const Solid& solid, Layer only) {
    const Solid placed = solid.Placed(frame);
    if (layer != BumperOnly && only != BumperOnly)
        design.skin = design.skin - placed;
    if (layer != SkinOnly && only != SkinOnly)
        design.bumper = design.bumper - placed;
}

void Workbench::Attach(const Solid& solid, Piece piece) {
    for (Piece::Cylinder& cylinder : piece.cylinders) {
        // The foot is a place, so it turns and moves; the direction only turns.
        cylinder.foot = frame.Point(cylinder.foot);
        cylinder.direction = frame.Direction(cylinder.direction);
    }
    design.pieces.push_back(std::move(piece));
    const Solid placed = solid.Placed(frame);
    design.NoteShape(placed);
    design.attached.Append(placed);
}

void Workbench::AddVolume(CollisionVolume volume) {
    volume.frame = frame * volume.frame;
    design.AddVolume(volume);
}

void Workbench::Connect(std::string element, const Placement& place, Attributes attributes, std::string cells,
                        Vec middle) {
    Placement placed = frame * place;
    Bone& bone = design.bones[design.FindBone(placed.Point(middle))];
    // Only after the bone is found, as the search uses the design's space. With the bone at y = 2,
    // an origin at y = 5 becomes 3.
    placed.origin = placed.origin - bone.place;
    bone.connections.push_back({std::move(element), placed, std::move(attributes), std::move(cells)});
}

std::vector<Design> ReadDesigns(const std::string& path) {
    std::vector<Design> designs;
    std::string group;
    const auto doSteps = [&](const std::string& steps, const std::string& place, Workbench& workbench) {
        for (const std::string& step : SplitText(steps, ';'))
            workbench.Do(Step(step, place));
    };
    std::unique_ptr<Workbench> workbench;
    std::unique_ptr<Design> design;
    const auto finish = [&] {
        if (design)
            designs.push_back(std::move(*design));
        design.reset();
    };
    for (const Line& line : ReadLines(path)) {
        const std::size_t colon = line.text.find(':'), blank = line.text.find(' ');
        if (line.isIndented && design) {
            doSteps(line.text, line.place, *workbench);
        } else if (line.text.starts_with("group ")) {
            // "group 12 Bricks" has its second blank at 8, which gives 2 characters: "12". Without
            // that blank, the rest of the line is taken.
            group = line.text.substr(6, line.text.find(' ', 6) - 6);
            (void)ParseNumber(group, line.place);
        } else if (colon != std::string::npos && blank < colon &&
                   std::isdigit(static_cast<unsigned char>(line.text[0]))) {
            finish();
            design = std::make_unique<Design>();
            // The workbench holds a reference to its design, so it is replaced along with it,
            // before any step runs.
            workbench = std::make_unique<Workbench>(*design);
            design->id = static_cast<int>(ParseNumber(line.text.substr(0, blank), line.place));
            design->name = SplitText(line.text.substr(blank, colon - blank), '\n').at(0);
            design->annotations["maingroupid"] = group;
            doSteps(line.text.substr(colon + 1), line.place, *workbench);
        } else {
            throw DescriptionError(line.place + ": expected \"group NUMBER\" or \"NUMBER NAME: STEPS\"");
        }
    }
    // No further header follows the last design to close it.
    finish();
    return designs;
}
}
