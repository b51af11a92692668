#include "Connectivity/ConnectionField.h"
#include "Model/ClickPullSolverCallback.h"
#include "Model/MoveTogetherSolverContext.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/StringPullSolverCallback.h"
#include "Physics/AnchorPhysicsSolver.h"
#include "Physics/PhysicsConnection.h"

// Moving bricks with the physics.
namespace PLOQ {
PhysicsScene::StepResult Scene::StepSolver(float seconds) {
    if (!physicsScene->GetSolver())
        return PhysicsScene::NoSolver;
    const PhysicsScene::StepResult result = physicsScene->StepSolver(seconds);
    NotifyTransformsChanged();
    return result;
}

bool Scene::EndSolver(bool succeeded) {
    if (!physicsScene->GetSolver())
        return false;
    const bool stands = physicsScene->EndSolver(succeeded);
    NotifyTransformsChanged();
    return stands;
}

// --- Bringing two features together ---

// The joint that a feature offers, in the frame of its body.
static PhysicsJointEnd GetJointEnd(const Scene::Feature& feature) {
    const PrimitiveElement& element = *feature.element;
    const Matrix3D place = element.GetPrimitiveRigidElement()->GetTransform() * element.GetTransform() *
                           feature.field->GetTransformation() * feature.offset;
    // Knobs lie in rows; axles turn.
    const Vector3 row = feature.field->GetFieldType() == ConnectionField::Planar ? place.GetAxisX() : Vector3();
    return {&element.GetRigidElement()->GetPhysicsElement(), place.GetAxisY(), row, place.GetPosition()};
}

// An axle may stay anywhere along its hole: moves the end of `b` to where it is beside that of `a` now.
static void LetSlide(const Scene::Feature& a, const PhysicsJointEnd& endA, const Scene::Feature& b,
                     PhysicsJointEnd& endB) {
    const Matrix3D worldA = a.element->GetRigidElement()->GetTransform(),
                   worldB = b.element->GetRigidElement()->GetTransform();
    if (Vector3::Dot(worldA.TransformVector(endA.axis), worldB.TransformVector(endB.axis)) < 0)
        endB.axis = endB.axis.Negate();
    const Vector3 way = worldA.TransformPoint(endA.position) - worldB.TransformPoint(endB.position);
    endB.position += endB.axis * Vector3::Dot(way, worldB.TransformVector(endB.axis));
}

// What may be in the way of what it is to be connected with: the knob, or all that the hole is in.
static void AddExempt(const Scene::Feature& feature, BasicArray<PhysicsGeometryIdentifier>& exempt) {
    if (feature.field->GetFieldType() == ConnectionField::Planar)
        feature.element->AppendCellGeometry(*feature.field, feature.cell, exempt);
    else if (feature.field->IsOddSide())
        exempt.PushBack({&feature.element->GetPhysicsElement(), -1});
}

RefPointer<MoveTogetherPhysicsSolver> Scene::MoveTogether(const Feature& a, const Feature& b) {
    const ConnectionField::FieldType type = a.field->GetFieldType();
    if (type != ConnectionField::Planar && type != ConnectionField::Axle)
        return nullptr;
    DetachManipulator();
    const PhysicsJointEnd endA = GetJointEnd(a);
    PhysicsJointEnd endB = GetJointEnd(b);
    if (type == ConnectionField::Axle)
        LetSlide(a, endA, b, endB);
    BasicArray<PhysicsGeometryIdentifier> exempt;
    AddExempt(a, exempt);
    AddExempt(b, exempt);
    const RefPointer<MoveTogetherSolverContext> context(new MoveTogetherSolverContext(*this));
    return physicsScene->MoveTogether(endA, endB, &context->contacts, exempt.Data(), static_cast<int>(exempt.Size()),
                                      context.Get());
}

// --- Pulling ---

template <class Callback> static RefPointer<Callback> StartAnchorSolver(Scene& scene) {
    const RefPointer<Callback> callback(new Callback(scene));
    return scene.GetPhysicsScene().CreateAnchorSolver(callback.Get()) ? callback : nullptr;
}

RefPointer<StringPullSolverCallback> Scene::CreateStringPullSolverCallback() {
    return StartAnchorSolver<StringPullSolverCallback>(*this);
}

RefPointer<ClickPullSolverCallback> Scene::CreateClickPullSolverCallback() {
    return StartAnchorSolver<ClickPullSolverCallback>(*this);
}
}
