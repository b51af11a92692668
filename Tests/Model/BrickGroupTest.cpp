/*
 * Regroups parts in a small scene and checks where each of them ends up. The fixture lays out
 * three separate bricks and two nested groups, each test moves parts or whole groups about, and
 * TearDown then checks the scene that is left. The tests hold their groups by counting pointers,
 * so a deleted group can still be examined and put back.
 */
#include "Model/BrickGroup.h"
#include "Support/SceneCheck.h"
#include "Support/TestScene.h"

namespace PLOQ {
struct BrickGroupTest : testing::Test {
    TestScene test;
    Scene& scene = *test.scene;
    Part& a = test.AddBrick({2, 2}, {0, 0, 0})->GetPart(0);
    Part& b = test.AddBrick({2, 2}, {2, 0, 0})->GetPart(0);
    Part& c = test.AddBrick({2, 2}, {4, 0, 0})->GetPart(0);
    // `top` holds a and `inner`, which holds b.
    RefPointer<BrickGroup> top = scene.CreateBrickGroup(nullptr, {&a});
    RefPointer<BrickGroup> inner = scene.CreateBrickGroup(top.Get(), {&b});

    void TearDown() override { EXPECT_TRUE(IsSound(scene)); }
};

TEST_F(BrickGroupTest, TakesAndGivesParts) {
    BrickGroup::MovedParts moved;
    top->AdoptParts({&b, &c}, &moved);
    EXPECT_EQ(b.GetGroup(), inner) << "it is in there already";
    EXPECT_EQ(c.GetGroup(), top);
    // Only c is recorded, with a null group because it had none. The two lists match index by
    // index, which lets SetPartGroups undo a move.
    EXPECT_EQ(moved.parts, (BasicArray<RefPointer<Part>>{&c}));
    EXPECT_EQ(moved.groups, (BasicArray<RefPointer<BrickGroup>>{nullptr}));

    moved = {};
    // a is in `top`, not in `inner`, so it is passed over, while b rises to the parent of `inner`.
    inner->ReleaseParts({&a, &b}, &moved);
    EXPECT_EQ(b.GetGroup(), top);
    EXPECT_EQ(moved.groups, (BasicArray<RefPointer<BrickGroup>>{inner}));
    scene.SetPartGroups(moved.parts, moved.groups);
    EXPECT_EQ(b.GetGroup(), inner) << "the way back";
    top->ReleaseParts({&b});
    EXPECT_EQ(b.GetGroup(), nullptr);
}

TEST_F(BrickGroupTest, FormsATree) {
    // `inner` is below `top` here, so this would close a circle and is refused.
    top->SetParent(inner.Get());
    EXPECT_EQ(top->GetParent(), nullptr) << "not below itself";
    inner->SetParent(nullptr);
    EXPECT_EQ(scene.GetGroups(), (BasicArray<RefPointer<BrickGroup>>{top, inner}));
    top->SetParent(inner.Get());
    EXPECT_EQ(scene.GetGroups(), (BasicArray<RefPointer<BrickGroup>>{inner}));
    EXPECT_TRUE(inner->Contains(a));
    EXPECT_FALSE(top->Contains(b));
}

TEST_F(BrickGroupTest, ADeletedGroupLeavesItsContentAndCanComeBack) {
    inner->SetParent(nullptr);
    top->SetParent(inner.Get());
    const RefPointer<BrickGroup> last = scene.CreateBrickGroup(top.Get(), {&c});
    scene.DeleteBrickGroup(*top);
    EXPECT_EQ(a.GetGroup(), inner);
    EXPECT_EQ(last->GetParent(), inner);
    EXPECT_EQ(top->GetScene(), nullptr);
    EXPECT_TRUE(IsSound(scene));

    scene.AddBrickGroup(*top, inner.Get(), {&a}, {last});
    EXPECT_EQ(a.GetGroup(), top);
    EXPECT_EQ(last->GetParent(), top);
    EXPECT_EQ(top->GetParent(), inner);
}
}
