/*
 * Checks how controls behave as a tree: the order of their events, their places among siblings,
 * refused moves, lifetimes, conversion of points, augmentations and anchors. Make puts a control
 * under the root unless a parent is given, whereas `new Control(manager)` with an empty Create
 * leaves it outside, which the tests of entering the tree need. The tree does not keep its
 * controls alive; the RefPointers in the tests do, so setting one to null is how a test ends a
 * control. The expected numbers rest on a root of 1024 x 768 until ResizeWindow is called.
 */
#include "EventLog.h"
#include "Support/IsNear.h"
#include "Support/UI/ControlTest.h"
#include "UI/ControlAugmentation.h"

namespace PLOQ {
using ControlTree = ControlTest;
using Anchors = ControlTest;

TEST_F(ControlTree, StatesFollowTheWayIntoTheTreeAndOut) {
    const RefPointer<Control> panel(new Control(manager));
    panel->Create({});
    const auto child = Make({.parent = panel.Get()});
    EXPECT_FALSE(child->IsEffectivelyVisible());
    EventLog log;
    log.Watch(*panel, "p");
    log.Watch(*child, "c");

    panel->SetParent(&root);
    // On the way in, each kind of event runs through parent and child before the next kind begins,
    // and the change of parent is reported last. The way out takes the kinds in reverse, but still
    // the parent before the child.
    EXPECT_EQ(log.Take(), "p.Attached c.Attached p.Activate c.Activate p.Enabled c.Enabled p.Shown c.Shown p.Parent");
    child->SetVisible(false);
    panel->SetVisible(false);
    // Under a hidden panel this changes the child's own flag without an event. The child's Shown
    // comes when the panel is shown again.
    child->SetVisible(true);
    panel->SetVisible(true);
    EXPECT_EQ(log.Take(), "c.Hidden p.Hidden p.Shown c.Shown");
    panel->SetParent(nullptr);
    EXPECT_EQ(log.Take(),
              "p.Hidden c.Hidden p.Disabled c.Disabled p.Deactivate c.Deactivate p.Detached c.Detached p.Parent");
}

TEST_F(ControlTree, SiblingsTakeTheirPlacesAndNonsenseIsRefused) {
    // Without `after` a control goes to the end; with its parent as `after` it goes to the front.
    // So `lowest` gets in before a, and c slips in between a and b.
    const auto a = Make(), b = Make(), lowest = Make({.parent = &root, .after = &root}), c = Make({.after = a.Get()});
    EXPECT_EQ(root.GetChildren(), (BasicArray<Control*>{lowest.Get(), a.Get(), c.Get(), b.Get()}));
    // A null sibling means the end of the list, and the parent itself means the front, as in Make.
    a->MoveAfter(nullptr);
    b->MoveAfter(&root);
    EXPECT_EQ(root.GetChildren(), (BasicArray<Control*>{b.Get(), lowest.Get(), c.Get(), a.Get()}));

    const auto inner = Make({.parent = a.Get()});
    // Refused in turn: a parent that is the control's own child, a sibling with another parent, a
    // sibling that is no child of the new parent, and any move or resize of the root.
    EXPECT_FALSE(a->SetParent(inner.Get()));
    EXPECT_FALSE(a->MoveAfter(inner.Get()));
    EXPECT_FALSE(inner->SetParent(b.Get(), c.Get()));
    EXPECT_FALSE(root.SetParent(nullptr));
    EXPECT_FALSE(root.SetSize({5, 5}));
    EXPECT_EQ(inner->GetParent(), a.Get());
    EXPECT_EQ(a->GetParent(), &root);
}

TEST_F(ControlTree, ARefusedActivationLeavesTheControlOutside) {
    struct : ControlObserver {
        bool OnActivate(Control&) override { return false; }
    } refuser;
    const RefPointer<Control> panel(new Control(manager));
    panel->Create({});
    const auto child = Make({.parent = panel.Get()});
    refuser.AddSubject(child.Get());
    EXPECT_FALSE(panel->SetParent(&root));
    // The child refuses after the panel has begun to enter, so the whole step must be undone, for
    // the panel as well as for the child.
    EXPECT_FALSE(panel->GetParent() || panel->IsEffectivelyActive() || child->IsAttached());
}

TEST_F(ControlTree, AControlMayBuildItselfInItsConstructor) {
    struct Panel : Control {
        // No RefPointer holds the panel until `new` returns. What Create and the child do with
        // `this` in the meantime must not end it.
        explicit Panel(Control& above) : Control(above.GetManager()), child(new Control(GetManager())) {
            child->Create({.parent = this});
            // The child is anchored while the panel still has no size and takes on 30 x 20 when
            // the panel's own Create sets it.
            child->SetFillAnchors();
            Create({.parent = &above, .rectangle = {0, 0, 30, 20}, .takesFocus = true});
        }
        RefPointer<Control> child;
    };
    RefPointer<Panel> panel(new Panel(root));
    EXPECT_EQ(panel->child->GetSize(), Vector2(30, 20));
    WeakControl weak;
    weak = panel.Get();
    // This was the last reference. The root's list, the focus and the weak pointer must each let
    // go of the panel without having kept it alive.
    panel = nullptr;
    EXPECT_TRUE(root.GetChildren().IsEmpty() && !manager.GetFocusControl() && !weak.Get());
}

TEST_F(ControlTree, PointsPassThroughScales) {
    const auto outer = Make({.rectangle = {100, 50, 110, 60}});
    // The scale works from the upper left corner: outer covers 100 to 120 across and 50 to 70
    // down. Inner begins at 100 + 2 * 5 = 110 and is 10 x 10 on the root, and its point (1, 1)
    // lies at (6, 1) in outer and at (112, 52) on the root.
    outer->SetScale({2, 2});
    const auto inner = Make({.parent = outer.Get(), .rectangle = {5, 0, 10, 5}, .isHitWithoutMask = true});
    EXPECT_EQ(outer->ToLocalPoint({115, 50}), Vector2(7.5f, 0));
    EXPECT_EQ(inner->ToRootPoint({1, 1}), Vector2(112, 52));
    EXPECT_EQ(inner->ConvertPoint(outer.Get(), {1, 1}), Vector2(6, 1));
    EXPECT_EQ(manager.ControlAt({119, 59}), inner.Get());
    // Right and lower edges do not belong to a control, so 120 and 60 miss. The third point lies
    // in outer, which was not made to be hit without a mask.
    for (const Vector2 miss : {Vector2(120, 55), Vector2(115, 60), Vector2(109, 55)})
        EXPECT_EQ(manager.ControlAt(miss), nullptr) << miss;
}

TEST_F(ControlTree, AnAugmentationHasOneControlAndOneName) {
    auto a = Make(), b = Make();
    const RefPointer<ControlAugmentationControlObserver> first(new ControlAugmentationControlObserver);
    const RefPointer<ControlAugmentation> second(new ControlAugmentation);
    ASSERT_TRUE(first->Attach(*a, "x") && second->Attach(*b, "x"));
    // The name is taken on a, so the call fails and leaves `second` where it was, on b.
    EXPECT_FALSE(second->Attach(*a, "x"));
    EXPECT_EQ(b->GetAugmentation("x"), second.Get());

    // Attaching elsewhere moves the augmentation: it leaves a, and its list of subjects follows.
    EXPECT_TRUE(first->Attach(*b, "y"));
    EXPECT_EQ(a->GetAugmentation("x"), nullptr);
    EXPECT_EQ(first->GetSubjects(), BasicArray<Control*>{b.Get()});
    b = nullptr;
    EXPECT_FALSE(first->GetControl() || second->GetControl());
}

TEST_F(Anchors, GeometryIsRoundedAndLimited) {
    const auto control = Make();
    // Halves are rounded upwards, also below zero: 2.5 becomes 3 and -2.5 becomes -2.
    control->SetGeometry({2.5f, -2.5f}, {10.5f, 10.4f});
    EXPECT_EQ(control->GetRect(), Rect({3, -2}, 11, 10));
    // New limits act on the present size at once: 11 x 10 becomes 60 x 8.
    EXPECT_TRUE(control->SetMinSize({60, 0}) && control->SetMaxSize({40000, 8}));
    EXPECT_EQ(control->GetSize(), Vector2(60, 8));
    // Refused are a maximum below the minimum, a maximum that is far too large, a minimum above
    // the maximum, a negative size and a scale of zero.
    EXPECT_FALSE(control->SetMaxSize({59, 8}) || control->SetMaxSize({4e7f, 8}) || control->SetMinSize({0, 9}) ||
                 control->SetMinSize({-1, 0}) || control->SetScale({0, 1}));
    control->SetPosition({2000, -5});
    control->ConstrainToParent();
    // 1024 - 60 = 964 is the last place where the whole width fits.
    EXPECT_EQ(control->GetPosition(), Vector2(964, 0));
}

TEST_F(Anchors, FollowTheWindowAndANewParent) {
    const auto panel = Make(), corner = Make({.parent = panel.Get(), .rectangle = {0, 0, 20, 10}});
    // An offset is taken away from the edge that is followed. -5 puts the left edge at 5, and 5
    // puts the right one at 800 - 5 = 795.
    panel->SetFillAnchors(-5, 5, -10, 10);
    corner->SetAnchor(AnchorPoint::BottomRight, AnchorPoint::BottomRight, {2, 0});
    ResizeWindow({800, 600});
    EXPECT_EQ(panel->GetRect(), Rect(5, 10, 795, 590));
    EXPECT_EQ(corner->GetRect(), Rect(768, 570, 788, 580));
    corner->SetParent(&root);
    // An anchor without a named target follows whatever parent the control has now: 800 - 2 - 20 =
    // 778 and 600 - 10 = 590.
    EXPECT_EQ(corner->GetPosition(), Vector2(778, 590));
}

TEST_F(Anchors, ReachAcrossTheTreeUntilTheOtherEndGoes) {
    const auto left = Make({.rectangle = {10, 0, 110, 100}}), right = Make({.rectangle = {200, 0, 300, 100}});
    left->SetScale({2, 1});
    right->SetScale({0.5f, 1});
    auto target = Make({.parent = left.Get(), .rectangle = {5, 7, 25, 17}});
    const auto follower = Make({.parent = right.Get(), .rectangle = {0, 0, 8, 8}});
    follower->SetAnchor(AnchorPoint::TopLeft, AnchorPoint::BottomRight, {}, target.Get());
    // The target's corner (25, 17) lies at 10 + 2 * 25 = 60 on the root. The follower meets it
    // there although its own parent has another scale, and still does after both parents have
    // moved.
    EXPECT_EQ(follower->GetRootPosition(), Vector2(60, 17));
    left->SetPosition({20, 3});
    right->SetPosition({100, 50});
    EXPECT_EQ(follower->GetRootPosition(), Vector2(70, 20));

    target = nullptr;
    // The anchor goes with its target, and from then on SetPosition has its effect again.
    EXPECT_FALSE(follower->GetAnchor(AnchorSlot::FirstX).IsSet());
    follower->SetPosition({1, 1});
    EXPECT_EQ(follower->GetPosition(), Vector2(1, 1));
}

TEST_F(Anchors, ThatMakeNoSenseDoNoHarm) {
    const auto a = Make({.rectangle = {0, 0, 10, 10}}), b = Make({.rectangle = {0, 0, 10, 10}});
    // Both anchors claim the same edge. The first one wins, at 1024 / 2 = 512, and the width stays
    // 10.
    a->SetAxisAnchors(Axis::X, AnchorDescription::Between(AnchorEdge::Start, AnchorEdge::Center),
                      AnchorDescription::Between(AnchorEdge::Start, AnchorEdge::End));
    EXPECT_EQ(a->GetRect(), Rect(512, 0, 522, 10));
    // Each below the other.
    a->SetAxisAnchor(Axis::Y, AnchorEdge::Start, AnchorEdge::End, 0, b.Get());
    b->SetAxisAnchor(Axis::Y, AnchorEdge::Start, AnchorEdge::End, 0, a.Get());
    // No place satisfies both anchors; what counts is that following them ends and does not push
    // the controls ever further down.
    EXPECT_LT(a->GetPosition().y, 1000);
}

TEST_F(Anchors, FittingKeepsChildrenInTheirPlaces) {
    // On the root the child covers 95 to 140 across and 102 to 130 down. Fitting takes over these
    // edges for the chosen sides; growing moves an edge outwards only, so top and bottom stay at
    // 100 and 150.
    const struct {
        const char* name;
        void (Control::*fit)(unsigned);
        unsigned sides;
        Rect expected;
    } cases[] = {
        {"fit", &Control::FitToChildren, AllSides, {95, 102, 140, 130}},
        {"fit two sides", &Control::FitToChildren, RightSide | TopSide, {100, 102, 140, 150}},
        {"grow", &Control::GrowToChildren, AllSides, {95, 100, 140, 150}},
    };
    for (const auto& c : cases) {
        const auto panel = Make({.rectangle = {100, 100, 120, 150}});
        const auto child = Make({.parent = panel.Get(), .rectangle = {-5, 2, 40, 30}});
        (*panel.*c.fit)(c.sides);
        EXPECT_EQ(panel->GetRect(), c.expected) << c.name;
        // When the panel's corner moves, the child's own position must change the other way to
        // keep it in place.
        EXPECT_EQ(child->GetRootPosition(), Vector2(95, 102)) << c.name;
    }
}
}
