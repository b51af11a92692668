/*
 * Makes small edits to a scene and checks what observers are told, that a refused insertion leaves
 * no trace, and that behaviours, bounds and counts follow the bricks. TestScene supplies the scene
 * and puts bricks in by knob place. Listener turns each callback into text, so that a whole round
 * of news can be compared with one string. The steps of the first test share one scene and build
 * on each other, so their order matters; the other tests start with scenes of their own.
 */
#include "Model/BrickGroup.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

namespace PLOQ {
// --- What observers hear ---

// Writes down what it is told: how much was added (+), changed (~), reparented (^) and removed (-).
class Listener : public SceneObserver {
public:
    std::function<void()> onContent;

    // Leaves the text empty, so that each step is compared with its own news alone.
    std::string TakeNews() { return std::exchange(news, {}); }

    void OnTransformsChanged() override { news += "transforms "; }
    void OnContentChanged() override {
        news += "content ";
        // The hook is cleared before it runs: its edit brings content news of its own, which would
        // otherwise call it again.
        if (onContent)
            std::exchange(onContent, nullptr)();
    }
    void OnRigidElementsChanged(const BasicArray<RigidElement*>& added, const BasicArray<RigidElement*>& changed,
                                const BasicArray<RigidElement*>& removed) override {
        news += "bodies " + Count('+', added) + Count('~', changed) + Count('-', removed);
    }
    void OnGroupsChanged(const BasicArray<RefPointer<BrickGroup>>& added,
                         const BasicArray<RefPointer<BrickGroup>>& changed,
                         const BasicArray<RefPointer<BrickGroup>>& reparented,
                         const BasicArray<RefPointer<BrickGroup>>& removed) override {
        news += "groups " + Count('+', added) + Count('~', changed) + Count('^', reparented) + Count('-', removed);
    }

private:
    // An empty list leaves no trace, three entries give "+3 ". The space at the end is why the
    // expected texts end in one.
    template <class List> static std::string Count(char sign, const List& list) {
        return list.IsEmpty() ? "" : sign + std::to_string(list.Size()) + ' ';
    }
    std::string news;
};

TEST(Scene, TellsEachEditOnceAndInOrder) {
    TestScene test;
    Scene& scene = *test.scene;
    const RefPointer<Listener> listener(new Listener);
    listener->SetSubject(&scene);
    Brick *lower = nullptr, *upper = nullptr;
    RefPointer<BrickGroup> group;

    // The edits capture the locals by reference and run later, in the loop, so a step can use the
    // brick or group that an earlier one left in them.
    const struct {
        const char* name;
        std::function<void()> edit;
        const char* news;
    } steps[] = {
        {"a brick", [&] { lower = test.AddBrick({2, 2}, {0, 0, 0}); }, "content bodies +1 "},
        {"one on top of it", [&] { upper = test.AddBrick({2, 2}, {0, 1, 0}); }, "content bodies ~1 "},
        {"a group", [&] { group = scene.CreateBrickGroup(nullptr, {&lower->GetPart(0)}); }, "groups +1 "},
        {"a part changes its group", [&] { upper->GetPart(0).SetGroup(group.Get()); }, "groups ~1 "},
        {"a group gets a name", [&] { group->SetName("Roof"); }, "groups ~1 "},
        {"several edits",
         [&] {
             // Holds the news back until it goes out of scope. That is why TakeNews finds nothing
             // inside the edit, while the expected text is there once the edit has returned. The
             // new brick counts as +1, the lower body, which loses the upper brick, as ~1.
             const SceneUpdate update(&scene);
             scene.CreateBrickGroup(group.Get(), {&upper->GetPart(0)});
             test.AddBrick({2, 2}, {4, 0, 0});
             scene.DeleteBricks({upper});
             EXPECT_EQ(listener->TakeNews(), "");
         },
         "content bodies +1 ~1 groups +1 ~1 "},
        {"a body that comes and goes",
         [&] {
             // The brick is gone before the update ends, so its body is in none of the lists.
             const SceneUpdate update(&scene);
             scene.DeleteBricks({test.AddBrick({2, 2}, {8, 0, 0})});
         },
         "content "},
        {"a group that comes and goes",
         [&] {
             const SceneUpdate update(&scene);
             // Unlike a body, a group made and deleted in one update is still told as removed,
             // though no news ever had it as added.
             scene.DeleteBrickGroup(*scene.CreateBrickGroup(nullptr, {}));
         },
         "groups -1 "},
        {"hiding", [&] { lower->SetHidden(true); }, ""},
        {"hiding, for those who want to know",
         [&] {
             // Set before the edit, since hiding was silent in the step before. The switches stay
             // on for the steps that follow.
             scene.hiddenPhysicsOption = scene.reportHiddenChanges = true;
             lower->SetHidden(false);
         },
         "bodies ~1 groups ~1 "},
        {"decorations",
         [&] {
             scene.reportDecorationChanges = true;
             lower->GetPart(0).SetDecorations({521});
         },
         "bodies ~1 "},
        {"an edit from within the news",
         [&] {
             // The deletion starts while the news of the added brick is going out. Its own news
             // has to wait: the +1 comes first, then a second round with the -1.
             listener->onContent = [&] { scene.DeleteBricks({lower}); };
             test.AddBrick({2, 2}, {12, 0, 0});
         },
         "content bodies +1 content bodies -1 "},
        {"clearing", [&] { scene.Clear(); }, "content bodies -2 groups -2 "},
        {"clearing what is empty", [&] { scene.Clear(); }, "content "},
    };
    // When the scene is cleared, the bricks put at 4 and 12 are left, and the named group with its
    // child: hence -2 for bodies and -2 for groups.
    for (const auto& step : steps) {
        step.edit();
        EXPECT_EQ(listener->TakeNews(), step.news) << step.name;
    }
}

// Remover deletes the bricks from inside the news that one was added. Listener must still hear of
// the addition before the removal, or erase would find no such body and return 0.
TEST(Scene, EverybodyHearsTheNewsInOrderWhenAnObserverEdits) {
    struct Remover : SceneObserver {
        void OnRigidElementsChanged(const BasicArray<RigidElement*>& added, const BasicArray<RigidElement*>&,
                                    const BasicArray<RigidElement*>&) override {
            // The deletion calls this again with nothing added, and the check ends it there. The
            // bricks are copied into an array of their own, since deleting changes what the scene
            // holds.
            if (!added.IsEmpty())
                scene->DeleteBricks(BasicArray<RefPointer<Brick>>(scene->GetBricks()));
        }
        // Not owned and not set by default; the test fills it in before it attaches the observer.
        Scene* scene;
    };
    struct Listener : SceneObserver {
        void OnRigidElementsChanged(const BasicArray<RigidElement*>& added, const BasicArray<RigidElement*>&,
                                    const BasicArray<RigidElement*>& removed) override {
            for (const RigidElement* body : removed)
                EXPECT_EQ(bodies.erase(body), 1u);
            bodies.insert(added.begin(), added.end());
        }
        std::set<const RigidElement*> bodies;
    };
    TestScene test;
    const RefPointer<Remover> remover(new Remover);
    const RefPointer<Listener> listener(new Listener);
    remover->scene = test.scene.Get();
    remover->SetSubject(test.scene.Get());
    listener->SetSubject(test.scene.Get());
    test.AddBrick({2, 2}, {0, 0, 0});
    EXPECT_TRUE(test.scene->IsEmpty() && listener->bodies.empty());
}

// --- Edits that are refused ---

static std::size_t CountConnections(const Scene& scene) {
    return scene.GetStatistics().fieldConnections;
}

TEST(Scene, ARefusedInsertionChangesNothing) {
    TestScene test, other;
    Scene& scene = *test.scene;
    // lower and upper are stuck together, which is the one connection of this scene; guest and its
    // neighbour make the one of the other scene.
    PrimitiveElement &lower = GetElement(*test.AddBrick({2, 2}, {0, 0, 0})),
                     &upper = GetElement(*test.AddBrick({2, 2}, {0, 1, 0})),
                     &obstacle = GetElement(*test.AddBrick({2, 2}, {8, 0, 0}));
    PrimitiveElement &guest = GetElement(*other.AddBrick({2, 2}, {3, 0, 0})),
                     &itsNeighbour = GetElement(*other.AddBrick({2, 2}, {3, 1, 0}));
    const RefPointer<Brick> newBrick = test.MakeBrick(GetBrickDesign({2, 2}), KnobPlace{5, 5, 5}.GetTransform());
    // A 2x2 brick at 9 covers the knob columns 9 and 10, the obstacle at 8 covers 8 and 9, so they
    // clash in column 9. Nothing is near 20.
    const Matrix3D free = KnobPlace{20, 0, 0}.GetTransform(), taken = KnobPlace{9, 0, 0}.GetTransform();

    // Where a case has two poses, the free one comes first: an Insert that placed them one by one
    // would have moved that element before it met the obstacle.
    const struct {
        const char* name;
        Scene::Poses poses;
    } cases[] = {
        {"moved within the scene", {{&lower, free}, {&upper, taken}}},
        {"from another scene", {{&guest, free}, {&itsNeighbour, taken}}},
        {"new", {{&GetElement(*newBrick), taken}}},
        {"some here, some new", {{&lower, free}, {&GetElement(*newBrick), taken}}},
    };
    for (const auto& c : cases) {
        std::vector<std::pair<Matrix3D, const Scene*>> before;
        for (const ElementPose& pose : c.poses)
            before.emplace_back(pose.element->GetWorldTransform(), pose.element->GetScene());
        EXPECT_FALSE(scene.Insert(c.poses)) << c.name;
        for (std::size_t i = 0; i < before.size(); ++i) {
            EXPECT_TRUE(IsNear(c.poses[i].element->GetWorldTransform(), before[i].first)) << c.name;
            EXPECT_EQ(c.poses[i].element->GetScene(), before[i].second) << c.name;
        }
        // Still one each: taking an element out to try its new place must not leave its connection
        // cut.
        EXPECT_EQ(CountConnections(scene), 1u) << c.name;
        EXPECT_EQ(CountConnections(*other.scene), 1u) << c.name;
        EXPECT_TRUE(IsSound(scene)) << c.name;
        EXPECT_TRUE(IsSound(*other.scene)) << c.name;
    }
    // The obstacle itself fits in the free place, so it was the taken one that had the insertions
    // refused.
    EXPECT_TRUE(scene.Insert({{&obstacle, free}}));
    EXPECT_TRUE(IsNear(obstacle.GetWorldTransform(), free));
}

TEST(Scene, RemovesWhatIsThere) {
    TestScene test;
    const RefPointer<Brick> brick = test.AddBrick({2, 2}, {0, 0, 0});
    test.AddBrick({2, 2}, {0, 1, 0});
    // Named twice in one call, then once more when it is already out: neither may touch the other
    // brick. The reference held above keeps the removed one alive.
    test.scene->DeleteBricks({brick, brick});
    test.scene->DeleteBricks({brick});
    EXPECT_EQ(test.scene->GetBricks().Size(), 1u);
    EXPECT_TRUE(IsSound(*test.scene));
}

TEST(Scene, LetsNobodyInWhereSomethingIsInTheWay) {
    TestScene test;
    test.AddBrick({4, 2}, {0, 0, 0});
    // A layer is 0.96 high, so a brick raised by 0.5 cuts into the first layer and into the
    // second.
    Matrix3D betweenLayers;
    betweenLayers.SetPosition({0, 0.5f, 0});
    EXPECT_FALSE(test.AddBrick({2, 2}, {1, 0, 0})) << "their faces lie in each other";
    EXPECT_FALSE(test.Add(GetBrickDesign({2, 2}), betweenLayers));
    EXPECT_TRUE(test.AddBrick({2, 2}, {1, 1, 0})) << "a knob may stick in what holds it";
    test.scene->physicsChecks = false;
    EXPECT_TRUE(test.Add(GetBrickDesign({2, 2}), betweenLayers));
    EXPECT_TRUE(IsSound(*test.scene));
}

// --- Behaviours ---

TEST(Scene, CollectsTheBehavioursOfItsBricks) {
    TestScene test;
    const RefPointer<Brick> brick = test.MakeBrick(GetBrickDesign({2, 2}));
    FromStorage({{"light", {{"Colour", "red"}, {"colour", "blue"}}}}, *brick);
    FromStorage({{"sound", {}}}, GetElement(*brick));
    CopyBehaviors(*brick, brick->GetPart(0));
    brick->GetPart(0).behaviors.Front()->attributes["COLOUR"] = "green";
    BasicArray<StorageScene2::Behavior> records;
    ToStorage(*brick, records);
    ASSERT_EQ(records.Size(), 1u);
    ASSERT_EQ(records.Front().attributes.Size(), 1u) << "keys are the same in any letter case";
    EXPECT_EQ(records.Front().attributes.Front().value, "blue") << "the last one counts, and a copy is on its own";

    EXPECT_TRUE(test.scene->Insert({{&GetElement(*brick), {}}}));
    // The light of the brick, the sound of the element and the light copied to the part.
    EXPECT_EQ(test.scene->GetAllBehaviors().Size(), 3u);
    test.scene->DeleteBricks({brick});
    EXPECT_EQ(test.scene->GetAllBehaviors().Size(), 0u);
}

// --- Numbers ---

TEST(Scene, KnowsItsSize) {
    TestScene test;
    EXPECT_TRUE(test.scene->GetBoundingBox(Element::Bounds::Exact).IsZero());
    test.AddBrick({2, 2}, {0, 0, 0});
    test.AddBrick({2, 2}, {0, 1, 0});
    // Knobs are 0.8 apart, so two of them reach from -0.4 to 0.8 + 0.4 = 1.2. Two layers of 0.96
    // make 1.92; the knobs on top are not counted.
    const BoundingBox box = test.scene->GetBoundingBox(Element::Bounds::Kept);
    EXPECT_TRUE(IsNear(box.minimum, Vector3(-0.4f, 0, -0.4f)));
    EXPECT_TRUE(IsNear(box.maximum, Vector3(1.2f, 1.92f, 1.2f)));

    // The body of each brick has eight corners, and so has each of the four knobs that are free.
    BasicArray<Scene::CollisionVolumePoint> points;
    test.scene->GetCollisionVolumePoints(points, 0.01f);
    EXPECT_EQ(points.Size(), 8u * (2 + 4));
    EXPECT_TRUE(IsNear(points.Front().position, box.minimum)) << "the margin makes up for the gap between bricks";

    const Scene::Statistics counts = test.scene->GetStatistics();
    EXPECT_EQ(counts.instanceBricks, 2u);
    EXPECT_EQ(counts.uniqueBricks, 1u);
    EXPECT_EQ(counts.fieldConnections, 1u);
    // By default a brick has one volume for its body and one for each knob, 10 for both bricks.
    // The four knobs that stick in the upper brick are not active, which leaves 6.
    EXPECT_EQ(counts.defaultCollisionVolumes, 2u * (1 + 4));
    EXPECT_EQ(counts.activeCollisionVolumes, 2u + 4);
}
}
