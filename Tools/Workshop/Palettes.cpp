/*
 * Turns a list of boxes into the files that describe them, as a map from path to text. A "box"
 * line opens a box, a "colours" line sets its choice of colours, and other lines add bricks to it.
 * All this gathers in strings until the next box begins or the files are taken, and only then are
 * the box's files made. So the lines of a box must follow its "box" line, and Take comes last.
 */
#include "Workshop/Catalogue.h"
#include <algorithm>

namespace PLOQ::Workshop {
namespace {
// Writes one box after the other.
class PaletteWriter {
public:
    explicit PaletteWriter(const Catalogue& newCatalogue) : catalogue(newCatalogue) {}

    // "box Starter, Starter Box: brand=Crafton countable"
    void BeginBox(const Line& line) {
        // The box before must be filed first, since its folder, name and settings are overwritten
        // below.
        EndBox();
        const std::size_t comma = line.text.find(','), colon = line.text.find(':');
        // The first comma must come before the first colon: one that comes only among the settings
        // doesn't divide folder from name.
        if (comma == std::string::npos || colon == std::string::npos || comma > colon)
            throw DescriptionError(line.place + ": expected \"box FOLDER, NAME: SETTINGS\"");
        // 4 is the length of "box ". In "box Starter, Starter Box:" the comma is at 11, so 7
        // letters are left for the folder.
        folder = SplitText(line.text.substr(4, comma - 4), ' ').at(0);
        name = SplitText(line.text.substr(comma + 1, colon - comma - 1), '\n').at(0);
        Step step("settings " + line.text.substr(colon + 1), line.place);
        brand = step.Option("brand", std::string());
        isCountable = step.Has("countable");
        isBuyable = step.Has("buyable");
        step.CheckAllUsed();
        if (brand != "Crafton" && brand != "Robokin" && brand != "PLOQVennmoor" && brand != "QMZExtended")
            step.Fail("there is no brand \"" + brand + "\"");
        // The box just before is filed by now, so this finds it as well as the earlier ones.
        if (files.contains(folder + "/Info.baxml"))
            step.Fail("another box has the folder " + folder);
    }

    // "colours 26 199" or "colours all"
    void SetColours(const Line& line) {
        Step step(line.text, line.place);
        std::string grid;
        const auto add = [&](int id) { grid += "<Material" + XMLAttribute("id", id) + "/>"; };
        if (step.Has("all"))
            for (const Material& material : catalogue.materials)
                add(material.id);
        while (step.HasMore())
            add(CheckMaterial(step.Whole(), step));
        step.CheckAllUsed();
        // Replaces what an earlier "colours" line of the same box has set.
        colours = "<MaterialSelector><Grid width=\"8\">" + grid + "</Grid></MaterialSelector>\n";
    }

    // "1001-1011 1205 in 1 21 x 20 with 501 511"
    void AddBricks(const Line& line) {
        Step step("bricks " + line.text, line.place);
        std::vector<int> designs, colourIDs;
        std::string word = step.Word();
        for (; word != "in" && word != "x"; word = step.Word()) {
            // A single number is a range that begins and ends with itself, as its first and last
            // piece are the same.
            const std::vector<std::string> ends = SplitText(word, '-');
            const int first = static_cast<int>(ParseNumber(ends[0], line.place));
            const int last = static_cast<int>(ParseNumber(ends.back(), line.place));
            const std::size_t before = designs.size();
            // Numbers in a range that nothing has are passed over, and so are designs that belong
            // to an assembly: they come only with the whole of it.
            for (const auto& [id, design] : catalogue.designs)
                if (id >= first && id <= last && !catalogue.designsInAssemblies.contains(id))
                    designs.push_back(id);
            for (const Assembly& assembly : catalogue.assemblies)
                if (assembly.id >= first && assembly.id <= last)
                    designs.push_back(assembly.id);
            // A word that adds nothing is a mistake, even if the words before it found some.
            if (designs.size() == before)
                step.Fail("there is no brick " + word + " that can be had by itself");
        }
        // "in" gets into the loop and is skipped there; each word after it up to "x" is a colour.
        // Without "in" the word is "x" already and the list of colours stays empty.
        while (word == "in" || word != "x") {
            if (word != "in")
                colourIDs.push_back(CheckMaterial(static_cast<int>(ParseNumber(word, line.place)), step));
            word = step.Word();
        }
        const int quantity = step.Whole();
        std::vector<int> pictures;
        if (step.Has("with"))
            while (step.HasMore())
                pictures.push_back(step.Whole());
        step.CheckAllUsed();
        // Each design is checked by itself against the same pictures, so every design of a line
        // must take all of them.
        for (int design : designs)
            AddEntries(design, colourIDs, quantity, pictures, step);
    }

    std::map<std::string, std::string> Take() {
        EndBox();
        return std::move(files);
    }

private:
    int CheckMaterial(int id, const Step& step) const {
        if (!catalogue.FindMaterial(id))
            step.Fail("there is no colour " + std::to_string(id));
        return id;
    }

    void AddEntries(int design, std::vector<int> colourIDs, int quantity, const std::vector<int>& pictures,
                    const Step& step) {
        // Counts over the whole design. In an assembly one part may take 501 and another 511, and
        // together they make the 2 that the check at the end wants.
        std::size_t picturesUsed = 0;
        const auto assembly = std::find_if(catalogue.assemblies.begin(), catalogue.assemblies.end(),
                                           [&](const Assembly& a) { return a.id == design; });
        if (assembly != catalogue.assemblies.end()) {
            entries += "<Assembly" + XMLAttribute("designID", design) + XMLAttribute("quantity", quantity) + ">\n";
            // Each design in the assembly is listed once, however many parts have it, with the
            // material of the first. The colours of the line play no role here.
            std::set<int> done;
            for (const Assembly::Part& part : assembly->parts)
                if (done.insert(part.design).second)
                    entries += "<Part" + XMLAttribute("designID", part.design) +
                               XMLAttribute("materialID", part.material) + ">" +
                               Decorate(part.design, pictures, picturesUsed) + "</Part>\n";
            entries += "</Assembly>\n";
        } else {
            if (colourIDs.empty())
                colourIDs = {21};
            // Made once before the loop, so that the pictures count once and not again for each
            // colour.
            const std::string decorations = Decorate(design, pictures, picturesUsed);
            for (int colour : colourIDs)
                entries += "<Brick" + XMLAttribute("designID", design) + XMLAttribute("materialID", colour) +
                           XMLAttribute("quantity", quantity) + ">" + decorations + "</Brick>\n";
        }
        if (picturesUsed != pictures.size())
            step.Fail("design " + std::to_string(design) + " doesn't take all these pictures");
    }

    // Each picture goes onto the surface that takes it.
    std::string Decorate(int design, const std::vector<int>& pictures, std::size_t& picturesUsed) const {
        std::string text;
        for (const Decoration& decoration : catalogue.decorations) {
            // Only the first surface that a picture has on this design is used.
            const auto surface = std::find_if(decoration.surfaces.begin(), decoration.surfaces.end(),
                                              [&](const auto& candidate) { return candidate.first == design; });
            if (surface == decoration.surfaces.end() ||
                std::find(pictures.begin(), pictures.end(), decoration.id) == pictures.end())
                continue;
            text += "<Decoration" + XMLAttribute("surfaceID", surface->second) +
                    XMLAttribute("decorationID", decoration.id) + "/>";
            ++picturesUsed;
        }
        return text;
    }

    void EndBox() {
        // No box has begun yet, so there is nothing to file.
        if (folder.empty())
            return;
        // The edition's own box is chosen at its start. Only such a one is asked for its colours.
        const bool isEditionsOwn = brandsWithBox.insert(brand).second || !colours.empty();
        // The filter is on for the first box of each brand and for later ones with colours of
        // their own. The insertion stands on the left of the "or" above, so the brand is noted in
        // either case.
        files[folder + "/Info.baxml"] = "<BAXML versionMajor=\"1\" versionMinor=\"0\">\n<Bag" +
                                        XMLAttribute("name", name) + XMLAttribute("brand", brand) +
                                        " version=\"1.0.0.0\"" +
                                        XMLAttribute("countable", isCountable ? "true" : "false") +
                                        XMLAttribute("brandFilter", isEditionsOwn ? "true" : "false") +
                                        XMLAttribute("buyable", isBuyable ? "true" : "false") + "/>\n</BAXML>\n";
        // A box without bricks gets only its description, and one without colours no selector.
        if (!entries.empty())
            files[folder + "/" + folder + ".paxml"] =
                "<PAXML versionMajor=\"1\" versionMinor=\"0\">\n<Bag>\n" + entries + "</Bag>\n</PAXML>\n";
        if (!colours.empty())
            files[folder + "/MaterialSelector.xml"] = colours;
        // Both only ever grow or are tested for being empty, so leftovers would get into the next
        // box. The other fields are set anew by each "box" line.
        entries.clear();
        colours.clear();
    }

    const Catalogue& catalogue;
    std::map<std::string, std::string> files;
    std::set<std::string> brandsWithBox;
    std::string folder, name, brand, colours, entries;
    bool isCountable = false, isBuyable = false;
};
}

std::map<std::string, std::string> WritePalettes(const std::string& path, const Catalogue& catalogue) {
    PaletteWriter writer(catalogue);
    // What is neither a box nor its colours is taken for bricks, so a mistyped word fails there,
    // where a number is expected.
    for (const Line& line : ReadLines(path))
        line.text.starts_with("box ")       ? writer.BeginBox(line)
        : line.text.starts_with("colours ") ? writer.SetColours(line)
                                            : writer.AddBricks(line);
    return writer.Take();
}
}
