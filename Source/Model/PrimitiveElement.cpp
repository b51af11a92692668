/*
 * Builds one element from its bone template, with its own clones of the connection fields and its
 * own physics shapes, and answers where it is, how it looks and what it can collide with. World
 * place, body and scene are looked up through the owning group each time, so regrouping needs no
 * notice here. A change of visibility or material goes to the fields first, then to the scene as
 * reports on the element and its neighbours, and last, as far as the scene's options ask for it,
 * as marks on whole bodies.
 */
#include "Model/PrimitiveElement.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Model/FilterConnectionFieldObserver.h"
#include "Model/HingedElement.h"
#include "Model/Part.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/Scene.h"
#include <cassert>

namespace PLOQ {
PrimitiveElement::PrimitiveElement(const RefPointer<const BoneTemplate>& newBoneTemplate, const Matrix3D& newTransform,
                                   BrickPhysics& physics)
    : transform(newTransform), boneTemplate(newBoneTemplate), boundingSphere(GetBone().bounds) {
    const Primitive::Bone& bone = GetBone();
    fields.Reserve(bone.connectionFields.Size());
    for (const RefPointer<ConnectionField>& prototype : bone.connectionFields) {
        fields.PushBack(prototype->Clone());
        // The field is already in the array here, so the first one gets index 0.
        // AppendCellGeometry finds the shapes of a field's cells by this index.
        fields.Back()->SetContext(this, static_cast<int>(fields.Size()) - 1);
    }
    if (FilterConnectionFieldObserver* filter = boneTemplate->GetFilter())
        filter->Install(fields);

    const auto& geometries = boneTemplate->GetGeometries();
    physicsElement =
        physics.CreatePrimitiveElement(geometries.Data(), static_cast<int>(geometries.Size()),
                                       {bone.inertiaTensor, bone.centerOfMass, bone.mass, bone.frictionType});
    // PrimitiveElement::FromPhysics casts this straight back, so it has to be stored as a
    // PrimitiveElement pointer and not as one of its bases.
    physicsElement->SetUserValue(this);
}

PrimitiveElement::~PrimitiveElement() = default;

void PrimitiveElement::OnFinalRelease() {
    // Fields that are still connected would point to this element's.
    while (!connections.IsEmpty()) {
        // Destroy takes the connection out of this map, so the first entry is taken until none is
        // left instead of iterating. The reference keeps the connection alive while both elements
        // let go of it.
        const RefPointer<PrimitiveConnection> connection = connections.begin()->second;
        connection->Destroy();
    }
}

void PrimitiveElement::SetPart(Part* newPart) {
    if (newPart == part)
        return;
    // The part holds a reference to its elements. Without this one, clearing the old place below
    // could delete the element before `part` is written.
    const RefPointer<PrimitiveElement> kept(this);
    if (newPart) {
        // Whoever has this bone's place in the new part loses its part, and the part's reference
        // to it goes with the next assignment.
        RefPointer<PrimitiveElement>& place = newPart->elements[GetBoneIndex()];
        if (place)
            place->part = nullptr;
        place = kept;
    }
    if (part)
        part->elements[GetBoneIndex()] = nullptr;
    part = newPart;
}

// --- Where it is ---

Matrix3D PrimitiveElement::GetWorldTransform() const {
    // The outer place comes first: the group's place in the world times the element's place in the
    // group.
    return primitiveRigidElement ? primitiveRigidElement->GetWorldTransform() * transform : transform;
}

void PrimitiveElement::SetTransform(const Matrix3D& newTransform) {
    // Inside a group the same member is relative to that group, so a world place stored here would
    // be moved a second time by GetWorldTransform.
    assert(!primitiveRigidElement);
    transform = newTransform;
}

RigidElement* PrimitiveElement::GetRigidElement() const {
    return primitiveRigidElement ? primitiveRigidElement->GetRigidElement() : nullptr;
}

Scene* PrimitiveElement::GetScene() const {
    return primitiveRigidElement ? primitiveRigidElement->GetScene() : nullptr;
}

bool PrimitiveElement::IsInSameRigidGroup(const ConnectionFieldContext& other) const {
    // Compares whole bodies, not groups, so fields locked to each other by joints count as rigid
    // too. Two elements without a body both give null and compare equal.
    return GetRigidElement() == static_cast<const PrimitiveElement&>(other).GetRigidElement();
}

VisualDebugger* PrimitiveElement::GetSceneMonitor() const {
    const Scene* scene = GetScene();
    return scene ? scene->GetMonitor() : nullptr;
}

// --- How it looks ---

void PrimitiveElement::SetHidden(bool newHidden, Scene* scene) {
    hidden = newHidden;
    for (const RefPointer<ConnectionField>& field : fields)
        field->SetHidden(hidden);
    if (scene) {
        scene->ReportChange(*this);
        for (const auto& [neighbour, connection] : connections)
            scene->ReportChange(*neighbour);
    }
    // Without a scene only the fields hear of the change. The neighbours' bodies need both
    // options, and a neighbour that is hidden itself is left out.
    if (!scene || !scene->hiddenPhysicsOption)
        return;
    scene->changes.MarkRigidElementChanged(*GetRigidElement());
    if (!scene->reportNeighbourRigidChanges)
        return;
    for (const auto& [neighbour, connection] : connections)
        if (!neighbour->IsHidden())
            scene->changes.MarkRigidElementChanged(*neighbour->GetRigidElement());
}

void PrimitiveElement::OnMaterialsChanged(const BasicArray<Pair<bool, unsigned>>& changes) {
    for (const RefPointer<ConnectionField>& field : fields)
        field->OnMaterialsChanged(changes);
    Scene* scene = GetScene();
    if (!scene)
        return;
    scene->ReportChange(*this);
    // One change with its flag set is enough to report all neighbours. The marks on their bodies
    // further down are finer, as each connection is asked whether its own face is affected.
    if (std::ranges::any_of(changes, &Pair<bool, unsigned>::first))
        for (const auto& [neighbour, connection] : connections)
            scene->ReportChange(*neighbour);
    if (scene->reportMaterialRigidChanges)
        scene->changes.MarkRigidElementChanged(*GetRigidElement());
    // Independent of the option above: neighbours' bodies can be marked although this element's
    // own is not.
    if (!scene->reportNeighbourRigidChanges)
        return;
    for (const auto& [neighbour, connection] : connections)
        if (connection->ShowsThrough(*this, changes))
            scene->changes.MarkRigidElementChanged(*neighbour->GetRigidElement());
}

bool PrimitiveElement::AreAllFieldsFull() const {
    // An element without fields counts as full.
    return std::all_of(fields.begin(), fields.end(),
                       [](const RefPointer<ConnectionField>& field) { return field->IsFull(); });
}

// --- What it collides with ---

void PrimitiveElement::AppendCellGeometry(const ConnectionField& field, int cell,
                                          BasicArray<PhysicsGeometryIdentifier>& geometries) const {
    // A negative index means that this cell has no shape. Otherwise it also holds for the physics
    // element, which was made from the same template.
    const int geometry = boneTemplate->FindGeometry({field.GetIndex(), cell});
    if (geometry >= 0)
        geometries.PushBack({physicsElement.Get(), geometry});
}

// Walks through the physics shapes until GetGeometry finds no more. Types other than sphere, box
// and capsule are passed over, as the visitor has no method for them.
void PrimitiveElement::VisitCollisionVolumes(const Matrix3D& world, CollisionVolumeVisitor& visitor) const {
    const auto visit = [&](PhysicsGeometry& geometry, const Matrix3D& place) {
        switch (geometry.GetType()) {
        case PhysicsGeometry::Sphere:
            visitor.VisitSphere(static_cast<const PhysicsGeometrySphere&>(geometry), place);
            break;
        case PhysicsGeometry::Box: visitor.VisitBox(static_cast<const PhysicsGeometryBox&>(geometry), place); break;
        case PhysicsGeometry::Capsule:
            visitor.VisitCapsule(static_cast<const PhysicsGeometryCapsule&>(geometry), place);
            break;
        default: break;
        }
    };
    PhysicsPlacedConfiguredGeometry placed, piece;
    for (int i = 0; physicsElement->GetGeometry(i, placed); ++i) {
        // A shape in configuration 0 takes no part in collisions at present.
        if (placed.configuration == 0)
            continue;
        const Matrix3D place = world * placed.transform;
        // A configurable shape is not shown itself but as the pieces of its current configuration,
        // each placed relative to the shape.
        const RefPointer<PhysicsGeometryConfigable> shapes = QueryFor<PhysicsGeometryConfigable>(placed.geometry.Get());
        if (!shapes)
            visit(*placed.geometry, place);
        for (int j = 0; shapes && shapes->GetGeometry(placed.configuration, j, piece); ++j)
            visit(*piece.geometry, place * piece.transform);
    }
}
}
