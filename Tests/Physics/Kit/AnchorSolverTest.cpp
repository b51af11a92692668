/*
 * Drags jointed bricks through a physics scene by anchors and checks where they end up. A test
 * grabs a brick, gives the anchor a target, joint or pull, and steps the scene until the anchor
 * reports Arrived or Stuck. Joints have to hold together and walls have to stop what is pulled at
 * them. The last test follows the life of anchors and solver through a listener that writes down
 * each call.
 */
#include "JointedBricks.h"
#include "Physics/AnchorPhysicsSolver.h"
#include <functional>
#include <string>

namespace PLOQ {
namespace {
using Anchor = AnchorPhysicsSolverAnchor;

struct DraggedBricks : JointedBricks {
    RefPointer<AnchorPhysicsSolver> solver;

    void Start(AnchorPhysicsSolverCallback* callback = nullptr) { solver = scene->CreateAnchorSolver(callback); }
    // Sets all bricks free.
    RefPointer<Anchor> Grab(int index, const Vector3& point = {}) {
        if (!solver)
            Start();
        std::vector<PhysicsRigidElement*> all;
        for (const auto& rigid : rigids)
            all.push_back(rigid.Get());
        return solver->CreateAnchor(rigids[index].Get(), At(point), Matrix3D::Identity(), static_cast<int>(all.size()),
                                    all.data());
    }
    // Steps the scene at 60 per second until the anchor reports something other than Moving. After
    // 2,000 steps, about 33 seconds, it gives up and returns Moving, which fails the checks for
    // Arrived or Stuck.
    Anchor::State Drag(Anchor& anchor) {
        Anchor::State state = Anchor::Moving;
        for (int steps = 0; state == Anchor::Moving && steps < 2000; ++steps) {
            EXPECT_EQ(scene->StepSolver(1 / 60.0f), PhysicsScene::Running);
            state = anchor.Check();
        }
        return state;
    }
};
}

TEST(AnchorSolver, ARopeFollowsTheHandThatPullsItsEnd) {
    for (const int links : {1, 5, 60}) {
        std::vector<Matrix3D> first;
        for (int run = 0; run < 2; ++run) {
            DraggedBricks rope;
            rope.AddBricks(links);
            for (int i = 1; i < links; ++i)
                rope.Join(i - 1, i);
            const auto hand = rope.Grab(0, {-1, 0, 0});
            hand->SetTargetTransform(At({-5, 8, 0}));
            EXPECT_EQ(rope.Drag(*hand), Anchor::Arrived);
            EXPECT_LT(Vector3::Distance(rope.GetPlace(0).TransformPoint({-1, 0, 0}), {-5, 8, 0}), 0.06f) << links;
            EXPECT_LT(rope.GetGap(), 0.0001f) << links;
            // The far end comes last.
            EXPECT_TRUE(links < 60 || Vector3::Distance(rope.GetPlace(59).GetPosition(), {118, 0, 0}) < 6);
            if (run == 0)
                first = rope.GetPlaces();
            else
                EXPECT_TRUE(rope.IsUnmoved(first)) << "the same in every run";
            // It stays where it was let go.
            const std::vector<Matrix3D> last = rope.GetPlaces();
            rope.scene->EndSolver(true);
            rope.GetBase().StepPhysics(1);
            EXPECT_TRUE(rope.IsUnmoved(last));
        }
    }
}

TEST(AnchorSolver, EachJointBringsABrickToItsPlace) {
    const Vector3 none, x(1, 0, 0), y(0, 1, 0), z(0, 0, 1), far(3, 4, 5);
    struct Case {
        const char* name;
        std::function<void(Anchor&)> set;
        std::function<void(const Matrix3D&)> check;
    };
    // The brick's grabbed point is at its own (0, 1, 0).
    const auto point = [](const Matrix3D& place) { return place.TransformPoint({0, 1, 0}); };
    // The slide leaves the point free along z, so that share is taken off before comparing: (3, 4,
    // 7) counts as (3, 4, 0). Alignment A shifts the line by 0.5 along y, to (3, 4.5, 0), while
    // for B the point may lie on whatever side of the line, as long as it is 0.5 away.
    const std::vector<Case> cases = {
        {"ball", [&](Anchor& a) { a.SetBallJoint(y, far); },
         [&](const Matrix3D& place) { EXPECT_TRUE(IsNear(point(place), far)); }},
        {"slide", [&](Anchor& a) { a.SetSlideJoint(y, x, far, z); },
         [&](const Matrix3D& place) {
             EXPECT_TRUE(IsNear(place.GetAxisX(), z));
             EXPECT_TRUE(IsNear(point(place) - z * point(place).z, {3, 4, 0}));
         }},
        {"alignment A", [&](Anchor& a) { a.SetAxisAlignmentA(y, x, far, z, y, 0.5f); },
         [&](const Matrix3D& place) {
             EXPECT_TRUE(IsNear(place.GetAxisX(), z));
             EXPECT_TRUE(IsNear(point(place) - z * point(place).z, {3, 4.5f, 0}));
         }},
        {"alignment B", [&](Anchor& a) { a.SetAxisAlignmentB(y, x, far, z, y, 0.5f); },
         [&](const Matrix3D& place) {
             EXPECT_TRUE(IsNear(place.GetAxisX(), z));
             EXPECT_NEAR(Vector3::Distance(point(place) - z * point(place).z, {3, 4, 0}), 0.5f, 0.0001f);
         }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        DraggedBricks bricks;
        bricks.Add(bricks.MakeBox(), At({0, 0, 0}, {1, 2, 3}, 0.5f));
        const auto anchor = bricks.Grab(0);
        c.set(*anchor);
        EXPECT_EQ(bricks.Drag(*anchor), Anchor::Arrived);
        c.check(bricks.GetPlace(0));
    }

    // A lock keeps a brick that is pulled at its end from turning, more or less.
    float turns[2];
    for (const float strength : {0.0f, 1.0f}) {
        DraggedBricks bricks;
        bricks.Add(bricks.MakeBox(), At(none));
        const auto anchor = bricks.Grab(0);
        anchor->SetOrientationLock(strength);
        // The pull is at the brick's own (0, 0, 1), off its middle, so without a lock it turns the
        // brick as well as moving it.
        anchor->SetPull(z, {5, 0, 1});
        bricks.Drag(*anchor);
        // One minus the cosine of the angle between the brick's z axis and the world's, so 0 when
        // unturned. Over 0.1 means more than 25 degrees, under 0.001 less than 3.
        turns[strength > 0] = 1 - bricks.GetPlace(0).GetAxisZ().z;
    }
    EXPECT_GT(turns[0], 0.1f);
    EXPECT_LT(turns[1], 0.001f);
}

TEST(AnchorSolver, NothingIsTornApartOrPushedThroughWalls) {
    // Two hands pull at a chain that is too short.
    DraggedBricks chain;
    chain.AddBricks(3);
    chain.Join(0, 1);
    chain.Join(1, 2);
    const auto left = chain.Grab(0), right = chain.Grab(2);
    // The two targets are 14 apart, more than the three bricks can span.
    left->SetBallJoint({-1, 0, 0}, {-5, 3, 0});
    right->SetBallJoint({1, 0, 0}, {9, 3, 0});
    EXPECT_EQ(chain.Drag(*left), Anchor::Stuck);
    for (int i = 0; i < 100; ++i)
        chain.scene->StepSolver(1);
    EXPECT_LT(chain.GetGap(), 0.001f);

    for (const bool isPinned : {false, true}) {
        DraggedBricks bricks;
        bricks.Add(bricks.MakeBox({1, 20, 20}), At({10, 0, 0}));
        bricks.Add(bricks.MakeBox(), At({0, 0, 0}));
        bricks.Start();
        // No further bricks are set free here, so the wall stays where it is and the dragged brick
        // has to yield.
        const auto anchor =
            bricks.solver->CreateAnchor(bricks.rigids[1].Get(), At({0, 0, 0}), Matrix3D::Identity(), 0, nullptr);
        anchor->SetTargetTransform(At({20, 0, 0}));
        if (isPinned)
            anchor->SetBallJoint({0, 0, 0}, {20, 0, 0});
        // With a target transform alone, coming to rest at the wall counts as Arrived; the ball
        // joint insists on its point and reports Stuck.
        EXPECT_EQ(bricks.Drag(*anchor), isPinned ? Anchor::Stuck : Anchor::Arrived);
        for (int i = 0; i < 100; ++i)
            bricks.scene->StepSolver(1);
        // The wall's near face is at 10 - 1 = 9 and the brick reaches about 0.79 from its middle,
        // so it stops near 8.21 instead of 20.
        EXPECT_NEAR(bricks.GetPlace(1).GetPosition().x, 9 - 0.79f, 0.05f);
        EXPECT_TRUE(IsNear(bricks.GetPlace(0), At({10, 0, 0})));
    }
}

TEST(AnchorSolver, ADoorIsStoppedEvenCloseToItsHinge) {
    // The stop is 0.15 from the hinge, the hand 2.
    JointedBricks bricks;
    // Both joint points meet at the origin: 0.15 - 0.15 and -0.3 + 0.3 for the stop, 1 - 1 for the
    // door.
    bricks.Add(bricks.MakeBox({0.1f, 0.1f, 0.4f}), At({0.15f, -0.3f, 0}));
    bricks.Add(bricks.MakeBox({1, 0.1f, 0.4f}), At({1, 0, 0}));
    bricks.JoinAt(0, 1, {-0.15f, 0.3f, 0}, {-1, 0, 0});
    PhysicsRigidElement* door = bricks.rigids[1].Get();
    const auto solver = bricks.scene->CreateAnchorSolver(nullptr);
    // Frees the door alone and pulls its far end, at (2, 0, 0), down towards (0, -5, 0), which
    // turns the hinge to negative angles.
    solver->CreateAnchor(door, {}, {}, 1, &door)->SetPull({1, 0, 0}, {0, -5, 0});
    for (int i = 0; i < 100; ++i)
        bricks.scene->StepSolver(1);
    EXPECT_LT(bricks.hinges[0]->GetAngle(), -0.1f) << "it went as far as it could";
    EXPECT_TRUE(bricks.scene->EndSolver(true));
    EXPECT_TRUE(bricks.hinges[0]->Rotate(PhysicsSide::B, 0.0001f)) << "it isn't stuck there";
}

TEST(AnchorSolver, AnchorsComeAndGo) {
    struct Listener : AnchorPhysicsSolverCallback {
        std::string story;
        int QueryInterface(const InterfaceId& id, void** found) override {
            return AnswerQuery<AnchorPhysicsSolverCallback, PhysicsSolverCallback>(this, id, found);
        }
        void OnAnchorAdded(Anchor*) override { story += "added "; }
        void OnAnchorRemoved(Anchor*) override { story += "removed "; }
        void OnAnchorTargetChanged(Anchor* anchor) override {
            story += "target ";
            // Turns the target into a pull on the brick's own middle, so here the listener decides
            // how the brick gets there.
            anchor->SetPull({}, anchor->GetTargetTransform().GetPosition());
        }
    };
    const RefPointer<Listener> listener(new Listener);
    DraggedBricks bricks;
    bricks.AddBricks(2);
    bricks.Start(listener.Get());
    EXPECT_EQ(QueryFor<AnchorPhysicsSolver>(bricks.scene->GetSolver()), bricks.solver);
    const auto first = bricks.Grab(0), second = bricks.Grab(1);
    second->SetTargetTransform(At({2, 5, 0}));
    first->Detach();
    // A second Detach has no effect: the story below counts one removal for this anchor. The joint
    // set afterwards doesn't revive it either.
    first->Detach();
    first->SetBallJoint({}, {9, 9, 9});
    EXPECT_EQ(first->Check(), Anchor::Stuck);
    EXPECT_EQ(bricks.Drag(*second), Anchor::Arrived) << "both anchors had set the brick free";
    EXPECT_NEAR(bricks.GetPlace(1).GetPosition().y, 5, 0.06f);

    // What is no place is not gone to.
    second->SetPull({}, {NAN, 0, 0});
    second->SetBallJoint({}, {INFINITY, 0, 0});
    second->SetSlideJoint({}, {}, {}, {0, 1, 0});
    EXPECT_EQ(bricks.Drag(*second), Anchor::Arrived);

    second->Detach();
    const std::vector<Matrix3D> before = bricks.GetPlaces();
    for (int i = 0; i < 10; ++i)
        bricks.scene->StepSolver(1);
    EXPECT_TRUE(bricks.IsUnmoved(before)) << "nobody pulls";
    const auto last = bricks.Grab(0);
    // Losing a brick that was set free ends the solver, which takes the last anchor with it: hence
    // the final "removed" without a Detach.
    bricks.rigids[1] = nullptr;
    EXPECT_EQ(bricks.scene->GetSolver(), nullptr);
    EXPECT_EQ(listener->story, "added added target removed removed added removed ");
    // Takes out the null left above, so that Grab doesn't list it. The solver pointer is still
    // set, so Grab asks the ended solver instead of starting a new one.
    bricks.rigids.pop_back();
    EXPECT_EQ(bricks.Grab(0), nullptr) << "the solver has ended";
}
}
