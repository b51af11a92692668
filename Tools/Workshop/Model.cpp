/*
 * Builds a model from a description, line by line from top to bottom. The reader keeps what
 * earlier lines have set up: the colour names, the named bricks, the current frame and the groups,
 * of which the last takes new bricks. So a line only affects those below it, and a name must be
 * given before its use. A brick is first put together from its parts, then moved as a whole to its
 * seat on a named brick or its place in the frame, and then copied for each repetition.
 */
#include "Workshop/Model.h"
#include "Workshop/Fittings.h"
#include "Workshop/Joining.h"
#include <algorithm>

namespace PLOQ::Workshop {
namespace {
// Descriptions count in knobs to the right and to the front, and in low bodies upwards.
Vec ReadGridPlace(Step& step) {
    // "2 3 1" becomes 1.6, 0.96 and 0.8: three low bodies are as high as one high body.
    const Vec place = step.Place();
    return {place.x * Knob, place.y * LowBody, place.z * Knob};
}

// "x 30 y 90": about the frame's own axes, one after the other.
Placement ReadTurns(Step& step) {
    Placement turns;
    // Takes everything up to the end of the step, so turns must come last. Each is multiplied on
    // the right, which makes it go about axes that the earlier ones have turned already.
    while (step.HasMore()) {
        const std::string axis = step.Word();
        if (axis != "x" && axis != "y" && axis != "z")
            step.Fail("a turn is an axis, x, y or z, and degrees");
        turns = turns * Placement::Turn(axis == "x" ? Right : axis == "y" ? Up : Front, step.Number());
    }
    return turns;
}

// Where the front of a brick looks.
Placement ReadFacing(Step& step) {
    const std::pair<const char*, double> directions[] = {{"front", 0}, {"right", 90}, {"back", 180}, {"left", -90}};
    for (const auto& [name, degrees] : directions)
        if (step.Has(name))
            return Placement::Turn(Up, degrees);
    // No direction means the same as "front".
    return {};
}

// Holds the state between the lines of one description. Lines must be handed over in their order,
// and the model is taken out after the last one.
class ModelReader {
public:
    explicit ModelReader(const Catalogue& newCatalogue) : catalogue(newCatalogue) {}

    // A brick comes with the indented lines below it, which are about its parts.
    void Read(const Line& line, const std::vector<Line>& details) {
        Step step(line.text, line.place);
        // One copy without a shift is where repetitions start from. The cast is needed because
        // isdigit must not get a negative char.
        if (std::isdigit(static_cast<unsigned char>(line.text[0])) || step.Name() == "repeat")
            return AddBricks(step, line, details, {{}});
        if (!details.empty())
            throw DescriptionError(details[0].place + ": an indented line belongs below a brick");
        if (step.Name() == "colour")
            ReadColour(step);
        else if (step.Name() == "group")
            ReadGroup(step);
        else if (step.Name() == "camera")
            ReadCamera(step);
        else if (step.Name() == "frame")
            ReadFrame(step);
        else
            step.Fail("expected a design's number, \"repeat\", \"group\", \"frame\", \"colour\" or \"camera\"");
    }

    Model model;

private:
    void ReadColour(Step& step) {
        const std::string name = step.Word();
        // The colour may itself be a name from above. Giving a name again replaces it for later
        // lines, while bricks already made keep their number.
        colours[name] = ColourOf(step.Word(), step);
        step.CheckAllUsed();
    }
    int ColourOf(const std::string& word, const Step& step) const {
        // Names go first, so a name that looks like a number hides the material with that number.
        if (const auto named = colours.find(word); named != colours.end())
            return named->second;
        // Compared as text: "021" doesn't find material 21.
        for (const Material& material : catalogue.materials)
            if (std::to_string(material.id) == word)
                return material.id;
        step.Fail("there is no colour \"" + word + "\"");
    }
    void ReadGroup(Step& step) {
        std::string name = step.Word();
        // The words are joined again with single spaces between them.
        while (step.HasMore())
            name += ' ' + step.Word();
        model.groups.push_back({name, {}});
    }
    void ReadCamera(Step& step) {
        model.latitude = step.Number();
        model.longitude = step.Number();
        step.CheckAllUsed();
    }
    void ReadFrame(Step& step) {
        // Each frame starts again from the world and not from the frame before, so a bare "frame"
        // line ends the last one.
        frame = {};
        if (step.Has("on")) {
            const std::vector<Model::Part>& parts = Find(step.Word(), step).parts;
            // Parts count from 1. The frame is that of the part's first bone, even if the part has
            // several.
            const double number = step.Option("part", 1.0);
            if (number < 1 || number > static_cast<double>(parts.size()))
                step.Fail("there is no such part");
            frame = parts[static_cast<std::size_t>(number) - 1].bones[0];
        }
        if (step.HasMore()) {
            const Vec place = ReadGridPlace(step);
            // The shift comes before the turns, so the frame turns about its new place, and the
            // place itself is counted along the axes of the brick it is on.
            frame = frame * Placement::At(place) * ReadTurns(step);
        }
        step.CheckAllUsed();
    }

    // `copies`: where the brick stands again, seen from its first place.
    void AddBricks(Step& step, const Line& line, const std::vector<Line>& details, std::vector<Vec> copies) {
        if (step.Name() == "repeat") {
            // Repeats can be nested, and the limit holds for their product: after "repeat 10" the
            // next count may be 100 at most. Dividing, unlike multiplying, can't overflow, and
            // there is at least one copy to divide by.
            const int count = step.Whole();
            if (count < 1 || count > 1000 / static_cast<int>(copies.size()))
                step.Fail("a line makes 1 to 1000 bricks");
            const Vec stride = ReadGridPlace(step);
            // Repeats the whole pattern so far: 4 copies repeated 3 times make 12. The first round
            // has a shift of zero, so the brick's first place remains among them.
            std::vector<Vec> all;
            for (int i = 0; i < count; ++i)
                for (const Vec copy : copies)
                    all.push_back(copy + stride * i);
            // What follows the stride is read as a step of its own, which is another "repeat" or
            // the brick itself.
            Step rest = step.Rest();
            return AddBricks(rest, line, details, all);
        }
        if (model.groups.empty())
            step.Fail("a \"group\" must come first");
        const std::string name = step.Option("name", std::string());
        if (!name.empty() && copies.size() > 1)
            step.Fail("only a single brick can have a name");
        const Model::Brick brick = MakeBrick(step, line, details);
        // The brick is made only once, however many copies there are. The strides follow the
        // frame's axes, so in a turned frame the row turns as well.
        for (const Vec copy : copies) {
            Model::Brick& placed = model.groups.back().bricks.emplace_back(brick);
            Move(placed, Placement::At(frame.Direction(copy)));
        }
        // A named brick has a single copy with no shift, so what is stored here stands exactly
        // where the one in the group does.
        if (!name.empty() && !named.emplace(name, brick).second)
            step.Fail("another brick has that name already");
    }

    Model::Brick MakeBrick(Step& step, const Line& line, const std::vector<Line>& details) {
        Model::Brick brick;
        brick.design = static_cast<int>(ParseNumber(step.Name(), line.place));
        brick.place = line.place;
        const std::string colour = step.Word();
        const auto assembly = std::find_if(catalogue.assemblies.begin(), catalogue.assemblies.end(),
                                           [&](const Assembly& candidate) { return candidate.id == brick.design; });
        // Assemblies are looked for first, so one hides a design with the same number.
        if (assembly != catalogue.assemblies.end()) {
            if (colour != "-")
                step.Fail("the colours of its parts stand in lines of their own: write \"-\" here");
            brick.parts = MakeAssembly(*assembly, details);
        } else {
            if (!catalogue.designs.contains(brick.design))
                step.Fail("there is no such design");
            brick.parts = {MakePart(brick.design, ColourOf(colour, step), details)};
            // A single design has its picture on the brick's line, since its indented lines are
            // for bends. In an assembly the picture stands on the line of its part.
            Decorate(brick.parts[0], step);
        }
        if (step.Has("on")) {
            const Model::Brick& other = Find(step.Word(), step);
            Move(brick, FindSeat(brick, other, step, catalogue.designs));
        } else {
            const Vec place = ReadGridPlace(step);
            // The brick must be turned before its foot is looked for, because turning changes
            // which knob is leftmost and rearmost. The frame comes last, so that the foot is found
            // while the brick is still upright. With a foot at 0.4, 0, 0.4 and the place "2 0 0"
            // the brick moves by 1.2, 0, -0.4 within the frame.
            Move(brick, ReadFacing(step));
            Move(brick, frame * Placement::At(place - FindFoot(brick, catalogue.designs)));
        }
        step.CheckAllUsed();
        return brick;
    }

    // The parts of an assembly, with what the indented lines change: "part 3 21 turned=40 with=512".
    std::vector<Model::Part> MakeAssembly(Assembly assembly, const std::vector<Line>& details) const {
        // The assembly is a copy of the catalogue's, as the places in it are overwritten below.
        std::vector<Model::Part> parts;
        for (const Assembly::Part& part : assembly.parts)
            parts.push_back({part.design, part.material, {}, {}});
        std::map<int, double> turned;
        for (const Line& line : details) {
            Step step(line.text, line.place);
            // Another word gives 0, which fails the check below like a wrong number does.
            const int number = step.Name() == "part" ? step.Whole() : 0;
            if (number < 1 || number > static_cast<int>(parts.size()))
                step.Fail("expected \"part\" and the number of one");
            Model::Part& part = parts[number - 1];
            if (step.HasMore())
                part.material = ColourOf(step.Word(), step);
            turned[number - 1] = step.Option("turned", 0.0);
            Decorate(part, step);
            step.CheckAllUsed();
        }
        // The place of the part below has been renewed by the time it is used, so a turn carries
        // along everything that hangs on the turned part. This needs `on` to name an earlier part.
        // Parts without a line of their own get a turn of 0 from the map.
        for (std::size_t i = 0; i < parts.size(); ++i) {
            Assembly::Part& part = assembly.parts[i];
            // Later parts hang on earlier ones, so they follow.
            if (part.on >= 0)
                part.place = assembly.parts[part.on].place * part.joint.GetSeat(turned[static_cast<int>(i)]);
            parts[i].bones = {part.place};
        }
        return parts;
    }

    // A flexible design bends where the indented lines say so: "bend 2 4 z 30" turns each joint from the second to the
    // fourth.
    Model::Part MakePart(int id, int material, const std::vector<Line>& details) const {
        const std::vector<Bone>& bones = catalogue.designs.at(id).bones;
        std::vector<Placement> bends(bones.size());
        for (const Line& line : details) {
            Step step(line.text, line.place);
            // A joint has the number of the bone that hangs on it. Bone 0 hangs on nothing, so
            // joints go from 1 to one less than the number of bones.
            const int first = step.Name() == "bend" ? step.Whole() : 0, last = first ? step.Whole() : 0;
            if (first < 1 || last < first || last >= static_cast<int>(bones.size()))
                step.Fail("expected \"bend\" and the numbers of the first and last joint that bend");
            const Placement turn = ReadTurns(step);
            // Bends of several lines add up at the same joint, in the order of the lines.
            for (int joint = first; joint <= last; ++joint)
                bends[joint] = bends[joint] * turn;
        }
        Model::Part part{id, material, {}, {}};
        for (std::size_t i = 0; i < bones.size(); ++i) {
            const Bone& bone = bones[i];
            if (i == 0) {
                part.bones.push_back(Placement::At(bone.place));
                continue;
            }
            // Read the product from the right: the bone's own joint goes to the origin, the bone
            // bends about it, and the joint then goes to that of the parent, wherever the parent
            // stands by now. With theirs at 1.6 along x and ours at -0.8, an unbent bone stands
            // 2.4 from its parent. Parents must come before their children in the list.
            const Vec theirs = bones[bone.parent].connections[bone.parentJoint].frame.origin;
            const Vec ours = bone.connections[bone.ownJoint].frame.origin;
            part.bones.push_back(part.bones[bone.parent] * Placement::At(theirs) * bends[i] * Placement::At(-ours));
        }
        return part;
    }

    // "with=512": a printed picture on every surface that takes it.
    void Decorate(Model::Part& part, Step& step) const {
        // 0 stands for no picture, so the part stays as it is.
        const int id = static_cast<int>(step.Option("with", 0.0));
        if (id == 0)
            return;
        for (const Decoration& decoration : catalogue.decorations)
            for (const auto& [design, surface] : decoration.surfaces)
                if (decoration.id == id && design == part.design)
                    part.decorations[surface] = id;
        if (part.decorations.empty())
            step.Fail("no surface takes that picture");
    }

    static void Move(Model::Brick& brick, const Placement& by) {
        // Multiplied on the left, so the move is in the world's directions and all bones keep
        // their places towards each other.
        for (Model::Part& part : brick.parts)
            for (Placement& bone : part.bones)
                bone = by * bone;
    }

    const Model::Brick& Find(const std::string& name, const Step& step) const {
        const auto found = named.find(name);
        if (found == named.end())
            step.Fail("no brick above has the name \"" + name + "\"");
        // Refers into the map, whose elements stay where they are when others are added.
        return found->second;
    }

    const Catalogue& catalogue;
    std::map<std::string, int> colours;
    // Whole copies, not pointers into the groups, whose vectors move their bricks as they grow.
    std::map<std::string, Model::Brick> named;
    Placement frame;
};
}

Model ReadModel(const std::string& path, const Catalogue& catalogue) {
    ModelReader reader(catalogue);
    const std::vector<Line> lines = ReadLines(path);
    for (std::size_t i = 0; i < lines.size();) {
        const Line& line = lines[i++];
        std::vector<Line> details;
        // Takes all indented lines up to the next one that isn't, so the outer loop goes on at
        // that one.
        while (i < lines.size() && lines[i].isIndented)
            details.push_back(lines[i++]);
        reader.Read(line, details);
    }
    // A member isn't moved by itself on return; without the move the whole model would be copied.
    return std::move(reader.model);
}
}
