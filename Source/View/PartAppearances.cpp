/*
 * Decides whether a view draws a part, in which role and with which materials, and queues meshes
 * to match. Roles and materials are worked out at each call from the public fields, so a change to
 * the lists or the preview counts from the next question on. The debug materials are the
 * exception: ChooseDebugMaterials stores them, and GetMaterials prefers them to the part's own.
 */
#include "View/PartAppearances.h"
#include "Catalogue/BrickDatabase.h"
#include "Model/HingedElement.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/Scene.h"
#include "Render/RenderQueue.h"
#include "View/RandomColors.h"
#include "View/SceneResources.h"

namespace PLOQ {
using DebugMode = SceneViewOptions::DebugMode;

void QueueInRole(RenderQueue& queue, Mesh& mesh, const Matrix3D& world, float depth, PartRole role,
                 float fadedOpacity) {
    if (role == PartRole::Faded)
        queue.AddFaded(&mesh, world, depth, 0, fadedOpacity, false);
    else
        // Only opaque meshes may be drawn in any order.
        queue.Add(&mesh, world, depth, role == PartRole::Highlighted && mesh.IsOpaque() ? 1 : 0, 1);
}

Material* GetUnknownMaterial(SceneResources& resources, MaterialSet set) {
    return resources.GetMaterial(MakePlainColors(Color::Gray()), set);
}

PartAppearances::PartAppearances(SceneResources& caches) : resources(caches) {}
PartAppearances::~PartAppearances() = default;

// The tests run from strongest to weakest. Isolation holds for the `shown` list as well, while
// parts in that list need neither belong to the scene nor be visible. Highlighting counts with
// that list alone, fading without it alone.
PartRole PartAppearances::GetRole(Part& part) const {
    if (options.ShowsCollisionVolumes() || (isolated && !isolated->Contains(&part)))
        return PartRole::Absent;
    if (shown)
        return !shown->Contains(&part)       ? PartRole::Absent
               : highlighted.Contains(&part) ? PartRole::Highlighted
                                             : PartRole::Plain;
    if (!scene || part.GetScene() != scene || part.IsHidden())
        return PartRole::Absent;
    return faded.Contains(&part) ? PartRole::Faded : PartRole::Plain;
}

bool PartAppearances::IsPreviewSeeThrough() const {
    return preview.part && resources.GetDatabase().IsMaterialTransparent(preview.material);
}

bool PartAppearances::IsCoveredBy(const Part& part, PartRole role, Part& other) const {
    // The part still has its old material in the model, so the connection can't know that the
    // preview lets one look through it.
    if ((&part == preview.part.Get() || &other == preview.part.Get()) && IsPreviewSeeThrough())
        return false;
    // The connection itself knows of hidden and see-through bricks.
    if (!shown && !isolated && faded.IsEmpty())
        return true;
    // Of all that is faded, only the nearest surface is seen.
    const PartRole otherRole = GetRole(other);
    // A plain part beside a faded one keeps its surface there, but a faded one beside another
    // faded one loses it.
    return otherRole != PartRole::Absent && (otherRole != PartRole::Faded || role == PartRole::Faded);
}

const Element* PartAppearances::GetColoredGrouping(const Part& part) const {
    // The first element speaks for the whole part, so a flexible part gets one colour even if its
    // elements lie in different groups. The part must have an element.
    const PrimitiveRigidElement* group = part.GetElements().Front()->GetPrimitiveRigidElement();
    if (!group)
        return nullptr;
    switch (options.debugMode) {
    case DebugMode::PrimitiveRigidElements: return group;
    case DebugMode::RigidElements: return group->GetRigidElement();
    case DebugMode::HingedElements: return group->GetRigidElement()->GetHingedElement();
    default: return nullptr;
    }
}

void PartAppearances::ChooseDebugMaterials() {
    if (options.wireframe)
        commonMaterial = resources.CreateWireframeMaterial();
    else if (options.debugMode == DebugMode::WithoutMaterials)
        commonMaterial = resources.GetMaterial(MakePlainColors(Color::White()), MaterialSet::Scene);
    else
        commonMaterial = nullptr;

    // Emptied before the early return, so that leaving a debug mode also drops the old colours and
    // the pointers to elements.
    groupingMaterials.clear();
    if (!scene || options.debugMode == DebugMode::None)
        return;
    // Starts afresh at each call: groups met in the same order get the same colours again.
    RandomColors colors;
    for (const RefPointer<PrimitiveElement>& element : scene->GetPrimitiveElements())
        if (const Element* grouping = element->GetPart() ? GetColoredGrouping(*element->GetPart()) : nullptr)
            if (Material*& material = groupingMaterials[grouping]; !material)
                material = resources.GetMaterial(MakePlainColors(colors.Next()), MaterialSet::Scene);
}

unsigned PartAppearances::GetShownMaterial(const Part& part, unsigned face) const {
    if (&part != preview.part.Get())
        return part.GetMaterial(face);
    // Faces with the same leader are painted together: with the table {0, 1, 1}, a preview of face
    // 1 shows on face 2 too. A face beyond the table stands for itself.
    const BasicArray<unsigned>& leaders = part.GetPrimitive().subMaterialRedirectLookupTable;
    const auto isPainted = [&](unsigned each) {
        return each < leaders.Size() ? leaders[each] == leaders[preview.face] : each == preview.face;
    };
    // The raw entry is needed here, where 0 means the body's material. With materials {5, 0, 7}
    // and no table, a preview of face 0 changes faces 0 and 1 but not 2.
    const bool followsBody = part.GetMaterials()[face] == 0;
    return isPainted(face) || (followsBody && isPainted(0)) ? preview.material : part.GetMaterial(face);
}

PartAppearances::FaceMaterials PartAppearances::GetMaterials(const Part& part, unsigned face) const {
    if (commonMaterial)
        return {commonMaterial.Get(), nullptr};
    // The grouping may be null here. Null is never a key of the map, so such a part goes on to its
    // own materials.
    if (const auto found = groupingMaterials.find(GetColoredGrouping(part)); found != groupingMaterials.end())
        return {found->second, nullptr};
    const unsigned decoration = face > 0 ? part.GetDecoration(face) : 0;
    Material* surface = resources.GetMaterial(GetShownMaterial(part, face), MaterialSet::Scene);
    if (!surface)
        surface = GetUnknownMaterial(resources, MaterialSet::Scene);
    return {surface, decoration ? resources.GetDecalMaterial(decoration) : nullptr};
}
}
