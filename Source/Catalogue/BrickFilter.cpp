/*
 * Sorts out which palette bricks are shown, by material, by text or by several filters together,
 * and adds up their counts. A composite asks its filters in turn until one refuses. The text
 * filter prepares its pattern in SetText and keeps a searchable description of each brick it has
 * looked at, so another typed letter costs a comparison and no new description. These descriptions
 * change inside const methods without a lock, so threads must not share such a filter.
 */
#include "Catalogue/BrickFilter.h"
#include "Catalogue/BrickDescription.h"
#include "Foundation/ValueText.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
void CompositeBrickFilter::SetFilter(const RefPointer<BrickFilter>& filter) {
    // Holds on to the filter while its kind is removed, since it may be in the list already.
    const RefPointer<BrickFilter> kept = filter;
    RemoveFiltersOfKind(*kept);
    filters.PushBack(kept);
}

void CompositeBrickFilter::RemoveFiltersOfKind(const BrickFilter& like) {
    // Copied because `like` may itself be among the filters that are removed, and may be gone
    // after that.
    const Kind wanted = like.kind;
    // Goes from the back, so that an element moved into a gap from the end has been looked at
    // before.
    for (unsigned i = filters.Size(); i-- > 0;)
        if (filters[i]->kind == wanted)
            filters.RemoveUnordered(&filters[i]);
}

void CompositeBrickFilter::RemoveFilter(const RefPointer<BrickFilter>& filter) {
    if (const auto place = filters.Find(filter); place != filters.end())
        filters.RemoveUnordered(place);
}

const BrickFilter* CompositeBrickFilter::FindFilter(Kind wanted) const {
    const auto found = std::ranges::find_if(filters, [&](const auto& filter) { return filter->kind == wanted; });
    return found == filters.end() ? nullptr : found->Get();
}

bool CompositeBrickFilter::Match(const BrickPalette::Brick& brick) const {
    return std::all_of(filters.begin(), filters.end(), [&](const auto& filter) { return filter->Match(brick); });
}

bool CompositeBrickFilter::IsCounted() const {
    return std::any_of(filters.begin(), filters.end(), [](const auto& filter) { return filter->IsCounted(); });
}

// 0 may mean that the brick has run out or that nothing is counted here. IsCounted tells which.
unsigned CompositeBrickFilter::GetCount(const BrickPalette::Brick& brick) const {
    unsigned count = 0;
    for (const auto& filter : filters)
        if (filter->IsCounted())
            count += filter->GetCount(brick);
    return count;
}

// Needs no special case for a stored 0, because the first material that it stands for is in the
// same list.
bool MaterialBrickFilter::Match(const BrickPalette::Brick& brick) const {
    return std::any_of(brick.parts.begin(), brick.parts.end(),
                       [this](const auto& part) { return part->materials.Contains(material); });
}

DescriptionBrickFilter::DescriptionBrickFilter(const RefPointer<const BrickDatabase>& catalogue, const String& wanted)
    : BrickFilter(Description), database(catalogue) {
    SetText(wanted);
}

// Line breaks stay, which keeps the end of one line and the start of the next from being found as
// one word.
static std::u16string DropBlanks(const String& text) {
    std::u16string kept(text.begin(), text.end());
    std::erase(kept, u' ');
    return kept;
}

// Descriptions don't depend on the pattern, so they outlast a new text. Blanks alone aren't an
// empty text, but their form without blanks is, and the exact search finds that in every brick.
void DescriptionBrickFilter::SetText(const String& wanted) {
    String pattern = wanted;
    pattern.ToLower();
    match = pattern.IsEmpty() ? nullptr : std::make_unique<StringMatch>(pattern);
    patternWithoutBlanks = DropBlanks(pattern);
    BasicArray<String> words;
    pattern.Split(u' ', words);
    hasLongWord = std::ranges::any_of(words, [](const String& word) { return word.Length() > 4; });
}

// For "Dark Red", the texts "dark red", "darkred" and "red" all name a colour, but "dark r"
// doesn't.
bool DescriptionBrickFilter::NamesColor() const {
    const auto isText = [&](const String& words) { return DropBlanks(words) == patternWithoutBlanks; };
    return std::ranges::any_of(database->GetMaterials().ListMaterials(), [&](unsigned material) {
        String name = LocalizedString("Material" + ToText(material));
        name.ToLower();
        BasicArray<String> words;
        name.Split(u' ', words);
        return isText(name) || std::ranges::any_of(words, isText);
    });
}

// Leaves the name and what stands behind the labels: "Material: 21 - Red".
static String DropLabels(const String& description) {
    BasicArray<String> lines;
    String::SplitLines(description, lines);
    // The first line is the name, which may have a colon of its own.
    for (unsigned i = 1; i < lines.Size(); ++i)
        lines[i] = lines[i].Substring(lines[i].Find(":") + 1);
    return String::Join(lines, "\n");
}

static String FindOtherNames(const BrickPalette::Brick& brick) {
    String names;
    for (const unsigned number : {brick.mainGroup, brick.designID})
        if (LocalizedString words; words.Lookup("BrickWords" + ToText(number)))
            names += u" " + words;
    return names;
}

const DescriptionBrickFilter::Searched& DescriptionBrickFilter::Describe(const BrickPalette::Brick& brick) const {
    // The entry holds a reference to its brick, so the address that serves as key can't pass to
    // another brick meanwhile.
    Searched& searched = descriptions[&brick];
    if (!searched.brick || searched.itemNos != brick.itemNos) {
        String text = DropLabels(DescribePaletteBrick(*database, brick, paint)), otherNames = FindOtherNames(brick);
        text.ToLower();
        otherNames.ToLower();
        searched = {&brick, text, brick.itemNos, DropBlanks(text), {otherNames.begin(), otherNames.end()}};
    }
    return searched;
}

void DescriptionBrickFilter::Prepare(const BrickPalette::Bricks& bricks, unsigned newPaint) {
    // Set before the loop, because Describe uses it. The old descriptions go because they may show
    // another paint, which Describe doesn't check.
    paint = newPaint;
    descriptions.clear();
    for (const RefPointer<BrickPalette::Brick>& brick : bricks)
        Describe(*brick);
}

bool DescriptionBrickFilter::Match(const BrickPalette::Brick& brick) const {
    constexpr unsigned tooFar = 3;
    if (!match)
        return true;
    const Searched& searched = Describe(brick);
    // The blank in front ties other names to the start of a word: in " tree bush", "bush" is found
    // and "ush" isn't. In the description, any place will do.
    if (spelling == Spelling::Exact)
        return searched.withoutBlanks.find(patternWithoutBlanks) != std::u16string::npos ||
               searched.otherNames.find(u' ' + patternWithoutBlanks) != std::u16string::npos;
    // Distances 0 to 2 pass. Other names aren't searched here.
    return match->Distance(searched.lowerCaseText) < tooFar;
}
}
