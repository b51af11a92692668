#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/BoundingBox.h"
#include "Foundation/Color.h"
#include "Foundation/RefPointer.h"
#include "Foundation/Vector2.h"
#include <cstdint>
#include <optional>

namespace PLOQ {
class Bitmap;
class Brick;
class BrickConnectSceneControl;
class ControlDrawContext;
class Grid;
class Part;
class Path;
class PostProcessingEffect;
class QMZSkybox;
class Render;
class RenderQueue;
class SceneView;
class SingleMesh;
class Texture;

struct SceneImageSettings {
    // At least as large as the image. Without one, and without an effect, the image must fit into the window.
    Texture* target = nullptr;
    // Shows the whole model, from the side that the user has chosen. The view stays as it is.
    bool fitCamera = false;
    // Also those that are hidden, or that a guide hasn't come to.
    bool allBricks = false;
    bool withEffect = true;
    // Is drawn in place of the model, and emptied.
    RenderQueue* queue = nullptr;
};

// Draws the picture of a scene control: sky, grid, scenery, bricks, the boxes of the selection, and what the control's
// observers add. Every change here asks for a new picture.
class SceneRenderer {
public:
    explicit SceneRenderer(BrickConnectSceneControl& owner);
    ~SceneRenderer();
    // False when the grid can't be made.
    [[nodiscard]] bool Initialise();

    // The grid follows camera and scene by itself. Until the next time it also covers `extra`.
    void UpdateGrid(const BoundingBox* extra = nullptr);
    void ShowGrid(bool visible);
    bool IsGridShown() const { return currentGrid == visibleGrid; }
    // Where the ground is: never above 0.
    float GetGridHeight();

    // What shows where there is no sky.
    void SetBackgroundColor(const Color& color);
    // Null for none.
    void SetSkybox(QMZSkybox* newSkybox);
    void AdvanceSkybox();

    // Null for none. Nothing happens where the application has no effects.
    void SetPostProcessingEffect(PostProcessingEffect* newEffect);
    PostProcessingEffect* GetPostProcessingEffect() const { return effect.Get(); }
    // Of the application's, counted from 1. 0 is none, and beyond the last is the last.
    void SelectPostProcessingEffect(unsigned index);

    // Which bricks are drawn, and how: see SceneView, whose operations these are.
    void ShowParts(const BasicArray<RefPointer<Part>>& parts, const BasicArray<RefPointer<Part>>& highlighted);
    void ClearRenderRecords();
    void RebuildRecordsExcept(const BasicArray<RefPointer<Brick>>& bricks);
    enum class Look { Solid, Faded };
    void RebuildBrickRecord(const Brick& brick, Look look);
    void SetSecondListOpacity(float opacity);
    void RebuildRenderRecords();
    // Off while an observer draws them in a way of its own.
    void SetDrawBricks(bool draw);
    // Off leaves the developers' lines.
    void ToggleDrawBrickSurfaces();
    // Whoever changes it calls OnMeshesChanged.
    SceneView& GetView() const { return *view; }
    unsigned CountBrickTriangles() const;

    // The model alone, in front of the sky or on a transparent ground. Not while a frame is drawn. False when no
    // picture was made.
    [[nodiscard]] bool RenderToImage(Bitmap& image, const SceneImageSettings& settings = {});

    // From the control and its other objects.
    void Draw(ControlDrawContext& context);
    void OnSceneReplaced();
    void OnSceneChanged();
    void OnMeshesChanged();
    void InvalidateSelectionBoxes();

private:
    Grid& GetFittedGrid();
    // False when the frame has to do without it.
    bool PrepareEffect();
    void NoteRefusal(bool isRefused);
    void ApplyEffect(RenderQueue& drawn);
    void UpdateMeshes();
    void QueueScene(Render& render, RenderQueue& opaque, RenderQueue& second);

    BrickConnectSceneControl& control;
    const RefPointer<SceneView> view;
    bool drawBricks = true, drawBrickSurfaces = true;
    std::optional<std::uint64_t> meshesPausedAtMs; // while some are still to be made

    const RefPointer<Grid> visibleGrid, noGrid;
    Grid* currentGrid;
    std::optional<BoundingBox> sceneBox, extraGridBox;

    Color background{0.8f, 0.8f, 0.8f, 1};
    RefPointer<QMZSkybox> skybox;
    RefPointer<PostProcessingEffect> effect;
    // What the effect was last resized for, and whether it could be.
    Vector2 effectSize, effectBufferSize;
    bool isEffectUsable = false;
    // By a graphics card without room for the effect or for the control's buffer.
    std::optional<std::uint64_t> effectRefusedAtMs;

    // Made with the next frame when it is null.
    RefPointer<SingleMesh> selectionBoxes;
};

// Replaces the file safely. A size of zero stands for the control's own. False when anything fails.
[[nodiscard]] bool RenderSceneToPNGFile(BrickConnectSceneControl& control, const Path& path, const Vector2& size,
                                        const SceneImageSettings& settings = {});
}
