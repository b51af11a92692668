#pragma once
#include "Foundation/BasicArray.h"
#include "UI/Anchor.h"

namespace PLOQ {
// The four anchors of one control, and who must be laid out again when it moves. For Control only.
class ControlAnchors {
public:
    enum class Change { None, Values, Dependent };

    explicit ControlAnchors(Control& owner) : control(owner) {}

    const AnchorDescription& Get(AnchorSlot slot) const { return anchors[static_cast<int>(slot)].description; }
    Change Set(AnchorSlot slot, AnchorDescription description);
    // Finds the way through the tree to each dependent. Needed after another dependent, or another parent on that way.
    void Resolve();
    // The control has another parent: resolves its own anchors, and all whose way leads through it.
    void ResolveAfterMove();
    // The control goes: it forgets everyone, and everyone forgets it.
    void Dissolve();

    // Changes what the anchors of that axis decide.
    void Apply(Axis axis, float& position, float& size) const;
    // The controls whose anchors read this one's rectangle, if only on their way.
    const BasicArray<Control*>& GetDependents() const { return dependents; }

private:
    struct Anchor {
        AnchorDescription description = AnchorDescription::NotSet();
        // The nearest control above both ends. Null while there is none; the anchor rests then.
        Control* commonAncestor = nullptr;
    };

    Control* GetDependent(const Anchor& anchor) const;
    Control* FindCommonAncestor(const Control& dependent) const;
    void DependOn(Control* from, const Control* upTo);
    float GetTarget(const Anchor& anchor, Axis axis) const;

    Control& control;
    Anchor anchors[4];
    BasicArray<Control*> dependencies, dependents;
};
}
