/*
 * Translates editions to and from their names and sorts them into palette groups. Both directions
 * of the name search walk the same table from the top and stop at the first fit.
 */
#include "Catalogue/Brands.h"
#include "ModelFiles/StorageScene2.h"

namespace PLOQ {
// The order matters: QMZExtended stands before Zorvane, so that writing the brand yields its
// present name while reading accepts both.
static constexpr struct {
    const char* name;
    QMZBrands brand;
} Names[] = {{"Crafton", QMZBrands::Crafton},           {"Robokin", QMZBrands::Robokin},
             {"PLOQVennmoor", QMZBrands::PLOQVennmoor}, {"Vantrel", QMZBrands::Vantrel},
             {"QMZExtended", QMZBrands::QMZExtended},   {"Zorvane", QMZBrands::QMZExtended}};

bool BrandToName(QMZBrands brand, String& name) {
    for (const auto& known : Names)
        if (known.brand == brand) {
            name = known.name;
            return true;
        }
    return false;
}

bool BrandFromName(QMZBrands& brand, const String& text, unsigned pos) {
    for (const auto& known : Names) {
        const unsigned length = StrLen(known.name), end = pos + length;
        // In "Robokin,Crafton" a search at 0 ends at the comma in place 7, and one at 8 ends at
        // 15, the text's length. "Crafton2" is refused, because a digit follows.
        const bool isWhole = end >= text.Length() || text[end] == ',' || IsSpace(text[end]);
        if (isWhole && text.EqualsNoCaseAt(pos, length, known.name)) {
            brand = known.brand;
            return true;
        }
    }
    return false;
}

bool GetSceneBrand(const StorageScene2& model, QMZBrands& brand) {
    // The first Brand record with a name decides, even if that name is unknown.
    for (const StorageScene2::Meta& meta : model.metas)
        if (const String* name = meta.name == "Brand" ? meta.FindAttribute("name") : nullptr)
            return BrandFromName(brand, *name);
    return false;
}

BrickPaletteBuckets BrandToPaletteKind(QMZBrands brand) {
    switch (brand) {
    case QMZBrands::Crafton: return BrickPaletteBuckets::Crafton;
    case QMZBrands::PLOQVennmoor: return BrickPaletteBuckets::PLOQVennmoor;
    case QMZBrands::QMZExtended: return BrickPaletteBuckets::QMZExtended;
    // Robokin and Vantrel come here, as do None and the enumerator Zorvane.
    default: return BrickPaletteBuckets::Others;
    }
}

bool IsUnrestrictedBrand(QMZBrands brand) {
    return brand == QMZBrands::PLOQVennmoor || brand == QMZBrands::QMZExtended;
}

bool IsUnrestrictedBucket(BrickPaletteBuckets bucket) {
    return bucket == BrickPaletteBuckets::PLOQVennmoor || bucket == BrickPaletteBuckets::QMZExtended;
}
}
