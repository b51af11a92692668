#pragma once
#include "Foundation/Updater.h"

namespace PLOQ {
class LazyLoadCallback;
class Scene;
class SceneResources;

// What bricks are drawn for. Each use has materials of its own.
enum class MaterialSet {
    Scene,
    Palette, // thumbnails
    BuildingGuide,
    ColorChange, // takes on the colours that the renderer has at the time
};

// What must be at hand before some bricks can be drawn. Each list holds a number once.
struct LazyLoadData {
    // Of bricks, or of single parts.
    void AddDesign(unsigned design);
    // These two pass over 0.
    void AddMaterials(const BasicArray<unsigned>& list);
    void AddDecorations(const BasicArray<unsigned>& list);
    // All three.
    void AddPart(unsigned design, const BasicArray<unsigned>& partMaterials,
                 const BasicArray<unsigned>& partDecorations);

    BasicArray<unsigned> designs, materials, decorations;
    MaterialSet materialSet = MaterialSet::Scene;
    // May be null. It cancels its request before it goes.
    LazyLoadCallback* callback = nullptr;
    // Given to it when it has to wait.
    unsigned id = 0;
};

// Adds all that the bricks of the scene need.
void CollectBrickUsage(const Scene& scene, LazyLoadData& usage);

class LazyLoadCallback {
public:
    virtual ~LazyLoadCallback() = default;
    // It is this request's turn: make the meshes now. False when that failed.
    virtual bool OnLazyLoadComplete(const LazyLoadData&) { return true; }
    // After OnLazyLoadComplete has answered false.
    virtual void OnLazyLoadFailed(const LazyLoadData&) {}
};

// Spreads the making of meshes over the updates of the main thread, so that a palette of hundreds of bricks opens at
// once. Reached through SceneResources.
class LazyLoader : public UpdateObserver {
public:
    explicit LazyLoader(const SceneResources& caches) : resources(caches) {}

    unsigned Request(const LazyLoadData& request);
    void Cancel(unsigned id);
    // False without a callback, and when it fails.
    static bool FireCallback(const LazyLoadData& request);

    void Update() override;

private:
    // Null when it waits no longer.
    LazyLoadData* Find(unsigned id);
    void Serve(LazyLoadData request);

    const SceneResources& resources;
    // The oldest first.
    BasicArray<LazyLoadData> waiting;
    unsigned lastId = 0;
};
}
