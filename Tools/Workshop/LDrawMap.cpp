#include "Workshop/Catalogue.h"

namespace PLOQ::Workshop {
// Names of our own: nothing else knows them, but what we write we can read. Every name needs a transformation, the
// identity, or its part would be left out.
static std::string NameOf(int design) {
    return "qmz" + std::to_string(design) + ".dat";
}

std::string WriteLDrawMap(const Catalogue& catalogue) {
    std::string text = "<LDrawMapping versionMajor=\"1\">\n", transformations;
    for (const Material& material : catalogue.materials)
        text += "<Material" + XMLAttribute("ldraw", material.id) + XMLAttribute("ploq", material.id) + "/>\n";
    for (const auto& [id, design] : catalogue.designs) {
        text += "<Brick" + XMLAttribute("ldraw", NameOf(id)) + XMLAttribute("ploq", id) + "/>\n";
        transformations += "<Transformation" + XMLAttribute("ldraw", NameOf(id)) + "/>\n";
    }
    for (const Assembly& assembly : catalogue.assemblies) {
        text += "<Assembly" + XMLAttribute("ldraw", NameOf(assembly.id)) + XMLAttribute("ploq", assembly.id) + ">\n";
        for (const Assembly::Part& part : assembly.parts) {
            text += "<Part" + XMLAttribute("ldraw", NameOf(part.design)) + XMLAttribute("color", part.material);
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
