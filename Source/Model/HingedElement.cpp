/*
 * Works out the world box of a grouping by growing one box over its bodies, either from their kept
 * boxes or from the bones.
 */
#include "Model/HingedElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"

namespace PLOQ {
HingedElement::HingedElement(Scene* newScene) : scene(newScene) {}

HingedElement::~HingedElement() = default;

BoundingBox HingedElement::GetBoundingBox(Bounds bounds) const {
    // Without bodies, this empty box is what the caller gets.
    BoundingBox box = BoundingBox::Empty();
    for (const RefPointer<RigidElement>& body : rigidElements) {
        const Matrix3D world = body->GetTransform();
        if (bounds == Bounds::Kept) {
            box.Expand(BoundingBox::Transform(body->GetBoundingBox(bounds), world));
            continue;
        }
        // Each bone's box goes to world space in one step, since boxing it again at every level
        // would make it larger.
        for (const RefPointer<PrimitiveRigidElement>& rigid : body->GetPrimitiveRigidElements())
            for (const RefPointer<PrimitiveElement>& element : rigid->GetElements())
                box.Expand(BoundingBox::Transform(element->GetBone().bounds,
                                                  world * rigid->GetTransform() * element->GetTransform()));
    }
    return box;
}
}
