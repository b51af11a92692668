/*
 * Throws random boxes and joints together and puts them through the ways of moving them: turning
 * single joints, pulling two ends together, and dragging by two anchors. RandomAssembly builds the
 * boxes first and then the joints at their places, so every joint starts closed. After each kind
 * of move the test asks IsSound, and where a move was refused or failed it also compares all
 * places with those taken before. The moves draw from the same generator as the assembly, so a
 * seed fixes the whole course of a round.
 */
#include "JointedBricks.h"
#include "Physics/AnchorPhysicsSolver.h"
#include <random>

namespace PLOQ {
namespace {
// Boxes anywhere, with joints of all kinds between them: some hang on each other, some make loops that contradict
// themselves, and many are in each other's way.
struct RandomAssembly : JointedBricks {
    // Every random choice comes from here, so one more draw anywhere changes all that follow for
    // the same seed.
    std::mt19937 random;
    std::vector<RefPointer<PhysicsConnection>> joints;

    explicit RandomAssembly(int seed) : random(seed) {
        // Two to nine boxes. At least two are needed, because Pick(count - 1) divides by its
        // argument.
        const int count = 2 + Pick(8);
        for (int i = 0; i < count; ++i)
            Add(MakeBox({Roll(0.05f, 0.5f), Roll(0.05f, 0.5f), Roll(0.05f, 0.5f)}),
                At(GetVector(6), GetDirection(), Roll(-Pi, Pi)));
        scene->BeginUpdate();
        // Each box is joined to an earlier one, so all of them hang together and the first count -
        // 1 joints form a tree.
        for (int i = 1; i < count; ++i)
            Join(Pick(i), i);
        // Up to three more joints from box 0 to another one, never to itself. These close loops.
        for (int loops = Pick(4); loops > 0; --loops)
            Join(0, 1 + Pick(count - 1));
        scene->EndUpdate();
    }

    float Roll(float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); }
    int Pick(int count) { return static_cast<int>(random() % count); }
    Vector3 GetVector(float reach) { return {Roll(-reach, reach), Roll(-reach, reach), Roll(-reach, reach)}; }
    Vector3 GetDirection() {
        // The last part is at least 0.1, so the length is never zero and the vector can be
        // normalised.
        Vector3 direction(Roll(-1, 1), Roll(-1, 1), Roll(0.1f, 1));
        direction.Normalize();
        return direction;
    }

    // Half way between the two, as they stand.
    void Join(int a, int b) {
        const Vector3 axis = GetDirection(), middle = (GetPlace(a).GetPosition() + GetPlace(b).GetPosition()) * 0.5f;
        Vector3 reference = Vector3::AnyPerpendicular(axis);
        reference.Normalize();
        const auto end = [&](int index) {
            Matrix3D back;
            // An end is given in the space of its element. Taking the shared axis and middle back
            // through the inverse makes both ends coincide where the boxes stand now.
            EXPECT_TRUE(back.Invert(GetPlace(index)));
            return PhysicsJointEnd{Get(index), back.TransformVector(axis), back.TransformVector(reference),
                                   back.TransformPoint(middle)};
        };
        // The values 4 and 5 both give a hinge, so about a third of the joints are hinges.
        switch (Pick(6)) {
        case 0: joints.push_back(physics->CreateBallConnection(end(a), end(b))); break;
        case 1: joints.push_back(physics->CreateSliderConnection(end(a), end(b))); break;
        case 2: joints.push_back(physics->CreateSlideHingeConnection(end(a), end(b))); break;
        case 3: joints.push_back(physics->CreateFreeConnection(Get(a), Get(b))); break;
        default: hinges.push_back(physics->CreateHingeConnection(end(a), end(b))); joints.push_back(hinges.back());
        }
        ConnectionField::Attributes attributes;
        // Each spring and each bound is switched on one time in four. The lower bounds are never
        // above 0 and the upper ones never below it, so the starting position lies within them.
        attributes.hasAngularSpring = Pick(4) == 0;
        attributes.hasAngularBounds = Pick(4) == 0;
        attributes.hasLinearSpring = Pick(4) == 0;
        attributes.hasLinearBounds = Pick(4) == 0;
        attributes.angularStiffness = Roll(0, 5);
        attributes.linearStiffness = Roll(0, 5);
        attributes.lowerAngularBound = Roll(-3, 0);
        attributes.upperAngularBound = Roll(0, 3);
        attributes.lowerLinearBound = -1;
        attributes.upperLinearBound = 1;
        joints.back()->AddAttributes(attributes);
    }

    // Nobody has flown away, and no hinge gapes.
    bool IsSound() {
        const std::vector<Matrix3D> places = GetPlaces();
        return GetGap() < 0.031f && std::all_of(
                                        places.begin(), places.end(),
                                        [](const Matrix3D& place) {
                                            // A place that is not a number fails too, because
                                            // comparisons with NAN are false. The length of the x
                                            // axis shows whether a transform has been stretched.
                                            return place.GetPosition().Length() < 1000 &&
                                                   Abs(place.GetAxisX().Length() - 1) < 0.001f;
                                        });
    }
};
}

TEST(RandomAssemblies, SolversMoveThemSoundlyOrNotAtAll) {
    int turned = 0, refused = 0;
    for (int seed = 0; seed < 25; ++seed) {
        SCOPED_TRACE(seed);
        RandomAssembly assembly(seed);
        const int count = static_cast<int>(assembly.rigids.size());
        const auto pick = [&] { return assembly.Pick(count); };
        for (int i = 0; i < 20; ++i) {
            // Picks from the first count - 1 joints, which are those of the tree; the extra ones
            // are never turned directly.
            PhysicsConnection* joint = assembly.joints[assembly.Pick(count - 1)].Get();
            const PhysicsSide side = assembly.Pick(2) == 0 ? PhysicsSide::A : PhysicsSide::B;
            const std::vector<Matrix3D> before = assembly.GetPlaces();
            bool accepted = false;
            if (const auto hinge = QueryFor<PhysicsHingeConnection>(joint))
                accepted = hinge->Change(side, assembly.Roll(-1, 1));
            else if (const auto ball = QueryFor<PhysicsBallConnection>(joint))
                accepted = ball->Rotate(side, assembly.Roll(-1, 1), assembly.GetDirection());
            // Sliders and free connections are neither hinge nor ball, so they count as refused
            // without having been tried.
            ++(accepted ? turned : refused);
            // A refusal must leave every box where it was.
            ASSERT_TRUE(accepted || assembly.IsUnmoved(before));
            ASSERT_TRUE(assembly.IsSound());
        }

        const std::vector<Matrix3D> before = assembly.GetPlaces();
        assembly.scene->MoveTogether(assembly.GetEnd(0, assembly.GetVector(1)),
                                     assembly.GetEnd(count - 1, assembly.GetVector(1)), nullptr, nullptr, 0, nullptr);
        PhysicsScene::StepResult result = PhysicsScene::Running;
        // The limit keeps a solver that never settles from hanging the test; the check below then
        // reports it as still running.
        for (int i = 0; i < 10000 && result == PhysicsScene::Running; ++i)
            result = assembly.scene->StepSolver(1);
        ASSERT_NE(result, PhysicsScene::Running);
        ASSERT_TRUE(result == PhysicsScene::Succeeded || assembly.IsUnmoved(before));
        ASSERT_TRUE(assembly.IsSound());

        const auto solver = assembly.scene->CreateAnchorSolver(nullptr);
        std::vector<PhysicsRigidElement*> all;
        for (const auto& rigid : assembly.rigids)
            all.push_back(rigid.Get());
        for (int hands = 0; hands < 2; ++hands) {
            // Two anchors pull at random boxes towards unrelated targets, so they will often work
            // against each other.
            const auto anchor = solver->CreateAnchor(all[pick()], {}, {}, count, all.data());
            anchor->SetTargetTransform(At(assembly.GetVector(20)));
            anchor->SetBallJoint({}, assembly.GetVector(10));
        }
        for (int i = 0; i < 50; ++i)
            assembly.scene->StepSolver(1);
        // Somebody takes a brick away, or ends it properly.
        if (assembly.Pick(2) == 0) {
            // The brick goes while the solver still runs, and the assembly is then torn down
            // without ending it.
            assembly.rigids[pick()] = nullptr;
            continue;
        }
        assembly.scene->EndSolver(true);
        ASSERT_TRUE(assembly.IsSound());
    }
    // Out of 25 times 20 attempts both outcomes must be frequent, or the checks above would have
    // proved little.
    EXPECT_GT(turned, 50);
    EXPECT_GT(refused, 100);
}
}
