/*
 * Loads sample models and edits them at random, checking after each edit that the scene is sound
 * and after every fifth that saving and loading bring it back. Run picks the edits from a table.
 * Each edit picks its own bricks, parts or bodies and writes down what it does before doing it, so
 * that a failure shows the steps that led to it. Scene, random engine and step list are shared by
 * all edits of a series, so each one works on what the earlier ones have left.
 */
#include "CatalogueScene.h"
#include "Model/PartSelection.h"
#include "Model/StringPullSolverCallback.h"
#include "Support/SceneCheck.h"
#include <algorithm>
#include <random>

// What users do to real models, in random series, with all collisions tested: whatever has become of a model, its file
// brings it back.
namespace PLOQ {
namespace {
using Parts = BasicArray<RefPointer<Part>>;

class EditedSample {
public:
    EditedSample(const String& name, unsigned seed) : random(seed) {
        steps << name.ToUTF8().Data() << ", seed " << seed << ", steps:\n";
        EXPECT_TRUE(test.LoadSample(name));
    }

    void Run(int stepCount) {
        // TurnJoint is listed twice, and so comes up in 2 of 8 picks on average, the others in 1
        // of 8.
        void (EditedSample::* const edits[])() = {&EditedSample::TurnJoint,    &EditedSample::TurnJoint,
                                                  &EditedSample::CarryParts,   &EditedSample::CopyParts,
                                                  &EditedSample::RemoveBricks, &EditedSample::GroupParts,
                                                  &EditedSample::AlignKnobs,   &EditedSample::PullBrick};
        // Stops at the first failure, so that the last step in the list is the one that caused it.
        for (int i = 0; i < stepCount && !testing::Test::HasFailure(); ++i) {
            (this->*edits[Pick(std::size(edits))])();
            EXPECT_TRUE(IsSound(*test.scene)) << steps.str();
            // True for i = 4, 9, 14 and so on: 80 steps make 16 trips through a file.
            if (i % 5 == 4) {
                EXPECT_TRUE(test.ComesBackFromItsFile()) << steps.str();
            }
        }
    }

private:
    // From 0 to count - 1. The count has to be at least 1, since the distribution doesn't allow an
    // upper limit below the lower one. Standard libraries may implement the distribution
    // differently, so a seed need not give the same series with each of them.
    int Pick(std::size_t count) { return std::uniform_int_distribution<int>(0, static_cast<int>(count) - 1)(random); }
    Brick& PickBrick() { return *test.scene->GetBricks()[Pick(test.scene->GetBricks().Size())]; }
    // With their bricks, and perhaps with their groups.
    Parts PickParts(int most) {
        Parts picked, expanded;
        // Makes from 1 to most picks, and the same brick may come up twice. One part is enough, as
        // the expansion below adds the rest of its brick.
        for (int i = Pick(most); i >= 0; --i)
            picked.PushBack(&PickBrick().GetPart(0));
        ExpandPartSelection(picked, expanded, {.wholeBricks = true, .wholeGroups = Pick(2) == 0});
        return expanded;
    }

    // --- The edits ---

    void TurnJoint() {
        PrimitiveElement& element = GetElement(PickBrick());
        const float angle = 0.01f * Pick(314);
        steps << "  turn a joint of a " << element.GetPrimitive().designID << " by " << angle << '\n';
        Scene::Poses before;
        test.scene->GetAllElementPoses(before);
        // Not every element has a joint. Without one nothing is turned, but the step is listed all
        // the same.
        if (const RefPointer<ConnectionManipulator> joint = element.CreateConnectionManipulator())
            joint->TurnHinge(PhysicsSide(Pick(2) == 0), angle);
        UndoPerhaps(before);
    }
    // Of an assembly with joints, if one is found soon.
    const BasicArray<RefPointer<RigidElement>>& PickBodies() {
        // Tries up to ten assemblies and stops at the first with more than one body. If none is
        // found, the last one tried is returned, so callers have to manage with a single body.
        const auto& assemblies = test.scene->GetHingedElements();
        const HingedElement* assembly = nullptr;
        for (int i = 0; i < 10 && (!assembly || assembly->GetRigidElements().Size() == 1); ++i)
            assembly = assemblies[Pick(assemblies.Size())].Get();
        return assembly->GetRigidElements();
    }
    // Half of them are undone, and everything is connected as before then.
    void UndoPerhaps(const Scene::Poses& before) {
        if (Pick(2) == 0)
            return;
        steps << "  undo that\n";
        // Counted after the edit and before the poses are put back: going back may add
        // connections, but not lose any.
        const unsigned connectionCount = test.scene->GetStatistics().primitiveConnections;
        test.scene->ApplyPoses(before);
        EXPECT_GE(test.scene->GetStatistics().primitiveConnections, connectionCount) << steps.str();
    }
    void AlignKnobs() {
        // Index 0 is for the even sides and 1 for the odd ones, as IsOddSide is used as the index.
        // Full fields are left out.
        BasicArray<Scene::Feature> features[2]; // by their sides
        for (const RefPointer<RigidElement>& body : PickBodies())
            for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements())
                for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                    for (const RefPointer<ConnectionField>& field : element->GetFields())
                        if (field->GetFieldType() == ConnectionField::Planar && !field->IsFull())
                            features[field->IsOddSide()].PushBack(
                                GetKnob(*element, field->IsOddSide() ? Face::Top : Face::Bottom));
        // Tries 20 random pairs at most. If none fits, or one side has no free field, this edit
        // does nothing.
        for (int i = 0; i < 20 && !features[0].IsEmpty() && !features[1].IsEmpty(); ++i) {
            const Scene::Feature &a = features[0][Pick(features[0].Size())], &b = features[1][Pick(features[1].Size())];
            // Two features on the same body can't move towards each other.
            if (a.element->GetRigidElement() == b.element->GetRigidElement() ||
                !a.field->CanConnectCells(a.cell, *b.field, b.cell))
                continue;
            steps << "  align a " << a.element->GetPrimitive().designID << " with a "
                  << b.element->GetPrimitive().designID << '\n';
            // Align has expectations of its own that know nothing of the steps. This adds the list
            // to their messages.
            SCOPED_TRACE(steps.str());
            // The result is ignored, as a goal out of reach is fine here. What fails the test is a
            // torn joint.
            test.Align(a, b);
            return;
        }
    }
    void PullBrick() {
        Scene::Poses before;
        test.scene->GetAllElementPoses(before);
        const auto& bodies = PickBodies();
        RigidElement& body = *bodies[Pick(bodies.Size())];
        // All that is small follows it.
        BasicArray<RigidElement*> moved;
        for (const RefPointer<RigidElement>& other : bodies)
            if (other->GetBoundingSphere().radius < 3)
                moved.PushBack(other.Get());
        // From -4 to 4 on each axis, so the pull may also be none at all.
        const Vector3 way(Pick(9) - 4, Pick(9) - 4, Pick(9) - 4);
        const int stepCount = Pick(30);
        steps << "  pull a body by " << way << " for " << stepCount << " steps\n";
        const RefPointer<StringPullSolverCallback> pull = test.scene->CreateStringPullSolverCallback();
        // The shift is multiplied from the left, so it goes along the axes of the scene, however
        // the body is turned.
        pull->CreateAnchor(body, {}, body.GetTransform(), moved)->SetTargetTransform(At(way) * body.GetTransform());
        for (int i = 0; i < stepCount; ++i)
            test.scene->StepSolver(0.1f);
        // The solver is ended before the poses may be put back.
        test.scene->EndSolver(false);
        UndoPerhaps(before);
    }
    // Beside all that is there.
    void PutDown(Scene& carried) {
        Matrix3D place;
        const BoundingBox all = test.scene->GetBoundingBox(Element::Bounds::Exact),
                          own = carried.GetBoundingBox(Element::Bounds::Exact);
        // What is carried can be as wide as all: always to the same side, places would soon be too far for floats.
        const Vector3 size = all.Size();
        // The axis along which the scene is smallest: for a size of (10, 3, 8) that is 1.
        const auto axis = std::min_element(size.Data(), size.Data() + 3) - size.Data();
        Vector3 way;
        // Leaves a gap of 1 between the two boxes. If the scene ends at 3 and what is carried
        // begins at -2, it moves by 6 and then begins at 4.
        way.Data()[axis] = all.maximum.Data()[axis] - own.minimum.Data()[axis] + 1;
        place.SetPosition(way);
        Placement placement;
        EXPECT_TRUE(test.scene->CanConnectScene(carried, place, placement)) << steps.str();
        test.scene->MergeScene(carried, placement);
    }
    void CarryParts() {
        const Parts parts = PickParts(4);
        steps << "  carry " << parts.Size() << " parts\n";
        // Taken before the parts leave the scene. Whether they are put down elsewhere or back in
        // their former place, the number has to be the same in the end.
        const unsigned before = test.scene->GetPrimitiveElements().Size();
        const RefPointer<Scene> carried = test.brickConnect->NewScene();
        EXPECT_TRUE(test.scene->MovePartsTo(parts, *carried)) << steps.str();
        if (Pick(2) == 0)
            PutDown(*carried);
        else
            test.scene->MergeScene(*carried, test.scene->FindFormerPlacement(*carried));
        EXPECT_EQ(test.scene->GetPrimitiveElements().Size(), before) << steps.str();
    }
    void CopyParts() {
        const Parts parts = PickParts(4);
        steps << "  copy " << parts.Size() << " parts\n";
        const RefPointer<Scene> carried = test.brickConnect->NewScene();
        SceneCopyMap copies;
        test.scene->CopyPartsTo(parts, *carried, copies, Scene::CopyGroups::Yes, 0);
        // The map has to hold one copy for each part that was asked for.
        EXPECT_EQ(copies.parts.Size(), parts.Size()) << steps.str();
        PutDown(*carried);
    }
    void RemoveBricks() {
        // These references keep the bricks alive after they are deleted from the scene, so that
        // they can be inserted again.
        BasicArray<RefPointer<Brick>> removed;
        for (int i = Pick(4); i >= 0; --i)
            removed.PushBack(&PickBrick());
        const bool isUndone = Pick(2) == 0;
        steps << "  remove " << removed.Size() << " bricks" << (isUndone ? ", and put them back\n" : "\n");
        test.scene->DeleteBricks(removed);
        if (isUndone)
            test.scene->InsertBricks(removed);
    }
    void GroupParts() {
        const Parts parts = PickParts(4);
        steps << "  group " << parts.Size() << " parts\n";
        test.scene->CreateBrickGroup(nullptr, parts);
    }

    std::mt19937 random;
    std::ostringstream steps;
    CatalogueScene test;
};
}

// Three seeds for each model make nine series of 80 edits, each on a freshly loaded scene. After a
// failure no further series is started.
TEST(EditedSamples, ComeBackFromTheirFiles) {
    for (const String name : {"House", "Crane", "Car"})
        for (unsigned seed = 1; seed <= 3 && !HasFailure(); ++seed)
            EditedSample(name, seed).Run(80);
}
}
