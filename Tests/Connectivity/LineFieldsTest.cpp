/*
 * Tests the fields that connect along a line: axles, rails and sliders. Tables of cases place one
 * field against another and compare the rule, and for snaps also the aligned matrix.
 * TestConnection judges a place as it is, while SnapNearest and SnapAlongRay look for a place
 * nearby that connects. Axles and sliders go up from their start along Y and rails along -Z, so a
 * place given by its start covers one length from there. The fields are mostly made at the origin,
 * and the test passes their worlds in.
 */
#include "Connectivity/ConnectionFieldAxle.h"
#include "Connectivity/ConnectionFieldRail.h"
#include "Connectivity/ConnectionFieldSlider.h"
#include "Connectivity/LineConnectionRules.h"
#include "Placing.h"

namespace PLOQ {
using Field = ConnectionField;

static const Matrix3D Here;
static Matrix3D Up(float y) {
    return At(0, y, 0);
}
// Points down, its start at this height.
static Matrix3D DownFrom(float y) {
    return Turned(AlongX, 180, Up(y));
}

// A case has at most one of these, so that its outcome can be put down to a single setting.
enum Trait { Plain, StartCapped, EndCapped, Grabbing, RequiringGrip };
static RefPointer<ConnectionFieldAxle> Axle(int subtype, float length, Trait trait = Plain) {
    // The inner braces are needed because the length belongs to a nested part of the settings. The
    // traits are set one by one afterwards, and Plain leaves them all off.
    AxleSettings settings = {{.length = length}};
    settings.startCapped = trait == StartCapped;
    settings.endCapped = trait == EndCapped;
    settings.grabbing = trait == Grabbing;
    settings.requireGrabbing = trait == RequiringGrip;
    return CreateAxleConnectionField(Here, subtype, settings);
}

TEST(AxleField, ConnectsWhereItFits) {
    const struct {
        const char* name;
        RefPointer<ConnectionFieldAxle> hole, axle;
        // An upright axle covers start to start + length, an upside-down one start - length to
        // start. So the end cap at 0.8 is pierced by an axle turned down from 0.9, and an axle of
        // 2.4 that starts at -1.6 has its end exactly at 0.8, where its head no longer sticks in
        // the hole. "Hardly in" overlaps by 0.003 only, which counts as not touching.
        float start; // of the axle; the hole goes up from 0
        bool isUpsideDown;
        // For subtypes 2 and 3 the offset must be a multiple of the axle's length: with 0.4, a
        // start at 0.4 gives 4 and one at 0.2 gives 1.
        int rule;
    } cases[] = {
        {"one length in", Axle(3, 1.2f, Plain), Axle(2, 0.4f, Plain), 0.4f, false, 4},
        {"half a length in", Axle(3, 1.2f, Plain), Axle(2, 0.4f, Plain), 0.2f, false, 1},
        {"two lengths in, upside down", Axle(3, 1.2f, Plain), Axle(2, 0.4f, Plain), 0.8f, true, 4},
        {"as long as its hole", Axle(19, 0.8f, Plain), Axle(2, 0.8f, Plain), 0, false, 4},
        {"as long as its hole, upside down", Axle(3, 0.8f, Plain), Axle(2, 0.8f, Plain), 0.8f, true, 4},
        {"as long as its hole, a bit out", Axle(3, 0.8f, Plain), Axle(2, 0.8f, Plain), 0.08f, false, 1},
        {"a step from the hole's end", Axle(3, 0.8f, Plain), Axle(8, 0.4f, Plain), 0.08f, false, 4},
        {"at the hole's end", Axle(3, 0.8f, Plain), Axle(8, 0.4f, Plain), 0, false, 1},
        {"taken by its end", Axle(17, 0.8f, Plain), Axle(2, 0.8f, Plain), 0, false, 4},
        {"taken by its end, upside down", Axle(17, 0.8f, Plain), Axle(2, 0.8f, Plain), 0.8f, true, 4},
        {"taken by its middle", Axle(17, 0.8f, Plain), Axle(2, 0.8f, Plain), 0.3f, false, 1},
        {"slides freely", Axle(7, 0.8f, Plain), Axle(4, 2.4f, Plain), -0.333f, false, 4},
        {"hardly in", Axle(7, 0.8f, Plain), Axle(4, 2.4f, Plain), 0.797f, false, 0},
        {"through a capped start", Axle(7, 0.8f, StartCapped), Axle(4, 2.4f, Plain), -0.01f, false, 1},
        {"up to a capped start", Axle(7, 0.8f, StartCapped), Axle(4, 2.4f, Plain), 0, false, 4},
        {"through a capped end, upside down", Axle(7, 0.8f, EndCapped), Axle(4, 2.4f, Plain), 0.9f, true, 1},
        {"its own head sticks in the hole", Axle(7, 0.8f, Plain), Axle(4, 2.4f, StartCapped), 0.1f, false, 1},
        {"its own head at the hole's end", Axle(7, 0.8f, Plain), Axle(4, 2.4f, EndCapped), -1.6f, false, 4},
        {"a hole that needs a grip", Axle(7, 1, RequiringGrip), Axle(4, 1, Plain), 0, false, 1},
        {"a hole that finds its grip", Axle(7, 1, RequiringGrip), Axle(4, 1, Grabbing), 0, false, 4},
        {"two that don't know each other", Axle(7, 1, Plain), Axle(2, 1, Plain), 0, false, 0},
    };
    for (const auto& c : cases) {
        const Matrix3D place = c.isUpsideDown ? DownFrom(c.start) : Up(c.start);
        // Made anew for each case, so that `flipped` can't be left over from the one before.
        Field::ConnectionIndices indices;
        EXPECT_EQ(c.hole->TestConnection(Here, *c.axle, place, &indices), c.rule) << c.name;
        // Set only where the fields really connect: an upside-down axle that is blocked leaves it
        // false.
        EXPECT_EQ(indices.flipped, c.rule == 4 && c.isUpsideDown) << c.name;
        // The answer must not depend on which field is asked, and the indices may be null if the
        // caller doesn't want them.
        EXPECT_EQ(c.axle->TestConnection(place, *c.hole, Here, nullptr), c.rule) << c.name << ", asked the other way";
    }
}

TEST(AxleField, ConnectsOnOneLineOnly) {
    const auto hole = Axle(7, 1), axle = Axle(4, 1), crossHole = Axle(5, 1);
    // The leeway sideways ends between 0.04 and 0.06, and a tilt of one degree is already too
    // much.
    EXPECT_EQ(hole->TestConnection(Here, *axle, At(0.04f, 0, 0), nullptr), Field::Movable);
    EXPECT_EQ(hole->TestConnection(Here, *axle, At(0.06f, 0, 0), nullptr), Field::Unrelated);
    EXPECT_EQ(hole->TestConnection(Here, *axle, Turned(AlongX, 1), nullptr), Field::Unrelated);
    // A cross axle in a cross hole fits at quarter turns. At 30 degrees the two still share their
    // line, so the answer is Blocked and not Unrelated.
    EXPECT_EQ(crossHole->TestConnection(Here, *axle, Turned(AlongY, 90), nullptr), Field::Rigid);
    EXPECT_EQ(crossHole->TestConnection(Here, *axle, Turned(AlongY, 30), nullptr), Field::Blocked);
}

TEST(AxleField, SnapsToItsSteps) {
    // Marks the cases that must not snap. It lies far from any height used here and is compared
    // exactly.
    const float none = -100;
    const struct {
        const char* name;
        RefPointer<ConnectionFieldAxle> target, moving;
        float start;
        bool isUpsideDown;
        // The start after snapping. With small steps 0.13 is 1.6 steps of 0.08 and goes to 2
        // steps, 0.16; with steps of 0.4, 0.5 goes to 0.4. Being pushed to a cap or drawn to an
        // end works over 0.3, as from 1.1 to 0.8, but not over 0.5. That refusal has nothing to do
        // with the distance limit of SnapNearest, which is far larger.
        float end;
    } cases[] = {
        {"small steps", Axle(7, 0.8f, Plain), Axle(4, 0.4f, Plain), 0.13f, false, 0.16f},
        {"steps of its length", Axle(3, 1.2f, Plain), Axle(2, 0.4f, Plain), 0.5f, false, 0.4f},
        {"steps of the target's length", Axle(2, 0.4f, Plain), Axle(3, 1.2f, Plain), -0.5f, false, -0.4f},
        {"pushed back to a cap", Axle(7, 0.8f, StartCapped), Axle(4, 0.4f, Plain), -0.3f, false, 0},
        {"too far beyond a cap", Axle(7, 0.8f, StartCapped), Axle(4, 1, Plain), -0.5f, false, none},
        {"its head pushed out of the hole", Axle(7, 0.8f, Plain), Axle(4, 2, StartCapped), 0.7f, true, 0.8f},
        {"its end drawn to the hole", Axle(17, 0.8f, Plain), Axle(2, 0.8f, Plain), 1.1f, true, 0.8f},
        {"its end too far from the hole", Axle(17, 0.8f, Plain), Axle(2, 0.8f, Plain), 0.3f, true, none},
    };
    for (const auto& c : cases) {
        const Matrix3D place = c.isUpsideDown ? DownFrom(c.start) : Up(c.start);
        const Snap snap = SnapNearest(*c.target, Here, *c.moving, place);
        EXPECT_EQ(Field::Connects(snap.rule), c.end != none) << c.name;
        // A refused snap has no aligned matrix worth comparing.
        if (c.end != none) {
            EXPECT_TRUE(IsNear(snap.aligned, c.isUpsideDown ? DownFrom(c.end) : Up(c.end))) << c.name;
        }
    }
}

TEST(AxleField, TurnsIntoLine) {
    const auto hole = Axle(5, 1), cross = Axle(4, 1);
    const struct {
        const char* name;
        Vector3 axis;
        // Upside down, the axle needs height 1 to cover the hole, since its length of 1 then goes
        // down to 0.
        float degrees, height;
        Vector3 y, z; // afterwards
    } cases[] = {
        {"to the nearest quarter, back", AlongY, 30, 0, AlongY, AlongZ},
        {"to the nearest quarter, forward", AlongY, 60, 0, AlongY, AlongX},
        {"leaning", AlongX, 40, 0, AlongY, AlongZ},
        {"leaning, upside down", AlongX, 160, 1, -AlongY, -AlongZ},
    };
    for (const auto& c : cases) {
        const Snap snap = SnapNearest(*hole, Here, *cross, Turned(c.axis, c.degrees, Up(c.height)));
        EXPECT_EQ(snap.rule, Field::Rigid) << c.name;
        // Two axes settle the whole rotation. Turning by 90 degrees about Y takes Z to X, which is
        // why 60 degrees, rounded to 90, ends with Z along X.
        EXPECT_TRUE(IsNear(snap.aligned.GetAxisY(), c.y)) << c.name;
        EXPECT_TRUE(IsNear(snap.aligned.GetAxisZ(), c.z)) << c.name;
    }
    // The lean allowed ends between 40 and 50 degrees.
    EXPECT_EQ(SnapNearest(*hole, Here, *cross, Turned(AlongX, 50)).rule, Field::Unrelated);
}

TEST(AxleField, SnapsWhereItIsSeen) {
    const auto hole = Axle(7, 1), axle = Axle(4, 1);
    const Vector3 eye(0, 0.5f, 10);
    // Halfway to the eye, and 0.1 below the middle of the picture: 0.2 on the far side.
    const Snap snap = SnapAlongRay(*hole, Here, *axle, At(0, -0.1f, 5), eye);
    EXPECT_EQ(snap.rule, Field::Movable);
    EXPECT_TRUE(IsNear(snap.aligned.GetAxisY(), AlongY));
    // The ray goes on past the axle: 0.3 aside at half the way becomes 0.6 aside at the hole.
    EXPECT_EQ(SnapAlongRay(*hole, Here, *axle, At(0.3f, 0, 5), eye).rule, Field::Unrelated) << "seen beside the hole";
    // The hole's line is 10 away from the eye at its nearest, so its square can't be below 100.
    EXPECT_EQ(SnapAlongRay(*hole, Here, *axle, At(0, 0, 5), eye, 99).rule, Field::Unrelated) << "too far away";
    // From the eye to itself there is no direction, so there is no ray to follow.
    EXPECT_EQ(SnapAlongRay(*hole, Here, *axle, At(0, 0.5f, 10), eye).rule, Field::Unrelated) << "in the eye";
}

TEST(AxleField, IsHitByRays) {
    const auto hole = Axle(7, 1);
    // Goes down as fast as it goes inwards. From (3.2, 4) it passes the top of the hole, y = 1, at
    // x = 0.2 and meets the middle line at 0.8. From (2.8, 4) it passes the top at x = -0.2, and
    // from (2.7, 4) at -0.3, which is outside.
    const Vector3 slanting = (-AlongX - AlongY) / Sqrt(2.0f);
    const struct {
        const char* name;
        Vector3 origin, direction;
        bool isHit;
        float along;
    } cases[] = {
        {"from the side", {5, 0.3f, 0.2f}, -AlongX, true, 0.32f},
        {"past the side", {5, 0.3f, 0.3f}, -AlongX, false, 0},
        {"beyond its end", {5, 1.1f, 0}, -AlongX, false, 0},
        {"from above", {0.1f, 5, 0}, -AlongY, true, 1.04f},
        {"from below", {0.1f, -5, 0}, AlongY, true, 0},
        {"from far away", {50, 0.3f, 0.2f}, -AlongX, false, 0},
        {"into the near side of its opening", {3.2f, 4, 0}, slanting, true, 0.8f},
        {"into the far side of its opening", {2.8f, 4, 0}, slanting, true, 1.04f},
        {"past the far side of its opening", {2.7f, 4, 0}, slanting, false, 0},
    };
    for (const auto& c : cases) {
        float distanceSquared;
        int cell;
        Matrix3D offset;
        // The limit of 100 is a squared distance: rays from 5 away reach the hole, the one from 50
        // away doesn't.
        EXPECT_EQ(hole->PickByRay(Here, {c.origin, c.direction}, 100, distanceSquared, cell, offset), c.isHit)
            << c.name;
        if (c.isHit) {
            // The place is rounded to steps of 0.08, so 0.3 becomes 0.32. The end at 1 is 12.5
            // steps and becomes 13, which puts it at 1.04, slightly beyond the hole.
            EXPECT_TRUE(IsNear(offset.GetPosition(), Vector3(0, c.along, 0))) << c.name;
        }
    }
}

TEST(AxleField, TellsItsJointAndItsAngle) {
    Matrix3D place = Turned(AlongX, 90, At(1, 2, 3)); // along Z
    const auto hole = CreateAxleConnectionField(place, 7, {{.length = 2}}), axle = Axle(4, 1);
    Field::ConnectionIndices indices;
    Field::JointFrame frame;
    // The frame is the hole's both times, whichever field is asked; the first argument tells which
    // one that is. Flipped, the axis turns round and the anchor moves to the hole's other end, 2
    // further along Z, from 3 to 5.
    hole->GetJointFrame(true, *axle, indices, frame);
    EXPECT_TRUE(IsNear(frame.axis, -AlongZ));
    EXPECT_TRUE(IsNear(frame.anchor, Vector3(1, 2, 3)));
    indices.flipped = true;
    axle->GetJointFrame(false, *hole, indices, frame);
    EXPECT_TRUE(IsNear(frame.axis, AlongZ));
    EXPECT_TRUE(IsNear(frame.anchor, Vector3(1, 2, 5)));

    float angle = 0;
    // The worlds passed in count here, not the place the hole was made with: that one lies along Z
    // and would share no line with the axle.
    EXPECT_EQ(axle->GetRotationAngle(Turned(AlongY, 30), *hole, Up(0.5f), -AlongY, AlongZ, Vector3(), angle), 4);
    EXPECT_NEAR(angle, Pi / 6, 0.0001f);
    // The axle ends at 1 and the hole begins at 1.5.
    EXPECT_EQ(axle->GetRotationAngle(Here, *hole, Up(1.5f), -AlongY, AlongZ, Vector3(), angle), 0) << "too far apart";
}

TEST(AxleField, RefusesUnknownSubtypes) {
    // Subtypes run from 0 to AxleSubtypeCount - 1. Outside of that the result is a null pointer,
    // which callers have to check.
    EXPECT_FALSE(CreateAxleConnectionField(Here, -1, {}));
    EXPECT_FALSE(CreateAxleConnectionField(Here, AxleSubtypeCount, {}));
    // An axle of subtype 2 steps by its own length, one of subtype 3 by 0.08 whatever its length.
    EXPECT_FLOAT_EQ(Axle(2, 0.8f)->GetStep(), 0.8f);
    EXPECT_FLOAT_EQ(Axle(3, 0.8f)->GetStep(), 0.08f);
}

// A rail goes from its origin along -Z.
TEST(RailField, ConnectsOnItsTrack) {
    // The track covers z from 0 to -4. A runner turned round goes along +Z instead, so at -1 it
    // lies on the track, but at 0 it lies wholly before the start.
    const auto track = CreateRailConnectionField(Here, 2, 4), runner = CreateRailConnectionField(Here, 3, 1);
    const struct {
        const char* name;
        Vector3 axis;
        float degrees, x, z;
        int rule;
    } cases[] = {
        {"on the track", AlongY, 0, 0, -2.2f, 2},     {"the other way round", AlongY, 180, 0, -1, 2},
        {"beyond the end", AlongY, 0, 0, -4, 0},      {"beyond the start, the other way round", AlongY, 180, 0, 0, 0},
        {"a little beside", AlongY, 0, 0.09f, -1, 2}, // the leeway ends at 0.1
        {"beside", AlongY, 0, 0.11f, -1, 0},          {"upside down", AlongZ, 180, 0, -1, 0},
    };
    for (const auto& c : cases) {
        const Matrix3D place = Turned(c.axis, c.degrees, At(c.x, 0, c.z));
        EXPECT_EQ(track->TestConnection(Here, *runner, place, nullptr), c.rule) << c.name;
    }
}

TEST(RailField, TakesOneOnItsOddSide) {
    const auto track = CreateRailConnectionField(Here, 2, 4), runner = CreateRailConnectionField(Here, 3, 1);
    const Matrix3D place = Turned(AlongY, 170, At(0.2f, 0.1f, -1.234f));
    const Snap snap = SnapNearest(*track, Here, *runner, place);
    EXPECT_EQ(snap.rule, Field::Rigid);
    // The turn and both offsets aside are corrected, while the place along the track is kept:
    // rails have no steps to round -1.234 to.
    EXPECT_TRUE(IsNear(snap.aligned, Turned(AlongY, 180, At(0, 0, -1.234f)), 0.05f));

    Field::Attributes joint;
    track->Connect(*runner, {}, joint);
    // Only the odd side is used up by a connection. The track takes further runners, but this
    // runner can't snap again until it is disconnected.
    EXPECT_TRUE(runner->IsFull());
    EXPECT_FALSE(track->IsFull());
    EXPECT_EQ(SnapNearest(*track, Here, *runner, place).rule, Field::Unrelated);
    EXPECT_EQ(SnapNearest(*track, Here, *CreateRailConnectionField(Here, 3, 1), place).rule, Field::Rigid);
    track->Disconnect(*runner, {});
    EXPECT_EQ(SnapNearest(*track, Here, *runner, place).rule, Field::Rigid);
}

TEST(SliderField, SnapsInSmallSteps) {
    const auto open = CreateSliderConnectionField(Here, 2, {.length = 1});
    const auto capped = CreateSliderConnectionField(Here, 2, {.length = 1, .startCapped = true});
    const auto slider = CreateSliderConnectionField(Here, 3, {.length = 1});
    EXPECT_TRUE(IsNear(SnapNearest(*open, Here, *slider, Up(0.13f)).aligned, Up(0.16f)));
    // Upside down the start is rounded the same way: 0.5 is 6.25 steps of 0.08 and goes to 6,
    // which is 0.48.
    EXPECT_TRUE(IsNear(SnapNearest(*open, Here, *slider, DownFrom(0.5f)).aligned, DownFrom(0.48f)));
    EXPECT_TRUE(IsNear(SnapNearest(*capped, Here, *slider, Up(-0.3f)).aligned, Here));
    EXPECT_EQ(SnapNearest(*capped, Here, *slider, Up(-0.5f)).rule, Field::Unrelated);
    EXPECT_EQ(SnapNearest(*open, Here, *slider, Turned(AlongY, 50)).rule, Field::Unrelated);

    EXPECT_EQ(open->TestConnection(Here, *slider, Up(0.16f), nullptr), Field::Movable);
    EXPECT_EQ(open->TestConnection(Here, *slider, Turned(AlongY, 30), nullptr), Field::Blocked);
    // Rigid once connected, although the test above answers Movable: a slider's place can be
    // chosen, but the joint doesn't move.
    EXPECT_TRUE(open->IsRigidConnection(*slider, {}));
}
}
