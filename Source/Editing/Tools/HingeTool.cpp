/*
 * Turns a picked joint and keeps the whole turn as one undo step. The mouse, the arrow keys and
 * the panel all come to ApplyRotation(), which takes a record of the scene before the first
 * movement and puts it into the history once something has moved. Tool and record point at each
 * other through openRecord and tool, which are set in Open() and cleared together in LeaveTool().
 * LetGo() and TakeNextJoint() end the turn through EndRotation(). The new connections have to be
 * looked up before that, because the search needs the open record.
 */
#include "Editing/Tools/HingeTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneEdits.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/NewConnections.h"
#include "Editing/Tools/PickTool.h"
#include "Editing/UndoManager.h"
#include "Model/ConnectionManipulator.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Physics/PhysicsSnapshot.h"
#include "UI/ControlManager.h"
#include "View/MarkerMeshes.h"

namespace PLOQ {
// The way back from a turn. While the turn lasts, it leads through the physics, which leaves the joint in hand.
class HingeTool::UndoHingeTool : public UndoAction {
public:
    explicit UndoHingeTool(BrickConnectSceneControl& owner)
        : control(owner), snapshot(owner.GetEdits().TakePhysicsSnapshot()) {
        // Poses and snapshot are both taken here, so a record has to be constructed before the
        // joint moves.
        control.GetScene().GetAllElementPoses(before);
    }
    // The history may drop the record in the middle of a turn, and the tool must not keep a
    // dangling openRecord.
    ~UndoHingeTool() override { LeaveTool(); }

    void Open(HingeTool& turning) {
        tool = &turning;
        tool->openRecord = this;
        control.GetEdits().RecordChangeOfStructure(this);
    }
    // Of the elements that are elsewhere now.
    Scene::Poses GetFormerPoses() const {
        Scene::Poses changed;
        control.GetScene().DiffPoses(before, changed);
        return changed;
    }
    // When the scene has other bodies than it had.
    void DropSnapshot() { snapshot = nullptr; }
    // Other edits may lie above it by now.
    void Finish() {
        // From here on only poses lead back. What is kept shrinks to the elements that have moved;
        // if there are none, the step leaves the history. That may release the last reference, so
        // the caller has to hold one.
        LeaveTool();
        DropSnapshot();
        before = GetFormerPoses();
        if (before.IsEmpty())
            control.GetUndoManager().Remove(this);
    }

    void Perform() override {
        // LeaveTool() clears the pointer, yet the panel must still show the restored angles
        // afterwards.
        const RefPointer<HingeTool> turning(tool);
        LeaveTool();
        // Nothing when the joint has been turned back already.
        if (const Scene::Poses former = GetFormerPoses(); !former.IsEmpty())
            GoBackTo(former);
        if (turning)
            turning->ShowJoint();
    }

private:
    void GoBackTo(const Scene::Poses& former) const {
        // The snapshot serves only while it is there and has bodies in it; otherwise the elements
        // are set back one pose each. Both ways ask to be recorded themselves.
        if (snapshot && snapshot->GetCount() > 0)
            control.GetEdits().RestorePhysicsSnapshot(*snapshot, SceneEdits::Record::Yes);
        else
            control.GetEdits().ApplyTransforms(former, SceneEdits::Record::Yes);
    }
    void LeaveTool() {
        // The exchange makes a second call harmless: Finish() or Perform() may have left the tool
        // before the destructor runs.
        if (HingeTool* left = std::exchange(tool, nullptr)) {
            left->openRecord = nullptr;
            left->touchedBoxes.Clear();
            left->drag.reset(); // or the hand would go on with it
        }
    }

    BrickConnectSceneControl& control;
    HingeTool* tool = nullptr; // while the turn lasts
    RefPointer<PhysicsSnapshot> snapshot;
    Scene::Poses before;
};

HingeTool::HingeTool() {
    SetCursor(CursorId::Hinge);
}

HingeTool::~HingeTool() = default;

bool HingeTool::Initialise(ControlManager& controlManager, BrickConnectSceneManager& sceneManager) {
    return partBox.Initialise(sceneManager, Color::Red()) && touchedBoxes.Initialise(sceneManager, Color::Green()) &&
           rings.Initialise(controlManager.GetRender()) && panel.Create(controlManager);
}

void HingeTool::OnAttached(BrickConnectSceneControl* control) {
    BrickConnectSceneControlTool::OnAttached(control);
    control->GetSelection().ClearSelection();
    panel.SetParent(control);
    ShowJoint();
}

void HingeTool::OnDetached(BrickConnectSceneControl* control) {
    // Goes before the base class, since ending a turn uses GetSceneControl() without a test for
    // null.
    LetGo();
    panel.SetParent(nullptr);
    BrickConnectSceneControlTool::OnDetached(control);
}

void HingeTool::OnSceneContentChanged() {
    // Somebody else's edit has taken the joint out of the hand.
    if (!joint.IsHeld())
        LetGo();
}

// --- Choosing a joint ---

void HingeTool::PickJoint(const Vector2& point) {
    // Held by reference, because LetGo() below may edit the scene before the element is used
    // again.
    const RefPointer<PrimitiveElement> clicked(GetSceneControl()->GetPicker().PickPart(point).element);
    if (clicked && joint.IsOf(*clicked)) {
        TakeNextJoint();
        return;
    }
    LetGo();
    // Asked only now, after LetGo() may have applied connections to the scene.
    if (clicked && IsAttached())
        joint.Take(*clicked);
    ShowJoint();
}

// It may be the next limb of a figure. Walls and the ground are behind every ring, and don't take the joint out of the
// hand.
void HingeTool::PickBehindRing(const Vector2& point) {
    const PrimitiveElement* clicked = GetSceneControl()->GetPicker().PickPart(point).element;
    // A connection counts only if it leads to another rigid element, so a part joined solely
    // within its own body is no limb. The lambda dereferences clicked, which the condition below
    // tests first.
    const auto isJoint = [&](const auto& connection) {
        return connection.first->GetRigidElement() != clicked->GetRigidElement();
    };
    if (clicked && !joint.IsOf(*clicked) && std::ranges::any_of(clicked->GetConnections(), isJoint))
        PickJoint(point);
}

void HingeTool::TakeNextJoint() {
    // Now: what is held by its knobs is part of its neighbour's body again afterwards.
    const Placement found = FindNewConnections();
    if (joint.TakeNext()) {
        currentAxis = 0;
        EndRotation(found);
    } else if (openRecord) {
        // The turn goes on under the same record, but its undo will now set poses instead of
        // restoring the physics.
        openRecord->DropSnapshot();
    }
    ShowJoint();
}

void HingeTool::LetGo() {
    // The argument is evaluated before the call, while openRecord is still set. The joint is let
    // go only after that.
    EndRotation(FindNewConnections());
    joint.LetGo();
    currentAxis = 0;
    ringPointedAt.reset();
    drag.reset();
    ShowJoint();
}

void HingeTool::ShowJoint() {
    BasicArray<float> angles;
    for (int axis = 0; axis < joint.CountAxes(); ++axis)
        angles.PushBack(joint.GetAngle(axis));
    panel.ShowAngles({angles.Data(), angles.Size()});
    if (BrickConnectSceneControl* control = GetSceneControl())
        control->RequestRedraw();
}

// --- Turning it ---

void HingeTool::RotateBy(float angle, const Vector3& axis) {
    ApplyRotation([&] { return joint.Turn(angle, axis); });
}

void HingeTool::ApplyRotation(const std::function<bool()>& turn) {
    // Keeps the tool alive should something that the turn sets off release it.
    const RefPointer<HingeTool> kept(this);
    // A running turn goes on with its record, so ten key presses make one step of the history. A
    // new record that is never opened disappears with this pointer, and its destructor finds no
    // tool to leave.
    const RefPointer<UndoHingeTool> record(openRecord ? openRecord : new UndoHingeTool(*GetSceneControl()));
    if (turn() && joint.IsHeld()) {
        // A joint that stands at its stop takes the turn too, and stays where it is.
        if (!openRecord && !record->GetFormerPoses().IsEmpty())
            record->Open(*this);
        FindTouchedParts();
    }
    ShowJoint();
}

void HingeTool::FindTouchedParts() {
    touchedBoxes.Clear();
    if (!openRecord || !joint.IsHeld())
        return;
    const BasicArray<RigidElement*> moved = joint.GetManipulator().GetMovedBodies();
    Placement found;
    if (!GetSceneControl()->GetScene().CanConnectRigidElements(moved, found))
        return;
    // A part with several connections still gets a single box. The part of elementB is always
    // marked, that of elementA only if elementB is in a moved body too.
    UniqueList<Part> touched;
    for (const PrimitiveConnectionInfo& connection : found.connections) {
        touched.Add(connection.elementB->GetPart());
        if (moved.Contains(connection.elementB->GetRigidElement()))
            touched.Add(connection.elementA->GetPart());
    }
    for (const RefPointer<Part>& part : touched.GetItems())
        touchedBoxes.Add(MakeBoundingBoxTransform(*part));
}

Placement HingeTool::FindNewConnections() const {
    // The qualifier is needed because the member function hides the free one of the same name.
    return openRecord ? PLOQ::FindNewConnections(GetSceneControl()->GetScene(), openRecord->GetFormerPoses())
                      : Placement();
}

void HingeTool::EndRotation(const Placement& found) {
    // Keeps the record alive while Finish() may take it out of the history.
    const RefPointer<UndoHingeTool> record(openRecord);
    if (!record)
        return;
    record->Finish();
    if (!found.connections.IsEmpty())
        found.connections.Front().elementA->GetScene()->ApplyPrimitiveConnections(found.connections);
}

// --- Input ---

void HingeTool::OnMousePressed(Control&, const Vector2& point, int button) {
    const RefPointer<HingeTool> kept(this);
    // Rings come first. A press on one picks nothing yet, as OnMouseReleased() decides whether it
    // was a click.
    if (button == LeftButton && !GrabRing(point))
        PickJoint(point);
}

bool HingeTool::GrabRing(const Vector2& point) {
    const Ray ray = GetSceneControl()->GetCamera().ScreenToRay(point);
    const std::optional<int> ring = rings.FindRing(ray);
    const std::optional<Vector3> direction = ring ? rings.FindDirection(ray, joint.GetAxis(*ring)) : std::nullopt;
    if (!direction)
        return false;
    currentAxis = *ring;
    ringPointedAt = ring;
    drag = {joint.GetAxis(*ring), *direction, joint.GetAngle(*ring), point};
    GetSceneControl()->RequestRedraw();
    return true;
}

void HingeTool::OnMouseMoved(Control& sender, const Vector2& point) {
    // A release may have gone unnoticed. Without a drag, the same movement already serves for
    // highlighting.
    if (!sender.IsButtonPressed(LeftButton) || sender.GetManager().IsMouseLost() || joint.CountAxes() == 0)
        drag.reset();
    const Ray ray = GetSceneControl()->GetCamera().ScreenToRay(point);
    if (!drag)
        PointAtRing(rings.FindRing(ray));
    else if (HasDragBegun(point))
        DragRing(ray);
}

bool HingeTool::HasDragBegun(const Vector2& point) {
    // Once true it stays true, so a drag that returns to where it was pressed doesn't become a
    // click.
    drag->hasBegun = drag->hasBegun || PickTool::IsDrag(point - drag->pressPoint);
    return drag->hasBegun;
}

void HingeTool::DragRing(const Ray& ray) {
    const std::optional<Vector3> direction = rings.FindDirection(ray, drag->axis);
    if (!direction)
        return;
    // A copy, because RotateBy() takes a reference and the drag may be reset during the turn.
    const Vector3 axis = drag->axis;
    // The signed angle about the axis: with axis (0,0,1), from (1,0,0) to (0,1,0), it is Atan2(1,
    // 0), a quarter turn.
    float angle = Atan2(Vector3::Dot(axis, Vector3::Cross(drag->direction, *direction)),
                        Vector3::Dot(drag->direction, *direction));
    // A ball turns by what the pointer has moved since the last event. A hinge aims at a total:
    // grabbed at 0.2, pulled round by 0.5 and now standing at 0.6, it has 0.5 + 0.2 - 0.6 = 0.1 to
    // go. What a stop holds back is therefore not added up.
    if (joint.CountAxes() == TurnedJoint::BallAxes)
        drag->direction = *direction;
    else
        angle += drag->angle - joint.GetAngle(0);
    RotateBy(angle, axis);
}

void HingeTool::OnMouseReleased(Control& sender, const Vector2& point, int button) {
    if (button != LeftButton)
        return;
    const RefPointer<HingeTool> kept(this);
    // Has to be found out before the reset, as HasDragBegun() reads the drag.
    const bool isClickOnRing = drag && !HasDragBegun(point) && !sender.GetManager().IsMouseLost();
    drag.reset();
    if (isClickOnRing)
        PickBehindRing(point);
}

void HingeTool::OnMouseLeft(Control&, const Vector2&) {
    // During a drag the ring stays highlighted even if the pointer leaves the control.
    if (!drag)
        PointAtRing(std::nullopt);
}

void HingeTool::PointAtRing(std::optional<int> ring) {
    if (std::exchange(ringPointedAt, ring) != ring)
        GetSceneControl()->RequestRedraw();
}

void HingeTool::OnKeyPressed(Control&, Key key, int modifiers, bool) {
    const int axes = joint.CountAxes();
    if (axes == 0)
        return;
    if (key == Key::Tab) {
        // Adding axes - 1 steps back without going negative: with three axes, 0 becomes (0 + 2) %
        // 3 = 2. The early return above keeps the modulus from being zero.
        currentAxis = (currentAxis + (modifiers & ShiftModifier ? axes - 1 : 1)) % axes;
        // The drag holds the axis of the ring that was grabbed, which is no longer the current
        // one.
        drag.reset();
        GetSceneControl()->RequestRedraw();
    } else if (key == Key::Left || key == Key::Right) {
        RotateBy(key == Key::Left ? Pi / 10 : -Pi / 10, joint.GetAxis(currentAxis));
    }
}

void HingeTool::OnAngleStepped(int row, float step) {
    // The panel may have more rows than the joint has axes; for a hinge, row 1 is ignored.
    if (row >= joint.CountAxes())
        return;
    currentAxis = row;
    RotateBy(step, joint.GetAxisOfAngle(row));
}

void HingeTool::OnAngleChosen(int row, float angle) {
    if (row >= joint.CountAxes())
        return;
    currentAxis = row;
    // Sets an angle instead of adding to it, but under the same record as the other ways of
    // turning.
    ApplyRotation([&] { return joint.SetAngle(row, angle); });
}

// --- Drawing ---

void HingeTool::OnQueueRender(Render&, RenderQueue& opaque, RenderQueue&) {
    if (!joint.IsHeld())
        return;
    // Built anew for each frame, so that it follows the body. The touched boxes change only with a
    // turn.
    partBox.Clear();
    partBox.Add(MakeBoundingBoxTransform(joint.GetBody()));
    partBox.Queue(opaque);
    touchedBoxes.Queue(opaque);
}

void HingeTool::OnRender3D(Render& render) {
    rings.Draw(render, currentAxis, ringPointedAt);
}
}
