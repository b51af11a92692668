/*
 * Finds the elements of a scene that lie where a picker looks, and holds the tests of the pickers
 * for rays, cones, frustums and spheres. A pick takes candidates from the index, sorts them by
 * their place in the scene, and goes down from body to group to element, asking the picker about
 * the sphere at each level. Visit has the last word: it can drop hidden elements or look closer,
 * and stores hits with their squared distance. The box test for rays at the end stands by itself.
 */
#include "Foundation/Lines.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/ScenePickers.h"
#include <algorithm>
#include <array>
#include <vector>

namespace PLOQ {
// --- The walk ---

void Scene::RefreshIndex() const {
    // With a solver, bodies are taken to have moved before every question. Without one, the index
    // looks for moved bodies only after it was told of a change.
    if (physicsScene->GetSolver())
        index.OnTransformsChanged();
    index.Refresh(hingedElements);
}

void Scene::Pick(Picker& picker) const {
    PickExcluding(picker, {});
}

// Only the middle of the sphere is transformed and its radius is kept, so the transforms must not
// scale. Nothing may ask the picker about another sphere between the two calls, as FrustumPicker
// uses its last answer in Visit.
static void VisitAccepted(Scene::Picker& picker, PrimitiveElement& element, const Matrix3D& world) {
    const Sphere& sphere = element.GetBoundingSphere();
    const Sphere placed(world.TransformPoint(sphere.center), sphere.radius);
    if (picker.AcceptSphere(placed))
        picker.Visit(element, world, placed);
}

// The answer is that of a walk through all groupings, level by level, that passes by whatever the picker refuses. The
// index leaves a few elements of it.
void Scene::PickExcluding(Picker& picker, const BasicArray<RigidElement*>& excluded) const {
    RefreshIndex();
    struct Candidate {
        // Of the element and the groupings that it is in, from the top.
        std::array<std::uint64_t, 4> place;
        PrimitiveElement* element;
    };
    // Gathered first and visited later, because the index hands out elements in no particular
    // order.
    std::vector<Candidate> candidates;
    index.ForEach([&](const Sphere& sphere) { return picker.AcceptSphere(sphere); },
                  [&](PrimitiveElement& element) {
                      const PrimitiveRigidElement& group = *element.primitiveRigidElement;
                      const RigidElement& body = *group.GetRigidElement();
                      // An excluded body drops out here with all its elements.
                      if (!excluded.Contains(element.GetRigidElement()))
                          candidates.push_back({{body.GetHingedElement()->listNumber, body.listNumber, group.listNumber,
                                                 element.listNumber},
                                                &element});
                  });
    // Compared number by number from the top, so {0, 2, 1, 5} comes before {0, 2, 3, 0}. Elements
    // of one body then stand together, and within it those of one group. The loop below needs that
    // to place each body and group just once.
    std::sort(candidates.begin(), candidates.end(),
              [](const Candidate& a, const Candidate& b) { return a.place < b.place; });

    const auto accepts = [&](const Sphere& sphere, const Matrix3D& world) {
        return picker.AcceptSphere({world.TransformPoint(sphere.center), sphere.radius});
    };
    const RigidElement* body = nullptr;
    const PrimitiveRigidElement* group = nullptr;
    Matrix3D bodyWorld, groupWorld;
    bool isBodyAccepted = false, isGroupAccepted = false;
    for (const Candidate& candidate : candidates) {
        PrimitiveElement& element = *candidate.element;
        // The transform and the picker's answer are kept for all candidates of the same body that
        // follow.
        if (element.GetRigidElement() != body) {
            body = element.GetRigidElement();
            bodyWorld = body->GetTransform();
            isBodyAccepted = accepts(body->GetBoundingSphere(), bodyWorld);
        }
        if (!isBodyAccepted)
            continue;
        // Comparing the group alone is enough: it belongs to one body, so a new body brings a new
        // group, and groupWorld can't be left over from the body before.
        if (element.GetPrimitiveRigidElement() != group) {
            group = element.GetPrimitiveRigidElement();
            groupWorld = bodyWorld * group->GetTransform();
            isGroupAccepted = accepts(group->GetBoundingSphere(), groupWorld);
        }
        if (isGroupAccepted)
            VisitAccepted(picker, element, groupWorld * element.GetTransform());
    }
}

// Asks about each element directly, without the index and without the spheres of its body and
// group. Elements that aren't in this scene are passed over. The visits follow the order of the
// list, which must hold no nulls.
void Scene::PickAmong(Picker& picker, const BasicArray<PrimitiveElement*>& elements) const {
    for (PrimitiveElement* element : elements)
        if (element->GetScene() == this)
            VisitAccepted(picker, *element, element->GetWorldTransform());
}

void Scene::PickRay(const Ray& ray, OrderedHits& hits) const {
    HideAwareRayPicker picker(ray, hits);
    Pick(picker);
}

void Scene::PickFrustum(const Frustum& frustum, OrderedHits& hits) const {
    HideAwareFrustumPicker picker(frustum, hits);
    Pick(picker);
}

// --- The pickers ---

void Scene::HideAwareOrderedElementsSpherePicker::Visit(PrimitiveElement& element, const Matrix3D&,
                                                        const Sphere& sphere) {
    if (!element.IsHidden())
        hits.insert({&element, Vector3::DistanceSquared(query.center, sphere.center), sphere});
}

// Both sides are squares, which saves a root. A ray that just touches the sphere misses it: with
// radius 2, a squared distance of 4 is refused.
bool Scene::RayPicker::AcceptSphere(const Sphere& sphere) {
    return DistanceSquaredToRay(ray, sphere.center) < sphere.radius * sphere.radius;
}

// The sphere alone decides here. The shape of the element isn't looked at, so a hit may be one
// that the ray only passes closely.
void Scene::RayPicker::Visit(PrimitiveElement& element, const Matrix3D&, const Sphere& sphere) {
    hits.insert({&element, Vector3::DistanceSquared(ray.origin, sphere.center), sphere});
}

void Scene::HideAwareRayPicker::Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) {
    if (!element.IsHidden())
        RayPicker::Visit(element, world, sphere);
}

void Scene::ConePicker::Visit(PrimitiveElement& element, const Matrix3D&, const Sphere& sphere) {
    hits.insert({&element, Vector3::DistanceSquared(cone.vertex, sphere.center), sphere});
}

void Scene::HideAwareConePicker::Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) {
    if (!element.IsHidden())
        ConePicker::Visit(element, world, sphere);
}

bool Scene::FrustumPicker::AcceptSphere(const Sphere& sphere) {
    // Kept for Visit, which needn't look at the box when the whole sphere is inside.
    lastPlace = frustum.Classify(sphere);
    return lastPlace != Frustum::Place::Outside;
}

// Box and frustum are both convex, so the box is inside when its eight corners are.
static bool IsBoxInside(const Frustum& frustum, const BoundingBox& box, const Matrix3D& world) {
    for (int corner = 0; corner < 8; ++corner) {
        // The bits of the number choose the side on x, y and z. Corner 5 has the maximum in x and
        // z and the minimum in y.
        const Vector3 local((corner & 1) != 0 ? box.maximum.x : box.minimum.x,
                            (corner & 2) != 0 ? box.maximum.y : box.minimum.y,
                            (corner & 4) != 0 ? box.maximum.z : box.minimum.z);
        const Vector3 point = world.TransformPoint(local);
        // A corner that lies on a plane counts as outside, and so does one whose distance is NaN,
        // as the comparison is negated.
        for (const Plane& side : frustum.sides)
            if (!(side.SignedDistance(point) > 0))
                return false;
    }
    return true;
}

void Scene::FrustumPicker::Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) {
    // A sphere that crosses the frustum's border doesn't tell where the element itself is, so its
    // exact box decides.
    if (lastPlace == Frustum::Place::Inside ||
        IsBoxInside(frustum, element.GetBoundingBox(Element::Bounds::Exact), world))
        hits.insert({&element, Vector3::DistanceSquared(frustum.apex, sphere.center), sphere});
}

void Scene::HideAwareFrustumPicker::Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere& sphere) {
    if (!element.IsHidden())
        FrustumPicker::Visit(element, world, sphere);
}

// The nearest distance so far plays no part here. Elements farther away are still visited, and
// their fields are refused one by one through the limit given to PickByRay.
bool Scene::HideAwareSamePlaceFeaturesPicker::AcceptSphere(const Sphere& sphere) {
    return DistanceSquaredToRay(ray, sphere.center) < sphere.radius * sphere.radius;
}

// Gathers the features at the nearest depth. With a distance of 10, a hit at 8 clears the list and
// becomes the new distance. One at 8.00005 is then added beside it, while one at 8.5 is beyond the
// reach.
void Scene::HideAwareSamePlaceFeaturesPicker::Visit(PrimitiveElement& element, const Matrix3D& world, const Sphere&) {
    constexpr float samePlace = 0.0001f;
    if (element.IsHidden())
        return;
    for (const RefPointer<ConnectionField>& field : element.GetFields()) {
        Feature feature{&element, field.Get(), 0, {}};
        const float reach = distance + samePlace;
        float hitSquared;
        if (!field->PickByRay(world * field->GetTransformation(), ray, reach * reach, hitSquared, feature.cell,
                              feature.offset))
            continue;
        const float hit = Sqrt(hitSquared);
        if (hit < distance - samePlace)
            features.Clear();
        // A hit just behind the nearest one must not push the limit outwards.
        distance = Min(distance, hit);
        features.PushBack(feature);
    }
}

// --- Boxes ---

bool IntersectRayBox(const BoundingBox& box, const Ray& ray, Vector3& point) {
    // On each axis, the side of the box that the ray can come in by. The farthest of them is the one it comes in by.
    const float *low = box.minimum.Data(), *high = box.maximum.Data(), *from = ray.origin.Data(),
                *way = ray.direction.Data();
    float sides[3];
    double times[3];
    bool isInside = true;
    for (int axis = 0; axis < 3; ++axis) {
        const bool isBetween = from[axis] >= low[axis] && from[axis] <= high[axis];
        isInside = isInside && isBetween;
        sides[axis] = from[axis] < low[axis] ? low[axis] : high[axis];
        // -1 marks an axis that the ray can't come in by, because it starts between the two sides
        // or doesn't move along it. A side that lies behind the origin gives a negative time too.
        times[axis] = isBetween || way[axis] == 0 ? -1 : (static_cast<double>(sides[axis]) - from[axis]) / way[axis];
    }
    if (isInside) {
        point = ray.origin;
        return true;
    }
    // The ray is in the box only once it has passed the near sides on all axes, so the latest time
    // counts. For a box from 0 to 1 and a ray from (-2, 0.5, 0.5) along x, the times are 2, -1 and
    // -1, and it enters at (0, 0.5, 0.5).
    const int entry = static_cast<int>(std::max_element(times, times + 3) - times);
    if (times[entry] < 0)
        return false;
    Vector3 hit;
    for (int axis = 0; axis < 3; ++axis) {
        // The axis of entry takes the side itself, so that rounding can't put the point outside
        // the box and fail the test below.
        hit.Data()[axis] = axis == entry ? sides[axis] : static_cast<float>(from[axis] + times[entry] * way[axis]);
        // Refuses a ray that passes beside the box, also one that runs parallel to a side outside
        // of it. `point` is written only on a hit.
        if (hit.Data()[axis] < low[axis] || hit.Data()[axis] > high[axis])
            return false;
    }
    point = hit;
    return true;
}
}
