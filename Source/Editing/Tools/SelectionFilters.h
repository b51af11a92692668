#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"

// What selection tools make of a click: see SelectionTool::Filter. The clicked element is in a scene.
namespace PLOQ {
class Part;
class PrimitiveElement;

// These two replace the list: with all parts of the scene, or with all that hang together with the element.
void IncludeSceneOnlyFilter(const PrimitiveElement& clicked, BasicArray<RefPointer<Part>>& parts);
void IncludeModelOnlyFilter(const PrimitiveElement& clicked, BasicArray<RefPointer<Part>>& parts);
// These two keep, in their order, the parts with its design, or with the material of its body.
void IncludeDesignOnlyFilter(const PrimitiveElement& clicked, BasicArray<RefPointer<Part>>& parts);
void IncludeMaterialOnlyFilter(const PrimitiveElement& clicked, BasicArray<RefPointer<Part>>& parts);
}
