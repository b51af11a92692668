/*
 * Finds bricks on the screen in two stages: the scene gives the elements whose bounding spheres a
 * ray or frustum meets, and for a single part the triangles then decide. PickPart goes through
 * PickRay, puts the hits in order with any extra bricks, and tests them from near to far until no
 * later one can win. Each call reads camera, scene and developer displays afresh through the
 * control, so no result is kept between calls.
 */
#include "Editing/ScenePicker.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/DeveloperDisplays.h"
#include "Editing/SceneCamera.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "View/PartSurfaces.h"

namespace PLOQ {
namespace {
// One entry for each element, so a part with several elements can occur several times.
struct Candidate {
    const Part* part;
    float nearest; // no triangle of the element is nearer than this
};
}

// Extra bricks are added without a sphere test and are not subject to `onlyParts`; whether the ray
// meets them at all is left to the triangle test.
static BasicArray<Candidate> OrderCandidates(const Ray& ray, const Scene::OrderedHits& hits, const PickLimits& limits) {
    BasicArray<Candidate> candidates;
    const auto add = [&](const Part* part, const Sphere& sphere) {
        // A lower bound: a centre 10 away with radius 2 gives 8. It is negative when the ray
        // starts inside the sphere.
        candidates.PushBack({part, Vector3::Distance(ray.origin, sphere.center) - sphere.radius});
    };
    for (const Scene::PrimitiveElementWithDistance& hit : hits) {
        const Part* part = hit.element->GetPart();
        if (limits.onlyParts.empty() ||
            std::find(limits.onlyParts.begin(), limits.onlyParts.end(), part) != limits.onlyParts.end())
            add(part, hit.sphere);
    }
    for (const RefPointer<Brick>& brick : limits.extraBricks)
        for (const RefPointer<Part>& part : brick->GetParts())
            for (const RefPointer<PrimitiveElement>& element : part->GetElements())
                add(part.Get(), element->GetWorldSphere());
    // PickPart stops at the first candidate that is too far away, so the extra bricks, appended at
    // the end, must be sorted in among the hits.
    std::stable_sort(candidates.begin(), candidates.end(),
                     [](const Candidate& a, const Candidate& b) { return a.nearest < b.nearest; });
    return candidates;
}

static PickedPart Describe(const PartHit& hit, const Ray& ray) {
    PickedPart picked{hit.element, ray.At(hit.distance), {}, hit.face, hit.face};
    // When the transform has no inverse, `pointInElement` keeps its default value.
    if (Matrix3D toElement; toElement.Invert(hit.element->GetWorldTransform()))
        picked.pointInElement = toElement.TransformPoint(picked.point);
    // The table leads from a mesh to the face that gives it its material. With {0, 1, 1} a hit on
    // mesh 2 gives surface 2 and face 1; a mesh beyond the table's end keeps its own number as
    // face.
    const BasicArray<unsigned>& leaders = hit.element->GetPrimitive().subMaterialRedirectLookupTable;
    if (hit.face < leaders.Size())
        picked.face = leaders[hit.face];
    return picked;
}

PickedPart ScenePicker::PickPart(const Vector2& point, const PickLimits& limits) const {
    if (control.IsLoading())
        return {};
    const Ray ray = control.GetCamera().ScreenToRay(point);
    // Starts with no element at the full length of the ray, which is thus the limit for the first
    // test.
    PartHit best{.distance = control.GetCamera().GetRayLength()};
    BasicArray<const Part*> testedFlexibleParts;
    for (const auto& [part, nearest] : OrderCandidates(ray, PickRay(ray), limits)) {
        // With a hit at 12, a candidate that begins at 12.5 ends the search, since all after it
        // begin no nearer.
        if (nearest > best.distance)
            break;
        // The hits of PickRay have been through IsShown already, but the extra bricks have not.
        if (!control.GetDeveloperDisplays().IsShown(*part) || testedFlexibleParts.Contains(part))
            continue;
        // HitPart takes the whole part, so the further elements of a flexible one need no second
        // test.
        if (part->IsFlexible())
            testedFlexibleParts.PushBack(part);
        // A result replaces the best one without a comparison here, which is why the distance so
        // far is handed over. No result leaves the best as it was.
        best = HitPart(*part, ray, best.distance, control.GetSceneManager()).value_or(best);
    }
    return best.element ? Describe(best, ray) : PickedPart();
}

void ScenePicker::KeepIsolated(Scene::OrderedHits& hits) const {
    // Erasing keeps the order of the remaining hits.
    std::erase_if(hits, [&](const Scene::PrimitiveElementWithDistance& hit) {
        return !control.GetDeveloperDisplays().IsShown(*hit.element->GetPart());
    });
}

Scene::OrderedHits ScenePicker::PickRay(const Ray& ray) const {
    Scene::OrderedHits hits;
    control.GetScene().PickRay(ray, hits);
    KeepIsolated(hits);
    return hits;
}

Scene::OrderedHits ScenePicker::PickRectangle(const Rect& rect) const {
    Scene::OrderedHits hits;
    // A drag of 40 by 0 pixels finds nothing, as it spans no frustum. The absolute sizes let a
    // rectangle count whichever way it was drawn.
    if (rect.AbsWidth() > 0 && rect.AbsHeight() > 0)
        control.GetScene().PickFrustum(control.GetCamera().ScreenRectToFrustum(rect), hits);
    KeepIsolated(hits);
    return hits;
}

BasicArray<Scene::Feature> ScenePicker::PickFeaturesAtSamePlace(const Vector2& point) const {
    const float length = control.GetCamera().GetRayLength();
    BasicArray<Scene::Feature> features;
    // The picker takes the square of the length, and puts what it finds into `features`.
    Scene::HideAwareSamePlaceFeaturesPicker picker(control.GetCamera().ScreenToRay(point), length * length, features);
    control.GetScene().Pick(picker);
    return features;
}
}
