#pragma once
#include "Catalogue/BrickPalette.h"

namespace PLOQ {
// The text by which palette bricks are sorted and told apart: main group in display order, size, design, parts, colours
// and decorations, each as a number of fixed width. Two bricks with the same key are the same brick.

// Sorts by design alone; keys that exist already stay as they are. Set once, before palettes are loaded.
void SetSortByIdOnly(bool byIdOnly);

// Small main groups are shown as part of larger ones.
unsigned GetCanonicalMainGroup(unsigned mainGroupId);
// The place of a main group in the display order.
unsigned GetMainGroupSortIndex(unsigned mainGroup);
// The volume of all bones' boxes. Any thread.
float GetSizeMeasure(const BrickDatabase::Brick& entry, const BrickDatabase& database);

// The colours that a palette brick has itself.
class PaletteBrickColours : public ColouredBrick {
public:
    explicit PaletteBrickColours(const BrickPalette::Brick& paletteBrick) : brick(paletteBrick) {}
    unsigned GetPartDesignID(unsigned part) const override { return brick.parts[part]->designID; }
    const BasicArray<unsigned>& GetPartMaterials(unsigned part) const override { return brick.parts[part]->materials; }
    const BasicArray<unsigned>& GetPartDecorations(unsigned part) const override {
        return brick.parts[part]->decorations;
    }

private:
    const BrickPalette::Brick& brick;
};

void AppendSortKey(String& key, const BrickPalette::Brick& brick, const ColouredBrick& colours,
                   const BrickDatabase& database, bool includeColours);
}
