#pragma once
#include "Foundation/Color.h"
#include "Foundation/Object.h"
#include "Foundation/Vector3.h"

namespace PLOQ {
// Draws coloured shapes into the 3D view, so that developers see what the program computes. Whoever draws takes a group
// of its own, named by a FourCharacterCode. Any thread may call.
class VisualDebugger : public virtual Object {
public:
    // Each answers the id of its shape in the group. An id of 0 makes a new shape, any other replaces the one that has
    // it.
    virtual int SetPoint(unsigned group, int id, const Vector3& center, const Color& color, float size) = 0;
    virtual int SetLine(unsigned group, int id, const Vector3& start, const Vector3& end, const Color& color) = 0;
    virtual int SetTriangle(unsigned group, int id, const Vector3& a, const Vector3& b, const Vector3& c,
                            const Color& color) = 0;
    // An empty shape, to be set later.
    virtual int CreateShape(unsigned group) = 0;
    virtual void RemoveShape(unsigned group, int id) = 0;
    virtual void ClearGroup(unsigned group) = 0;
    virtual void ClearAll() = 0;
};
}
