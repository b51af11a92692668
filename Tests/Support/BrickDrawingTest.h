/*
 * Gathers bricks as meshes with their places and draws them together through the renderer's queue
 * 0. The constructor readies database, assets, camera and three lights; AddBrick turns a design
 * into meshes and appends them to `scene`; QueueScene hands lights, camera and meshes to the
 * renderer, and DrawScene puts a frame around that and returns the pixels. Bricks have to be added
 * before DrawScene. `scene` keeps them, so a second call draws them again.
 */
#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/BrickGeometry.h"
#include "Catalogue/Primitive.h"
#include "Foundation/StandardFolders.h"
#include "Platform/Platform.h"
#include "Render/BrickMaterials.h"
#include "Render/BrickVertexBuffer.h"
#include "Render/Camera.h"
#include "Render/RenderQueue.h"
#include "Render/SingleMesh.h"
#include "Support/DrawingTest.h"

namespace PLOQ {
// A test that draws bricks of the catalogue, in the light that scenes have:
//
//     AddBrick({1009, 21, {0, 0, 0}});    // a red 2 x 4
//     DrawScene();
//     EXPECT_TRUE(MatchesPicture(ReadPicture(), "RedBrick"));
class BrickDrawingTest : public DrawingTest {
protected:
    struct TestBrick {
        unsigned design, material;
        // In knobs, low bodies and knobs.
        Vector3 place;
        // Goes on all faces from 1 up alike; face 0 never gets it.
        unsigned decoration = 0;
    };
    struct PlacedMesh {
        RefPointer<SingleMesh> mesh;
        Matrix3D place;
    };

    explicit BrickDrawingTest(int samplesPerPixel = 0)
        : DrawingTest(samplesPerPixel), camera(0.9f, 1500, 80, 1400, Camera::Mode::Orbit) {
        // A static switch that outlives the test, so the destructor turns it off again for
        // whatever runs next.
        BrickGeometry::SetLoadRoundEdgeData(true);
        // The folder of the program lies beside these.
        const String home = Platform::NativeToStoragePath(GetStandardFolder(StandardDirectoryKind::App)) + "/..";
        assets = RootDirectory::Get()->OpenDirectory(home + "/Assets");
        // Loaded by the first test alone and shared by the later ones. If loading fails, only that
        // first test reports it.
        static const RefPointer<BrickDatabase> loaded = [&] {
            RefPointer<BrickDatabase> made(new BrickDatabase(*RootDirectory::Get()->OpenDirectory(home + "/db")));
            EXPECT_TRUE(made->LoadPrimitives(BrickDatabase::KeepDirectories, false));
            return made;
        }();
        database = loaded;
        constexpr float brightness[] = {0.7f, 0.65f, 0.3f};
        const Vector3 directions[] = {{1.01f, 1.01f, 1.01f}, {-1.01f, 1.01f, -1.01f}, {0.501f, -1.01f, -1.01f}};
        // The index runs through `lights`, `brightness` and `directions` together: one more light
        // needs an entry in each.
        for (unsigned i = 0; i < std::size(lights); ++i) {
            lights[i].diffuse = lights[i].specular = Color(brightness[i], brightness[i], brightness[i], 1);
            lights[i].direction = directions[i];
        }
        // The same size as the viewport that BeginPicture sets, so that the proportions are right.
        camera.SetViewportSize(Width, Height);
        camera.LookAt({8, 7.5f, 12}, {1.2f, 0.8f, 0.9f}, {0, 1, 0});
    }
    // Runs before the destructor of DrawingTest, while the window still stands. `render` is null
    // here when SetUp has failed for want of OpenGL.
    ~BrickDrawingTest() override {
        BrickGeometry::SetLoadRoundEdgeData(false);
        // Its meshes hold the renderer, which holds the queue.
        if (render)
            render->GetRenderQueue(0)->Clear();
    }

    RefPointer<Material> MakeMaterial(unsigned material) {
        const BrickMaterials materials(*render, assets->OpenDirectory("Shaders"));
        return materials.Create(database->GetMaterials(), material, BrickMaterials::Use::Scene);
    }
    // A failed ASSERT leaves only this function: the test counts as failed, but goes on without
    // the mesh.
    void AddMesh(const BrickGeometry& geometry, Material* material, const Matrix3D& place) {
        ASSERT_TRUE(material);
        const RefPointer<VertexBuffer> buffer = CreateBrickVertexBuffer(*render, geometry, false);
        ASSERT_TRUE(buffer);
        scene.push_back({new SingleMesh(material, buffer.Get()), place});
    }
    void AddBrick(const TestBrick& brick) {
        // The design must be in the database, for the pointer is followed unchecked.
        const Primitive& design = *database->GetPrimitive(brick.design);
        Matrix3D place;
        // From knobs and low bodies to units of the scene: {2, 3, 1} becomes (1.6, 0.96, 0.8).
        place.SetTranslation({brick.place.x * 0.8f, brick.place.y * 0.32f, brick.place.z * 0.8f});
        const RefPointer<Material> material = MakeMaterial(brick.material);
        AddMesh(*database->QueryMaterialGeometry(design, 0), material.Get(), place);
        // Face 0 is done above. With a faceCount of 3 and a decoration that has a path, the brick
        // comes to 1 + 2 * 2 = 5 meshes.
        for (unsigned face = 1; face < design.faceCount; ++face) {
            const auto geometry = database->QueryDecorationFaceGeometry(design, face, 0);
            AddMesh(*geometry, material.Get(), place);
            Texture::LoadArgs2D picture;
            if (database->GetDecorationPath(brick.decoration, picture.path)) {
                const RefPointer<Texture> texture = render->CreateTexture(picture);
                const BrickMaterials materials(*render, assets->OpenDirectory("Shaders"));
                AddMesh(*geometry, materials.CreateDecal(texture.Get()).Get(), place);
            }
        }
    }

    // The scene's meshes, ready to be drawn.
    RenderQueue& QueueScene(float opacity = 1) {
        render->SetViewMatrix(Matrix3D::Identity());
        for (unsigned i = 0; i < std::size(lights); ++i)
            render->SetLight(&lights[i], i);
        // Replaces the orthographic projection of BeginPicture, so QueueScene has to come after
        // it.
        render->SetProjectionMatrix(camera.GetProjectionMatrix());
        render->SetViewMatrix(camera.GetViewMatrix());
        render->SetCullMode(CullMode::Back);
        RenderQueue* queue = render->GetRenderQueue(0);
        // The queue belongs to the renderer and may still hold the meshes of the last call, which
        // would be drawn twice.
        queue->Clear();
        for (const PlacedMesh& placed : scene) {
            // Measured to the origin of the mesh, not to its middle. The square sorts just as the
            // distance does and saves the root.
            const float depth = Vector3::DistanceSquared(placed.place.GetPosition(), camera.GetPosition());
            queue->Add(placed.mesh.Get(), placed.place, depth, 0, opacity);
        }
        return *queue;
    }
    QImage DrawScene(float opacity = 1) {
        BeginPicture(Color(0.8f, 0.8f, 0.8f, 1));
        QueueScene(opacity).Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
        const QImage picture = ReadPicture();
        render->EndFrame();
        return picture;
    }

    RefPointer<BrickDatabase> database;
    RefPointer<Directory> assets;
    Camera camera;
    Light lights[3];
    std::vector<PlacedMesh> scene;
};
}
