#pragma once
#include "Editing/Tools/AxisHandle.h"
#include "Editing/Tools/PullTool.h"

namespace PLOQ {
class AnchorPhysicsSolverAnchor;
class StringPullSolverCallback;

// Pins a flexible part to handles: each click on it adds one, dragging a handle pulls the part along, and Delete takes
// away the handle that was grabbed last. The pull lasts until the user goes on with something else, or the last handle
// has gone. It may be the work of minutes, so it is kept, and undo leaves it to be redone.
class StringPullTool : public PullTool {
public:
    StringPullTool();
    ~StringPullTool() override;
    [[nodiscard]] bool Initialise(Render& render) { return handleView.Initialise(render); }

    unsigned CountAnchors() const { return anchors.Size(); }
    const AxisHandle& GetHandle(unsigned anchor) const { return anchors[anchor].handle; }

    void OnRender3D(Render& render) override;
    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnKeyPressed(Control& sender, Key key, int modifiers, bool repeated) override;

private:
    struct Anchor {
        Hold hold;
        AxisHandle handle;
        RefPointer<AnchorPhysicsSolverAnchor> solverAnchor;
    };
    struct Selection {
        unsigned anchor;
        AxisHandle::Grip grip;
    };

    std::optional<Selection> FindHandle(const Ray& ray) const;
    void AddAnchor(const Hold& hold);
    // For those that have no hold in the solver yet. False when it refuses.
    bool FastenAnchors();
    void UnfastenAnchors();
    void DropAnchors() override;

    AxisHandleView handleView;
    RefPointer<StringPullSolverCallback> solver;
    BasicArray<Anchor> anchors;
    std::optional<Selection> selected;
};
}
