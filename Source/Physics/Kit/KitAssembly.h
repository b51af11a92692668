#pragma once
#include "Physics/Kit/KitBody.h"

namespace PLOQ {
// Bodies that somebody else has made and keeps, together with the composites in them. A scene can hold two of them: a
// tool and a target.
class KitAssembly {
public:
    BasicArray<KitBody*> bodies;
    BasicArray<KitComposite*> composites;
};
}
