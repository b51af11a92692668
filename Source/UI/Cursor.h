#pragma once
#include "Foundation/Object.h"
#include "Foundation/Vector2.h"
#include "UI/CursorId.h"

namespace PLOQ {
class ControlManager;

// The mouse pointer of a control manager, which tells it where the mouse is and which shape the hot control asks for.
// The manager doesn't keep it alive: it detaches before it goes.
class Cursor : public virtual Object {
public:
    // Becomes the manager's cursor, in place of the one that it had.
    [[nodiscard]] virtual bool Attach();
    virtual void Detach();

    virtual ControlManager& GetControlManager() const = 0;
    virtual void Show(bool isShown) = 0;
    // In root units.
    virtual void MoveTo(const Vector2& mousePosition) = 0;
    virtual CursorId GetShape() const = 0;
    // False, and nothing changes, for a shape that it doesn't have.
    virtual bool SetShape(CursorId newShape) = 0;
};
}
