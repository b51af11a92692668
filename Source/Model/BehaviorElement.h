#pragma once
#include "Model/Behavior.h"
#include "Model/Element.h"

namespace PLOQ {
// An element that behaviours can be attached to.
class BehaviorElement : public Element {
public:
    enum Type { SceneType = 1, BrickGroupType = 2, BrickType = 3, PartType = 4, PrimitiveElementType = 5 };
    virtual Type GetType() const = 0;

    BasicArray<RefPointer<Behavior>> behaviors;
};
}
