#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Model/SceneObserver.h"
#include "Platform/WindowObserver.h"
#include "Render/BrickMaterials.h"
#include "Render/Camera.h"
#include "Render/GeometryPatch.h"
#include "Render/RenderQueue.h"

namespace PLOQ {
class OpenGLWindow;
class Part;
class Primitive;
class Texture;
class VertexBuffer;

// Shows a scene in the whole window. The right mouse button turns it, the wheel comes nearer. It draws when something
// has changed, and knows nothing of editing.
class ModelView : public WindowObserver {
public:
    ModelView(OpenGLWindow& shownIn, Render& renderer, const RefPointer<BrickDatabase>& catalogue,
              const RefPointer<Directory>& shaders);
    ~ModelView() override;

    // Null shows an empty room. The camera goes to where the whole scene can be seen well.
    void SetScene(const RefPointer<Scene>& shown);
    void Draw();

    void MouseButtonDown(const Vector2& position, int button) override;
    void MouseButtonUp(const Vector2& position, int button) override;
    void MouseMoved(const Vector2& position) override;
    void MouseWheel(int axis, float delta) override;
    void WindowResized(const Vector2& windowSize, const Vector2& clientSize) override;
    void WindowPaint(const Rect& outdated) override;

private:
    class SceneWatch;
    struct DrawnMesh {
        RefPointer<Mesh> mesh;
        Vector3 center;
    };

    void CollectMeshes();
    void AddFlexiblePart(const Part& part);
    void AddBatches(const BasicMap<unsigned, PatchBatch>& batches, bool areDecals);
    void AddMesh(const RefPointer<VertexBuffer>& geometry, Material& material, const Vector3& center);
    void FrameScene();
    void SetLights();
    // Null where there is none.
    RefPointer<Material> GetMaterial(unsigned material);
    RefPointer<Material> GetDecal(unsigned decoration);
    const BasicArray<CachedFaceGeometry>& GetFaces(const Primitive& design);

    OpenGLWindow& window;
    const RefPointer<Render> render;
    const RefPointer<BrickDatabase> database;
    const BrickMaterials brickMaterials;
    const RefPointer<Camera> camera;
    RenderQueue queue;
    RefPointer<Scene> scene;
    const RefPointer<SceneWatch> watch;
    BasicArray<DrawnMesh> meshes;
    bool meshesAreOld = true;
    bool isTurning = false;
    Vector2 lastMouse;

    // Filled as things are needed.
    BasicMap<unsigned, RefPointer<Material>> materials, decals;
    GeometryCache faces;
};
}
