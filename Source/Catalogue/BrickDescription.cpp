/*
 * Puts a brick into words: a line with its name, then lines that each have a label, a colon and
 * values. The palette's and the model's bricks are different types with the same fields, so both
 * go through one template, which writes the header once and the material lines for each part.
 * BrickFilter.cpp cuts off the labels at the first colon, so a new kind of line needs one too.
 */
#include "Catalogue/BrickDescription.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
static void AppendNumbered(String& text, const char* label, unsigned number) {
    text += label;
    text.AppendUInt(number);
}

void AppendDesignHeader(String& text, const BrickDatabase& database, const DesignHeader& header) {
    text += database.GetDesignName(header.designID) + "\r\n";
    AppendNumbered(text, header.isAssembly ? "Assembly: " : "Part: ", header.designID);
    text += String(" (") + header.itemText + ") ";
    // A place counts within its group. Group 7 and place 3 give "Maingroup: 7 (3)", and without a
    // group the place is dropped as well.
    if (header.mainGroup != 0) {
        AppendNumbered(text, "\r\nMaingroup: ", header.mainGroup);
        if (header.placeOfMainGroup != 0) {
            AppendNumbered(text, " (", header.placeOfMainGroup);
            text += ")";
        }
    }
    text += "\r\n";
}

void AppendMaterialLines(String& text, unsigned partDesignID, const BasicArray<unsigned>& materials,
                         const BasicArray<unsigned>& decorations) {
    const char* const indentation = partDesignID != 0 ? "    " : "";
    if (partDesignID != 0) {
        AppendNumbered(text, "  Part: ", partDesignID);
        text += "\r\n";
    }
    for (const unsigned stored : materials) {
        // A stored 0 stands for the part's first material, so 21, 0 is listed as 21 twice.
        const unsigned material = stored ? stored : materials[0];
        String key;
        AppendNumbered(key, "Material", material);
        text += indentation;
        AppendNumbered(text, "Material: ", material);
        text += String(" - ") + LocalizedString(key) + "\r\n";
    }
    // Undecorated faces are skipped but still counted: 0, 55 gives "Deco: 1, 55".
    for (unsigned face = 0; face < decorations.Size(); ++face) {
        if (decorations[face] == 0)
            continue;
        text += indentation;
        AppendNumbered(text, "Deco: ", face);
        AppendNumbered(text, ", ", decorations[face]);
        text += "\r\n";
    }
}

template <class Brick>
static String Describe(const BrickDatabase& database, const Brick& brick, unsigned mainGroup, unsigned place,
                       unsigned paint) {
    const bool isAssembly = brick.parts.Size() >= 2;
    String text;
    AppendDesignHeader(text, database, {brick.designID, isAssembly, brick.itemNos, mainGroup, place});
    // With `paint`, a part gets one material line however many materials it has, and its
    // decorations stay.
    for (const auto& part : brick.parts)
        AppendMaterialLines(text, isAssembly ? part->designID : 0,
                            paint ? BasicArray<unsigned>{paint} : part->materials, part->decorations);
    return text;
}

String DescribePaletteBrick(const BrickDatabase& database, const BrickPalette::Brick& brick, unsigned paint) {
    return Describe(database, brick, brick.mainGroupId, brick.mainGroupSortIndex, paint);
}

// The zeros leave out the group and keep the brick's own materials.
String DescribeStorageBrick(const BrickDatabase& database, const StorageScene2::Brick& brick) {
    return Describe(database, brick, 0, 0, 0);
}
}
