/*
 * AddAnchor ties one body to a solver anchor and gathers the body's fields near the grabbed point.
 * With each new ray, Update looks for the field in the scene that the ray meets first and that
 * fits one of them, and makes it the anchor's goal; without one, the body is dragged at its depth.
 * The solver does the moving, and CommitConnections then looks for connections where the pulled
 * bodies have come to.
 */
#include "Model/ClickPullSolverCallback.h"
#include "Foundation/Plane.h"
#include "Model/Part.h"
#include "Model/ScenePickers.h"
#include <tuple>

namespace PLOQ {
RefPointer<AnchorPhysicsSolverAnchor> ClickPullSolverCallback::AddAnchor(RigidElement& body, const Matrix3D& grabbed,
                                                                         const Matrix3D& goal,
                                                                         const BasicArray<RigidElement*>& moved,
                                                                         const Ray& ray, const Vector3& point) {
    if (!anchors.IsEmpty())
        return nullptr;
    const RefPointer<AnchorPhysicsSolverAnchor> solverAnchor = CreateSolverAnchor(body, grabbed, goal, moved);
    if (!solverAnchor)
        return nullptr;
    anchors.PushBack(new Anchor(scene, *solverAnchor, point));
    // Gives the anchor a goal from the pointer at once, before the solver takes a step.
    Update(ray);
    return solverAnchor;
}

void ClickPullSolverCallback::Update(const Ray& ray) {
    // The cast relies on AddAnchor putting nothing but this class's Anchor into the list.
    for (const RefPointer<PullAnchor>& anchor : anchors)
        static_cast<Anchor&>(*anchor).Update(ray);
}

AnchorPhysicsSolverAnchor::State ClickPullSolverCallback::GetAlignmentState() const {
    return anchors.IsEmpty() ? AnchorPhysicsSolverAnchor::Stuck : anchors.Front()->GetSolverAnchor().Check();
}

bool ClickPullSolverCallback::CommitConnections(Placement& found) const {
    if (anchors.IsEmpty())
        return false;
    const AnchorPhysicsSolverAnchor& anchor = anchors.Front()->GetSolverAnchor();
    BasicArray<RigidElement*> pulled;
    // The solver's elements carry their RigidElement as user value; a value of another type would
    // break this cast.
    for (int i = 0; i < anchor.GetElementCount(); ++i)
        pulled.PushBack(static_cast<RigidElement*>(anchor.GetElements()[i]->GetUserValue()));
    std::ignore = scene.CanConnectRigidElements(pulled, found); // a body may come to rest anywhere
    return true;
}

// --- The hold on the body ---

// It lies under the lowest brick, and never above 0. Hoses and strings may sag into it.
static float FindGround(const Scene& scene) {
    // Starting at 0 covers the empty scene too. A lowest brick at y = -3 gives -3, one at y = 5
    // leaves 0.
    float ground = 0;
    BasicArray<RefPointer<Part>> parts;
    scene.GetParts(parts);
    for (const RefPointer<Part>& part : parts)
        if (!part->IsFlexible())
            ground = Min(ground, part->GetBoundingBox(Element::Bounds::Exact).minimum.y);
    return ground;
}

ClickPullSolverCallback::Anchor::Anchor(Scene& newScene, AnchorPhysicsSolverAnchor& newSolverAnchor,
                                        const Vector3& point)
    : PullAnchor(newScene, newSolverAnchor), ground(FindGround(newScene)) {
    // Squared, so fields up to 3 units from the point count.
    constexpr float reachSquared = 9;
    ForEachFieldOfBody([&](const PrimitiveElement& element, const ConnectionField& field) {
        field.AccumulatePicks(element.GetWorldTransform() * field.GetTransformation(), point, reachSquared, picks);
    });
}

void ClickPullSolverCallback::Anchor::PickAround(const Ray& ray, Scene::OrderedHits& hits) const {
    const Sphere& sphere = GetBody().GetBoundingSphere();
    // The cone is just wide enough for the body's bounding sphere: radius 2 at distance 20 gives
    // Atan2(2, 20), about 5.7 degrees. At distance 0, Atan2 still gives a right angle, where a
    // division would fail.
    const float distance = Vector3::Distance(GetBody().GetTransform().TransformPoint(sphere.center), ray.origin);
    Scene::HideAwareConePicker picker(Cone(ray.origin, ray.direction, Atan2(sphere.radius, distance)), hits);
    scene.Pick(picker);
}

// Whoever looks down at a brick on the ground doesn't mean its underside, though the ray may meet that first among the
// faces that fit.
bool ClickPullSolverCallback::Anchor::IsOnSeenGround(const ConnectionField& field, const Vector3& place,
                                                     const Ray& ray) const {
    constexpr float tolerance = 0.01f;
    // With the ground at 0, a place at y = 0.005 is refused to a viewer above it, one at 0.02 is
    // not. From below the ground nothing is refused.
    return field.GetFieldType() == ConnectionField::Planar && !field.IsOddSide() && place.y < ground + tolerance &&
           ray.origin.y > ground;
}

void ClickPullSolverCallback::Anchor::Update(const Ray& ray) {
    // Both are squared distances: the ray reaches 1000 units. A later candidate must be nearer by
    // more than samePlace, so among equal ones the first stays: after 25, a 24.99995 is passed
    // over, since it isn't below 24.9999.
    constexpr float farthestSquared = 1000000, samePlace = 0.0001f;
    Scene::OrderedHits hits;
    PickAround(ray, hits);
    Aligner::Field moving, target;
    Matrix3D goal;
    float nearestSquared = MaxFloat;
    for (const auto& features : picks.features)
        for (const auto& feature : features)
            for (const Scene::PrimitiveElementWithDistance& hit : hits) {
                // The pulled body lies in the cone itself and must not become its own goal.
                if (IsOfBody(*hit.element))
                    continue;
                for (const RefPointer<ConnectionField>& field : hit.element->GetFields()) {
                    const Matrix3D world = hit.element->GetWorldTransform() * field->GetTransformation();
                    float distanceSquared;
                    int cell;
                    Matrix3D offset;
                    // The order matters: PickByRay fills in the distance, the cell and the offset
                    // that the conditions after it read.
                    if (!feature.field->CanConnect(*field) ||
                        !field->PickByRay(world, ray, farthestSquared, distanceSquared, cell, offset) ||
                        !(distanceSquared < nearestSquared - samePlace) ||
                        !feature.field->CanConnectCells(feature.cell, *field, cell) ||
                        IsOnSeenGround(*field, (world * offset).GetPosition(), ray))
                        continue;
                    nearestSquared = distanceSquared;
                    moving = {&PrimitiveElement::FromField(*feature.field), feature.field, feature.cell};
                    target = {hit.element, field.Get(), cell};
                    goal = world * offset;
                }
            }
    // Still null when no candidate passed all conditions.
    if (target.field)
        GetSolverAnchor().SetTargetTransform(goal);
    else
        DragInPlane(ray);
    SetFields(moving, target);
}

// At the depth where the body is.
void ClickPullSolverCallback::Anchor::DragInPlane(const Ray& ray) {
    // The grabbed point is kept in the body's own frame, so it is brought to where the body has
    // got to by now.
    const Vector3 grabbed =
        GetBody().GetTransform().TransformPoint(GetSolverAnchor().GetLocalTransform().GetPosition());
    Vector3 place;
    // The plane faces the ray and goes through the grabbed point, which keeps the depth. Without a
    // crossing, the last goal stays.
    if (!IntersectRayPlane(ray, Plane(ray.direction, grabbed), place))
        return;
    // Only the position is replaced. The body keeps the rotation of its last goal, even one that
    // came from a field.
    Matrix3D goal = GetSolverAnchor().GetTargetTransform();
    goal.SetPosition(place);
    GetSolverAnchor().SetTargetTransform(goal);
}
}
