#pragma once
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include <memory>

namespace PLOQ {
enum class CursorShape { Arrow, Hand, Wait, SizeVertical, SizeHorizontal, SizeRising, SizeFalling };

// What the mouse pointer looks like over a window; see Window::SetCursor.
class WindowCursor : public Object {
public:
    // One of the desktop's own.
    explicit WindowCursor(CursorShape shape);
    // The picture in a native file; the hot spot is the pixel that points. Null when the file is no picture.
    static RefPointer<WindowCursor> Load(const String& nativePath, int hotX, int hotY);
    ~WindowCursor() override;

    struct Native;
    const Native& GetNative() const { return *native; }

private:
    explicit WindowCursor(std::unique_ptr<Native> made);

    std::unique_ptr<Native> native;
};
}
