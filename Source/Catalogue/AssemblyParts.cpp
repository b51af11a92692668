/*
 * Brings the parts of a model's assembly into the catalogue's order in two steps. MatchParts sorts
 * them by design, and AlignParts then tells parts of the same design apart by their positions.
 * AlignParts uses catalogue indices directly, so MatchParts has to succeed first, with the entry
 * that the mappings belong to.
 */
#include "Catalogue/AssemblyParts.h"

namespace PLOQ {
bool MatchParts(ModelParts& parts, const BrickDatabase::Brick& entry) {
    if (parts.Size() != entry.parts.Size())
        return false;
    ModelParts ordered;
    ordered.Resize(parts.Size());
    for (const auto& part : parts) {
        unsigned place = 0;
        // Skips places already taken, so repeated designs fill successive ones: for an entry 10,
        // 20, 20 the parts 20, 10, 20 go to places 1, 0, 2.
        while (place < ordered.Size() && (ordered[place] || entry.parts[place].designID != part->designID))
            ++place;
        if (place == ordered.Size())
            return false;
        ordered[place] = part;
    }
    parts = std::move(ordered);
    return true;
}

// Where a point of a part lies in the model.
static Vector3 Locate(const StorageScene2::Part& part, const Vector3& point) {
    return part.bones[0]->transformation.TransformPoint(point);
}

bool AlignParts(ModelParts& parts, const BasicArray<BrickDatabase::AssemblyPartMapping>& mappings) {
    constexpr float nearEnough = 0.1f;
    for (const auto& part : parts)
        if (part->bones.IsEmpty() || !part->bones[0])
            return false;
    for (const auto& mapping : mappings) {
        const Vector3 anchor = Locate(*parts[mapping.relativeToIndex], mapping.relativeToOffset);
        const unsigned end = mapping.partIndex + mapping.candidateCount;
        unsigned candidate = mapping.partIndex;
        // Written as a negated "less than" so that a distance that is not a number counts as too
        // far.
        while (candidate < end && !(Vector3::Distance(Locate(*parts[candidate], mapping.offset), anchor) < nearEnough))
            ++candidate;
        if (candidate == end)
            return false;
        // With partIndex 1 and two candidates, a fit found at 2 changes places with 1.
        std::swap(parts[candidate], parts[mapping.partIndex]);
    }
    return true;
}
}
