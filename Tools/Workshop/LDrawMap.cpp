/*
 * Turns the catalogue into one XML text that maps its colours and designs to LDraw. One pass over
 * the designs and assemblies fills two strings, the entries and their transformations, and the
 * second is put behind the first at the end. So whatever gets an entry under a name gets its
 * transformation in the same step.
 */
#include "Workshop/Catalogue.h"

namespace PLOQ::Workshop {
// Names of our own: nothing else knows them, but what we write we can read. Every name needs a transformation, the
// identity, or its part would be left out.
static std::string NameOf(int design) {
    return "qmz" + std::to_string(design) + ".dat";
}

std::string WriteLDrawMap(const Catalogue& catalogue) {
    std::string text = "<LDrawMapping versionMajor=\"1\">\n", transformations;
    // Of several lines for one material the last is used for writing.
    for (const Material& material : catalogue.materials)
        for (auto colour = material.ldrawColours.rbegin(); colour != material.ldrawColours.rend(); ++colour)
            text += "<Material" + XMLAttribute("ldraw", *colour) + XMLAttribute("ploq", material.id) + "/>\n";
    for (const auto& [id, design] : catalogue.designs) {
        text += "<Brick" + XMLAttribute("ldraw", NameOf(id)) + XMLAttribute("ploq", id) + "/>\n";
        transformations += "<Transformation" + XMLAttribute("ldraw", NameOf(id)) + "/>\n";
    }
    for (const Assembly& assembly : catalogue.assemblies) {
        text += "<Assembly" + XMLAttribute("ldraw", NameOf(assembly.id)) + XMLAttribute("ploq", assembly.id) + ">\n";
        for (const Assembly::Part& part : assembly.parts) {
            // The part's material must be in the catalogue, as the result is used at once. The
            // first of its LDraw numbers is the one that the reversed lines above put last, so
            // both agree; a material without any gets 0.
            const std::vector<int>& colours = catalogue.FindMaterial(part.material)->ldrawColours;
            text += "<Part" + XMLAttribute("ldraw", NameOf(part.design)) +
                    XMLAttribute("color", colours.empty() ? 0 : colours[0]);
            // A part with a negative `on` hangs on no other and gets no joint. Otherwise the joint
            // is taken from the part's own frame to the assembly's.
            if (part.on >= 0) {
                const Vec joint = part.place.Point(part.joint.ours.origin);
                text += XMLAttribute("on", part.on) + XMLAttribute("tx", joint.x) + XMLAttribute("ty", joint.y) +
                        XMLAttribute("tz", joint.z);
            }
            // Twelve numbers, m0 to m11, column by column: the origin is m0 to m2, and the y
            // axis's z is m8.
            int number = 0;
            for (const Vec column : {part.place.origin, part.place.x, part.place.y, part.place.z})
                for (int axis = 0; axis < 3; ++axis)
                    text += XMLAttribute("m" + std::to_string(number++), Axis(column, axis));
            text += "/>\n";
        }
        text += "</Assembly>\n";
        transformations += "<Transformation" + XMLAttribute("ldraw", NameOf(assembly.id)) + "/>\n";
    }
    return text + transformations + "</LDrawMapping>\n";
}
}
