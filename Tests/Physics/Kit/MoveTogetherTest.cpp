/*
 * Lets a solver bring one end on a brick to another end and checks how that comes out. Solve
 * starts it with MoveTogether and steps it until it has succeeded or failed; the tests then look
 * at the places of the bricks and at the gap once a hinge is made. Where it fails or is ended
 * early, the bricks have to be back where they were. The last test steps the solver itself, to
 * break off in the middle.
 */
#include "JointedBricks.h"
#include "Physics/PhysicsSolver.h"

namespace PLOQ {
namespace {
struct MovedBricks : JointedBricks {
    // Without a reference it doesn't matter how they are turned about the axis.
    PhysicsJointEnd GetEnd(int index, const Vector3& position) {
        // This hides the base's GetEnd without overriding it. JoinAt still calls the one of the
        // base, so hinges keep their reference and only the ends given to the solver go without.
        PhysicsJointEnd end = JointedBricks::GetEnd(index, position);
        end.reference = {};
        return end;
    }
    // A thin row, whose bricks can turn far against each other.
    void AddRow(int count) {
        for (int i = 0; i < count; ++i)
            Add(MakeBox({0.8f, 0.05f, 0.4f}), At({2.0f * i, 0, 0}));
        for (int i = 1; i < count; ++i)
            Join(i - 1, i);
    }
    PhysicsScene::StepResult Solve(const PhysicsJointEnd& a, const PhysicsJointEnd& b,
                                   PhysicsCollisionCallback* judge = nullptr,
                                   const PhysicsGeometryIdentifier* exempt = nullptr) {
        EXPECT_TRUE(scene->MoveTogether(a, b, judge, exempt, exempt != nullptr, nullptr));
        PhysicsScene::StepResult result = PhysicsScene::Running;
        // The limit keeps a solver that never finishes from hanging the test. Running is returned
        // then, which matches neither Succeeded nor Failed.
        for (int steps = 0; result == PhysicsScene::Running && steps < 5000; ++steps)
            result = scene->StepSolver(1 / 60.0f);
        return result;
    }
};
}

TEST(MoveTogether, AGroupComesInItsShape) {
    std::vector<Matrix3D> first;
    // The bend of 0.8 comes twice, so that the third pass can be compared with the second, digit
    // by digit.
    for (const float bend : {0.0f, 0.8f, 0.8f}) {
        MovedBricks bricks;
        bricks.AddRow(3);
        EXPECT_TRUE(bricks.hinges[0]->Rotate(PhysicsSide::A, bend));
        bricks.Add(bricks.MakeBox({0.8f, 0.05f, 0.4f}), At({-7, 9, 5}, {1, 2, 3}, 1.5f));
        // The fourth brick is the goal, and it has to stay where it is while the row of three
        // comes to it.
        const Matrix3D target = bricks.GetPlace(3);
        const PhysicsJointEnd end = bricks.GetEnd(2, {1, 0, 0}), goal = bricks.GetEnd(3, {-1, 0, 0});
        EXPECT_EQ(bricks.Solve(end, goal), PhysicsScene::Succeeded);
        EXPECT_TRUE(IsNear(bricks.GetPlace(3), target));
        EXPECT_NEAR(bricks.hinges[0]->GetAngle(), bend, 0.01f);
        EXPECT_NEAR(bricks.hinges[1]->GetAngle(), 0, 0.01f);
        // The hinge is made where the solver left the bricks, without another step, so the gap
        // shows how exactly the ends met.
        bricks.JoinAt(2, 3, end.position, goal.position);
        EXPECT_LT(bricks.GetGap(), 1e-5f);
        EXPECT_TRUE(first.empty() || bend == 0 || bricks.IsUnmoved(first)) << "the same in every run";
        if (bend != 0)
            first = bricks.GetPlaces();
    }
}

TEST(MoveTogether, ARowClosesIntoARingIfItCan) {
    MovedBricks row;
    row.AddRow(6);
    // Both ends belong to the same row, so they can only meet if the bricks turn about the hinges
    // between them: six sides of length 2 make a ring.
    EXPECT_EQ(row.Solve(row.GetEnd(0, {-1, 0, 0}), row.GetEnd(5, {1, 0, 0})), PhysicsScene::Succeeded);
    row.JoinAt(0, 5, {-1, 0, 0}, {1, 0, 0});
    EXPECT_LT(row.GetGap(), 1e-5f);

    // The one side is longer than the other.
    MovedBricks pair;
    pair.AddRow(2);
    const std::vector<Matrix3D> before = pair.GetPlaces();
    // Seen from the hinge, one end is 2 away and the other 2.5, so at least 0.5 stays between them
    // however the pair is folded.
    EXPECT_EQ(pair.Solve(pair.GetEnd(0, {-1, 0, 0}), pair.GetEnd(1, {1.5f, 0, 0})), PhysicsScene::Failed);
    EXPECT_TRUE(pair.IsUnmoved(before));
}

TEST(MoveTogether, ABrickGoesRoundWhatIsInItsWayOrGivesUp) {
    const struct {
        const char* name;
        Vector3 start, wall; // half the size
        PhysicsScene::StepResult result;
    } cases[] = {
        {"nothing in the way", {0, 5, 0}, {0.01f, 0.01f, 0.01f}, PhysicsScene::Succeeded},
        {"a block", {0, 5, 0}, {0.5f, 1, 1}, PhysicsScene::Succeeded},
        {"a wall", {0, 5, 0}, {0.5f, 20, 20}, PhysicsScene::Failed},
        {"the brick itself", {10.5f, -5, 0}, {0.5f, 1, 1}, PhysicsScene::Succeeded},
        {"straight below", {10, -3, 0}, {0.01f, 0.01f, 0.01f}, PhysicsScene::Succeeded},
    };
    for (const auto& c : cases) {
        MovedBricks bricks;
        bricks.Add(bricks.MakeBox(), At(c.start, {1, 1, 0}, 0.6f));
        bricks.Add(bricks.MakeBox(), At({10, 0, 0}));
        // The middle of the straight way from (0, 5, 0) to (10, 0.96, 0) is (5, 2.98, 0), so the
        // block stands right across it. The wall reaches 20 to each side of its centre.
        bricks.Add(bricks.MakeBox(c.wall), At({5, 3, 0.3f}));
        const std::vector<Matrix3D> before = bricks.GetPlaces();
        // The lower face onto the upper one.
        const Vector3 up(0, 1, 0), ahead(0, 0, 1), half(0, 0.48f, 0);
        // The reference settles the turn about the axis too, so the brick has to arrive without
        // the tilt it started with.
        const PhysicsJointEnd below{bricks.rigids[0].Get(), up, ahead, -half};
        const PhysicsJointEnd above{bricks.rigids[1].Get(), up, ahead, half};
        EXPECT_EQ(bricks.Solve(below, above), c.result) << c.name;
        if (c.result == PhysicsScene::Failed) {
            EXPECT_TRUE(bricks.IsUnmoved(before)) << c.name;
            continue;
        }
        // The two faces are 0.48 from their centres, which puts the upper brick at 0.96.
        EXPECT_TRUE(IsNear(bricks.GetPlace(0), At({10, 0.96f, 0}))) << c.name;
    }
}

TEST(MoveTogether, ShapesThatAreToMeetAreJudgedAtTheEnd) {
    struct Judge : PhysicsCollisionCallback {
        // The same answer goes to each contact, and the loop below changes it from one pass to the
        // next.
        Answer answer = Connected;
        Answer TestContact(const PhysicsGeometryIdentifier&, const PhysicsGeometryIdentifier&) override {
            return answer;
        }
    } judge;
    for (const auto& [answer, result] : {std::pair(PhysicsCollisionCallback::Connected, PhysicsScene::Succeeded),
                                         {PhysicsCollisionCallback::Collision, PhysicsScene::Failed}}) {
        judge.answer = answer;
        // An axle that goes into the middle of a brick.
        MovedBricks bricks;
        bricks.Add(bricks.MakeBox({0.1f, 0.1f, 2}), At({0, 5, 0}));
        bricks.Add(bricks.MakeBox(), At({10, 0, 0}));
        const std::vector<Matrix3D> before = bricks.GetPlaces();
        const PhysicsGeometryIdentifier whole{bricks.elements[1].Get(), -1};
        // Both ends are at the centres, so the two shapes have to overlap in the goal. Whether
        // that is a success depends on the judge's answer alone.
        EXPECT_EQ(bricks.Solve(bricks.GetEnd(0, {}), bricks.GetEnd(1, {}), &judge, &whole), result);
        EXPECT_EQ(bricks.IsUnmoved(before), result == PhysicsScene::Failed);
        // The box is tried at the place of the brick that was exempt. It must find no room there
        // in either case, so the exemption has to end with the solver.
        EXPECT_FALSE(bricks.HasRoom(bricks.MakeBox(), before[1])) << "it collides again";
    }
}

TEST(MoveTogether, EndsWithTheSceneAsItWas) {
    MovedBricks bricks;
    bricks.AddRow(2);
    bricks.Add(bricks.MakeBox(), At({0, 9, 0}));
    const std::vector<Matrix3D> before = bricks.GetPlaces();
    const PhysicsJointEnd a = bricks.GetEnd(0, {0, 0, 0}), b = bricks.GetEnd(2, {0, 1, 0});
    // Breaks off after 50 steps, when the bricks have left their places but the solver is still
    // running.
    const auto start = [&] {
        const RefPointer<MoveTogetherPhysicsSolver> solver =
            bricks.scene->MoveTogether(a, b, nullptr, nullptr, 0, nullptr);
        for (int i = 0; i < 50; ++i)
            EXPECT_EQ(bricks.scene->StepSolver(1), PhysicsScene::Running);
        EXPECT_FALSE(bricks.IsUnmoved(before));
        return solver;
    };
    // This reference outlives the solver's run, so putting the bricks back can't wait until the
    // solver is destroyed. The later calls drop theirs at once.
    const auto kept = start();
    EXPECT_FALSE(bricks.scene->EndSolver(false));
    EXPECT_TRUE(bricks.IsUnmoved(before));
    start();
    // Starting an update is enough to end the solver and put the bricks back.
    bricks.scene->BeginUpdate();
    EXPECT_TRUE(bricks.IsUnmoved(before));
    bricks.scene->EndUpdate();
    start();
    bricks.rigids[0] = nullptr;
    EXPECT_EQ(bricks.scene->GetSolver(), nullptr);
    // Brick 0 is gone, so IsUnmoved, which visits every brick, can't be used any more.
    EXPECT_TRUE(IsNear(bricks.GetPlace(1), before[1]));

    // Even a listener may take bricks away, at the last moment.
    struct Taker : PhysicsSolverCallback {
        MovedBricks& bricks;
        explicit Taker(MovedBricks& newBricks) : bricks(newBricks) {}
        int QueryInterface(const InterfaceId& id, void** found) override {
            return AnswerQuery<PhysicsSolverCallback>(this, id, found);
        }
        // Takes away a brick of the moving group while EndSolver is still at work.
        void OnSolverEnding(bool&) override { bricks.rigids[0] = nullptr; }
    };
    MovedBricks others;
    others.AddRow(2);
    others.Add(others.MakeBox(), At({0, 9, 0}));
    const RefPointer<Taker> taker(new Taker(others));
    others.scene->MoveTogether(others.GetEnd(0, {}), others.GetEnd(2, {0, 1, 0}), nullptr, nullptr, 0, taker.Get());
    for (int i = 0; i < 50; ++i)
        others.scene->StepSolver(1);
    EXPECT_FALSE(others.scene->EndSolver(true));
    // The places from the first scene serve here as well, because both were laid out alike.
    EXPECT_TRUE(IsNear(others.GetPlace(1), before[1]));

    // A joint without an axis, or with one element alone, is none.
    PhysicsJointEnd bad = bricks.GetEnd(1, {});
    EXPECT_FALSE(bricks.scene->MoveTogether(bad, bad, nullptr, nullptr, 0, nullptr));
    bad.axis = {};
    EXPECT_FALSE(bricks.scene->MoveTogether(bad, b, nullptr, nullptr, 0, nullptr));
    // The faulty end comes second this time, so both arguments have to be checked.
    bad.axis = {0, NAN, 1};
    EXPECT_FALSE(bricks.scene->MoveTogether(b, bad, nullptr, nullptr, 0, nullptr));
    // None of the refused calls may leave a solver behind.
    EXPECT_EQ(bricks.scene->StepSolver(1), PhysicsScene::NoSolver);
}
}
