/*
 * Makes what bricks are drawn with on first request and hands out the kept copy after that.
 * Materials and textures come from the MaterialCache, triangles from DesignGeometries, and the
 * vertex buffers built from those triangles stay in a map here. Stiff designs are answered with a
 * vertex buffer, flexible ones with their geometry in memory. Initialise must succeed before any
 * of this is asked for, since the caches are created there. Lazy loading walks the same faces
 * three ways: to check, to load and to read ahead.
 */
#include "View/SceneResources.h"
#include "Catalogue/Primitive.h"
#include "Render/BrickVertexBuffer.h"
#include "Render/ColoredMaterial.h"
#include "Render/Render.h"
#include "Render/SimpleMeshes.h"
#include "Storage/StandardDirectories.h"
#include "View/DesignGeometries.h"
#include "View/MaterialCache.h"
#include "View/QMZBrick.h"
#include "View/RandomColors.h"
#include "View/SceneMaterials.h"

namespace PLOQ {
static bool IsFlexible(const Primitive& design) {
    return design.bones.Size() > 1;
}

// Only what needs no renderer is made here. The loader is given a reference to this object while
// it is still being built, at a time when the caches are null.
SceneResources::SceneResources()
    : silhouetteMaterial(new SilhouetteMaterial), outlineMaterial(new OutlineMaterial),
      defaultMaterial(new ColoredMaterial(MakePlainColors(Color::White()))), lazyLoader(new LazyLoader(*this)) {}
SceneResources::~SceneResources() = default;

// When the folders are missing it returns before anything is stored, so the renderer, the database
// and the caches are still null then. When only a mesh fails, they are already set.
bool SceneResources::Initialise(Render& renderer, BrickDatabase& catalogue, BrickPhysics& physics) {
    const RefPointer<Directory> assets = GetStandardDirectory(StandardDirectoryKind::Assets);
    const RefPointer<Directory> shaders = assets ? assets->OpenDirectory("Shaders") : nullptr;
    // RoundEdge is opened just to see that it is there; the cache is given the folder above it.
    if (!shaders || !shaders->OpenDirectory("RoundEdge"))
        return false;
    render = &renderer;
    database = &catalogue;
    brickConnect = new QMZBrickConnect(&physics);
    materials = std::make_unique<MaterialCache>(renderer, catalogue, *shaders);
    geometries = std::make_unique<DesignGeometries>(catalogue);
    const RefPointer<Material> axesMaterial(new CoordinateSystemMaterial);
    axesMesh = CreateAxesMesh(renderer, Color::Red(), Color::Green(), Color::Blue(), axesMaterial.Get(), false);
    yellowBoxMesh = CreateBoxMesh(renderer, Color::Yellow(), silhouetteMaterial.Get(), false);
    cyanBoxMesh = CreateBoxMesh(renderer, Color::Cyan(), silhouetteMaterial.Get(), false);
    return axesMesh && yellowBoxMesh && cyanBoxMesh;
}

Material* SceneResources::GetMaterial(unsigned material, MaterialSet set) {
    return materials->GetMaterial(material, set);
}

Material* SceneResources::GetMaterial(const MaterialColors& colors, MaterialSet set) {
    return materials->GetMaterial(MaterialManual::ShinyPlastic, colors, set);
}

Material* SceneResources::GetColoredMaterial(const MaterialColors& colors) {
    return materials->GetColoredMaterial(colors);
}

Material* SceneResources::GetShinyMaterial(MaterialManual::MaterialType type, const MaterialColors& colors,
                                           MaterialSet set) {
    return materials->GetShinyMaterial(type, colors, set);
}

Material* SceneResources::GetDecalMaterial(unsigned decoration) {
    return materials->GetDecalMaterial(decoration);
}

Texture* SceneResources::GetDecorationTexture(unsigned decoration) {
    return materials->GetDecorationTexture(decoration);
}

RefPointer<Material> SceneResources::CreateWireframeMaterial() const {
    return materials->CreateWireframeMaterial();
}

VertexBuffer* SceneResources::GetPartMesh(const Primitive& design, unsigned face) {
    // The null sends callers to GetFlexGeometry, which answers for exactly the designs that are
    // refused here.
    return IsFlexible(design) ? nullptr : GetDecorationMesh(design, face);
}

// Keyed by design and face, so bricks of one design share a buffer whatever their material. It
// doesn't ask for bones, which is why a decoration can lie on a flexible design too.
VertexBuffer* SceneResources::GetDecorationMesh(const Primitive& design, unsigned face) {
    return FindOrMake(meshes, {design.designID, face}, [&] {
        // If ReadGeometry has been here before, the triangles are in memory and just the vertex
        // buffer is left to make.
        const DesignGeometries::Face* read = geometries->GetFace(design, face);
        return read ? CreateBrickVertexBuffer(*render, *read->geometry, false) : nullptr;
    });
}

const BrickGeometry* SceneResources::GetFlexGeometry(const Primitive& design, unsigned face) {
    const DesignGeometries::Face* read = IsFlexible(design) ? geometries->GetFace(design, face) : nullptr;
    return read ? read->geometry.Get() : nullptr;
}

// Both halves have been asked for by the time this runs, so a missing material doesn't keep the
// buffer from being made and kept.
static RefPointer<SingleMesh> Combine(Material* material, VertexBuffer* buffer) {
    return material && buffer ? new SingleMesh(material, buffer) : nullptr;
}

RefPointer<SingleMesh> SceneResources::CreatePartMesh(const Primitive& design, unsigned face, unsigned material,
                                                      MaterialSet set) {
    return Combine(GetMaterial(material, set), GetPartMesh(design, face));
}

RefPointer<SingleMesh> SceneResources::CreateDecorationMesh(const Primitive& design, unsigned face,
                                                            unsigned decoration) {
    return Combine(GetDecalMaterial(decoration), GetDecorationMesh(design, face));
}

// A number in the request may stand for a design of several parts or for a single part. For a
// design with two parts of 1 and 3 faces the visitor is called four times, with faces 0, then 0 to
// 2. An empty request answers true without a call.
bool SceneResources::ForEachFace(const LazyLoadData& request, const FaceVisitor& visit) const {
    const auto visitPart = [&](unsigned number) {
        const Primitive* design = database->GetPrimitive(number);
        for (unsigned face = 0; design && face < DesignGeometries::CountFaces(*design); ++face)
            if (!visit(*design, face))
                return false;
        // An unknown design skips the loop above and ends here with false, which stops the whole
        // walk.
        return design != nullptr;
    };
    return std::ranges::all_of(request.designs, [&](unsigned number) {
        const auto* parts = database->GetPartsOf(number);
        // Without a list of parts the number itself is looked up as the part.
        return parts ? std::ranges::all_of(*parts, visitPart, &KnownDesigns::Part::designID) : visitPart(number);
    });
}

// It must test the same things that LoadAll makes, or a request would count as complete too early
// or never.
bool SceneResources::IsLazyLoadComplete(const LazyLoadData& request) const {
    const auto hasMesh = [&](const Primitive& design, unsigned face) {
        // A flexible part gets no buffer from GetPartMesh, so looking for one in the map would
        // keep its request waiting; that its geometry has been read is enough.
        return IsFlexible(design) ? geometries->HasRead(design, face) : meshes.Contains(Pair{design.designID, face});
    };
    const auto hasMaterial = [&](unsigned number) { return materials->HasMaterial(number, request.materialSet); };
    const auto hasTexture = [&](unsigned number) { return materials->HasDecorationTexture(number); };
    return ForEachFace(request, hasMesh) && std::ranges::all_of(request.materials, hasMaterial) &&
           std::ranges::all_of(request.decorations, hasTexture);
}

// Faces come first, then materials, textures and the callback. The first failure skips all that
// follows, the callback included, but what was made before it stays in the caches. With a
// callback, its answer is the result.
bool SceneResources::LoadAll(const LazyLoadData& request) {
    const auto loadMesh = [&](const Primitive& design, unsigned face) {
        // A stiff design is settled by the first call, a flexible one by the second. For a stiff
        // design whose buffer fails, the second is null as well, so the failure isn't hidden.
        return GetPartMesh(design, face) || GetFlexGeometry(design, face);
    };
    const auto loadMaterial = [&](unsigned number) { return GetMaterial(number, request.materialSet) != nullptr; };
    const auto loadTexture = [&](unsigned number) { return GetDecorationTexture(number) != nullptr; };
    return ForEachFace(request, loadMesh) && std::ranges::all_of(request.materials, loadMaterial) &&
           std::ranges::all_of(request.decorations, loadTexture) &&
           (!request.callback || LazyLoader::FireCallback(request));
}

// It uses just the database and the geometries, not the renderer, the materials or the map of
// buffers, which belong to the main thread.
void SceneResources::ReadGeometry(const LazyLoadData& request) const {
    ForEachFace(request, [&](const Primitive& design, unsigned face) {
        geometries->GetFace(design, face);
        // True even if the face couldn't be read, so that the remaining ones still are. An unknown
        // design ends the walk all the same.
        return true;
    });
}
}
