/*
 * Lets the scene's solver move flexible parts, and settles afterwards what has moved. BeginPull
 * stores all poses and subscribes to the updater, and this subscription is what marks a pull as
 * running. EndPull compares the poses with the stored ones, then records the difference, undoes it
 * or puts it back, and reconnects. A derived tool calls Loosen after BeginPull but before it
 * starts its solver, and lets go of its anchors in DropAnchors.
 */
#include "Editing/Tools/PullTool.h"
#include "Connectivity/ConnectionFieldBall.h"
#include "Editing/SceneEdits.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/NewConnections.h"
#include "Model/Part.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidConnection.h"
#include "UI/ControlManager.h"

namespace PLOQ {
// --- What is held ---

RigidElement& PullTool::Hold::GetBody() const {
    return *element->GetRigidElement();
}

Matrix3D PullTool::Hold::GetInWorld() const {
    return element->GetWorldTransform() * inElement;
}

// Read from the right: from the hold to its element, on to the element's group, and from there to
// the body.
Matrix3D PullTool::Hold::GetInBody() const {
    return element->GetPrimitiveRigidElement()->GetTransform() * element->GetTransform() * inElement;
}

// One element of a stiff part makes the whole body stiff.
static bool IsFlexible(const RigidElement& body) {
    for (const RefPointer<PrimitiveRigidElement>& group : body.GetPrimitiveRigidElements())
        for (const RefPointer<PrimitiveElement>& element : group->GetElements())
            if (!element->GetPart()->IsFlexible())
                return false;
    return true;
}

// The list grows while the loop walks it, so it is its own queue. Stiff neighbours are marked as
// seen but not added, and the search doesn't go on behind them. With flexible A and B, stiff C and
// flexible D in a row, a hold on A collects A and B.
BasicArray<RigidElement*> PullTool::Hold::CollectPulledBodies() const {
    BasicArray<RigidElement*> bodies{&GetBody()};
    BasicSet<RigidElement*> seen;
    seen.insert(bodies.Front());
    for (unsigned i = 0; i < bodies.Size(); ++i)
        for (const auto& [neighbour, joint] : bodies[i]->GetConnections())
            if (seen.insert(neighbour).second && IsFlexible(*neighbour))
                bodies.PushBack(neighbour);
    return bodies;
}

// A connection is left out only when it stays within the part and all its pairs have a flexible
// ball as fieldA. One pair of another kind is enough to make it a fastening.
static BasicArray<RefPointer<PrimitiveConnection>> CollectFastenings(const PrimitiveElement& element) {
    const auto isInner = [](const PrimitiveConnection::Connection& pair) {
        return pair.fieldA->GetFieldType() == ConnectionField::Ball &&
               static_cast<const ConnectionFieldBall*>(pair.fieldA)->IsFlexible();
    };
    BasicArray<RefPointer<PrimitiveConnection>> fastenings;
    for (const auto& [neighbour, connection] : element.GetConnections()) {
        const auto& pairs = connection->GetConnections();
        if (neighbour->GetPart() != element.GetPart() || !std::all_of(pairs.begin(), pairs.end(), isInner))
            fastenings.PushBack(connection);
    }
    return fastenings;
}

bool PullTool::Hold::IsFastened() const {
    return !CollectFastenings(*element).IsEmpty();
}

std::optional<PullTool::Hold> PullTool::PickHold(const Vector2& point) const {
    const PickedPart picked = GetSceneControl()->GetPicker().PickPart(point);
    if (!picked || !picked.element->GetPart()->IsFlexible())
        return std::nullopt;
    Hold hold{picked.element, {}};
    hold.inElement.SetTranslation(picked.point);
    // Turns the place in the world into one relative to the element, so that it follows the
    // element later. For an unturned element at (5, 0, 0) and a hit at (7, 0, 0) it becomes (2, 0,
    // 0), and GetInWorld gives (7, 0, 0) again.
    Matrix3D::PreMultiplyByInverse(hold.inElement, picked.element->GetWorldTransform());
    return hold;
}

// --- The pull ---

PullTool::PullTool(Outcome newWhenLeft) : whenLeft(newWhenLeft) {
    SetCursor(CursorId::Grabable);
}

PullTool::~PullTool() = default;

void PullTool::OnFinalRelease() {
    BrickConnectSceneControlTool::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
}

void PullTool::OnAttached(BrickConnectSceneControl* control) {
    BrickConnectSceneControlTool::OnAttached(control);
    control->GetSelection().ClearSelection();
}

void PullTool::OnDetached(BrickConnectSceneControl* control) {
    EndPull(whenLeft);
    BrickConnectSceneControlTool::OnDetached(control);
}

void PullTool::OnSceneContentChanged() {
    if (!isLoosening)
        EndPull(Outcome::GiveUp);
}

void PullTool::BeginPull() {
    if (IsPulling())
        return;
    BrickConnectSceneControl& control = *GetSceneControl();
    // Or Delete, meant for a handle, would take that too.
    control.GetSelection().ClearSelection();
    // Has to come before the solver's first step, as EndPull measures all movement against these
    // poses.
    control.GetScene().GetAllElementPoses(posesBefore);
    UpdateObserver::SetSubject(&control.GetManager().GetUpdater());
    pullRecord.Open(control.GetUndoManager(),
                    [this] { EndPull(whenLeft == Outcome::Keep ? Outcome::Undo : Outcome::GiveUp); });
}

void PullTool::Loosen(const Hold& hold) {
    loosened.PushBack(hold.element);
    // While this is set, OnSceneContentChanged ignores the change that the tool makes itself;
    // otherwise loosening could give up its own pull.
    isLoosening = true;
    GetSceneControl()->GetScene().RemoveConnections(CollectFastenings(*hold.element));
    isLoosening = false;
}

void PullTool::Update() {
    // The solver of the anchors goes by its steps, whatever time has passed.
    GetSceneControl()->GetScene().StepSolver(1 / 60.0f);
}

void PullTool::EndPull(Outcome outcome) {
    if (!IsPulling())
        return;
    const RefPointer<PullTool> kept(this);
    // From here IsPulling is false, so an EndPull that the edits below bring about through
    // OnSceneContentChanged returns at once.
    UpdateObserver::Detach();
    pullRecord.Withdraw();
    BrickConnectSceneControl& control = *GetSceneControl();
    Scene& scene = control.GetScene();
    // These two may still move bricks, to where they last had room.
    DropAnchors();
    scene.EndSolver(false);

    Scene::Poses moved;
    // moved gets the poses from before the pull, which is why applying them takes the bricks back.
    // The exchange also empties the store for the next pull.
    scene.DiffPoses(std::exchange(posesBefore, {}), moved);
    const SceneUpdate update(&scene);
    if (outcome == Outcome::Keep)
        control.GetEdits().RecordMove(moved);
    else if (outcome == Outcome::Undo && !moved.IsEmpty())
        control.GetEdits().ApplyTransforms(moved, SceneEdits::Record::Yes);
    else
        PutBack(moved);
    // Last, because the search goes by where the bodies are now, and the branches above may have
    // moved them back.
    Reconnect(scene, moved);
    control.RequestRedraw();
}

void PullTool::PutBack(const Scene::Poses& moved) const {
    GetSceneControl()->GetEdits().ApplyTransforms(moved, SceneEdits::Record::No);
    // What was deleted in the middle of the pull comes back, by undo, where it was before.
    for (const ElementPose& pose : moved)
        if (!pose.element->GetScene())
            pose.element->SetTransform(pose.transform);
}

void PullTool::Reconnect(Scene& scene, Scene::Poses moved) {
    // A loosened element may not have moved at all, and would then miss its old connections. Its
    // empty transform does no harm, as FindNewConnections reads only the element.
    for (const RefPointer<PrimitiveElement>& element : std::exchange(loosened, {}))
        moved.PushBack({element.Get(), {}});
    if (const Placement found = FindNewConnections(scene, moved); !found.connections.IsEmpty())
        scene.ApplyPrimitiveConnections(found.connections);
}
}
