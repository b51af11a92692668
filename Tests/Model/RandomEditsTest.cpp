/*
 * Puts a scene through thousands of random edits and checks it after each one. A seeded generator
 * chooses an edit by its weight and then all the details of that edit, so a seed stands for one
 * fixed series. Each edit writes down what it did, and a failure prints the seed with these steps.
 * Bricks that were removed and the joint that was last taken are kept from step to step, so later
 * edits meet them again. An observer keeps its own account of the bodies, which must agree with
 * the scene.
 */
#include "Model/ClickPullSolverCallback.h"
#include "Model/ConnectionManipulator.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"
#include <random>

// Long random series of edits, after each of which the whole scene must be sound. One more edit is one more method of
// RandomEdits and a row in its table.
namespace PLOQ {
// Keeps its own lists by what it is told, to compare them with the scene.
class Bookkeeper : public SceneObserver {
public:
    // The pointers serve as identities only and are not followed, so a body may be gone by the
    // time it is reported as removed.
    std::set<const RigidElement*> bodies;
    std::set<const BrickGroup*> groups;
    // Stays false after the first report that does not fit, since it is only ever combined with
    // &=.
    bool isConsistent = true;

    void OnRigidElementsChanged(const BasicArray<RigidElement*>& added, const BasicArray<RigidElement*>& changed,
                                const BasicArray<RigidElement*>& removed) override {
        // Removed bodies go first, so that a new body may have the address of one that was freed.
        // Changed ones are looked up before the new ones are added: a body may count as changed
        // only if an earlier report introduced it.
        for (const RigidElement* body : removed)
            isConsistent &= bodies.erase(body) == 1;
        for (const RigidElement* body : changed)
            isConsistent &= bodies.contains(body);
        for (const RigidElement* body : added)
            isConsistent &= bodies.insert(body).second;
    }
    void OnGroupsChanged(const BasicArray<RefPointer<BrickGroup>>& added,
                         const BasicArray<RefPointer<BrickGroup>>& changed,
                         const BasicArray<RefPointer<BrickGroup>>& reparented,
                         const BasicArray<RefPointer<BrickGroup>>& removed) override {
        for (const RefPointer<BrickGroup>& group : removed)
            groups.erase(group.Get());
        // Unlike with bodies, new groups are entered before the changed ones are looked up, so one
        // report may name a group both as added and as changed.
        for (const RefPointer<BrickGroup>& group : added)
            isConsistent &= groups.insert(group.Get()).second;
        for (const auto* list : {&changed, &reparented})
            for (const RefPointer<BrickGroup>& group : *list)
                isConsistent &= groups.contains(group.Get());
    }
};

class RandomEdits {
public:
    explicit RandomEdits(unsigned newSeed) : seed(newSeed), random(newSeed) {
        test.scene->physicsChecks = false; // bricks may pass through each other, so that more of them meet
        test.scene->reportNeighbourRigidChanges = true;
        // The observer is attached while the scene is still empty, so its empty lists are right
        // from the start.
        bookkeeper->SetSubject(test.scene.Get());
    }

    void Run(int stepCount) {
        const struct {
            // The weight of an edit. The weights add up to 49, the number that is drawn from
            // below. A new row must raise that number by its own weight: with a larger number the
            // search would run past the end of the table, with a smaller one the last rows would
            // come up too seldom.
            int share;
            void (RandomEdits::*edit)();
        } edits[] = {
            {16, &RandomEdits::AddBrick},   {8, &RandomEdits::AddHingedBar}, {3, &RandomEdits::RemoveBricks},
            {2, &RandomEdits::BringBack},   {3, &RandomEdits::MoveBricks},   {3, &RandomEdits::CarryBricks},
            {2, &RandomEdits::Disconnect},  {1, &RandomEdits::ReseatBricks}, {3, &RandomEdits::TakeJoint},
            {3, &RandomEdits::PullBrick},   {2, &RandomEdits::GroupParts},   {1, &RandomEdits::RegroupGroup},
            {1, &RandomEdits::DeleteGroup}, {1, &RandomEdits::HideBrick},
        };
        // Ends at the first failure, so the printed steps stop with the edit that broke the scene.
        for (int i = 0; i < stepCount && !testing::Test::HasFailure(); ++i) {
            int share = Pick(49);
            const auto* chosen = edits;
            // Walks down the table until the draw falls within a row. A draw of 25 loses 16 and
            // then 8, and the remaining 1 is below 3, which selects RemoveBricks.
            while (share >= chosen->share)
                share -= chosen++->share;
            (this->*chosen->edit)();
            Check();
        }
    }

private:
    // Gives 0 to count - 1, so count must be at least 1. The standard leaves the method of the
    // distribution open, so a seed repeats its series only with the same standard library.
    int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(random); }
    // Needs a scene with at least one brick, hence the calls of IsEmpty before it is used.
    Brick& PickBrick() { return *test.scene->GetBricks()[Pick(static_cast<int>(test.scene->GetBricks().Size()))]; }
    bool IsEmpty() const { return test.scene->GetBricks().IsEmpty(); }

    template <class... Words> void Note(const Words&... words) {
        steps << "  ";
        (steps << ... << words);
        steps << '\n';
    }

    void Check() {
        // Collected anew from the assemblies at each check, so that the observer is compared with
        // what the scene holds now and not with another running account.
        std::set<const RigidElement*> bodies;
        for (const RefPointer<HingedElement>& assembly : test.scene->GetHingedElements())
            for (const RefPointer<RigidElement>& body : assembly->GetRigidElements())
                bodies.insert(body.Get());
        EXPECT_TRUE(IsSound(*test.scene)) << Story();
        EXPECT_TRUE(bookkeeper->isConsistent && bookkeeper->bodies == bodies)
            << "observers know it otherwise" << Story();
    }
    std::string Story() const { return "\nseed " + std::to_string(seed) + ", steps:\n" + steps.str(); }

    // --- The edits ---

    // All within a small tower, so that most bricks have neighbours above and below.
    Matrix3D PickPlace() { return KnobPlace{Pick(4), Pick(10), Pick(4), Pick(4)}.GetTransform(); }

    void AddBrick() {
        const KnobSize sizes[] = {{1, 1}, {2, 1}, {2, 2}, {4, 1}, {4, 2}};
        const KnobSize size = sizes[Pick(5)];
        const Matrix3D place = PickPlace();
        // One brick in three has the design that holds on even by a single knob. The others can
        // turn on one.
        const bool isHeld = Pick(3) == 0;
        const bool isAdded = test.Add(GetBrickDesign(size, isHeld ? HeldDesign : 70000), place);
        Note("add ", isHeld ? "held " : "", size.columns, " x ", size.rows, " at ", place.GetPosition(), " along ",
             place.GetAxisX(), isAdded ? "" : ": no room");
    }

    // A bar with a hinge at each end and in the middle, put on somebody else's hinge or anywhere.
    void AddHingedBar() {
        // Made once and shared by all seeds. The hinges of one bar fit those of the other, so a
        // bar can be hung only on a bar of the other half.
        static const RefPointer<Primitive> bars[] = {MakeBar(0), MakeBar(1)};
        const int half = Pick(2);
        Matrix3D place = PickPlace();
        if (!IsEmpty()) {
            const PrimitiveElement& target = GetElement(PickBrick());
            const RefPointer<ConnectionField>& hinge =
                target.GetFields()[Pick(static_cast<int>(target.GetFields().Size()))];
            const RefPointer<ConnectionField>& own = bars[half]->bones.Front().connectionFields[Pick(3)];
            Matrix3D back;
            // If the hinges do not fit, the random place from above stays. Otherwise the bar is
            // placed so that its own hinge falls on the other one: the inverse takes `own` to the
            // origin, a random quarter turn follows, and the target's hinge and brick carry it to
            // its place in the world.
            if (hinge->CanConnect(*own) && back.Invert(own->GetTransformation()))
                place = target.GetWorldTransform() * hinge->GetTransformation() *
                        KnobPlace{0, 0, 0, Pick(4)}.GetTransform() * back;
        }
        const bool isAdded = test.Add(bars[half].Get(), place);
        Note("add a bar of half ", half, " at ", place.GetPosition(), isAdded ? "" : ": no room");
    }
    static RefPointer<Primitive> MakeBar(int half) {
        BasicArray<RefPointer<ConnectionField>> hinges;
        for (int i = 0; i < 3; ++i) {
            Matrix3D place;
            // The last hinge is tipped a quarter turn about x, so its axis is square to those of
            // the other two. Chains of bars thereby bend in more than one plane.
            if (i == 2)
                place.SetRotationAboutX(HalfPi);
            place.SetPosition({0.8f * i, 0, 0});
            hinges.PushBack(CreateHingeConnectionField(place, 10 + half, {}));
        }
        return MakeDesign(71000 + half, {-0.2f, -0.2f, -0.2f, 1.8f, 0.2f, 0.2f}, hinges);
    }

    void RemoveBricks() {
        BasicArray<RefPointer<Brick>> removed;
        // Makes one to four tries. A brick that is drawn twice counts once, so fewer may go.
        for (int i = Pick(4); i >= 0 && !IsEmpty(); --i) {
            Brick& brick = PickBrick();
            if (!removed.Contains(&brick))
                removed.PushBack(&brick);
        }
        Note("remove ", removed.Size(), " bricks");
        test.scene->DeleteBricks(removed);
        for (const RefPointer<Brick>& brick : removed)
            EXPECT_TRUE(!brick->GetScene() && GetElement(*brick).GetConnections().IsEmpty()) << Story();
        // The list keeps the bricks alive outside the scene until BringBack, which may come many
        // steps later.
        gone.Append(removed);
    }
    void BringBack() {
        Note("put ", gone.Size(), " bricks back");
        // The exchange empties `gone` before the bricks go in, so none of them can be put back a
        // second time.
        test.scene->InsertBricks(std::exchange(gone, {}));
    }

    void MoveBricks() {
        Scene::Poses before, after;
        // Each step is -1, 0 or 1. The braces make the draws happen from left to right. As
        // arguments of a function they could come in any order, and a seed would mean different
        // moves with different compilers.
        const Matrix3D move = KnobPlace{Pick(3) - 1, Pick(3) - 1, Pick(3) - 1}.GetTransform();
        for (int i = Pick(3); i >= 0 && !IsEmpty(); --i) {
            PrimitiveElement& element = GetElement(PickBrick());
            const auto isElement = [&](const ElementPose& pose) { return pose.element == &element; };
            // An element may appear only once, since a second pose would also be worked out from
            // the place it has before the move.
            if (std::any_of(before.begin(), before.end(), isElement))
                continue;
            before.PushBack({&element, element.GetWorldTransform()});
            after.PushBack({&element, move * element.GetWorldTransform()});
        }
        // The move happens for all of them or for none, so the loop below compares with the new
        // poses or with the old ones.
        const bool hasMoved = test.scene->Insert(after);
        Note("move ", after.Size(), " bricks by ", move.GetPosition(), hasMoved ? "" : ": no room");
        for (const ElementPose& pose : hasMoved ? after : before)
            EXPECT_TRUE(IsNear(pose.element->GetWorldTransform(), pose.transform, 0.001f)) << Story();
    }

    // Out into a scene of their own, and back to where there is room for them.
    void CarryBricks() {
        BasicArray<RefPointer<Part>> parts;
        for (int i = Pick(4); i >= 0 && !IsEmpty(); --i) {
            // Bricks here have a single part, which is why the number of parts can be compared
            // with the number of bricks further down.
            Part& part = PickBrick().GetPart(0);
            if (!parts.Contains(&part))
                parts.PushBack(&part);
        }
        const unsigned brickCount = test.scene->GetBricks().Size();
        const RefPointer<Scene> carried = test.brickConnect->NewScene();
        // A refusal must leave everything where it was, so the carried scene is then expected to
        // be empty.
        const bool isTaken = test.scene->MovePartsTo(parts, *carried);
        Note("carry ", parts.Size(), " bricks", isTaken ? "" : ": they hold on to each other");
        EXPECT_TRUE(IsSound(*carried) && IsSound(*test.scene)) << Story();
        EXPECT_EQ(carried->GetBricks().Size(), isTaken ? parts.Size() : 0) << Story();

        const Matrix3D move = KnobPlace{Pick(3) - 1, Pick(3) - 1, Pick(3) - 1, Pick(4)}.GetTransform();
        Placement placement;
        const bool hasRoom = test.scene->CanConnectScene(*carried, move, placement);
        Note("put them down ", hasRoom ? "elsewhere" : "where they were");
        // Done whether there was room or not, and even if nothing was taken, so that no brick is
        // left behind and the count returns to brickCount.
        test.scene->MergeScene(*carried, placement);
        EXPECT_TRUE(carried->IsEmpty() && carried->GetBricks().IsEmpty()) << Story();
        EXPECT_EQ(test.scene->GetBricks().Size(), brickCount) << Story();
    }

    void Disconnect() {
        if (IsEmpty())
            return;
        BasicArray<RefPointer<PrimitiveConnection>> connections;
        // Each connection is chosen with an even chance. They are gathered first and removed
        // afterwards, because removing them here would change the list that is being walked
        // through.
        for (const auto& [neighbour, connection] : GetElement(PickBrick()).GetConnections())
            if (Pick(2) == 0)
                connections.PushBack(connection);
        Note("remove ", connections.Size(), " connections");
        test.scene->RemoveConnections(connections);
        // The list still holds the connections, so they can be asked whether they have let go of
        // their bricks.
        for (const RefPointer<PrimitiveConnection>& connection : connections)
            EXPECT_TRUE(!connection->GetA() && connection->GetConnections().IsEmpty()) << Story();
    }
    void ReseatBricks() {
        Placement joined;
        // Joins zero to two pairs. The two of a pair are drawn independently, so they may lie far
        // apart or be the same brick, and no brick may get lost over it.
        for (int i = Pick(3); i > 0 && !IsEmpty(); --i)
            joined.connections.PushBack({&GetElement(PickBrick()), &GetElement(PickBrick()), nullptr, nullptr, {}});
        Note("make the connections of ", joined.connections.Size(), " pairs anew");
        const unsigned brickCount = test.scene->GetBricks().Size();
        test.scene->ReseatBricks(joined);
        EXPECT_EQ(test.scene->GetBricks().Size(), brickCount) << Story();
    }

    void TakeJoint() {
        if (IsEmpty())
            return;
        PrimitiveElement& element = GetElement(PickBrick());
        // Kept in a member and not let go at the end, so the following edits meet a scene with a
        // loosened joint. It is null if the choice has no joint to offer.
        joint = Pick(2) == 0 ? element.CreateConnectionManipulator()
                             : element.GetRigidElement()->CreateConnectionManipulator();
        bool changed = false;
        for (int i = Pick(3); i > 0 && joint; --i)
            joint->Next(changed);
        // Zero to three quarter turns, where zero leaves the joint as it was taken. A turn may
        // also be refused, and then the note does not mention it.
        const int turns = Pick(4);
        const bool hasTurned = turns > 0 && joint && joint->TurnHinge(PhysicsSide(Pick(2) == 0), turns * HalfPi);
        Note(joint ? "take a joint" : "take no joint", hasTurned ? " and turn it by " : "", hasTurned ? turns : 0);
    }

    // With all that hangs on it, towards another brick. It is connected if it gets there.
    void PullBrick() {
        if (IsEmpty())
            return;
        RigidElement& body = *GetElement(PickBrick()).GetRigidElement();
        // Takes in the whole assembly of the body, so that everything joined to it by hinges comes
        // along.
        BasicArray<RigidElement*> moved;
        for (const RefPointer<RigidElement>& other : body.GetHingedElement()->GetRigidElements())
            moved.PushBack(other.Get());
        const Vector3 eye(10, 20, 30);
        // The ray goes from a fixed point outside the tower through a brick drawn anew, which may
        // be the pulled one itself.
        Vector3 direction = GetElement(PickBrick()).GetWorldTransform().GetPosition() - eye;
        direction.Normalize();
        const RefPointer<ClickPullSolverCallback> pull = test.scene->CreateClickPullSolverCallback();
        ASSERT_TRUE(
            pull->AddAnchor(body, {}, body.GetTransform(), moved, {eye, direction}, body.GetTransform().GetPosition()));
        // At most 49 steps of a sixtieth of a second, so some pulls are broken off before they
        // arrive. The name hides the member within this method, but Note still writes to the
        // member.
        const int steps = Pick(50);
        for (int i = 0; i < steps; ++i)
            test.scene->StepSolver(1 / 60.0f);
        Placement found;
        // Connections are only asked for after arrival. Otherwise `found` stays empty and the note
        // reports 0.
        const bool fits =
            pull->GetAlignmentState() == AnchorPhysicsSolverAnchor::Arrived && pull->CommitConnections(found);
        // The solver is ended in either case, and before the new connections are applied, so that
        // the scene is not regrouped during a simulation.
        test.scene->EndSolver(true);
        if (fits)
            test.scene->ApplyPrimitiveConnections(found.connections);
        Note("pull a brick for ", steps, " steps: ", found.connections.Size(), " new connections");
    }

    void GroupParts() {
        if (IsEmpty())
            return;
        BasicArray<RefPointer<Part>> parts;
        // One to three draws without a check for repeats, so the same part may be handed over
        // twice.
        for (int i = Pick(3); i >= 0; --i)
            parts.PushBack(&PickBrick().GetPart(0));
        BrickGroup* parent = PickGroup();
        Note("group ", parts.Size(), " parts", parent ? " below another group" : "");
        test.scene->CreateBrickGroup(parent, parts);
    }
    BrickGroup* PickGroup() {
        const auto& groups = test.scene->GetGroups();
        // Null stands for the top level. It comes up half of the time, and whenever there are no
        // groups.
        if (groups.IsEmpty() || Pick(2) == 0)
            return nullptr;
        BrickGroup* group = groups[Pick(static_cast<int>(groups.Size()))].Get();
        // GetGroups has only the topmost groups, so this goes one level down at times, to the
        // first child. Deeper groups are not drawn.
        return group->GetChildren().IsEmpty() || Pick(2) == 0 ? group : group->GetChildren().Front().Get();
    }
    void RegroupGroup() {
        // The two draws may give the same group, or a parent that is below the group. SetParent
        // has to cope with such a circle.
        BrickGroup *group = PickGroup(), *parent = PickGroup();
        Note("put a group ", parent ? "below another one" : "at the top");
        if (group)
            group->SetParent(parent);
    }
    void DeleteGroup() {
        if (BrickGroup* group = PickGroup()) {
            Note("delete a group");
            test.scene->DeleteBrickGroup(*group);
        }
    }
    void HideBrick() {
        if (IsEmpty())
            return;
        Brick& brick = PickBrick();
        Note(brick.IsHidden() ? "show a brick" : "hide a brick");
        brick.SetHidden(!brick.IsHidden());
    }

    const unsigned seed;
    std::mt19937 random;
    std::ostringstream steps;
    // Declared before the observer, the joint and the removed bricks. Members are destroyed in
    // reverse order, so these are gone before the scene is.
    TestScene test;
    RefPointer<Bookkeeper> bookkeeper{new Bookkeeper};
    RefPointer<ConnectionManipulator> joint;
    BasicArray<RefPointer<Brick>> gone;
};

TEST(RandomEdits, LeaveTheSceneSound) {
    // Every seed starts with a fresh scene. Without a failure this makes 20 times 200, or 4000
    // edits.
    for (unsigned seed = 1; seed <= 20 && !HasFailure(); ++seed)
        RandomEdits(seed).Run(200);
}
}
