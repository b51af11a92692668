/*
 * Checks the debugging shapes by drawing them and reading pixels back. SetUp makes a fresh
 * RenderVisualDebugger, a test adds or drops shapes by group and number, and FindRows queues what
 * is left, draws it and turns the lit rows into a string of digits. Some changes are made on a
 * second thread, to show that they are drawn later by the thread that owns the render.
 */
#include "Render/RenderVisualDebugger.h"
#include "Foundation/SystemUpdater.h"
#include "Render/RenderQueue.h"
#include "Support/DrawingTest.h"
#include <thread>

namespace PLOQ {
class RenderVisualDebuggerTest : public DrawingTest {
protected:
    void SetUp() override {
        DrawingTest::SetUp();
        shapes = new RenderVisualDebugger(*render, nullptr);
    }
    // One pixel wide lines across the row, so that it tells which are there.
    int DrawLine(int id, float row, const Color& color = Color::Red()) {
        // Half a pixel down puts the line through pixel centres, so it lights one row. It runs
        // from x 10 to 50, and FindRows looks at x 30.
        return shapes->SetLine(Group, id, {10, row + 0.5f, 0}, {50, row + 0.5f, 0}, color);
    }
    // Which of the first rows have a line.
    std::string FindRows() {
        BeginPicture();
        RenderQueue* queue = render->GetRenderQueue(0);
        shapes->QueueShapes(*queue, Matrix3D::Identity());
        queue->Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
        // Without this the next call would draw these shapes again, even removed ones.
        queue->Clear();
        const QImage picture = ReadPicture();
        render->EndFrame();
        std::string rows;
        for (int row = 0; row < 10; ++row)
            if (qRed(picture.pixel(30, row)))
                rows += std::to_string(row);
        return rows;
    }
    // Waits for the thread to end, so the work never runs beside the test; only the calling thread
    // differs.
    template <class Work> void OnWorker(Work work) { std::thread(work).join(); }

    static constexpr unsigned Group = FourCharacterCode("test");
    RefPointer<RenderVisualDebugger> shapes;
};

TEST_F(RenderVisualDebuggerTest, CountsShapesByGroup) {
    EXPECT_EQ(DrawLine(0, 1), 1);
    EXPECT_EQ(DrawLine(0, 2), 2);
    // Number 0 asks for a new number and others are taken as given. After 7 the next new one is 8,
    // while another group starts at 1.
    EXPECT_EQ(DrawLine(7, 3), 7);
    EXPECT_EQ(shapes->CreateShape(Group), 8);
    EXPECT_EQ(shapes->CreateShape(Group + 1), 1);
    EXPECT_EQ(FindRows(), "123");
    // Number 2 exists, so its line moves from row 2 to row 5. Removing unknown numbers or groups
    // changes nothing.
    DrawLine(2, 5);
    shapes->RemoveShape(Group, 1);
    shapes->RemoveShape(Group, 99);
    shapes->RemoveShape(Group + 2, 1);
    EXPECT_EQ(FindRows(), "35");
    shapes->ClearGroup(Group + 1);
    EXPECT_EQ(FindRows(), "35");
    shapes->ClearAll();
    EXPECT_EQ(FindRows(), "");
}

TEST_F(RenderVisualDebuggerTest, LeavesMeshesToTheMainThread) {
    DrawLine(0, 1);
    DrawLine(0, 2);
    OnWorker([&] {
        DrawLine(0, 3);
        DrawLine(2, 4);
        shapes->RemoveShape(Group, 1);
    });
    EXPECT_EQ(FindRows(), "34");

    // What a worker replaces or drops reaches the graphics card with the next update.
    const RefPointer<VertexBuffer> kept = [&] {
        VertexBuffer::CreateArgs args(1, 1);
        return render->CreateVertexBuffer(args);
    }();
    shapes->SetShapeMesh(Group, 2, new SingleMesh(nullptr, kept.Get()));
    OnWorker([&] {
        shapes->SetShapeMesh(Group, 2, nullptr);
        shapes = nullptr;
    });
    SystemUpdater::Instance()->Update();
    // AddRef answers the new count: one for kept and one just added. A third would mean that the
    // dropped mesh still holds the buffer.
    EXPECT_EQ(kept->AddRef(), 2) << "nobody else holds it";
    kept->Release();
}

TEST_F(RenderVisualDebuggerTest, DrawsPointsAndTriangles) {
    shapes->SetPoint(Group, 0, {100, 50, 0}, Color::Red(), 20);
    shapes->SetTriangle(Group, 0, {10.5f, 100.5f, 0}, {60.5f, 100.5f, 0}, {10.5f, 150.5f, 0}, Color::Red());
    BeginPicture();
    RenderQueue* queue = render->GetRenderQueue(0);
    shapes->QueueShapes(*queue, Matrix3D::Identity());
    queue->Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
    queue->Clear();
    const QImage picture = ReadPicture();
    render->EndFrame();
    // A point of size 20 reaches 10 pixels from its middle, but not straight down at (100, 60).
    // The triangle is an outline: (20, 110) lies inside and stays empty.
    const struct {
        int x, y;
        bool isDrawn;
    } cases[] = {{110, 60, true}, {90, 60, true},  {110, 50, true}, {100, 60, false},
                 {30, 100, true}, {10, 130, true}, {20, 110, false}};
    for (const auto& c : cases)
        EXPECT_EQ(HasColorNear(picture, c.x, c.y, 0xFFFF0000), c.isDrawn) << c.x << ", " << c.y;
}
}
