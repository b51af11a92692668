/*
 * Tests where rays meet the surfaces of parts, and the box that marks a brick. Hits are checked
 * against known heights, against a search through all triangles, and on a flexible part whose
 * bones have been moved.
 */
#include "View/PartSurfaces.h"
#include "Model/PrimitiveElement.h"
#include "Support/IsNear.h"
#include "Support/View/TestBricks.h"
#include "View/DesignGeometries.h"
#include "View/MarkerMeshes.h"
#include <random>

namespace PLOQ {
static const Vector3 Down(0, -1, 0);

// Distances count from the origin of the ray. From a height of 10 the top of a knob at 1.12 is
// 8.88 away, so a limit of 8 misses it, while the surface between knobs lies at 0.96. The ray at
// the round brick passes through its box but beside its triangles, which must not count as a hit.
TEST(PartSurfaces, ARayMeetsTheVeryTriangles) {
    const struct {
        const char* name;
        unsigned design;
        Vector3 origin;
        float maxDistance;
        std::optional<float> distance;
        unsigned face = 0;
    } cases[] = {
        {"a knob", 1009, {8, 10, 0}, 100, 10 - 1.12f},
        {"between knobs", 1009, {8.4f, 10, 0.4f}, 100, 10 - 0.96f},
        {"too far", 1009, {8, 10, 0}, 8, {}},
        {"behind the origin", 1009, {8, -1, 0}, 100, {}},
        {"through the box of a round brick", 1401, {8.38f, 10, 0.38f}, 100, {}},
        {"a face for prints", 1205, {8.1f, 10, 0.2f}, 100, 10 - 0.32f, 1},
    };
    for (const auto& c : cases) {
        const RefPointer<Brick> brick = MakeBrick({c.design, 21, {10, 0, 0}});
        const auto hit = HitPart(brick->GetPart(0), {c.origin, Down}, c.maxDistance, GetTestResources());
        ASSERT_EQ(hit.has_value(), c.distance.has_value()) << c.name;
        // Both sides are known to agree here, so an expected miss has nothing more to compare.
        if (!hit)
            continue;
        EXPECT_NEAR(hit->distance, *c.distance, 0.001f) << c.name;
        EXPECT_EQ(hit->face, c.face) << c.name;
    }
}

TEST(PartSurfaces, TheTreeFindsWhatTryingAllTrianglesFinds) {
    SceneResources& resources = GetTestResources();
    const auto& face = *resources.GetGeometries().GetFace(*resources.GetDatabase().GetPrimitive(1901), 0);
    // The generator starts from its fixed default seed, so a failure can be repeated.
    std::minstd_rand random;
    std::uniform_real_distribution<float> any(-1, 7);
    int hits = 0;
    for (int i = 0; i < 300; ++i) {
        // The ray runs from a random point towards another one at height 0. Dividing by the length
        // makes the distances of both searches true lengths.
        const Vector3 origin{any(random), any(random) / 4, any(random)},
            way = Vector3{any(random), 0, any(random)} - origin;
        const Ray ray{origin, way * (1 / way.Length())};
        const auto found = face.triangles.Hit(ray, 100);
        const auto expected = HitTriangles(ray, face.geometry->positions, face.geometry->indices, 100);
        // A miss on both sides compares two default hits, and a miss on one side shows up as a
        // difference.
        EXPECT_EQ(found.value_or(TriangleHit()).distance, expected.value_or(TriangleHit()).distance);
        hits += expected.has_value();
    }
    // If nearly all rays missed, the agreement above would say little.
    EXPECT_GT(hits, 100);
}

TEST(PartSurfaces, AFlexiblePartIsHitWhereItLiesNow) {
    const RefPointer<Brick> hose = MakeBrick({3801});
    const auto& elements = hose->GetPart(0).GetElements();
    Matrix3D lift;
    lift.SetTranslation({0, 0, 5});
    // Bones from 8 on move 5 aside, so of the two tried below, 3 is where it was and 12 is not. A
    // test against the unmoved shape would miss the second.
    for (unsigned bone = 8; bone < elements.Size(); ++bone)
        elements[bone]->SetTransform(lift * elements[bone]->GetTransform());
    for (const unsigned bone : {3, 12}) {
        const Ray ray{elements[bone]->GetWorldSphere().center + Vector3(0, 10, 0), Down};
        const auto hit = HitPart(hose->GetPart(0), ray, 100, GetTestResources());
        ASSERT_TRUE(hit) << bone;
        // Neighbouring bones meet along the hose, so the one next to it is accepted as well.
        EXPECT_NEAR(hit->element->GetBoneIndex(), bone, 1);
    }
}

TEST(MarkerMeshes, TheBoxTurnsWithItsBrick) {
    const RefPointer<Brick> brick = MakeBrick({1009});
    Matrix3D turn;
    turn.SetRotationAboutY(HalfPi);
    brick->GetPart(0).GetElements().Front()->SetTransform(turn);
    // The transform places a unit cube: 1, 1, 1 goes to one corner of the turned box, and the
    // position is where 0, 0, 0 goes. The grown box begins at y -0.025, slightly below the brick's
    // origin.
    EXPECT_TRUE(IsNear(MakeBoundingBoxTransform(*brick).TransformPoint({1, 1, 1}), {1.2f, 1.12f, -2.8f}));
    EXPECT_TRUE(IsNear(MakeBoundingBoxTransform(*brick, BoxSize::Grown).GetPosition(), {-0.425f, -0.025f, 0.425f}));
}
}
