#pragma once
#include "Catalogue/BrickPalette.h"
#include "Catalogue/StringMatch.h"
#include <memory>

namespace PLOQ {
// Decides which bricks the palette shows. Some also know how many of a brick there are.
class BrickFilter : public virtual Object {
public:
    // A composite holds one of each kind at most.
    enum Kind { Composite = 0, Material = 2, Box = 4, Buyable = 5, Description = 6 };
    explicit BrickFilter(Kind filterKind) : kind(filterKind) {}

    virtual bool Match(const BrickPalette::Brick& brick) const = 0;
    virtual bool IsCounted() const { return false; }
    virtual unsigned GetCount(const BrickPalette::Brick&) const { return 0; }

    const Kind kind;
};

// What passes all filters in it. Without any, everything does.
class CompositeBrickFilter : public BrickFilter {
public:
    CompositeBrickFilter() : BrickFilter(Composite) {}

    // In the place of others of its kind.
    void SetFilter(const RefPointer<BrickFilter>& filter);
    void RemoveFiltersOfKind(const BrickFilter& like);
    void RemoveFilter(const RefPointer<BrickFilter>& filter);
    void Clear() { filters.Clear(); }
    // Null when it holds none of that kind.
    const BrickFilter* FindFilter(Kind wanted) const;

    bool Match(const BrickPalette::Brick& brick) const override;
    bool IsCounted() const override;
    unsigned GetCount(const BrickPalette::Brick& brick) const override;

private:
    BasicArray<RefPointer<BrickFilter>> filters;
};

// Bricks with a part that has the material somewhere.
class MaterialBrickFilter : public BrickFilter {
public:
    explicit MaterialBrickFilter(unsigned wanted) : BrickFilter(Material), material(wanted) {}
    bool Match(const BrickPalette::Brick& brick) const override;

private:
    const unsigned material;
};

// Bricks of one bag, and how many of each it holds.
class BoxBrickFilter : public BrickFilter {
public:
    explicit BoxBrickFilter(const RefPointer<const BrickPalette::Bag>& wanted) : BrickFilter(Box), bag(wanted) {}
    bool Match(const BrickPalette::Brick& brick) const override { return bag->Contains(brick); }
    bool IsCounted() const override { return bag->countable; }
    unsigned GetCount(const BrickPalette::Brick& brick) const override { return bag->GetQuantity(brick); }

private:
    const RefPointer<const BrickPalette::Bag> bag;
};

class BuyableBrickFilter : public BrickFilter {
public:
    BuyableBrickFilter() : BrickFilter(Buyable) {}
    bool Match(const BrickPalette::Brick& brick) const override { return brick.buyable; }
};

// Bricks whose description has the text in it, give or take a letter, or that people also call so ("BrickWords" in
// Content/Texts). The labels of the description don't count.
class DescriptionBrickFilter : public BrickFilter {
public:
    enum class Spelling { Forgiving, Exact };

    DescriptionBrickFilter(const RefPointer<const BrickDatabase>& catalogue, const String& wanted);
    void SetText(const String& wanted);
    bool HasText() const { return match != nullptr; }
    // Whether a wrong letter may be forgiven. In words of up to four letters it makes another word ("tree", "green"),
    // and so it does in colours.
    bool MayBeMisspelt() const { return hasLongWord && !NamesColor(); }
    // Forgiving at first. Blanks never count: "2x4" is exactly "2 x 4".
    void SetSpelling(Spelling newSpelling) { spelling = newSpelling; }
    // Describes these now instead of at the first letter, and forgets all others. From now on it goes by `newPaint`, as
    // DescribePaletteBrick does.
    void Prepare(const BrickPalette::Bricks& bricks, unsigned newPaint = 0);
    bool Match(const BrickPalette::Brick& brick) const override;

private:
    // Made once, because the user types letter by letter. Only item numbers can come later.
    struct Searched {
        RefPointer<const BrickPalette::Brick> brick;
        String lowerCaseText, itemNos;
        std::u16string withoutBlanks;
        std::u16string otherNames; // a blank in front of each
    };
    // Whether the text is the name of a colour, or a word of one.
    bool NamesColor() const;
    const Searched& Describe(const BrickPalette::Brick& brick) const;

    const RefPointer<const BrickDatabase> database;
    // Null for an empty text, which every brick matches.
    std::unique_ptr<StringMatch> match;
    std::u16string patternWithoutBlanks;
    bool hasLongWord = false;
    Spelling spelling = Spelling::Forgiving;
    unsigned paint = 0;
    mutable std::unordered_map<const BrickPalette::Brick*, Searched> descriptions;
};
}
