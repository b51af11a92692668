#include "Foundation/FourCharacterCode.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/ScenePickers.h"
#include <cassert>

// Finding places for bricks that are being dragged.
namespace PLOQ {
bool Scene::CanConnectRigidElements(const BasicArray<RigidElement*>& elements, Placement& found) const {
    BasicArray<PrimitiveConnectionInfo> connections;
    // Those of the list that connect with each other are found once.
    BasicArray<RigidElement*> tested;
    for (RigidElement* body : elements) {
        tested.PushBack(body);
        for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements())
            for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                if (!CollectElementConnections(*element, element->GetWorldTransform(), connections, Blocked::Fails,
                                               tested))
                    return false;
    }
    found = {{}, std::move(connections)};
    return true;
}

void Scene::BeginPlacement(Scene& placed, const PrimitiveElement* lead, Lead use) {
    placementScene = &placed;
    ForgetPlacements();
    physicsScene->BeginHitTest(placed.physicsScene.Get());
    placementAnchorFixed = lead && use == Lead::Only;
    const auto isLead = [&](const RefPointer<PrimitiveElement>& element) { return element == lead; };
    const auto& elements = placed.primitiveElements;
    placementIndex = static_cast<int>(std::find_if(elements.begin(), elements.end(), isLead) - elements.begin());
}

void Scene::EndPlacement() {
    physicsScene->EndHitTest();
    placementScene = nullptr;
    ForgetPlacements();
}

void Scene::ForgetPlacements() {
    placement = {};
    rejectedTransforms.Clear();
    acceptedTransforms.Clear();
}

bool Scene::CanPlace(const Matrix3D& transform, Placement& tested) {
    return placementScene && !placementScene->IsEmpty() && CanConnectScene(*placementScene, transform, tested);
}

// --- Snapping ---

BasicArray<PrimitiveElement*> Scene::GetSearchingElements() const {
    const BasicArray<RefPointer<PrimitiveElement>>& dragged = placementScene->primitiveElements;
    BasicArray<PrimitiveElement*> searching;
    for (unsigned i = 0; i < (placementAnchorFixed ? 1 : dragged.Size()); ++i) {
        PrimitiveElement* element = dragged[(placementIndex + i) % dragged.Size()].Get();
        if (!element->AreAllFieldsFull())
            searching.PushBack(element);
    }
    return searching;
}

// Where the dragged scene is when one of its fields has snapped to `aligned`.
static Matrix3D GetSnapped(const Matrix3D& aligned, const Matrix3D& fieldInScene) {
    Matrix3D fromField;
    [[maybe_unused]] const bool isPlaced = fromField.Invert(fieldInScene);
    assert(isPlaced);
    return aligned * fromField;
}

// The free fields of a dragged element.
BasicArray<Scene::SnapField> Scene::GetSnapFields(const PrimitiveElement& element, const Matrix3D& transform) {
    BasicArray<SnapField> fields;
    for (const RefPointer<ConnectionField>& field : element.GetFields())
        if (!field->IsDisabled() && !field->IsFull()) {
            const Matrix3D inScene = element.GetWorldTransform() * field->GetTransformation();
            fields.PushBack({field.Get(), inScene, transform * inScene});
        }
    return fields;
}

// Tries them on all fields of another element, and finds the nearest place where the dragged scene connects. The limit
// becomes its distance. `snap` asks one field for the place of another one; `refuse` hears of places where the scene
// can't be.
template <class Snap, class Refuse>
bool Scene::SnapTo(const SnapTarget& target, const BasicArray<SnapField>& fields, float& maxDistanceSquared,
                   Placement& found, Snap&& snap, Refuse&& refuse) {
    bool isFound = false;
    for (const SnapField& dragged : fields)
        for (const RefPointer<ConnectionField>& field : target.element->GetFields()) {
            if (field->IsDisabled() || !field->CanConnect(*dragged.field))
                continue;
            float distanceSquared;
            Matrix3D aligned;
            if (!ConnectionField::Connects(snap(*field, target.world * field->GetTransformation(), *dragged.field,
                                                dragged.world, maxDistanceSquared, distanceSquared, aligned)))
                continue;
            const Matrix3D place = GetSnapped(aligned, dragged.inScene);
            Placement tested;
            if (TestPlacement(place, tested) && !tested.connections.IsEmpty()) {
                maxDistanceSquared = distanceSquared;
                found = std::move(tested);
                isFound = true;
            } else {
                refuse(place);
            }
        }
    return isFound;
}

bool Scene::SnapNear(const Matrix3D& transform, float maxDistanceSquared, Placement& snapped) {
    if (!placementScene || placementScene->IsEmpty())
        return false;
    if (monitor)
        monitor->ClearGroup(FourCharacterCode("conn"));
    placement = {};
    const auto snap = [](const ConnectionField& target, auto&&... rest) { return target.SnapNearest(rest...); };
    for (const PrimitiveElement* element : GetSearchingElements()) {
        const Sphere sphere = element->GetWorldSphere();
        OrderedHits hits;
        HideAwareOrderedElementsSpherePicker picker({transform.TransformPoint(sphere.center), sphere.radius}, hits);
        Pick(picker);
        const BasicArray<SnapField> fields = GetSnapFields(*element, transform);
        for (const PrimitiveElementWithDistance& hit : hits)
            if (SnapTo({hit.element, hit.element->GetWorldTransform(), hit.sphere}, fields, maxDistanceSquared, snapped,
                       snap, [](auto&) {}))
                return true;
    }
    const bool hasRoom = !physicsChecks || physicsScene->HitTest(transform, nullptr);
    snapped = {hasRoom ? transform : Matrix3D::Identity(), {}};
    return hasRoom;
}

bool Scene::SlideAlongRay(const Ray& ray, const Matrix3D& transform, float maxDistanceSquared, Placement& snapped) {
    const BasicArray<PrimitiveConnectionInfo>& connections = placement.connections;
    const BasicArray<RefPointer<PrimitiveElement>>& dragged = placementScene->primitiveElements;
    const PrimitiveElement* lead = dragged[placementIndex % dragged.Size()].Get();
    const auto isOfLead = [&](const PrimitiveConnectionInfo& info) {
        return info.elementA == lead || info.elementB == lead;
    };
    const auto found = std::find_if(connections.begin(), connections.end(), isOfLead);
    const unsigned first = found == connections.end() ? 0 : static_cast<unsigned>(found - connections.begin());
    for (unsigned i = 0; i < connections.Size(); ++i) {
        const PrimitiveConnectionInfo& info = connections[(first + i) % connections.Size()];
        const ConnectionField &field = *info.fieldA, &target = *info.fieldB;
        if (field.GetFieldType() != ConnectionField::Axle && field.GetFieldType() != ConnectionField::Slider)
            continue;
        const Matrix3D inScene = info.elementA->GetWorldTransform() * field.GetTransformation();
        const Matrix3D targetWorld = info.elementB->GetWorldTransform() * target.GetTransformation();
        float distanceSquared;
        Matrix3D aligned;
        Placement tested;
        if (ConnectionField::Connects(target.SnapAlongRay(targetWorld, field, transform * inScene, ray,
                                                          maxDistanceSquared, distanceSquared, aligned)) &&
            TestPlacement(GetSnapped(aligned, inScene), tested) && !tested.connections.IsEmpty()) {
            snapped = placement = tested;
            return true;
        }
    }
    return false;
}

BasicArray<Scene::SnapTarget> Scene::PickAlongDragged(const BasicArray<PrimitiveElement*>& candidates,
                                                      const Vector3& eye, const Matrix3D& transform) const {
    OrderedHits hits;
    Sphere dragged = placementScene->primitiveElements.Front()->GetWorldSphere();
    for (const RefPointer<PrimitiveElement>& element : placementScene->primitiveElements)
        dragged = Join(dragged, element->GetWorldSphere());
    const Vector3 way = transform.TransformPoint(dragged.center) - eye;
    const float distance = way.Length();
    const auto pick = [&](Picker&& picker) {
        if (candidates.IsEmpty())
            Pick(picker);
        else
            PickAmong(picker, candidates);
    };
    if (distance > dragged.radius)
        pick(HideAwareConePicker(Cone(eye, way / distance, std::asin(dragged.radius / distance)), hits));
    else
        pick(HideAwareOrderedElementsSpherePicker({eye, MaxFloat}, hits));
    BasicArray<SnapTarget> targets;
    for (const PrimitiveElementWithDistance& hit : hits)
        if (!hit.element->AreAllFieldsFull())
            targets.PushBack({hit.element, hit.element->GetWorldTransform(), hit.sphere});
    return targets;
}

bool Scene::SnapAlongRay(const BasicArray<PrimitiveElement*>& candidates, const Ray& ray, const Matrix3D& transform,
                         float maxDistanceSquared, Placement& snapped, bool& fallback) {
    fallback = false;
    if (!placementScene || placementScene->IsEmpty())
        return false;
    if (monitor)
        monitor->ClearGroup(FourCharacterCode("conn"));
    if (SlideAlongRay(ray, transform, maxDistanceSquared, snapped))
        return true;

    placement = {};
    const Vector3 middle = placementScene->GetBoundingBox(Bounds::Exact).Center();
    float nearestDepth = MaxFloat;
    Matrix3D nearest;
    const auto refuse = [&](const Matrix3D& place) {
        const float depth = Vector3::Dot(ray.direction, place.TransformPoint(middle) - ray.origin);
        if (depth < nearestDepth) {
            nearestDepth = depth;
            nearest = place;
            fallback = true;
        }
    };
    const auto snap = [&](const ConnectionField& target, const Matrix3D& targetWorld, const ConnectionField& field,
                          const Matrix3D& world,
                          auto&&... rest) { return target.SnapAlongRay(targetWorld, field, world, ray, rest...); };
    const BasicArray<SnapTarget> targets = PickAlongDragged(candidates, ray.origin, transform);
    for (const PrimitiveElement* element : GetSearchingElements()) {
        const Sphere sphere = element->GetWorldSphere();
        const Vector3 way = transform.TransformPoint(sphere.center) - ray.origin;
        const float distance = way.Length();
        if (distance <= 0)
            continue;
        const Cone cone(ray.origin, way / distance, Atan(sphere.radius / distance));
        const BasicArray<SnapField> fields = GetSnapFields(*element, transform);
        for (const SnapTarget& target : targets)
            if (ConeIntersectsSphere(cone, target.sphere) &&
                SnapTo(target, fields, maxDistanceSquared, snapped, snap, refuse)) {
                placement = snapped;
                fallback = false;
                return true;
            }
    }
    if (fallback)
        snapped = {nearest, {}};
    return false;
}
}
