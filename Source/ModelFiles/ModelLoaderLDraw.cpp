/*
 * Turns LDraw text into one group of parts, with a mapping that gives each LDraw name and colour
 * its design, material and correction. `Parse` checks that the text is LDraw, loads the mapping
 * and then walks the lines. What a part line yields goes into the group, into `assemblyBag` or
 * into the errors. Only after the last line is the bag regrouped into assemblies, and only then
 * does the scene get its model, so a failed load adds none. Each `Line` merely views the text,
 * which has to outlive it.
 */
#include "ModelFiles/ModelLoaderLDraw.h"
#include "Foundation/NumberText.h"
#include "Foundation/TextConversion.h"
#include "ModelFiles/LDrawAssemblyFinder.h"
#include "ModelFiles/LDrawPlacement.h"
#include <string_view>

namespace PLOQ {
// Far more than a scene can show, and few enough to fit into memory.
static constexpr unsigned MostParts = 200'000;

// One line in its words. That of a part: "1", colour, x, y, z, nine numbers of a 3 x 3 block, name.
struct ModelLoaderLDraw::Line {
    static constexpr unsigned ColourWord = 1, NameWord = 14;

    Line(std::string_view lineText, unsigned lineNumber);
    // Calls `take` with each line of the file until it answers false; the same answer.
    template <class Take> static bool ForEach(std::string_view file, Take take);

    // Safe on an empty line too: `words[0]` is then an empty view.
    bool IsOfPart() const { return words[0] == "1"; }
    bool HasName() const { return wordCount > NameWord; }
    // Whether it is empty, a comment, or one of the lines, triangles and quadrilaterals that parts are drawn with.
    bool IsOtherLDraw() const;
    // Sets the members below. False when the line has no name, or a number is none.
    bool ReadPart();
    // To the end of the line. Names with blanks are those of other models, which aren't mapped.
    String GetWholeName() const;

    // The words point into this same text; `GetWholeName` relies on that when it subtracts their
    // addresses.
    std::string_view text;
    unsigned number; // from 0
    std::array<std::string_view, NameWord + 1> words;
    unsigned wordCount = 0;

    String name;
    unsigned colour = 0;
    // Ours already. Mirrored, flat or of another size it is no place for a brick.
    Matrix3D placement;
    bool isPlace = false;
};

// Takes 200 bytes at most, so that one huge line can't make a huge name or error text.
static String ToString(std::string_view text) {
    constexpr std::size_t longest = 200;
    return FromUTF8(AString(text.data(), static_cast<unsigned>(std::min(text.size(), longest))));
}

// The whole word must be a number: in "1.5x" the parser stops before the "x", short of the word's
// end, and the answer is false. `value` may have been overwritten even then.
static bool ReadNumber(std::string_view word, float& value) {
    const char* end;
    value = ParseRealFloat(word.data(), word.data() + word.size(), end);
    return !word.empty() && end == word.data() + word.size();
}

// A number of the format's table, or red, green and blue as in "0x2FF8000".
static bool ReadColour(std::string_view word, unsigned& colour) {
    const char* end;
    // The prefix decides the base only where there is one. Other words are decimal, so that "016"
    // is sixteen and not an octal number.
    const int base = word.starts_with("0x") || word.starts_with("0X") ? 0 : 10;
    colour = static_cast<unsigned>(ParseBits(word.data(), word.data() + word.size(), end, base, 32));
    return !word.empty() && end == word.data() + word.size();
}

// Stops after 15 words. Of a name with blanks, `words` thus holds just the first piece, and the
// rest is found only in `text`.
ModelLoaderLDraw::Line::Line(std::string_view lineText, unsigned lineNumber) : text(lineText), number(lineNumber) {
    const auto isSpace = [](char unit) { return IsSpace(unit); };
    for (auto end = text.begin(); wordCount < words.size();) {
        const auto start = std::find_if_not(end, text.end(), isSpace);
        if (start == text.end())
            break;
        end = std::find_if(start, text.end(), isSpace);
        words[wordCount++] = {start, end};
    }
}

template <class Take> bool ModelLoaderLDraw::Line::ForEach(std::string_view file, Take take) {
    for (unsigned number = 0; !file.empty(); ++number) {
        const std::size_t length =
            std::ranges::find_if(file, [](char unit) { return unit == '\r' || unit == '\n'; }) - file.begin();
        Line line(file.substr(0, length), number);
        if (!take(line))
            return false;
        const std::string_view end = file.substr(length, 2);
        // The last line may have no end. For "ab" the length is 2 and 2 + 1 would go past the
        // text, hence the minimum.
        file.remove_prefix(std::min(file.size(), length + (end == "\r\n" || end == "\n\r" ? 2 : 1)));
    }
    return true;
}

bool ModelLoaderLDraw::Line::IsOtherLDraw() const {
    if (wordCount == 0 || words[0] == "0")
        return true;
    // Each corner has three numbers after the type and the colour: 8 words for "2", 11 for "3", 14
    // for "4" and "5". A longer line can't pass as one of these, since the count goes on to 15.
    const unsigned corners = words[0] == "2" ? 2 : words[0] == "3" ? 3 : words[0] == "4" || words[0] == "5" ? 4 : 0;
    float value;
    return corners != 0 && wordCount == 2 + 3 * corners &&
           std::all_of(&words[2], &words[wordCount], [&](std::string_view word) { return ReadNumber(word, value); });
}

// `name` is set last, so it stays empty when a colour or number is wrong; `ReportLeftOut` depends
// on this. A placement that suits no brick is still a success here and shows only in `isPlace`.
bool ModelLoaderLDraw::Line::ReadPart() {
    if (!HasName() || !ReadColour(words[ColourWord], colour))
        return false;
    LDrawPlacement numbers;
    for (unsigned i = 0; i < numbers.size(); ++i)
        if (!ReadNumber(words[ColourWord + 1 + i], numbers[i]))
            return false;
    isPlace = FromLDrawPlacement(numbers, placement);
    name = ToString(words[NameWord]);
    return true;
}

// Needs `HasName()`. The name then has at least one character that is no blank, which ends the
// loop. For "my car.ldr" `words` has "my", and this gives all of it.
String ModelLoaderLDraw::Line::GetWholeName() const {
    std::string_view whole = text.substr(words[NameWord].data() - text.data());
    while (IsSpace(whole.back()))
        whole.remove_suffix(1);
    return ToString(whole);
}

// It is no XML and no picture, and it names a part or has nothing but LDraw lines.
bool ModelLoaderLDraw::IsLDraw(std::string_view text) {
    const std::size_t first = text.find_first_not_of(" \t\r\n");
    if (first == text.npos || text[first] == '<' || text.find('\0') != text.npos)
        return false;
    // `ForEach` answers false as soon as a named part is found, which settles the matter. Only a
    // text without one is walked again, and then every line has to be LDraw.
    return !Line::ForEach(text, [](const Line& line) { return !(line.IsOfPart() && line.HasName()); }) ||
           Line::ForEach(text, [](const Line& line) { return line.IsOtherLDraw(); });
}

bool ModelLoaderLDraw::Parse(const AString& file, StorageScene& scene, unsigned) {
    ClearErrors();
    std::string_view text(file.Data(), file.Length());
    // Must go before the lines are split, or the first word would be the mark and "0" or "1"
    // together.
    if (const std::string_view markOfSomeEditors = "\xEF\xBB\xBF"; text.starts_with(markOfSomeEditors))
        text.remove_prefix(markOfSomeEditors.size());
    // This error code makes `ModelLoaderAbstract` report what another reader said. The failures
    // further down have another code, so there the file counts as LDraw and their messages reach
    // the user.
    if (!IsLDraw(text)) {
        AddError(new ParserError);
        return false;
    }
    if (!LoadMapping())
        return false;
    // The bag belongs to the loader and may still hold parts of an earlier file.
    assemblyBag.Clear();
    const RefPointer<StorageScene::Rigid> group(new StorageScene::Rigid);
    const bool fits = Line::ForEach(text, [&](Line& line) {
        if (line.IsOfPart())
            ReadPartLine(line, *group);
        // Errors count as well, so a file of nothing but unknown parts also comes to an end. The
        // check follows each line, so an assembly may overshoot the limit by its members before
        // reading stops.
        return group->parts.Size() + assemblyBag.Size() + errorCount <= MostParts;
    });
    if (!fits) {
        AddError(new Error(MiscErrorCode, "The model has too many parts"));
        return false;
    }
    // The members of an assembly may stand anywhere in the file, so this has to wait for the last
    // line. What is reported here doesn't make the load fail.
    for (const auto& left : LDrawAssemblyFinder(mapping.assemblies).Regroup(assemblyBag, *group)) {
        const RefPointer<PartError> error(new PartError(nullptr, PartError::Misc));
        error->name = left;
        error->description = String("Incomplete LDraw assembly: ") + left;
        AddError(error.Get());
    }
    scene.models.PushBack({});
    scene.models.Back().rigids.PushBack(group);
    return true;
}

bool ModelLoaderLDraw::LoadMapping() {
    Path path;
    LdrawMapXMLLoader loader;
    if (!LdrawMapXMLLoader::GetPath(path))
        loader.message = "Could not open assets directory";
    else if (loader.LoadForImport(path, mapping))
        return true;
    AddError(new Error(MiscErrorCode, loader.message));
    return false;
}

void ModelLoaderLDraw::ReadPartLine(Line& line, StorageScene::Rigid& group) {
    if (!line.ReadPart()) {
        ReportLeftOut(line, "Wrong part format or unknown part");
        return;
    }
    if (!line.isPlace) {
        // A distorted part counts as such only if its name is known; otherwise the unknown name is
        // the reason, as its shape would not help.
        const bool isKnown = mapping.transformations.Contains(line.name);
        ReportLeftOut(line, "Mirrored, flat or of another size", isKnown ? LeftOutFor::Shape : LeftOutFor::Name);
        return;
    }
    // Comes before `MakePart`, which could take the name of an assembly for that of a single part.
    const auto assembly = mapping.assemblies.find(line.name);
    if (assembly != mapping.assemblies.end()) {
        ExpandAssembly(line, assembly->second, group);
        return;
    }
    const auto part = MakePart(line.name, line.colour, line.placement, line.name);
    if (!part) {
        // `MakePart` fails for want of a material or of a correction. When the correction is
        // there, it must be the colour.
        if (mapping.transformations.Contains(line.name))
            ReportLeftOut(line, "No mapping for this colour", LeftOutFor::Colour);
        else
            ReportLeftOut(line, "No mapping for this part");
        return;
    }
    // These wait for `Regroup`, as only the whole file tells whether their assembly is complete.
    if (LDrawAssemblyFinder::IsMember(mapping.assemblies, line.name))
        assemblyBag.PushBack({part, line.name});
    else
        group.parts.PushBack(part);
}

// Makes one part for each mapped member, in the colour that the mapping gives and not that of the
// line. A member that can't be made is reported under the line's name, and the others are still
// placed.
void ModelLoaderLDraw::ExpandAssembly(const Line& line, const LdrawMapXMLLoader::Assembly& mapped,
                                      StorageScene::Rigid& group) {
    const RefPointer<StorageScene::Assembly> assembly(new StorageScene::Assembly);
    assembly->designID = mapped.id;
    for (const LdrawMapXMLLoader::AssemblyPart& member : mapped.parts) {
        const auto part = MakePart(member.name, member.colour, line.placement, line.name);
        if (!part) {
            ReportLeftOut(line, String("No mapping for ") + member.name);
            continue;
        }
        // The part already has the line's placement and the correction of the whole assembly; the
        // member's own place within it comes on top.
        part->transformation *= member.matrix;
        part->assembly = assembly;
        assembly->parts.PushBack(part.Get());
        group.parts.PushBack(part);
    }
}

// The two names differ for members of an assembly: the design is the member's, the correction that
// of the assembly.
RefPointer<StorageScene::Part> ModelLoaderLDraw::MakePart(const String& designName, unsigned colour,
                                                          const Matrix3D& placement,
                                                          const String& transformationName) const {
    const auto material = mapping.materials.find(colour);
    const auto correction = mapping.transformations.find(transformationName);
    if (material == mapping.materials.end() || correction == mapping.transformations.end())
        return nullptr;
    RefPointer<StorageScene::Part> part(new StorageScene::Part);
    // A mapped design wins over the digits in the name, which are read only when there is none.
    const auto design = mapping.designs.find(designName);
    unsigned pos = 0;
    if (design != mapping.designs.end())
        part->designID = design->second;
    else
        designName.ParseInt(pos, part->designID); // "3001.dat"
    part->materials.PushBack(material->second);
    // The right factor acts first: the correction works in the part's own space, before the part
    // is put into the model.
    part->transformation = placement * correction->second;
    return part;
}

void ModelLoaderLDraw::ReportLeftOut(const Line& line, const String& why, LeftOutFor reason) {
    const RefPointer<PartError> error(new PartError(nullptr, PartError::Misc));
    // An empty name means that `ReadPart` failed. The error then has no name, and `GetWholeName`
    // must not be called, as there may be no such word.
    if (!line.name.IsEmpty())
        error->name = line.GetWholeName();
    if (reason == LeftOutFor::Colour)
        error->colour = ToString(line.words[Line::ColourWord]);
    error->isDistorted = reason == LeftOutFor::Shape;
    String& text = error->description;
    text = "Unparsed LDraw line: ";
    text.AppendUInt(line.number);
    text += String(" - ") + why + ": " + ToString(line.text);
    AddError(error.Get());
}
}
