/*
 * Checks a camera by its results alone: eye, target, up vector, and the view and projection
 * matrices. MakeCamera gives each test the same start, 10 units from the origin on the z axis. A
 * test then moves the camera and reads it back, often through Project, which runs a point through
 * both matrices into the picture. Where the target lands at (0, 0), target and view matrix agree
 * with each other.
 */
#include "Render/Camera.h"
#include "Support/IsNear.h"
#include <cmath>

namespace PLOQ {
static constexpr float Width = 800, Height = 600;

// As the scene has it, ten units in front of the origin.
static Camera MakeCamera(Camera::Mode mode = Camera::Mode::Orbit) {
    // The greatest distance, 1400, lies below the far plane at 1500, so a target at full distance
    // still falls inside the depth range.
    Camera camera(0.9f, 1500, 80, 1400, mode);
    camera.SetViewportSize(Width, Height);
    camera.LookAt({0, 0, 10}, {0, 0, 0}, {0, 1, 0});
    return camera;
}

// Where a point is in the picture: from -1 to 1 both ways.
static Vector2 Project(const Camera& camera, const Vector3& point) {
    // The view looks down its negative z axis, so -seen.z is the depth in front of the eye.
    // Dividing by it does the perspective step that the matrix alone leaves undone. A point level
    // with the eye has depth 0 and can't be used here.
    const Vector3 seen = camera.GetViewMatrix().TransformPoint(point);
    const Vector3 projected = camera.GetProjectionMatrix().TransformPoint(seen);
    return {projected.x / -seen.z, projected.y / -seen.z};
}

TEST(Camera, HasTheLensOfAPhotoCamera) {
    const Camera camera = MakeCamera();
    EXPECT_NEAR(camera.GetFieldOfView(), 24.68f * Pi / 180, 0.0001f);
    const Matrix3D& projection = camera.GetProjectionMatrix();
    // Across, 1 / tan(24.68° / 2) is 4.5714. The next value is that times 800 / 600, which keeps
    // shapes undistorted in a window wider than it is high.
    EXPECT_NEAR(projection[0], 4.5714f, 0.0001f);
    EXPECT_NEAR(projection[5], 6.0952f, 0.0001f);
    // Depth runs from 0 to 1: 1500 / (0.9 - 1500) is -1.0006004, and 0.9 times that is -0.9005403.
    // A range from -1 to 1 would give -1.0012007 in the first place.
    EXPECT_NEAR(projection[10], -1.0006004f, 0.000001f);
    EXPECT_NEAR(projection[14], -0.9005403f, 0.000001f);
}

TEST(Camera, KeepsItsDistance) {
    // An eye out of range is moved along its line from the target, to distance 1 or 1400. With eye
    // and target in one place there is no line, and the z axis is taken. The last case sits
    // exactly on the limit, as 840² + 1120² = 1400², and must stay put.
    const struct {
        const char* name;
        Vector3 eye, expected;
    } cases[] = {
        {"too near", {0, 0.5f, 0}, {0, 1, 0}},
        {"too far", {0, 0, -2000}, {0, 0, -1400}},
        {"where its target is", {0, 0, 0}, {0, 0, 1}},
        {"as far as it may", {840, 0, 1120}, {840, 0, 1120}},
    };
    for (const auto& c : cases) {
        Camera camera = MakeCamera();
        camera.LookAt(c.eye, {0, 0, 0}, {0, 1, 0});
        EXPECT_TRUE(IsNear(camera.GetPosition(), c.expected, 0.001f)) << c.name;
        EXPECT_TRUE(IsNear(Project(camera, {0, 0, 0}), Vector2(0, 0))) << c.name;
    }
}

TEST(Camera, MovesAsTheUserDrags) {
    using Mode = Camera::Mode;
    // An orbiting camera swings its eye round a fixed target, while a free one keeps its eye and
    // swings the target. A tilt of -2 would pass the pole, at about -1.57, and is refused as a
    // whole rather than cut short. Zoom takes its amount off the distance, 10 - 4 = 6, and stops
    // at 1; a free camera carries its target along instead, still 10 ahead.
    const struct {
        const char* name;
        Mode mode;
        void (*move)(Camera&);
        Vector3 position, target;
    } cases[] = {
        {"round to the right", Mode::Orbit, [](Camera& c) { c.Rotate(Pi / 2); }, {10, 0, 0}, {0, 0, 0}},
        {"a free camera turns its head", Mode::Free, [](Camera& c) { c.Rotate(Pi / 2); }, {0, 0, 10}, {-10, 0, 10}},
        {"up", Mode::Orbit, [](Camera& c) { c.Tilt(-Pi / 4); }, {0, 7.071f, 7.071f}, {0, 0, 0}},
        {"not over the top", Mode::Orbit, [](Camera& c) { c.Tilt(-2); }, {0, 0, 10}, {0, 0, 0}},
        {"over the top", Mode::OrbitOverPoles, [](Camera& c) { c.Tilt(-Pi); }, {0, 0, -10}, {0, 0, 0}},
        {"a free camera looks down", Mode::Free, [](Camera& c) { c.Tilt(-Pi / 2); }, {0, 0, 10}, {0, -10, 10}},
        {"nearer", Mode::Orbit, [](Camera& c) { c.Zoom(4); }, {0, 0, 6}, {0, 0, 0}},
        {"no nearer than 1", Mode::Orbit, [](Camera& c) { c.Zoom(20); }, {0, 0, 1}, {0, 0, 0}},
        {"a free camera flies", Mode::Free, [](Camera& c) { c.Zoom(20); }, {0, 0, -10}, {0, 0, -20}},
    };
    for (const auto& c : cases) {
        Camera camera = MakeCamera(c.mode);
        c.move(camera);
        EXPECT_TRUE(IsNear(camera.GetPosition(), c.position, 0.001f)) << c.name;
        EXPECT_TRUE(IsNear(camera.GetTarget(), c.target, 0.001f)) << c.name;
        EXPECT_TRUE(IsNear(Project(camera, c.target), Vector2(0, 0), 0.001f)) << c.name;
    }
}

// What is under the mouse stays there.
TEST(Camera, PansWithTheMouse) {
    Camera camera = MakeCamera();
    // The mouse goes 80 pixels right and 60 down. Its y axis points down while that of Project
    // points up, so the origin must end at a positive x and a negative y. The unchanged distance
    // shows that eye and target shift together.
    camera.PanHorizontal(300, 380);
    camera.PanVertical(200, 260);
    camera.UpdateViewMatrix();
    const Vector2 moved = Project(camera, {0, 0, 0});
    EXPECT_GT(moved.x, 0.1f);
    EXPECT_LT(moved.y, -0.1f);
    EXPECT_NEAR(Vector3::Distance(camera.GetPosition(), camera.GetTarget()), 10, 0.001f);
}

TEST(Camera, LooksStraightDown) {
    Camera camera = MakeCamera();
    camera.LookAt({0, 10, 0}, {0, 0, 0}, {0, 1, 0});
    // The view runs along the given up vector, so the two span no plane and can't yield a sideways
    // axis. Negative z serves as up instead, which keeps x to the right.
    EXPECT_TRUE(IsNear(camera.GetOrthogonalUp(), Vector3(0, 0, -1)));
    EXPECT_GT(Project(camera, {1, 0, 0}).x, 0.1f);
    EXPECT_GT(Project(camera, {0, 0, -1}).y, 0.1f);
}

TEST(Camera, FramesASphere) {
    // A radius of 2 gives 2 / sin(11.25°) = 10.2517. Radius 0 would give no distance at all, so it
    // is framed like a radius of 10. Without moveEye the eye stays at (0, 0, 10) and only the
    // target moves, which makes the distance the root of 1 + 100.
    const struct {
        float radius;
        bool moveEye;
        float distance;
    } cases[] = {
        {2, true, 10.2517f},
        {0, true, 51.258f},
        {2, false, Sqrt(101)},
    };
    for (const auto& c : cases) {
        Camera camera = MakeCamera();
        camera.FrameSphere(Sphere(c.radius), {1, 0, 0}, c.moveEye);
        EXPECT_TRUE(IsNear(camera.GetTarget(), Vector3(1, 0, 0)));
        EXPECT_NEAR(Vector3::Distance(camera.GetPosition(), camera.GetTarget()), c.distance, 0.001f);
    }
}

// All is in the picture, and something touches its edge.
TEST(Camera, ZoomsUntilEverythingFits) {
    const struct {
        const char* name;
        BasicArray<Sphere> spheres;
    } cases[] = {
        {"one in the middle", {Sphere({0, 0, 0}, 3)}},
        {"a row", {Sphere({-20, 0, 0}, 1), Sphere({0, 0, 0}, 1), Sphere({20, 0, 0}, 1)}},
        {"a tower in front", {Sphere({0, 0, 8}, 1), Sphere({0, 30, 8}, 1)}},
    };
    for (const auto& c : cases) {
        Camera camera = MakeCamera();
        camera.Rotate(0.4f);
        camera.Tilt(-0.3f);
        // A direction doesn't depend on where the camera is, so comparing it before and after
        // shows that fitting moves the eye without turning it.
        const Vector3 oldView = camera.GetViewMatrix().TransformVector({1, 2, 3});
        camera.ZoomToFit({0, 0, 0}, c.spheres, Width, Height);
        camera.UpdateViewMatrix();
        EXPECT_TRUE(IsNear(camera.GetViewMatrix().TransformVector({1, 2, 3}), oldView, 0.001f)) << c.name;
        // Starts well above 0, so that a camera too far back fails: with no sphere near an edge,
        // the value would not come down to 0.
        float nearestEdge = 1;
        for (const Sphere& sphere : c.spheres) {
            const Vector3 center = camera.GetViewMatrix().TransformPoint(sphere.center);
            for (const auto& [across, fieldOfView] :
                 {std::pair(center.x, camera.GetFieldOfView()),
                  std::pair(center.y, camera.GetViewportFieldOfView(Width, Height))}) {
                // Distance of the centre from the nearer side plane of the view, which goes
                // through the eye at half the field of view. The sphere is inside when this is at
                // least its radius. A centred sphere of radius 3 in the upright field of 18.63°
                // needs 3 / sin(9.32°), about 18.5 units.
                const float toSide = -center.z * Sin(fieldOfView / 2) - Abs(across) * Cos(fieldOfView / 2);
                EXPECT_GE(toSide, sphere.radius - 0.001f) << c.name;
                nearestEdge = Min(nearestEdge, toSide - sphere.radius);
            }
        }
        EXPECT_NEAR(nearestEdge, 0, 0.001f) << c.name;
    }
}

TEST(Camera, KeepsItsProjectionForAWindowWithoutSize) {
    Camera camera = MakeCamera();
    const Matrix3D before = camera.GetProjectionMatrix();
    // A height or width of 0 leaves no usable ratio between them, so either call must keep the
    // last good matrix.
    camera.SetViewportSize(800, 0);
    camera.SetViewportSize(0, 600);
    EXPECT_TRUE(IsNear(camera.GetProjectionMatrix(), before));
}
}
