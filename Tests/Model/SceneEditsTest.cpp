/*
 * Tries the operations that change a scene, such as inserting, deleting, moving, copying and
 * merging, and checks that no brick gets lost, doubled or wrongly connected. Small scenes are
 * built, changed and then judged by their brick lists, their connections and IsSound. Bricks that
 * are taken out are held by RefPointer, so the same objects can be put back and compared by
 * pointer. The test of memory failures works differently: it repeats an edit with one more
 * allocation granted each time and checks what can be rescued from the two scenes involved.
 */
#include "Model/BrickGroup.h"
#include "Model/PartSelection.h"
#include "Model/SceneLoading.h"
#include "Model/SceneMaps.h"
#include "Support/Allocations.h"
#include "Support/IsNear.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"
#include <algorithm>
#include <functional>

namespace PLOQ {
using Bricks = BasicArray<RefPointer<Brick>>;
// Left at its default, it moves nothing: a carried scene is tried at the very place where it
// already is.
static const Matrix3D Here;

static void Attach(BehaviorElement& element, const String& name) {
    element.behaviors.PushBack(new Behavior(name));
}

static unsigned CountConnections(const Scene& scene) {
    return scene.GetStatistics().primitiveConnections;
}

// --- Batches ---

TEST(Scene, ABatchKeepsOutWhatCollides) {
    struct Listener : Scene::BatchInsertProgressCallback, Scene::CollisionReporter {
        bool Report(int percent) override {
            percents.PushBack(percent);
            return true;
        }
        // Two bricks can meet with several of their shapes, so the reports are gathered as pairs
        // of bricks in a set, where repeats vanish.
        void OnCollision(const PhysicsGeometryIdentifier& other, const PhysicsGeometryIdentifier& rejected) override {
            collisions.insert({GetBrick(other), GetBrick(rejected)});
        }
        void OnCollisionOfRejected(const PhysicsGeometryIdentifier&, const PhysicsGeometryIdentifier&) override {}
        static const Brick* GetBrick(const PhysicsGeometryIdentifier& shape) {
            return PrimitiveElement::FromPhysics(*shape.element).GetPart()->GetBrick();
        }
        BasicArray<int> percents;
        std::set<std::pair<const Brick*, const Brick*>> collisions;
    } listener;
    TestScene test;
    const auto make = [&](const Vector3& place) {
        Matrix3D transform;
        transform.SetPosition(place);
        return test.MakeBrick(GetBrickDesign({2, 2}), transform);
    };
    Brick* present = test.AddBrick({2, 2}, {0, 0, 0});
    // The order of the list settles who wins: free stands before inFree, so inFree stays out.
    // besideInFree lies 1.6 from inFree and 2.1 from free along x, and must get in although its
    // nearer neighbour was listed before it.
    const RefPointer<Brick> onIt = make({0, 0.96f, 0}), inIt = make({0.3f, 0.5f, 0.3f}), free = make({8, 0, 0}),
                            inFree = make({8.5f, 0.3f, 0}), besideInFree = make({10.1f, 0.3f, 0});
    Bricks rejected;
    EXPECT_TRUE(test.scene->BatchInsert({onIt, inIt, free, inFree, besideInFree}, rejected, &listener,
                                        Scene::Collisions::AreTestedFirst, &listener));
    EXPECT_EQ(test.scene->GetBricks(), (Bricks{present, onIt, free, besideInFree}));
    EXPECT_EQ(rejected, (Bricks{inIt, inFree})) << "who stays out is in nobody's way";
    EXPECT_TRUE(listener.collisions.contains({free.Get(), inFree.Get()}));
    EXPECT_TRUE(IsSound(*test.scene));
    EXPECT_EQ(CountConnections(*test.scene), 1u);
    EXPECT_TRUE(std::is_sorted(listener.percents.begin(), listener.percents.end()));
    EXPECT_EQ(listener.percents.Front(), 0);
    EXPECT_EQ(listener.percents.Back(), 100);
}

// Two posts on a brick, one on the other, and a panel close beside them, where the covered knobs would be.
TEST(Scene, ABatchHasRoomWhereKnobsAreCovered) {
    const auto at = [](float x, float y, float z) {
        Matrix3D place;
        place.SetPosition({x, y, z});
        return place;
    };
    // The posts reach to x = 0.1 and the panel begins at 0.11, so their bodies miss each other by
    // 0.01. A knob on top of the lower post, at height 1.92, would meet the panel, which spans
    // 0.96 to 2.46.
    const RefPointer<Primitive> post = MakeDesign(70002, {-0.1f, 0, -0.1f, 0.1f, 0.96f, 0.1f},
                                                  {CreatePlanarConnectionField(at(-0.4f, 0.96f, -0.4f), 3, 2, 2),
                                                   CreatePlanarConnectionField(at(-0.4f, 0, -0.4f), 12, 2, 2)}),
                                panel = MakeDesign(70003, {0, 0, 0, 0.5f, 1.5f, 0.2f}, {});
    // In whatever order the file has them.
    std::array<int, 4> order{0, 1, 2, 3};
    // All 24 orders are reached because the array starts out sorted; the condition stands at the
    // end so that this first order is tested too.
    do {
        for (const bool isCovered : {false, true}) {
            TestScene test;
            const RefPointer<Brick> bricks[] = {
                test.MakeBrick(GetBrickDesign({1, 1})), test.MakeBrick(panel.Get(), at(0.11f, 0.96f, 0)),
                test.MakeBrick(post.Get(), at(0, 0.96f, 0)), test.MakeBrick(post.Get(), at(0, 1.92f, 0))};
            Bricks all, rejected;
            // Brick 3 is the upper post. Without it the top of the lower post is bare and
            // something must stay out; with it there is room for all four.
            for (const int i : order)
                if (isCovered || i != 3)
                    all.PushBack(bricks[i]);
            test.scene->BatchInsert(all, rejected, nullptr, Scene::Collisions::AreTestedFirst, nullptr);
            EXPECT_EQ(rejected.IsEmpty(), isCovered) << testing::PrintToString(order);
            EXPECT_EQ(test.scene->GetBricks().Size() + rejected.Size(), all.Size());
            EXPECT_TRUE(IsSound(*test.scene));
        }
    } while (std::next_permutation(order.begin(), order.end()));
}

// --- No brick is lost ---

// Two bricks on the same knobs. One of them can't be connected.
struct Crowded : TestScene {
    // The knobs are free when newcomer is added, so it can take them; upper then comes back to a
    // place that is occupied. With the checks switched off both can stand there, and the
    // RefPointer keeps upper alive while it is in no scene.
    Crowded() {
        scene->physicsChecks = false;
        lower = AddBrick({2, 2}, {0, 0, 0});
        upper = AddBrick({2, 2}, {0, 1, 0});
        scene->DeleteBricks({upper});
        newcomer = AddBrick({2, 2}, {0, 1, 0});
        scene->InsertBricks({upper});
    }
    RefPointer<Brick> lower, upper, newcomer;
};

TEST(Scene, WhatComesBackIsPutBackEvenWhereSomethingIsInTheWay) {
    Crowded test;
    const auto isAllThere = [&] {
        EXPECT_EQ(test.scene->GetBricks().Size(), 3u);
        EXPECT_EQ(CountConnections(*test.scene), 1u);
        EXPECT_TRUE(IsNear(GetElement(*test.upper).GetWorldTransform(), KnobPlace{0, 1, 0}.GetTransform()));
        return IsSound(*test.scene);
    };
    EXPECT_TRUE(isAllThere());
    Placement joined;
    joined.connections.PushBack({&GetElement(*test.lower), &GetElement(*test.upper), nullptr, nullptr, {}});
    test.scene->ReseatBricks(joined);
    EXPECT_TRUE(isAllThere()) << "reseated";

    const RefPointer<Scene> other = test.brickConnect->NewScene();
    const BasicArray<RefPointer<Part>> both{&test.upper->GetPart(0), &test.newcomer->GetPart(0)};
    // One knob further along x, the obstacle overlaps both bricks. The move has to be refused as a
    // whole: neither scene may change.
    const RefPointer<Brick> obstacle = test.MakeBrick(GetBrickDesign({2, 2}), KnobPlace{1, 1, 0}.GetTransform());
    other->InsertBricks({obstacle});
    EXPECT_FALSE(test.scene->MovePartsTo(both, *other));
    EXPECT_EQ(other->GetBricks(), Bricks{obstacle});
    EXPECT_TRUE(isAllThere()) << "not moved";

    // On their own they are as they were: the user can copy a model and carry it about, whatever has become of it.
    other->Clear();
    SceneCopyMap copies;
    test.scene->CopyPartsTo(both, *other, copies, Scene::CopyGroups::No, 0);
    EXPECT_EQ(other->GetBricks().Size(), 2u);
    other->Clear();
    EXPECT_TRUE(test.scene->MovePartsTo(both, *other));
    EXPECT_EQ(test.scene->GetBricks(), Bricks{test.lower});
    EXPECT_EQ(other->GetBricks().Size(), 2u);
    EXPECT_TRUE(IsSound(*other));
    test.scene->MergeScene(*other, {});
    EXPECT_EQ(test.scene->GetBricks().Size(), 3u);
    EXPECT_TRUE(IsSound(*test.scene));
}

// --- From scene to scene ---

TEST(Scene, ASceneMergesWithAllThatBelongsToIt) {
    TestScene test;
    Brick* present = test.AddBrick({2, 2}, {0, 0, 0});
    TestScene other;
    // The two share a single knob, the one at x = 6 and z = 1, and turning can turn on it. It
    // therefore stays a rigid element of its own, while lower becomes one with present after the
    // merge: 2 in all.
    Brick *lower = other.AddBrick({2, 2}, {5, 0, 0}), *turning = other.AddBrick({2, 2}, {6, 1, 1});
    const RefPointer<BrickGroup> group = other.scene->CreateBrickGroup(nullptr, {&lower->GetPart(0)});
    Attach(*other.scene, "scene");

    Placement placement;
    // The shift by -5 knobs and one layer takes lower from (5, 0, 0) to (0, 1, 0), right onto
    // present, and turning from (6, 1, 1) to (1, 2, 1).
    ASSERT_TRUE(test.scene->CanConnectScene(*other.scene, KnobPlace{-5, 1, 0}.GetTransform(), placement));
    test.scene->MergeSceneIfNotEmpty(*other.scene, placement);
    EXPECT_EQ(test.scene->GetBricks(), (Bricks{present, lower, turning}));
    EXPECT_EQ(test.scene->GetGroups(), (BasicArray<RefPointer<BrickGroup>>{group}));
    EXPECT_EQ(test.scene->behaviors.Size(), 1u);
    EXPECT_EQ(CountConnections(*test.scene), 2u);
    EXPECT_EQ(test.scene->GetStatistics().rigidElements, 2u);
    EXPECT_TRUE(IsNear(GetElement(*turning).GetWorldTransform(), KnobPlace{1, 2, 1}.GetTransform()));
    EXPECT_TRUE(IsSound(*test.scene));
    // Merging hands over the objects themselves and makes no copies, so the source must let go of
    // its bricks, groups and behaviours alike.
    EXPECT_TRUE(other.scene->IsEmpty() && other.scene->GetBricks().IsEmpty() && other.scene->GetGroups().IsEmpty() &&
                other.scene->behaviors.IsEmpty());
    EXPECT_TRUE(IsSound(*other.scene));
}

TEST(Scene, PartOfABrickCanBeCarriedAway) {
    TestScene test;
    const RefPointer<Brick> brick = test.MakeBrick(GetBrickDesign({2, 2}));
    const RefPointer<Part> head =
        &test.MakeBrick(GetBrickDesign({2, 2}), KnobPlace{0, 1, 0}.GetTransform())->GetPart(0);
    // Giving the part to the other brick makes one brick of two parts. They are held together by
    // knobs, so one can leave without the other.
    head->SetBrick(brick.Get());
    test.scene->InsertBricks({brick});
    const RefPointer<BrickGroup> group = test.scene->CreateBrickGroup(nullptr, {head});

    const RefPointer<Scene> carried = test.brickConnect->NewScene();
    ASSERT_TRUE(test.scene->MovePartsTo({head}, *carried));
    EXPECT_EQ(carried->GetPrimitiveElements().Size(), 1u);
    StorageScene2 model;
    SceneSaveMap saved;
    test.scene->SaveToStorageScene2(model, saved);
    EXPECT_EQ(model.bricks.Front()->parts.Size(), 1u) << "a model holds what is there";
    EXPECT_TRUE(model.groupSystems.Front().groups.Front()->parts.IsEmpty());

    Placement placement;
    // Merging at the same place must give the part back to its brick and its group: no second
    // brick appears, and the connection between the two parts is made again.
    ASSERT_TRUE(test.scene->CanConnectScene(*carried, Here, placement));
    test.scene->MergeScene(*carried, placement);
    EXPECT_EQ(test.scene->GetBricks(), Bricks{brick});
    EXPECT_EQ(head->GetGroup(), group.Get());
    EXPECT_EQ(CountConnections(*test.scene), 1u);
    EXPECT_TRUE(IsSound(*test.scene));
}

TEST(Scene, ABrickIsRemovedWithoutThePartsThatAreElsewhere) {
    // Each of the two parts has its turn at being away; a removal that looked at just the first
    // part would fail in one of the rounds.
    for (const unsigned carriedPart : {0, 1}) {
        TestScene test;
        const RefPointer<Brick> brick = test.MakeBrick(GetBrickDesign({2, 2}));
        const RefPointer<Brick> upper = test.MakeBrick(GetBrickDesign({2, 2}), KnobPlace{0, 1, 0}.GetTransform());
        const RefPointer<Part> second = &upper->GetPart(0);
        second->SetBrick(brick.Get());
        Part& carriedAway = brick->GetPart(carriedPart);
        Attach(carriedAway, "note");
        test.scene->InsertBricks({brick});
        const RefPointer<Scene> carried = test.brickConnect->NewScene();
        ASSERT_TRUE(test.scene->MovePartsTo({&carriedAway}, *carried));
        EXPECT_TRUE(test.scene->GetAllBehaviors().IsEmpty());

        test.scene->DeleteBricks({brick});
        EXPECT_TRUE(test.scene->IsEmpty() && test.scene->GetBricks().IsEmpty());
        EXPECT_TRUE(IsSound(*test.scene));
        EXPECT_EQ(carried->GetPrimitiveElements(), carriedAway.GetElements());
        EXPECT_EQ(carried->GetAllBehaviors().Size(), 1u);
    }
}

namespace {
// A machine, of which one half is edited.
struct Workplace {
    // The poses are taken down before any edit, as the reference for later. The first half of the
    // bricks is edited, rounded down: of 9 bricks, 4 are edited and 5 are left alone.
    Workplace(const StorageScene2& model, BrickConnect& brickConnect)
        : scene(MakeScene(model, brickConnect)), hand(brickConnect.NewScene()) {
        scene->GetAllElementPoses(places);
        for (unsigned i = 0; i < scene->GetBricks().Size() / 2; ++i) {
            edited.PushBack(scene->GetBricks()[i]);
            parts.Append(edited.Back()->GetParts());
        }
    }
    // The program saves what is half done, and ends without destroying it. Nor does an update end, which would run out
    // of memory in a destructor.
    void KeepHalfDone() const {
        // The array is created with new and not deleted, so neither the end of a Workplace nor the
        // end of the program destroys the scenes in it. The updates opened here stay open, except
        // that the test itself ends those of the physics.
        static auto& kept = *new BasicArray<RefPointer<Scene>>;
        for (const RefPointer<Scene>& each : {scene, hand}) {
            kept.PushBack(each);
            each->BeginUpdate();
            each->GetPhysicsScene().BeginUpdate();
        }
    }

    const RefPointer<Scene> scene, hand;
    Scene::Poses places;
    Bricks edited;
    BasicArray<RefPointer<Part>> parts;
    // Filled by lifting and read by putting back, which is why putting back needs lifting as its
    // preparation.
    Placement former;
};
}

TEST(Scene, NoBrickIsLostWhenAnEditRunsOutOfMemory) {
    const Vector3 way(0, 50, 0);
    // Works on a copy, so that places still holds the poses from before the edit to compare with.
    const auto move = [&](const Workplace& work) {
        Scene::Poses moved = work.places;
        for (ElementPose& pose : moved)
            pose.transform.Translate(way);
        work.scene->ApplyPoses(moved);
    };
    const auto remove = [](const Workplace& work) { work.scene->DeleteBricks(work.edited); };
    const auto lift = [](Workplace& work) {
        work.scene->MovePartsTo(work.parts, *work.hand);
        work.former = work.scene->FindFormerPlacement(*work.hand);
    };
    const struct {
        const char* name;
        std::function<void(Workplace&)> prepare, edit;
        // True where the edited bricks are outside the scene before or after the edit, and so may
        // be absent from the rescued model.
        bool takesAway;
    } cases[] = {
        {"remove", {}, remove, true},
        {"bring back", remove, [](Workplace& work) { work.scene->InsertBricks(work.edited); }, true},
        {"move", {}, move, false},
        {"lift", {}, lift, false},
        {"put back", lift, [](Workplace& work) { work.scene->MergeScene(*work.hand, work.former); }, false},
    };
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    const RefPointer<StorageScene2> machine = MakeMachine(4);
    for (const auto& [name, prepare, edit, takesAway] : cases) {
        bool isDone = false;
        // Each round grants one allocation more than the last and starts with a fresh Workplace,
        // so the failure moves step by step through the edit until a round gets through without
        // one.
        for (int granted = 0; !isDone; ++granted) {
            SCOPED_TRACE(testing::Message() << name << " after " << granted);
            Workplace work(*machine, *brickConnect);
            if (prepare)
                prepare(work);
            // Must come before the limit on allocations, since keeping the scenes needs memory
            // itself.
            work.KeepHalfDone();
            FailAllocationAfter(granted);
            try {
                edit(work);
                // The physics does its part of the work at the end.
                work.scene->GetPhysicsScene().EndUpdate();
                work.hand->GetPhysicsScene().EndUpdate();
                isDone = true;
            } catch (const std::bad_alloc&) {
            }
            // The rescue allocates too, so the limit has to be lifted before it starts.
            FailNoAllocation();

            StorageScene2 model;
            SceneSaveMap saved;
            work.scene->RescueToStorageScene2(model, saved, work.hand.Get());
            const unsigned all = machine->bricks.Size(), left = all - work.edited.Size();
            // A number in between would mean an edit that was done for some bricks and not for
            // others: with 9 bricks and 4 edited, only 9 or 5 will do.
            EXPECT_TRUE(model.bricks.Size() == all || (takesAway && model.bricks.Size() == left));
            for (const auto& [element, place] : work.places) {
                const auto found = saved.elements.find(element);
                if (found == saved.elements.end()) {
                    EXPECT_TRUE(work.edited.Contains(element->GetPart()->GetBrick()));
                    continue;
                }
                const Vector3 position = found->second->transformation.GetPosition();
                // An element may stand at its old place or 50 higher, depending on how far an
                // interrupted move had come, but nowhere else.
                EXPECT_TRUE(IsNear(position, place.GetPosition()) || IsNear(position, place.GetPosition() + way));
            }
        }
    }
}

TEST(Scene, NobodySelectsWhatWasTakenOutOfAGroup) {
    TestScene test;
    const RefPointer<Brick> kept = test.AddBrick({2, 2}, {0, 0, 0}), gone = test.AddBrick({2, 2}, {9, 0, 0});
    const RefPointer<BrickGroup> group = test.scene->CreateBrickGroup(nullptr, {&kept->GetPart(0), &gone->GetPart(0)});
    test.scene->DeleteBricks({gone});
    BasicArray<RefPointer<Part>> selected;
    ExpandPartSelection({&kept->GetPart(0)}, selected, {.wholeBricks = true, .wholeGroups = true});
    EXPECT_EQ(selected, BasicArray<RefPointer<Part>>{&kept->GetPart(0)});
    EXPECT_LT(group->GetBoundingBox(Element::Bounds::Exact).maximum.x, 2);

    // kept is in the scene already, and so is gone by the second call. Inserting again what is
    // present must add nothing.
    test.scene->InsertBricks({gone, kept});
    test.scene->InsertBricks({gone});
    EXPECT_EQ(test.scene->GetBricks().Size(), 2u);
    EXPECT_EQ(gone->GetPart(0).GetGroup(), group.Get());
    EXPECT_TRUE(IsSound(*test.scene));
}

TEST(Scene, CopiesTakeAlongWhatIsAsked) {
    TestScene test, other;
    other.scene->physicsChecks = false;
    Brick *copied = test.AddBrick({2, 2}, {0, 0, 0}), *refused = test.AddBrick({2, 2}, {5, 0, 0});
    // Stands at the very place where the copy of refused would go. It blocks that copy even with
    // the checks of the target switched off.
    other.AddBrick({2, 2}, {5, 0, 0});
    const RefPointer<BrickGroup> outer = test.scene->CreateBrickGroup(nullptr, {});
    const RefPointer<BrickGroup> inner =
        test.scene->CreateBrickGroup(outer.Get(), {&copied->GetPart(0), &refused->GetPart(0)});
    outer->SetName("outer");
    inner->SetFrame({}, {1, 2, 3});
    for (BehaviorElement* element : std::initializer_list<BehaviorElement*>{copied, &copied->GetPart(0), outer.Get()})
        Attach(*element, "note");

    SceneCopyMap copies;
    // There are three notes, on the brick, its part and the outer group, but the flags ask for
    // those of bricks and groups. So 2 arrive, and the copied part has none.
    test.scene->CopyPartsTo({&copied->GetPart(0), &refused->GetPart(0)}, *other.scene, copies, Scene::CopyGroups::Yes,
                            Scene::OfBricks | Scene::OfGroups);
    EXPECT_TRUE(copies.bricks.Contains(copied));
    EXPECT_FALSE(copies.bricks.Contains(refused) || copies.parts.Contains(&refused->GetPart(0)) ||
                 copies.elements.Contains(&GetElement(*refused)))
        << "there is something in its place";
    const Brick& copy = *copies.bricks[copied];
    EXPECT_EQ(copy.GetScene(), other.scene.Get());
    EXPECT_EQ(copy.behaviors.Size(), 1u);
    EXPECT_EQ(copy.GetPart(0).behaviors.Size(), 0u);
    EXPECT_EQ(other.scene->GetAllBehaviors().Size(), 2u);
    const BrickGroup& innerCopy = *copy.GetPart(0).GetGroup();
    EXPECT_EQ(innerCopy.GetParts().Size(), 1u);
    EXPECT_TRUE(IsNear(innerCopy.GetPivot(), inner->GetPivot()));
    EXPECT_EQ(innerCopy.GetParent()->GetName(), "outer");
    EXPECT_EQ(other.scene->GetGroups().Size(), 1u);
    EXPECT_TRUE(IsSound(*other.scene));
    EXPECT_TRUE(IsSound(*test.scene));
}
}
