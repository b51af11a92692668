/*
 * Removes substeps from a set of units in one pass, after gathering the primitives they must not
 * overlap: ground plates from the units themselves, figure parts from the repository.
 */
#include "Instructions/BISubstepFilter.h"
#include "Instructions/BIBrickRepository.h"
#include "Instructions/GuideDesigns.h"

namespace PLOQ {
static BIPrimitiveSet CollectGroundPlates(const BIBrickSet& units) {
    BIPrimitiveSet plates;
    for (const BIBrick* unit : units)
        if (unit->AsPrimitive() && unit->HasMainGroup(GuideDesigns::GroundPlates))
            plates.insert(unit->AsPrimitive());
    return plates;
}

static BIPrimitiveSet CollectFigureParts(const BIBrickRepository& repository) {
    BIPrimitiveSet parts;
    for (const BIBrickSubstep* substep : repository.CollectAvailableSubsteps())
        if (substep->IsFigure())
            substep->CollectPrimitives(parts);
    return parts;
}

void FilterSubsteps(const BIBrickRepository& repository, BIBrickSet& units) {
    // Figures count here even if they aren't among the units. A figure that overlaps a ground
    // plate goes as well, since its exemption covers figure parts alone.
    const BIPrimitiveSet groundPlates = CollectGroundPlates(units), figureParts = CollectFigureParts(repository);
    std::erase_if(units, [&](BIBrick* unit) {
        const BIBrickSubstep* substep = unit->AsSubstep();
        return substep &&
               (substep->OverlapsAny(groundPlates) || (!substep->IsFigure() && substep->OverlapsAny(figureParts)));
    });
}
}
