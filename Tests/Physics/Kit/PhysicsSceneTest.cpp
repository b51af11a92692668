/*
 * Runs a brick physics scene in memory and checks what it reports back: the order of solver
 * callbacks, the batching of changes, who moves with a joint, joint angles and limits, collisions,
 * snapshots, lifetimes and falling bodies. Every test builds its own JointedBricks or BrickScene,
 * so no physics state passes from one test to the next. ScriptedSolver and Listener write into one
 * shared string, which turns the order of calls into text that can be compared. Changes to a scene
 * are wrapped in BeginUpdate and EndUpdate where a test needs them to arrive together.
 */
#include "JointedBricks.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/PhysicsSceneDebugInfo.h"
#include <string>

namespace PLOQ {
namespace {
// Writes down what happens to it.
struct ScriptedSolver : BaseBrickPhysicsSimulationSolver {
    // Shared by reference with the Listener, so that calls to both land in one sequence. The
    // string has to outlive the solver.
    std::string& story;
    // What Step answers. The test sets it before the first step, so one class can play a running,
    // a finished and a failed solver.
    StepResult next = GoOn;

    ScriptedSolver(BaseBrickPhysicsScene& solvedScene, PhysicsSolverCallback* listener, std::string& newStory)
        : BaseBrickPhysicsSimulationSolver(solvedScene, listener), story(newStory) {}
    void Begin() override { story += "Begin "; }
    // Writes the flag as it arrives. A listener that objects has its say before this call, which
    // is why the "refused" case expects End(no) although the step itself finished well.
    void End(bool& succeeded) override { story += succeeded ? "End(yes) " : "End(no) "; }
    // The comma operator writes the word first and then returns next. The length of the step is
    // ignored.
    StepResult Step(float) override { return story += "Step ", next; }
    void OnBeginUpdate() override { story += "OnBeginUpdate "; }
    void OnChanges(const BasicArray<BaseBrickPhysicsRigidElement*>& elements,
                   const BasicArray<BaseBrickPhysicsConnectionHelper*>&) override {
        // Only the number of rigid elements is written down; the connections that come along are
        // not.
        story += "OnChanges(" + std::to_string(elements.Size()) + ") ";
    }
};

struct Listener : PhysicsSolverCallback {
    std::string& story;
    // Turns a success into a failure when the solver ends. It cannot do the reverse, because the
    // flag is combined by "and".
    bool objects = false;
    // The scene to call back from within OnSolverEnding. Null means no call back.
    PhysicsScene* changed = nullptr;

    explicit Listener(std::string& newStory) : story(newStory) {}
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsSolverCallback>(this, id, found);
    }
    void OnSolverStarted(PhysicsSolver*) override { story += "Started "; }
    void OnSolverEnding(bool& succeeded) override {
        succeeded = succeeded && !objects;
        // It must not be ended twice.
        if (changed)
            changed->EndSolver(true);
    }
    void OnSolverEnded(bool& succeeded) override { story += succeeded ? "Ended(yes)" : "Ended(no)"; }
    void OnSolverStepped(float) override { story += "Stepped "; }
};
}

// Each case takes exactly one step and compares the whole story. A step that says GoOn leaves the
// solver in the scene and writes no End; the other answers end it and take it out. Since the
// listener calls EndSolver again while the solver is ending, a scene that let this through would
// write End and Ended twice.
TEST(PhysicsScene, RunsOneSolverFromItsStartToItsEnd) {
    const struct {
        const char* name;
        BaseBrickPhysicsSimulationCallback::StepResult step;
        bool objects;
        PhysicsScene::StepResult result;
        const char* story;
    } cases[] = {
        {"still running", ScriptedSolver::GoOn, false, PhysicsScene::Running, "Begin Started Step Stepped "},
        {"done", ScriptedSolver::Finished, false, PhysicsScene::Succeeded, "Begin Started Step End(yes) Ended(yes)"},
        {"refused", ScriptedSolver::Finished, true, PhysicsScene::Failed, "Begin Started Step End(no) Ended(no)"},
        {"failed", ScriptedSolver::Failed, false, PhysicsScene::Failed, "Begin Started Step End(no) Ended(no)"},
    };
    for (const auto& c : cases) {
        // Declared before the scene, so it is destroyed after it. In the running case the scene
        // still has the solver at the end of the loop body, and the solver refers to this string.
        std::string story;
        JointedBricks bricks;
        EXPECT_EQ(bricks.scene->StepSolver(1), PhysicsScene::NoSolver);
        // With no solver there is nothing to end, and the answer is true even though failure is
        // passed in.
        EXPECT_TRUE(bricks.scene->EndSolver(false));
        const RefPointer<Listener> listener(new Listener(story));
        listener->objects = c.objects;
        listener->changed = bricks.scene.Get();
        const RefPointer<ScriptedSolver> solver(new ScriptedSolver(bricks.GetBase(), listener.Get(), story));
        solver->next = c.step;
        bricks.GetBase().SetSolver(solver.Get());
        EXPECT_EQ(bricks.scene->GetSolver(), solver.Get());
        EXPECT_EQ(bricks.scene->StepSolver(1), c.result) << c.name;
        EXPECT_EQ(story, c.story) << c.name;
        EXPECT_EQ(bricks.scene->GetSolver() != nullptr, c.result == PhysicsScene::Running) << c.name;
    }
}

// Updates nest. Only the EndUpdate that matches the first BeginUpdate passes the changes on, and
// an element that was added, removed and added again inside is reported once.
TEST(PhysicsScene, ChangesTakeEffectAtTheEndOfTheOutermostUpdate) {
    std::string story;
    JointedBricks bricks;
    // No reference is kept here: the scene alone keeps this solver alive for the rest of the test.
    bricks.GetBase().SetSolver(new ScriptedSolver(bricks.GetBase(), nullptr, story));
    const auto element = bricks.MakeBox(), tested = bricks.MakeBox();
    const auto rigid = bricks.physics->CreateRigidElement();
    // Without a scene, nothing has to be brought up to date.
    rigid->AddPrimitiveElement(element.Get(), Matrix3D::Identity());
    rigid->RemovePrimitiveElement(element.Get());
    rigid->AddPrimitiveElement(element.Get(), Matrix3D::Identity());

    bricks.scene->BeginUpdate();
    bricks.scene->BeginUpdate();
    bricks.scene->AddRigidElement(rigid.Get(), Matrix3D::Identity());
    bricks.scene->RemoveRigidElement(rigid.Get());
    bricks.scene->AddRigidElement(rigid.Get(), At({5, 0, 0}));
    bricks.scene->EndUpdate();
    // The depth went from two to one, so nothing has been reported yet. The second BeginUpdate did
    // not write another OnBeginUpdate either.
    EXPECT_EQ(story, "Begin OnBeginUpdate ");
    bricks.scene->EndUpdate();
    EXPECT_EQ(story, "Begin OnBeginUpdate OnChanges(1) ");
    // The last of the three changes counts: the box stands at x = 5, so a second one finds no room
    // there.
    EXPECT_FALSE(bricks.HasRoom(tested, At({5, 0, 0}))) << "removed and added again in one update";

    bricks.scene->BeginUpdate();
    rigid->RemovePrimitiveElement(element.Get());
    bricks.scene->EndUpdate();
    // The rigid element is still in the scene, but it has lost its only shape and no longer takes
    // up any space.
    EXPECT_TRUE(bricks.HasRoom(tested, At({5, 0, 0})));
}

// A joint outside every ring splits the bricks into two groups that turn against each other.
// Within a ring one joint cannot turn alone, so the chain has to hold every joint of the connected
// rings.
TEST(PhysicsScene, FindsWhoMovesWithATurningJoint) {
    // 0 and 1 hang together alone; 1, 2, 3 and 4 make a ring; 5 and 6 hang on 3; 7 and 8 close a second ring with 2
    // and 3.
    JointedBricks bricks;
    bricks.AddBricks(9);
    BaseBrickPhysicsConnectionHelper* alone = bricks.Join(0, 1);
    BaseBrickPhysicsConnectionHelper* ring = bricks.Join(1, 2);
    const std::pair<int, int> others[] = {{2, 3}, {3, 4}, {4, 1}, {3, 5}, {5, 6}, {2, 7}, {7, 8}, {8, 3}};
    for (const auto& [a, b] : others)
        bricks.Join(a, b);

    // Writes the groups as text: the element that leads a group, then in brackets those attached
    // to it. One digit for each brick is enough because there are only nine.
    const auto collect = [&](BaseBrickPhysicsConnectionHelper* helper, int start, std::size_t& chainLength) {
        BasicArray<ActiveRigidElement> groups;
        BasicArray<BaseBrickPhysicsConnectionHelper*> chain;
        bricks.GetBase().CollectHingeGroups(helper, bricks.Get(start), groups, chain);
        chainLength = chain.Size();
        // The joint that was asked about always heads the chain.
        EXPECT_EQ(chain[0], helper);
        std::string text;
        const auto name = [&](const BaseBrickPhysicsRigidElement* element) {
            for (int i = 0; i < 9; ++i)
                if (bricks.Get(i) == element)
                    text += std::to_string(i);
        };
        for (const ActiveRigidElement& group : groups) {
            name(group.element);
            text += "(";
            for (const TransformedElement& attached : group.attached)
                name(attached.element);
            text += ")";
        }
        return text;
    };
    std::size_t length;
    // Brick 0 hangs on this joint alone and the rest moves with 1. The digits follow a depth-first
    // walk from 1 that takes the joints in the order they were made: 2, 3, 4, then 5 and 6 from 3,
    // then 8 and from there 7.
    EXPECT_EQ(collect(alone, 0, length), "0()1(2345687)") << "a joint of its own";
    EXPECT_EQ(length, 1u);
    collect(ring, 2, length);
    // Four joints of the ring 1-2-3-4 and three of the way 2-7-8-3. Left out are 0-1, 3-5 and 5-6.
    EXPECT_EQ(length, 7u) << "both rings, without what hangs on them";
}

// A walk that called itself for each brick would go about 20000 calls deep here and could exhaust
// the stack. The bricks are built inside one update, so the scene is brought up to date once and
// not after every joint.
TEST(PhysicsScene, LongChainsNeedNoDeepRecursion) {
    JointedBricks bricks;
    bricks.scene->BeginUpdate();
    bricks.AddBricks(20000);
    for (int i = 1; i < 20000; ++i)
        bricks.Join(i - 1, i);
    bricks.scene->EndUpdate();
    BasicArray<ActiveRigidElement> groups;
    BasicArray<BaseBrickPhysicsConnectionHelper*> chain;
    // The list holds the public hinge interface, while CollectHingeGroups wants the helper behind
    // it.
    auto* first = dynamic_cast<BaseBrickPhysicsConnectionHelper*>(bricks.hinges[0].Get());
    bricks.GetBase().CollectHingeGroups(first, bricks.Get(0), groups, chain);
    ASSERT_EQ(groups.Size(), 2u);
    // Brick 0 is alone on its side. Brick 1 leads the other group, which leaves 2 to 19999
    // attached: 19998 bricks.
    EXPECT_EQ(groups[1].attached.Size(), 19998u);
}

TEST(PhysicsScene, JointsTellTheirAngles) {
    JointedBricks bricks;
    bricks.AddBricks(2);
    bricks.Join(0, 1);
    // An end is given in the space of its own element: axis, reference, position. The bricks stand
    // two apart, so 1 to the right of the first and 1 to the left of the second are the same
    // point.
    const PhysicsJointEnd a{bricks.rigids[0].Get(), {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    const PhysicsJointEnd b{bricks.rigids[1].Get(), {0, 1, 0}, {0, 0, 1}, {-1, 0, 0}};
    const auto ball = bricks.physics->CreateBallConnection(a, b);
    for (float angle : {0.0f, 0.5f, -0.5f, 3.0f, -3.0f, Pi}) {
        // The brick turns about its own centre, which pulls the two ends apart. The angle must
        // depend on the orientation only. At Pi the positive value is expected, not -Pi.
        bricks.rigids[1]->SetTransform(At({2, 0, 0}, {0, 0, 1}, angle));
        EXPECT_NEAR(bricks.hinges[0]->GetAngle(), angle, 0.001f);
    }
    const struct {
        const char* name;
        Vector3 axis;
        // The expected angles about the axis, across it and about the reference. Across means
        // about x here, the cross product of the axis y and the reference z, and a positive turn
        // about it reads as negative: 0.3 gives -0.3.
        float first, second, third;
    } turns[] = {
        {"about the axis", {0, 1, 0}, 0.3f, 0, 0},
        {"across", {1, 0, 0}, 0, -0.3f, 0},
        {"about the reference", {0, 0, 1}, 0, 0, 0.3f},
    };
    for (const auto& turn : turns) {
        bricks.rigids[1]->SetTransform(At({2, 0, 0}, turn.axis, 0.3f));
        float first, second, third;
        ball->GetAngles(first, second, third);
        EXPECT_TRUE(IsNear(Vector3(first, second, third), {turn.first, turn.second, turn.third})) << turn.name;
    }
    Vector3 axis, position;
    // A quarter turn about x carries the axis from y to z. The joint lies on the x axis of the
    // brick, so the turn does not move it and it ends at 7 + 1 = 8. The frame therefore follows
    // the first element.
    bricks.rigids[0]->SetTransform(At({7, 0, 0}, {1, 0, 0}, HalfPi));
    ball->GetWorldFrame(&axis, nullptr, &position);
    EXPECT_TRUE(IsNear(axis, {0, 0, 1}));
    EXPECT_TRUE(IsNear(position, {8, 0, 0}));

    EXPECT_EQ(QueryFor<PhysicsBallConnection>(bricks.hinges[0].Get()), nullptr);
    EXPECT_EQ(QueryFor<PhysicsConnection>(bricks.hinges[0].Get()), bricks.hinges[0].Get());
    EXPECT_EQ(QueryFor<IUnknown>(bricks.rigids[0].Get()), nullptr);
}

// The distance is compared squared and the tilt by its cosine. A joint can be fulfilled, be near
// enough to go on, or miss; only several misses without a break make it dislocated.
TEST(PhysicsScene, JudgesHowWellAJointHolds) {
    JointedBricks bricks;
    bricks.AddBricks(2);
    BaseBrickPhysicsConnectionHelper* hinge = bricks.Join(0, 1);
    // The first two are squares: 0.03 for a gap that counts as closed and 0.25 for one that is not
    // yet a miss. The next two are cosines for the same two steps, and the last one is how many
    // misses in a row are too many.
    const FulfilmentTolerances tolerances{0.0009f, 0.0625f, 0.9999f, 0.9848f, 3};
    const struct {
        const char* name;
        // A gap of 0.1 gives 0.01, between 0.0009 and 0.0625; 0.3 gives 0.09, a miss. A tilt of
        // 0.1 has the cosine 0.995, between the limits; 0.5 has 0.878, a miss. The "recovered"
        // case sets the count back to zero, otherwise "a first miss again" would already be the
        // third.
        float gap, tilt;
        Fulfilment judgement;
    } cases[] = {
        {"joined", 0.02f, 0, Fulfilment::Fulfilled},
        {"near", 0.1f, 0, Fulfilment::Converging},
        {"tilted", 0, 0.1f, Fulfilment::Converging},
        {"a miss", 0.3f, 0, Fulfilment::Converging},
        {"a second miss", 0, 0.5f, Fulfilment::Converging},
        {"recovered", 0.1f, 0, Fulfilment::Converging},
        {"a first miss again", 0.3f, 0, Fulfilment::Converging},
        {"a second miss again", 0.3f, 0, Fulfilment::Converging},
        {"the third in a row", 0.3f, 0, Fulfilment::Dislocated},
    };
    for (const auto& c : cases) {
        // Turned about the joint itself.
        const Matrix3D joint = At({1 + c.gap, 0, 0}, {1, 0, 0}, c.tilt);
        bricks.rigids[1]->SetTransform(joint * At({1, 0, 0}));
        EXPECT_EQ(hinge->CheckFulfilled(tolerances), c.judgement) << c.name;
    }
}

TEST(PhysicsScene, SolvedBricksNeedTheirClearance) {
    // Flush boxes of half the size 0.8 lie in each other by 0.014. That fits when they are inserted; after a solve only
    // 0.0139 does, and what hangs on the moved element counts too.
    const struct {
        const char* name;
        // Each box loses the difference to 0.8 on the side where they meet. With 0.7999 the
        // overlap is 0.014 - 0.0002 = 0.0138, just under 0.0139. With 0.79 a gap is left.
        float half;
        bool collides;
    } cases[] = {
        {"without clearance", 0.8f, true},
        {"a hair of it", 0.7999f, false},
        {"as the catalogue has it", 0.79f, false},
    };
    for (const auto& c : cases) {
        JointedBricks bricks;
        for (int i = 0; i < 3; ++i) {
            const auto box = bricks.MakeBox({c.half, 0.4f, 0.4f});
            // The boxes stand at 0, 50 and 1.6, so the first and the last are flush and the middle
            // one is far from both.
            const Matrix3D place = At({i == 2 ? 1.6f : 50.0f * i, 0, 0});
            EXPECT_TRUE(bricks.HasRoom(box, place)) << c.name;
            bricks.Add(box, place);
        }
        BasicArray<ActiveRigidElement> groups;
        // No moved elements means nothing can collide, whatever the boxes do among themselves.
        EXPECT_FALSE(bricks.GetBase().CheckCollision(groups));
        groups.Resize(1);
        groups[0].element = bricks.Get(1);
        EXPECT_FALSE(bricks.GetBase().CheckCollision(groups)) << c.name;
        // The lonely box stays the moved one, but the box that touches the first now hangs on it.
        // Any collision comes from the attached element alone.
        groups[0].attached.PushBack({bricks.Get(2), Matrix3D::Identity()});
        EXPECT_EQ(bricks.GetBase().CheckCollision(groups), c.collides) << c.name;
    }
}

// Two elements fall while tied to a third that does not: one on a hinge, one on a slider. The
// limits must stop them, and the hinge must stay closed both with its limit and after the limit is
// removed.
TEST(PhysicsScene, ConnectionsHoldAndBoundWhatFalls) {
    JointedBricks bricks;
    bricks.AddBricks(3);
    bricks.scene->BeginUpdate();
    BaseBrickPhysicsConnectionHelper* hinge = bricks.Join(0, 1);
    const Vector3 up(0, 1, 0), side(1, 0, 0);
    // Both ends lie at x = 3 at the start, 0 + 3 and 4 - 1, so the slider begins at position 0.
    // Its axis points up, so falling makes the position negative.
    const auto slider = bricks.physics->CreateSliderConnection({bricks.rigids[0].Get(), up, side, {3, 0, 0}},
                                                               {bricks.rigids[2].Get(), up, side, {-1, 0, 0}});
    EXPECT_EQ(slider->GetPosition(), 0) << "not built yet";
    ConnectionField::Attributes bounds;
    // The same attributes go to both connections. The test reads the angular limit off the hinge
    // and the linear one off the slider.
    bounds.hasAngularBounds = bounds.hasLinearBounds = true;
    bounds.lowerAngularBound = -0.5f;
    bounds.lowerLinearBound = -0.25f;
    const int handle = bricks.hinges[0]->AddAttributes(bounds);
    slider->AddAttributes(bounds);
    bricks.scene->EndUpdate();

    PhysicsRigidElement* fallers[] = {bricks.rigids[1].Get(), bricks.rigids[2].Get()};
    // Two seconds in steps of 1/60. The second run starts a new solver while the first one has not
    // been ended.
    const auto run = [&] {
        bricks.scene->CreateAnimatingSolver(fallers, 2, nullptr);
        for (int i = 0; i < 120; ++i)
            bricks.scene->StepSolver(1 / 60.0f);
    };
    run();
    EXPECT_NEAR(bricks.hinges[0]->GetAngle(), -0.5f, 0.01f);
    EXPECT_NEAR(slider->GetPosition(), -0.25f, 0.001f);
    EXPECT_EQ(hinge->CheckFulfilled({1e-8f, 1, 0.99999f, 0, 0}), Fulfilment::Fulfilled);

    bricks.scene->BeginUpdate();
    bricks.hinges[0]->RemoveAttributes(handle);
    bricks.scene->EndUpdate();
    run();
    // Adding 0.5 gives the distance from the old limit. Without the attributes the brick has to
    // have swung clearly away from it.
    EXPECT_GT(std::fabs(bricks.hinges[0]->GetAngle() + 0.5f), 0.2f);
    EXPECT_EQ(hinge->CheckFulfilled({1e-8f, 1, 0.99999f, 0, 0}), Fulfilment::Fulfilled);
}

TEST(PhysicsScene, SnapshotsPutEverythingBackExactly) {
    JointedBricks bricks;
    bricks.AddBricks(3);
    // Numbers that do not survive a detour through another form of the transform without rounding,
    // so an exact comparison has something to find.
    const Matrix3D odd = At({0.1f, 123.456f, -77.7f}, {1, 2, 3}, 1.234f);
    bricks.rigids[1]->SetTransform(odd);
    PhysicsRigidElement* elements[] = {bricks.rigids[0].Get(), bricks.rigids[1].Get()};
    const auto snapshot = bricks.scene->CreateSnapshot(elements, 2);
    ASSERT_EQ(snapshot->GetCount(), 2);
    EXPECT_EQ(snapshot->GetElement(1), elements[1]);
    for (const auto& rigid : bricks.rigids)
        rigid->SetTransform(At({0, 9, 0}));
    bricks.scene->RestoreSnapshot(snapshot.Get());
    Matrix3D transform;
    bricks.rigids[1]->GetTransform(transform);
    // Compares all sixteen numbers for equality and not for nearness: a snapshot has to give back
    // what it took.
    EXPECT_TRUE(std::equal(transform.m, transform.m + 16, odd.m)) << transform;
    bricks.rigids[2]->GetTransform(transform);
    // The third brick was not among the elements of the snapshot, so it stays where it was moved.
    EXPECT_TRUE(IsNear(transform, At({0, 9, 0})));

    bricks.scene->BeginUpdate();
    bricks.scene->EndUpdate();
    // Even an update that changes nothing empties the snapshot, and restoring it afterwards finds
    // no element to move.
    EXPECT_EQ(snapshot->GetCount(), 0);
    bricks.scene->RestoreSnapshot(snapshot.Get());
}

TEST(PhysicsScene, WhoeverGoesFirstTakesLeave) {
    JointedBricks bricks;
    bricks.AddBricks(3);
    bricks.Join(0, 1);
    bricks.Join(1, 2);
    PhysicsRigidElement* elements[] = {bricks.rigids[1].Get()};
    const auto snapshot = bricks.scene->CreateSnapshot(elements, 1);
    const Vector3 axis(0, 0, 1), reference(1, 0, 0);

    // An element: its joints hold nothing any more, until they are reconnected.
    bricks.rigids[1] = nullptr;
    // The list held the last reference. Neither the snapshot nor the joints keep the element
    // alive; they let go of it instead.
    EXPECT_EQ(snapshot->GetCount(), 0);
    EXPECT_EQ(bricks.hinges[0]->GetRigidElement(PhysicsSide::B), nullptr);
    EXPECT_EQ(bricks.hinges[0]->GetAngle(), 0);
    bricks.hinges[0]->Reconnect({bricks.rigids[0].Get(), axis, reference, {}},
                                {bricks.rigids[2].Get(), axis, reference, {}});
    // Brick 1 stood at x = 2, and its place is free as soon as it is gone.
    EXPECT_TRUE(bricks.HasRoom(bricks.elements[1], At({2, 0, 0})));
    bricks.elements[0] = nullptr;
    // Here the rigid element remains and only its shape has been dropped, yet the place is free as
    // well.
    EXPECT_TRUE(bricks.HasRoom(bricks.elements[1], At({0, 0, 0})));

    // A geometry: the others can still be shrunk.
    bricks.physics->CreateGeometryBox({1, 1, 1});
    bricks.scene->SetElementTolerance(true);
    bricks.scene->SetElementTolerance(false);

    // The scene, and then the engine.
    bricks.scene = nullptr;
    bricks.physics = nullptr;
    const int handle = bricks.hinges[0]->AddAttributes({});
    // Handles are counted across all connections, not for each one, and the count goes on after
    // the scene and the engine have been released.
    EXPECT_EQ(bricks.hinges[1]->AddAttributes({}), handle + 1);
    bricks.rigids[2]->SetTransform(At({1, 2, 3}));
}

TEST(PhysicsScene, BricksFallAndStayWhereTheyAreHeld) {
    BrickScene bricks;
    // One half of the ground is a box, the other one a field.
    BasicArray<float> heights;
    heights.Resize(400);
    const PhysicsPlacedConfiguredGeometry ground[] = {
        {bricks.physics->CreateGeometryBox({10, 1, 20}), At({10, -1.007f, 0})},
        {bricks.physics->CreateGeometrySampledHeightField(20, 20, {1, 1, 1}, false, heights), At({-19, 0, -10})}};
    const auto scenery = bricks.physics->CreateSceneryElement(ground, 2, {});
    bricks.scene->AddSceneryElement(scenery.Get(), Matrix3D::Identity(), PhysicsScene::Terrain);
    const auto faller = bricks.Add(bricks.MakeBox(), At({3, 3, 0}));
    const auto other = bricks.Add(bricks.MakeBox(), At({8, 3, 0}));
    PhysicsRigidElement* elements[] = {faller.Get()};
    const auto solver = bricks.scene->CreateAnimatingSolver(elements, 1, nullptr);
    const auto heightOf = [](const RefPointer<PhysicsRigidElement>& element) {
        Matrix3D transform;
        element->GetTransform(transform);
        return transform.GetPosition().y;
    };
    const auto run = [&](int steps) {
        for (int i = 0; i < steps; ++i)
            EXPECT_EQ(bricks.scene->StepSolver(1 / 60.0f), PhysicsScene::Running);
    };
    run(30);
    // Thirty steps are half a second, and half of 9.82 times 0.25 is about 1.23, which leaves a
    // height of about 1.77. The tolerance takes up what the fixed steps add to the ideal curve.
    EXPECT_NEAR(heightOf(faller), 3 - 9.82f * 0.25f / 2, 0.05f);
    EXPECT_TRUE(faller->IsMoving()) << "straight down, without turning";
    // This brick was in the scene when the solver started but not in its list, so it is held.
    EXPECT_FLOAT_EQ(heightOf(other), 3);

    // Added while the solver runs, and not named to it: such an element falls like the listed
    // ones.
    const auto late = bricks.Add(bricks.MakeBox(), At({-5, 3, 0}));
    run(240);
    for (const auto& element : {faller, late}) {
        EXPECT_NEAR(heightOf(element), 0.47f, 0.02f);
        EXPECT_FALSE(element->IsMoving());
    }
    solver->SetGravity({0, 20, 0});
    run(30);
    // Gravity now points upwards. Half a second at 20 lifts a brick by about 2.5 from 0.47,
    // provided that it wakes from its rest.
    EXPECT_GT(heightOf(faller), 2);
    EXPECT_TRUE(bricks.scene->EndSolver(true));
    const float height = heightOf(faller);
    // A whole second of physics after the solver has ended must not move the brick, although it
    // was rising quickly a moment ago.
    static_cast<BaseBrickPhysicsScene&>(*bricks.scene).StepPhysics(1);
    EXPECT_FALSE(faller->IsMoving());
    Matrix3D body;
    faller->GetBodyTransform(body);
    EXPECT_FLOAT_EQ(body.GetPosition().y, height);
}

// From a height of 200 the box arrives at more than 60 units a second, about one unit for each
// step of 1/60, while the plate is only 0.2 thick. Checking only the place at the end of a step
// could miss it.
TEST(PhysicsScene, NothingFallsThroughTheGroundHoweverLongASecondIs) {
    for (const float seconds : {1 / 60.0f, 0.1f, 1e10f, INFINITY, NAN, -1.0f}) {
        BrickScene bricks;
        bricks.Add(bricks.MakeBox({5, 0.1f, 5}), At({0, 0, 0}));
        PhysicsRigidElement* faller = bricks.Add(bricks.MakeBox({0.4f, 0.1f, 0.4f}), At({0, 200, 0})).Get();
        bricks.scene->CreateAnimatingSolver(&faller, 1, nullptr);
        for (int i = 0; i < 600; ++i)
            bricks.scene->StepSolver(seconds);
        Matrix3D place;
        faller->GetTransform(place);
        // Two half heights of 0.1 make 0.2 at rest. For NAN the comparison with zero is false, as
        // it is for -1, so both expect that the box has not moved at all.
        EXPECT_NEAR(place.GetPosition().y, seconds > 0 ? 0.2f : 200, 0.001f) << seconds;
    }
}

TEST(PhysicsScene, SceneryIsFoundByItsFlags) {
    BrickScene bricks;
    const PhysicsPlacedConfiguredGeometry item{bricks.physics->CreateGeometrySphere(1), {}};
    std::vector<RefPointer<PhysicsSceneryElement>> scenery;
    for (unsigned flags : {2u, 4u, 6u, 1u}) {
        // The item with the flags 1 gets -3 where the others get 0. That is what separates
        // scenery[3], which can be moved below, from scenery[1], which refuses.
        scenery.push_back(bricks.physics->CreateSceneryElement(&item, 1, {{}, {}, flags == 1 ? -3.0f : 0.0f, 0}));
        bricks.scene->AddSceneryElement(scenery.back().Get(), At({5.0f * flags, 0, 0}), flags);
    }
    EXPECT_EQ(bricks.scene->CountSceneryElements(0), 0);
    EXPECT_EQ(bricks.scene->CountSceneryElements(2), 2);
    // The index counts only the items that share a flag with the mask. For 2 these are the ones
    // with 2 and 6, so index 1 is scenery[2] and index 2 is past the end.
    EXPECT_EQ(bricks.scene->FindSceneryElement(1, 2), scenery[2].Get());
    EXPECT_EQ(bricks.scene->FindSceneryElement(2, 2), nullptr);
    // The last one takes the place of whoever leaves.
    scenery[0] = nullptr;
    EXPECT_EQ(bricks.scene->FindSceneryElement(0, 7), scenery[3].Get());

    scenery[1]->SetMovable(true);
    EXPECT_FALSE(scenery[1]->IsMovable()) << "it has no mass";
    scenery[3]->SetMovable(true);
    // The item stands at x = 5 and is pushed to the right one unit above its centre. It has to
    // move along x and tip forwards, which lowers the tip of its x axis.
    scenery[3]->AddForceAtPosition({10, 0, 0}, {5, 1, 0});
    static_cast<BaseBrickPhysicsScene&>(*bricks.scene).StepPhysics(0.1f);
    Matrix3D transform;
    scenery[3]->GetTransform(transform);
    EXPECT_GT(transform.GetPosition().x, 5);
    EXPECT_LT(transform[1], 0) << "it turns forwards";
    EXPECT_TRUE(bricks.HasRoom(bricks.MakeBox(), At({100, 0, 0})));

    const auto lines = bricks.scene->GetDebugInfo();
    EXPECT_EQ(lines->GetLineCount(), 18);
    EXPECT_EQ(QueryFor<IUnknown>(lines.Get()).Get(), static_cast<IUnknown*>(lines.Get()));
}

TEST(PhysicsScene, ShowsDevelopersTheEndsOfAJointAtRestInTwoColours) {
    JointedBricks bricks;
    bricks.AddBricks(2);
    bricks.Join(0, 1);
    const auto info = bricks.scene->GetDebugInfo();
    // The two ends are told apart by the index of the line alone, so the order of the lines
    // matters.
    EXPECT_TRUE(info->GetLines()[0].color == Color::Magenta() && info->GetLines()[2].color == Color::Red());
}
}
