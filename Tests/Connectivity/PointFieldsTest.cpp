/*
 * Tests the fields that connect at a single point: balls in sockets, hinge halves and fixed
 * connections. Each kind is taken through TestConnection, which judges a given placement, and
 * through snapping, which moves a partner to a placement that connects. Connect then fills in a
 * joint whose side a is the field it is called on and whose side b is the partner, so bounds
 * change sign when the roles are swapped. Subtypes come in pairs, such as 2 with 3, and limits on
 * distance are squared.
 */
#include "Connectivity/ConnectionFieldBall.h"
#include "Connectivity/ConnectionFieldFixed.h"
#include "Connectivity/ConnectionFieldHinge.h"
#include "Placing.h"

namespace PLOQ {
using Field = ConnectionField;

static const Matrix3D Here;
static constexpr float Degree = Pi / 180;

static RefPointer<ConnectionFieldHinge> Hinge(int subtype, const ConnectionFieldHinge::Settings& settings = {}) {
    return CreateHingeConnectionField(Here, subtype, settings);
}

TEST(BallField, ConnectsWhereItLies) {
    const auto socket = CreateBallConnectionField(Here, 2), ball = CreateBallConnectionField(Here, 3);
    // The angle doesn't matter to a ball. Its place does: an offset of 0.03 still connects, 0.05
    // doesn't.
    EXPECT_EQ(socket->TestConnection(Here, *ball, Turned(AlongX, 77, At(0.03f, 0, 0)), nullptr), Field::Movable);
    EXPECT_EQ(socket->TestConnection(Here, *ball, At(0.05f, 0, 0), nullptr), Field::Unrelated);
    EXPECT_EQ(socket->TestConnection(Here, *socket, Here, nullptr), Field::Unrelated) << "two sockets";
    EXPECT_EQ(socket->TestConnection(Here, *CreateBallConnectionField(Here, 4), Here, nullptr), Field::Unrelated);
    EXPECT_EQ(socket->TestConnection(Here, *Hinge(3), Here, nullptr), Field::Unrelated);
}

TEST(BallField, TakesOnePartner) {
    const auto socket = CreateBallConnectionField(Here, 2), ball = CreateBallConnectionField(Here, 3);
    const auto secondBall = CreateBallConnectionField(Here, 3);
    const Matrix3D place = Turned(AlongX, 77, At(0.5f, 0, 0));
    const Snap snap = SnapNearest(*socket, Here, *secondBall, place);
    EXPECT_TRUE(Field::Connects(snap.rule));
    // Snapping moves the ball into the socket but keeps its turn of 77 degrees.
    EXPECT_TRUE(IsNear(snap.aligned, Turned(AlongX, 77)));
    EXPECT_EQ(SnapNearest(*socket, Here, *secondBall, At(0.7f, 0, 0)).rule, Field::Unrelated) << "too far off";
    // The offset of 0.5 is 0.25 when squared, more than 0.2, though it is within reach without a
    // limit.
    EXPECT_EQ(SnapNearest(*socket, Here, *secondBall, place, 0.2f).rule, Field::Unrelated) << "beyond the limit";

    Field::Attributes joint;
    // A point field has no cells to pair, so empty indices are enough.
    socket->Connect(*ball, {}, joint);
    EXPECT_FALSE(joint.hasAngularBounds || joint.excludesCollision);
    EXPECT_FALSE(socket->CanConnectCells(0, *secondBall, 0));
    EXPECT_EQ(SnapNearest(*socket, Here, *secondBall, place).rule, Field::Unrelated);
    // Nothing keeps a model from having two balls in one socket. One of them can go without the other.
    secondBall->Connect(*socket, {}, joint);
    // The socket must still be full, because the first ball hasn't left. Taking out one of two
    // partners may not clear the other.
    secondBall->Disconnect(*socket, {});
    EXPECT_TRUE(socket->IsFull());
    EXPECT_FALSE(secondBall->IsFull());
    socket->Disconnect(*ball, {});
    EXPECT_TRUE(Field::Connects(SnapNearest(*socket, Here, *secondBall, place).rule));
}

TEST(BallField, SnapsWhereItIsSeen) {
    const auto socket = CreateBallConnectionField(Here, 2), ball = CreateBallConnectionField(Here, 3);
    const Vector3 eye(0, 0, 10);
    // The ball is held halfway between the eye and the socket, so an offset of 0.3 is seen as 0.6
    // at the socket. The 0.4 below is seen as 0.8, which is out of reach.
    const Snap snap = SnapAlongRay(*socket, Here, *ball, At(0.3f, 0, 5), eye); // 0.6 beside the socket
    EXPECT_TRUE(Field::Connects(snap.rule));
    // The eye is 10 away from the socket, hence 100.
    EXPECT_NEAR(snap.distanceSquared, 100, 0.001f);
    EXPECT_EQ(SnapAlongRay(*socket, Here, *ball, At(0.4f, 0, 5), eye).rule, Field::Unrelated);
    EXPECT_EQ(SnapAlongRay(*socket, Here, *ball, At(0, 0, 15), eye).rule, Field::Unrelated) << "behind the eye";
}

TEST(BallField, BendsWhereItIsFlexible) {
    const Matrix3D place = At(1, 2, 3);
    const auto end = CreateBallConnectionField(place, 999000), next = CreateBallConnectionField(Here, 999001);
    // As the checks below show, the values are the lower and upper bound of the twist, the angle
    // of the cone, and the stiffness against twisting and swinging.
    end->SetFlex({-30 * Degree, 45 * Degree, 60 * Degree, 2, 3});
    Field::Attributes joint;
    end->Connect(*next, {}, joint);
    EXPECT_TRUE(joint.hasAngularSpring && joint.hasAngularBounds && joint.excludesCollision);
    EXPECT_FLOAT_EQ(joint.lowerAngularBound, -30 * Degree);
    EXPECT_FLOAT_EQ(joint.upperAngularBound, 45 * Degree);
    EXPECT_FLOAT_EQ(joint.coneAngle, 60 * Degree);
    EXPECT_FLOAT_EQ(joint.angularStiffness, 2);
    EXPECT_FLOAT_EQ(joint.swingStiffness, 3);
    EXPECT_TRUE(IsNear(joint.a.anchor, Vector3(1, 2, 3)));

    Field::Attributes reversed;
    next->Connect(*end, {}, reversed);
    // Seen from the other side a twist has the opposite sign, so the bounds are negated and trade
    // places: -30 to 45 becomes -45 to 30. The anchor moves from side a to side b.
    EXPECT_FLOAT_EQ(reversed.lowerAngularBound, -45 * Degree);
    EXPECT_FLOAT_EQ(reversed.upperAngularBound, 30 * Degree);
    EXPECT_TRUE(IsNear(reversed.b.anchor, Vector3(1, 2, 3)));
}

TEST(HingeField, ConnectsWithinItsRange) {
    const auto free = Hinge(2), oriented = Hinge(2, {.oriented = true});
    const auto limited = Hinge(2, {.hasLimits = true, .limits = {-0.5f, 0.5f}, .flippedLimits = {0, 1}});
    // This range ends just where angles wrap around. Turning the other half by -Pi opens the hinge
    // by Pi, which has to be accepted although it is the same angle as -Pi. A rounding of 0.0005
    // beyond it is accepted too, 0.01 isn't.
    const auto opensByHalf = Hinge(2, {.hasLimits = true, .limits = {0, Pi}});
    const struct {
        const char* name;
        RefPointer<ConnectionFieldHinge> half;
        int otherSubtype;
        Vector3 axis;
        float radians;
        int rule;
    } cases[] = {
        {"at any angle", free, 3, AlongY, 2, 4},
        {"upside down", free, 3, AlongX, Pi, 4},
        {"leaning", free, 3, AlongX, 0.1f, 0},
        {"halves that don't fit", free, 5, AlongY, 0, 1},
        {"oriented", oriented, 3, AlongY, 2, 4},
        {"oriented, upside down", oriented, 3, AlongX, Pi, 0},
        {"at the end of its range", limited, 3, AlongY, 0.5f, 4},
        {"at the other end", limited, 3, AlongY, -0.5f, 4},
        {"beyond its range", limited, 3, AlongY, 0.6f, 1},
        {"opened by half a turn", opensByHalf, 3, AlongY, -Pi, 4},
        {"and by a hair more", opensByHalf, 3, AlongY, -Pi - 0.0005f, 4},
        {"and too far", opensByHalf, 3, AlongY, -Pi - 0.01f, 1},
    };
    for (const auto& c : cases) {
        const Matrix3D place = Turned(c.axis, c.radians / Degree);
        Field::ConnectionIndices indices;
        // The rules are numbers again: 4 is Movable, 1 Blocked and 0 Unrelated. An angle out of
        // range blocks, whereas a wrong axis or a forbidden flip means that the halves have
        // nothing to do with each other.
        EXPECT_EQ(c.half->TestConnection(Here, *Hinge(c.otherSubtype), place, &indices), c.rule) << c.name;
        // The only connecting cases about X are those turned by Pi, and there the caller has to
        // learn that the partner is upside down.
        EXPECT_EQ(indices.flipped, c.rule == 4 && c.axis.x == 1) << c.name;
    }
}

TEST(HingeField, SnapsIntoItsRange) {
    // In degrees the range is about -29 to 11, and about 6 to 17 when flipped. Of the turns tried
    // below, -80 and 80 lie outside both, so snapping has to bring them back to a bound.
    const ConnectionFieldHinge::Settings range = {
        .hasLimits = true, .limits = {-0.5f, 0.2f}, .flippedLimits = {0.1f, 0.3f}};
    // Whichever half moves, it comes to rest where the two connect.
    for (const bool isEvenMoving : {false, true})
        for (const float degrees : {-80.0f, -20.0f, 5.0f, 80.0f})
            for (const bool isFlipped : {false, true}) {
                const auto even = Hinge(2, range), odd = Hinge(3);
                const auto &target = isEvenMoving ? odd : even, &moving = isEvenMoving ? even : odd;
                // The extra 20 degrees about X make the moving half lean, so its axis has to be
                // straightened as well. The place set next is also a little off.
                Matrix3D place = Turned(AlongY, degrees) * Turned(AlongX, isFlipped ? 180 + 20 : 20);
                place.SetPosition({0.3f, 0.2f, 0});
                const Snap snap = SnapNearest(*target, Here, *moving, place);
                ASSERT_TRUE(Field::Connects(snap.rule));
                Field::ConnectionIndices indices;
                // The snapped placement is tested anew, because one that stops a rounding beyond
                // the bound would no longer connect.
                EXPECT_EQ(target->TestConnection(Here, *moving, snap.aligned, &indices), Field::Movable)
                    << (isEvenMoving ? "even half, " : "odd half, ") << degrees << snap.aligned;
                EXPECT_EQ(indices.flipped, isFlipped);
            }
    // An oriented hinge may not be flipped, not even by snapping, and a lean of 50 degrees is too
    // much to straighten.
    EXPECT_EQ(SnapNearest(*Hinge(2, {.oriented = true}), Here, *Hinge(3), Turned(AlongX, 180)).rule, 0);
    EXPECT_EQ(SnapNearest(*Hinge(2), Here, *Hinge(3), Turned(AlongX, 50)).rule, 0);
}

TEST(HingeField, TellsItsJoint) {
    const auto even = Hinge(2, {.hasLimits = true, .limits = {-0.5f, 0.2f}, .flippedLimits = {0.1f, 0.3f}});
    const auto odd = Hinge(3);
    Field::ConnectionIndices flipped;
    // Connect gets no matrices, so it relies on the indices to tell it that the partner is upside
    // down and which of the two ranges applies.
    flipped.flipped = true;
    Field::Attributes joint;
    odd->Connect(*even, flipped, joint);
    EXPECT_TRUE(joint.hasAngularBounds);
    // The flipped range of the even half is 0.1 to 0.3. Here the odd half is side a, so it turns
    // into -0.3 to -0.1.
    EXPECT_FLOAT_EQ(joint.lowerAngularBound, -0.3f);
    EXPECT_FLOAT_EQ(joint.upperAngularBound, -0.1f);
    EXPECT_TRUE(IsNear(joint.a.axis, AlongY));
    EXPECT_TRUE(IsNear(joint.b.axis, -AlongY));
    odd->Disconnect(*even, flipped);

    even->Connect(*odd, {}, joint);
    // With the even half as side a and no flip, its ordinary range is passed on unchanged.
    EXPECT_FLOAT_EQ(joint.lowerAngularBound, -0.5f);
    EXPECT_FLOAT_EQ(joint.upperAngularBound, 0.2f);
    EXPECT_TRUE(IsNear(joint.b.axis, -AlongY));
}

TEST(FixedField, HoldsItsPartnerAsItIs) {
    const auto round = CreateFixedConnectionField(Here, 2, 1), square = CreateFixedConnectionField(Here, 2, 0);
    const auto far = CreateFixedConnectionField(Here, 20, 1);
    const auto partner = CreateFixedConnectionField(Here, 3, 0), farPartner = CreateFixedConnectionField(Here, 21, 0);
    // The last argument of the factory tells the two apart: with 1 the partner may have any turn
    // about Y, with 0 it has to be aligned. Partners of another pair, such as 2 and 21, are
    // Blocked.
    EXPECT_EQ(round->TestConnection(Here, *partner, Turned(AlongY, 30), nullptr), Field::Rigid);
    EXPECT_EQ(square->TestConnection(Here, *partner, Turned(AlongY, 30), nullptr), Field::Unrelated);
    EXPECT_EQ(square->TestConnection(Here, *partner, Here, nullptr), Field::Rigid);
    EXPECT_EQ(square->TestConnection(Here, *farPartner, Here, nullptr), Field::Blocked);

    // A square field takes away both the offset and the lean, so the partner ends up exactly on
    // it.
    EXPECT_TRUE(IsNear(SnapNearest(*square, Here, *partner, Turned(AlongX, 40, At(0.5f, 0, 0))).aligned, Here));
    // The partner is turned by 70 degrees first and then leaned by 40. Only the lean is taken
    // away, as the round field leaves the turn free.
    const Snap turned = SnapNearest(*round, Here, *partner, Turned(AlongX, 40) * Turned(AlongY, 70));
    EXPECT_EQ(turned.rule, Field::Rigid);
    EXPECT_TRUE(IsNear(turned.aligned, Turned(AlongY, 70)));
    EXPECT_EQ(SnapNearest(*round, Here, *partner, Turned(AlongX, 50)).rule, Field::Unrelated);
    // Subtypes 20 and 21 reach much further than 2 and 3. They take a partner that is 3.9 away and
    // leans by 75 degrees, while the others already refuse 0.7 or 50 degrees.
    EXPECT_EQ(SnapNearest(*far, Here, *farPartner, Turned(AlongX, 75, At(3.9f, 0, 0))).rule, Field::Rigid);
    EXPECT_EQ(SnapNearest(*round, Here, *partner, At(0.7f, 0, 0)).rule, Field::Unrelated);
}

TEST(PointFields, AreHitByRays) {
    const auto ball = CreateBallConnectionField(Here, 2);
    float distanceSquared;
    int cell;
    Matrix3D offset;
    // A ray that passes the middle at 0.3 hits, one at 0.5 misses. From 5 away the squared
    // distance is within the limit of 30 but not within 20.
    EXPECT_TRUE(ball->PickByRay(Here, {{0.3f, 0, 5}, -AlongZ}, 30, distanceSquared, cell, offset));
    EXPECT_FALSE(ball->PickByRay(Here, {{0.5f, 0, 5}, -AlongZ}, 30, distanceSquared, cell, offset));
    EXPECT_FALSE(ball->PickByRay(Here, {{0.3f, 0, 5}, -AlongZ}, 20, distanceSquared, cell, offset));
    EXPECT_FALSE(ball->PickByRay(Here, {{0.3f, 0, 5}, AlongZ}, 30, distanceSquared, cell, offset));
    // A hinge isn't picked even by a ray straight through its middle.
    EXPECT_FALSE(Hinge(2)->PickByRay(Here, {{0, 0, 5}, -AlongZ}, 30, distanceSquared, cell, offset));
}
}
