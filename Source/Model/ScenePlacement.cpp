/*
 * Finds places where a scene of dragged bricks can connect to another scene. Between Begin and
 * End, SnapNear looks around a given transform and SnapAlongRay along a line of sight. Both put
 * free fields of dragged elements on fields of the elements they pick, work out where the whole
 * dragged scene would be, and have that place tested. Test remembers its answers for each
 * transform. SnapAlongRay also keeps its last placement, so that the next call can first try to
 * slide along the connections made there.
 */
#include "Model/ScenePlacement.h"
#include "Foundation/FourCharacterCode.h"
#include "Model/CanConnectPhysicsCollisionCallback.h"
#include "Model/PrimitiveElement.h"
#include "Model/ScenePickers.h"
#include <cassert>

namespace PLOQ {
// Comes before any question and is paired with End. Answers from an earlier drag are dropped, for
// they were given for another dragged scene.
void ScenePlacement::Begin(Scene& newPlaced, const PrimitiveElement* lead, Scene::Lead use) {
    placed = &newPlaced;
    Forget();
    scene.GetPhysicsScene().BeginHitTest(&placed->GetPhysicsScene());
    leadsAlone = lead && use == Scene::Lead::Only;
    const auto isLead = [&](const RefPointer<PrimitiveElement>& element) { return element == lead; };
    const auto& elements = placed->GetPrimitiveElements();
    // Without a lead, or when it isn't among the elements, this is their number. The remainder
    // taken at each use turns that into 0, so the first element leads.
    leadIndex = static_cast<unsigned>(std::find_if(elements.begin(), elements.end(), isLead) - elements.begin());
}

void ScenePlacement::End() {
    scene.GetPhysicsScene().EndHitTest();
    placed = nullptr;
    Forget();
}

// The answers hold for one pair of scenes as they are. A change to either of them makes the
// answers out of date.
void ScenePlacement::Forget() {
    latest = {};
    rejectedTransforms.Clear();
    acceptedTransforms.Clear();
}

bool ScenePlacement::CanPlace(const Matrix3D& transform, Placement& tested) {
    return HasBricks() && scene.CanConnectScene(*placed, transform, tested);
}

// Each transform goes through CanPlace once, until Forget. Several pairs of fields often lead to
// the same place, and would otherwise have it tested again for each pair.
bool ScenePlacement::Test(const Matrix3D& transform, Placement& tested) {
    if (rejectedTransforms.Contains(transform))
        return false;
    const auto accepted = acceptedTransforms.find(transform);
    if (accepted != acceptedTransforms.end()) {
        tested = {accepted->first, accepted->second};
        return true;
    }
    if (!CanPlace(transform, tested)) {
        rejectedTransforms.insert(transform);
        return false;
    }
    // Kept with its connections, so that a repeated question gets the full placement.
    acceptedTransforms[transform] = tested.connections;
    return true;
}

// Begins with the lead and goes round: of 5 elements with the lead at 3, the order is 3, 4, 0, 1,
// 2. The searches stop at the first element that finds a place, so the order decides who goes
// first. When the lead is alone and its fields are full, nothing is searched.
BasicArray<PrimitiveElement*> ScenePlacement::GetSearchingElements() const {
    const BasicArray<RefPointer<PrimitiveElement>>& dragged = placed->GetPrimitiveElements();
    BasicArray<PrimitiveElement*> searching;
    for (unsigned i = 0; i < (leadsAlone ? 1 : dragged.Size()); ++i) {
        PrimitiveElement* element = dragged[(leadIndex + i) % dragged.Size()].Get();
        if (!element->AreAllFieldsFull())
            searching.PushBack(element);
    }
    return searching;
}

// Where the dragged scene is when one of its fields has snapped to `aligned`.
static Matrix3D GetSnapped(const Matrix3D& aligned, const Matrix3D& fieldInScene) {
    // The place of the scene times that of the field in it must give `aligned`, so the field's
    // part is taken off from the right. With nothing turned, a field at x = 2 that has snapped to
    // x = 10 puts the scene at x = 8.
    Matrix3D fromField;
    [[maybe_unused]] const bool isPlaced = fromField.Invert(fieldInScene);
    assert(isPlaced);
    return aligned * fromField;
}

// The free fields of a dragged element.
BasicArray<ScenePlacement::SnapField> ScenePlacement::GetSnapFields(const PrimitiveElement& element,
                                                                    const Matrix3D& transform) {
    BasicArray<SnapField> fields;
    for (const RefPointer<ConnectionField>& field : element.GetFields())
        if (!field->IsDisabled() && !field->IsFull()) {
            // The first is the field's place within the dragged scene, which GetSnapped needs. The
            // other is where it would be with the scene at `transform`, from which the snapping
            // starts.
            const Matrix3D inScene = element.GetWorldTransform() * field->GetTransformation();
            fields.PushBack({field.Get(), inScene, transform * inScene});
        }
    return fields;
}

// Tries them on all fields of another element, and finds the nearest place where the dragged scene connects. The limit
// becomes its distance. `snap` asks one field for the place of another one; `refuse` hears of places where the scene
// can't be.
template <class Snap, class Refuse>
bool ScenePlacement::SnapTo(const SnapTarget& target, const BasicArray<SnapField>& fields, float& maxDistanceSquared,
                            Placement& found, Snap&& snap, Refuse&& refuse) {
    // All pairs are tried, even after a success. The limit given to `snap` shrinks with each place
    // that passes, so a later pair has to be nearer.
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
            // Only a place that passes lowers the limit, or a near one that is blocked would hide
            // one farther off that works. A place with room but no connection is refused as well.
            if (Test(place, tested) && !tested.connections.IsEmpty()) {
                maxDistanceSquared = distanceSquared;
                found = std::move(tested);
                isFound = true;
            } else {
                refuse(place);
            }
        }
    return isFound;
}

// Tries three things in turn: to snap to what is near, to stay exactly at `transform`, and to stay
// there without the connections that are blocked.
bool ScenePlacement::SnapNear(const Matrix3D& transform, float maxDistanceSquared, Placement& snapped) {
    if (!HasBricks())
        return false;
    if (VisualDebugger* monitor = scene.GetMonitor())
        monitor->ClearGroup(FourCharacterCode("conn"));
    // The next SnapAlongRay then has no connections to slide along and searches anew.
    latest = {};
    const auto snap = [](const ConnectionField& target, auto&&... rest) { return target.SnapNearest(rest...); };
    for (const PrimitiveElement* element : GetSearchingElements()) {
        const Sphere sphere = element->GetWorldSphere();
        Scene::OrderedHits hits;
        // Looks around the element where it would be with the dragged scene at `transform`.
        // GetWorldSphere gives its place within that scene.
        Scene::HideAwareOrderedElementsSpherePicker picker({transform.TransformPoint(sphere.center), sphere.radius},
                                                           hits);
        scene.Pick(picker);
        const BasicArray<SnapField> fields = GetSnapFields(*element, transform);
        // Hits come nearest first, and the first one that connects ends the whole search. Among
        // the fields of that one the nearest place is taken.
        for (const Scene::PrimitiveElementWithDistance& hit : hits)
            if (SnapTo({hit.element, hit.element->GetWorldTransform(), hit.sphere}, fields, maxDistanceSquared, snapped,
                       snap, [](auto&) {}))
                return true;
    }
    // The search has passed over what is hidden, which holds all the same where it happens to fit.
    if (CanPlace(transform, snapped))
        return true;
    // Faces that block each other are no reason to refuse a place that has room, nor to leave out what fits there.
    scene.FindConnections(*placed, transform, snapped, Scene::Blocked::IsLeftOut);
    CanConnectPhysicsCollisionCallback judge(snapped.connections);
    // Room alone is enough here, so the result can be true with no connections at all. When
    // physics checks are off, every place counts as having room.
    const bool hasRoom = !scene.physicsChecks || scene.GetPhysicsScene().HitTest(transform, &judge);
    if (!hasRoom)
        snapped = {};
    return hasRoom;
}

// Keeps the dragged scene on an axle or slider that it was on after the last call. It works from
// `latest` alone and finds nothing when that is empty. There must be a dragged element, which is
// why the caller asks HasBricks first.
bool ScenePlacement::SlideAlongRay(const Ray& ray, const Matrix3D& transform, float maxDistanceSquared,
                                   Placement& snapped) {
    const BasicArray<PrimitiveConnectionInfo>& connections = latest.connections;
    const BasicArray<RefPointer<PrimitiveElement>>& dragged = placed->GetPrimitiveElements();
    const PrimitiveElement* lead = dragged[leadIndex % dragged.Size()].Get();
    const auto isOfLead = [&](const PrimitiveConnectionInfo& info) {
        return info.elementA == lead || info.elementB == lead;
    };
    const auto found = std::find_if(connections.begin(), connections.end(), isOfLead);
    const unsigned first = found == connections.end() ? 0 : static_cast<unsigned>(found - connections.begin());
    // Starts at the first connection of the lead and goes round, so that it is preferred: of 4
    // connections with the lead's first at 2, the order is 2, 3, 0, 1.
    for (unsigned i = 0; i < connections.Size(); ++i) {
        const PrimitiveConnectionInfo& info = connections[(first + i) % connections.Size()];
        const ConnectionField &field = *info.fieldA, &target = *info.fieldB;
        if (field.GetFieldType() != ConnectionField::Axle && field.GetFieldType() != ConnectionField::Slider)
            continue;
        // Side A of a connection belongs to the dragged scene and is moved by `transform`; side B
        // is in the other scene and stays where it is.
        const Matrix3D inScene = info.elementA->GetWorldTransform() * field.GetTransformation();
        const Matrix3D targetWorld = info.elementB->GetWorldTransform() * target.GetTransformation();
        float distanceSquared;
        Matrix3D aligned;
        Placement tested;
        if (ConnectionField::Connects(target.SnapAlongRay(targetWorld, field, transform * inScene, ray,
                                                          maxDistanceSquared, distanceSquared, aligned)) &&
            Test(GetSnapped(aligned, inScene), tested) && !tested.connections.IsEmpty()) {
            // `connections` and `info` refer into `latest`, which is overwritten here, so the loop
            // must not go on after this.
            snapped = latest = tested;
            return true;
        }
    }
    return false;
}

namespace {
// What a sphere sweeps over when it is moved along a ray's direction, from beside the ray's origin on.
struct Sweep {
    // The line runs through the middle of the sphere, parallel to the ray, and is moved to start
    // level with the ray's origin, however deep the sphere is held. For a ray from (0, 0, 0) along
    // x and a middle at (5, 3, 0), it starts at (0, 3, 0). The direction must have length 1.
    Sweep(const Ray& ray, const Sphere& swept) : way{swept.center, ray.direction}, radius(swept.radius) {
        way.origin = way.At(Vector3::Dot(ray.direction, ray.origin - swept.center));
    }
    float GetDepth(const Vector3& point) const { return Vector3::Dot(way.direction, point - way.origin); }
    // Tests the swept sphere where it comes nearest to the other one. Depths behind the start
    // count as 0, so nothing is swept there.
    bool Meets(const Sphere& sphere) const {
        return sphere.Intersects({way.At(Max(GetDepth(sphere.center), 0.0f)), radius});
    }

    Ray way;
    float radius;
};

// Orders its hits by the distance from the start of the sweep, and passes over hidden elements.
class HideAwareSweepPicker : public Scene::Picker {
public:
    HideAwareSweepPicker(const Sweep& newSweep, Scene::OrderedHits& newHits) : sweep(newSweep), hits(newHits) {}
    bool AcceptSphere(const Sphere& sphere) override { return sweep.Meets(sphere); }
    void Visit(PrimitiveElement& element, const Matrix3D&, const Sphere& sphere) override {
        if (!element.IsHidden())
            hits.insert({&element, Vector3::DistanceSquared(sweep.way.origin, sphere.center), sphere});
    }

private:
    const Sweep sweep;
    Scene::OrderedHits& hits;
};
}

BasicArray<ScenePlacement::SnapTarget> ScenePlacement::PickAlongDragged(const BasicArray<PrimitiveElement*>& candidates,
                                                                        const Ray& ray,
                                                                        const Matrix3D& transform) const {
    // One sphere around all that is dragged allows a single pick for the whole scene. SnapAlongRay
    // then narrows the result for each element with a sweep of its own.
    Sphere dragged = placed->GetPrimitiveElements().Front()->GetWorldSphere();
    for (const RefPointer<PrimitiveElement>& element : placed->GetPrimitiveElements())
        dragged = Join(dragged, element->GetWorldSphere());
    Scene::OrderedHits hits;
    HideAwareSweepPicker picker(Sweep(ray, {transform.TransformPoint(dragged.center), dragged.radius}), hits);
    // An empty list stands for the whole scene.
    if (candidates.IsEmpty())
        scene.Pick(picker);
    else
        scene.PickAmong(picker, candidates);
    BasicArray<SnapTarget> targets;
    for (const Scene::PrimitiveElementWithDistance& hit : hits)
        if (!hit.element->AreAllFieldsFull())
            targets.PushBack({hit.element, hit.element->GetWorldTransform(), hit.sphere});
    return targets;
}

// True with a place that connects. False with `fallback` set leaves in `snapped` the nearest place
// that was refused, without connections, and false without it means that no place came up.
bool ScenePlacement::SnapAlongRay(const BasicArray<PrimitiveElement*>& candidates, const Ray& ray,
                                  const Matrix3D& transform, float maxDistanceSquared, Placement& snapped,
                                  bool& fallback) {
    fallback = false;
    if (!HasBricks())
        return false;
    if (VisualDebugger* monitor = scene.GetMonitor())
        monitor->ClearGroup(FourCharacterCode("conn"));
    if (SlideAlongRay(ray, transform, maxDistanceSquared, snapped))
        return true;

    // Cleared only now, because SlideAlongRay reads it.
    latest = {};
    const Vector3 middle = placed->GetBoundingBox(Element::Bounds::Exact).Center();
    float nearestDepth = MaxFloat;
    Matrix3D nearest;
    // Keeps the refused place where the middle of the dragged scene is least deep along the ray,
    // over all elements and targets.
    const auto refuse = [&](const Matrix3D& place) {
        const float depth = Vector3::Dot(ray.direction, place.TransformPoint(middle) - ray.origin);
        if (depth < nearestDepth) {
            nearestDepth = depth;
            nearest = place;
            fallback = true;
        }
    };
    // What is dragged goes along the ray without turning, so each field has a line of sight of its own, parallel to it.
    // Seen from the one eye, what they meet would depend on how deep they are held, which is where they have met
    // something before: they would jump to and fro between two places.
    const auto snap = [&](const ConnectionField& target, const Matrix3D& targetWorld, const ConnectionField& field,
                          Matrix3D world, auto&&... rest) {
        const Ray sight = Sweep(ray, {world.GetPosition(), 0}).way;
        // The field is put as far along its line as the target is from the line's start, and at
        // least 1 away, so the depth that it was held at has no influence. Its rotation stays.
        // `world` is a copy, and the caller's fields aren't changed.
        world.SetPosition(sight.At(Max(Vector3::Distance(sight.origin, targetWorld.GetPosition()), 1.0f)));
        return target.SnapAlongRay(targetWorld, field, world, sight, rest...);
    };
    const BasicArray<SnapTarget> targets = PickAlongDragged(candidates, ray, transform);
    for (const PrimitiveElement* element : GetSearchingElements()) {
        const Sphere sphere = element->GetWorldSphere();
        const Sweep sweep(ray, {transform.TransformPoint(sphere.center), sphere.radius});
        const BasicArray<SnapField> fields = GetSnapFields(*element, transform);
        // The first target that connects needn't be the nearest: the middle of a ground plate is nearer than half of
        // what stands on it.
        bool isFound = false;
        for (const SnapTarget& target : targets) {
            // A lower bound for how far away a connection with this target can be. At depth 20,
            // with a target radius of 4 and an element radius of 3, it is 20 - 4 - 6 = 10, and a
            // limit of 81 passes the target over. Without the cut at 0, a negative bound would
            // have a large square and drop targets close by.
            const float least =
                Max(sweep.GetDepth(target.sphere.center) - target.sphere.radius - 2 * sphere.radius, 0.0f);
            // A success stays when later targets bring nothing nearer, and `snapped` still holds
            // the best place then, as SnapTo writes it only on success.
            if (least * least < maxDistanceSquared && sweep.Meets(target.sphere))
                isFound |= SnapTo(target, fields, maxDistanceSquared, snapped, snap, refuse);
        }
        // The first dragged element with a place ends the search. Places refused on the way may
        // have set `fallback`, so it is taken back, and `latest` is kept for sliding in the next
        // call.
        if (isFound) {
            latest = snapped;
            fallback = false;
            return true;
        }
    }
    if (fallback)
        snapped = {nearest, {}};
    return false;
}
}
