/*
 * Checks whether things have room where they are to be put into a scene: single bricks, batches
 * and whole scenes. Most tests place what stands with Add and then try another shape with HasRoom,
 * often just clear of the first and just inside it. Flush shapes have room; where bricks overlap,
 * a PhysicsCollisionCallback can decide whether the contact counts. One test goes past the scene
 * and measures two boxes with FindOverlap directly.
 */
#include "BrickScene.h"
#include "Physics/Kit/KitOverlap.h"
#include <random>

namespace PLOQ {
TEST(Insertion, TouchingBricksFitAndOverlappingOnesDont) {
    // Boxes without any clearance: flush, they lie in each other by 0.014, and that is allowed.
    const Vector3 half(0.8f, 0.48f, 1.6f);
    const struct {
        const char* name;
        Vector3 offset;
        bool fits;
    } cases[] = {
        {"side by side", {1.6f, 0, 0}, true},
        {"on top", {0, 0.96f, 0}, true},
        {"end to end, shifted", {0.4f, 0.1f, 3.2f}, true},
        {"a hair closer", {1.6f - 0.0005f, 0, 0}, false},
        {"a hair lower", {0.2f, 0.9595f, -0.3f}, false},
        {"inside", {0, 0, 0}, false},
        {"far away", {30, 2, 5}, true},
    };
    // Far from the origin floats are coarser, and the same 0.0005 must still be told apart there.
    for (const Vector3& origin : {Vector3(0, 0, 0), Vector3(500, -120.32f, 731.2f)})
        for (int quarter = 0; quarter < 24; ++quarter) {
            // Each face up, each of its sides to the front.
            Matrix3D turned;
            // Turns 0 to 15 are four by four, 16 to 19 and 20 to 23 tip the brick to either side,
            // which makes 6 faces x 4 = 24. Turn 17, for one, is (HalfPi, 0, HalfPi).
            turned.SetEulerRotation(quarter % 4 * HalfPi, quarter < 16 ? quarter / 4 * HalfPi : 0,
                                    quarter < 16   ? 0
                                    : quarter < 20 ? HalfPi
                                                   : -HalfPi);
            turned.SetPosition(origin);
            BrickScene bricks;
            bricks.Add(bricks.MakeBox(half), turned);
            const auto other = bricks.MakeBox(half);
            for (const auto& c : cases)
                EXPECT_EQ(bricks.HasRoom(other, turned * At(c.offset)), c.fits)
                    << c.name << ", turn " << quarter << " at " << origin;
        }
}

TEST(Insertion, KnowsEveryShape) {
    BrickScene bricks;
    const RefPointer<PhysicsGeometry> box = bricks.physics->CreateGeometryBox({1, 1, 1});
    const RefPointer<PhysicsGeometry> sphere = bricks.physics->CreateGeometrySphere(1);
    const RefPointer<PhysicsGeometry> capsule = bricks.physics->CreateGeometryCapsule(0.5f, 2);
    const RefPointer<PhysicsGeometry> cylinder = bricks.physics->CreateGeometryCylinder(1, 2);
    // The places follow from the sizes: two spheres of radius 1 are 2 apart, the length of (1.2,
    // 1.6, 0). At the corner, 0.582 beyond it in each direction is 1.008 from it, just over the
    // radius.
    const struct {
        const char* name;
        const RefPointer<PhysicsGeometry>&standing, &tested;
        Vector3 touching; // where the tested one just touches
    } cases[] = {
        {"sphere at a face", box, sphere, {2, 0.3f, 0}},
        {"sphere at a corner", box, sphere, {1.582f, 1.582f, 1.582f}},
        {"two spheres", sphere, sphere, {1.2f, 1.6f, 0}},
        {"capsule on a box", box, capsule, {-0.5f, 1.5f, 0}},
        {"the end of a capsule at a box", box, capsule, {1.5f, 0, 0}},
        {"capsule across a capsule", capsule, capsule, {0.3f, 0, 1}},
        {"a cylinder's side at a box", box, cylinder, {2, 0, 0}},
        {"a cylinder's top under a box", box, cylinder, {0.3f, -2, 0}},
    };
    for (const auto& c : cases) {
        bricks.scene = bricks.physics->CreateScene();
        const auto standing = bricks.Add(bricks.Make(c.standing), Matrix3D::Identity());
        const auto tested = bricks.Make(c.tested);
        Vector3 away = c.touching;
        away.Normalize();
        EXPECT_TRUE(bricks.HasRoom(tested, At(c.touching))) << c.name;
        EXPECT_FALSE(bricks.HasRoom(tested, At(c.touching - away * 0.05f))) << c.name;
    }
}

TEST(Insertion, TiltedBricksAreMeasuredAtTheirEdges) {
    BrickScene bricks;
    bricks.Add(bricks.MakeBox({1, 1, 1}), Matrix3D::Identity());
    const auto other = bricks.MakeBox({1, 1, 1});
    // An edge over a face, and two edges that cross above each other.
    const float high = 1 + std::sqrt(2.0f), crossed = 2 * std::sqrt(2.0f);
    EXPECT_TRUE(bricks.HasRoom(other, At({0.3f, high + 0.01f, 0}, {0, 0, 1}, Pi / 4)));
    EXPECT_FALSE(bricks.HasRoom(other, At({0.3f, high - 0.01f, 0}, {0, 0, 1}, Pi / 4)));

    BrickScene tilted;
    tilted.Add(tilted.MakeBox({1, 1, 5}), At({0, 0, 0}, {0, 0, 1}, Pi / 4));
    const auto across = tilted.MakeBox({5, 1, 1});
    EXPECT_TRUE(tilted.HasRoom(across, At({0, crossed + 0.01f, 0}, {1, 0, 0}, Pi / 4)));
    EXPECT_FALSE(tilted.HasRoom(across, At({0, crossed - 0.01f, 0}, {1, 0, 0}, Pi / 4)));
}

TEST(Insertion, BoxesAreMeasuredRightThoughTheirAxesAreRounded) {
    KitForm box;
    box.halfSize = {1.6, 0.5, 0.4};
    std::mt19937 random(1);
    std::uniform_real_distribution<btScalar> any(-1, 1);
    const auto roughen = [&](btMatrix3x3 basis) {
        // Each basis gets errors of its own of up to 1e-6, so edges that should be parallel are
        // not quite. Their cross product is then nearly nothing but error and no use as a
        // direction.
        for (int i = 0; i < 9; ++i)
            basis[i / 3][i % 3] += 1e-6 * any(random);
        return basis;
    };
    for (int i = 0; i < 1000; ++i) {
        // All their edges are parallel, and they are least deep in each other along z.
        const btMatrix3x3 turn(btQuaternion({any(random), any(random), any(random)}, 3 * any(random)));
        // The depths are 3.2 - 0.8 = 2.4 along x, 1 - 0.3 = 0.7 along y and 0.8 - 0.6 = 0.2 along
        // z, so 0.2 is the answer.
        const btTransform a(roughen(turn)), b(roughen(turn), turn * btVector3(0.8, 0.3, 0.6));
        KitOverlap overlap;
        ASSERT_TRUE(FindOverlap(box, a, box, b, 0.014, overlap)) << i;
        ASSERT_NEAR(overlap.depth, 0.2, 1e-4) << i;
    }
}

// Keeps a list of the contacts it is asked about and gives them all the same answer, by default
// Connected, which lets overlapping bricks pass.
struct Judge : PhysicsCollisionCallback {
    Answer answer = Connected;
    std::vector<std::pair<PhysicsGeometryIdentifier, PhysicsGeometryIdentifier>> contacts;

    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) override {
        contacts.emplace_back(tested, other);
        return answer;
    }
};

TEST(Insertion, AsksAboutContactsBetweenBricksOnly) {
    BrickScene bricks;
    const auto standing = bricks.MakeBox();
    bricks.Add(standing, Matrix3D::Identity());
    const auto tested = bricks.MakeBox();
    Judge judge;
    EXPECT_TRUE(bricks.HasRoom(tested, At({0.4f, 0, 0}), &judge));
    ASSERT_EQ(judge.contacts.size(), 1u);
    EXPECT_EQ(judge.contacts[0].first.element, tested.Get());
    EXPECT_EQ(judge.contacts[0].first.geometry, 0);
    EXPECT_EQ(judge.contacts[0].second.element, standing.Get());
    judge.answer = Judge::Collision;
    EXPECT_FALSE(bricks.HasRoom(tested, At({0.4f, 0, 0}), &judge));

    const PhysicsPlacedConfiguredGeometry ground{bricks.physics->CreateGeometryBox({5, 5, 5}), At({100, 0, 0})};
    const auto scenery = bricks.physics->CreateSceneryElement(&ground, 1, {});
    bricks.scene->AddSceneryElement(scenery.Get(), Matrix3D::Identity(), PhysicsScene::Terrain);
    judge.answer = Judge::Ignored;
    // The ground's top is at y 5, so the lower half of the brick is in it. Even a callback that
    // ignores everything gives no room here.
    EXPECT_FALSE(bricks.HasRoom(tested, At({100, 5, 0}), &judge));
}

TEST(Insertion, ABatchCollidesWithItselfToo) {
    BrickScene bricks;
    struct Progress : PhysicsProgressCallback {
        unsigned stopAt = 1000, reports = 0;
        bool Report(unsigned index, unsigned) override { return ++reports, index != stopAt; }
    } progress;
    std::vector<RefPointer<PhysicsPrimitiveElement>> wall;
    std::vector<PhysicsPrimitiveElement*> elements;
    std::vector<Matrix3D> places;
    std::vector<const Matrix3D*> transforms;
    for (int i = 0; i < 40; ++i) {
        wall.push_back(bricks.MakeBox());
        elements.push_back(wall.back().Get());
        places.push_back(At({1.6f * (i % 8), 0.96f * (i / 8), 0}));
    }
    // The pointers are taken once the list is full, since it may move its contents while it grows.
    // Writing to places[39] later leaves them valid.
    for (const Matrix3D& place : places)
        transforms.push_back(&place);
    const auto test = [&](PhysicsCollisionCallback* callback = nullptr) {
        progress.reports = 0;
        return bricks.scene->TestInsertPrimitiveElements(40, elements.data(), transforms.data(), callback, &progress);
    };
    EXPECT_TRUE(test());
    EXPECT_EQ(progress.reports, 40u);
    EXPECT_TRUE(bricks.scene->TestInsertPrimitiveElements(0, nullptr, nullptr, nullptr, nullptr));

    // Puts the last brick halfway into brick 3, which is in the same batch and not in the scene.
    // The 39 before it are reported, but it fails before its own report.
    places[39] = places[3] * At({0.8f, 0.2f, 0});
    EXPECT_FALSE(test());
    EXPECT_EQ(progress.reports, 39u);
    Judge judge;
    EXPECT_TRUE(test(&judge));
    for (const auto& [tested, other] : judge.contacts)
        EXPECT_EQ(tested.element, elements[39]);

    // Whoever stops the test gets an answer for what has been tested.
    progress.stopAt = 0;
    // Stopped after the first brick, the test never gets to the last one.
    EXPECT_TRUE(test());
    EXPECT_EQ(progress.reports, 1u);
}

TEST(Insertion, PartnersAndSwitchedOffShapesDontCollide) {
    BrickScene bricks;
    // A long beam has many partners.
    const auto beam = bricks.MakeBox({8, 0.4f, 0.4f});
    bricks.Add(beam, Matrix3D::Identity());
    std::vector<RefPointer<PhysicsPrimitiveElement>> pins;
    for (int i = 0; i < 12; ++i) {
        pins.push_back(bricks.MakeBox({0.3f, 0.3f, 0.3f}));
        EXPECT_FALSE(bricks.HasRoom(pins[i], At({0.6f * i, 0, 0})));
        pins[i]->AddPartner(beam.Get());
    }
    for (const auto& pin : pins)
        EXPECT_TRUE(bricks.HasRoom(pin, Matrix3D::Identity()));
    // Now they are partners twice over. One removal, made through the beam, leaves them partners;
    // the second, through the pin, ends it.
    pins[9]->AddPartner(beam.Get());
    beam->RemovePartner(pins[9].Get());
    EXPECT_TRUE(bricks.HasRoom(pins[9], Matrix3D::Identity()));
    pins[9]->RemovePartner(beam.Get());
    EXPECT_FALSE(bricks.HasRoom(pins[9], Matrix3D::Identity()));

    // A knob that is free, pressed in, and covered.
    const RefPointer<PhysicsGeometryConfigable> knob = bricks.physics->CreateGeometryConfigable();
    const PhysicsPlacedConfiguredGeometry whole{bricks.physics->CreateGeometryBox({0.1f, 0.1f, 0.1f}), {}};
    const PhysicsPlacedConfiguredGeometry rims[] = {
        {bricks.physics->CreateGeometryBox({0.02f, 0.1f, 0.1f}), At({0.2f, 0, 0}), 0},
        {bricks.physics->CreateGeometryBox({0.02f, 0.1f, 0.1f}), At({-0.2f, 0, 0}), 0}};
    // Configuration 0 cannot be filled, and 3 cannot be filled twice. The count goes up to the
    // highest one, 3, so it is 4, and the unfilled 2 has no shapes.
    EXPECT_FALSE(knob->AddConfiguration(0, &whole, 1));
    EXPECT_TRUE(knob->AddConfiguration(3, rims, 2));
    EXPECT_TRUE(knob->AddConfiguration(1, &whole, 1));
    EXPECT_FALSE(knob->AddConfiguration(3, &whole, 1));
    EXPECT_EQ(knob->GetConfigurationCount(), 4);
    EXPECT_EQ(knob->GetGeometryCount(2), 0);
    EXPECT_EQ(knob->GetGeometryCount(7), 0);
    const auto plate = bricks.Make(knob);
    bricks.Add(plate, At({0, 50, 0}));
    const auto middle = bricks.MakeBox({0.05f, 0.05f, 0.05f});
    // The probe in the middle meets only the whole knob of configuration 1, and the one at 0.2
    // only the rim of configuration 3, since 0.2 - 0.05 = 0.15 is beyond the knob's 0.1.
    // Configuration 1 comes twice to see that shapes can be switched on again.
    const struct {
        int configuration;
        bool middleFits, rimFits;
    } cases[] = {{1, false, true}, {3, true, false}, {0, true, true}, {2, true, true}, {1, false, true}};
    for (const auto& c : cases) {
        plate->SetConfiguration(0, c.configuration);
        EXPECT_EQ(bricks.HasRoom(middle, At({0, 50, 0})), c.middleFits) << c.configuration;
        EXPECT_EQ(bricks.HasRoom(middle, At({0.2f, 50, 0})), c.rimFits) << c.configuration;
    }
}

TEST(Insertion, APlaceThatIsNoneHasNoRoomAndHidesNobody) {
    for (const float nowhere : {NAN, INFINITY}) {
        BrickScene bricks;
        const auto tested = bricks.MakeBox();
        EXPECT_FALSE(bricks.HasRoom(tested, At({nowhere, 0, 0})));
        // Bricks without a real place are mixed with real ones. They must neither block a place
        // nor keep the others from being found.
        for (int i = 0; i < 4; ++i) {
            bricks.Add(bricks.MakeBox(), At({0, nowhere, 0}));
            bricks.Add(bricks.MakeBox(), At({2.0f * i, 0, 0}));
        }
        for (int i = 0; i < 4; ++i)
            EXPECT_FALSE(bricks.HasRoom(tested, At({2.0f * i, 0, 0}))) << i;
        EXPECT_TRUE(bricks.HasRoom(tested, At({8, 0, 0})));
    }
}

TEST(Insertion, AWholeSceneGoesInAsOneBlock) {
    BrickScene bricks, selection;
    bricks.Add(bricks.MakeBox(), Matrix3D::Identity());
    // An empty selection has no room, unlike an empty batch, which TestInsertPrimitiveElements
    // lets pass.
    EXPECT_FALSE(bricks.scene->TestInsertScene(selection.scene.Get(), At({50, 0, 0}), nullptr)) << "nothing to insert";
    selection.Add(selection.MakeBox(), At({0, 0, 0}));
    selection.Add(selection.MakeBox(), At({0, 0, 3.2f}, {0, 1, 0}, Pi));
    EXPECT_TRUE(bricks.scene->TestInsertScene(selection.scene.Get(), At({1.6f, 0, 0}), nullptr));
    EXPECT_TRUE(bricks.scene->TestInsertScene(selection.scene.Get(), At({0, 0, 3.2f}), nullptr));
    EXPECT_FALSE(bricks.scene->TestInsertScene(selection.scene.Get(), At({0, 0, -3.2f}), nullptr));
    // A quarter turn about y sends the second brick along x, to -3.1 + 3.2 = 0.1, right into the
    // standing one.
    EXPECT_FALSE(bricks.scene->TestInsertScene(selection.scene.Get(), At({-3.1f, 0, 0}, {0, 1, 0}, HalfPi), nullptr));
}
}
