#pragma once
#include "Foundation/Rect.h"
#include "Model/ScenePickers.h"
#include <span>

namespace PLOQ {
class BrickConnectSceneControl;

struct PickedPart {
    explicit operator bool() const { return element != nullptr; }

    // Null when nothing was hit. Of a flexible part, the one nearest to the point.
    PrimitiveElement* element = nullptr;
    Vector3 point, pointInElement;
    // The mesh that was hit, 0 for the body: decorations go by it. `face` is the one that it has its material from.
    unsigned surface = 0, face = 0;
};

struct PickLimits {
    // Only these count, unless there are none.
    std::span<const RefPointer<Part>> onlyParts = {};
    // These count too, though they are not in the scene.
    std::span<const RefPointer<Brick>> extraBricks = {};
};

// Finds what is under the mouse in a scene control. Points are its pixels. It finds nothing that is hidden, nothing
// outside a developer's isolation, and nothing while a model is loading.
class ScenePicker {
public:
    explicit ScenePicker(BrickConnectSceneControl& owner) : control(owner) {}

    // By the very triangles: through a hole it is the brick behind.
    PickedPart PickPart(const Vector2& point, const PickLimits& limits = {}) const;
    // By bounding spheres only. The direction has length 1.
    Scene::OrderedHits PickRay(const Ray& ray) const;
    // The elements that lie inside the rectangle as a whole.
    Scene::OrderedHits PickRectangle(const Rect& rect) const;
    // The knob, hole or the like that is hit first, and those that lie in the same place.
    BasicArray<Scene::Feature> PickFeaturesAtSamePlace(const Vector2& point) const;

private:
    void KeepIsolated(Scene::OrderedHits& hits) const;

    BrickConnectSceneControl& control;
};
}
