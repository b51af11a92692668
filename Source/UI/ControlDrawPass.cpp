#include "UI/ControlDrawPass.h"
#include "Render/Render.h"
#include "UI/ControlManager.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
ControlDrawPass::ControlDrawPass(ControlManager& controlManager, ControlDrawBuffers& buffers)
    : manager(controlManager), context(controlManager.GetRender(), buffers) {}

bool ControlDrawPass::Run() {
    Control& root = manager.GetBackgroundRoot();
    Render& render = context.GetRender();
    if (manager.isDrawing || !root.GetRect().HasArea() || !render.BeginFrame())
        return false;
    // An exception in one Draw must not stop all later frames.
    const struct FrameEnd {
        Render& render;
        ~FrameEnd() {
            render.SetRenderTarget(nullptr);
            render.DisableScissor();
            render.EndFrame();
        }
    } frameEnd{render};
    const ScopedValue drawing(manager.isDrawing, true);

    context.place = ControlDrawContext::Place::Whole(root.GetSize());
    UpdateBuffers(root);
    context.BeginTarget(nullptr, Color::Black());
    DrawWithChildren(root);
    return true;
}

template <class Visit> void ControlDrawPass::ForEachChildInSight(Control& control, const Visit& visit) {
    // By number: a Draw may change the children.
    for (unsigned i = 0; i < control.children.Size(); ++i) {
        Control& child = *control.children[i];
        if (!child.IsEffectivelyVisible())
            continue;
        const ControlDrawContext::Place place = context.place.Of(child);
        if (!place.clip.HasArea())
            continue;
        const HeldControl held(&child);
        const ScopedValue inChild(context.place, place);
        visit(child);
    }
}

// Controls become clean on the way down, before anything below is drawn: so whoever is invalidated during this frame
// gets another one.
void ControlDrawPass::UpdateBuffers(Control& control) {
    const bool wasDirty = std::exchange(control.isDirty, false);
    if (control.IsBuffered()) {
        if (!wasDirty)
            return;
        // A buffer holds the whole control, also what is cut away at the moment.
        context.place = ControlDrawContext::Place::Whole(control.GetSize());
    }
    ForEachChildInSight(control, [this](Control& child) { UpdateBuffers(child); });
    if (control.IsBuffered() && control.BeginBufferedDraw(context))
        DrawWithChildren(control);
}

void ControlDrawPass::DrawWithChildren(Control& control) {
    control.Draw(context);
    ForEachChildInSight(control, [this](Control& child) {
        if (child.IsBuffered())
            child.DrawBuffered(context);
        else
            DrawWithChildren(child);
    });
}
}
