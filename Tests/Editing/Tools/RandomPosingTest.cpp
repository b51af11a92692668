/*
 * Plays the posing and building tools at random and checks that no model comes out broken. The
 * first test clicks, drags and presses keys without aim on samples, then undoes everything and
 * compares with the start. The second runs sittings, which draw weighted gestures; after each one
 * the current tool is put away, the places are compared to see if anything moved, and a changed
 * model has to come back from its saved text. Random choices come from one generator that is
 * seeded first, so a seed replays its run as long as the draws keep their number and order.
 */
#include "Editing/Tools/ClickPullTool.h"
#include "Editing/Tools/CloneTool.h"
#include "Editing/Tools/ConnectedSelectionTool.h"
#include "Editing/Tools/DeleteTool.h"
#include "Editing/Tools/HideTool.h"
#include "Editing/Tools/HingeAlignTool.h"
#include "Editing/Tools/HingeTool.h"
#include "Editing/Tools/MoveTool.h"
#include "Editing/Tools/StringPullTool.h"
#include "Foundation/Rotation.h"
#include "Support/Editing/SceneState.h"
#include "Support/FileCheck.h"
#include "Support/SceneCheck.h"
#include "Support/Tools/TestPosing.h"
#include <fstream>
#include <random>

namespace PLOQ {
namespace {
class RandomPosing : public TestPosing {
public:
    RandomPosing() {
        EXPECT_TRUE(hinge->Initialise(manager, sceneManager) && align->Initialise(manager.GetRender()) &&
                    move->Initialise() && stringPull->Initialise(manager.GetRender()) &&
                    clickPull->Initialise(sceneManager));
        PassTime(0);
    }

    std::mt19937 random;
    const RefPointer<HingeTool> hinge{new HingeTool};
    const RefPointer<HingeAlignTool> align{new HingeAlignTool};
    const RefPointer<MoveTool> move{new MoveTool(sceneManager)};
    const RefPointer<StringPullTool> stringPull{new StringPullTool};
    const RefPointer<ClickPullTool> clickPull{new ClickPullTool};
};
}

// --- Clicks and keys without a plan ---

class RandomPosingTest : public testing::Test, public RandomPosing {
public:
    // The pixel comes from an element's centre, which may be hidden or out of view, so a click
    // there can land on something else. At least one element is needed, as their number is the
    // divisor.
    Vector2 ChoosePixel() {
        const auto& elements = scene.GetPrimitiveElements();
        return RoundToPixel(ToScreen(elements[random() % elements.Size()]->GetWorldSphere().center));
    }
    // From -3 to 3 in steps of 0.1: a remainder of 45 gives 1.5.
    float ChooseWay() { return static_cast<float>(random() % 61) / 10 - 3; }

    // Of twelve equal chances, four click, two each press a key, drag and move a handle, and one
    // chooses a tool. The last one undoes or redoes in just a quarter of its turns. A handle is
    // dragged when there is one, and otherwise the turn goes by.
    void DoAnything() {
        BrickConnectSceneControlTool* const tools[] = {hinge.Get(), align.Get(), move.Get(), stringPull.Get(),
                                                       clickPull.Get()};
        const Key keys[] = {Key::Left, Key::Right, Key::Tab, Key::Delete};
        const Vector2 pixel = ChoosePixel();
        // Braces evaluate from left to right, so the three draws keep their order with any
        // compiler; function arguments would not.
        const Vector3 way{ChooseWay(), ChooseWay(), ChooseWay()};
        switch (random() % 12) {
        case 0: sceneManager.SetCurrentTool(tools[random() % 5]); break;
        case 1:
        case 2: PressKey(keys[random() % 4]); break;
        case 3:
        case 4: Drag(pixel, pixel + RoundToPixel({way.x * 10, way.y * 10})); break;
        case 5:
        case 6:
            if (move->IsMoving() || stringPull->IsPulling())
                DragHandle(move->IsMoving() ? move->GetHandle() : stringPull->GetHandle(0), random() % 3, way);
            break;
        case 7:
            if (random() % 4 == 0)
                random() % 3 ? history->Undo() : history->Redo();
            break;
        default: Click(pixel);
        }
        for (int i = 0; i < 3; ++i)
            PassTime(20);
    }
};

TEST_F(RandomPosingTest, WhateverIsDoneToTheSamplesCanBeUndone) {
    for (const char* name : {"Crane", "House"})
        for (int seed = 1; seed <= 3; ++seed) {
            SCOPED_TRACE(testing::Message() << name << ", seed " << seed);
            random.seed(seed);
            OpenSample(name);
            const SceneState before(scene);
            for (int i = 0; i < 300; ++i)
                DoAnything();
            // Ends whatever gesture is still going on, so that nothing is half done when the
            // checks and the undoing begin.
            sceneManager.SetCurrentTool(nullptr);
            EXPECT_FALSE(manager.GetModalControl());
            EXPECT_TRUE(IsSound(scene));
            EXPECT_TRUE(history->CanUndo());
            while (history->CanUndo())
                history->Undo();
            EXPECT_TRUE(before.Matches(scene));
        }
}

// --- Sittings ---

namespace {
// Somebody who builds for a while with all the tools, on a sample or on a heap with figures, strings and wires. A step
// is one whole gesture; after each, the model is saved and opened. The seed decides everything.
class Sitting : public RandomPosing {
public:
    // A remainder of 0 to 2 opens a sample and 3 to 5 builds the heap: seed 7 leaves 1 and opens
    // the Crane, seed 10 leaves 4 and gets the heap.
    explicit Sitting(unsigned newSeed) : seed(newSeed) {
        random.seed(seed);
        hinge->GetPanel().SetTextInputControl(0, angleField.Get());
        sceneManager.GetDatabase().GetDesignIDs(designs);
        const char* const samples[] = {"House", "Crane", "Car"};
        const unsigned start = seed % 6;
        story << "Sitting " << seed << " on " << (start < 3 ? samples[start] : "a heap") << ":\n";
        if (start < 3) {
            OpenSample(samples[start]);
        } else {
            Put(Ground, {});
            Put(Figure, {4.4f, 1.92f, 4});
            Put(Cord, {1.6f, 0.16f, 7.2f});
            // A plate on one knob, which can swing onto another.
            Put(1207, {8, 0.16f, 1.6f});
            Put(1104, {8.4f, 0.48f, 1.6f});
            Put(1207, {8, 0.16f, 4});
        }
        // From this number on, TakeBrick deletes instead, so that taking doesn't pile up bricks
        // without end: a start with six bricks has its limit at 26.
        enoughBricks = scene.GetBricks().Size() + 20;
    }

    // Counts for each gesture how often it has brought, taken or moved something.
    void Run(unsigned stepCount, std::map<std::string, unsigned>& hits) {
        // The shares add up to 47, so a turn comes in 12 of 47 steps, about 15 of 60. A new entry,
        // another share or another order changes what a given seed does.
        static const struct {
            const char* name;
            int share;
            void (Sitting::*make)();
        } gestures[] = {
            {"take", 10, &Sitting::TakeBrick},     {"turn", 12, &Sitting::TurnJoints},
            {"lift", 5, &Sitting::Lift},           {"clone", 2, &Sitting::Clone},
            {"move", 2, &Sitting::Move},           {"pull", 2, &Sitting::PullByHandles},
            {"plug", 2, &Sitting::PullToKnob},     {"align", 2, &Sitting::Align},
            {"delete", 3, &Sitting::Delete},       {"hide", 1, &Sitting::HideOrShow},
            {"undo", 3, &Sitting::Undo},           {"redo", 2, &Sitting::Redo},
            {"reopen", 1, &Sitting::GoOnFromFile},
        };
        std::vector<int> shares;
        for (const auto& gesture : gestures)
            shares.push_back(gesture.share);
        // The standard leaves open how a distribution uses its generator, so a seed may play
        // differently with another standard library.
        std::discrete_distribution choose(shares.begin(), shares.end());
        for (unsigned step = 1; step <= stepCount; ++step) {
            const auto& gesture = gestures[choose(random)];
            story << "  " << step << ' ' << gesture.name;
            // The choosing in the gestures takes remainders by the number of bricks, which must
            // not be zero. This comes before the places are added up, so the new ground isn't
            // counted as a hit.
            if (control->IsSceneEmpty())
                Put(Ground, {});
            const Vector3 before = AddUpPlaces();
            (this->*gesture.make)();
            sceneManager.SetCurrentTool(nullptr);
            hits[gesture.name] += !AddUpPlaces().AlmostEqual(before, 0.05f);
            story << '\n';
            // Ends this sitting at the first failure, and the caller goes on with the next. The
            // story and the model file are made on failure alone, since the message isn't
            // evaluated otherwise.
            ASSERT_TRUE(Survives(step)) << story.str() << KeepModel();
        }
    }

private:
    static constexpr unsigned Figure = 9031;

    testing::AssertionResult Survives(unsigned step) {
        // The full check runs at steps 20, 40, 60 and so on. It has to come before the comparison
        // below, which ends the function early when nothing has changed.
        if (step % 20 == 0)
            if (testing::AssertionResult sound = IsSound(scene); !sound)
                return sound;
        const AString text = SaveModelText(scene);
        // The exchange stores the new text and hands back the old one, so this compares with the
        // step before. An unchanged model has passed the rest already, as a failure would have
        // ended the sitting.
        if (text == std::exchange(lastText, text))
            return testing::AssertionSuccess();
        for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements())
            if (!IsRotation(element->GetWorldTransform(), 2e-5f))
                return testing::AssertionFailure() << "a " << element->GetPrimitive().designID << " is distorted";
        // Starting from the first part, the expansion has to reach as many parts as the brick has;
        // a smaller number means that some no longer hang on it.
        for (const RefPointer<Brick>& brick : scene.GetBricks()) {
            SceneEdits::Parts lifted;
            ExpandPartSelection({&brick->GetPart(0)}, lifted, {.wholeBricks = true, .honourSeparateDesigns = true});
            if (lifted.Size() != brick->GetPartCount())
                return testing::AssertionFailure() << "a " << brick->GetDesignID() << " has fallen apart";
        }
        return ComesBackFromItsFile(scene, text, sceneManager.GetDatabase());
    }
    Vector3 AddUpPlaces() const {
        Vector3 sum;
        // An off-centre point shows turns as well as shifts: a quarter turn about y takes (1, 2,
        // 3) to (3, 2, -1), while the origin would stay where it is.
        for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements())
            sum += element->GetWorldTransform().TransformPoint({1, 2, 3});
        return sum;
    }
    // For whoever wants to look at it in the program.
    std::string KeepModel() const {
        const std::string path = BUILD_FOLDER "/Tests/Sitting" + std::to_string(seed) + ".qbfml";
        std::ofstream(path) << SaveModelText(scene).Data();
        return "The model is in " + path;
    }

    // --- Choosing and aiming ---

    unsigned Pick(std::size_t count) { return random() % count; }
    // Runs from -most to most in steps of a thousandth: a draw of 1500 with a most of 4 gives 4 *
    // (1.5 - 1) = 2.
    float PickUpTo(float most) { return most * (static_cast<float>(Pick(2001)) / 1000 - 1); }
    Vector3 PickWay(float most) { return {PickUpTo(most), PickUpTo(most), PickUpTo(most)}; }

    // Null when none is wanted.
    template <class IsWanted> PrimitiveElement* PickElement(IsWanted&& isWanted) {
        std::vector<PrimitiveElement*> wanted;
        for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements())
            if (isWanted(*element))
                wanted.push_back(element.Get());
        // Emptiness is checked first, because Pick(0) would take a remainder by zero.
        return wanted.empty() ? nullptr : wanted[Pick(wanted.size())];
    }
    // Each brick is as likely as any other, however many bones it has.
    PrimitiveElement& PickElement() {
        const Brick& brick = *scene.GetBricks()[Pick(scene.GetBricks().Size())];
        const auto& elements = brick.GetPart(Pick(brick.GetPartCount())).GetElements();
        return *elements[Pick(elements.Size())];
    }
    static Vector3 GetMiddle(const PrimitiveElement& element) { return element.GetWorldSphere().center; }
    static bool HangTogether(const PrimitiveElement& a, const PrimitiveElement& b) {
        return a.GetRigidElement()->GetHingedElement() == b.GetRigidElement()->GetHingedElement();
    }

    // From any side, mostly from above.
    void LookAt(const Vector3& target) {
        const float bearing = PickUpTo(Pi), height = 10 + PickUpTo(14);
        TestPosing::LookAt(target, {16 * Cos(bearing), height, 16 * Sin(bearing)});
    }
    // Walks round it until it can be seen. If it can't, the pixel is on what is in front of it.
    Vector2 Face(const PrimitiveElement& element) {
        story << ' ' << element.GetPrimitive().designID;
        Vector2 pixel;
        // A new view means a new pixel, so it is worked out after each look. The returned pixel
        // fits the last view, and callers have to use it before the camera turns again.
        for (int i = 0; i < 6; ++i) {
            LookAt(GetMiddle(element));
            pixel = RoundToPixel(ToScreen(GetMiddle(element)));
            if (control->GetPicker().PickPart(pixel).element == &element)
                break;
        }
        return pixel;
    }
    // The middle of a knob, or of a place that takes one; none when the element has no such face.
    enum class Cells { Knobs, Sockets };
    std::optional<Vector3> PickCell(const PrimitiveElement& element, Cells kind) {
        for (const RefPointer<ConnectionField>& field : element.GetFields())
            if (field->GetFieldType() == ConnectionField::Planar && field->IsOddSide() == (kind == Cells::Knobs)) {
                const auto& face = static_cast<const ConnectionFieldPlanar&>(*field);
                // Just odd indices are drawn: a width of 4 leaves 1 or 3. Width and height must be
                // at least 2, or Pick would get zero.
                const int column = 2 * Pick(face.GetWidth() / 2) + 1, row = 2 * Pick(face.GetHeight() / 2) + 1;
                return (element.GetWorldTransform() * field->GetTransformation())
                    .TransformPoint(face.GetCellPosition(face.GetCellIndex(column, row)));
            }
        return std::nullopt;
    }
    void Wait(unsigned updates) {
        for (unsigned i = 0; i < updates; ++i)
            PassTime(20);
    }

    // --- Carrying ---

    // Looks for a place close to other bricks, and sometimes gives up.
    void PutDown() {
        const Key turns[] = {Key::Left, Key::Right, Key::Left, Key::Up, Key::Down};
        // Up to four tries, with one chance in twelve to stop before each. Aiming needs a brick in
        // the scene, and the carried one may have been the last.
        for (int i = 0; i < 4 && placing->IsCarrying() && !scene.GetBricks().IsEmpty() && Pick(12) > 0; ++i) {
            const Vector3 place = GetMiddle(PickElement()) + PickWay(1.2f);
            LookAt(place);
            if (Pick(2) == 0)
                PressKey(turns[Pick(std::size(turns))]);
            Click(RoundToPixel(ToScreen(place)));
        }
        story << (placing->IsCarrying() ? ", gives up" : "");
    }
    void TakeBrick() {
        if (scene.GetBricks().Size() >= enoughBricks)
            return Delete();
        // What bends, has joints, stands on one knob, or leaves room beside a knob that it covers.
        const unsigned lively[] = {9031, 9032, 9033, 9051, 9052, Hose, Cord, Chain, 9001, 9002,
                                   9021, 9041, 3103, 3104, 3105, 3106, 1207, 1208,  1311, 3503};
        const unsigned design = Pick(3) == 0 ? lively[Pick(std::size(lively))] : designs[Pick(designs.Size())];
        story << ' ' << design;
        Take(design);
        PutDown();
    }
    void Lift() {
        const Vector2 pixel = Face(PickElement());
        if (Pick(4) == 0) {
            Choose<ConnectedSelectionTool>();
            Click(pixel);
        }
        // The view hasn't changed since Face, so the pixel still fits. The short drag is what
        // picks up the brick, or the selection made above.
        Drag(pixel, pixel + Vector2(8, 4));
        PutDown();
    }
    void Clone() {
        Choose<CloneTool>();
        Click(Face(PickElement()));
        PutDown();
    }
    void Move() {
        sceneManager.SetCurrentTool(move.Get());
        const Vector2 pixel = Face(PickElement());
        Drag(pixel, pixel + Vector2(8, 4));
        // One or two drags. The axis is drawn in a statement of its own, because the order in
        // which arguments are evaluated isn't fixed and the draws would then depend on the
        // compiler.
        for (int i = Pick(2); i >= 0 && move->IsMoving(); --i) {
            const int axis = Pick(3);
            DragHandle(move->GetHandle(), axis, PickWay(2));
        }
    }

    // --- Posing ---

    static bool HasJoint(const PrimitiveElement& element) {
        const auto turns = [](const auto& pair) { return !pair.second->IsRigid() || pair.second->IsHeld(); };
        return !element.GetPart()->IsFlexible() && std::ranges::any_of(element.GetConnections(), turns);
    }
    // Two parts that hang together, by turns: each may carry the other one along.
    void TurnJoints() {
        // Some only try whether it moves, over and over, with parts that have more hanging on them.
        const bool swings = Pick(4) == 0, wantsNeighbour = !swings && Pick(2) == 0;
        // A quarter of the calls swing, three eighths want a direct neighbour and three eighths
        // take any jointed part that hangs together with the first.
        const auto isWanted = [&](const PrimitiveElement& any) {
            return swings ? !any.GetPart()->IsFlexible() && any.GetRigidElement()->GetConnections().Size() > 1
                          : HasJoint(any);
        };
        const PrimitiveElement* turned = PickElement(isWanted);
        // Null when nothing fits, and the swap then ends the loop after its first round. Without
        // swinging or a wanted neighbour it can be the turned element itself.
        const PrimitiveElement* other = PickElement([&](PrimitiveElement& any) {
            return turned && isWanted(any) && (!swings || any.GetRigidElement() != turned->GetRigidElement()) &&
                   (wantsNeighbour ? turned->GetConnections().Contains(&any) : HangTogether(any, *turned));
        });
        sceneManager.SetCurrentTool(hinge.Get());
        for (int round = swings ? 11 : Pick(3); round >= 0 && turned; --round, std::swap(turned, other)) {
            // Into the sky, to let go of the last one: its rings may be in the way.
            TestPosing::LookAt({0, 500, 0}, {0, -10, 10});
            Click({1000, 700});
            const Vector2 pixel = Face(*turned);
            // Pick(4) / 3 is 1 for a draw of 3 and 0 otherwise, so a quarter of the rounds without
            // swinging click twice.
            for (int clicks = swings ? 1 : 1 + Pick(4) / 3; clicks > 0; --clicks)
                Click(pixel);
            for (int i = Pick(2); i >= 0 && hinge->GetJoint().CountAxes() > 0; --i)
                swings ? SwingHeldJoint() : TurnHeldJoint();
        }
    }
    void SwingHeldJoint() {
        story << " swing";
        PressKey(Key::Left);
        PressKey(Key::Right);
    }
    void TurnHeldJoint() {
        switch (Pick(8)) {
        case 0: story << " tab"; return PressKey(Key::Tab);
        case 1:
        case 2: story << " left"; return PressKey(Key::Left);
        case 3:
        case 4: story << " right"; return PressKey(Key::Right);
        case 5: {
            const std::string degrees = std::to_string(Pick(2) == 0 ? 45 * Pick(8) : Pick(360));
            story << " to " << degrees;
            // Emptied before the typing, so that the new digits don't join those of an earlier
            // angle.
            angleField->SetText({});
            Click(*angleField);
            Type(degrees.c_str());
            return PressKey(Key::Return);
        }
        default:
            story << " ring";
            return DragRing(hinge->GetJoint().GetCenter(), hinge->GetJoint().GetAxis(hinge->GetCurrentAxis()),
                            PickUpTo(70));
        }
    }
    void PullByHandles() {
        const PrimitiveElement* element = PickElement([](const auto& any) { return any.GetPart()->IsFlexible(); });
        if (!element)
            return;
        sceneManager.SetCurrentTool(stringPull.Get());
        const auto& bones = element->GetPart()->GetElements();
        for (int i = Pick(2); i >= 0; --i, element = bones[Pick(bones.Size())].Get())
            Click(Face(*element));
        for (int i = Pick(2); i >= 0 && stringPull->IsPulling(); --i) {
            const int axis = Pick(3);
            DragHandle(stringPull->GetHandle(stringPull->CountAnchors() - 1), axis, PickWay(5));
            Wait(Pick(15));
        }
    }
    void PullToKnob() {
        const PrimitiveElement* end = PickElement([](const PrimitiveElement& any) {
            const auto& bones = any.GetPart()->GetElements();
            return any.GetPart()->IsFlexible() && (bones.Front() == &any || bones.Back() == &any);
        });
        if (!end)
            return;
        // Something stiff whose sphere comes within 4 of the end's middle. Without one, or when it
        // has no knobs, the goal is a random point up to 3 away along each axis.
        const PrimitiveElement* target = PickElement([&](const PrimitiveElement& any) {
            return !any.GetPart()->IsFlexible() && any.GetWorldSphere().Intersects({GetMiddle(*end), 4});
        });
        const std::optional<Vector3> knob = target ? PickCell(*target, Cells::Knobs) : std::nullopt;
        const Vector3 goal = knob ? *knob : GetMiddle(*end) + PickWay(3);
        sceneManager.SetCurrentTool(clickPull.Get());
        Click(Face(*end));
        MoveMouse(ToScreen(goal));
        // Gives the end up to 40 updates to find something to plug into. The click follows in any
        // case, so pulls without a target are tried too.
        for (int i = 0; i < 40 && clickPull->IsPulling() && clickPull->GetHighlightBoxes().IsEmpty(); ++i)
            Wait(1);
        Click(ToScreen(goal));
    }
    // The underside of a brick on a joint, and a knob that this joint could swing it to.
    void Align() {
        for (int i = 0; i < 400; ++i) {
            const PrimitiveElement& first = PickElement();
            const RigidElement::Connections& joints = first.GetRigidElement()->GetConnections();
            const std::optional<Vector3> socket = PickCell(first, Cells::Sockets);
            if (joints.IsEmpty() || !socket)
                continue;
            const RigidConnection& joint = *std::next(joints.begin(), Pick(joints.Size()))->second;
            const Vector3 pivot = joint.GetA()->GetTransform().TransformPoint(joint.GetJoint().a.anchor),
                          axis = joint.GetA()->GetTransform().TransformVector(joint.GetJoint().a.axis);
            for (const RefPointer<PrimitiveElement>& second : scene.GetPrimitiveElements()) {
                if (second->GetRigidElement() != joint.GetOther(first.GetRigidElement()))
                    continue;
                // Without a knob the socket stands in for it, and the next check drops it for
                // being too close.
                const Vector3 knob = PickCell(*second, Cells::Knobs).value_or(*socket);
                // A turn about the axis keeps a point's height along the axis and its distance
                // from the pivot, so knob and socket must agree in both. With the pivot at the
                // origin and the axis along y, (3, 0, 4) can reach (5, 0, 0), as both are 5 away.
                if (knob.AlmostEqual(*socket, 0.1f) || Abs(Vector3::Dot(knob - *socket, axis)) > 0.03f ||
                    Abs(Vector3::Distance(knob, pivot) - Vector3::Distance(*socket, pivot)) > 0.03f)
                    continue;
                story << ' ' << first.GetPrimitive().designID << ' ' << second->GetPrimitive().designID;
                sceneManager.SetCurrentTool(align.Get());
                ClickCell(first, *socket);
                ClickCell(*second, knob);
                for (int update = 0; update < 200 && align->IsAligning(); ++update)
                    Wait(1);
                return;
            }
        }
    }
    void ClickCell(const PrimitiveElement& element, const Vector3& cell) {
        const auto isIt = [&](const Scene::Feature& feature) { return feature.element == &element; };
        // Looks for a view in which the element is among the features under the pixel. After 20
        // tries it clicks all the same.
        for (int i = 0; i < 20; ++i) {
            TestPosing::LookAt(cell, PickWay(6));
            if (std::ranges::any_of(control->GetPicker().PickFeaturesAtSamePlace(ToScreen(cell)), isIt))
                break;
        }
        Click(ToScreen(cell));
    }

    // --- The rest ---

    void Delete() {
        Choose<DeleteTool>();
        Click(Face(PickElement()));
    }
    void HideOrShow() {
        if (Pick(2) == 0)
            return selection.UnhideAll();
        Choose<HideTool>();
        Click(Face(PickElement()));
    }
    void Undo() {
        // One to three times, even if the history holds fewer steps or none.
        for (int i = Pick(3); i >= 0; --i)
            history->Undo();
    }
    // Undoes first, so that there is something to redo. The two counts are drawn apart: three back
    // and one forward leaves the model two steps earlier.
    void Redo() {
        Undo();
        for (int i = Pick(3); i >= 0; --i)
            history->Redo();
    }
    // The sitting goes on in the loaded model, so no gesture may rely on elements kept from an
    // earlier one.
    void GoOnFromFile() { EXPECT_TRUE(Load(*Save())); }

    const unsigned seed;
    const RefPointer<TextInputControl> angleField = Make<TextInputControl>({.rectangle = Rect({25, 170}, 60, 20)});
    BasicArray<unsigned> designs;
    unsigned enoughBricks = 0;
    AString lastText;
    std::ostringstream story;
};

// An unset variable gives the usual value. Text that doesn't start with a number makes stoul
// throw.
unsigned GetSetting(const char* name, unsigned usual) {
    const char* text = std::getenv(name);
    return text ? std::stoul(text) : usual;
}
}

// For a long run by hand, or to see one sitting again:
//
//     FIRST_SITTING=1000 SITTINGS=500 SITTING_STEPS=200 Tests/Support/WithDisplay.sh build/everyday/Tests/ToolsTests
//         --gtest_filter='RandomSittings.*'
TEST(RandomSittings, WhateverTheToolsAllowOpensAgainWithEveryBrick) {
    // By default seeds 0 to 11 run, which is each of the six starts twice, with 60 steps each, 720
    // in all.
    const unsigned first = GetSetting("FIRST_SITTING", 0), count = GetSetting("SITTINGS", 12),
                   steps = GetSetting("SITTING_STEPS", 60);
    std::map<std::string, unsigned> hits;
    for (unsigned seed = first; seed < first + count; ++seed)
        Sitting(seed).Run(steps, hits);
    std::cout << "Of " << count * steps << " steps, these changed the model: " << testing::PrintToString(hits) << '\n';
    // Needs a run long enough for all eight to come up and change something; gestures not named
    // here may miss throughout.
    for (const char* gesture : {"take", "turn", "lift", "clone", "move", "pull", "delete", "undo"})
        EXPECT_GT(hits[gesture], 0u) << "it always misses: " << gesture;
}
}
