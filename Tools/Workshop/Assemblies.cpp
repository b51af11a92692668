/*
 * Reads assemblies from a description and writes each one as an XML model. ReadAssemblies goes
 * through the lines once: a heading starts an assembly, and the indented lines below it go to an
 * Assembler, which works out where each part sits from the connection that holds it. A part can
 * only hang on an earlier one, so its place follows from one that is already known.
 * WriteAssemblyModel uses these places as they are and needs the same designs again, since a part
 * keeps only its design's number.
 */
#include "Workshop/Catalogue.h"
#include <algorithm>
#include <optional>

namespace PLOQ::Workshop {
namespace {
// Puts parts together by their connections, and remembers which ones are taken.
class Assembler {
public:
    Assembler(Assembly& newAssembly, const std::map<int, Design>& newDesigns)
        : assembly(newAssembly), designs(newDesigns) {}

    // "4022 199 on 7 Hinge 25 turned=30"
    void AddPart(const Line& line) {
        Step step("part " + line.text, line.place);
        Assembly::Part part;
        part.design = step.Whole();
        part.material = step.Whole();
        if (!designs.contains(part.design))
            step.Fail("there is no such design");
        // Must come before Take is called for the new part: it isn't in assembly.parts yet, but
        // its index, parts.size(), already needs a set here.
        taken.emplace_back();
        if (step.Has("on")) {
            const int number = step.Whole();
            if (number < 1 || number > static_cast<int>(assembly.parts.size()))
                step.Fail("that part comes later or not at all");
            const std::string element = step.Word();
            const int type = step.Whole();
            part.on = number - 1;
            const Assembly::Part& other = assembly.parts[part.on];
            const auto theirs = Take(part.on, other.design, element, type);
            // Matching types differ in the lowest bit only: for 25 on the other part this one
            // needs 24, and for 24 it needs 25.
            const auto ours = Take(static_cast<int>(assembly.parts.size()), part.design, element, type ^ 1);
            if (!theirs || !ours)
                step.Fail(std::string(theirs ? "this" : "the other") + " part has no such connection free");
            part.joint = {*theirs, *ours, type};
            // The seat is relative to the other part, so that part's place goes first. With type
            // 25 on the other part, turned=30 turns by 30 degrees; with 24 it turns by -30.
            part.place = other.place * part.joint.GetSeat(step.Option("turned", 0.0));
        } else if (!assembly.parts.empty()) {
            step.Fail("only the first part stands by itself");
        }
        step.CheckAllUsed();
        assembly.parts.push_back(part);
    }

private:
    // The first such connection that is still free, in the frame of the design.
    std::optional<Placement> Take(int part, int design, const std::string& element, int type) {
        for (const Bone& bone : designs.at(design).bones)
            for (const Connection& connection : bone.connections) {
                const bool fits =
                    connection.element == element && connection.attributes[0].second == std::to_string(type);
                // insert gives false for a connection that is taken already, and the search goes
                // on. One that doesn't fit is never marked.
                if (fits && taken[part].insert(&connection).second)
                    return Placement::At(bone.place) * connection.frame;
            }
        return std::nullopt;
    }

    Assembly& assembly;
    const std::map<int, Design>& designs;
    // One set for each part, in the order of assembly.parts. Parts of one design share the same
    // Connection objects, so a single set would let them block each other.
    std::vector<std::set<const Connection*>> taken;
};
}

std::vector<Assembly> ReadAssemblies(const std::string& path, const std::map<int, Design>& designs) {
    std::vector<Assembly> assemblies;
    std::unique_ptr<Assembler> assembler;
    std::string group;
    for (const Line& line : ReadLines(path)) {
        if (line.isIndented && assembler) {
            assembler->AddPart(line);
        } else if (line.text.starts_with("group ")) {
            // Holds for all assemblies that follow, up to the next such line.
            group = SplitText(line.text.substr(6), ' ').at(0);
        } else if (!line.isIndented && line.text.ends_with(':')) {
            // The assembler holds on to its assembly until the next one begins.
            assembler.reset();
            // This may move the assemblies before it, so no assembler may still refer to one of
            // them here.
            Assembly& assembly = assemblies.emplace_back();
            const std::size_t blank = line.text.find(' ');
            assembly.id = static_cast<int>(ParseNumber(line.text.substr(0, blank), line.place));
            assembly.name = SplitText(line.text.substr(blank), ':').at(0);
            assembly.group = group;
            assembler = std::make_unique<Assembler>(assembly, designs);
        } else {
            throw DescriptionError(line.place + ": expected \"group NUMBER\", \"NUMBER NAME:\" or an indented part");
        }
    }
    return assemblies;
}

static std::string PlaceText(Vec v) {
    return NumberText(v.x) + "," + NumberText(v.y) + "," + NumberText(v.z);
}

// Parts of one design look alike to whoever matches a model with this assembly. Each of them is told by where its
// origin lies, seen from a part that is there only once.
static std::string MapEqualParts(const Assembly& assembly) {
    const auto countOf = [&](int design) {
        return std::count_if(assembly.parts.begin(), assembly.parts.end(),
                             [&](const Assembly::Part& part) { return part.design == design; });
    };
    // The first part whose design occurs once. Without one there is nothing to measure from, and
    // no PartMap is written at all.
    const auto anchor = std::find_if(assembly.parts.begin(), assembly.parts.end(),
                                     [&](const Assembly::Part& part) { return countOf(part.design) == 1; });
    std::string text;
    // With designs 4022, 4022 and 4030 the last is the anchor, and both others get an entry. If
    // the anchor lies unturned at 0,1,0, a part at 2,1,0 is written as 2,0,0.
    for (const Assembly::Part& part : assembly.parts)
        if (countOf(part.design) > 1 && anchor != assembly.parts.end())
            text += "<PartMap" + XMLAttribute("part", part.design) + XMLAttribute("relativeTo", anchor->design) +
                    " atIndex=\"0\"" +
                    XMLAttribute("relativeToOffset", PlaceText(anchor->place.Inverse().Point(part.place.origin))) +
                    " offset=\"0,0,0\"/>\n";
    return text;
}

std::string WriteAssemblyModel(const Assembly& assembly, const std::map<int, Design>& designs) {
    std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<QBFML versionMajor=\"5\" versionMinor=\"0\"" +
                       XMLAttribute("name", assembly.name) + ">\n<Meta>\n<Annotation" +
                       XMLAttribute("designname", assembly.name) + XMLAttribute("maingroupid", assembly.group) +
                       "/>\n" + MapEqualParts(assembly) + "</Meta>\n<Bricks>\n<Brick refID=\"0\"" +
                       XMLAttribute("designID", assembly.id) + ">\n";
    // Runs on through all parts, so that no bone number occurs twice: after a first part with two
    // bones the next one begins at 2.
    int boneCount = 0;
    for (std::size_t i = 0; i < assembly.parts.size(); ++i) {
        const Assembly::Part& part = assembly.parts[i];
        Vec axis;
        double degrees;
        part.place.GetTurn(axis, degrees);
        text += "<Part" + XMLAttribute("refID", std::to_string(i)) + XMLAttribute("designID", part.design) +
                XMLAttribute("materials", part.material) + ">";
        for (const Bone& bone : designs.at(part.design).bones)
            text += "<Bone" + XMLAttribute("refID", boneCount++) + XMLAttribute("angle", degrees) +
                    XMLAttribute("a", PlaceText(axis)) + XMLAttribute("t", PlaceText(part.place.Point(bone.place))) +
                    "/>";
        text += "</Part>\n";
    }
    return text + "</Brick>\n</Bricks>\n</QBFML>\n";
}
}
