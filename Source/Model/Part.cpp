#include "Model/Part.h"
#include "Catalogue/BrickDatabase.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"

namespace PLOQ {
Part::Part(const Primitive* newPrimitive) : primitive(newPrimitive) {
    elements.Resize(primitive->bones.Size());
    materials.Resize(std::max(1u, primitive->faceCount));
}

Part::~Part() {
    for (const RefPointer<PrimitiveElement>& element : elements)
        if (element)
            element->part = nullptr;
}

void Part::SetBrick(Brick* newBrick) {
    if (newBrick == brick)
        return;
    const RefPointer<Part> kept(this);
    if (newBrick)
        newBrick->parts.PushBack(kept);
    if (brick)
        brick->parts.Erase(brick->parts.Find(kept));
    brick = newBrick;
}

void Part::SetGroup(BrickGroup* newGroup) {
    BrickGroup::SetPartGroups({this}, {newGroup});
}

// --- Colours ---

unsigned Part::GetMaterial(unsigned face) const {
    return materials[face] != 0 ? materials[face] : materials[0];
}

unsigned Part::GetDecoration(unsigned face) const {
    return face < decorations.Size() ? decorations[face] : 0;
}

void Part::SetMaterials(const BasicArray<unsigned>& list) {
    BasicArray<unsigned> newMaterials = materials;
    for (unsigned face = 0; face < newMaterials.Size(); ++face)
        SetGroupMaterial(newMaterials, face, face < list.Size() ? list[face] : 0);
    StoreMaterials(newMaterials);
}

void Part::SetMaterial(unsigned face, unsigned material) {
    BasicArray<unsigned> newMaterials = materials;
    SetGroupMaterial(newMaterials, face, material);
    StoreMaterials(newMaterials);
}

void Part::SetGroupMaterial(BasicArray<unsigned>& list, unsigned face, unsigned material) const {
    const BasicArray<unsigned>& leaders = primitive->subMaterialRedirectLookupTable;
    if (leaders.IsEmpty()) {
        list[face] = material;
        return;
    }
    const unsigned leader = leaders[face];
    if (leader == 0) {
        // It follows the body, and the body always has a material.
        if (material != 0)
            list[0] = material;
        return;
    }
    for (unsigned other = 0; other < list.Size(); ++other)
        if (leaders[other] == leader)
            list[other] = material;
}

void Part::StoreMaterials(const BasicArray<unsigned>& newMaterials) {
    if (newMaterials == materials)
        return;
    const auto isTransparent = [&](unsigned face) {
        return primitive->database && primitive->database->IsMaterialTransparent(GetMaterial(face));
    };
    BasicArray<bool> wasTransparent;
    for (unsigned face = 0; face < materials.Size(); ++face)
        wasTransparent.PushBack(isTransparent(face));
    materials = newMaterials;

    MaterialChanges changes;
    for (unsigned face = 0; face < materials.Size(); ++face) {
        const bool transparent = isTransparent(face), changed = transparent != wasTransparent[face];
        changes.PushBack({changed, changed && transparent ? ConnectionPoint::IsTransparent : 0u});
    }
    OnMaterialsChanged(changes);
}

void Part::OnMaterialsChanged(const MaterialChanges& changes) {
    Scene* scene = GetScene();
    const SceneUpdate update(scene);
    for (const RefPointer<PrimitiveElement>& element : elements)
        if (element)
            element->OnMaterialsChanged(changes);
    if (scene && scene->reportMaterialChanges && group)
        scene->changes.MarkGroupChanged(*group);
}

void Part::SetDecorations(const BasicArray<unsigned>& list) {
    BasicArray<unsigned> newDecorations = list;
    newDecorations.Resize(primitive->faceCount);
    BasicArray<unsigned> changedFaces;
    for (unsigned face = 0; face < newDecorations.Size(); ++face)
        if (newDecorations[face] != GetDecoration(face))
            changedFaces.PushBack(face);
    decorations = newDecorations;
    if (changedFaces.IsEmpty())
        return;

    Scene* scene = GetScene();
    const SceneUpdate update(scene);
    if (scene)
        for (const RefPointer<PrimitiveElement>& element : elements) {
            scene->ReportChange(*element);
            if (scene->reportDecorationChanges)
                scene->changes.MarkRigidElementChanged(*element->GetRigidElement());
        }
    OnDecorationsChanged(changedFaces);
}

// --- The rest ---

void Part::SetHidden(bool newHidden, Scene* scene) {
    hidden = newHidden;
    for (const RefPointer<PrimitiveElement>& element : elements)
        element->SetHidden(hidden, scene);
    if (scene && scene->reportHiddenChanges && group)
        scene->changes.MarkGroupChanged(*group);
}

BoundingBox Part::GetBoundingBox(Bounds) const {
    BoundingBox box = BoundingBox::Empty();
    for (const RefPointer<PrimitiveElement>& element : elements)
        box.Expand(BoundingBox::Transform(element->GetBone().bounds, element->GetWorldTransform()));
    return box;
}

void Part::GetBounds(BoundingBox& box, Matrix3D& transform) const {
    if (elements.Size() == 1) {
        box = primitive->geometryBounds;
        transform = elements.Front()->GetWorldTransform();
        return;
    }
    box = GetBoundingBox(Bounds::Exact);
    transform.SetIdentity();
}

Scene* Part::GetScene() const {
    return elements.IsEmpty() || !elements.Front() ? nullptr : elements.Front()->GetScene();
}
}
