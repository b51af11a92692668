#pragma once
#include "Foundation/Cone.h"
#include "Foundation/Frustum.h"
#include "Foundation/Ray.h"
#include "Model/Scene.h"

// The questions that can be asked of Scene::Pick. "HideAware" ones pass over hidden elements.
namespace PLOQ {
class Scene::Picker {
public:
    virtual ~Picker() = default;
    // Every element that is accepted is visited, right after it was.
    virtual void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) = 0;
    // Asked for each element's sphere, and before that for spheres around many of them: what is refused is passed by
    // with all that lies in it. Whatever accepts a sphere must accept every larger one around it.
    virtual bool AcceptSphere(const Sphere& sphere) = 0;
};

// A hit; the nearest one comes first.
struct Scene::PrimitiveElementWithDistance {
    PrimitiveElement* element;
    float distance; // squared, from where the picker looks to the middle of the element
    Sphere sphere;  // in the world

    friend bool operator<(const PrimitiveElementWithDistance& a, const PrimitiveElementWithDistance& b) {
        return a.distance < b.distance;
    }
};

class Scene::SpherePicker : public Scene::Picker {
public:
    explicit SpherePicker(const Sphere& newQuery) : query(newQuery) {}
    bool AcceptSphere(const Sphere& sphere) override { return query.Intersects(sphere); }

protected:
    const Sphere query;
};

class Scene::PrimitiveSpherePicker : public Scene::SpherePicker {
public:
    using Hits = BasicArray<Pair<PrimitiveElement*, Matrix3D>>; // with the world transform

    PrimitiveSpherePicker(const Sphere& newQuery, Hits& newHits) : SpherePicker(newQuery), hits(newHits) {}
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere&) override {
        hits.PushBack({&element, world});
    }

private:
    Hits& hits;
};

class Scene::HideAwareOrderedElementsSpherePicker : public Scene::SpherePicker {
public:
    HideAwareOrderedElementsSpherePicker(const Sphere& newQuery, OrderedHits& newHits)
        : SpherePicker(newQuery), hits(newHits) {}
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) override;

private:
    OrderedHits& hits;
};

class Scene::RayPicker : public Scene::Picker {
public:
    // The direction has length 1.
    RayPicker(const Ray& newRay, OrderedHits& newHits) : ray(newRay), hits(newHits) {}
    bool AcceptSphere(const Sphere& sphere) override;
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) override;

private:
    const Ray ray;
    OrderedHits& hits;
};

class Scene::HideAwareRayPicker : public Scene::RayPicker {
public:
    using RayPicker::RayPicker;
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) override;
};

class Scene::ConePicker : public Scene::Picker {
public:
    ConePicker(const Cone& newCone, OrderedHits& newHits) : cone(newCone), hits(newHits) {}
    bool AcceptSphere(const Sphere& sphere) override { return ConeIntersectsSphere(cone, sphere); }
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) override;

private:
    const Cone cone;
    OrderedHits& hits;
};

class Scene::HideAwareConePicker : public Scene::ConePicker {
public:
    using ConePicker::ConePicker;
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) override;
};

// Takes only what lies in the frustum as a whole, by the corners of its box.
class Scene::FrustumPicker : public Scene::Picker {
public:
    FrustumPicker(const Frustum& newFrustum, OrderedHits& newHits) : frustum(newFrustum), hits(newHits) {}
    bool AcceptSphere(const Sphere& sphere) override;
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) override;

private:
    const Frustum frustum;
    OrderedHits& hits;
    Frustum::Place lastPlace = Frustum::Place::Outside;
};

class Scene::HideAwareFrustumPicker : public Scene::FrustumPicker {
public:
    using FrustumPicker::FrustumPicker;
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) override;
};

// Finds the connection features that a ray hits first, and those that lie in the same place.
class Scene::HideAwareSamePlaceFeaturesPicker : public Scene::Picker {
public:
    HideAwareSamePlaceFeaturesPicker(const Ray& newRay, float maxDistance, BasicArray<Feature>& newFeatures)
        : ray(newRay), distance(maxDistance), features(newFeatures) {}
    bool AcceptSphere(const Sphere& sphere) override;
    void Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) override;

private:
    const Ray ray;
    float distance; // of the nearest one so far
    BasicArray<Feature>& features;
};

// Where a ray enters a box along the axes; its origin when that is inside. False when it misses.
bool IntersectRayBox(const BoundingBox& box, const Ray& ray, Vector3& point);
}
