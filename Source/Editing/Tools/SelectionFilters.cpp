/*
 * Each function here takes the clicked element and a list of parts and leaves another list in its
 * place, so several can run one after the other. The two that fill the list discard what was in it
 * and so belong at the start of a chain. The two that narrow it only remove parts, so they give
 * the same result in either order.
 */
#include "Editing/Tools/SelectionFilters.h"
#include "Model/Brick.h"
#include "Model/HingedElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/Scene.h"
#include "Model/UniqueList.h"

namespace PLOQ {
using Parts = BasicArray<RefPointer<Part>>;

void IncludeSceneOnlyFilter(const PrimitiveElement& clicked, Parts& parts) {
    parts.Clear();
    for (const RefPointer<Brick>& brick : clicked.GetScene()->GetBricks())
        parts.Append(brick->GetParts());
}

void IncludeModelOnlyFilter(const PrimitiveElement& clicked, Parts& parts) {
    // The walk goes over elements, not parts, so a part with several elements comes up several
    // times.
    UniqueList<Part> joined;
    for (const RefPointer<RigidElement>& body : clicked.GetRigidElement()->GetHingedElement()->GetRigidElements())
        for (const RefPointer<PrimitiveRigidElement>& rigid : body->GetPrimitiveRigidElements())
            for (const RefPointer<PrimitiveElement>& element : rigid->GetElements())
                joined.Add(element->GetPart());
    parts = joined.Take();
}

template <class Property> static void KeepAlike(const Part& model, Parts& parts, const Property& property) {
    const auto differs = [&](const RefPointer<Part>& part) { return property(*part) != property(model); };
    // remove_if moves the matching parts to the front and EraseRange cuts off the rest: designs 3,
    // 5, 3 with a clicked 3 become 3, 3.
    parts.EraseRange(std::remove_if(parts.begin(), parts.end(), differs), parts.end());
}

void IncludeDesignOnlyFilter(const PrimitiveElement& clicked, Parts& parts) {
    KeepAlike(*clicked.GetPart(), parts, [](const Part& part) { return part.GetDesignID(); });
}

void IncludeMaterialOnlyFilter(const PrimitiveElement& clicked, Parts& parts) {
    // Index 0 is the body, so parts that differ only in their other surfaces still match.
    KeepAlike(*clicked.GetPart(), parts, [](const Part& part) { return part.GetMaterial(0); });
}
}
