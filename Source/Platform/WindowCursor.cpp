/*
 * Builds the Qt cursor that a WindowCursor owns, either from one of the desktop's shapes or from a
 * picture file. Both ways end in a Native that belongs to its WindowCursor and goes with it.
 */
#include "Platform/NativeCursor.h"
#include "Platform/QtText.h"
#include <QPixmap>

namespace PLOQ {
static Qt::CursorShape MapShape(CursorShape shape) {
    switch (shape) {
    case CursorShape::Arrow: return Qt::ArrowCursor;
    case CursorShape::Hand: return Qt::PointingHandCursor;
    case CursorShape::Wait: return Qt::WaitCursor;
    case CursorShape::SizeVertical: return Qt::SizeVerCursor;
    case CursorShape::SizeHorizontal: return Qt::SizeHorCursor;
    // Qt's BDiag runs from the bottom left to the top right, so it is the rising one, and FDiag
    // the falling one.
    case CursorShape::SizeRising: return Qt::SizeBDiagCursor;
    case CursorShape::SizeFalling: return Qt::SizeFDiagCursor;
    }
    // For a value outside the enumeration.
    return Qt::ArrowCursor;
}

WindowCursor::WindowCursor(CursorShape shape) : native(new Native{QCursor(MapShape(shape))}) {}

WindowCursor::WindowCursor(std::unique_ptr<Native> made) : native(std::move(made)) {}

WindowCursor::~WindowCursor() = default;

RefPointer<WindowCursor> WindowCursor::Load(const String& nativePath, int hotX, int hotY) {
    const QPixmap picture(ToQt(nativePath));
    if (picture.isNull())
        return nullptr;
    return new WindowCursor(std::unique_ptr<Native>(new Native{QCursor(picture, hotX, hotY)}));
}
}
