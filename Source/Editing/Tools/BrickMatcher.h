#pragma once
#include "Catalogue/BrickPalette.h"
#include <unordered_map>

namespace PLOQ {
class Brick;
class BrickFilter;
class Scene;

// Finds, among some entries of the palette, those that look most like a brick: of its design, and then with the fewest
// other decorations, the fewest faces that are see-through on one side only, and the nearest colours.
//
//     BrickMatcher matcher(database);
//     matcher.AddCandidates(palette.GetCurrentBricks(), BuyableBrickFilter());
//     if (BrickMatcher::Entries nearest; !matcher.Match(brick, nearest))
//         ... offer them ...
class BrickMatcher {
public:
    using Entries = BasicArray<RefPointer<const BrickPalette::Brick>>;
    struct Substitutions {
        RefPointer<Brick> brick;
        // The nearest first.
        Entries candidates;
    };

    // The catalogue outlives it.
    explicit BrickMatcher(const BrickDatabase& catalogue) : database(catalogue) {}

    void AddCandidate(const BrickPalette::Brick& entry);
    void AddCandidates(const BrickPalette::Bricks& entries, const BrickFilter& filter);

    // Whether a candidate looks just the same. The others of its design are appended, the nearest first; of those that
    // are equally near, the one that was added first.
    bool Match(const AbstractBrick& brick, Entries& nearest) const;
    // The same answer alone, which is quicker.
    bool HasExactMatch(const AbstractBrick& brick) const;
    // Whether all bricks have an exact match. Appends, in the scene's order, those without one, and those with one.
    bool MatchScene(const Scene& scene, BasicArray<Substitutions>& substitutions,
                    BasicArray<RefPointer<Brick>>* matched = nullptr) const;

private:
    struct BrickDistance {
        unsigned decorationDifferences = 0, transparencyDifferences = 0;
        float colourDistance = 0;

        friend auto operator<=>(const BrickDistance&, const BrickDistance&) = default;
    };

    const Entries& GetCandidates(unsigned design) const;
    BrickDistance Measure(const AbstractBrick& brick, const AbstractBrick& candidate) const;
    void AddDistance(const AbstractPart& part, const AbstractPart& partner, BrickDistance& distance) const;

    const BrickDatabase& database;
    std::unordered_map<unsigned, Entries> candidatesByDesign;
};
}
