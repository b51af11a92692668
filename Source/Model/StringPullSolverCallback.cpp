/*
 * Chooses which axle of a pulled body is to meet which axle near the string's end. Each new solver
 * anchor gets an Anchor, which sorts the body's axles once by their distance from that end.
 * Whenever the target changes, Retarget picks the axles around it and hands the first pair that
 * can connect to SetFields.
 */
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
    // The casts aren't checked: the user value must belong to an Anchor made in OnAnchorAdded.
    static_cast<Anchor&>(*static_cast<PullAnchor*>(solverAnchor->GetUserValue())).Retarget();
}

// The squared distance of the point to an axle. Beyond the reach one axle is as good as another, and other fields are
// never within it.
static float GetDistanceSquared(const PrimitiveElement& element, const ConnectionField& field, const Vector3& point) {
    // Also the cap: an axle 0.5 away gives 0.25, one 3 away gives 1 and not 9. Retarget asks for
    // less than this, which keeps out far axles and other fields alike.
    constexpr float farthest = Reach * Reach;
    if (field.GetFieldType() != ConnectionField::Axle)
        return farthest;
    const Matrix3D world = element.GetWorldTransform() * field.GetTransformation();
    const Vector3 start = world.GetPosition();
    const Vector3 end = start + world.GetAxisY() * static_cast<const ConnectionFieldAxle&>(field).GetLength();
    return Min(Vector3::DistanceSquared(point, ClosestPointOnSegment(start, end, point)), farthest);
}

StringPullSolverCallback::Anchor::Anchor(Scene& newScene, AnchorPhysicsSolverAnchor& newSolverAnchor)
    : PullAnchor(newScene, newSolverAnchor) {
    ForEachFieldOfBody([&](const PrimitiveElement& element, const ConnectionField& field) {
        if (field.GetFieldType() == ConnectionField::Axle)
            candidates.insert({GetDistanceSquared(element, field, GetStringEnd()), {&element, &field, 0}});
    });
}

void StringPullSolverCallback::Anchor::Retarget() {
    Scene::PrimitiveSpherePicker::Hits hits;
    Scene::PrimitiveSpherePicker picker({GetStringEnd(), Reach}, hits);
    scene.Pick(picker);
    // Few, while a large body has thousands of candidates.
    BasicMultimap<float, Aligner::Field> targets;
    for (const auto& [element, world] : hits)
        for (const RefPointer<ConnectionField>& field : element->GetFields()) {
            const float distanceSquared = GetDistanceSquared(*element, *field, GetStringEnd());
            if (!IsOfBody(*element) && distanceSquared < Reach * Reach)
                targets.insert({distanceSquared, {element, field.Get(), 0}});
        }
    // The body's axle counts first, the target's distance second: the nearest candidate takes a
    // target at 0.09 even if the next candidate could have one at 0.01.
    for (const auto& [candidateDistance, candidate] : candidates)
        for (const auto& [targetDistance, target] : targets)
            if (candidate.field->CanConnect(*target.field))
                return SetFields(candidate, target);
    // Without a pair the fields are emptied, so that none stays from an earlier target.
    SetFields({}, {});
}
}
