/*
 * Checks debug drawings by counting their lines and triangles and by measuring how far their
 * points lie from the ideal surface. The first test draws single shapes under a turned and shifted
 * matrix and takes the points back through its inverse. The second puts one brick on another, so
 * that both belong to one rigid body, and asks for that body's drawing with different flags and
 * parts. The expected counts stand as products, which show how each drawing is divided up.
 */
#include "Model/RigidElementDebugInfo.h"
#include "Model/DebugGeometry.h"
#include "Model/RigidElement.h"
#include "Support/IsNear.h"
#include "Support/TestScene.h"

namespace PLOQ {
TEST(DebugGeometry, DrawsWhatIsThere) {
    Matrix3D place;
    place.SetRotationAboutY(0.7f);
    place.SetPosition({1, 2, 3});
    using Info = SimplePhysicsSceneDebugInfo;
    const auto addBox = [&](Info& info, DebugStyle style) {
        AddBoxDebugGeometry(info, place, {-1, -2, -3, 1, 2, 3}, Color::Red(), style);
    };
    const auto addSphere = [&](Info& info, DebugStyle style) {
        AddSphereDebugGeometry(info, place, {{1, 0, 0}, 1}, Color::Red(), style);
    };
    const auto addCapsule = [&](Info& info, DebugStyle style) {
        AddCapsuleDebugGeometry(info, place, 0.03f, 2, Color::Red(), style);
    };
    // How far a point of the surface is from it, in the frame of the shape.
    const auto getGapToBox = [](const Vector3& p) { return Max(Max(Abs(p.x) - 1, Abs(p.y) - 2), Abs(p.z) - 3); };
    const auto getGapToSphere = [](const Vector3& p) { return Vector3::Distance(p, {1, 0, 0}) - 1; };
    // The nearest point of the axis is found by holding x between 0 and 2. For (3, 0, 0) that is
    // (2, 0, 0), so the gap is 1 - 0.03 = 0.97.
    const auto getGapToCapsule = [](const Vector3& p) {
        return Vector3::Distance(p, {std::clamp(p.x, 0.0f, 2.0f), 0, 0}) - 0.03f;
    };
    const struct {
        const char* name;
        std::function<void(Info&, DebugStyle)> add;
        std::function<float(const Vector3&)> getGap;
        unsigned lines, triangles;
    } cases[] = {
        {"box", addBox, getGapToBox, 12, 12},
        {"sphere of 20 divisions", addSphere, getGapToSphere, 20 * (20 + 19), 2 * 20 * 19},
        {"capsule of 16 divisions and side", addCapsule, getGapToCapsule, 16 * (17 + 16), 2 * 16 * 16},
    };
    // The shapes are drawn at place, so a point must go through its inverse before a gap function
    // can judge it.
    Matrix3D back;
    ASSERT_TRUE(back.Invert(place));
    for (const auto& c : cases) {
        Info lines, filled;
        c.add(lines, DebugStyle::Lines);
        c.add(filled, DebugStyle::Filled);
        EXPECT_EQ(lines.lines.Size(), c.lines) << c.name;
        EXPECT_EQ(filled.triangles.Size(), c.triangles) << c.name;
        for (const Info::Line& line : lines.lines)
            EXPECT_NEAR(c.getGap(back.TransformPoint(line.start)), 0, 0.0001f) << c.name;
        for (const Info::Triangle& triangle : filled.triangles) {
            const auto& [p, q, r] = triangle.corners;
            EXPECT_NEAR(c.getGap(back.TransformPoint(r)), 0, 0.0001f) << c.name;
            // Corners listed the other way round would flip the cross product and make the sign
            // negative, even with each corner in the right spot.
            EXPECT_GT(Vector3::Dot(Vector3::Cross(q - p, r - p), triangle.normals[0]), 0)
                << c.name << " faces outwards";
        }
    }
}

TEST(RigidElementDebugInfo, ShowsWhatIsAskedFor) {
    using namespace RigidElementDebug;
    TestScene test;
    const Brick *lower = test.AddBrick({2, 2}, {0, 0, 0}), *upper = test.AddBrick({2, 2}, {0, 1, 0});
    const RigidElement& body = *GetElement(*lower).GetRigidElement();
    const BasicArray<RefPointer<Part>> onlyUpper{&upper->GetPart(0)};
    constexpr unsigned box = 12, sphere = 22 * (22 + 21);
    // A face has its outline, its normal and a cross on each of its 25 cells. The lower brick's knobs are covered.
    constexpr unsigned face = 5 + 2 * 25;
    // A covered knob has no volume: the upper brick gives 5 boxes and the lower one just 1, which
    // makes the 6 of the volumes.
    const struct {
        const char* name;
        unsigned flags;
        const BasicArray<RefPointer<Part>>* parts;
        unsigned lines, triangles;
    } cases[] = {
        {"nothing", 0, nullptr, 0, 0},
        {"fields", ConnectionFields, nullptr, 4 * face, 0},
        {"volumes", CollisionVolumes, nullptr, 0, 6 * box},
        {"volumes of one brick", ColoredElements | Inflated, &onlyUpper, 0, 5 * box},
        {"volumes as lines", ColoredElements | AsLines, nullptr, 6 * box, 0},
        {"boxes", BodyBox | GroupBoxes | ElementBoxes, nullptr, 4 * box, 0},
        {"boxes, but of no brick", BodyBox | ElementBoxes, &onlyUpper, 2 * box, 0},
        {"a sphere", BodySphere, nullptr, sphere, 0},
        {"axes, of flexible parts only", BoneAxes, nullptr, 0, 0},
    };
    for (const auto& c : cases) {
        const auto info = GetRigidElementDebugInfo(body, body.GetTransform(), c.flags, c.parts);
        EXPECT_EQ(info->lines.Size(), c.lines) << c.name;
        EXPECT_EQ(info->triangles.Size(), c.triangles) << c.name;
    }

    // The colours must be the same in two calls, or the drawing would change from one request to
    // the next.
    const auto first = test.scene->GetPhysicsDebugInfo({}), second = test.scene->GetPhysicsDebugInfo({});
    EXPECT_EQ(first->lines.Size(), 6 * box);
    EXPECT_EQ(first->lines.Front().color, second->lines.Front().color);
    EXPECT_FALSE(first->lines.Front().color == first->lines.Back().color) << "each element has its own colour";
}
}
