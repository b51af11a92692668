/*
 * Compares what a SceneView draws with a plain drawing of the same parts, while the scene is
 * edited, moved, isolated, faded or let go. Most checks go through ShowsTheScene or ShowsJust of
 * the fixture, which compare pictures. Others count triangles, because a wrongly kept knob inside
 * a brick costs time but can't be seen. Together they hold the view to two rules: it leaves out
 * only what is covered, and it puts it back as soon as the cover goes.
 */
#include "Model/ConnectionManipulator.h"
#include "Model/HingedElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElement.h"
#include "Model/RigidElementDebugInfo.h"
#include "Program/SceneMemory.h"
#include "View/PaintPreview.h"
#include "ViewTest.h"
#include <random>

namespace PLOQ {
using SceneViewTest = ViewTest;
// Points from the scene towards the eye. LookFrom divides by its length, so it needn't be a unit
// vector.
static const Vector3 FromAbove(0.6f, 0.7f, 1);

TEST_F(SceneViewTest, ShowsTheSamplesAsTheirPartsLook) {
    for (const char* name : {"House", "Car", "Crane"}) {
        Show(LoadScene(*LoadSampleModel(name)));
        for (const Vector3& direction : {FromAbove, Vector3(-1, 0.2f, -0.7f)}) {
            LookFrom(direction);
            ASSERT_TRUE(ShowsTheScene()) << name;
        }
        // From near, with much of it beside the picture.
        camera.Zoom(0.6f * Vector3::Distance(camera.GetPosition(), camera.GetTarget()));
        ASSERT_TRUE(ShowsTheScene()) << name;
    }
}

TEST_F(SceneViewTest, LeavesOutKnobsAndTubesWhileSomethingSolidCoversThem) {
    const auto countOf = [&](unsigned kinds) {
        view->SetOptions({.geometryOptions = kinds});
        return CountTriangles();
    };
    AddBrick(*scene, {1009, 21, {0, 0, 0}});
    // The kinds are bits: 1 gives the knobs, 4 the tubes, 2 the rest of the body and 15 all of
    // them. The sum below shows that no triangle belongs to two kinds.
    const unsigned knobs = countOf(1), tubes = countOf(4), whole = countOf(15);
    EXPECT_EQ(countOf(2) + knobs + tubes, whole);
    EXPECT_LT(countOf(2), 60u);
    view->SetOptions({});

    // Two knobs lie under the upper brick, but just one of them, a quarter of the four, is left
    // out. The other one and the upper brick's tubes stay, since the overhang is open from below.
    Brick& upper = AddBrick(*scene, {1009, 21, {2, 3, 0}});
    EXPECT_EQ(CountTriangles(), 2 * whole - knobs / 4) << "it hangs over beside two of its four knobs";
    camera.LookAt({5, 0, 0.6f}, {2.4f, 1, 0.4f}, {0, 1, 0});
    EXPECT_TRUE(ShowsTheScene()) << "they are seen from below";
    // The third brick closes the overhang. Now two knobs of each lower brick are covered, which
    // makes four, or the knobs of one whole brick, and the tubes of the upper one are hidden too.
    AddBrick(*scene, {1009, 21, {4, 0, 0}});
    EXPECT_EQ(CountTriangles(), 3 * whole - knobs - tubes);
    upper.GetPart(0).SetMaterials({40});
    EXPECT_EQ(CountTriangles(), 3 * whole) << "through glass";
    upper.GetPart(0).SetMaterials({1});
    // A preview changes no material of the part, yet it has to uncover what lies behind, and
    // clearing it has to cover that again.
    view->SetPaintPreview({&upper.GetPart(0), 0, 40});
    EXPECT_EQ(CountTriangles(), 3 * whole) << "as if it were glass";
    view->SetPaintPreview({});
    EXPECT_EQ(CountTriangles(), 3 * whole - knobs - tubes);
    // A hidden brick is neither drawn nor covers anything, so both lower bricks are whole again.
    upper.SetHidden(true);
    EXPECT_EQ(CountTriangles(), 2 * whole);
    upper.SetHidden(false);
    // The view must first take in that the brick is back and covers its neighbours. Without this
    // update the deletion would follow straight on the hidden state, and uncovering by deletion
    // would go untried.
    view->Update();
    scene->DeleteBricks({&upper});
    EXPECT_EQ(CountTriangles(), 2 * whole);
}

TEST_F(SceneViewTest, LeavesOutWhatTheEstimateOfMemoryTakesToBeCovered) {
    for (const char* name : {"House", "Car", "Crane"}) {
        const RefPointer<StorageScene2> model = LoadSampleModel(name);
        Show(LoadScene(*model));
        // The estimate works from the stored model alone, without a scene, and may be off by a
        // tenth of what the view counts.
        const double estimated = EstimateDrawnTriangles(*model, GetCatalogue());
        // It passes over the knobs that are seen from below.
        EXPECT_NEAR(estimated / CountTriangles(), 1, 0.1) << name;
    }
}

TEST_F(SceneViewTest, EveryDesignHidesTheKnobsThatItTakes) {
    BasicArray<unsigned> designs;
    resources.GetDatabase().GetDesignIDs(designs);
    const Brick& ground = AddBrick(*scene, {1901, 1, {-2, -0.5f, -3}});
    unsigned tried = 0;
    for (const unsigned design : designs) {
        const RefPointer<Brick> brick = &AddBrick(*scene, {design, 21});
        // A design that doesn't connect to the ground covers none of its knobs and is passed over.
        // The ground's list is empty again for each design because the brick is deleted at the end
        // of every round, tried or not.
        if (!ground.GetPart(0).GetElements().Front()->GetConnections().IsEmpty()) {
            ++tried;
            for (const Vector3& eye : {Vector3(5, 14, 9), Vector3(-2, 3, -6)}) {
                camera.LookAt(eye, {0.8f, 0, 0.4f}, {0, 1, 0});
                EXPECT_TRUE(ShowsTheScene()) << design << (eye.z < 0 ? " from behind" : "");
            }
        }
        scene->DeleteBricks({brick});
    }
    // Keeps the test from passing when hardly any design connects.
    EXPECT_GT(tried, 80u);
}

TEST_F(SceneViewTest, ShowsWhatIsSeenFromBelowAtTheCornersOfRoundBricks) {
    // A low body is 0.32 high, so the corner's y is the height times 0.32: 3 gives 0.96 and 1
    // gives 0.32. That is the underside of the plate, where it juts out over the round brick.
    const struct {
        unsigned round, plate;
        float height; // in low bodies
        Vector3 corner;
    } cases[] = {
        {1402, 1107, 3, {-0.25f, 0.96f, -0.25f}},
        {1405, 1107, 1, {-0.25f, 0.32f, -0.25f}},
        {1408, 1101, 3, {-0.25f, 0.96f, -0.25f}},
    };
    for (const auto& c : cases) {
        scene->Clear();
        AddBrick(*scene, {c.round, 21});
        AddBrick(*scene, {c.plate, 1, {0, c.height, 0}});
        // Unless the two are joined, the view has no reason to leave anything out, and the picture
        // would prove nothing.
        ASSERT_EQ(scene->GetStatistics().primitiveConnections, 1u) << c.round;
        // The eye is below and outside the corner, looking up at it.
        camera.LookAt(c.corner - Vector3(1.2f, 1, 1.2f), c.corner, {0, 1, 0});
        EXPECT_TRUE(ShowsTheScene()) << c.round;
    }
}

TEST_F(SceneViewTest, ABrickInAnUnknownColourLooksAlikeInTheSceneAndCarried) {
    AddBrick(*scene, {1009, 99999});
    LookFrom({1, 1, 1});
    // Two empty pictures would also be alike, so something must be drawn.
    EXPECT_GT(CountTriangles(), 0u);
    EXPECT_TRUE(ShowsTheScene());
}

TEST_F(SceneViewTest, FollowsAnySeriesOfEdits) {
    Show(LoadScene(*LoadSampleModel("Car")));
    LookFrom(FromAbove);
    const RefPointer<Scene> hand = resources.GetBrickConnect().NewScene();
    BasicArray<RefPointer<Brick>> removed;
    // The fixed seed gives the same series in each run, so a failing step can be repeated. Adding
    // or removing a call to random() changes all the steps after it.
    std::minstd_rand random(7);
    for (int step = 0; step < 150; ++step) {
        // The pointer keeps the brick alive when the edit takes it out of the scene.
        const RefPointer<Brick> brick = scene->GetBricks()[random() % scene->GetBricks().Size()];
        Part& part = brick->GetPart(0);
        switch (random() % 7) {
        case 0: scene->DeleteBricks({brick}), removed.PushBack(brick); break;
        // The exchange empties the list, so no brick is inserted twice.
        case 1: scene->InsertBricks(std::exchange(removed, {})); break;
        case 2: part.SetMaterials({random() % 2 ? 40u : 195u}); break;
        case 3: brick->SetHidden(!brick->IsHidden()); break;
        case 4: part.SetDecorations({0, 501}); break;
        // The hand holds one brick at a time: while it is full, the first condition is true and
        // nothing is moved.
        case 5: EXPECT_TRUE(!hand->IsEmpty() || scene->MovePartsTo(brick->GetParts(), *hand)); break;
        case 6: scene->MergeSceneIfNotEmpty(*hand, scene->FindFormerPlacement(*hand)); break;
        }
        // Sometimes several edits between two updates, or an update that isn't finished.
        if (random() % 2)
            view->Update(0);
        // Compares after steps 9, 19 and so on up to 149, so each picture has to be right after
        // ten edits in a row.
        if (step % 10 == 9) {
            ASSERT_TRUE(ShowsTheScene()) << "step " << step;
        }
    }
}

// As a solver does.
static void Move(Scene& scene, RigidElement& body, const Matrix3D& move) {
    // This goes past the scene straight to the body, so the scene has to be told in the next line.
    body.GetPhysicsElement().SetTransform(move * body.GetTransform());
    scene.NotifyTransformsChanged();
}

TEST_F(SceneViewTest, FollowsBodiesThatMove) {
    Show(LoadScene(*LoadSampleModel("Crane")));
    LookFrom(FromAbove);
    Matrix3D move;
    move.SetRotationAbout({0.2f, 1, 0.3f}, {0.5f, 0.3f, 0}, {1, 0, 1}, 0.3f);
    // Rounds 0 and 2 move every second body and round 1 moves all of them. The number counts on
    // across assemblies and starts again in each round, so the same bodies move in rounds 0 and 2.
    // The update comes first, so that the view has records at the old places to correct.
    for (int round = 0; round < 3; ++round) {
        view->Update();
        unsigned number = 0;
        for (const RefPointer<HingedElement>& assembly : scene->GetHingedElements())
            for (const RefPointer<RigidElement>& body : assembly->GetRigidElements())
                if (++number % 2 == 0 || round == 1)
                    Move(*scene, *body, move);
        ASSERT_TRUE(ShowsTheScene()) << round;
    }
}

TEST_F(SceneViewTest, FollowsWhatComesApartAfterItHasMoved) {
    AddBrick(*scene, {1009, 21, {0, 0, 0}});
    Brick& bridge = AddBrick(*scene, {1009, 21, {2, 3, 0}});
    const PrimitiveElement& right = *AddBrick(*scene, {1009, 21, {4, 0, 0}}).GetPart(0).GetElements().Front();
    LookFrom(FromAbove);
    Matrix3D move;
    move.SetTranslation({0, 0, 0.8f});
    view->Update();
    // The bridge still holds all three bricks together, so they move as one body.
    Move(*scene, *right.GetRigidElement(), move);
    EXPECT_TRUE(ShowsTheScene());
    scene->DeleteBricks({&bridge});
    view->Update();
    // Without the bridge the right brick is apart from the left one. Its body is asked for again,
    // since the deletion may have given the element another.
    Move(*scene, *right.GetRigidElement(), move);
    EXPECT_TRUE(ShowsTheScene());
}

TEST_F(SceneViewTest, ShowsOnlyThePartsThatItIsToldTo) {
    Show(LoadScene(*LoadSampleModel("House")));
    LookFrom(FromAbove);
    SceneView::Parts some = GetParts();
    some.Resize(60);
    view->Update();
    // The last part is passed in both lists and must still be drawn like the others.
    view->ShowParts(some, {some.Back()});
    EXPECT_TRUE(ShowsJust(some));
    view->ClearRenderRecords();
    // CountTriangles updates the view first, so an update doesn't bring back records that were
    // cleared.
    EXPECT_EQ(CountTriangles(), 0u);
    view->RebuildRenderRecords();
    view->SetIsolation(&some);
    EXPECT_TRUE(ShowsJust(some));
    view->SetIsolation(nullptr);
    EXPECT_TRUE(ShowsTheScene());
}

TEST_F(SceneViewTest, FadesTheSecondList) {
    Brick &lower = AddBrick(*scene, {1009, 21, {0, 0, 0}}), &upper = AddBrick(*scene, {1009, 195, {0, 3, 0}});
    LookFrom(FromAbove);
    view->RebuildRecordsExcept({&lower});
    EXPECT_TRUE(ShowsTheScene()) << "at full opacity";
    // The upper brick is in the second list and disappears. It must stop covering too, because the
    // picture to compare with has all the knobs of the lower one.
    view->SetSecondListOpacity(0);
    EXPECT_TRUE(ShowsJust(lower.GetParts())) << "with the knobs that the faded one sits on";
    view->RebuildBrickRecord(upper, SceneView::List::First);
    EXPECT_TRUE(ShowsTheScene());
    view->RebuildBrickRecord(upper, SceneView::List::Second);
    EXPECT_TRUE(ShowsJust(lower.GetParts()));
    // Puts everything back in the first list, so the upper brick shows although the opacity of the
    // second is still 0.
    view->RebuildRenderRecords();
    EXPECT_TRUE(ShowsTheScene());
}

TEST_F(SceneViewTest, WorksInStepsWhenItHasABudget) {
    Show(LoadScene(*LoadSampleModel("Car")));
    // Starts at 1 to count the last call, the one that returns true. Each call must get something
    // done even with no time, or the loop wouldn't end.
    unsigned steps = 1;
    while (!view->Update(0))
        ++steps;
    // A step therefore handles no more than about one brick.
    EXPECT_GT(steps, scene->GetBricks().Size());
    LookFrom(FromAbove);
    EXPECT_TRUE(ShowsTheScene());
}

TEST_F(SceneViewTest, ShowsDevelopersEachOfTheirViews) {
    using DebugMode = SceneViewOptions::DebugMode;
    // Three bodies in two assemblies.
    AddBrick(*scene, {9002, 21, {0, 0, 0}});
    // With two bodies in one assembly and one in the other, colouring by body and by assembly can
    // give different pictures.
    AddBrick(*scene, {1009, 21, {3, 0, 0}});
    LookFrom(FromAbove);
    const auto draw = [&](const SceneViewOptions& options) {
        view->SetOptions(options);
        view->Update();
        // Overlays go into the queue before the picture is drawn, and after the update that
        // applies the options.
        view->QueueOverlays(queue);
        return DrawView();
    };
    const SceneViewOptions views[] = {{},
                                      {.debugMode = DebugMode::RigidElements},
                                      {.debugMode = DebugMode::HingedElements},
                                      {.debugMode = DebugMode::WithoutMaterials},
                                      {.debugMode = DebugMode::CollisionElements},
                                      {.debugMode = DebugMode::CollisionVolumes},
                                      {.geometryOptions = 13},
                                      {.wireframe = true},
                                      {.drawEdges = true},
                                      {.physicsDebugFlags = RigidElementDebug::BodyBox}};
    std::vector<QImage> pictures;
    for (const SceneViewOptions& options : views) {
        const QImage picture = draw(options);
        // Compares with all the earlier pictures, so each view has to differ from every other. The
        // number printed is the index of the failing view.
        EXPECT_EQ(std::ranges::count(pictures, picture), 0) << pictures.size();
        pictures.push_back(picture);
    }
    EXPECT_EQ(draw(views[1]), pictures[1]) << "the same colours again";
    // No mode may leave anything behind in the plain picture.
    EXPECT_EQ(draw({}), pictures[0]);
}

TEST_F(SceneViewTest, GivesEachWireAColourOfItsOwn) {
    BasicArray<RefPointer<Brick>> wires;
    // The wires are 30 apart, so they don't touch. Fifteen are enough to go past the brown one,
    // and the last must still get a colour.
    for (float i = 0; i < 15; ++i)
        wires.PushBack(&AddBrick(*scene, {9052, 26, {0, 30 * i, 0}}));
    const Brick& other = AddBrick(*scene, {1009, 21, {0, -30, 0}});
    view->Update();
    EXPECT_EQ(view->GetWireColor(*wires[0]), Color::Green());
    EXPECT_EQ(view->GetWireColor(*wires[13]), Color::Brown());
    EXPECT_TRUE(view->GetWireColor(*wires[14]));
    EXPECT_FALSE(view->GetWireColor(other));

    const RefPointer<Scene> hand = resources.GetBrickConnect().NewScene();
    ASSERT_TRUE(scene->MovePartsTo(wires[0]->GetParts(), *hand));
    scene->DeleteBricks({wires[1]});
    const Brick& next = AddBrick(*scene, {9052, 26, {0, 30, 0}});
    view->Update();
    // The new wire stands where the deleted one was. It must not get green, although the green
    // wire has left this scene for the hand.
    EXPECT_EQ(view->GetWireColor(next), Color::Red()) << "the carried one keeps its green";

    view->ShowParts(next.GetParts(), {});
    const Sphere sphere(next.GetBoundingBox(Element::Bounds::Exact));
    // The 1 in z keeps the line of sight from being parallel to the up vector, which would leave
    // the camera's roll undefined.
    camera.LookAt(sphere.center + Vector3(0, 7 * sphere.radius, 1), sphere.center, {0, 1, 0});
    const QImage bare = DrawView();
    view->QueueOverlays(queue);
    EXPECT_NE(DrawView(), bare);
}

TEST_F(SceneViewTest, KeepsNothingOfASceneThatHasGone) {
    AddBrick(*scene, {});
    EXPECT_GT(CountTriangles(), 0u);
    // Lets go of the fixture's reference. The next line asks the view directly, since
    // CountTriangles of the fixture would run an update first, and the view must be empty without
    // one.
    scene = nullptr;
    EXPECT_EQ(view->CountTriangles(), 0u);
}
}
