#pragma once
#include "Catalogue/MaterialManual.h"
#include "Foundation/Containers.h"
#include "View/LazyLoader.h"
#include <memory>

namespace PLOQ {
class BrickConnect;
class BrickDatabase;
class BrickGeometry;
class BrickPhysics;
class DesignGeometries;
class Material;
class MaterialCache;
class Primitive;
class Render;
class SingleMesh;
class Texture;
class VertexBuffer;

// All that bricks are made of and drawn with: the catalogue, the BrickConnect, the renderer, and every material and
// mesh, each kept once from its first use on. The program has one, and everything that draws bricks points to it.
//
//     RefPointer<SceneResources> resources(new SceneResources);
//     if (resources->Initialise(render, database, physics))
//         resources->CreatePartMesh(design, 0, 21, MaterialSet::Scene);
//
// Whatever can't be made is answered with null and tried again the next time. Main thread only, unless said.
class SceneResources : public virtual Object {
public:
    SceneResources();
    ~SceneResources() override;

    // The database has loaded its designs. False when the folders of the shaders are missing, or the renderer fails.
    [[nodiscard]] bool Initialise(Render& renderer, BrickDatabase& catalogue, BrickPhysics& physics);

    Render& GetRender() const { return *render; }
    BrickDatabase& GetDatabase() const { return *database; }
    // Its bricks are QMZBricks.
    BrickConnect& GetBrickConnect() const { return *brickConnect; }

    // Red, green and blue from the origin to 1 on each axis.
    SingleMesh* GetAxesMesh() const { return axesMesh.Get(); }
    // The edges of the cube from (0, 0, 0) to (1, 1, 1): see MakeBoundingBoxTransform.
    SingleMesh* GetYellowBoxMesh() const { return yellowBoxMesh.Get(); }
    SingleMesh* GetCyanBoxMesh() const { return cyanBoxMesh.Get(); }
    // These three are there before Initialise, and are not for the meshes of bricks.
    Material* GetSilhouetteMaterial() const { return silhouetteMaterial.Get(); }
    Material* GetOutlineMaterial() const { return outlineMaterial.Get(); }
    Material* GetDefaultMaterial() const { return defaultMaterial.Get(); }

    // The materials of bricks. Equal colours under two numbers are one material.
    Material* GetMaterial(unsigned material, MaterialSet set);
    // Colours that the catalogue doesn't have, with a shader where the set has them.
    Material* GetMaterial(const MaterialColors& colors, MaterialSet set);
    // Without a shader, which won't do for round edges.
    Material* GetColoredMaterial(const MaterialColors& colors);
    Material* GetShinyMaterial(MaterialManual::MaterialType type, const MaterialColors& colors, MaterialSet set);
    Material* GetDecalMaterial(unsigned decoration);
    Texture* GetDecorationTexture(unsigned decoration);
    RefPointer<Material> CreateWireframeMaterial() const;

    // Face 0 is the body. Null for a flexible design.
    VertexBuffer* GetPartMesh(const Primitive& design, unsigned face);
    // The same for any design; a flexible one lies straight.
    VertexBuffer* GetDecorationMesh(const Primitive& design, unsigned face);
    // Null for a stiff design.
    const BrickGeometry* GetFlexGeometry(const Primitive& design, unsigned face);
    RefPointer<SingleMesh> CreatePartMesh(const Primitive& design, unsigned face, unsigned material, MaterialSet set);
    RefPointer<SingleMesh> CreateDecorationMesh(const Primitive& design, unsigned face, unsigned decoration);
    // The triangles in the program's memory. Any thread may ask them.
    DesignGeometries& GetGeometries() const { return *geometries; }

    // Calls the request's callback during a later update, the newest request first, and answers a number for it. When
    // all is at hand it is called at once, and the answer is 0.
    unsigned RequestLazyLoad(const LazyLoadData& request) { return lazyLoader->Request(request); }
    // Its callback is not called.
    void CancelLazyLoad(unsigned id) { lazyLoader->Cancel(id); }
    // Whether all is at hand. It loads nothing.
    bool IsLazyLoadComplete(const LazyLoadData& request) const;
    // Loads all of it now, then calls the callback. False at the first thing that can't be made.
    [[nodiscard]] bool LoadAll(const LazyLoadData& request);
    // Any thread: reads the files of the designs, so that the main thread has less to do.
    void ReadGeometry(const LazyLoadData& request) const;

private:
    using FaceVisitor = std::function<bool(const Primitive& design, unsigned face)>;
    // Of all parts. It stops, and answers false, at a design that is unknown and when the visitor answers false.
    bool ForEachFace(const LazyLoadData& request, const FaceVisitor& visit) const;

    RefPointer<Render> render;
    RefPointer<BrickDatabase> database;
    RefPointer<BrickConnect> brickConnect;
    const RefPointer<Material> silhouetteMaterial, outlineMaterial, defaultMaterial;
    RefPointer<SingleMesh> axesMesh, yellowBoxMesh, cyanBoxMesh;
    std::unique_ptr<MaterialCache> materials;
    std::unique_ptr<DesignGeometries> geometries;
    // By design and face.
    BasicMap<Pair<unsigned, unsigned>, RefPointer<VertexBuffer>> meshes;
    const RefPointer<LazyLoader> lazyLoader;
};
}
