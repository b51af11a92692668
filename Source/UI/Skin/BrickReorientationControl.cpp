/*
 * Observes one cursor in two ways: its shape decides whether the picture shows, and its rectangle
 * where it lies.
 */
#include "UI/Skin/BrickReorientationControl.h"
#include "Settings/Preferences.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
BrickReorientationControl::BrickReorientationControl(QMZCursor& followed)
    : RenderControl(followed.GetManager()), pointer(&followed) {
    // The first makes the cursor a subject as a control, for its movements, the second as a
    // cursor, for its shapes.
    AddSubject(&followed);
    SetSubject(&followed);
}

bool BrickReorientationControl::Create(Control* newParent) {
    const RefPointer<Texture> picture =
        LoadTextureFromDataFolder("Graphics/General/Cursor_Rtt-Keys.png", GetManager().GetRender());
    // Stays hidden until the cursor reports a change to the closed hand.
    if (!picture || !Control::Create({.parent = newParent, .rectangle = pointer->GetRect(), .isVisible = false}))
        return false;
    SetImage(picture.Get());
    return true;
}

void BrickReorientationControl::OnCursorChanged(CursorId shape) {
    SetVisible(shape == CursorId::ClosedHand && Preferences::Instance()->GetBoolOr("SHOWBRICKREORIENTATION", false));
}

void BrickReorientationControl::OnRectangleChanged(Control&, const Vector2&, const Vector2&) {
    SetPosition(pointer->GetPosition());
}

void BrickReorientationControl::OnFinalRelease() {
    // This override replaces those of all three bases, so each is called by name. The observers go
    // first, while the control is still whole.
    QMZCursorObserver::OnFinalRelease();
    ControlObserver::OnFinalRelease();
    RenderControl::OnFinalRelease();
}
}
