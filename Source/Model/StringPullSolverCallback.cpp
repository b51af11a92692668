#include "Model/StringPullSolverCallback.h"
#include "Connectivity/ConnectionFieldAxle.h"
#include "Foundation/Lines.h"
#include "Model/ScenePickers.h"

namespace PLOQ {
static constexpr float Reach = 1;

void StringPullSolverCallback::OnAnchorAdded(AnchorPhysicsSolverAnchor* solverAnchor) {
    anchors.PushBack(new Anchor(scene, *solverAnchor));
}

void StringPullSolverCallback::OnAnchorTargetChanged(AnchorPhysicsSolverAnchor* solverAnchor) {
    static_cast<Anchor&>(*static_cast<PullAnchor*>(solverAnchor->GetUserValue())).Retarget();
}

// The squared distance of the point to an axle; no less than the squared reach for all other fields.
static float GetDistanceSquared(const PrimitiveElement& element, const ConnectionField& field, const Vector3& point) {
    if (field.GetFieldType() != ConnectionField::Axle)
        return Reach * Reach;
    const Matrix3D world = element.GetWorldTransform() * field.GetTransformation();
    const Vector3 start = world.GetPosition();
    const Vector3 end = start + world.GetAxisY() * static_cast<const ConnectionFieldAxle&>(field).GetLength();
    return Vector3::DistanceSquared(point, ClosestPointOnSegment(start, end, point));
}

StringPullSolverCallback::Anchor::Anchor(Scene& newScene, AnchorPhysicsSolverAnchor& newSolverAnchor)
    : PullAnchor(newScene, newSolverAnchor) {
    ForEachFieldOfBody([&](const PrimitiveElement& element, const ConnectionField& field) {
        const float distanceSquared = GetDistanceSquared(element, field, GetStringEnd());
        if (distanceSquared < Reach * Reach)
            candidates.insert({distanceSquared, {&element, &field, 0}});
    });
}

void StringPullSolverCallback::Anchor::Retarget() {
    Scene::PrimitiveSpherePicker::Hits hits;
    Scene::PrimitiveSpherePicker picker({GetStringEnd(), Reach}, hits);
    scene.Pick(picker);
    Aligner::Field moving, target;
    for (const auto& [distance, candidate] : candidates) {
        float nearestSquared = Reach * Reach;
        for (const auto& [element, world] : hits)
            for (const RefPointer<ConnectionField>& field : element->GetFields()) {
                if (IsOfBody(*element) || !candidate.field->CanConnect(*field))
                    continue;
                const float distanceSquared = GetDistanceSquared(*element, *field, GetStringEnd());
                if (distanceSquared >= nearestSquared)
                    continue;
                nearestSquared = distanceSquared;
                moving = candidate;
                target = {element, field.Get(), 0};
            }
        if (target.field)
            break;
    }
    SetFields(moving, target);
}
}
