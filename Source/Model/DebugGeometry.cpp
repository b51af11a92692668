/*
 * Appends coloured lines or triangles for boxes, round shapes and connection fields to the debug
 * info that the caller passes in. Points are worked out in the shape's own frame and go through
 * its transform before they are stored. A sphere is a capsule of length 0, so both share one mesh
 * builder. Fields are drawn as lines only, through a pen that carries the output, the field's
 * frame and whether the field is full.
 */
#include "Model/DebugGeometry.h"
#include "Connectivity/ConnectionFieldFixed.h"
#include "Connectivity/ConnectionFieldHinge.h"
#include "Connectivity/ConnectionFieldLineHelper.h"
#include "Connectivity/ConnectionFieldPlanar.h"

namespace PLOQ {
// --- Boxes ---

void AddBoxDebugGeometry(SimplePhysicsSceneDebugInfo& info, const Matrix3D& transform, const BoundingBox& box,
                         const Color& color, DebugStyle style) {
    // Bit by bit of its number, a corner is at the low or at the high side of x, y and z.
    Vector3 corners[8];
    for (int i = 0; i < 8; ++i)
        corners[i] = transform.TransformPoint({(i & 1) != 0 ? box.maximum.x : box.minimum.x,
                                               (i & 2) != 0 ? box.maximum.y : box.minimum.y,
                                               (i & 4) != 0 ? box.maximum.z : box.minimum.z});
    const Vector3 axes[] = {transform.GetAxisX(), transform.GetAxisY(), transform.GetAxisZ()};
    for (int axis = 0; axis < 3; ++axis) {
        // The remainder is taken before the shift. Axis 1 gives along 2 (y), second 4 (z) and
        // third 1 (x), so the three stay in cyclic order, which the winding of the faces relies
        // on.
        const int along = 1 << axis, second = 1 << (axis + 1) % 3, third = 1 << (axis + 2) % 3;
        if (style == DebugStyle::Lines) {
            // The four corners that are low along this axis each start one edge, so three axes
            // give the 12 edges without a repeat.
            for (const int start : {0, second, third, second | third})
                info.lines.PushBack({corners[start], corners[start | along], color});
            continue;
        }
        for (const int side : {0, along}) {
            const Vector3 normal = side != 0 ? axes[axis] : -axes[axis];
            // Against the clock as seen from outside.
            const int next = side != 0 ? second : third, last = second + third - next;
            // The high x face visits corners 1, 3, 7, 5 and the low one 0, 4, 6, 2. Swapping next
            // and last is what keeps both facing outwards.
            const Vector3 &a = corners[side], &b = corners[side | next], &c = corners[side | second | third],
                          &d = corners[side | last];
            info.triangles.PushBack({{a, b, c}, {normal, normal, normal}, color});
            info.triangles.PushBack({{a, c, d}, {normal, normal, normal}, color});
        }
    }
}

// --- Round shapes ---

// A ball with its poles on the x axis, cut in the middle and drawn apart along it.
void AddCapsuleDebugGeometry(SimplePhysicsSceneDebugInfo& info, const Matrix3D& transform, float radius, float length,
                             const Color& color, DebugStyle style) {
    // Larger balls get finer meshes: radius 0 gives 16 divisions, radius 1 gives 20. The count is
    // rounded down to an even number so that a ring falls exactly on the middle, where the ball is
    // cut.
    const int divisions = (static_cast<int>((radius + 1) * (radius + 1)) + 16) / 2 * 2;
    struct Point {
        Vector3 position, normal;
    };
    // From one pole to the other.
    BasicArray<BasicArray<Point>> rings;
    const auto addRing = [&](int latitude, float start) {
        rings.PushBack({});
        const float angle = Pi * latitude / divisions;
        // Each ring holds divisions + 1 points, the last one back at the first, so the quads can
        // take i + 1 without wrapping round.
        for (int i = 0; i <= divisions; ++i) {
            const float longitude = TwoPi * i / divisions;
            const Vector3 normal(-Cos(angle), Sin(angle) * Cos(longitude), Sin(angle) * Sin(longitude));
            // The shift along x moves the position only; the normal stays that of the ball.
            rings.Back().PushBack(
                {transform.TransformPoint(normal * radius + Vector3(start, 0, 0)), transform.TransformVector(normal)});
        }
    };
    for (int latitude = 0; latitude <= divisions / 2; ++latitude)
        addRing(latitude, 0);
    // With a length, the middle ring comes twice, at 0 and at length, and the band between the two
    // is the straight wall. With length 0 the second one is skipped, as that band would have no
    // width.
    for (int latitude = divisions / 2 + (length == 0); latitude <= divisions; ++latitude)
        addRing(latitude, length);

    const unsigned last = rings.Size() - 1;
    for (unsigned ring = 0; ring < last; ++ring)
        for (int i = 0; i < divisions; ++i) {
            // a and b lie on this ring, d and c beside them on the next one towards the high x
            // pole. In this order the triangles wind as those of the box do.
            const Point &a = rings[ring][i], &b = rings[ring][i + 1], &c = rings[ring + 1][i + 1],
                        &d = rings[ring + 1][i];
            if (style == DebugStyle::Lines) {
                info.lines.PushBack({a.position, d.position, color});
                // Ring 0 is a pole, where a circle would shrink to a point. The other pole starts
                // no band, so it gets no circle either.
                if (ring > 0)
                    info.lines.PushBack({a.position, b.position, color});
                continue;
            }
            // At the poles one side of the quad has no length.
            if (ring > 0)
                info.triangles.PushBack({{a.position, b.position, c.position}, {a.normal, b.normal, c.normal}, color});
            // In the last band c and d meet at the pole, which leaves this triangle without area.
            if (ring + 1 < last)
                info.triangles.PushBack({{a.position, c.position, d.position}, {a.normal, c.normal, d.normal}, color});
        }
}

void AddSphereDebugGeometry(SimplePhysicsSceneDebugInfo& info, const Matrix3D& transform, const Sphere& sphere,
                            const Color& color, DebugStyle style) {
    Matrix3D center;
    // The centre is given in the frame of the transform, so the shift has to be on the right of
    // the product.
    center.SetPosition(sphere.center);
    AddCapsuleDebugGeometry(info, transform * center, sphere.radius, 0, color, style);
}

// --- Connection fields ---

namespace {
// Draws in the frame of a field.
struct FieldPen {
    // Only a reference, so a pen must not outlive the debug info.
    SimplePhysicsSceneDebugInfo& info;
    Matrix3D world;
    bool isFull;

    void DrawLine(const Vector3& start, const Vector3& end, const Color& color) const {
        info.lines.PushBack({world.TransformPoint(start), world.TransformPoint(end), color});
    }
    // The arms are the diagonals of a square in the field's xz plane.
    void DrawCross(const Vector3& middle, const Color& color) const {
        constexpr float half = 0.1f;
        DrawLine(middle - Vector3(half, 0, half), middle + Vector3(half, 0, half), color);
        DrawLine(middle - Vector3(half, 0, -half), middle + Vector3(half, 0, -half), color);
    }
    // Along x, y and z. An axis of length 0 is left out.
    void DrawAxes(float x, float y, float z) const {
        if (x != 0)
            DrawLine({}, {x, 0, 0}, isFull ? Color::Magenta() : Color::Red());
        if (y != 0)
            DrawLine({}, {0, y, 0}, isFull ? Color::Yellow() : Color::Green());
        if (z != 0)
            DrawLine({}, {0, 0, z}, isFull ? Color::Cyan() : Color::Blue());
    }
};
}

static void DrawCells(const FieldPen& pen, const ConnectionFieldPlanar& field) {
    // Width counts cells along the field's x axis and height along its z axis; y stands upright on
    // the cells.
    const float width = field.GetWidth() * ConnectionFieldPlanar::Pitch,
                height = field.GetHeight() * ConnectionFieldPlanar::Pitch;
    const Vector3 corners[] = {{}, {width, 0, 0}, {width, 0, height}, {0, 0, height}};
    for (int i = 0; i < 4; ++i)
        pen.DrawLine(corners[i], corners[(i + 1) % 4], Color::Black());
    pen.DrawLine({}, {0, 1, 0}, Color::Black());
    for (int i = 0; i < static_cast<int>(field.GetCells().Size()); ++i) {
        const ConnectionPoint& cell = field.GetCells()[i];
        // The type is tested first, so an empty cell stays faint whatever its remaining count is.
        // Of the others, those with nothing remaining are green.
        const Color color = cell.type == EmptyCell ? Color(0, 0, 0, 0.125f)
                            : cell.remaining != 0  ? Color::Red()
                                                   : Color::Green();
        pen.DrawCross(field.GetCellPosition(i), color);
    }
}

static void DrawCircle(const FieldPen& pen) {
    constexpr int segments = 24;
    constexpr float radius = 0.4f;
    const auto getPoint = [](int i) {
        return Vector3(radius * Cos(TwoPi * i / segments), 0, radius * Sin(TwoPi * i / segments));
    };
    // The last segment ends at i = 24, a full turn, which closes the circle.
    for (int i = 0; i < segments; ++i)
        pen.DrawLine(getPoint(i), getPoint(i + 1), Color::Green());
}

void AddConnectionFieldDebugLines(SimplePhysicsSceneDebugInfo& info, const Matrix3D& transform,
                                  const ConnectionField& field) {
    const FieldPen pen{info, transform * field.GetTransformation(), field.IsFull()};
    // The cast holds only for line fields, so this is a lambda that just the axle, rail and slider
    // cases call.
    const auto getLength = [&] { return static_cast<const ConnectionFieldLineHelper&>(field).GetLength(); };
    switch (field.GetFieldType()) {
    case ConnectionField::Planar: DrawCells(pen, static_cast<const ConnectionFieldPlanar&>(field)); break;
    case ConnectionField::Hinge: {
        const Color color = pen.isFull ? Color::Yellow() : Color::Green();
        pen.DrawCross({}, color);
        pen.DrawLine({}, {0, static_cast<const ConnectionFieldHinge&>(field).IsFlipped() ? -1.0f : 1.0f, 0}, color);
        pen.DrawLine({}, {-1, 0, 0}, color);
        break;
    }
    case ConnectionField::Axle: pen.DrawAxes(0.1f, getLength(), 0.1f); break;
    case ConnectionField::Ball: pen.DrawAxes(0.8f, 0.8f, 0.8f); break;
    case ConnectionField::Fixed:
        pen.DrawAxes(0.8f, 0.8f, 0);
        if (static_cast<const ConnectionFieldFixed&>(field).FitsAtAnyAngle())
            DrawCircle(pen);
        break;
    // Rails run towards negative z. The minimum keeps a very short rail visible: length 0 still
    // draws 0.1.
    case ConnectionField::Rail: pen.DrawAxes(0.1f, 0.1f, -Max(getLength(), 0.1f)); break;
    case ConnectionField::Slider: pen.DrawAxes(0.1f, getLength(), 0.1f); break;
    case ConnectionField::FieldTypeCount: break;
    }
}
}
