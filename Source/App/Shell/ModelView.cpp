/*
 * Shows a scene in an OpenGL window and lets the mouse turn and zoom the camera. A watch on the
 * scene marks the meshes as old and invalidates the window at each change; the next Draw has
 * CollectMeshes build them anew. Rigid parts are gathered by material and by decoration and merged
 * into vertex buffers, while flexible ones get their own. Materials, decals and faces stay in maps
 * between rebuilds, so that only the merged geometry is made again.
 */
#include "App/Shell/ModelView.h"
#include "Catalogue/BrickGeometry.h"
#include "Catalogue/Primitive.h"
#include "Model/Brick.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Platform/Key.h"
#include "Platform/OpenGLWindow.h"
#include "Render/BrickVertexBuffer.h"
#include "Render/Render.h"
#include "Render/SingleMesh.h"
#include "Render/SkinnedVertexBuffer.h"
#include "Render/Texture.h"

namespace PLOQ {
// Asks for a new picture whenever the scene changes.
class ModelView::SceneWatch : public SceneObserver {
public:
    explicit SceneWatch(ModelView& watching) : view(watching) {}
    void OnTransformsChanged() override { DrawAnew(); }
    void OnContentChanged() override { DrawAnew(); }

private:
    // Only sets a mark, so that many changes before the next paint cost a single rebuild.
    void DrawAnew() {
        view.meshesAreOld = true;
        view.window.Invalidate();
    }

    ModelView& view;
};

ModelView::ModelView(OpenGLWindow& shownIn, Render& renderer, const RefPointer<BrickDatabase>& catalogue,
                     const RefPointer<Directory>& shaders)
    : window(shownIn), render(&renderer), database(catalogue), brickMaterials(renderer, shaders),
      camera(new Camera(0.5f, 2000, 50, 1500, Camera::Mode::Orbit)), queue(renderer, 2000),
      watch(new SceneWatch(*this)) {
    camera->SetViewportSize(window.GetClientSize().x, window.GetClientSize().y);
}

// SceneWatch is complete only in this file, so the destructor that lets go of it has to be defined
// here.
ModelView::~ModelView() = default;

void ModelView::SetScene(const RefPointer<Scene>& shown) {
    scene = shown;
    watch->SetSubject(scene.Get());
    meshesAreOld = true;
    FrameScene();
    window.Invalidate();
}

void ModelView::FrameScene() {
    if (!scene || scene->IsEmpty())
        return;
    const BoundingBox box = scene->GetBoundingBox(Element::Bounds::Exact);
    const Vector3 center = box.Center();
    // From the front, a little from the right and from above.
    camera->LookAt(center + Vector3(0.55f, 0.45f, 1) * box.Size().Length(), center, {0, 1, 0});
    // Spheres instead of bare points leave a border around the model: with a diagonal of 100 each
    // has a radius of 3.
    const float margin = 0.03f * box.Size().Length();
    BasicArray<Sphere> corners;
    // The bits of i choose the corner, one for each axis: 0 is the minimum of all three, and 5
    // takes the maximum of x and z with the minimum of y.
    for (int i = 0; i < 8; ++i)
        corners.PushBack({
            {i & 1 ? box.maximum.x : box.minimum.x, i & 2 ? box.maximum.y : box.minimum.y,
             i & 4 ? box.maximum.z : box.minimum.z},
            margin
        });
    camera->ZoomToFit(center, corners, window.GetClientSize().x, window.GetClientSize().y);
    camera->UpdateViewMatrix();
}

RefPointer<Material> ModelView::GetMaterial(unsigned material) {
    const auto [place, isNew] = materials.try_emplace(material);
    if (isNew)
        place->second = brickMaterials.Create(database->GetMaterials(), material, BrickMaterials::Use::Scene);
    return place->second;
}

RefPointer<Material> ModelView::GetDecal(unsigned decoration) {
    // A decoration without a path or texture stays in the map as null. It isn't tried again, and
    // AddBatches passes over it.
    const auto [place, isNew] = decals.try_emplace(decoration);
    Texture::LoadArgs2D picture;
    if (isNew && database->GetDecorationPath(decoration, picture.path)) {
        picture.mipmapMode = Texture::MipmapMode::Mipmaps;
        picture.wrapMode = Texture::WrapMode::ClampToEdge;
        if (const RefPointer<Texture> texture = render->CreateTexture(picture))
            place->second = brickMaterials.CreateDecal(texture.Get());
    }
    return place->second;
}

const BasicArray<CachedFaceGeometry>& ModelView::GetFaces(const Primitive& design) {
    const auto [place, isNew] = faces.try_emplace(design.designID);
    if (isNew)
        for (unsigned face = 0; face < design.faceCount; ++face) {
            // Face 0 has the geometry of the material, the faces after it that of the decorations.
            RefPointer<BrickGeometry> geometry = face == 0 ? database->QueryMaterialGeometry(design, 0)
                                                           : database->QueryDecorationFaceGeometry(design, face, 0);
            // Every face needs an entry, even an empty one, because the list is indexed by face
            // number.
            place->second.PushBack({geometry ? geometry : new BrickGeometry, {}});
        }
    return place->second;
}

// Everything of one material is one mesh, so that even a large model is drawn quickly.
void ModelView::CollectMeshes() {
    meshesAreOld = false;
    meshes.Clear();
    if (!scene)
        return;
    ElementPatches patches;
    for (const auto& brick : scene->GetBricks())
        for (const auto& part : brick->GetParts()) {
            // A flexible part has a transform for each element, so it can't join patches that are
            // placed by a single one. A hidden one does go on to the patches, which are told that
            // it is hidden.
            if (part->IsFlexible() && !part->IsHidden()) {
                AddFlexiblePart(*part);
                continue;
            }
            // Called for its effect: it puts the faces of this design into the map that the next
            // call is given.
            GetFaces(part->GetPrimitive());
            CollectElementPatches(faces, {part.Get(), part->IsHidden(), {}}, AllPieces,
                                  part->GetElements().Front()->GetWorldTransform(), patches);
        }
    AddBatches(patches.byMaterial, false);
    AddBatches(patches.byDecoration, true);
}

void ModelView::AddBatches(const BasicMap<unsigned, PatchBatch>& batches, bool areDecals) {
    BrickGeometry merged;
    const auto add = [&](const PatchBatch& batch, Material& material) {
        MergePatches(batch, merged);
        // The first patch stands for the place of the whole batch. That is exact for a batch of
        // one, and rough for a merged one.
        AddMesh(CreateBrickVertexBuffer(*render, merged, false), material,
                batch.patches.Front().placement.GetPosition());
    };
    for (const auto& [number, batch] : batches) {
        const RefPointer<Material> material = areDecals ? GetDecal(number) : GetMaterial(number);
        if (!material || batch.patches.IsEmpty())
            continue;
        // Opaque surfaces can be merged whatever their order, since the depth test settles for
        // each pixel which one is in front.
        if (material->IsOpaque() || material->IsDecal()) {
            add(batch, *material);
            continue;
        }
        // One by one, to be drawn from the farthest to the nearest.
        for (const GeometryPatch& patch : batch.patches) {
            // A batch of one goes the same way as a merged one, but gets a distance of its own for
            // the sorting.
            PatchBatch single;
            single.Add(patch);
            add(single, *material);
        }
    }
}

void ModelView::AddFlexiblePart(const Part& part) {
    BasicArray<Matrix3D> bones;
    // One bone for each element, in the order of the elements.
    for (const auto& element : part.GetElements())
        bones.PushBack(element->GetWorldTransform());
    const BasicArray<CachedFaceGeometry>& partFaces = GetFaces(part.GetPrimitive());
    // Faces may differ in material, so each becomes a mesh of its own over the same bones. One
    // without a material is left out.
    for (unsigned face = 0; face < partFaces.Size(); ++face)
        if (const RefPointer<Material> material = GetMaterial(part.GetMaterial(face)))
            AddMesh(CreateFlexibleElementVertexBuffer(*render, part.GetPrimitive(), *partFaces[face].geometry, bones),
                    *material, bones.Front().GetPosition());
}

// A null buffer adds nothing, so callers can pass on what they were given without a test.
void ModelView::AddMesh(const RefPointer<VertexBuffer>& geometry, Material& material, const Vector3& center) {
    if (geometry)
        meshes.PushBack({RefPointer<Mesh>(new SingleMesh(&material, geometry.Get())), center});
}

void ModelView::SetLights() {
    // They stand with the camera: one behind the left shoulder, and a weaker one on the other side.
    render->SetViewMatrix(Matrix3D::Identity());
    Light key, fill;
    key.direction = {-0.4f, 0.7f, 0.6f};
    key.diffuse = key.specular = Color::White();
    key.ambient = Color::White();
    fill.direction = {0.8f, 0.1f, 0.6f};
    fill.diffuse = Color(0.35f, 0.35f, 0.38f, 1);
    fill.specular = Color(0.2f, 0.2f, 0.2f, 1);
    fill.ambient = Color::Black();
    render->SetLight(&key, 0);
    render->SetLight(&fill, 1);
}

void ModelView::Draw() {
    // Done before the frame begins. If BeginFrame then refuses, the meshes are kept for the next
    // paint.
    if (meshesAreOld)
        CollectMeshes();
    if (!render->BeginFrame())
        return;
    render->SetRenderTarget(nullptr);
    render->SetViewport(Rect(render->GetWindowSize()));
    render->SetClearColor(Color(0.80f, 0.85f, 0.90f, 1));
    render->Clear(Render::ColorBuffer | Render::DepthBuffer);
    render->SetProjectionMatrix(camera->GetProjectionMatrix());
    SetLights();
    // Has to come after SetLights, which leaves the identity as the view matrix.
    render->SetViewMatrix(camera->GetViewMatrix());
    render->EnableDepthTest(true);
    render->SetDepthWrite(true);
    render->SetCullMode(CullMode::Back);
    queue.Clear();
    // The meshes were built from world transforms, so they are drawn with the identity. The
    // distance is taken anew for each picture, because the camera may have moved since they were
    // built.
    for (const DrawnMesh& drawn : meshes)
        queue.Add(drawn.mesh.Get(), Matrix3D::Identity(), Vector3::Distance(drawn.center, camera->GetPosition()), 0, 1);
    queue.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
    render->EndFrame();
    render->Present();
}

void ModelView::MouseButtonDown(const Vector2& position, int button) {
    // Another button neither starts a turn nor ends one that is under way.
    isTurning |= button == RightButton;
    // Without this the first move would turn the camera by the whole way since the last known
    // position.
    lastMouse = position;
}

void ModelView::MouseButtonUp(const Vector2&, int button) {
    isTurning &= button != RightButton;
}

void ModelView::MouseMoved(const Vector2& position) {
    // A drag of 100 pixels turns by one radian, about 57 degrees.
    constexpr float radiansPerPixel = 0.01f;
    if (isTurning) {
        // The two differences have opposite signs: from x 100 to 130 Rotate gets -0.3, while the
        // same way down gives Tilt 0.3.
        camera->Rotate((lastMouse.x - position.x) * radiansPerPixel);
        camera->Tilt((position.y - lastMouse.y) * radiansPerPixel);
        window.Invalidate();
    }
    lastMouse = position;
}

// The step follows the present distance to the target, so it gets finer close by: with a delta of
// 1 it is 20 at a distance of 200, but 5 at 50.
void ModelView::MouseWheel(int, float delta) {
    // A tenth of the way for each notch.
    camera->Zoom(Vector3::Distance(camera->GetPosition(), camera->GetTarget()) * 0.1f * delta);
    window.Invalidate();
}

void ModelView::WindowResized(const Vector2&, const Vector2& clientSize) {
    camera->SetViewportSize(clientSize.x, clientSize.y);
    window.Invalidate();
}

void ModelView::WindowPaint(const Rect&) {
    Draw();
}
}
