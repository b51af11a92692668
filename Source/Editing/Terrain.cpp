/*
 * Turns a picture into ground that is both seen and collided with. ReadHeightMap makes heights of
 * the pixels; from these the physics builds a height field and BuildSurface a triangle mesh, and
 * LoadTerrain adds the two to the scenery as one element. Both shapes share the heights and
 * SampleSize, so a change to one has to be made to the other as well, or bricks would not rest on
 * the ground that is seen.
 */
#include "Editing/Terrain.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/Scenery.h"
#include "Model/Scene.h"
#include "Render/BitmapCodec.h"
#include "Render/ImageFile.h"
#include "Render/Render.h"
#include "Render/SingleMesh.h"
#include "Render/TexturedMaterial.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"

namespace PLOQ {
namespace {
struct HeightMap {
    int width = 0, depth = 0;
    BasicArray<float> heights; // row by row
};
}

// From one sample to the next, and from one grey to the next.
static const Vector3 SampleSize(0.65f, 0.2f, 0.65f);

static bool ReadHeightMap(const Path& path, HeightMap& map) {
    const RefPointer<BitmapCodec> codec = OpenImageCodec(path);
    const BitmapCodec::Header* header = codec ? codec->GetHeader() : nullptr;
    // One square of ground needs two samples each way. The upper limit also keeps the byte count
    // in range: 4096 * 4096 * 3 is 50,331,648, which fits into 32 bits.
    const auto isSide = [](unsigned pixels) { return pixels >= 2 && pixels <= 4096; };
    if (!header || !isSide(header->width) || !isSide(header->height))
        return false;
    constexpr unsigned pixelBytes = 3;
    BasicArray<std::uint8_t> pixels;
    pixels.Resize(header->width * header->height * pixelBytes);
    if (!codec->Decode({.width = header->width,
                        .height = header->height,
                        .pixelFormat = PixelFormats::RGB,
                        .byteSize = pixels.Size(),
                        .pitch = static_cast<int>(header->width * pixelBytes),
                        .pixels = pixels.Data()}))
        return false;
    map.width = static_cast<int>(header->width);
    map.depth = static_cast<int>(header->height);
    // Reads the first byte of each pixel and passes over the other two, since in a grey picture
    // all three are alike. With the 0.2 of SampleSize, 127 ends up at 0, 255 at 25.6 and 0 at
    // -25.4.
    for (unsigned i = 0; i < pixels.Size(); i += pixelBytes)
        map.heights.PushBack(pixels[i] - 127.0f);
    return true;
}

static RefPointer<VertexBuffer> BuildSurface(Render& render, const HeightMap& map) {
    BasicArray<Vector3> positions, normals;
    BasicArray<Vector2> textureCoordinates;
    BasicArray<int> indices;
    for (int z = 0; z < map.depth; ++z)
        for (int x = 0; x < map.width; ++x) {
            // `behind` is the neighbour in the next row. The last row and the last column begin no
            // square, so a map of 3 by 3 samples gives 4 squares, 8 triangles and 24 indices.
            const int i = z * map.width + x, behind = i + map.width;
            positions.PushBack({x * SampleSize.x, map.heights[i] * SampleSize.y, z * SampleSize.z});
            textureCoordinates.PushBack({2.0f * x / map.width, 2.0f * z / map.depth});
            if (x + 1 < map.width && z + 1 < map.depth)
                for (const int corner : {i, behind, i + 1, i + 1, behind, behind + 1})
                    indices.PushBack(corner);
        }
    normals.Resize(positions.Size());
    for (const int* corners = indices.begin(); corners != indices.end(); corners += 3) {
        const Vector3& first = positions[corners[0]];
        // The corners are ordered so that the normal points upwards on any slope, in both
        // triangles of a square. Normalising it before it is added gives each triangle the same
        // weight at its corners, whatever its area.
        Vector3 normal = Vector3::Cross(positions[corners[1]] - first, positions[corners[2]] - first);
        normal.Normalize();
        for (int i = 0; i < 3; ++i)
            normals[corners[i]] += normal;
    }
    for (Vector3& normal : normals)
        normal.Normalize();

    VertexBuffer::CreateArgs arguments(positions.Size(), indices.Size());
    arguments.withNormals = true;
    arguments.texCoordDims = {2};
    const RefPointer<VertexBuffer> buffer = render.CreateVertexBuffer(arguments);
    if (!buffer)
        return nullptr;
    buffer->SetPositionsRaw(positions.Data(), 0, positions.Size(), 0);
    buffer->SetNormalsRaw(normals.Data(), 0, normals.Size());
    buffer->SetTexCoordsRaw(textureCoordinates.Data(), 0);
    buffer->SetIndices(indices.Data(), 0, indices.Size(), 0);
    return buffer;
}

bool LoadTerrain(BrickConnectSceneControl& control, const Path& heightMap, Texture& texture,
                 const Matrix3D& placement) {
    HeightMap map;
    if (!ReadHeightMap(heightMap, map))
        return false;
    BrickPhysics& physics = control.GetScene().GetPhysics();
    const PhysicsPlacedConfiguredGeometry field{
        physics.CreateGeometrySampledHeightField(map.depth, map.width, SampleSize, false, map.heights), {}};
    const RefPointer<PhysicsSceneryElement> ground =
        field.geometry ? physics.CreateSceneryElement(&field, 1, {}) : nullptr;
    // Both halves are made before either is added, so a failure of one leaves the scenery as it
    // was.
    const RefPointer<VertexBuffer> surface = BuildSurface(control.GetRender(), map);
    if (!ground || !surface)
        return false;
    const Color dim(0.1f, 0.1f, 0.1f, 1);
    Material* material = new TexturedMaterial({Color::White(), dim, dim, Color::Black(), 0.5f}, &texture);
    control.GetScenery().AddSceneryElement(*ground, placement, PhysicsScene::Target,
                                           {{new SingleMesh(material, surface.Get()), {}}});
    return true;
}

bool LoadPreferredTerrain(BrickConnectSceneControl& control) {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    const RefPointer<Directory> assets = GetStandardDirectory(StandardDirectoryKind::Assets);
    String heightMap, picture;
    if (!assets || !preferences->GetString("TerrainHeightMap", heightMap) ||
        !preferences->GetString("TerrainTexture", picture))
        return false;
    Texture::LoadArgs2D arguments(Path(picture, assets));
    // Ground reaches far into the distance, where a texture without smaller levels would flicker.
    arguments.mipmapMode = Texture::MipmapMode::Mipmaps;
    const RefPointer<Texture> texture = control.GetRender().CreateTexture(arguments);
    // The texture is tested first, since LoadTerrain takes a reference and can't be given null.
    return texture && LoadTerrain(control, Path(heightMap, assets), *texture, Matrix3D::Identity());
}
}
