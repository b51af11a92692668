/*
 * Measures the render queue in two ways: filling and sorting it against sorting bare keys, and
 * drawing through it against a hand-written OpenGL loop. A random model of 10,000 small meshes,
 * with its own window and renderer, supplies both. For the drawing, the same geometry and colours
 * are copied into separate buffers, and both sides share the start and end of a frame. What
 * remains between them is the cost of the queue and the renderer above the plain calls.
 */
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Render/RenderQueue.h"
#include "Render/SingleMesh.h"
#include "Support/Figure.h"
#include <algorithm>
#include <map>
#include <random>
#include <stdexcept>
#include <vector>

using namespace PLOQ;
using namespace Bench;

namespace {
constexpr unsigned BrickCount = 10'000;

// Switches on lighting and the local viewer for its meshes, and End takes both back in reverse
// order. Every colour made here has an alpha of 1, so all the bricks count as opaque.
class PlainMaterial : public Material {
public:
    explicit PlainMaterial(const Color& color) { colors.diffuse = color; }
    bool IsOpaque() const override { return colors.diffuse.a == 1; }
    bool IsDecal() const override { return false; }
    void Begin(Render& render) override {
        render.EnableLighting(true);
        render.SetLocalViewer(true);
        render.SetMaterialParameters(colors);
    }
    void End(Render& render) override {
        render.SetLocalViewer(false);
        render.EnableLighting(false);
    }
    const MaterialColors& GetColors() const { return colors; }

private:
    MaterialColors colors;
};

// A model of bricks of some designs and colours, spread at random.
class Bricks {
public:
    Bricks() : window(new OpenGLWindow(0)) {
        WindowDescription description;
        description.size = {640, 480};
        if (!window->SetDescription(description))
            throw std::runtime_error("no window");
        // The window needs its description before the renderer is made on it, and the renderer
        // must be initialised before MakeDesign asks it for buffers.
        render = new OpenGLRender(*window, 0);
        if (!render->Initialise())
            throw std::runtime_error("no OpenGL");
        std::vector<RefPointer<VertexBuffer>> designs;
        for (int i = 0; i < 20; ++i)
            designs.push_back(MakeDesign());
        std::vector<RefPointer<Material>> materials;
        for (int i = 0; i < 30; ++i)
            materials.push_back(new PlainMaterial(Color(1, static_cast<float>(i) / 30, 0, 1)));
        for (unsigned i = 0; i < BrickCount; ++i) {
            // The lists of designs and materials end with the constructor, so the references held
            // by the meshes have to keep both alive for drawing.
            meshes.push_back(
                new SingleMesh(materials[random() % materials.size()].Get(), designs[random() % designs.size()].Get()));
            // From 0 to 999.99 in steps of 0.01. The same number is the place in x, which keeps
            // the bricks' origins within the projection's width of 1000.
            depths.push_back(static_cast<float>(random() % 100'000) * 0.01f);
            places.emplace_back().SetTranslation({depths.back(), 0, 0});
        }
    }
    ~Bricks() { window->Destroy(); }

    void BeginFrame() const {
        render->BeginFrame();
        // Small, because filling pixels is not what is measured.
        render->SetViewport(Rect(0, 0, 16, 12));
        render->Clear(Render::ColorBuffer | Render::DepthBuffer);
        Matrix3D projection;
        projection.MakeOrthographic(Rect(0, 0, 1000, 750), -1, 1);
        render->SetProjectionMatrix(projection);
        render->SetViewMatrix(Matrix3D::Identity());
        const Light light;
        render->SetLight(&light, 0);
    }

    void Queue(RenderQueue& queue) const {
        for (unsigned i = 0; i < BrickCount; ++i)
            queue.Add(meshes[i].Get(), places[i], depths[i], 0, 1);
    }

    // Members are released from the last to the first: the meshes go before the renderer that made
    // their buffers, and the renderer before its window.
    RefPointer<OpenGLWindow> window;
    RefPointer<OpenGLRender> render;
    std::vector<RefPointer<SingleMesh>> meshes;
    std::vector<Matrix3D> places;
    std::vector<float> depths;

private:
    // 24 vertices and 36 indices, as many as a box with separate corners for each face, but with
    // random contents. The positions serve as normals too, because only the amount of data matters
    // to the timing, not the look.
    RefPointer<VertexBuffer> MakeDesign() {
        VertexBuffer::CreateArgs args(24, 36);
        args.withNormals = true;
        RefPointer<VertexBuffer> design = render->CreateVertexBuffer(args);
        std::vector<float> positions(24 * 3);
        std::vector<int> indices(36);
        std::generate(positions.begin(), positions.end(), [&] { return static_cast<float>(random() % 100) * 0.01f; });
        std::generate(indices.begin(), indices.end(), [&] { return static_cast<int>(random() % 24); });
        design->SetPositionsRaw(positions.data(), 0, 24, 0);
        design->SetNormalsRaw(positions.data(), 0, 24);
        design->SetIndices(indices.data(), 0, 36, 0);
        return design;
    }

    // Starts from the default seed, so repeated runs of one build get the same model.
    std::minstd_rand random;
};
}

FIGURE("Queueing and sorting 10,000 meshes, against sorting as many 8-byte keys", AtMost(2.0)) {
    const Bricks bricks;
    RenderQueue& queue = *bricks.render->GetRenderQueue(0);
    std::mt19937_64 random;
    std::vector<std::uint64_t> keys(BrickCount), sorted;
    std::generate(keys.begin(), keys.end(), random);
    return TimeRatio(
        [&] {
            bricks.Queue(queue);
            queue.Sort();
            // Without this the next pass would sort 20,000 meshes, then 30,000.
            queue.Clear();
        },
        [&] {
            // Copied afresh each time, since sorting keys that are already in order would be a
            // different job.
            sorted = keys;
            std::sort(sorted.begin(), sorted.end());
            Keep(sorted.data());
        });
}

namespace {
// A brick as OpenGL sees it.
struct PlainBrick {
    GLuint buffer, indexBuffer;
    const MaterialColors* colors;
    Matrix3D place;
};

// The same bricks in buffers of this loop's own.
std::vector<PlainBrick> MakePlainBricks(const Bricks& bricks) {
    std::map<const VertexBuffer*, std::pair<GLuint, GLuint>> buffers;
    std::vector<PlainBrick> plain;
    for (unsigned i = 0; i < BrickCount; ++i) {
        const VertexBuffer* design = bricks.meshes[i]->GetVertexBuffer();
        // A new entry starts as a pair of zeros. OpenGL doesn't hand out 0 as a buffer name, so 0
        // means that this design has no buffers yet, and bricks of one design share a pair.
        auto& [vertices, indices] = buffers[design];
        if (!vertices) {
            glGenBuffersARB(1, &vertices);
            glBindBufferARB(GL_ARRAY_BUFFER, vertices);
            // 24 vertices of 24 bytes make 576: the positions fill the first 288 bytes and the
            // normals the rest.
            glBufferDataARB(GL_ARRAY_BUFFER, 24 * 24, nullptr, GL_STATIC_DRAW);
            glBufferSubDataARB(GL_ARRAY_BUFFER, 0, 24 * 12, design->GetPositions(nullptr, 0));
            glBufferSubDataARB(GL_ARRAY_BUFFER, 24 * 12, 24 * 12, design->GetNormals(nullptr));
            glGenBuffersARB(1, &indices);
            glBindBufferARB(GL_ELEMENT_ARRAY_BUFFER, indices);
            glBufferDataARB(GL_ELEMENT_ARRAY_BUFFER, 36 * 4, design->GetIndices(), GL_STATIC_DRAW);
        }
        // The cast holds because Bricks makes no other kind of material. The colours are pointed
        // at, not copied, so the bricks must outlive this list.
        const auto* material = static_cast<const PlainMaterial*>(bricks.meshes[i]->GetMaterial());
        plain.push_back({vertices, indices, &material->GetColors(), bricks.places[i]});
    }
    return plain;
}

// Sets the matrix, buffers and whole material again for every brick, even if the one before had
// the same. The lighting and array switches are undone at the end, so that the next frame doesn't
// inherit them.
void DrawPlain(const std::vector<PlainBrick>& bricks) {
    glEnable(GL_LIGHTING);
    glLightModeli(GL_LIGHT_MODEL_LOCAL_VIEWER, 1);
    glEnableClientState(GL_VERTEX_ARRAY);
    glEnableClientState(GL_NORMAL_ARRAY);
    for (const PlainBrick& brick : bricks) {
        // Replaces the matrix instead of multiplying it, which gives the right place only because
        // BeginFrame sets an identity view.
        glLoadMatrixf(brick.place.m);
        glBindBufferARB(GL_ARRAY_BUFFER, brick.buffer);
        glBindBufferARB(GL_ELEMENT_ARRAY_BUFFER, brick.indexBuffer);
        glVertexPointer(3, GL_FLOAT, 0, nullptr);
        // With a buffer bound, the pointer is an offset into it, here byte 288 where the normals
        // begin. The buffer must be bound first, as the pointer calls take the one bound at that
        // moment.
        glNormalPointer(GL_FLOAT, 0, reinterpret_cast<const void*>(24 * 12));
        glMaterialfv(GL_FRONT_AND_BACK, GL_DIFFUSE, &brick.colors->diffuse.r);
        glMaterialfv(GL_FRONT_AND_BACK, GL_AMBIENT, &brick.colors->ambient.r);
        glMaterialfv(GL_FRONT_AND_BACK, GL_SPECULAR, &brick.colors->specular.r);
        glMaterialfv(GL_FRONT_AND_BACK, GL_EMISSION, &brick.colors->emission.r);
        glMaterialf(GL_FRONT_AND_BACK, GL_SHININESS, brick.colors->shininess);
        glColor4fv(&brick.colors->diffuse.r);
        glDrawElements(GL_TRIANGLES, 36, GL_UNSIGNED_INT, nullptr);
    }
    glDisableClientState(GL_NORMAL_ARRAY);
    glDisableClientState(GL_VERTEX_ARRAY);
    glLightModeli(GL_LIGHT_MODEL_LOCAL_VIEWER, 0);
    glDisable(GL_LIGHTING);
}
}

FIGURE("Drawing 10,000 bricks, against a loop of the same OpenGL calls", AtMost(1.2)) {
    const Bricks bricks;
    RenderQueue& queue = *bricks.render->GetRenderQueue(0);
    // Filled once, outside the clock, and drawn in every pass. Drawing as added keeps the bricks
    // in the same order as the plain loop.
    bricks.Queue(queue);
    const std::vector<PlainBrick> plain = MakePlainBricks(bricks);
    return TimeRatio(
        [&] {
            bricks.BeginFrame();
            queue.Draw(RenderQueue::Order::AsAdded, RenderQueue::Materials::Own);
            bricks.render->EndFrame();
            // OpenGL may put work off, so both sides wait here until it is done and pay for their
            // own drawing.
            glFinish();
        },
        [&] {
            bricks.BeginFrame();
            DrawPlain(plain);
            bricks.render->EndFrame();
            glFinish();
        },
        25); // drawing by the processor shares it with everybody
}
