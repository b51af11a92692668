#pragma once
#include "Foundation/Color.h"
#include "Model/SceneObserver.h"
#include "View/SceneViewOptions.h"
#include <memory>
#include <optional>

namespace PLOQ {
class BodyOverlays;
class Brick;
class BrickBatches;
class Camera;
class FlexibleParts;
class Part;
class PartAppearances;
class RenderQueue;
class SceneResources;
class WireMarkers;
struct PaintPreview;

// The meshes of a scene, kept in step with it: it hears of every edit, colour and move by itself, and renews only what
// they touch. It knows nothing of windows, so its owner asks for a new picture.
//
//     RefPointer<SceneView> view(new SceneView(resources));
//     view->SetScene(scene);
//     ... for each frame:
//     if (!view->Update(30))
//         ... ask for one more frame ...
//     view->QueueSurfaces(queue, camera);
//     view->QueueOverlays(queue);
//
// While another thread fills the scene, call nothing.
class SceneView : public SceneObserver {
public:
    using Parts = BasicArray<RefPointer<Part>>;

    // They outlive it.
    explicit SceneView(SceneResources& caches);
    ~SceneView() override;

    // Null for none. It doesn't keep the scene alive.
    void SetScene(Scene* scene);

    // Makes the meshes for what has changed. With a budget it stops after about that time and answers false when there
    // is more to do; until then, some bricks are missing or look as they did.
    bool Update(std::optional<unsigned> budgetMs = {});
    // The bricks as of the last Update, as far as the camera sees them with its present matrices.
    void QueueSurfaces(RenderQueue& queue, const Camera& camera) const;
    // The markers of wires, and the lines for developers: what effects leave alone.
    void QueueOverlays(RenderQueue& queue) const;
    // Of all surfaces, wherever the camera looks.
    unsigned CountTriangles() const;
    // Of the markers on its plugs. None for any other brick.
    std::optional<Color> GetWireColor(const Brick& brick) const;

    // Only these parts from now on, hidden or not and of whatever scene, where they stand now. Highlighted ones, which
    // are among them, are drawn last.
    void ShowParts(const Parts& parts, const Parts& highlighted);
    // Nothing from now on.
    void ClearRenderRecords();
    // All bricks of the scene but these go to the second list, which is drawn faded. New ones don't.
    void RebuildRecordsExcept(const BasicArray<RefPointer<Brick>>& bricks);
    enum class List { First, Second };
    void RebuildBrickRecord(const Brick& brick, List list);
    void SetSecondListOpacity(float opacity) { secondListOpacity = opacity; }
    // Ends all of the above: the whole scene, in the first list.
    void RebuildRenderRecords();

    // In place of the one before.
    void SetPaintPreview(const PaintPreview& preview);

    const SceneViewOptions& GetOptions() const;
    void SetOptions(const SceneViewOptions& options);
    // Of what would be shown, only these parts. Null ends that.
    void SetIsolation(const Parts* parts);

    void OnAttached(Scene* scene) override;
    void OnDetached(Scene* scene) override;
    void OnTransformsChanged() override;
    void OnContentChanged() override;
    void OnElementsChanged(const BasicArray<RefPointer<PrimitiveElement>>& elements) override;

private:
    class Backlog;

    void RenewAll();
    void RenewWithNeighbours(Part& part);
    void Renew(Part& part);

    SceneResources& resources;
    const std::unique_ptr<PartAppearances> appearances;
    const std::unique_ptr<BrickBatches> batches;
    const std::unique_ptr<FlexibleParts> flexibleParts;
    const std::unique_ptr<BodyOverlays> overlays;
    const std::unique_ptr<WireMarkers> wireMarkers;
    const std::unique_ptr<Backlog> backlog;
    float secondListOpacity = 1;
};
}
