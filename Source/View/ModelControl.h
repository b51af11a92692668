#pragma once
#include "UI/RenderControl.h"
#include "View/BrickDraw.h"
#include <functional>

namespace PLOQ {
class Bitmap;

// A thumbnail: some bricks in a light and with a camera of their own, which the right mouse button turns. Nothing is
// loaded before it is drawn for the first time; while it waits for its meshes, and when they can't be made, it shows a
// sign.
//
// A derived class says what is shown: it overrides ListNeeds and AddParts, and calls ResetGeometry after each change.
class ModelControl : public RenderControl, private LazyLoadCallback {
public:
    enum class State { Empty, Loading, Ready, Failed };

    // The resources outlive it.
    ModelControl(ControlManager& controlManager, SceneResources& caches, MaterialSet set = MaterialSet::Palette);
    ~ModelControl() override;

    // Visible, enabled and active, without a background, and taking the mouse.
    void MakeInteractive();
    // Forgets its meshes; the next Draw asks for them anew.
    void ResetGeometry();
    State GetState() const { return state; }

    // Pitch and yaw.
    static Vector2 GetDefaultViewAngles();
    const Vector2& GetViewAngles() const { return viewAngles; }
    void SetViewAngles(const Vector2& angles);

    // Into the renderer's viewport.
    void RenderModel(Render& render) const;
    // On transparent white, without waiting. False when a part is missing, or the image is larger than the window.
    [[nodiscard]] bool RenderModelToImage(Bitmap& image, Texture* target);

    bool HitTest(const Vector2&) override { return true; }
    void MouseMoved(const Vector2& point) override;
    void MousePressed(const Vector2& point, int button) override;
    void Draw(ControlDrawContext& context) override;

protected:
    // Without a design nothing is shown.
    virtual void ListNeeds(LazyLoadData& needs) const = 0;
    // False when a part can't be drawn.
    virtual bool AddParts(BrickDraw& draw, MaterialSet set) = 0;

    // ResetGeometry, without asking for a frame.
    virtual void ForgetGeometry();
    void RequestGeometry();
    const BrickDraw& GetBrickDraw() const { return brickDraw; }
    // The meshes have come, or are seen from another side.
    virtual void RequestPicture() { InvalidateUnlessDrawing(); }

    // Where the camera stands.
    Vector3 GetEye(const Vector2& angles) const;
    // RenderModel, but only the parts that are queued.
    void RenderParts(Render& render, const Vector2& angles,
                     const std::function<void(RenderQueue&, const Vector3& eye)>& queueParts) const;
    void DrawSign(ControlDrawContext& context);

    SceneResources& resources;

private:
    void CancelRequest();
    bool OnLazyLoadComplete(const LazyLoadData& request) override;

    const MaterialSet materialSet;
    BrickDraw brickDraw;
    State state = State::Empty;
    // 0 unless it waits.
    unsigned requestId = 0;
    Vector2 viewAngles = GetDefaultViewAngles(), lastMouse;
    RefPointer<Texture> signs;
};
}
