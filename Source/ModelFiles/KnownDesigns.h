#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/Object.h"

namespace PLOQ {
// What old model files leave unsaid about their designs. The catalogue answers, on any thread.
class KnownDesigns : public Object {
public:
    struct Part {
        unsigned designID = 0;
        // Where each bone sits in the brick.
        BasicArray<Matrix3D> boneTransforms;
    };

    // The parts that a brick consists of; null for a design that doesn't exist.
    virtual const BasicArray<Part>* GetPartsOf(unsigned designID) const = 0;
    // Where the bones of a flexible design lie before it is bent; none for a stiff or unknown one.
    virtual BasicArray<Matrix3D> GetFlexibleBonesOf(unsigned designID) const = 0;
};
}
