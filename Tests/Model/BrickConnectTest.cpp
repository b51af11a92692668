/*
 * Tests what bricks share, copy and switch when they are made and joined. Shapes and bone
 * templates are compared by identity, to show that equal requests get the same object, even from
 * two threads. The later tests put a brick on another, look at the knobs or fields underneath, and
 * delete it again to see that the first state returns.
 */
#include "Connectivity/ConnectionFieldFixed.h"
#include "Model/ConnectionManipulator.h"
#include "Model/SceneMaps.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"
#include <thread>

namespace PLOQ {
TEST(BrickConnect, SharesShapesThatAreAsGoodAsEqual) {
    TestScene test;
    BrickConnect& make = *test.brickConnect;
    // Boxes are told apart more finely than spheres: 0.001 makes another box, while 0.0005 still
    // gives the same sphere.
    EXPECT_EQ(make.GetBox({1, 2, 3}), make.GetBox({1, 2.000005f, 3}));
    EXPECT_NE(make.GetBox({1, 2, 3}), make.GetBox({1, 2.001f, 3}));
    EXPECT_EQ(make.GetSphere(1), make.GetSphere(1.0005f));
    EXPECT_NE(make.GetSphere(1), make.GetSphere(1.002f));
    EXPECT_NE(make.GetCapsule(1, 2), make.GetCapsule(2, 1));
    // The second number is the length, so the swapped numbers above ask for a different capsule.
    EXPECT_EQ(make.GetCapsule(1, 2)->GetLength(), 2);
}

TEST(BrickConnect, CopiesWhatABrickLooksLikeAndWhereItIs) {
    TestScene test;
    Brick* source = test.AddBrick({2, 2}, {3, 0, 1, 1});
    source->SetItemNumbers("300321");
    source->GetPart(0).SetMaterials({21});
    SceneCopyMap copies;
    const RefPointer<Brick> copy = test.brickConnect->CopyBrickWithParts(*source, copies);
    EXPECT_EQ(copy->GetDesignID(), source->GetDesignID());
    EXPECT_EQ(copy->GetItemNumbers(), source->GetItemNumbers());
    EXPECT_EQ(copy->GetPart(0).GetMaterial(0), 21u);
    EXPECT_TRUE(IsNear(GetElement(*copy).GetWorldTransform(), GetElement(*source).GetWorldTransform()));
    // The map leads from each original element to its copy. The copy itself is not in a scene
    // until somebody adds it.
    EXPECT_EQ(copies.elements[&GetElement(*source)], &GetElement(*copy));
    EXPECT_EQ(copy->GetScene(), nullptr);
}

TEST(BrickConnect, MakesBricksOnAnyThread) {
    TestScene test;
    std::vector<RefPointer<Primitive>> designs;
    // Each design has a different width, so no two ask for the same box. They are all made before
    // the second thread starts, so that only the making of bricks runs side by side.
    for (int i = 1; i <= 20; ++i)
        designs.push_back(
            MakeDesign(i, {0, 0, 0, 1.0f * i, 1, 1}, GetBrickDesign({2, 2})->bones.Front().connectionFields));
    const auto makeAll = [&](std::vector<const BoneTemplate*>& templates) {
        for (const RefPointer<Primitive>& design : designs)
            templates.push_back(&GetElement(*test.MakeBrick(design.Get())).GetBoneTemplate());
    };
    // Each thread fills a list of its own, and they are compared only after the join, so the lists
    // need no lock.
    std::vector<const BoneTemplate*> here, there;
    std::thread other(makeAll, std::ref(there));
    makeAll(here);
    other.join();
    EXPECT_EQ(here, there) << "what bricks have in common is made once";
}

// --- What elements collide with ---

TEST(PrimitiveElement, AKnobIsThereOnlyWhileNothingSitsOnIt) {
    TestScene test;
    const PrimitiveElement& lower = GetElement(*test.AddBrick({3, 1}, {0, 0, 0}));
    const auto getKnobs = [&] {
        std::string knobs;
        PhysicsPlacedConfiguredGeometry shape;
        // Geometry 0 is the body, so the knobs begin at 1. The loop ends at the first number that
        // has no geometry.
        for (int i = 1; lower.GetPhysicsElement().GetGeometry(i, shape); ++i)
            knobs += static_cast<char>('0' + shape.configuration);
        return knobs;
    };
    EXPECT_EQ(getKnobs(), "111");
    Brick* upper = test.AddBrick({2, 1}, {1, 1, 0});
    // The upper brick begins at column 1 and is two wide, so it covers the second and third knob
    // and leaves the first.
    EXPECT_EQ(getKnobs(), "100");
    EXPECT_FALSE(lower.AreAllFieldsFull());
    test.scene->DeleteBricks({upper});
    EXPECT_EQ(getKnobs(), "111");

    BasicArray<PhysicsGeometryIdentifier> found;
    const ConnectionField& knobs = *lower.GetFields().Front();
    // Cells are counted in half steps, with knobs on the odd ones: column 3 is 2 * 1 + 1, the
    // second knob. Cell 0 is the corner.
    lower.AppendCellGeometry(knobs, static_cast<const ConnectionFieldPlanar&>(knobs).GetCellIndex(3, 1), found);
    lower.AppendCellGeometry(knobs, 0, found);
    ASSERT_EQ(found.Size(), 1u) << "there is none in the corner";
    EXPECT_EQ(found.Front().geometry, 2) << "behind the body and the first knob";
}

// --- Fields that are switched ---

TEST(FilterConnectionFieldObserver, SomethingRoundTheNeckLiftsTheHead) {
    const auto at = [](float y) {
        Matrix3D place;
        place.SetPosition({0, y, 0});
        return place;
    };
    constexpr unsigned torso = 4001;
    // The fields keep this order: 0 is the low hinge, 1 the high one. The fixed field at the
    // height of the low hinge is where the cape is attached.
    const RefPointer<Primitive> figure =
        MakeDesign(torso, {0, 0, 0, 1, 1.3f, 1},
                   {CreateHingeConnectionField(at(1.28f), 201, {}), CreateHingeConnectionField(at(1.43f), 201, {}),
                    CreateFixedConnectionField(at(1.28f), 31, 0)});
    const RefPointer<Primitive> cape = MakeDesign(1, {0, 0, 0, 1, 1, 1}, {CreateFixedConnectionField(at(0), 30, 0)});
    TestScene test;
    // The torso reaches up to 1.3 and the cape begins at 1.28, so their boxes overlap a little.
    // That must not decide whether the cape can be added.
    test.scene->physicsChecks = false;
    const PrimitiveElement& body = GetElement(*test.Add(figure.Get(), {}));
    // A disabled low hinge means that the head sits high, and the other way round; "both" would
    // mean that nothing was switched.
    const auto getHeight = [&] {
        return body.GetFields()[0]->IsDisabled() ? "high" : body.GetFields()[1]->IsDisabled() ? "low" : "both";
    };
    EXPECT_STREQ(getHeight(), "low");
    Brick* worn = test.Add(cape.Get(), at(1.28f));
    // Ends the test here if the cape was not added, since the brick is deleted below.
    ASSERT_TRUE(worn);
    EXPECT_STREQ(getHeight(), "high");
    test.scene->DeleteBricks({worn});
    EXPECT_STREQ(getHeight(), "low");
}
}
