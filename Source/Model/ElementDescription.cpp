/*
 * Goes from an element through its part to the brick, then writes one design header and the
 * materials of each part.
 */
#include "Model/ElementDescription.h"
#include "Catalogue/BrickDescription.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
String DescribeSelectedElement(const BrickDatabase& database, const PrimitiveElement& element) {
    String text;
    const Brick* const brick = element.GetPart() ? element.GetPart()->GetBrick() : nullptr;
    if (!brick)
        return text;
    const bool isAssembly = brick->GetPartCount() >= 2;
    AppendDesignHeader(text, database,
                       {brick->GetDesignID(), isAssembly, database.GetDesignName(brick->GetDesignID())});
    // Parts of an assembly pass their own design ID, while the part of a single-part brick passes
    // 0.
    for (const RefPointer<Part>& part : brick->GetParts())
        AppendMaterialLines(text, isAssembly ? part->GetDesignID() : 0, part->GetMaterials(), part->GetDecorations());
    return text;
}
}
