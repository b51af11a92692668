/*
 * Ranks palette entries by how much they differ in looks from a brick. Entries are gathered in
 * lists by design number, and a query looks only at the list of the brick's own design. Measure
 * pairs the parts of both bricks and AddDistance sums their differences face by face; zero in all
 * three fields is an exact match. MatchScene asks HasExactMatch first and ranks candidates just
 * for the bricks that fail.
 */
#include "Editing/Tools/BrickMatcher.h"
#include "Catalogue/BrickFilter.h"
#include "Model/Brick.h"
#include "Model/Scene.h"
#include <map>

namespace PLOQ {
void BrickMatcher::AddCandidate(const BrickPalette::Brick& entry) {
    // The first entry of a design creates its list. An entry that is added twice is listed twice.
    candidatesByDesign[entry.designID].PushBack(&entry);
}

void BrickMatcher::AddCandidates(const BrickPalette::Bricks& entries, const BrickFilter& filter) {
    for (const RefPointer<BrickPalette::Brick>& entry : entries)
        if (filter.Match(*entry))
            AddCandidate(*entry);
}

const BrickMatcher::Entries& BrickMatcher::GetCandidates(unsigned design) const {
    // The result is a reference, so the empty list has to outlive the call.
    static const Entries none;
    const auto found = candidatesByDesign.find(design);
    return found == candidatesByDesign.end() ? none : found->second;
}

// White for a material that is unknown.
static Color GetFaceColor(const AbstractPart& part, unsigned face, const BrickDatabase& database) {
    MaterialColors colors;
    // An entry of the palette may list fewer faces than the design has.
    const unsigned count = part.GetMaterialCount();
    // If a part lists 2 materials, its face 3 takes the material of face 0.
    const bool isKnown = count > 0 && database.GetMaterialColors(part.GetMaterial(face < count ? face : 0), colors);
    return isKnown ? colors.diffuse : Color::White();
}

void BrickMatcher::AddDistance(const AbstractPart& part, const AbstractPart& partner, BrickDistance& distance) const {
    for (unsigned face = 0; face < part.GetMaterialCount(); ++face) {
        const Color own = GetFaceColor(part, face, database), other = GetFaceColor(partner, face, database);
        const Vector3 difference(own.r - other.r, own.g - other.g, own.b - other.b);
        // Squared, so one large difference outweighs several small ones: 0.4 in red alone adds
        // 0.16, but 0.2 in both red and green adds 0.08.
        distance.colourDistance += difference.LengthSquared();
        distance.transparencyDifferences += (own.a < 1) != (other.a < 1);
        // The decoration of face 0 is left out of the comparison.
        distance.decorationDifferences += face > 0 && part.GetDecoration(face) != partner.GetDecoration(face);
    }
}

BrickMatcher::BrickDistance BrickMatcher::Measure(const AbstractBrick& brick, const AbstractBrick& candidate) const {
    BrickDistance distance;
    for (unsigned i = 0; i < brick.GetPartCount(); ++i) {
        // The nth part of a design is compared with the candidate's nth part of that design, if it has so many.
        const unsigned design = brick.GetPart(i).GetDesignID();
        unsigned taken = 0;
        for (unsigned earlier = 0; earlier < i; ++earlier)
            taken += brick.GetPart(earlier).GetDesignID() == design;
        // Passes over as many parts of the design as were taken. For the brick's second part of a
        // design, taken is 1: the candidate's first such part lowers it to 0, and the second is
        // paired. A part that finds no partner adds nothing to the distance.
        for (unsigned j = 0; j < candidate.GetPartCount(); ++j)
            if (candidate.GetPart(j).GetDesignID() == design && taken-- == 0) {
                AddDistance(brick.GetPart(i), candidate.GetPart(j), distance);
                break;
            }
    }
    return distance;
}

bool BrickMatcher::Match(const AbstractBrick& brick, Entries& nearest) const {
    bool isExact = false;
    // Keys compare field by field, so one more differing decoration outweighs any distance in
    // colour. Equal keys keep their order of insertion.
    std::multimap<BrickDistance, const BrickPalette::Brick*> different;
    for (const RefPointer<const BrickPalette::Brick>& candidate : GetCandidates(brick.GetDesignID()))
        if (const BrickDistance distance = Measure(brick, *candidate); distance == BrickDistance())
            isExact = true;
        else
            different.emplace(distance, candidate.Get());
    for (const auto& [distance, candidate] : different)
        nearest.PushBack(candidate);
    return isExact;
}

bool BrickMatcher::HasExactMatch(const AbstractBrick& brick) const {
    // Stops at the first candidate without a difference and sorts nothing.
    return std::ranges::any_of(GetCandidates(brick.GetDesignID()),
                               [&](const auto& candidate) { return Measure(brick, *candidate) == BrickDistance(); });
}

bool BrickMatcher::MatchScene(const Scene& scene, BasicArray<Substitutions>& substitutions,
                              BasicArray<RefPointer<Brick>>* matched) const {
    bool areAllExact = true;
    for (const RefPointer<Brick>& brick : scene.GetBricks()) {
        if (HasExactMatch(*brick)) {
            if (matched)
                matched->PushBack(brick);
            continue;
        }
        areAllExact = false;
        // Match finds no exact candidate here, so it lists all entries of the design. The list
        // stays empty only if the design has none.
        substitutions.PushBack({brick, {}});
        Match(*brick, substitutions.Back().candidates);
    }
    return areAllExact;
}
}
