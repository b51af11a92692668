#pragma once
#include "Catalogue/BrickPalette.h"

namespace PLOQ {
// All that can be said of a brick, line by line: name, design, item numbers, group, colours and decorations. Tooltips
// show it, and the user searches in it. For bricks in a scene see Model/ElementDescription.h.
// `paint`, unless it is 0, is a material that all of the brick is shown in, in the place of its own.
String DescribePaletteBrick(const BrickDatabase& database, const BrickPalette::Brick& brick, unsigned paint = 0);
String DescribeStorageBrick(const BrickDatabase& database, const StorageScene2::Brick& brick);

// What descriptions are made of: the header, then the lines of each part.
struct DesignHeader {
    unsigned designID = 0;
    bool isAssembly = false;
    String itemText;
    // Each is left out when it is 0.
    unsigned mainGroup = 0, placeOfMainGroup = 0;
};
void AppendDesignHeader(String& text, const BrickDatabase& database, const DesignHeader& header);
// `partDesignID` is 0 for the only part of a brick, which needs no line of its own.
void AppendMaterialLines(String& text, unsigned partDesignID, const BasicArray<unsigned>& materials,
                         const BasicArray<unsigned>& decorations);
}
