/*
 * Builds the text by which palette bricks are ordered, together with the group places and size
 * numbers that go into it. AppendSortKey doesn't work out the group's place or the size itself: it
 * reads both from the palette brick, so they must be set there beforehand. Numbers are appended as
 * digits with zeros in front, which lets a plain comparison of text order them by value. One
 * switch for sorting by design alone is shared here and changes both the canonical group and the
 * front of the key.
 */
#include "Catalogue/BrickSortKey.h"
#include "Catalogue/Primitive.h"
#include <atomic>
#include <iterator>
#include <mutex>

namespace PLOQ {
static constexpr unsigned MainGroupOrder[] = {201, 203, 202, 204, 205, 206, 207, 215, 217, 216, 226, 277, 225, 265,
                                              227, 240, 274, 292, 301, 315, 285, 287, 196, 218, 341, 353, 351};

// Main groups, each with those that are shown as part of it.
static constexpr struct {
    unsigned canonical;
    unsigned merged[10];
} MergedMainGroups[] = {
    {196, {199, 255, 290, 391}},
    {206, {208}},
    {226, {235}},
    {227, {236, 251, 259, 296, 359, 559}},
    {240, {241, 243, 245, 250, 252}},
    {265, {266, 268, 366, 368}},
    {274, {228, 272, 273, 276, 286, 291, 351, 352, 376, 381}},
    {277, {281}},
    {285, {302, 340, 385, 386}},
    {287, {387}},
    {292, {392}},
    {353, {350}},
};

static std::atomic<bool> sortByIdOnly = false;

void SetSortByIdOnly(bool byIdOnly) {
    sortByIdOnly = byIdOnly;
}

unsigned GetCanonicalMainGroup(unsigned mainGroupId) {
    // Every main group becomes 201 here, so groups no longer tell bricks apart.
    if (sortByIdOnly)
        return MainGroupOrder[0];
    // Rows with fewer than ten merged groups are filled up with zeros. Without the test for 0,
    // main group 0 would match the first row and become 196. A real match: 251 becomes 227.
    for (const auto& group : MergedMainGroups)
        for (const unsigned merged : group.merged)
            if (merged == mainGroupId && merged != 0)
                return group.canonical;
    return mainGroupId;
}

unsigned GetMainGroupSortIndex(unsigned mainGroup) {
    const unsigned* place = std::find(std::begin(MainGroupOrder), std::end(MainGroupOrder), mainGroup);
    if (place != std::end(MainGroupOrder))
        return static_cast<unsigned>(place - MainGroupOrder);
    // Listed groups have the places 0 to 26, others follow by number: 500 gets 600, 950 gets 999.
    // Comparing before adding keeps a huge number from wrapping round to a small place.
    constexpr unsigned last = 999, firstUnlisted = 100;
    return mainGroup > last - firstUnlisted ? last : mainGroup + firstUnlisted;
}

float GetSizeMeasure(const BrickDatabase::Brick& entry, const BrickDatabase& database) {
    static std::mutex mutex;
    static BasicMap<unsigned, float> measures; // by design
    std::lock_guard lock(mutex);
    // The sum is made once for each design, under the lock, and kept. A design without any
    // primitive keeps 0.
    const auto [place, isNew] = measures.try_emplace(entry.designID, 0.0f);
    if (isNew)
        for (const BrickDatabase::Part& part : entry.parts)
            if (const Primitive* primitive = database.GetPrimitive(part.designID))
                for (const Primitive::Bone& bone : primitive->bones)
                    place->second += bone.bounds.Volume();
    return place->second;
}

// With zeros in front. What is wider than its field stands there in full.
static void AppendNumber(String& key, unsigned value, unsigned width) {
    String digits;
    digits.AppendUInt(value);
    // 42 in a field of 5 becomes 00042.
    if (digits.Length() < width)
        key.AppendChars(width - digits.Length(), '0');
    key += digits;
}

static void AppendColours(String& key, const ColouredBrick& colours, unsigned part, const BrickDatabase& database) {
    const BasicArray<unsigned>& materials = colours.GetPartMaterials(part);
    // Material 0 stands for the part's first material, so {21, 0} gives the same key as {21, 21}.
    for (const unsigned material : materials)
        AppendNumber(key, MaterialManual::GetOrderIndex(material ? material : materials[0]), 3);
    const BasicArray<unsigned>& decorations = colours.GetPartDecorations(part);
    const Primitive* primitive = database.GetPrimitive(colours.GetPartDesignID(part));
    // Faces past the end of the list count as undecorated, so a short list and one filled up with
    // zeros give the same key.
    for (unsigned face = 0; primitive && face < primitive->faceCount; ++face)
        AppendNumber(key, face < decorations.Size() ? decorations[face] : 0, 5);
}

// A tenth of a unit counts. Boxes inside out, or without bounds, have the smallest or the largest size.
static unsigned SizeNumber(float sizeMeasure) {
    const float tenths = sizeMeasure * 10;
    // The largest float below 2 to the power of 31, so the conversion to unsigned stays in range.
    constexpr float largest = 2147483520;
    return tenths > 0 ? static_cast<unsigned>(Min(tenths, largest)) : 0;
}

void AppendSortKey(String& key, const BrickPalette::Brick& brick, const ColouredBrick& colours,
                   const BrickDatabase& database, bool includeColours) {
    if (!sortByIdOnly) {
        AppendNumber(key, brick.mainGroupSortIndex, 3);
        AppendNumber(key, SizeNumber(brick.sizeMeasure), 6);
    }
    AppendNumber(key, brick.designID, 5);
    if (brick.parts.Size() == 1) {
        if (includeColours)
            AppendColours(key, colours, 0, database);
        return;
    }
    // In the catalogue's order, whatever the brick's own.
    const BrickDatabase::Brick* entry = database.GetBrick(brick.designID);
    if (!entry)
        return;
    for (const BrickDatabase::Part& cataloguePart : entry->parts) {
        AppendNumber(key, cataloguePart.designID, 5);
        // A catalogue part that the brick lacks still adds its design number, but no colours.
        for (unsigned part = 0; includeColours && part < brick.parts.Size(); ++part)
            if (colours.GetPartDesignID(part) == cataloguePart.designID) {
                AppendColours(key, colours, part, database);
                break;
            }
    }
}
}
