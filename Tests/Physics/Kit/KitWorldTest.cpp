/*
 * Builds small machines out of equal bars and joints, runs them in steps of a sixtieth of a
 * second, and checks where they end up. Machine owns the shape, the bodies and the joints as well
 * as the world; Add and Join put bodies and joints into that world, and Run steps it while noting
 * the largest error of the rigid joints. The tests then compare positions, forces and speeds with
 * what simple mechanics gives. Contacts are ignored unless a test asks Run to let them push.
 */
#include "Physics/Kit/KitWorld.h"
#include "Physics/Kit/KitJoint.h"
#include "Support/IsNear.h"
#include <deque>

namespace PLOQ {
namespace {
constexpr btScalar Second = 1.0 / 60;

btTransform Place(const btVector3& position, btScalar aboutZ = 0) {
    return btTransform(btQuaternion(btVector3(0, 0, 1), aboutZ), position);
}

// Bars in a world of their own.
struct Machine {
    KitForm form;
    KitOutline outline{{&form, btTransform::getIdentity()}};
    KitWorld world;
    // Deques, because Add and Join hand out references and pointers that must stay valid while
    // more is added at the end. They come after the world, so joints, bodies and composites are
    // destroyed before it.
    std::deque<KitComposite> composites;
    std::deque<KitBody> bodies;
    std::deque<KitJoint> joints;

    explicit Machine(const btVector3& halfSize = {1, 0.2, 0.2}) { form.halfSize = halfSize; }

    KitBody& Add(const btTransform& place, KitBody::Control control = KitBody::Control::Free) {
        KitComposite& composite = composites.emplace_back(nullptr);
        composite.Add({&outline, btTransform::getIdentity(), {}}, form.GetBounds());
        KitBody& body = bodies.emplace_back();
        body.Add(composite, btTransform::getIdentity());
        body.SetTransform(place);
        body.SetControl(control);
        world.Add(body);
        return body;
    }
    // Where the two bodies are now; the axis is z.
    KitJoint& Join(KitJoint::Kind kind, KitBody* a, KitBody* b, const btVector3& position,
                   const btVector3& axis = {0, 0, 1}, const btVector3& reference = {1, 0, 0}) {
        // Turns a world position and two world directions into the body's own frame; directions
        // take the rotation alone. A door at (1, 0, 0) with its hinge at the origin gets the end
        // (-1, 0, 0). Without a body the values stay in the world's frame.
        const auto end = [&](KitBody* body) {
            const btTransform toBody = body ? body->GetTransform().inverse() : btTransform::getIdentity();
            return KitJoint::End{body, toBody.getBasis() * axis, toBody.getBasis() * reference, toBody(position)};
        };
        KitJoint& joint = joints.emplace_back(kind, end(a), end(b));
        world.Add(joint);
        return joint;
    }
    void Run(btScalar seconds, KitWorld::Touching touching = KitWorld::Touching::IsIgnored) {
        // Half a second makes 30 steps. The joints are looked at after each of them, so an error
        // that heals before the end still counts.
        for (int i = 0; i < seconds * 60; ++i) {
            world.Step(Second, touching);
            for (const KitJoint& joint : joints)
                for (int way = 0; way < KitJoint::WayCount; ++way) {
                    const KitJoint::Control& control = joint[static_cast<KitJoint::Way>(way)];
                    // Springs and locks with a limited force may give way and are left out. The
                    // error is the distance from 0, so a rigid lock without a force limit has to
                    // have 0 as its target, or the target itself would count as an error.
                    if (control.state == KitJoint::Control::Locked && control.stiffness >= KitJoint::Rigid &&
                        std::isinf(control.maxForce))
                        worst = std::max(worst, std::fabs(joint.GetPosition(static_cast<KitJoint::Way>(way))));
                }
        }
    }
    // How far any rigid joint was ever off.
    btScalar worst = 0;
};
}

TEST(KitWorld, ADoorSwingsWithoutLeavingItsHinge) {
    Machine machine;
    KitBody& door = machine.Add(Place({1, 0, 0}));
    KitJoint& hinge = machine.Join(KitJoint::Hinge, nullptr, &door, {0, 0, 0});
    machine.world.SetGravity({0, -9.82, 0});
    btScalar lowest = 0;
    for (int i = 0; i < 600; ++i) {
        // One step at a time, to catch the lowest angle of the whole swing and not just the one
        // after ten seconds.
        machine.Run(Second);
        lowest = std::min(lowest, hinge.GetPosition(KitJoint::Twist));
    }
    EXPECT_LT(machine.worst, 1e-6);
    // It falls through to the other side, and gains nothing by it.
    EXPECT_LT(lowest, -SIMD_HALF_PI);
    // The centre is 1 away from the hinge, so it can't get below -1 unless the hinge gives; 0.001
    // is leeway.
    EXPECT_GT(door.GetCenterOfMass().y(), -1.001);
    EXPECT_LT(door.GetMotion(), 6);
}

TEST(KitWorld, ALongChainFollowsTheHandThatPullsIt) {
    Machine machine({0.5, 0.1, 0.1});
    constexpr int links = 60;
    // Link i reaches from x = i to i + 1, so neighbours share the whole numbers from 1 to 59,
    // where the hinges go.
    for (int i = 0; i < links; ++i)
        machine.Add(Place({i + 0.5, 0, 0}));
    for (int i = 1; i < links; ++i)
        machine.Join(KitJoint::Hinge, &machine.bodies[i - 1], &machine.bodies[i], btVector3(i, 0, 0));
    // The damping takes the swing out of the chain, which must be at rest when the run is over.
    for (KitBody& body : machine.bodies)
        body.linearDamping = body.angularDamping = 5;
    KitJoint& hand = machine.Join(KitJoint::Custom, nullptr, &machine.bodies[0], {0, 0, 0});
    // These locks are springs and don't count for the worst error, which would otherwise come to
    // about 8 once the hand is there.
    hand[KitJoint::AcrossReference].Lock(-3).Soften(200, 200);
    hand[KitJoint::AcrossThird].Lock(8).Soften(200, 200);
    machine.Run(30);
    EXPECT_LT(machine.worst, 1e-5);
    EXPECT_NEAR(hand.GetPosition(KitJoint::AcrossThird), 8, 0.05);
    EXPECT_NEAR(hand.GetPosition(KitJoint::AcrossReference), -3, 0.05);
    for (const KitBody& body : machine.bodies)
        EXPECT_LE(body.GetMotion(), KitWorld::RestingSpeed);
    // Nobody at the far end has felt it yet, or everybody is still in line.
    for (int i = 1; i < links; ++i)
        EXPECT_NEAR((machine.bodies[i].GetTransform()(btVector3(-0.5, 0, 0)) -
                     machine.bodies[i - 1].GetTransform()(btVector3(0.5, 0, 0)))
                        .length(),
                    0, 1e-5);
}

TEST(KitWorld, AClosedLoopTurnsIfItCan) {
    for (const int bars : {3, 4}) {
        // A regular polygon; its first bar stands still. Three bars are stiff, four make a parallelogram.
        Machine machine;
        // A side of the polygon is 2 * radius * sin(outer / 2), and this radius makes it 2, the
        // length of a bar. With four bars the angle is 90 degrees and the radius the square root
        // of 2.
        const btScalar outer = SIMD_2_PI / bars, radius = 1 / std::sin(outer / 2);
        const auto corner = [&](int i) { return btVector3(std::cos(outer * i), std::sin(outer * i), 0) * radius; };
        for (int i = 0; i < bars; ++i) {
            const btVector3 along = corner(i + 1) - corner(i);
            // Each bar lies in the middle between its two corners and is turned along the line
            // that joins them, so the loop is closed before the first step.
            machine.Add(Place((corner(i) + corner(i + 1)) / 2, std::atan2(along.y(), along.x())),
                        i == 0 ? KitBody::Control::Held : KitBody::Control::Free);
        }
        // The last hinge leads from the last bar back to bar 0, at the corner where the polygon
        // began.
        for (int i = 0; i < bars; ++i)
            machine.Join(KitJoint::Hinge, &machine.bodies[i], &machine.bodies[(i + 1) % bars], corner(i + 1));
        KitJoint& motor = machine.Join(KitJoint::Custom, &machine.bodies[0], &machine.bodies[1], corner(1));
        // A second joint at the same corner as a hinge does the driving. At speed 2 it would turn
        // by 2 in the second that is run, so four bars stop at the bound of 0.7. Three bars can't
        // change their angles and have to stay at 0, however strong the motor is.
        motor[KitJoint::Twist].Drive(2).SetMaxForce(1e7).Limit(0, 0.7);
        machine.Run(1);
        EXPECT_LT(machine.worst, 1e-4) << bars;
        EXPECT_NEAR(motor.GetPosition(KitJoint::Twist), bars == 3 ? 0 : 0.7, 1e-3) << bars;
    }
}

TEST(KitWorld, JointsMoveOnlyTheirOwnWay) {
    struct Case {
        const char* name;
        KitJoint::Kind kind;
        std::vector<KitJoint::Way> free;
    };
    // The ways listed are those that have to move; the test expects all others to hold.
    const std::vector<Case> cases = {
        {"hinge", KitJoint::Hinge, {KitJoint::Twist}},
        {"slider", KitJoint::Prismatic, {KitJoint::Along}},
        {"slide hinge", KitJoint::Cylindrical, {KitJoint::Along, KitJoint::Twist}},
        {"ball", KitJoint::Ball, {KitJoint::Twist, KitJoint::SwingReference, KitJoint::SwingThird}},
        {"fixed", KitJoint::Fixed, {}},
    };
    for (const Case& c : cases) {
        Machine machine;
        KitBody& held = machine.Add(Place({0, 0, 0}, 0.3), KitBody::Control::Held);
        KitBody& body = machine.Add(Place({1, 0.5, 0}, 1));
        // The axis is slanted but has length 1 (0.36 + 0.64), and the reference is at right angles
        // to it. With the held body turned as well, mixed up frames can't cancel out unnoticed.
        KitJoint& joint = machine.Join(c.kind, &held, &body, {0.8, 0.2, 0}, {0.6, 0, 0.8}, {0, 1, 0});
        // The push has a part in every direction, so a free way has to show movement and a locked
        // one has something to resist.
        body.SetVelocity({0.5, 0.6, 0.7}, {0.4, 0.5, 0.6});
        machine.Run(0.5);
        EXPECT_LT(machine.worst, 1e-6) << c.name;
        for (KitJoint::Way way : {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird, KitJoint::Twist,
                                  KitJoint::SwingReference, KitJoint::SwingThird}) {
            const bool isFree = std::find(c.free.begin(), c.free.end(), way) != c.free.end();
            EXPECT_EQ(std::fabs(joint.GetPosition(way)) > 0.01, isFree) << c.name << ", way " << way;
        }
    }
}

TEST(KitWorld, SpringsForcesAndBoundsDoWhatTheySay) {
    Machine machine;
    machine.world.SetGravity({0, -10, 0});
    const auto hang = [&](btScalar x) -> KitJoint& {
        // The axis points up, so the position along it is the height above the start, and gravity
        // pulls it down with 10.
        return machine.Join(KitJoint::Prismatic, nullptr, &machine.Add(Place({x, 0, 0})), {x, 0, 0}, {0, 1, 0});
    };
    KitJoint &spring = hang(0), &bound = hang(5), &weak = hang(10), &strong = hang(15), &motor = hang(20),
             &both = hang(25);
    spring[KitJoint::Along].Lock().Soften(100, 20);
    bound[KitJoint::Along].Limit(-2, 1);
    both[KitJoint::Along].Lock().Soften(100, 20).Limit(-0.05, 1);
    weak[KitJoint::Along].Lock().SetMaxForce(4);
    strong[KitJoint::Along].Lock(1.5).SetMaxForce(50);
    motor[KitJoint::Along].Drive(0.5).SetMaxForce(100);
    // The motor and the weak lock are read after exactly half a second, since both keep moving.
    // The motor has gone 0.5 * 0.5 = 0.25 by then.
    machine.Run(0.5);
    EXPECT_TRUE(weak.IsAtMaxForce(KitJoint::Along));
    EXPECT_NEAR(motor.GetPosition(KitJoint::Along), 0.25, 0.001);
    // The lock bears 4 of the weight of 10. The remaining 6 pull for half a second, which gives 6
    // * 0.25 / 2 = 0.75 downwards.
    EXPECT_NEAR(weak.GetPosition(KitJoint::Along), -6 * 0.25 / 2, 0.06) << "falls with what is left of its weight";
    machine.Run(4);
    // A stiffness of 100 carries the weight of 10 at 10 / 100 = 0.1 below the start.
    EXPECT_NEAR(spring.GetPosition(KitJoint::Along), -0.1, 0.001);
    EXPECT_NEAR(spring.GetForce(KitJoint::Along), 10, 0.01);
    EXPECT_NEAR(bound.GetPosition(KitJoint::Along), -2, 0.001);
    // The spring alone would sink to -0.1, so the bound at -0.05 catches it on the way.
    EXPECT_NEAR(both.GetPosition(KitJoint::Along), -0.05, 0.001);
    EXPECT_NEAR(strong.GetPosition(KitJoint::Along), 1.5, 0.001);
    EXPECT_FALSE(strong.IsAtMaxForce(KitJoint::Along));
    EXPECT_LT(machine.worst, 0.01);

    // Who loses a body or the world lets go.
    KitJoint& loose = machine.Join(KitJoint::Hinge, nullptr, &machine.bodies.front(), {0, 0, 0});
    machine.world.Remove(machine.bodies.front());
    EXPECT_FALSE(loose.IsComplete());
    // First the body leaves the world, then it is destroyed. The joint stays in the deque, so the
    // last run still goes through it.
    machine.bodies.pop_front();
    EXPECT_EQ(loose.GetWorld(), nullptr);
    machine.Run(0.1);
}

TEST(KitWorld, BricksComeToRestOnEachOtherAndTouchingOnesStayApart) {
    // Two half heights of 0.2 make 0.4; at 0.014 less, 0.386 from centre to centre, bars count as
    // flush.
    const btScalar touching = 0.4 - 0.014;
    const auto build = [&](Machine& machine) {
        machine.Add(Place({0, 0, 0}), KitBody::Control::Held);
        // Bodies 1 to 4 start 0.45 apart, with gaps between them, and fall onto body 0. Bodies 5
        // and 6 are the pair on the side.
        for (int i = 0; i < 4; ++i)
            machine.Add(Place({0.1 * i, 0.45 * (i + 1), 0}));
        // Side by side without a gap, on nothing.
        machine.Add(Place({50, 0, 0}));
        machine.Add(Place({50, touching, 0}));
    };
    Machine machine, again;
    for (Machine* any : {&machine, &again}) {
        build(*any);
        // Gravity isn't set yet, so nothing but a push between them could move the flush pair. It
        // has to be checked now, because later both fall.
        any->Run(0.5, KitWorld::Touching::Pushes);
    }
    EXPECT_EQ(machine.bodies[6].GetTransform(), Place({50, touching, 0})) << "flush bricks don't push";
    for (Machine* any : {&machine, &again}) {
        any->world.SetGravity({0, -9.82, 0});
        any->Run(4, KitWorld::Touching::Pushes);
    }
    for (int i = 1; i <= 4; ++i) {
        const btTransform& place = machine.bodies[i].GetTransform();
        // The fourth bar, for example, comes to rest at 4 * 0.386 = 1.544.
        EXPECT_NEAR(place.getOrigin().y(), touching * i, 0.01) << i;
        EXPECT_NEAR(place.getOrigin().x(), 0.1 * (i - 1), 0.02) << i;
        EXPECT_LT(machine.bodies[i].GetMotion(), KitWorld::RestingSpeed) << i;
        EXPECT_EQ(place, again.bodies[i].GetTransform()) << "the same in every run";
    }
}
}
