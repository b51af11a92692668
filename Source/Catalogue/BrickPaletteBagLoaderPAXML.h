#pragma once
#include "Catalogue/BrickPalette.h"

namespace PLOQ {
// A palette that was loaded, and in which version.
struct CollectionEntry {
    String name;
    Version version;
    friend bool operator<(const CollectionEntry& a, const CollectionEntry& b) {
        return a.name.EqualsNoCase(b.name) ? a.version < b.version : a.name.LessNoCase(b.name);
    }
};

// Reads one bag folder: "Info.baxml" tells what the bag is, every "*.paxml" lists bricks, and "MaterialSelector.xml"
// brings the colours of an edition. An entry that doesn't fit the catalogue is left out; the verbose trace tells why.
// Any thread may read, each into a bag of its own.
class BrickPaletteBagLoaderPAXML {
public:
    // False when the folder is no bag or one of its files is damaged; the bag is then worthless. Adds the bag to
    // `names`.
    [[nodiscard]] static bool Load(Directory& folder, BrickPalette::Bag& bag, const BrickDatabase& database,
                                   BasicSet<CollectionEntry>& names);
    // Only what the bag is.
    [[nodiscard]] static bool ReadInfo(Directory& folder, BrickPalette::Bag& bag);
};
}
