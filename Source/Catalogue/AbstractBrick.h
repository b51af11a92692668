#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Containers.h"
#include "Foundation/Object.h"

namespace PLOQ {
// What a part of the palette and a part of the scene have in common, for whoever compares or copies them. Faces count
// from 0, the body.
class AbstractPart : public virtual Object {
public:
    virtual unsigned GetDesignID() const = 0;
    virtual unsigned GetMaterialCount() const = 0;
    // A face without a material of its own answers that of the body. `face` is below the count.
    virtual unsigned GetMaterial(unsigned face) const = 0;
    // 0 for none.
    virtual unsigned GetDecoration(unsigned face) const = 0;
    virtual bool IsFlexible() const = 0;
};

class AbstractBrick : public virtual Object {
public:
    virtual unsigned GetDesignID() const = 0;
    virtual unsigned GetPartCount() const = 0;
    // `index` is below the count.
    virtual AbstractPart& GetPart(unsigned index) const = 0;
};
}
