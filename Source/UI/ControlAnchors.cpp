/*
 * Works out where a control lies, and how large it is, from points on other controls. Set stores
 * an anchor and tells whether its dependent changed; Resolve then finds the way there and enters
 * this control in the list of each control on it. Apply goes by the common ancestor that Resolve
 * stored, so Resolve has to come first after such a change.
 */
#include "UI/ControlAnchors.h"
#include "UI/Control.h"

namespace PLOQ {
ControlAnchors::Change ControlAnchors::Set(AnchorSlot slot, AnchorDescription description) {
    // A dependent wins over following the parent. This comes before the check for a released one,
    // so an anchor to a released control ends up with neither, and does not turn to the parent.
    description.followsParent = description.followsParent && !description.dependent;
    if (description.dependent && description.dependent->IsReleased())
        description.dependent = nullptr;
    const AnchorDescription old = std::exchange(anchors[static_cast<int>(slot)].description, description);
    if (old.dependent != description.dependent || old.followsParent != description.followsParent)
        return Change::Dependent;
    return old == description ? Change::None : Change::Values;
}

Control* ControlAnchors::GetDependent(const Anchor& anchor) const {
    return anchor.description.followsParent ? control.GetParent() : anchor.description.dependent;
}

Control* ControlAnchors::FindCommonAncestor(const Control& dependent) const {
    // Starts above the dependent, so an anchor to the parent gets the grandparent.
    Control* ancestor = dependent.GetParent();
    while (ancestor && !control.IsDescendantOf(*ancestor))
        ancestor = ancestor->GetParent();
    return ancestor;
}

void ControlAnchors::DependOn(Control* from, const Control* upTo) {
    // Stops short of `upTo`, whose own move shifts both ends alike; null leads to the top. Each
    // pair is entered once on both sides, which Resolve relies on when it erases them.
    for (; from != upTo; from = from->GetParent())
        if (!dependencies.Contains(from)) {
            dependencies.PushBack(from);
            from->anchors.dependents.PushBack(&control);
        }
}

void ControlAnchors::Resolve() {
    for (Control* dependency : dependencies) {
        BasicArray<Control*>& list = dependency->anchors.dependents;
        list.Erase(list.Find(&control));
    }
    dependencies.Clear();

    for (Anchor& anchor : anchors) {
        Control* dependent = GetDependent(anchor);
        anchor.commonAncestor = dependent ? FindCommonAncestor(*dependent) : nullptr;
        if (!dependent)
            continue;
        // Without a common ancestor these are both ways to the top: whichever of them moves may bring one.
        DependOn(dependent, anchor.commonAncestor);
        DependOn(control.GetParent(), anchor.commonAncestor);
    }
}

void ControlAnchors::ResolveAfterMove() {
    // A copy, because each Resolve takes its control out of this list and may put it back.
    for (Control* dependent : BasicArray<Control*>(dependents))
        dependent->anchors.Resolve();
    Resolve();
}

void ControlAnchors::Dissolve() {
    for (Anchor& anchor : anchors)
        anchor = {};
    // Has to come before resolving, or the dependents would find this control again. Those that
    // only pass through it keep their description.
    for (Control* dependent : dependents)
        for (Anchor& anchor : dependent->anchors.anchors)
            if (anchor.description.dependent == &control)
                anchor.description.dependent = nullptr;
    ResolveAfterMove();
}

// From the units of `ancestor` to those of `inner`, which is that control or lies below it.
static float CarryDown(float value, Axis axis, const Control* ancestor, const Control* inner) {
    if (inner == ancestor)
        return value;
    value = CarryDown(value, axis, ancestor, inner->GetParent());
    // A control at 10 with scale 2 turns its parent's 50 into (50 - 10) / 2 = 20.
    return (value - Along(inner->GetPosition(), axis)) / Along(inner->GetScale(), axis);
}

// Where the anchor wants the control's fraction to be, in the parent's units.
float ControlAnchors::GetTarget(const Anchor& anchor, Axis axis) const {
    const AnchorDescription& description = anchor.description;
    const Control* dependent = GetDependent(anchor);
    float value = Along(dependent->GetSize(), axis) * description.dependentFraction + description.dependentOffset;
    if (dependent != control.GetParent()) {
        for (; dependent != anchor.commonAncestor; dependent = dependent->GetParent())
            value = value * Along(dependent->GetScale(), axis) + Along(dependent->GetPosition(), axis);
        value = CarryDown(value, axis, anchor.commonAncestor, control.GetParent());
    }
    // `ownOffset` is in the control's units and so is scaled, `offset` is not: 125 with scale 2,
    // own offset 3 and offset 4 gives 115.
    return value - Along(control.GetScale(), axis) * description.ownOffset - description.offset;
}

void ControlAnchors::Apply(Axis axis, float& position, float& size) const {
    const Anchor* first = &anchors[axis == Axis::X ? 0 : 2];
    const Anchor* second = first + 1;
    if (!first->commonAncestor)
        std::swap(first, second);
    if (!first->commonAncestor)
        return;

    const float scale = Along(control.GetScale(), axis);
    const float target = GetTarget(*first, axis);
    // Two anchors on the same point of the control can't stretch it; the first one counts.
    const float span = second->description.ownFraction - first->description.ownFraction;
    // Targets 20 and 220 for the fractions 0 and 1 at scale 2 give a size of 100. With one anchor
    // the size stays as it was.
    if (second->commonAncestor && span != 0)
        size = (GetTarget(*second, axis) - target) / span / scale;
    position = target - scale * size * first->description.ownFraction;
}
}
