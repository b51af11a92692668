#pragma once
#include "Foundation/BoundingBox.h"
#include "Foundation/Object.h"
#include "Foundation/Rect.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class Material;
class Render;
class SingleMesh;

// The ground under a model.
//
//     if (grid->Initialise(render)) ...
//     grid->Update(eye - target, sceneBox, nullptr);     // whenever the camera or the scene has changed
//     grid->QueueRender(render);                         // in every frame, once the view matrix is set
class Grid : public virtual Object {
public:
    enum class Kind { None = 0, Dynamic = 2 };

    virtual Kind GetKind() const = 0;
    [[nodiscard]] virtual bool Initialise(Render& render) = 0;
    // `extraBox`, which may be null, is covered too: where carried bricks would land.
    virtual void Update(const Vector3& cameraOffset, const BoundingBox& sceneBox, const BoundingBox* extraBox) = 0;
    // Into the renderer's queue 0.
    virtual void QueueRender(Render& render) = 0;
    // Never above 0.
    float GetHeight() const { return height; }

protected:
    float height = 0;
};

// Shows nothing.
class NoneGrid : public Grid {
public:
    Kind GetKind() const override { return Kind::None; }
    bool Initialise(Render&) override { return true; }
    void Update(const Vector3&, const BoundingBox&, const BoundingBox*) override {}
    void QueueRender(Render&) override {}
};

// Lines two knobs apart at the model's lowest point, under all of it and around the origin. From near they lie on a
// plane of knobs; from afar there are fewer.
class DynamicGrid : public Grid {
public:
    DynamicGrid();
    ~DynamicGrid() override;

    Kind GetKind() const override { return Kind::Dynamic; }
    // False when the picture of the knobs is missing.
    bool Initialise(Render& render) override;
    void Update(const Vector3& cameraOffset, const BoundingBox& sceneBox, const BoundingBox* extraBox) override;
    void QueueRender(Render& render) override;

    // In world units; y of the rectangle is z.
    Rect GetArea() const;
    float GetLineDistance() const;

private:
    // In cells of two knobs.
    struct Layout {
        int x0 = -8, z0 = -8, x1 = 8, z1 = 8;
        // From one line to the next: 1, 2 or 4.
        int spacing = 1;

        friend bool operator==(const Layout&, const Layout&) = default;
    };

    RefPointer<SingleMesh> BuildLineMesh(Render& render) const;
    RefPointer<SingleMesh> BuildPlaneMesh(Render& render) const;

    Layout layout;
    bool isSeenFromAbove = true, needsRebuild = true;
    RefPointer<Material> lineMaterial, materialFromAbove, materialFromBelow;
    RefPointer<SingleMesh> lineMesh, planeMesh;
};
}
