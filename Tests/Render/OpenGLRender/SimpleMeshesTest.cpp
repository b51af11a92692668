/*
 * Checks the geometry of the ready-made box, triangle and axes meshes without drawing them.
 * GetCorners follows the indices of a mesh to its positions, and the tests compare lengths, places
 * and colours of the corners it answers.
 */
#include "Render/SimpleMeshes.h"
#include "Support/DrawingTest.h"
#include <set>

namespace PLOQ {
using SimpleMeshesTest = DrawingTest;

static std::vector<Vector3> GetCorners(const SingleMesh& mesh) {
    const VertexBuffer& buffer = *mesh.GetVertexBuffer();
    const float* positions = buffer.GetPositions(nullptr, 0);
    std::vector<Vector3> corners;
    for (unsigned i = 0; i < buffer.GetIndexCount(); ++i) {
        // Positions are three floats each, without gaps.
        const float* place = positions + 3 * buffer.GetIndices()[i];
        corners.push_back({place[0], place[1], place[2]});
    }
    return corners;
}

TEST_F(SimpleMeshesTest, AreWhatTheirNamesSay) {
    const RefPointer<SingleMesh> box = CreateBoxMesh(*render, Color::Red(), nullptr, true);
    const std::vector<Vector3> edges = GetCorners(*box);
    std::set<std::pair<float, float>> middles;
    // Two corners in turn make a line. Their sum is twice the middle, which differs for every edge
    // of a cube; the factor 10 keeps x and y apart within one number.
    for (std::size_t i = 0; i < edges.size(); i += 2) {
        EXPECT_FLOAT_EQ(Vector3::Distance(edges[i], edges[i + 1]), 1);
        const Vector3 middle = edges[i] + edges[i + 1];
        middles.insert({middle.x + 10 * middle.y, middle.z});
    }
    EXPECT_EQ(middles.size(), 12u) << "each edge once";

    const std::vector<Vector3> triangle = GetCorners(*CreateTriangleMesh(*render, Color::Red(), nullptr));
    ASSERT_EQ(triangle.size(), 3u);
    // Corners at 0, 120 and 240 degrees on a circle of radius 1 in the xz plane.
    EXPECT_TRUE(IsNear(triangle[0], Vector3(1, 0, 0)));
    EXPECT_TRUE(IsNear(triangle[1], Vector3(-0.5f, 0, 0.8660f)));
    EXPECT_TRUE(IsNear(triangle[2], Vector3(-0.5f, 0, -0.8660f)));

    const RefPointer<SingleMesh> axes =
        CreateAxesMesh(*render, Color::Red(), Color::Green(), Color::Blue(), nullptr, false);
    const float* colors = axes->GetVertexBuffer()->GetColors(nullptr);
    const std::vector<Vector3> ends = GetCorners(*axes);
    for (std::size_t i = 0; i < ends.size(); ++i) {
        const float* color = colors + 4 * i;
        // A colour doubles as the direction of its axis: red (1, 0, 0) is x. Even corners lie at
        // the origin, odd ones at the tips.
        const Vector3 axis(color[0], color[1], color[2]);
        EXPECT_TRUE(IsNear(ends[i], i % 2 ? axis : Vector3())) << i;
    }
    EXPECT_TRUE(axes->IsOpaque());
    EXPECT_FALSE(axes->IsDecal());
}
}
