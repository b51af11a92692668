/*
 * Checks the arithmetic of vectors, rectangles, boxes and matrices, with values worked out by hand
 * and with random placements that are inverted and multiplied back. The tests pin down
 * conventions: the right factor of a product acts first, turns go counter-clockwise, and the
 * camera looks along -z. Degenerate input, such as a vector without length or a matrix that
 * flattens space, must give a defined result or leave the old value.
 */
#include "Foundation/BoundingBox.h"
#include "Foundation/Matrix3D.h"
#include "Support/IsNear.h"
#include <random>

namespace PLOQ {
TEST(Maths, ForgivesRoundingInArccosines) {
    // The arccosine of 1.001 would be NaN, so the argument has to be limited. At 0.99999 the angle
    // is about 0.0045 and must not become 0.
    EXPECT_EQ(SafeAcos(1.001f), 0);
    EXPECT_EQ(SafeAcos(-1), Pi);
    EXPECT_GT(SafeAcos(0.99999f), 0) << "the limit itself is computed";
}

TEST(Vector3, KnowsItsDirection) {
    // The heading is the angle from +z towards +x and ignores y. Straight back is Pi, not -Pi.
    const struct {
        const char* name;
        Vector3 v;
        float heading;
    } cases[] = {
        {"+z", {0, 0, 1}, 0},
        {"+x", {1, 0, 0}, HalfPi},
        {"-x", {-1, 0, 0}, -HalfPi},
        {"-z", {0, 0, -1}, Pi},
        {"between -x and -z", {-1, 5, -1}, -0.75f * Pi},
        {"between +x and -z", {1, 0, -1}, 0.75f * Pi},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(c.v.Heading(), c.heading, 1e-5f) << c.name;
        const Vector3 across = Vector3::AnyPerpendicular(c.v);
        EXPECT_EQ(Vector3::Dot(across, c.v), 0) << c.name;
        EXPECT_FALSE(across.IsNearZero()) << c.name;
    }
    // Pointing downwards gives a positive elevation.
    EXPECT_NEAR(Vector3(0, -1, 1).Elevation(), Pi / 4, 1e-5f);
    Vector3 nowhere;
    nowhere.Normalize();
    EXPECT_EQ(nowhere.Length(), 0);
}

TEST(Vector3, ComparesWithATolerance) {
    const Vector3 v(0.8f, 0.32f, 0);
    EXPECT_TRUE(Vector3::Less(v, {0.800005f, 0.33f, -1})) << "x counts as equal, so y decides";
    EXPECT_FALSE(Vector3::Less(v, {0.800005f, 0.320005f, 0.000005f}));
    // The point is 0.08 off the line and still counts as near with 0.01, so the last argument is
    // no plain distance; the square, 0.0064, would fit.
    EXPECT_TRUE(Vector3::IsPointNearLine({1, 0, 0}, v, {99, 0.4f, 0}, 0.01f));
    EXPECT_TRUE(Vector3::AreLinesCoincident({1, 0, 0}, {-1, 0, 0}, v, {99, 0.32f, 0}, 0.001f));
    EXPECT_FALSE(Vector3::AreLinesCoincident({1, 0, 0}, {-1, 0, 0}, v, {99, 0.64f, 0}, 0.001f));
}

TEST(Rect, TellsInsideFromOutside) {
    const Rect window(0, 0, 800, 600);
    // Left and top belong to the rectangle, right and bottom don't, so rectangles side by side
    // share no point.
    EXPECT_TRUE(window.Contains({0, 599}) && !window.Contains({800, 10}) && !window.Contains({10, 600}));
    EXPECT_TRUE(window.IsInside(window));
    Rect button(Vector2(700, 500), Vector2(200, 50));
    EXPECT_FALSE(button.IsInside(window));
    button.Intersect(window);
    EXPECT_EQ(button, Rect(700, 500, 800, 550));
    // The cut button is 100 wide and keeps that size. Beside the window the intersection turns
    // inside out, with left 900 and right 800. Normalize swaps them, which gives an area again, so
    // HasArea has to be asked before it.
    button.MoveTo({900, 0});
    EXPECT_EQ(button, Rect(900, 0, 1000, 50));
    button.Intersect(window);
    EXPECT_FALSE(button.HasArea());
    button.Normalize();
    EXPECT_EQ(button, Rect(800, 0, 900, 50));
}

TEST(BoundingBox, GrowsFromNothingAndTurnsWithItsCorners) {
    BoundingBox box = BoundingBox::Empty();
    box.Expand(Vector3(1, 2, 3));
    EXPECT_TRUE(IsNear(box.Size(), Vector3()));
    box.Expand(Vector3(3, 1, 3));
    EXPECT_TRUE(IsNear(box.Center(), Vector3(2, 1.5f, 3)));

    Matrix3D quarterTurn;
    quarterTurn.SetRotationAboutY(HalfPi); // z becomes x, x becomes -z
    quarterTurn.SetPosition({10, 0, 0});
    // x from 1 to 3 becomes z from -1 to -3, so the old minimum corner doesn't turn into the new
    // one and the extremes must be found again. TransformLinear leaves out the shift by 10.
    const BoundingBox turned = BoundingBox::Transform(box, quarterTurn);
    EXPECT_TRUE(IsNear(turned.minimum, Vector3(13, 1, -3)));
    EXPECT_TRUE(IsNear(turned.maximum, Vector3(13, 2, -1)));
    EXPECT_TRUE(IsNear(BoundingBox::TransformLinear(box, quarterTurn).minimum, Vector3(3, 1, -3)));
}

// Some placement with a turn, a stretch and a place.
static Matrix3D SomePlacement(std::mt19937& random) {
    std::uniform_real_distribution<float> number(-3, 3);
    Matrix3D turn, stretch;
    turn.SetRotation({number(random), number(random), number(random)}, number(random));
    // With an uneven stretch the inverse isn't the transposed matrix, so a shortcut for pure turns
    // would fail.
    stretch.SetScale(1.5f, 0.5f, 2);
    turn *= stretch;
    turn.SetPosition({number(random), number(random), number(random)});
    return turn;
}

TEST(Matrix3D, ChainsAndInverts) {
    std::mt19937 random;
    const Vector3 p(0.8f, 0.32f, -1.6f);
    for (int i = 0; i < 100; ++i) {
        const Matrix3D a = SomePlacement(random), b = SomePlacement(random);
        EXPECT_TRUE(IsNear((a * b).TransformPoint(p), a.TransformPoint(b.TransformPoint(p)), 0.001f));
        Matrix3D inverse;
        ASSERT_TRUE(inverse.Invert(a));
        EXPECT_TRUE(IsNear(inverse * a, Matrix3D(), 0.001f));
        Matrix3D back = a * b;
        ASSERT_TRUE(Matrix3D::PreMultiplyByInverse(back, a));
        EXPECT_TRUE(IsNear(back, b, 0.001f));

        Matrix3D projection;
        projection.SetPerspective(1, 0.8f, 1, 100);
        // The projection changes the bottom row from 0, 0, 0, 1, so the inverse needs the whole
        // matrix.
        const Matrix3D general = projection * a;
        ASSERT_TRUE(inverse.Invert(general));
        EXPECT_TRUE(IsNear(inverse * general, Matrix3D(), 0.001f));
    }
    Matrix3D flat, target = SomePlacement(random);
    const Matrix3D before = target;
    flat.SetScale(1, 0, 1);
    // Scaling y by 0 can't be undone. Both calls report that and leave the target as it was.
    EXPECT_FALSE(target.Invert(flat));
    EXPECT_FALSE(Matrix3D::PreMultiplyByInverse(target, flat));
    EXPECT_EQ(target, before);
}

TEST(Matrix3D, TurnsCounterClockwise) {
    Matrix3D aboutX, aboutY, aboutZ, x, y;
    // The axes have length 2, which must not change the turn.
    aboutX.SetRotation({2, 0, 0}, HalfPi);
    aboutY.SetRotation({0, 2, 0}, HalfPi);
    aboutZ.SetRotation({0, 0, 2}, HalfPi);
    EXPECT_TRUE(IsNear(aboutX.TransformPoint({0, 1, 0}), Vector3(0, 0, 1)));
    EXPECT_TRUE(IsNear(aboutY.TransformPoint({0, 0, 1}), Vector3(1, 0, 0)));
    EXPECT_TRUE(IsNear(aboutZ.TransformPoint({1, 0, 0}), Vector3(0, 1, 0)));
    x.SetRotationAboutX(HalfPi);
    y.SetRotationAboutY(HalfPi);
    EXPECT_TRUE(IsNear(x, aboutX) && IsNear(y, aboutY));

    Vector3 back = aboutZ.TransformVector({1, 2, 3});
    aboutZ.InverseRotateVector(back);
    EXPECT_TRUE(IsNear(back, Vector3(1, 2, 3)));

    Matrix3D euler, rotated;
    euler.SetEulerRotation(0.3f, -2, 1.2f);
    x.SetRotationAboutX(0.3f);
    y.SetRotationAboutY(-2);
    Matrix3D z;
    z.SetRotation({0, 0, 1}, 1.2f);
    // SetEulerRotation turns about z first, then x, then y. Rotate, below, turns about x, then y,
    // then z, so the same angles give another matrix.
    EXPECT_TRUE(IsNear(euler, y * x * z));
    float ax, ay, az;
    euler.GetEulerRotation(ax, ay, az);
    EXPECT_TRUE(IsNear(Vector3(ax, ay, az), Vector3(0.3f, -2, 1.2f)));

    rotated.SetPosition({1, 2, 3});
    rotated.Rotate(0.3f, -2, 1.2f);
    EXPECT_TRUE(rotated.AlmostEqual3x3(z * y * x, 0.0001f));
    EXPECT_TRUE(IsNear(rotated.GetPosition(), Vector3(1, 2, 3)));

    Matrix3D hinge;
    // The pivot (2, 1, 0) just moves by 5 along z. (3, 1, 0) is 1 to its right, which the quarter
    // turn makes 1 above it: (2, 2, 5) after the shift.
    hinge.SetRotationAbout({0, 0, 1}, {0, 0, 5}, {2, 1, 0}, HalfPi);
    EXPECT_TRUE(IsNear(hinge.TransformPoint({2, 1, 0}), Vector3(2, 1, 5)));
    EXPECT_TRUE(IsNear(hinge.TransformPoint({3, 1, 0}), Vector3(2, 2, 5)));
}

TEST(Matrix3D, TellsAxisAndAngle) {
    // At half a turn an axis and its opposite give the same matrix; the expected axes have their
    // largest component positive, which settles the sign. Without a turn every axis would fit, and
    // y is the answer.
    const struct {
        const char* name;
        Vector3 axis;
        float angle;
    } cases[] = {
        {"no turn", {0, 1, 0}, 0},
        {"slanted", {0.6f, 0, -0.8f}, 1},
        {"hardly any", {0.6f, 0, -0.8f}, 0.002f},
        {"nearly half", {0.6f, 0, -0.8f}, Pi - 0.002f},
        {"half about x", {1, 0, 0}, Pi},
        {"half about y", {0, 1, 0}, Pi},
        {"half about z", {0, 0, 1}, Pi},
        {"half, mostly x", {0.8f, 0.48f, -0.36f}, Pi},
        {"half, mostly y", {0.48f, 0.8f, 0.36f}, Pi},
        {"half, mostly z", {-0.36f, 0.48f, 0.8f}, Pi},
    };
    for (const auto& c : cases) {
        Matrix3D turn;
        turn.SetRotation(c.axis, c.angle);
        float angle;
        Vector3 axis;
        turn.GetAxisAngle(angle, axis);
        EXPECT_NEAR(angle, c.angle, 1e-4f) << c.name;
        EXPECT_TRUE(IsNear(axis, c.axis)) << c.name;
    }
}

TEST(Matrix3D, ShowsWhatTheCameraSees) {
    Matrix3D view;
    // The up vector has neither unit length nor a right angle to the view, so SetLookAt has to
    // straighten it.
    view.SetLookAt({5, 3, 0}, {0, 3, 0}, {0.2f, 2, 0});
    EXPECT_TRUE(IsNear(view.TransformPoint({5, 3, 0}), Vector3()));
    EXPECT_TRUE(IsNear(view.TransformPoint({0, 3, 0}), Vector3(0, 0, -5)));
    EXPECT_TRUE(IsNear(view.TransformVector({0, 0, -1}), Vector3(1, 0, 0))) << "right of the camera";

    // After the division by w, which is -z.
    const auto project = [](const Matrix3D& m, const Vector3& p) {
        return m.TransformPoint(p) / (m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15]);
    };
    Matrix3D projection;
    projection.SetPerspective(HalfPi, 2 * Atan(0.5f), 1, 100);
    // At distance 1 the view reaches 1 sideways and 0.5 up. Depth runs from 0 at the near plane to
    // 1 at the far one, but from -1 to 1 in the orthographic matrix below.
    EXPECT_TRUE(IsNear(project(projection, {1, 0.5f, -1}), Vector3(1, 1, 0)));
    EXPECT_TRUE(IsNear(project(projection, {-100, -50, -100}), Vector3(-1, -1, 1)));
    projection.MakeOrthographic({0, 0, 800, 600}, 1, 3);
    // The rectangle's y grows downwards and the result's upwards, so y = 0 becomes 1.
    EXPECT_TRUE(IsNear(project(projection, {0, 0, -1}), Vector3(-1, 1, -1)));
    EXPECT_TRUE(IsNear(project(projection, {800, 600, -3}), Vector3(1, -1, 1)));
}
}
