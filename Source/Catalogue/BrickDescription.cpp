#include "Catalogue/BrickDescription.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
static void AppendNumbered(String& text, const char* label, unsigned number) {
    text += label;
    text.AppendUInt(number);
}

static void AppendPart(String& text, const BrickPalette::Part& part, const char* indentation) {
    for (unsigned face = 0; face < part.GetMaterialCount(); ++face) {
        String key;
        AppendNumbered(key, "Material", part.GetMaterial(face));
        text += indentation;
        AppendNumbered(text, "Material: ", part.GetMaterial(face));
        text += String(" - ") + LocalizedString(key) + "\r\n";
    }
    for (unsigned face = 0; face < part.decorations.Size(); ++face) {
        if (part.decorations[face] == 0)
            continue;
        text += indentation;
        AppendNumbered(text, "Deco: ", face);
        AppendNumbered(text, ", ", part.decorations[face]);
        text += "\r\n";
    }
}

String DescribePaletteBrick(const BrickDatabase& database, const BrickPalette::Brick& brick) {
    const bool isAssembly = brick.parts.Size() >= 2;
    String text = database.GetDesignName(brick.designID) + "\r\n";
    AppendNumbered(text, isAssembly ? "Assembly: " : "Part: ", brick.designID);
    text += String(" (") + brick.itemNos + ") ";
    if (brick.mainGroupId != 0) {
        AppendNumbered(text, "\r\nMaingroup: ", brick.mainGroupId);
        if (brick.mainGroup != 0) {
            AppendNumbered(text, " (", brick.mainGroup);
            text += ")";
        }
    }
    text += "\r\n";
    for (const auto& part : brick.parts) {
        if (isAssembly) {
            AppendNumbered(text, "  Part: ", part->designID);
            text += "\r\n";
        }
        AppendPart(text, *part, isAssembly ? "    " : "");
    }
    return text;
}
}
