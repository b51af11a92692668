/*
 * Measures the memory, the time and the triangles that a scene view needs for large models. The
 * figures share one Stage with the render and the scene resources, and most of them put a
 * ShownModel on it, whose view makes meshes in Update and hands them to a queue in QueueSurfaces.
 * The last figure lets RecordingRender note the OpenGL state behind each draw of one frame, then
 * times such frames against DrawPlain, which repeats the notes in a bare loop. Memory is read as a
 * peak of the whole process, so that figure has to come before the others.
 */
#include "Foundation/Clock.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include "Render/Camera.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Render/RenderQueue.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/Program/TestProgram.h"
#include "Support/View/TestBricks.h"
#include "View/DesignGeometries.h"
#include "View/SceneImage.h"
#include "View/SceneView.h"
#include <fstream>
#include <random>

using namespace PLOQ;
using namespace Bench;

namespace {
// Tells what OpenGL had for each draw.
class RecordingRender : public OpenGLRender {
public:
    struct Draw {
        GLint program, buffer, textures[2], places[2];
        // With a vertex buffer bound, OpenGL takes such pointers as offsets into that buffer.
        void* addresses[2];
        GLsizei cornerCount;
        Matrix3D modelView;
        float rowStep;
    };
    // DrawPlain binds the noted textures to these same units again. The first unit also gives
    // rowStep.
    static constexpr unsigned Units[] = {4, 6};

    RecordingRender() : OpenGLRender(TestProgram::Get().GetWindow(), 0) {}
    // Keeps the buffer, because DrawVertexBuffer takes no argument and the notes need its index
    // count.
    void SetVertexBuffer(VertexBuffer* buffer) override { OpenGLRender::SetVertexBuffer(present = buffer); }
    void DrawVertexBuffer() override {
        // Draws before it asks, so that whatever the base class sets up while drawing is in place
        // when the state is read.
        OpenGLRender::DrawVertexBuffer();
        if (!draws)
            return;
        Draw draw{};
        glGetIntegerv(GL_CURRENT_PROGRAM, &draw.program);
        glGetIntegerv(GL_VERTEX_ARRAY_BUFFER_BINDING, &draw.buffer);
        // The loop changes the active texture unit. This group includes it, so the pop gives the
        // render back the unit it had.
        glPushAttrib(GL_TEXTURE_BIT);
        for (int i = 0; i < 2; ++i) {
            PLOQ::glActiveTextureARB(GL_TEXTURE0 + Units[i]);
            glGetIntegerv(GL_TEXTURE_BINDING_2D, &draw.textures[i]);
        }
        glPopAttrib();
        draw.places[0] = glGetUniformLocation(draw.program, "DiffuseColor");
        draw.places[1] = glGetUniformLocation(draw.program, "vertexNormalTexelOffset");
        glGetPointerv(GL_VERTEX_ARRAY_POINTER, &draw.addresses[0]);
        // OpenGL keeps one pointer for texture coordinates per client unit, so the unit must be
        // chosen before its pointer is read.
        PLOQ::glClientActiveTextureARB(GL_TEXTURE2);
        glGetPointerv(GL_TEXTURE_COORD_ARRAY_POINTER, &draw.addresses[1]);
        draw.cornerCount = static_cast<GLsizei>(present->GetIndexCount());
        draw.modelView = GetViewMatrix() * GetWorldMatrix();
        // One texel in texture coordinates, which run over the whole allocated width: 1/256 for a
        // width of 256.
        draw.rowStep = 1 / GetTexture(Units[0])->GetAllocatedSize().x;
        draws->push_back(draw);
    }

    // Null while nothing is recorded. The vector belongs to the caller, who must set this back to
    // null before the vector goes.
    std::vector<Draw>* draws = nullptr;

private:
    VertexBuffer* present = nullptr;
};

struct Stage {
    Stage() {
        // The resources are initialised on the render, so they come second, and not at all if the
        // render fails.
        if (!render->Initialise() ||
            !resources->Initialise(*render, TestProgram::Get().GetDatabase(), *CreateKitBrickPhysics()))
            throw std::runtime_error("nothing can be drawn");
    }
    const RefPointer<RecordingRender> render{new RecordingRender};
    const RefPointer<SceneResources> resources{new SceneResources};
};
Stage& GetStage() {
    // Made at the first call and never destroyed, so no OpenGL object is released while the
    // program exits. If the constructor throws, the next call tries again.
    static Stage& stage = *new Stage;
    return stage;
}

constexpr unsigned Colors[] = {1, 21, 26, 29, 38, 190, 194, 195};

// A castle in eight colours, all of it in sight.
struct ShownModel {
    explicit ShownModel(unsigned brickCount) {
        const RefPointer<StorageScene2> model = MakeCastle(brickCount);
        for (const auto& brick : model->bricks)
            for (const auto& part : brick->parts)
                part->materials.Front() = Colors[random() % std::size(Colors)];
        scene = MakeScene(*model, GetStage().resources->GetBrickConnect());
        // Update is left to the figures, so that one of them can time the first Update, which has
        // all the meshes to make.
        view->SetScene(scene.Get());
        const Sphere sphere(scene->GetBoundingBox(Element::Bounds::Exact));
        camera.SetViewportSize(4, 3);
        // The eye stands about 2.45 radii from the centre, the length of (1, 1, 2), and so outside
        // the sphere: 245 units away for a radius of 100.
        camera.LookAt(sphere.center + Vector3(1, 1, 2) * sphere.radius, sphere.center, {0, 1, 0});
    }
    // Of the view alone: removing, putting back and painting bricks all over the model.
    double MeasureEditMs() {
        // Makes the meshes beforehand, or the first timed update would pay for the whole model.
        view->Update();
        constexpr int rounds = 100;
        std::uint64_t sum = 0;
        // Only Update lies between the two clock readings. What the scene itself needs for an edit
        // is not counted.
        const auto update = [&] {
            const std::uint64_t start = GetMicroseconds();
            view->Update();
            sum += GetMicroseconds() - start;
        };
        for (int round = 0; round < rounds; ++round) {
            // The pointer keeps the brick alive while it is out of the scene, so that the same
            // brick can go back in.
            const RefPointer<Brick> brick = scene->GetBricks()[random() % scene->GetBricks().Size()];
            scene->DeleteBricks({brick});
            update();
            scene->InsertBricks({brick});
            update();
            // Colour 1 becomes 21 and any other becomes 1, so the part gets a colour that it did
            // not have and the update has work to do.
            brick->GetPart(0).SetMaterials({brick->GetPart(0).GetMaterial(0) == 1 ? 21u : 1u});
            update();
        }
        // Three updates a round, and 1000 microseconds to a millisecond: a sum of 600,000 gives 2
        // ms for an edit.
        return static_cast<double>(sum) / (3 * rounds * 1000);
    }

    // Starts from the default seed, so every run draws the same sequence of numbers and the
    // figures can be compared.
    std::minstd_rand random;
    RefPointer<Scene> scene;
    const RefPointer<SceneView> view{new SceneView(*GetStage().resources)};
    Camera camera{0.9f, 1500, 25, 1400, Camera::Mode::Orbit};
};

double GetShareOfTriangles(Scene& scene) {
    SceneResources& resources = *GetStage().resources;
    BasicArray<RefPointer<Part>> parts;
    scene.GetParts(parts);
    // Counts each face of each part as if it were drawn in full, three indices to a triangle.
    // Against this stands what the view keeps: 400 of 1,000 triangles give 40.
    double all = 0;
    for (const RefPointer<Part>& part : parts)
        for (unsigned face = 0; face < part->GetMaterialCount(); ++face)
            all += resources.GetGeometries().GetFace(part->GetPrimitive(), face)->geometry->GetIndexCount() / 3;
    const RefPointer<SceneView> view(new SceneView(resources));
    view->SetScene(&scene);
    view->Update();
    return 100 * view->CountTriangles() / all;
}
}

// First, before others have made the process grow.
FIGURE("Memory of the process that shows 10,000 bricks", AtMost(700, "MB")) {
    ShownModel model(10'000);
    Bitmap image(800, 600);
    if (!RenderToImage(*GetStage().render, *model.view, {model.camera}, image, nullptr))
        throw std::runtime_error("no picture");
    // Linux tells here the largest resident memory so far, in kB behind the label VmHWM. Memory
    // that has been freed again still counts: 512,000 kB give 500 MB.
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != "VmHWM:") {
    }
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes / 1024;
}

FIGURE("Making all meshes of 10,000 bricks", Report("ms")) {
    ShownModel model(10'000);
    const std::uint64_t start = GetMicroseconds();
    model.view->Update();
    return static_cast<double>(GetMicroseconds() - start) / 1000;
}

FIGURE("Renewing the meshes after an edit of one of 10,000 bricks", AtMost(5, "ms")) {
    return ShownModel(10'000).MeasureEditMs();
}

FIGURE("Renewing the meshes after an edit, 30,000 bricks against 10,000", AtMost(1.5)) {
    ShownModel large(30'000), small(10'000);
    double largeMs = 1e9, smallMs = 1e9;
    // The best of three runs stands for each model, so that one pause of the system does not
    // decide the ratio. 3 ms against 2 ms gives 1.5.
    for (int run = 0; run < 3; ++run) {
        largeMs = std::min(largeMs, large.MeasureEditMs());
        smallMs = std::min(smallMs, small.MeasureEditMs());
    }
    return largeMs / smallMs;
}

FIGURE("Renewing the meshes after a brick has come or gone on a ground plate of 32 x 32", AtMost(5, "ms")) {
    SceneResources& resources = *GetStage().resources;
    const RefPointer<Scene> scene = resources.GetBrickConnect().NewScene();
    const RefPointer<SceneView> view(new SceneView(resources));
    view->SetScene(scene.Get());
    AddBrick(*scene, {1903, 29, {0, -0.5f, 0}}, resources);
    const RefPointer<Brick> brick = &AddBrick(*scene, {1009, 21, {15, 0, 15}}, resources);
    // Each run puts the brick back, so the next one finds the same scene. The time is halved
    // because a run holds two updates.
    return TimeMs([&] {
               scene->DeleteBricks({brick});
               view->Update();
               scene->InsertBricks({brick});
               view->Update();
           }) /
           2;
}

FIGURE("Triangles that are drawn of 10,000 bricks", AtMost(40, "%")) {
    // The temporary model lives until the whole expression is done, so its scene outlasts the
    // call.
    return GetShareOfTriangles(*ShownModel(10'000).scene);
}

FIGURE("Triangles that are drawn of the sample house", Report("%")) {
    return GetShareOfTriangles(*MakeScene(*LoadSampleModel("House"), GetStage().resources->GetBrickConnect()));
}

FIGURE("Queueing and sorting a frame of 10,000 bricks", AtMost(1, "ms")) {
    ShownModel model(10'000);
    RenderQueue& queue = *GetStage().render->GetRenderQueue(0);
    return TimeMs([&] {
        model.view->Update();
        model.view->QueueSurfaces(queue, model.camera);
        queue.Sort();
        // Leaves the queue empty, or each run would sort the surfaces of the runs before it as
        // well.
        queue.Clear();
    });
}

// Sets the full state for each draw, without asking whether it has changed, and takes no decisions
// of its own.
static void DrawPlain(const std::vector<RecordingRender::Draw>& draws) {
    glPushAttrib(GL_TEXTURE_BIT);
    glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
    glEnableClientState(GL_VERTEX_ARRAY);
    PLOQ::glClientActiveTextureARB(GL_TEXTURE2);
    glEnableClientState(GL_TEXTURE_COORD_ARRAY);
    for (const RecordingRender::Draw& draw : draws) {
        glUseProgram(draw.program);
        // The colour follows from the buffer's number, so it changes between draws: buffer 11
        // gives 3 / 8 = 0.375 red. Where a program lacks a uniform its place is -1, which OpenGL
        // ignores.
        const GLfloat color[] = {static_cast<float>(draw.buffer % 8) / 8, 0, 0, 1};
        glUniform4fv(draw.places[0], 1, color);
        glUniform1fv(draw.places[1], 1, &draw.rowStep);
        for (int i = 0; i < 2; ++i) {
            PLOQ::glActiveTextureARB(GL_TEXTURE0 + RecordingRender::Units[i]);
            glBindTexture(GL_TEXTURE_2D, draw.textures[i]);
        }
        glLoadMatrixf(draw.modelView.m);
        // Must come before the two pointers, which OpenGL ties to the buffer bound at the time of
        // their call.
        glBindBufferARB(GL_ARRAY_BUFFER, draw.buffer);
        glVertexPointer(2, GL_SHORT, 0, draw.addresses[0]);
        glTexCoordPointer(2, GL_SHORT, 0, draw.addresses[1]);
        glDrawArrays(GL_TRIANGLES, 0, draw.cornerCount);
    }
    // Neither of the saved groups holds the program, so it is put back by hand.
    glUseProgram(0);
    glPopClientAttrib();
    glPopAttrib();
}

FIGURE("Drawing 10,000 real bricks, against a loop of the same vertices and shaders", AtMost(1.2)) {
    ShownModel model(10'000);
    model.view->Update();
    RecordingRender& render = *GetStage().render;
    RenderQueue& queue = *render.GetRenderQueue(0);
    // Small, because filling pixels is not what is measured.
    Bitmap image(64, 48);
    const RefPointer<Texture> target = CreateImageTarget(render, image.GetWidth(), image.GetHeight());
    // Both sides of the comparison run inside this same frame, with equal target, lights and
    // camera, so the ratio differs by the draws alone.
    const auto drawFrame = [&](const std::function<void()>& draw) {
        Keep(DrawToImage(render, image, target.Get(), Color::White(), [&] {
            SetLights(render, GetSceneLights());
            render.SetProjectionMatrix(model.camera.GetProjectionMatrix());
            render.SetViewMatrix(model.camera.GetViewMatrix());
            draw();
        }));
    };
    const auto drawOurs = [&] {
        model.view->QueueSurfaces(queue, model.camera);
        queue.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
        queue.Clear();
    };
    std::vector<RecordingRender::Draw> draws;
    render.draws = &draws;
    drawFrame(drawOurs);
    // Timed frames must not record: they would pay for the queries, and the list would grow. The
    // notes stay usable because no Update follows that could renew the buffers.
    render.draws = nullptr;
    return TimeRatio([&] { drawFrame(drawOurs); }, [&] { drawFrame([&] { DrawPlain(draws); }); });
}
