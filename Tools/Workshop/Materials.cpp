#include "Workshop/Catalogue.h"

namespace PLOQ::Workshop {
// "21: 180 0 0 alpha=150 finish=shinySteel"
std::vector<Material> ReadMaterials(const std::string& path) {
    std::vector<Material> materials;
    for (const Line& line : ReadLines(path)) {
        const std::size_t colon = line.text.find(':');
        if (colon == std::string::npos)
            throw DescriptionError(line.place + ": expected \"NUMBER: RED GREEN BLUE\"");
        Step step("material " + line.text.substr(colon + 1), line.place);
        Material material;
        material.id = static_cast<int>(ParseNumber(line.text.substr(0, colon), line.place));
        material.colour.red = step.Number() / 255;
        material.colour.green = step.Number() / 255;
        material.colour.blue = step.Number() / 255;
        material.colour.alpha = step.Option("alpha", 255.0) / 255;
        material.finish = step.Option("finish", material.finish);
        step.CheckAllUsed();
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
