#pragma once
#include "Model/Scene.h"

namespace PLOQ {
// Finds places in a scene for the bricks that are being dragged in from another one, and remembers what it has tested.
// Each scene owns one; callers reach it through Scene::BeginPlacement and what follows there.
class ScenePlacement {
public:
    explicit ScenePlacement(Scene& newScene) : scene(newScene) {}

    void Begin(Scene& newPlaced, const PrimitiveElement* lead, Scene::Lead use);
    bool CanPlace(const Matrix3D& transform, Placement& tested);
    bool SnapNear(const Matrix3D& transform, float maxDistanceSquared, Placement& snapped);
    bool SnapAlongRay(const BasicArray<PrimitiveElement*>& candidates, const Ray& ray, const Matrix3D& transform,
                      float maxDistanceSquared, Placement& snapped, bool& fallback);
    void End();

    // Whether it is that scene which the physics holds ready for hit tests.
    bool IsPlacing(const Scene& other) const { return placed == &other; }
    // Once anything has changed in the scene.
    void Forget();

private:
    struct SnapTarget {
        const PrimitiveElement* element;
        Matrix3D world;
        Sphere sphere; // in the world
    };
    struct SnapField {
        const ConnectionField* field;
        Matrix3D inScene, world; // in the dragged scene, and where it is held now
    };
    struct Matrix3DLess {
        bool operator()(const Matrix3D& a, const Matrix3D& b) const { return Matrix3D::Less(a, b, 0.001f); }
    };

    bool HasBricks() const { return placed && !placed->IsEmpty(); }
    // CanPlace with a memory.
    bool Test(const Matrix3D& transform, Placement& tested);
    // Those dragged elements that have something to connect with, the lead element first.
    BasicArray<PrimitiveElement*> GetSearchingElements() const;
    // What the dragged scene can meet on its way along the ray, as far as that has room for
    // connections. The nearest comes first.
    BasicArray<SnapTarget> PickAlongDragged(const BasicArray<PrimitiveElement*>& candidates, const Ray& ray,
                                            const Matrix3D& transform) const;
    static BasicArray<SnapField> GetSnapFields(const PrimitiveElement& element, const Matrix3D& transform);
    template <class Snap, class Refuse>
    bool SnapTo(const SnapTarget& target, const BasicArray<SnapField>& fields, float& maxDistanceSquared,
                Placement& found, Snap&& snap, Refuse&& refuse);
    // Along an axle or a slider that the dragged scene is on already.
    bool SlideAlongRay(const Ray& ray, const Matrix3D& transform, float maxDistanceSquared, Placement& snapped);

    Scene& scene;
    RefPointer<Scene> placed; // null while nothing is dragged
    unsigned leadIndex = 0;   // among its elements
    bool leadsAlone = false;
    Placement latest; // where SnapAlongRay has left it
    BasicSet<Matrix3D, Matrix3DLess> rejectedTransforms;
    BasicMap<Matrix3D, BasicArray<PrimitiveConnectionInfo>, Matrix3DLess> acceptedTransforms;
};
}
