#pragma once
#include "Editing/Tools/OutlineBoxes.h"
#include "Editing/Tools/PullTool.h"

namespace PLOQ {
class AnchorPhysicsSolverAnchor;
class ClickPullSolverCallback;

// Pulls a flexible part after the pointer, from one click to the next, and onto the knob or into the hole that is
// pointed at. The second click leaves it there if something holds it; otherwise, and with any other tool, it goes back.
class ClickPullTool : public PullTool {
public:
    ClickPullTool();
    ~ClickPullTool() override;
    [[nodiscard]] bool Initialise(BrickConnectSceneManager& sceneManager);

    // Around both ends of each connection that a click would make now.
    const OutlineBoxes& GetHighlightBoxes() const { return highlightBoxes; }

    void OnQueueRender(Render& render, RenderQueue& opaque, RenderQueue& second) override;
    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void Update() override;

private:
    void Start(const Hold& hold, const Ray& ray);
    // None while it is on its way.
    Placement FindConnections() const;
    // Gives it the steps that it still needs, all at once.
    bool WaitForConnection();
    void DropAnchors() override;

    RefPointer<ClickPullSolverCallback> solver;
    RefPointer<AnchorPhysicsSolverAnchor> anchor;
    OutlineBoxes highlightBoxes;
};
}
