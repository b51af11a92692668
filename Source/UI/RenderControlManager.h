#pragma once
#include "UI/ControlManager.h"
#include <memory>

namespace PLOQ {
struct ControlDrawBuffers;

// The control manager of a window with a renderer. It has the window painted whenever a control looks different, and
// spends nothing while none does.
//
//     RefPointer<RenderControlManager> manager(new RenderControlManager(window, render));
//     if (!manager->Initialize()) ...
//     ...
//     manager->Close();
class RenderControlManager : public ControlManager, public ModalUpdateReciever {
public:
    RenderControlManager(Window& managedWindow, Render& renderer);
    ~RenderControlManager() override;

    // False when the graphics card refuses.
    [[nodiscard]] bool Initialize() override;
    void Close() override;
    Render& GetRender() const override { return *render; }

    // Draws all controls without showing them yet, so that the pixels can be read. False when nothing was drawn.
    bool Draw();
    // Draws and shows them now.
    void Paint();

    void Update() override;
    void ModalUpdate() override { RequestPaintIfDirty(); }
    void WindowPaint(const Rect&) override { Paint(); }

private:
    void RequestPaintIfDirty();

    RefPointer<Render> render;
    std::unique_ptr<ControlDrawBuffers> buffers;
};
}
