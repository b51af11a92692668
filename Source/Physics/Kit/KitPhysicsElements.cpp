/*
 * Ties the elements of the physics layer to bodies of the simulation. Primitive elements lend
 * their composites to the body of their rigid element, and Flush brings that body into the world
 * or takes it out. A rigid element keeps its place twice, as its own matrix and as the body's
 * transform, and `placed` tells whether the body has moved since the two were matched. A scenery
 * element has a body of its own, which JoinScene fills, sets up and moves between worlds.
 */
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitPhysicsScene.h"
#include "Physics/Kit/KitTransform.h"
#include "Physics/Kit/KitWorld.h"
#include <algorithm>

namespace PLOQ {
// The cast is unchecked: the partner has to be a primitive element of this engine.
void KitPhysicsPrimitiveElement::AddPartner(PhysicsPrimitiveElement* other) {
    geometries.GetPartners().Add(static_cast<KitPhysicsPrimitiveElement*>(other)->geometries.GetPartners());
}

void KitPhysicsPrimitiveElement::RemovePartner(PhysicsPrimitiveElement* other) {
    geometries.GetPartners().Remove(static_cast<KitPhysicsPrimitiveElement*>(other)->geometries.GetPartners());
}

// Outside a world the element's own matrix counts. Inside, the comparison is exact, so the
// slightest move makes the body's transform count.
void KitPhysicsRigidElement::GetBodyTransform(Matrix3D& out) const {
    // A body that has not moved stands exactly where it was put, whatever rounding says.
    out = !body.GetWorld() || body.GetTransform() == placed ? transform : FromKitTransform(body.GetTransform());
}

// The order matters: the matrix is read against the old `placed`. Were that set first, the body
// would seem unmoved and its move would be lost.
void KitPhysicsRigidElement::ReadBodyTransform() {
    GetBodyTransform(transform);
    placed = body.GetTransform();
}

BaseBrickPhysicsRigidElement::Heights KitPhysicsRigidElement::GetHeights() const {
    if (body.IsEmpty())
        return {};
    // Shape by shape: when a beam leans, the box around all of it reaches further down than its round ends do.
    KitBounds bounds = KitBounds::Empty();
    // The placement leads from the composite to the body, and the body's transform from there to
    // the world.
    for (const auto& placement : body.GetPlacements())
        for (const KitBounds& shape : placement->composite->GetShapeBounds())
            bounds.Add(shape.In(body.GetTransform() * placement->transform));
    return {static_cast<float>(bounds.low.y()), static_cast<float>(bounds.high.y())};
}

// `placed` is read back from the body, since that is the value it is compared with later.
void KitPhysicsRigidElement::SetTransform(const Matrix3D& newTransform) {
    transform = newTransform;
    body.SetTransform(ToKitTransform(newTransform));
    placed = body.GetTransform();
}

bool KitPhysicsRigidElement::IsMoving() const {
    return body.GetMotion() > KitWorld::RestingSpeed;
}

void KitPhysicsRigidElement::ResetDamping() {
    body.linearDamping = body.angularDamping = 0;
}

// The placement is kept because removal needs it. The world is left alone here; that waits for
// Flush.
void KitPhysicsRigidElement::OnAddPrimitiveElement(BaseBrickPhysicsPrimitiveElement* newElement) {
    auto* element = static_cast<KitPhysicsPrimitiveElement*>(newElement);
    element->placement = body.Add(element->GetComposite(), ToKitTransform(element->GetLocalTransform()));
}

void KitPhysicsRigidElement::OnRemovePrimitiveElement(BaseBrickPhysicsPrimitiveElement* oldElement) {
    auto* element = static_cast<KitPhysicsPrimitiveElement*>(oldElement);
    body.Remove(element->placement);
    element->placement = nullptr;
}

// A body that has primitive elements and is already in the world is left as it is.
void KitPhysicsRigidElement::Flush() {
    if (GetPrimitiveElements().IsEmpty()) {
        DestroyBody();
    } else if (!body.GetWorld()) {
        // While the body was out of the world only the matrix counted, so the body is put there
        // before it is added.
        SetTransform(transform);
        static_cast<KitPhysicsScene*>(GetScene())->GetUniverse()->Add(body);
    }
}

// The body object itself stays, held and out of the world, and a later Flush can add it again. A
// second call does no harm.
void KitPhysicsRigidElement::DestroyBody() {
    if (body.GetWorld())
        body.GetWorld()->Remove(body);
    body.SetControl(KitBody::Control::Held);
}

void KitPhysicsSceneryElement::OnFinalRelease() {
    if (scene)
        scene->RemoveSceneryElement(this);
}

// The old world is left first, whatever comes next; with a null scene that is all that happens.
void KitPhysicsSceneryElement::JoinScene(KitPhysicsScene* newScene, const Matrix3D& transform, unsigned newFlags) {
    if (body.GetWorld())
        body.GetWorld()->Remove(body);
    scene = newScene;
    if (!scene)
        return;
    flags = newFlags;
    geometries.SetSceneryFlags(flags);
    // The body keeps its shape when it leaves a scene, so it is filled only once. This has to come
    // before the mass, which is a fifth of the volume: 10 gives 2, and a body of hardly any volume
    // gets 0.001.
    if (body.IsEmpty())
        body.Add(geometries.GetComposite(), btTransform::getIdentity());
    // Scenery is light: bricks push it aside rather than the other way round.
    body.SetMass(std::max(body.GetVolume() * 0.2, 0.001));
    body.SetTransform(ToKitTransform(transform));
    body.SetControl(movable ? KitBody::Control::Free : KitBody::Control::Held);
    scene->GetUniverse()->Add(body);
}

void KitPhysicsSceneryElement::GetTransform(Matrix3D& transform) const {
    transform = FromKitTransform(body.GetTransform());
}

// A negative mass is put right on the first call: -5 becomes 5 and the tensor the identity. Later
// calls find it positive and return the tensor unchanged.
const Matrix3D& KitPhysicsSceneryElement::GetDescriptionTransform() {
    if (description.mass < 0) {
        description.mass = -description.mass;
        description.inertiaTensor.SetIdentity();
    }
    return description.inertiaTensor;
}

// An element described with mass 0 can never be made movable. Outside a scene the choice is kept,
// and JoinScene applies it again.
void KitPhysicsSceneryElement::SetMovable(bool newMovable) {
    if (description.mass == 0 || newMovable == movable)
        return;
    movable = newMovable;
    body.SetControl(movable ? KitBody::Control::Free : KitBody::Control::Held);
}

void KitPhysicsSceneryElement::AddForce(const Vector3& force) {
    body.AddForce(ToKitVector(force));
}

void KitPhysicsSceneryElement::AddForceAtPosition(const Vector3& force, const Vector3& position) {
    body.AddForceAt(ToKitVector(force), ToKitVector(position));
}
}
