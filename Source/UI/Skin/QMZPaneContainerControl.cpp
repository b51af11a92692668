/*
 * Puts a pane into a container with a handle for resizing it and a tab tied to its sliding. Setup
 * builds both parts and then observes the handle and the pane. From then on, a press on the handle
 * notes where it was grabbed, and mouse moves set the pane's size.
 */
#include "UI/Skin/QMZPaneContainerControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
QMZPaneContainerControl::QMZPaneContainerControl(ControlManager& controlManager, Control& pane, Resizable isResizable)
    : Control(controlManager), resizable(isResizable) {
    content = &pane;
}

bool QMZPaneContainerControl::Setup(Control& newParent, PaneEdge edge, Command& command) {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    Control* pane = content.Get();
    auto* slide =
        pane ? ObjectCast<SlidingHideAugmentation>(pane->GetAugmentation(SlidingHideAugmentation::UsualName)) : nullptr;
    // A pane without the sliding augmentation under its usual name is refused before anything is
    // created.
    if (!atlas || !slide || !Create({.parent = &newParent}))
        return false;
    const AnchorEdge side = edge == PaneEdge::Left ? AnchorEdge::Start : AnchorEdge::End;

    handle = new RenderControl(GetManager());
    handle->Create({.parent = this, .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    handle->SetAxisAnchor(Axis::X, side, side);
    handle->SetAxisFillAnchors(Axis::Y);
    handle->SetImage(atlas.Get(), Rect({edge == PaneEdge::Left ? 299.0f : 319.0f, 190}, 13, 2));

    tab = new QMZPaneToggleControl(GetManager(), command, *slide);
    if (!tab->Create(*this, edge))
        return false;
    tab->SetAxisAnchor(Axis::X, side, side);
    tab->SetAxisAnchor(Axis::Y, AnchorEdge::Start, AnchorEdge::Start, -8);
    FitToChildren();

    // Comes after the handle and the tab are made, since the mouse methods use the handle without
    // testing it for null.
    AddSubject(handle.Get());
    AddSubject(pane);
    UpdateCursor();
    return true;
}

bool QMZPaneContainerControl::CanDrag() const {
    return resizable == Resizable::Yes && content.Get() && content.Get()->IsEffectivelyVisible();
}

void QMZPaneContainerControl::UpdateCursor() {
    handle->SetCursor(CanDrag() ? CursorId::Right : CursorId::Pointer);
}

void QMZPaneContainerControl::OnMousePressed(Control& sender, const Vector2& point, int) {
    if (&sender == handle.Get())
        grabOffset = point;
}

void QMZPaneContainerControl::OnMouseMoved(Control& sender, const Vector2&) {
    // The pane is a subject too, so the sender is checked. With the handle grabbed at x 4 and the
    // mouse at 204 in the pane, the width asked for is 200; without the offset the pane would jump
    // by 4.
    if (&sender == handle.Get() && handle->GetPressedButtons() && CanDrag() && !GetManager().IsMouseLost())
        content.Get()->SetSize(GetManager().GetMousePosition(*content.Get()) - grabOffset);
}

void QMZPaneContainerControl::OnFinalRelease() {
    ControlObserver::OnFinalRelease();
    Control::OnFinalRelease();
}
}
