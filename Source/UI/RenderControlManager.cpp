/*
 * Links the controls to the window's painting: an update that leaves the root dirty invalidates
 * the window, and its paint message draws and presents. Nothing is drawn before Initialize has
 * made the buffers.
 */
#include "UI/RenderControlManager.h"
#include "Render/Render.h"
#include "UI/ControlDrawPass.h"

namespace PLOQ {
RenderControlManager::RenderControlManager(Window& managedWindow, Render& renderer)
    : ControlManager(managedWindow), render(&renderer) {}

RenderControlManager::~RenderControlManager() = default;

bool RenderControlManager::Initialize() {
    // Made before the window learns of the manager, so a failure leaves no delegate behind.
    buffers = ControlDrawBuffers::Create(*render);
    if (!buffers)
        return false;
    GetWindow().SetModalDelegate(this);
    return ControlManager::Initialize();
}

void RenderControlManager::Close() {
    // Only once: by the next time the window may have another manager.
    if (WindowObserver::GetSubject())
        GetWindow().SetModalDelegate(nullptr);
    ControlManager::Close();
}

void RenderControlManager::Update() {
    // A control's code may drop the last reference to the manager during the update, and the next
    // lines still need it.
    const RefPointer<ControlManager> kept(this);
    ControlManager::Update();
    RequestPaintIfDirty();
}

void RenderControlManager::RequestPaintIfDirty() {
    if (GetBackgroundRoot().IsDirty() && GetBackgroundRoot().GetRect().HasArea())
        GetWindow().Invalidate();
}

bool RenderControlManager::Draw() {
    const RefPointer<ControlManager> kept(this);
    return buffers && ControlDrawPass(*this, *buffers).Run();
}

void RenderControlManager::Paint() {
    const RefPointer<ControlManager> kept(this);
    if (Draw())
        render->Present();
}
}
