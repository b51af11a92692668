#pragma once
#include "Editing/BrickConnectSceneControlTool.h"
#include "Foundation/Updater.h"
#include "Model/Part.h"
#include "View/PlacedMesh.h"

namespace PLOQ {
// The base of the tools that work on one surface of a part. The surface under the mouse pulses in its own colour, and
// a press and release on the same one is a click.
class SurfacePickTool : public BrickConnectSceneControlTool, public UpdateObserver {
public:
    ~SurfacePickTool() override;

    // Once, before it is chosen. False when the material of the highlight can't be made.
    [[nodiscard]] bool Initialise(BrickConnectSceneManager& resources);

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnFinalRelease() override;

protected:
    struct Surface {
        explicit operator bool() const { return part != nullptr; }
        friend bool operator==(const Surface&, const Surface&) = default;

        RefPointer<Part> part;
        // 0 is the body.
        unsigned index = 0;
    };
    // What counts as one surface: each mesh, as for decorations, or all meshes that share their material.
    enum class Surfaces { ByMesh, ByMaterial };

    explicit SurfacePickTool(Surfaces kind, bool newCursorFlag = false);

    // Others are neither hovered nor clicked.
    virtual bool AcceptSurface(const Surface&) const { return true; }
    // `point` is where the button went down.
    virtual void OnSurfaceClicked(const Surface& surface, const Vector2& point) = 0;
    // Lights it up. It may be none.
    virtual void OnHoverChanged(const Surface& surface);
    const Surface& GetHoveredSurface() const { return hovered; }

    void OnSceneContentChanged() override;

private:
    class PickerMaterial;

    void OnMouseEntered(Control& sender, const Vector2& point) override { OnMouseMoved(sender, point); }
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnMouseLeft(Control& sender, const Vector2& point) override;
    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseReleased(Control& sender, const Vector2& point, int button) override;
    void OnTransformsChanged() override;
    void OnQueueRender(Render& render, RenderQueue& opaque, RenderQueue& second) override;
    void Update() override;

    // None where it isn't accepted, and while the mouse is over another control.
    Surface PickSurface(const Vector2& point) const;
    void Hover(const Surface& surface);
    void HoverAnew();

    const Surfaces surfaces;
    Surface hovered, pressed;
    Vector2 pressPoint;
    RefPointer<PickerMaterial> pickerMaterial;
    BasicArray<PlacedMesh> highlights;
};
}
