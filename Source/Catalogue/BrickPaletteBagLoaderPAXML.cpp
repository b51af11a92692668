/*
 * Loads one bag from its folder: Info.baxml gives name, brand and flags, the palette files give
 * the bricks, and a grid of colours may come along. A palette file is read as a stream, where each
 * level has a handler for the elements inside it. ReadEntry begins a brick, the elements within it
 * set colours and decorations, and EndEntry hands it to the bag. They share `brick`: a faulty
 * entry is dropped by making it null, and what follows inside that entry is skipped while the file
 * is read on.
 */
#include "Catalogue/BrickPaletteBagLoaderPAXML.h"
#include "Catalogue/BrickDescription.h"
#include "Catalogue/Primitive.h"
#include "Foundation/NumberText.h"
#include "Foundation/TextConversion.h"
#include "Foundation/TraceHook.h"
#include "Settings/ElementHandlerStack.h"
#include "Settings/XMLAttributeReaders.h"
#include "Storage/WholeFile.h"
#include <tuple>
#include <utility>

namespace PLOQ {
// Red serves where a palette names no colour, because the user chooses one.
static constexpr unsigned DefaultMaterial = 21;

// Reads one "*.paxml" file into a bag.
class PaletteFileReader {
public:
    // The bag and the catalogue are held by reference and must outlive the reader.
    PaletteFileReader(BrickPalette::Bag& filled, const BrickDatabase& catalogue)
        : bag(filled), database(catalogue), levels(*this) {}
    bool Read(const AString& text) { return levels.Parse(text, &PaletteFileReader::StartDocument); }

private:
    // The whole numbers that elements of a palette have; what a file doesn't say is 0.
    struct Numbers {
        // `attributes` holds names and values in turn and ends with a null.
        explicit Numbers(const char** attributes);
        unsigned designID = 0, materialID = 0, quantity = 0, surfaceID = 0, decorationID = 0;
        // Tells a materialID of 0 from a missing one, since ReadEntry puts a default only in place
        // of the latter.
        bool hasMaterial = false;
        String itemNos;
    };
    // Decides which parts the inner elements speak of: the whole brick, or those of one design in
    // it.
    enum EntryKind { SinglePart, Assembly };
    using Parts = BasicArray<RefPointer<BrickPalette::Part>>;

    void StartDocument(const char* name, const char** attributes);
    void StartInPalette(const char* name, const char** attributes);
    void StartInBag(const char* name, const char** attributes);
    void StartInBrick(const char* name, const char** attributes);
    void StartInAssembly(const char* name, const char** attributes);
    void StartInPart(const char* name, const char** attributes);
    void EndEntry();

    void ReadEntry(EntryKind kind, const Numbers& numbers);
    // The part of a single-part brick, or all parts of the design that the file is speaking of.
    Parts GetAddressedParts() const;
    void SetSurfaceMaterial(const Numbers& numbers);
    void SetDecoration(const Numbers& numbers);
    void ReadPart(const Numbers& numbers);
    bool CheckMaterial(unsigned material);

    // Nothing of the present entry reaches the bag. The pieces of the trace line are texts and numbers in turn.
    template <class... Pieces> void Drop(const Pieces&... pieces);

    BrickPalette::Bag& bag;
    const BrickDatabase& database;
    ElementHandlerStack<PaletteFileReader> levels;
    // The entry that is being read; null when it was dropped.
    RefPointer<BrickPalette::Brick> brick;
    // Kept from the start of the entry until EndEntry adds the brick.
    unsigned quantity = 0;
    // The design that the latest Part element named. It stays 0 in a single-part brick, where
    // GetAddressedParts doesn't look at it.
    unsigned partDesignID = 0;
    EntryKind kind = SinglePart;
};

PaletteFileReader::Numbers::Numbers(const char** attributes) {
    // The table refers to the members themselves, so a match writes straight into them.
    const struct {
        const char* name;
        unsigned& target;
    } known[] = {{"designID", designID},
                 {"materialID", materialID},
                 {"quantity", quantity},
                 {"surfaceID", surfaceID},
                 {"decorationID", decorationID}};
    // Unknown names are passed over.
    for (; *attributes; attributes += 2) {
        for (const auto& number : known)
            if (Is(attributes[0], number.name))
                number.target = ParseLongA(attributes[1]);
        hasMaterial |= Is(attributes[0], "materialID");
        if (Is(attributes[0], "ItemNos"))
            itemNos = FromUTF8(attributes[1]);
    }
}

// The three overloads let one call of Drop mix texts and numbers.
static void AppendPiece(String& line, const String& text) {
    line += text;
}
static void AppendPiece(String& line, const char* text) {
    line += text;
}
static void AppendPiece(String& line, unsigned number) {
    line.AppendUInt(number);
}

template <class... Pieces> void PaletteFileReader::Drop(const Pieces&... pieces) {
    const RefPointer<BrickPalette::Brick> dropped = std::exchange(brick, nullptr); // pieces may lie in it
    // The brick is gone either way; only the work of putting the line together is saved.
    if (!IsTraceVerbose())
        return;
    String line;
    (AppendPiece(line, pieces), ...);
    TraceVerbose(line);
}

void PaletteFileReader::StartDocument(const char* name, const char** attributes) {
    if (!Is(name, "PAXML")) {
        levels.Skip();
        return;
    }
    // A file that doesn't name its version counts as 0 and is stopped like one of another major
    // version.
    unsigned versionMajor = 0;
    for (; *attributes; attributes += 2)
        if (Is(attributes[0], "versionMajor"))
            versionMajor = ParseLongA(attributes[1]);
    if (versionMajor == 1)
        levels.Push(&PaletteFileReader::StartInPalette);
    else
        levels.Stop();
}

void PaletteFileReader::StartInPalette(const char* name, const char**) {
    if (Is(name, "Bag"))
        levels.Push(&PaletteFileReader::StartInBag);
    else
        levels.Skip();
}

void PaletteFileReader::StartInBag(const char* name, const char** attributes) {
    if (Is(name, "Brick"))
        ReadEntry(SinglePart, Numbers(attributes));
    else if (Is(name, "Assembly"))
        ReadEntry(Assembly, Numbers(attributes));
    else
        levels.Skip();
}

// Starts a brick from the catalogue with all its parts in one colour. Whatever the catalogue
// contradicts drops the entry, and each Drop but the last must be followed by a return, as the
// code below it uses `brick`.
void PaletteFileReader::ReadEntry(EntryKind entryKind, const Numbers& numbers) {
    kind = entryKind;
    quantity = numbers.quantity;
    partDesignID = 0;
    brick = new BrickPalette::Brick;
    // Pushed before the checks, because the inner elements follow even when the entry is dropped.
    // The handlers then find `brick` null and skip them.
    levels.Push(kind == SinglePart ? &PaletteFileReader::StartInBrick : &PaletteFileReader::StartInAssembly,
                &PaletteFileReader::EndEntry);

    const unsigned missing = IsUnrestrictedBrand(bag.brand) ? DefaultMaterial : 0;
    // An assembly starts in the default colour and its Part elements replace it. A single part
    // without a materialID gets 21 in an unrestricted brand and 0 in others, and that number has
    // to pass the check below as well.
    const unsigned material = kind == Assembly ? DefaultMaterial : numbers.hasMaterial ? numbers.materialID : missing;
    brick->buyable = bag.buyable;
    if (bag.buyable)
        brick->itemNos = numbers.itemNos;
    if (!brick->SetDesignById(numbers.designID, database)) {
        Drop("Cannot create brick: ", numbers.designID, " from palette: ", bag.name);
        return;
    }
    if (kind == SinglePart && !database.HasMaterial(material)) {
        Drop("Invalid material used: ", material, " from palette: ", bag.name,
             " - possibly for brick: ", numbers.designID);
        return;
    }
    // AddParts relies on the design being known, so it has to come after SetDesignById.
    brick->AddParts(database, material);
    if (brick->parts.IsEmpty()) {
        Drop("Cannot find brick: ", DescribePaletteBrick(database, *brick), " from palette: ", bag.name);
        return;
    }
    // A Brick element whose design has 3 parts is dropped, and so is an Assembly whose design has
    // just 1.
    if ((brick->parts.Size() == 1) != (kind == SinglePart))
        Drop("Brick : ", numbers.designID, kind == SinglePart ? " is not single part" : " is not multi part",
             " in palette: ", bag.name, " as described in database.");
}

// Also runs for a dropped entry, which adds nothing. The brick goes to the bag only now because
// its sort key may contain the colours that the inner elements set.
void PaletteFileReader::EndEntry() {
    if (brick)
        bag.AddPaletteBrick(brick, quantity, database);
    brick = nullptr;
}

// `brick` is tested for each element, since the one before it may have dropped the entry.
void PaletteFileReader::StartInBrick(const char* name, const char** attributes) {
    if (brick && Is(name, "SubMaterial"))
        SetSurfaceMaterial(Numbers(attributes));
    else if (brick && Is(name, "Decoration"))
        SetDecoration(Numbers(attributes));
    else
        levels.Skip();
}

void PaletteFileReader::StartInAssembly(const char* name, const char** attributes) {
    if (brick && Is(name, "Part"))
        ReadPart(Numbers(attributes));
    else
        levels.Skip();
}

// A part of an assembly takes the same elements as a single-part brick; `kind` and `partDesignID`
// lead them to the right parts.
void PaletteFileReader::StartInPart(const char* name, const char** attributes) {
    StartInBrick(name, attributes);
}

// Needs an entry that hasn't been dropped. After false `brick` is null, so the caller must return
// at once.
bool PaletteFileReader::CheckMaterial(unsigned material) {
    if (database.HasMaterial(material))
        return true;
    Drop("Invalid material used: ", material, " from palette: ", bag.name, " - possibly for brick: ", brick->designID);
    return false;
}

// The level is pushed first, as in ReadEntry, so that the elements inside a refused part have a
// handler that skips them.
void PaletteFileReader::ReadPart(const Numbers& numbers) {
    levels.Push(&PaletteFileReader::StartInPart);
    if (!CheckMaterial(numbers.materialID))
        return;
    // GetAddressedParts reads it on the next line, and the elements inside this part rely on it
    // later.
    partDesignID = numbers.designID;
    const Parts parts = GetAddressedParts();
    // The element names a design, not a single part, so each part of that design gets the colour.
    for (const auto& part : parts)
        part->materials[0] = numbers.materialID;
    if (parts.IsEmpty())
        Drop("Cannot find brick part: ", numbers.designID, " in assembly: ", brick->designID,
             " from palette: ", bag.name);
}

// The list holds references of its own. The callers' loops depend on that, since Drop may let go
// of the brick while they still use one of its parts.
PaletteFileReader::Parts PaletteFileReader::GetAddressedParts() const {
    if (kind == SinglePart)
        return brick->parts;
    Parts addressed;
    for (const auto& part : brick->parts)
        if (part->designID == partDesignID)
            addressed.PushBack(part);
    return addressed;
}

// Surface 0 is the body. In a single-part brick with 3 faces, surfaces 0 to 2 can be coloured, and
// surface 3 drops the whole brick rather than just the colour.
void PaletteFileReader::SetSurfaceMaterial(const Numbers& numbers) {
    if (!CheckMaterial(numbers.materialID))
        return;
    for (const auto& part : GetAddressedParts()) {
        // Only a part that stands alone may name its body when it has no surfaces.
        if (kind == SinglePart ? numbers.surfaceID < part->materials.Size()
                               : database.HasDecorationFace(part->designID, numbers.surfaceID)) {
            part->materials[numbers.surfaceID] = numbers.materialID;
            continue;
        }
        if (kind == SinglePart)
            Drop("Brick: ", brick->designID, " is missing surface: ", numbers.surfaceID, " in palette: ", bag.name);
        else
            Drop("Cannot find brick part: ", partDesignID, " from palette: ", bag.name);
        // `brick` is null from here on, so the loop must not go on to another part.
        return;
    }
}

// Both the decoration and the face must be known to the catalogue; otherwise the whole entry is
// dropped, not only its decoration.
void PaletteFileReader::SetDecoration(const Numbers& numbers) {
    for (const auto& part : GetAddressedParts()) {
        if (!database.HasDecoration(numbers.decorationID) ||
            !database.HasDecorationFace(part->designID, numbers.surfaceID)) {
            Drop("Decoration error on part: ", part->designID, " on surface: ", numbers.surfaceID,
                 " decoration: ", numbers.decorationID, " from palette: ", bag.name);
            return;
        }
        // The list is only as long as the highest decorated surface needs: a decoration on surface
        // 4 takes five entries.
        GrowTo(part->decorations, numbers.surfaceID) = numbers.decorationID;
    }
}

// Name and brand are required, the rest may be missing. On false the bag may already have its new
// name.
bool BrickPaletteBagLoaderPAXML::ReadInfo(Directory& folder, BrickPalette::Bag& bag) {
    const RefPointer<XMLDOMAString> root(new XMLDOMAString);
    unsigned versionMajor = 0;
    if (!root->Load(Path("Info.baxml", &folder)) || root->name != "BAXML" ||
        !ReadIntAttribute("versionMajor", *root, versionMajor) || versionMajor != 1)
        return false;
    const XMLDOMNodeAString* info = root->FindChild("Bag");
    String text;
    if (!info || !info->GetAttribute("name", bag.name) || !info->GetAttribute("brand", text) ||
        !BrandFromName(bag.brand, text))
        return false;
    // Cleared first, so that a bag without a version doesn't keep an earlier one.
    bag.version = {};
    if (info->GetAttribute("version", text))
        ParseVersion(bag.version, text);
    // The flags are optional and what the readers return is ignored, so they start as false.
    bag.countable = bag.brandFilter = bag.buyable = false;
    ReadBoolAttribute("countable", *info, bag.countable);
    ReadBoolAttribute("brandFilter", *info, bag.brandFilter);
    ReadBoolAttribute("buyable", *info, bag.buyable);
    return true;
}

// Fills the bag anew and enters it in `names` only on success. On false it may hold the bricks of
// files that were read before the failing one.
bool BrickPaletteBagLoaderPAXML::Load(Directory& folder, BrickPalette::Bag& bag, const BrickDatabase& database,
                                      BasicSet<CollectionEntry>& names) {
    // Cleared once for the whole folder, because all its palette files add to the same quantities.
    bag.quantities.Clear();
    // Must come before the palette files: their entries depend on the bag's brand and on whether
    // it is buyable, and the grid on brandFilter.
    if (!ReadInfo(folder, bag))
        return false;
    BasicSet<Descriptor> files;
    folder.Find("*", files);
    for (const Descriptor& file : files) {
        const Path path(file.name, &folder);
        if (!file.attributes.directory && MatchWildcard(file.name, "*.paxml")) {
            AString text;
            // One file that can't be read fails the whole bag, unlike a faulty entry, which is
            // merely left out. Each file gets a fresh reader, so no entry carries over.
            if (!LoadTextFile(path, text) || !PaletteFileReader(bag, database).Read(text))
                return false;
        } else if (bag.brandFilter && file.name == "MaterialSelector.xml") {
            // Without it the bag brings no colours.
            std::ignore = bag.materialGrid.Load(path, database);
        }
    }
    // The folder without its protocol.
    bag.path = folder.GetPath();
    // Everything up to and including the first slash goes.
    bag.path.Erase(0, static_cast<unsigned>(bag.path.FindChar('/') + 1));
    names.insert({bag.path, bag.version});
    return true;
}
}
