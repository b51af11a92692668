/*
 * Shows six pictures on a cube around the eye. Scan lists the folders and drops those at the front
 * until one can be shown; Next and Select then move within that list. All of them go through Show,
 * which loads the pictures, builds the faces the first time and replaces only their materials
 * later. Render queues the faces at the place of the eye and draws them at once.
 */
#include "Render/Skybox.h"
#include "Foundation/FourCharacterCode.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "Render/TexturedMaterial.h"

namespace PLOQ {
static constexpr unsigned FaceCount = 6;

// Of each face, from the lower right corner of its picture on.
static const Vector3 Corners[FaceCount][4] = {
    {{1, -1, -1}, {1, 1, -1}, {-1, 1, -1}, {-1, -1, -1}}, {{-1, -1, 1}, {-1, 1, 1}, {1, 1, 1}, {1, -1, 1}},
    {{-1, -1, -1}, {-1, 1, -1}, {-1, 1, 1}, {-1, -1, 1}}, {{1, -1, 1}, {1, 1, 1}, {1, 1, -1}, {1, -1, -1}},
    {{1, 1, -1}, {1, 1, 1}, {-1, 1, 1}, {-1, 1, -1}},     {{1, -1, 1}, {1, -1, -1}, {-1, -1, -1}, {-1, -1, 1}},
};

// `class` is needed because within Skybox the name Render means the method, not the renderer.
Skybox::Skybox(class Render& renderer, Directory& rootFolder) : render(renderer), root(&rootFolder) {}
Skybox::~Skybox() = default;

String Skybox::GetName() const {
    return current < folders.Size() ? folders[current] : String();
}

static RefPointer<Texture> LoadTexture(Render& render, Directory& folder, const String& name) {
    Texture::LoadArgs2D args(Path(name, &folder));
    // Without clamping, filtering at the border would mix in the opposite edge of the picture and
    // the edges of the cube would show.
    args.wrapMode = Texture::WrapMode::ClampToEdge;
    return render.CreateTexture(args);
}

bool Skybox::LoadTextures(BasicArray<RefPointer<Texture>>& textures, const String& folderName) {
    const RefPointer<Directory> folder = root->OpenDirectory(folderName);
    if (!folder)
        return false;
    BasicSet<Descriptor> files;
    folder->Find("*", files);
    for (const Descriptor& file : files)
        if (!file.name.IsEmpty() && file.name[0] >= '1' && file.name[0] <= '6')
            if (const RefPointer<Texture> texture = LoadTexture(render, *folder, file.name))
                textures.PushBack(texture);
    // Pictures that fail to load aren't added, and a seventh counts too, so either makes the
    // folder unusable. The order in the array decides which face gets which picture.
    return textures.Size() == FaceCount;
}

bool Skybox::BuildBox() {
    faces.Clear();
    // As a strip this gives the triangles 0, 1, 3 and 1, 3, 2, which together fill the square.
    const int indices[] = {0, 1, 3, 2};
    // In the order of the corners, not of the indices: lower right, upper right, upper left, lower
    // left, with v growing downwards.
    const Vector2 textureCoordinates[] = {{1, 1}, {1, 0}, {0, 0}, {0, 1}};
    for (const auto& corners : Corners) {
        VertexBuffer::CreateArgs args(4, 4);
        args.texCoordDims = {2};
        const RefPointer<VertexBuffer> buffer = render.CreateVertexBuffer(args);
        if (!buffer) {
            // Drops the faces already made, because Show takes any face at all as a sign that all
            // six are there.
            faces.Clear();
            return false;
        }
        buffer->SetPrimitiveType(PrimitiveType::TriangleStrip);
        buffer->SetPositionsRaw(corners, 0, 4, 0);
        buffer->SetIndices(indices, 0, 4, 0);
        buffer->SetTexCoordsRaw(textureCoordinates, 0);
        faces.PushBack(new SingleMesh(nullptr, buffer.Get()));
    }
    return true;
}

bool Skybox::Show(unsigned folder) {
    BasicArray<RefPointer<Texture>> textures;
    // `folder` must be a valid index. Everything that can fail happens here, before a material or
    // `current` changes, so after a failure the old pictures stay.
    if (!LoadTextures(textures, folders[folder]) || (faces.IsEmpty() && !BuildBox()))
        return false;
    // As bright as the pictures are, in any light.
    const MaterialColors colors{Color::White(), Color::White(), Color::White(), Color::White(), 0};
    for (unsigned face = 0; face < FaceCount; ++face)
        faces[face]->SetMaterial(new TexturedSkyboxMaterial(colors, textures[face].Get()));
    current = folder;
    return true;
}

bool Skybox::Scan() {
    folders.Clear();
    BasicSet<Descriptor> entries;
    root->Find("*", entries);
    for (const Descriptor& entry : entries)
        if (entry.attributes.directory)
            folders.PushBack(entry.name);
    // Show(0) also sets `current` to 0. If the first of three folders is unusable, it is erased
    // and the second becomes number 0. Unusable ones further back stay in the list.
    while (!folders.IsEmpty() && !Show(0))
        folders.Erase(folders.begin());
    return !folders.IsEmpty();
}

void Skybox::Next() {
    // Tries each other folder once and wraps around: with three folders and the last one current,
    // 0 and then 1. With one folder or none the loop doesn't run, so nothing is divided by zero.
    for (unsigned step = 1; step < folders.Size(); ++step)
        if (Show((current + step) % folders.Size()))
            return;
}

bool Skybox::Select(const String& folderName) {
    const String* found = folders.Find(folderName);
    if (found == folders.end())
        return false;
    const unsigned folder = static_cast<unsigned>(found - folders.begin());
    // The current folder counts as found without loading its pictures again.
    return folder == current || Show(folder);
}

void Skybox::Render() {
    Matrix3D place, eye;
    // The inverse of the view matrix holds the position of the eye. Only this is taken, not the
    // rotation, so the landscape stays still while the eye turns.
    if (eye.Invert(render.GetViewMatrix()))
        place.SetTranslation(eye.GetPosition());
    RenderQueue* queue = render.GetRenderQueue(FourCharacterCode("skyb"));
    for (const RefPointer<SingleMesh>& face : faces)
        queue->Add(face.Get(), place, 0, 0, 1);
    queue->Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
    // Otherwise the faces of this frame would be drawn again with those of the next.
    queue->Clear();
}
}
