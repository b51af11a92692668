#pragma once
#include "Editing/Tools/ClickStickPickupTool.h"
#include "Editing/Tools/OutlineBoxes.h"

namespace PLOQ {
class SelectionToolTooltipAugmentation;

// Selects several parts: a click adds one or takes it away, a rubber band selects what it encloses, and a press beside
// all parts selects nothing. A drag picks parts up. The part under the mouse has a box around it.
//
//     RefPointer<SelectionTool> tool(new SelectionTool(clickStickTool));
//     if (tool->Initialise(sceneManager))
//         sceneManager.SetCurrentTool(tool.Get());
//
// The other selection tools, and those that do something to a selection, derive from it.
class SelectionTool : public ClickStickPickupTool {
public:
    // Makes of a list of parts what a click on that element selects. See SelectionFilters.h.
    using Filter = void (*)(const PrimitiveElement& clicked, Parts& parts);

    // With filters, a click selects what they make of the selection, one after the other.
    explicit SelectionTool(ClickStickTool& carrier, CursorId shape = CursorId::SelectMultiple,
                           const BasicArray<Filter>& clickFilters = {});
    ~SelectionTool() override;
    // False when the renderer can't make the box.
    [[nodiscard]] bool Initialise(BrickConnectSceneManager& sceneManager);

    // Adds them to the selection.
    void ApplyTo(const Parts& parts) override;
    // Null for none.
    PrimitiveElement* GetHoveredElement() const { return hoveredElement.Get(); }

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnQueueRender(Render& render, RenderQueue& opaque, RenderQueue& second) override;
    void OnTransformsChanged() override { RefreshHover(); }
    void OnHiddenChanged(bool) override { RefreshHover(); }
    // A press goes on as long as its element is in the scene.
    void OnSceneContentChanged() override;

    void OnMouseEntered(Control&, const Vector2&) override { RefreshHover(); }
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnMouseLeft(Control&, const Vector2&) override { SetHovered(nullptr); }

protected:
    void OnPickPressed() override;
    void OnPickClicked() override;
    void OnRubberBandBegin() override;
    void OnRubberBandChanged() override;
    void OnPickReleased() override;

private:
    // Null unless the mouse is over a part.
    PrimitiveElement* FindElementUnderMouse() const;
    void RefreshHover() { SetHovered(FindElementUnderMouse()); }
    void SetHovered(PrimitiveElement* element);

    const BasicArray<Filter> filters;
    RefPointer<PrimitiveElement> hoveredElement;
    OutlineBoxes hoverBox;
    RefPointer<SelectionToolTooltipAugmentation> tooltip;
    // The last press hit no part, and no band came of it.
    bool hasPressedNothing = false;
};
}
