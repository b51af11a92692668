/*
 * Reads the list of colours, one to a line, and writes materials out again as an XML table. In
 * between, red, green, blue and alpha are shares from 0 to 1, which the writer multiplies by 255.
 * The reader keeps the order of the lines and gives up at the first mistake, so a list that comes
 * back has unique numbers and known finishes.
 */
#include "Catalogue/MaterialTypeNames.h"
#include "Workshop/Catalogue.h"
#include <algorithm>

namespace PLOQ::Workshop {
// "21: 180 0 0 alpha=150 finish=shinySteel ldraw=4"
std::vector<Material> ReadMaterials(const std::string& path) {
    std::vector<Material> materials;
    std::set<int> ldrawColours;
    for (const Line& line : ReadLines(path)) {
        const std::size_t colon = line.text.find(':');
        if (colon == std::string::npos)
            throw DescriptionError(line.place + ": expected \"NUMBER: RED GREEN BLUE\"");
        // The word in front stands where a step has its name, so that red is the first value to be
        // read.
        Step step("material " + line.text.substr(colon + 1), line.place);
        Material material;
        material.id = static_cast<int>(ParseNumber(line.text.substr(0, colon), line.place));
        const auto share = [&](double value) {
            // Put as a negation so that NaN fails too, as each comparison with it is false. 51
            // becomes 0.2.
            if (!(value >= 0 && value <= 255))
                step.Fail("red, green, blue and alpha go from 0 to 255");
            return value / 255;
        };
        material.colour.red = share(step.Number());
        material.colour.green = share(step.Number());
        material.colour.blue = share(step.Number());
        material.colour.alpha = share(step.Option("alpha", 255.0));
        material.finish = step.Option("finish", material.finish);
        // The set spans all lines, so an LDraw number may occur only once in the whole list, even
        // within one line. This keeps the way back from LDraw's number to a material unambiguous.
        for (const std::string& text : SplitText(step.Option("ldraw", std::string()), ',')) {
            material.ldrawColours.push_back(static_cast<int>(ParseNumber(text, line.place)));
            if (!ldrawColours.insert(material.ldrawColours.back()).second)
                step.Fail("another colour has LDraw's number " + text);
        }
        // Comes after the last value is read, or the options would still count as unused.
        step.CheckAllUsed();
        // Checks the finish that a material has by default as well.
        if (std::ranges::count(MaterialTypeNames, material.finish) == 0)
            step.Fail("there is no finish \"" + material.finish + "\"");
        if (material.id < 1 || material.id > 830)
            step.Fail("colours have numbers from 1 to 830");
        if (std::any_of(materials.begin(), materials.end(), [&](const Material& m) { return m.id == material.id; }))
            step.Fail("another colour has this number");
        materials.push_back(material);
    }
    return materials;
}

std::string WriteMaterialTable(const std::vector<Material>& materials) {
    std::string text = "<Materials>\n";
    for (const Material& material : materials)
        text += "<Material" + XMLAttribute("MatID", material.id) + XMLAttribute("Red", material.colour.red * 255) +
                XMLAttribute("Green", material.colour.green * 255) + XMLAttribute("Blue", material.colour.blue * 255) +
                XMLAttribute("Alpha", material.colour.alpha * 255) + XMLAttribute("MaterialType", material.finish) +
                "/>\n";
    return text + "</Materials>\n";
}
}
