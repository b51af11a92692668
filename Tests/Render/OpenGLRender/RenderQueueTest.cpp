/*
 * Checks the order in which a render queue draws its meshes, and how fading ones are mixed.
 * NamedMesh adds its letter to a string whenever it is applied, so Draw can return the order as
 * text, such as "cbefad". TestMaterial decides just whether a mesh counts as opaque, decal or
 * see-through. Draw does not empty the queue, so tests can draw the same entries again and have to
 * clear it themselves.
 */
#include "Render/RenderQueue.h"
#include "Render/SingleMesh.h"
#include "Support/DrawingTest.h"
#include <limits>

namespace PLOQ {
class TestMaterial : public Material {
public:
    // The values also serve as indexes into the fixture's array of materials, so they must stay 0
    // to 2.
    enum Kind { Opaque, Decal, Clear };
    explicit TestMaterial(Kind surface) : kind(surface) {}
    bool IsOpaque() const override { return kind == Opaque; }
    bool IsDecal() const override { return kind == Decal; }
    void Begin(Render&) override {}
    void End(Render&) override {}

private:
    const Kind kind;
};

// Writes down its name when it is drawn.
class NamedMesh : public Mesh {
public:
    // Keeps a reference to the string, which must therefore outlive the mesh.
    NamedMesh(char meshName, Material* surface, std::string& log) : Mesh(surface), name(meshName), drawn(log) {}
    void Apply(Render& render, float depth, bool withMaterial) override {
        Mesh::Apply(render, depth, withMaterial);
        drawn += name;
    }

private:
    const char name;
    std::string& drawn;
};

class RenderQueueTest : public DrawingTest {
protected:
    RenderQueueTest() {
        for (auto kind : {TestMaterial::Opaque, TestMaterial::Decal, TestMaterial::Clear})
            materials[kind] = new TestMaterial(kind);
    }
    void SetUp() override {
        DrawingTest::SetUp();
        // A plain pointer to a queue that belongs to the render, so it is of no use once the
        // render is gone.
        queue = render->GetRenderQueue(7);
    }
    // Tests often pass Make(...).Get() straight to the queue. The pointer here ends with that
    // statement, so the queue has to hold the mesh itself.
    RefPointer<Mesh> Make(char name, Material* material) { return new NamedMesh(name, material, drawn); }
    RefPointer<Mesh> Make(char name, TestMaterial::Kind kind) { return Make(name, materials[kind].Get()); }
    std::string Draw(RenderQueue::Order order = RenderQueue::Order::Sorted) {
        drawn.clear();
        BeginPicture();
        queue->Draw(order, RenderQueue::Materials::Own);
        render->EndFrame();
        return drawn;
    }

    const Matrix3D place;
    RefPointer<Material> materials[3];
    RenderQueue* queue = nullptr;
    std::string drawn;
};

TEST_F(RenderQueueTest, SortsByLayerDepthAndMaterial) {
    // NaN is neither less nor greater than any number, so a plain comparison of depths would give
    // the sort no consistent order.
    const float nan = std::numeric_limits<float>::quiet_NaN();
    const struct {
        char name;
        float depth;
        int layer;
    } entries[] = {{'a', 3, 0}, {'b', -1, 0}, {'c', 5, -1000}, {'d', 0.5f, 1000}, {'e', nan, 0}, {'f', 2, 0}};
    for (const auto& entry : entries)
        queue->Add(Make(entry.name, TestMaterial::Opaque).Get(), place, entry.depth, entry.layer, 1);
    EXPECT_EQ(Draw(RenderQueue::Order::AsAdded), "abcdef");
    // The layer goes first: c at -1000 leads and d at 1000 ends. Between them depth grows, b -1, e
    // NaN, f 2, a 3, so NaN stands where 0 would.
    EXPECT_EQ(Draw(), "cbefad");
    queue->Clear();
    for (const auto& entry : entries)
        queue->Add(Make(entry.name, TestMaterial::Clear).Get(), place, entry.depth, entry.layer, 1);
    // See-through meshes go the other way round, far ones first, because each is mixed with what
    // is already behind it.
    EXPECT_EQ(Draw(), "dafebc");
    queue->Clear();

    const RefPointer<Material> other(new TestMaterial(TestMaterial::Opaque));
    for (char name : {'1', '3', '5'}) {
        queue->Add(Make(name, other.Get()).Get(), place, 0, 0, 1);
        // 0 and -0.0 are equal, so depth does not decide here. Meshes of one material come
        // together and keep the order in which they were added.
        queue->Add(Make(static_cast<char>(name + 1), TestMaterial::Opaque).Get(), place, -0.0f, 0, 1);
    }
    EXPECT_EQ(Draw(), "246135") << "materials stand together";
}

TEST_F(RenderQueueTest, DrawsEachKindInItsTurn) {
    const auto opaque = Make('o', TestMaterial::Opaque), decal = Make('d', TestMaterial::Decal),
               clear = Make('c', TestMaterial::Clear), fadedOpaque = Make('O', TestMaterial::Opaque),
               forced = Make('F', TestMaterial::Opaque), fadedDecal = Make('D', TestMaterial::Decal),
               asClear = Make('t', TestMaterial::Opaque);
    // Starts with what must be drawn last, so that the order of adding can't produce the expected
    // one by chance. Faded opaque meshes are drawn twice in a row, the faded decal once, and the
    // forced one waits until after the see-through meshes.
    queue->AddFaded(forced.Get(), place, 0, 0, 0.5f, true);
    queue->AddFaded(fadedOpaque.Get(), place, 0, 0, 0.5f, false);
    queue->AddFaded(fadedDecal.Get(), place, 0, 0, 0.5f, false);
    queue->AddTransparent(asClear.Get(), place, 0, 0, 1);
    queue->Add(clear.Get(), place, 0, 0, 1);
    queue->Add(decal.Get(), place, 0, 0, 1);
    queue->Add(opaque.Get(), place, 0, 0, 1);
    EXPECT_EQ(Draw(), "odOODtcFF");
    queue->Clear();
    EXPECT_EQ(Draw(), "");
}

TEST_F(RenderQueueTest, GivesWhatIsSeeThroughItsPlaceInAnotherQueue) {
    RenderQueue other(*render, 0);
    for (const char name : {'1', '3', '5'}) {
        // The digits give depths 8, 6 and 4 here and 7, 5 and 3 in the other queue, so from far to
        // near they must interleave as 123456.
        const float depth = static_cast<float>('9' - name);
        queue->Add(Make(name, TestMaterial::Clear).Get(), place, depth, 0, 1);
        other.Add(Make(static_cast<char>(name + 1), TestMaterial::Clear).Get(), place, depth - 1, 0, 1);
    }
    for (RenderQueue* both : {queue, &other})
        both->Add(Make('o', TestMaterial::Opaque).Get(), place, 0, 0, 1);
    other.MoveSeeThroughTo(*queue);
    EXPECT_EQ(Draw(), "o123456");
    // Draw now uses the local queue, which shows that its opaque mesh was not moved. The pointer
    // must not be used after this test.
    queue = &other;
    EXPECT_EQ(Draw(), "o");
}

// Two sheets, one behind the other, fade as one: the farther one is hidden, not mixed in.
TEST_F(RenderQueueTest, FadingMeshesShowTheirNearestSurfaceOnly) {
    VertexBuffer::CreateArgs args(8, 12);
    args.colorSetCount = 1;
    const RefPointer<VertexBuffer> sheets = render->CreateVertexBuffer(args);
    float positions[24], colors[32];
    for (int i = 0; i < 8; ++i) {
        // Bit 0 of i chooses x and bit 1 chooses y. The first four corners are the near red sheet
        // at z = 10, the others the far green one at z = 0.
        const float corner[] = {i & 1 ? 50.0f : 0, i & 2 ? 50.0f : 0, i < 4 ? 10.0f : 0};
        std::copy_n(corner, 3, positions + 3 * i);
        const float nearRed[] = {i < 4 ? 1.0f : 0, i < 4 ? 0 : 1.0f, 0, 0.5f};
        std::copy_n(nearRed, 4, colors + 4 * i);
    }
    const int indices[] = {0, 1, 2, 2, 1, 3};
    sheets->SetPositionsRaw(positions, 0, 8, 0);
    sheets->SetColorsRaw(colors, 0, 8, 0);
    // The far sheet comes first in the index order. The other way round the depth test would hide
    // it in any case, and the test would show nothing.
    sheets->SetIndices(indices, 0, 6, 4);
    sheets->SetIndices(indices, 6, 6, 0);
    const RefPointer<Mesh> mesh(new SingleMesh(materials[TestMaterial::Opaque].Get(), sheets.Get()));
    const auto draw = [&] {
        BeginPicture();
        queue->Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
        queue->Clear();
        const QRgb color = ReadPicture().pixel(20, 20);
        render->EndFrame();
        return std::pair(qRed(color), qGreen(color));
    };
    queue->AddFaded(mesh.Get(), place, 0, 0, 0.5f, false);
    EXPECT_EQ(draw(), std::pair(128, 0));
    queue->AddTransparent(mesh.Get(), place, 0, 0, 0.5f);
    // Without fading both sheets are mixed: green gives 128, then red at one half gives 128 red
    // and leaves 64 of the green.
    EXPECT_EQ(draw(), std::pair(128, 64));
}
}
