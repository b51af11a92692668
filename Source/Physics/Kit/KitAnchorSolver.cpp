#include "Physics/Kit/KitAnchorSolver.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include <algorithm>
#include <unordered_set>

namespace PLOQ {
KitAnchorSolver::~KitAnchorSolver() {
    for (const RefPointer<KitAnchor>& anchor : anchors)
        anchor->Clear();
}

RefPointer<AnchorPhysicsSolverAnchor> KitAnchorSolver::CreateAnchor(PhysicsRigidElement* element, const Matrix3D& local,
                                                                    const Matrix3D& target, int count,
                                                                    PhysicsRigidElement* const* elements) {
    // Who is grabbed moves, whether it is on the list or not.
    BasicArray<PhysicsRigidElement*> moving;
    moving.Append(elements, elements + count);
    if (!moving.Contains(element))
        moving.PushBack(element);
    const bool areHere = std::all_of(moving.begin(), moving.end(), [this](const PhysicsRigidElement* any) {
        return any && static_cast<const BaseBrickPhysicsRigidElement*>(any)->GetScene() == &scene;
    });
    if (!areHere || scene.GetCurrentSolver() != this)
        return nullptr;

    const RefPointer<KitAnchor> anchor(
        new KitAnchor(*this, static_cast<BaseBrickPhysicsRigidElement*>(element), local, target, moving));
    anchors.push_back(anchor);
    Activate(*anchor);
    if (anchorCallback)
        anchorCallback->OnAnchorAdded(anchor.Get());
    return anchor;
}

std::vector<KitAnchorSolver::ActiveElement>::iterator KitAnchorSolver::FindActive(const PhysicsRigidElement* element) {
    return std::find_if(active.begin(), active.end(), [&](const ActiveElement& any) { return any.element == element; });
}

void KitAnchorSolver::Activate(const KitAnchor& anchor) {
    for (PhysicsRigidElement* moved : anchor.elements) {
        const auto known = FindActive(moved);
        if (known != active.end()) {
            ++known->useCount;
            continue;
        }
        auto* element = static_cast<BaseBrickPhysicsRigidElement*>(moved);
        active.push_back({element, 1});
        scene.ThawElement(element);
    }
    OnActiveElementsChanged();
}

void KitAnchorSolver::Deactivate(const KitAnchor& anchor) {
    for (const PhysicsRigidElement* moved : anchor.elements) {
        const auto place = FindActive(moved);
        if (--place->useCount > 0)
            continue;
        scene.HoldElement(place->element);
        active.erase(place);
    }
    OnActiveElementsChanged();
}

void KitAnchorSolver::OnActiveElementsChanged() {
    moving.Clear();
    joints.clear();
    BasicArray<PhysicsRigidElement*> elements;
    std::unordered_set<const BaseBrickPhysicsConnectionHelper*> known;
    for (const ActiveElement& moved : active) {
        moving.PushBack(moved.element);
        elements.PushBack(moved.element);
        for (BaseBrickPhysicsConnectionHelper* joint : moved.element->GetHelpers())
            if (known.insert(joint).second)
                joints.push_back(joint);
    }
    snapshot = active.empty() ? nullptr : scene.CreateSnapshot(elements.Data(), elements.Size());
}

void KitAnchorSolver::Detach(KitAnchor& anchor) {
    const auto place = std::find(anchors.begin(), anchors.end(), &anchor);
    const RefPointer<KitAnchor> kept = *place;
    anchors.erase(place);
    Deactivate(anchor);
    anchor.Clear();
    if (anchorCallback)
        anchorCallback->OnAnchorRemoved(&anchor);
}

Fulfilment KitAnchorSolver::CheckJoints(const FulfilmentTolerances& tolerances) const {
    for (BaseBrickPhysicsConnectionHelper* joint : joints)
        if (const Fulfilment fulfilment = joint->CheckFulfilled(tolerances); fulfilment != Fulfilment::Fulfilled)
            return fulfilment;
    return Fulfilment::Fulfilled;
}

BaseBrickPhysicsSimulationCallback::StepResult KitAnchorSolver::Step(float) {
    constexpr int parts = 3;
    // Stricter than usual: whoever drags a brick sees the gap.
    FulfilmentTolerances tolerances = UsualTolerances;
    tolerances.acceptableDistanceSquared = 0.005625f;
    bool hasFailed = false;
    for (int part = 0; part < parts && snapshot; ++part) {
        kitScene.StepWithoutMomentum(moving, 1 / 30.0, KitWorld::Touching::Slides);
        const Fulfilment fulfilment = CheckJoints(tolerances);
        const bool calm = fulfilment != Fulfilment::Dislocated;
        if (fulfilment == Fulfilment::Fulfilled && kitScene.GetUniverse()->IsAtRest())
            snapshot->Capture();
        if (!calm)
            scene.ApplySnapshot(snapshot.Get());
        for (const RefPointer<KitAnchor>& anchor : anchors)
            anchor->Update(calm);
        // The first failure has another try.
        if (!calm && std::exchange(hasFailed, true))
            break;
        part -= !calm;
    }
    for (const ActiveElement& moved : active)
        moved.element->ReadBodyTransform();
    return GoOn;
}

void KitAnchorSolver::End(bool&) {
    if (snapshot && CheckJoints(UsualTolerances) != Fulfilment::Fulfilled)
        scene.ApplySnapshot(snapshot.Get());
    while (!anchors.empty())
        Detach(*anchors.back());
}
}
