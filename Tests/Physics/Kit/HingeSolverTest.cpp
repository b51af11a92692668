/*
 * Checks how jointed bricks move when one joint is turned or pushed: what hangs on the turning
 * side goes with it, a closed chain is brought to a place where its joints still meet, and a move
 * that is refused leaves the bricks where they were. The tests build bricks and joints first, then
 * call Change, SetAngle or Rotate for one side of a joint, and compare the places with those taken
 * before. GetGap serves as the measure of how far joints have come apart. Ring makes the closed
 * chains.
 */
#include "Foundation/Rotation.h"
#include "JointedBricks.h"
#include "Physics/PhysicsSolver.h"

namespace PLOQ {
namespace {
// A ring of bars around the origin that are joined at its corners, `closed` or with one joint missing. The first bar
// lies on the ground. With a flaw, one joint's ends don't quite meet, and its axis isn't quite parallel to the others.
struct Ring : JointedBricks {
    explicit Ring(int bars, bool closed = true, float flaw = 0) {
        // Joints sit at 1 and -1 along each bar, so every side of the ring is 2 long, and the
        // bars' middles lie radius * Cos(outer / 2) from the origin. For 4 bars the radius is
        // 1.414 and that distance is 1. Each hinge then starts at an angle of outer, here a
        // quarter turn.
        const float outer = TwoPi / bars, radius = 1 / Sin(outer / 2);
        for (int i = 0; i < bars; ++i) {
            const float middle = outer * i;
            Add(MakeBox({0.8f, 0.1f, 0.4f}),
                At(Vector3(Sin(middle), -Cos(middle), 0) * radius * Cos(outer / 2), {0, 0, 1}, middle));
        }
        for (int i = 0; i < bars - !closed; ++i)
            JoinAt(i, (i + 1) % bars, {1, 0, 0}, {-1, 0, 0});
        if (flaw == 0)
            return;
        PhysicsJointEnd crooked = GetEnd(1, {1 + flaw, 0, flaw});
        crooked.axis = {flaw, flaw, 1};
        crooked.axis.Normalize();
        // Stays at right angles to the tilted axis: flaw * 1 - 1 * flaw = 0.
        crooked.reference = {1, 0, -flaw};
        crooked.reference.Normalize();
        scene->BeginUpdate();
        hinges[1]->Reconnect(crooked, GetEnd(2, {-1, 0, 0}));
        scene->EndUpdate();
    }
};
}

TEST(HingeSolver, ADoorTurnsWithAllThatHangsOnIt) {
    // 0 - 1 - 2 - 3 in a row.
    for (const PhysicsSide side : {PhysicsSide::A, PhysicsSide::B}) {
        JointedBricks bricks;
        bricks.AddBricks(4);
        for (int i = 0; i < 3; ++i)
            bricks.Join(i, i + 1);
        const std::vector<Matrix3D> before = bricks.GetPlaces();
        PhysicsHingeConnection& hinge = *bricks.hinges[1];
        EXPECT_TRUE(hinge.Change(side, 0.5f));
        EXPECT_NEAR(hinge.GetAngle(), 0.5f, 1e-5f);
        // The angle is that of B against A, so the same growth turns side A the other way, by
        // -0.5. Both turn about the joint at x = 3.
        const Matrix3D turn = At({3, 0, 0}, {0, 0, 1}, side == PhysicsSide::A ? -0.5f : 0.5f) * At({-3, 0, 0});
        for (int i = 0; i < 4; ++i) {
            const bool moves = (i < 2) == (side == PhysicsSide::A);
            EXPECT_TRUE(IsNear(bricks.GetPlace(i), moves ? turn * before[i] : before[i])) << i;
        }
    }
}

TEST(HingeSolver, BricksThatCarryEachOtherInTurnKeepTheirShape) {
    for (const bool closed : {false, true}) {
        Ring ring(4, closed);
        // Two bars on the first one, and one on the second.
        for (const auto& [carrier, z] : {std::pair(0, 1.0f), {4, 1.0f}, {1, -1.0f}}) {
            ring.Add(ring.MakeBox({0.8f, 0.1f, 0.4f}), ring.GetPlace(carrier) * At({0, 0, z}));
            ring.JoinAt(carrier, static_cast<int>(ring.rigids.size()) - 1, {0, 0, z}, {});
        }
        const std::vector<Matrix3D> before = ring.GetPlaces();
        // Three steps forth and three back add up to nothing, so whatever remains is error that
        // piled up. With the ring closed that is 10 rounds x 7 hinges x 2 sides x 6 steps = 840
        // changes.
        for (int round = 0; round < 10; ++round)
            for (const auto& hinge : ring.hinges)
                for (const PhysicsSide side : {PhysicsSide::A, PhysicsSide::B})
                    for (int step = 0; step < 6; ++step)
                        ASSERT_TRUE(hinge->Change(side, step < 3 ? 0.005f : -0.005f)) << closed << ", round " << round;
        for (unsigned i = 0; i < before.size(); ++i)
            EXPECT_TRUE(IsRotation(ring.GetPlace(i), 1e-6f) && IsNear(ring.GetPlace(i), before[i], 0.01f))
                << closed << i;
    }
}

TEST(HingeSolver, WhatIsCarriedAlongMayStandFlush) {
    JointedBricks bricks;
    bricks.AddBricks(2);
    bricks.Join(0, 1);
    // Its near face is at z = 0.8 - 0.4 = 0.4, in the very plane of the joint, so no clearance is
    // left.
    bricks.Add(bricks.MakeBox({0.9f, 0.1f, 0.4f}), At({2, 0, 0.8f}));
    bricks.JoinAt(1, 2, {0, 0, 0.4f}, {0, 0, -0.4f});
    EXPECT_TRUE(bricks.hinges[0]->Change(PhysicsSide::B, 0.5f));
}

TEST(HingeSolver, AClosedChainFollowsIfItCan) {
    Ring square(4);
    // A brick that hangs on the bar opposite to the ground.
    square.Add(square.MakeBox({0.1f, 0.8f, 0.1f}), At({0, 2, 0}));
    // Bar 2 lies upside down, so its local -y points up and the joint is at (0, 2, 0), the brick's
    // middle.
    square.JoinAt(2, 4, {0, -1, 0}, {0, 0, 0});
    const std::vector<Matrix3D> before = square.GetPlaces();
    // The bars stay parallel: the opposite one moves on a circle, and the brick with it.
    for (const float angle : {0.2f, 0.5f, -0.6f}) {
        // A ring of four starts with its hinges at HalfPi, and SetAngle takes the whole angle, so
        // the rounds do not add up.
        EXPECT_TRUE(square.hinges[0]->SetAngle(PhysicsSide::B, HalfPi + angle));
        const Matrix3D swung = At({0, 0, 0}, {0, 0, 1}, angle);
        // Bar 2 is joined 2 above the pivot of bar 1 at (1, -1), and that point's shift is its
        // whole movement. At 0.2 it is about (-0.40, -0.04, 0).
        const Vector3 moved = swung.TransformVector({0, 2, 0}) - Vector3(0, 2, 0);
        EXPECT_TRUE(IsNear(square.GetPlace(0), before[0]));
        EXPECT_TRUE(IsNear(square.GetPlace(1), At({1, -1, 0}) * swung * At({-1, 1, 0}) * before[1]));
        EXPECT_TRUE(IsNear(square.GetPlace(2), At(moved) * before[2]));
        EXPECT_TRUE(IsNear(square.GetPlace(4), At(moved) * before[4]));
        EXPECT_LT(square.GetGap(), 1e-5f);
    }

    // Three bars with parallel axes are rigid. Even a tiny angle must be refused rather than
    // hidden in the joints.
    Ring triangle(3);
    const std::vector<Matrix3D> still = triangle.GetPlaces();
    for (const float angle : {0.1f, 0.002f, -0.0001f}) {
        EXPECT_FALSE(triangle.hinges[0]->Change(PhysicsSide::B, angle));
        EXPECT_TRUE(triangle.IsUnmoved(still));
    }
    triangle.scene->EndSolver(true);
    EXPECT_TRUE(triangle.IsUnmoved(still));

    // No further than the bounds of any of its joints.
    ConnectionField::Attributes bounds;
    bounds.hasAngularBounds = true;
    bounds.lowerAngularBound = HalfPi - 0.1f;
    bounds.upperAngularBound = HalfPi + 0.1f;
    Ring bounded(4);
    bounded.scene->BeginUpdate();
    bounded.hinges[2]->AddAttributes(bounds);
    bounded.scene->EndUpdate();
    EXPECT_TRUE(bounded.hinges[0]->Change(PhysicsSide::B, 0.08f));
    const std::vector<Matrix3D> near = bounded.GetPlaces();
    // Hinge 2 is at the opposite corner and turns by the same angle. It would be at 0.16, beyond
    // its 0.1, and the whole step is refused instead of going as far as the bound.
    EXPECT_FALSE(bounded.hinges[0]->Change(PhysicsSide::B, 0.08f));
    EXPECT_TRUE(bounded.IsUnmoved(near));
}

TEST(HingeSolver, ALoopThatCannotTurnDoesNotGapeInstead) {
    // Somebody sits: each leg could turn on its own knob, but both are joined at the hip.
    JointedBricks sitter;
    sitter.Add(sitter.MakeBox({1.6f, 0.5f, 2.2f}), At({0, -3, 0.7f}));
    for (const Vector3& place : {Vector3(0.4f, 0, 0), Vector3(-0.4f, 0, -0.5f), Vector3(0, 2, 0.8f)})
        sitter.Add(sitter.MakeBox({0.1f, 0.2f, 0.4f}), At(place));
    const auto join = [&](int a, int b, const Vector3& axis, const Vector3& reference, const Vector3& point) {
        // No brick here is turned, so taking away its position is enough to make the point local.
        const auto end = [&](int brick) {
            return PhysicsJointEnd{sitter.rigids[brick].Get(), axis, reference,
                                   point - sitter.GetPlace(brick).GetPosition()};
        };
        sitter.scene->BeginUpdate();
        sitter.hinges.push_back(sitter.physics->CreateHingeConnection(end(a), end(b)));
        sitter.scene->EndUpdate();
    };
    const Vector3 up(0, 1, 0), across(1, 0, 0);
    join(1, 0, up, across, {0.4f, 0, 0.4f});
    join(2, 0, up, across, {-0.4f, 0, 0.4f});
    // Both hip joints lie on one line along x, at y 0.36 and z 0, so the body can bend about both
    // at once.
    join(3, 1, across, up, {0.08f, 0.36f, 0});
    join(3, 2, across, up, {-0.08f, 0.36f, 0});
    for (const PhysicsSide side : {PhysicsSide::A, PhysicsSide::B})
        for (const float step : {0.09f, -0.09f, 0.05f, 0.02f}) {
            sitter.hinges[0]->Change(side, step);
            EXPECT_LT(sitter.GetGap(), 0.01f) << step;
        }
    EXPECT_TRUE(sitter.hinges[2]->Change(PhysicsSide::A, 0.5f)) << "but it can bend";
    EXPECT_LT(sitter.GetGap(), 0.01f);
}

TEST(HingeSolver, AClosedChainTurnsThoughNothingIsBuiltWithoutFlaws) {
    for (const int bars : {4, 6})
        for (const float flaw : {0.00001f, 0.0001f, 0.001f, 0.01f}) {
            Ring ring(bars, true, flaw);
            for (int i = 0; i < 20; ++i)
                EXPECT_TRUE(ring.hinges[0]->Change(PhysicsSide::B, 0.02f)) << bars << " bars, " << flaw;
            EXPECT_NEAR(ring.hinges[0]->GetAngle(), TwoPi / bars + 0.4f, 0.0002f) << bars << " bars, " << flaw;
            // The flawed joint's ends begin about 1.41 times flaw apart, and the solver may not
            // leave the gap that wide.
            EXPECT_LT(ring.GetGap(), flaw);
        }
}

TEST(HingeSolver, AChainWithManyWaysKeepsItsShapeAndTakesTheSameWayEveryTime) {
    Ring ring(30), other(30);
    const std::vector<Matrix3D> before = ring.GetPlaces();
    std::vector<Matrix3D> first;
    // The first ring runs twice, so anything kept from the run before would show, and another ring
    // of the same build must go the same way too.
    for (Ring* run : {&ring, &ring, &other}) {
        // The way back ends only near the start, up to 0.02 off, so each run is put exactly at the
        // first places.
        for (int i = 0; i < 30; ++i)
            run->rigids[i]->SetTransform(before[i]);
        for (int i = 0; i < 20; ++i)
            EXPECT_TRUE(run->hinges[0]->Change(PhysicsSide::B, 0.02f)) << i;
        EXPECT_NEAR(run->hinges[0]->GetAngle(), TwoPi / 30 + 0.4f, 1e-4f);
        EXPECT_LT(run->GetGap(), 1e-5f);
        if (first.empty())
            first = run->GetPlaces();
        EXPECT_TRUE(run->IsUnmoved(first));
        EXPECT_TRUE(run->hinges[0]->Change(PhysicsSide::B, -0.4f));
        for (int i = 0; i < 30; ++i)
            EXPECT_TRUE(run->GetPlace(i).AlmostEqual(before[i], 0.02f)) << i;
    }
}

TEST(HingeSolver, AHingeGoesTheShorterWayAndStopsAtItsBounds) {
    const float quarter = HalfPi / 2, none = MaxFloat;
    // Turns are taken modulo a full one: 1.5 Pi becomes -HalfPi, and 100 Pi + 1 becomes 1. A bound
    // stops the move even where the sum would be allowed again on the far side: 2.9 + 0.5 = 3.4 is
    // the same as -2.88, which lies within -3 to 3, but the hinge stops at 3.
    const struct {
        const char* name;
        float lower, upper;  // of the bounds
        float normalOfA;     // how far the direction that they are told from is turned against the hinge's own
        float start, change; // of the angle
        float end;           // none: refused
    } cases[] = {
        {"no bounds", -Pi, Pi, 0, 0, 2, 2},
        {"three quarters of a turn", -Pi, Pi, 0, 0, 1.5f * Pi, -HalfPi},
        {"many turns", -Pi, Pi, 0, 0, 100 * Pi + 1, 1},
        {"endless", -Pi, Pi, 0, 0, INFINITY, none},
        {"no number", -quarter, quarter, 0, 0, NAN, none},
        {"up to a bound", -quarter, quarter, 0, 0, 1, quarter},
        {"down to a bound", -quarter, quarter, 0, 0.5f, -2, -quarter},
        {"within", -quarter, quarter, 0, 0.5f, -0.7f, -0.2f},
        {"back from beyond", -quarter, quarter, 0, 2, 0.1f, quarter},
        {"not across the gap", -3, 3, 0, 2.9f, 0.5f, 3},
        {"not across half a turn", 0, Pi, 0, 3, 0.5f, Pi},
        {"bounds with another 0", -quarter, quarter, 0.3f, 0, 2, quarter + 0.3f},
        {"nothing to do", -quarter, quarter, 0, 0.2f, 0.000001f, 0.2f},
    };
    for (const auto& c : cases) {
        // Behind each other, so that they can turn all the way round.
        JointedBricks bricks;
        for (const float z : {0.0f, 1.0f})
            bricks.Add(bricks.MakeBox({0.9f, 0.1f, 0.4f}), At({2 * z, 0, z}));
        bricks.JoinAt(0, 1, {1, 0, 0}, {-1, 0, -1});
        PhysicsHingeConnection& hinge = *bricks.hinges[0];
        // The hinge goes to its start before it has bounds, so that it can also start beyond them,
        // as at 2 with a bound of 0.785.
        EXPECT_TRUE(hinge.Rotate(PhysicsSide::B, c.start));
        ConnectionField::Attributes bounds;
        bounds.a = {{0, 0, 1}, {Cos(c.normalOfA), Sin(c.normalOfA), 0}, {1, 0, 0}};
        bounds.b = {{0, 0, 1}, {1, 0, 0}, {-1, 0, 0}};
        bounds.hasAngularBounds = true;
        bounds.lowerAngularBound = c.lower;
        bounds.upperAngularBound = c.upper;
        bricks.scene->BeginUpdate();
        hinge.AddAttributes(bounds);
        bricks.scene->EndUpdate();
        const std::vector<Matrix3D> before = bricks.GetPlaces();
        // Stopping at a bound counts as done, and so does a change too small to matter; only a
        // change that is no finite number is refused.
        EXPECT_EQ(hinge.Change(PhysicsSide::B, c.change), c.end != none) << c.name;
        if (c.end == none)
            EXPECT_TRUE(bricks.IsUnmoved(before)) << c.name;
        else
            EXPECT_NEAR(hinge.GetAngle(), c.end, 0.0001f) << c.name;
    }
}

TEST(HingeSolver, WhatHasNoRoomStaysWhereItIs) {
    // A square with a brick above it, and a bar with a brick beside it.
    Ring square(4);
    square.Add(square.MakeBox({0.1f, 0.5f, 0.1f}), At({-1.8f, 1, 0}));
    JointedBricks bar;
    bar.AddBricks(2);
    bar.Join(0, 1);
    bar.Add(bar.MakeBox({0.1f, 0.1f, 0.1f}), At({2, 1.2f, 0}));
    for (JointedBricks* bricks : {static_cast<JointedBricks*>(&square), &bar}) {
        PhysicsHingeConnection& hinge = *bricks->hinges[0];
        EXPECT_TRUE(hinge.Change(PhysicsSide::B, 0.1f));
        const PhysicsSolver* solver = bricks->scene->GetSolver();
        const std::vector<Matrix3D> before = bricks->GetPlaces();
        // In the square the top bar would end at y 0.24, clear below the brick that starts at 0.5.
        // It is on the way, at an angle of about 0.47, that the two meet, so the way has to be
        // tested and not just the end.
        EXPECT_FALSE(hinge.Change(PhysicsSide::B, 0.8f));
        EXPECT_TRUE(bricks->IsUnmoved(before));
        EXPECT_TRUE(hinge.Change(PhysicsSide::B, -0.1f));
        // One solver for the whole drag, until another side turns or the scene changes.
        EXPECT_EQ(bricks->scene->GetSolver(), solver);
        // Holding on to the old solver keeps its address in use. Otherwise the next one could be
        // made at the same address and look like the old one.
        const RefPointer<PhysicsSolver> kept(bricks->scene->GetSolver());
        EXPECT_TRUE(hinge.Change(PhysicsSide::A, 0.05f));
        EXPECT_NE(bricks->scene->GetSolver(), kept.Get());
        bricks->scene->BeginUpdate();
        EXPECT_EQ(bricks->scene->GetSolver(), nullptr);
        bricks->scene->EndUpdate();
        // Who loses an element in the middle of it all doesn't fall over.
        EXPECT_TRUE(hinge.Change(PhysicsSide::B, 0.01f));
        bricks->rigids[1] = nullptr;
        EXPECT_EQ(bricks->scene->GetSolver(), nullptr);
        EXPECT_FALSE(hinge.Change(PhysicsSide::B, 0.01f));
    }
}

TEST(HingeSolver, BallsTurnAboutAnyAxis) {
    JointedBricks bricks;
    bricks.AddBricks(3);
    const auto ball = bricks.physics->CreateBallConnection(bricks.GetEnd(0, {1, 0, 0}), bricks.GetEnd(1, {-1, 0, 0}));
    bricks.Join(1, 2);
    const Vector3 axis(0, 3, 4);
    const std::vector<Matrix3D> before = bricks.GetPlaces();
    EXPECT_TRUE(ball->Rotate(PhysicsSide::B, 0.5f, axis));
    const Matrix3D turn = At({1, 0, 0}, axis, 0.5f) * At({-1, 0, 0});
    EXPECT_TRUE(IsNear(bricks.GetPlace(1), turn * before[1]));
    EXPECT_TRUE(IsNear(bricks.GetPlace(2), turn * before[2]));
    for (const auto& [angle, badAxis] : {std::pair(1.6f, axis), {NAN, axis}, {0.5f, Vector3()}})
        EXPECT_FALSE(ball->Rotate(PhysicsSide::B, angle, badAxis)) << angle;

    // As the corner of a square it turns like a hinge, and only about the axis of the others.
    Ring square(4, false);
    square.scene->BeginUpdate();
    const auto corner = square.physics->CreateBallConnection(square.GetEnd(3, {1, 0, 0}), square.GetEnd(0, {-1, 0, 0}));
    square.scene->EndUpdate();
    const std::vector<Matrix3D> still = square.GetPlaces();
    // The three hinges all turn about z, so the chain cannot follow a turn about x.
    EXPECT_FALSE(corner->Rotate(PhysicsSide::A, 0.3f, {1, 0, 0}));
    EXPECT_TRUE(square.IsUnmoved(still));
    EXPECT_TRUE(corner->Rotate(PhysicsSide::A, 0.3f, {0, 0, 1}));
    EXPECT_TRUE(IsNear(square.GetPlace(3), At({-1, -1, 0}, {0, 0, 1}, 0.3f) * At({1, 1, 0}) * still[3]));
    EXPECT_LT(square.GetGap(), 1e-5f);
}

TEST(HingeSolver, ACrankPushesASlider) {
    // Ground, crank and rod behind each other; the rod's far end runs along the ground.
    JointedBricks engine;
    for (const auto& [half, place] : {std::pair(Vector3(5, 0.1f, 0.1f), Vector3(0, -3, 0)),
                                      {{0.4f, 0.1f, 0.1f}, {0.5f, 0, 0}},
                                      {{1.3f, 0.1f, 0.1f}, {2.5f, 0, 1}},
                                      {{0.2f, 0.2f, 0.1f}, {4, 0, 2}}})
        engine.Add(engine.MakeBox(half), At(place));
    engine.JoinAt(0, 1, {0, 3, 0}, {-0.5f, 0, 0});
    engine.JoinAt(1, 2, {0.5f, 0, 0}, {-1.5f, 0, -1});
    engine.JoinAt(2, 3, {1.5f, 0, 0}, {0, 0, -1});
    engine.scene->BeginUpdate();
    const Vector3 along(1, 0, 0), up(0, 1, 0);
    const auto slider = engine.physics->CreateSliderConnection({engine.rigids[0].Get(), along, up, {4, 3, 0}},
                                                               {engine.rigids[3].Get(), along, up, {0, 0, -2}});
    engine.scene->EndUpdate();
    for (int i = 1; i <= 12; ++i) {
        EXPECT_TRUE(engine.hinges[0]->Change(PhysicsSide::B, TwoPi / 12)) << i;
        const float angle = TwoPi / 12 * i;
        // The crank is 1 long and the rod 3. At a quarter turn the block is at sqrt(9 - 1) = 2.83,
        // so the slider tells -1.17; at half a turn it is at 3 - 1 = 2 and the slider tells -2.
        const float reach = Cos(angle) + Sqrt(9 - Sin(angle) * Sin(angle));
        EXPECT_NEAR(slider->GetPosition(), reach - 4, 1e-4f) << i;
        EXPECT_LT(engine.GetGap(), 1e-5f);
    }
    // After the full turn crank and rod are stretched to 1 + 3 = 4. A pull of 0.02 is still
    // granted, but not another 0.03.
    EXPECT_TRUE(slider->Change(PhysicsSide::B, 0.02f));
    EXPECT_FALSE(slider->Change(PhysicsSide::B, 0.03f));
}
}
