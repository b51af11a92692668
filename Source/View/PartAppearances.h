#pragma once
#include "Model/UniqueList.h"
#include "View/PaintPreview.h"
#include "View/SceneViewOptions.h"
#include <optional>

namespace PLOQ {
class Element;
class Material;
class Mesh;
class Part;
class RenderQueue;
class Scene;
class SceneResources;
struct Matrix3D;
enum class MaterialSet;

// How a view draws a part.
enum class PartRole { Absent, Plain, Faded, Highlighted };
// Adds a mesh in the way that its role asks for. `fadedOpacity` counts for faded ones only.
void QueueInRole(RenderQueue& queue, Mesh& mesh, const Matrix3D& world, float depth, PartRole role, float fadedOpacity);

// Grey: a brick of a scene in a colour that the catalogue doesn't know must not vanish.
Material* GetUnknownMaterial(SceneResources& resources, MaterialSet set);

// Which parts a SceneView shows, and in which materials: the sum of all that it has been told.
class PartAppearances {
public:
    struct FaceMaterials {
        // Either may be null.
        Material *surface, *print;
    };

    explicit PartAppearances(SceneResources& caches);
    ~PartAppearances();

    PartRole GetRole(Part& part) const;
    // Whether `other` hides what it and the part meet with, as far as roles and preview go.
    bool IsCoveredBy(const Part& part, PartRole role, Part& other) const;
    bool IsPreviewSeeThrough() const;
    FaceMaterials GetMaterials(const Part& part, unsigned face) const;
    // Hands out the developers' materials anew: after the options or the groupings have changed.
    void ChooseDebugMaterials();

    // Null for none.
    const Scene* scene = nullptr;
    SceneViewOptions options;
    // In place of the scene's.
    std::optional<UniqueList<Part>> shown;
    std::optional<UniqueList<Part>> isolated;
    UniqueList<Part> highlighted, faded;
    PaintPreview preview;

private:
    unsigned GetShownMaterial(const Part& part, unsigned face) const;
    // Null where the options colour none.
    const Element* GetColoredGrouping(const Part& part) const;

    SceneResources& resources;
    // For all parts; null where each has its own.
    RefPointer<Material> commonMaterial;
    std::unordered_map<const Element*, Material*> groupingMaterials;
};
}
