/*
 * Turns the children of an anchors element into descriptions for the four anchor slots and hands
 * them to the control in one call. A child starts from what an earlier child left in its slot, or
 * else from the control's present anchor, and replaces just what its attributes name. Slots
 * without a child are passed as null.
 */
#include "ScriptedUI/LayoutAnchors.h"
#include "ScriptedUI/LuaControl.h"
#include "Scripting/LayoutContext.h"

namespace PLOQ {
namespace {
struct PendingAnchor {
    std::optional<AnchorDescription> description;
    // The collector may let go of a control while the next element is read.
    RefPointer<Control> dependent;

    const AnchorDescription* Get() const { return description ? &*description : nullptr; }
};
}

static bool ReadPoint(AttributeReader& reader, float& fraction) {
    // In the order of the words below, which serve both axes: "left" and "top" are 0, "right" and
    // "bottom" 1. Anything else is read as a number.
    constexpr float fractions[] = {0, 0, 0.5f, 1, 1};
    const std::optional<unsigned> word = reader.ReadKeyword({"left", "top", "center", "right", "bottom"});
    if (word)
        fraction = fractions[*word];
    return word || reader.ReadEach({&fraction});
}

// Answers whether there was a value.
static bool ReadPlace(const LayoutElement& element, AnchorDescription& anchor) {
    bool hasValue = false;
    if (std::optional<AttributeReader> reader = element.GetReader("point")) {
        hasValue = ReadPoint(*reader, anchor.ownFraction);
        if (!hasValue)
            element.WarnOfValue("point");
        else if (!ReadPoint(*reader, anchor.dependentFraction))
            anchor.dependentFraction = anchor.ownFraction;
    }
    if (std::optional<AttributeReader> reader = element.GetReader("offset")) {
        if (reader->ReadEach({&anchor.offset})) {
            hasValue = true;
            // These two are optional, so a lone first number is no mistake.
            reader->ReadEach({&anchor.ownOffset, &anchor.dependentOffset});
        } else
            element.WarnOfValue("offset");
    }
    return hasValue;
}

static void Fill(PendingAnchor& pending, const AnchorDescription& present, const LayoutElement& element,
                 const LayoutContext& context) {
    // An element without attributes removes the anchor, whereas leaving the element out keeps it.
    if (element.attributes.IsEmpty()) {
        pending = {AnchorDescription::NotSet(), nullptr};
        return;
    }
    if (!pending.description)
        pending = {present, present.dependent};
    AnchorDescription& anchor = *pending.description;
    const bool hasValue = ReadPlace(element, anchor);
    if (const std::optional<RefPointer<Control>> dependent = ReadControlAttribute(element, "dependent", context)) {
        // Changes together with the description, so that the control held is the one it names.
        pending.dependent = *dependent;
        anchor.dependent = dependent->Get();
        anchor.followsParent = element.ReadText("dependent")->IsEmpty();
    }
    // A place alone, such as an offset on an empty slot, has nothing to be measured from and would
    // leave the anchor unset. It then refers to the parent.
    if (hasValue && !anchor.IsSet())
        anchor.followsParent = true;
}

void LayoutAnchors(Control& control, const LayoutElement& anchors, const LayoutContext& context) {
    static constexpr struct {
        const char* name;
        AnchorSlot slot;
        bool isAlone;
    } kinds[] = {
        {"hAnchor", AnchorSlot::FirstX, true},    {"hAnchorA", AnchorSlot::FirstX, false},
        {"hAnchorB", AnchorSlot::SecondX, false}, {"vAnchor", AnchorSlot::FirstY, true},
        {"vAnchorA", AnchorSlot::FirstY, false},  {"vAnchorB", AnchorSlot::SecondY, false},
    };
    PendingAnchor pending[4];
    for (const RefPointer<LayoutElement>& element : anchors.children) {
        const auto kind = std::ranges::find_if(kinds, [&](const auto& each) { return element->name == each.name; });
        if (kind == std::end(kinds)) {
            element->Warn("it is no anchor");
            continue;
        }
        const int index = static_cast<int>(kind->slot);
        Fill(pending[index], control.GetAnchor(kind->slot), *element, context);
        element->WarnOfUnread();
        // Relies on the second slot of an axis being numbered right behind its first. A lone
        // "hAnchor" thus clears what the control or an earlier "hAnchorB" had there; an "hAnchorB"
        // that comes later sets it again.
        if (kind->isAlone)
            pending[index + 1] = {AnchorDescription::NotSet(), nullptr};
    }
    control.SetAnchors(pending[0].Get(), pending[1].Get(), pending[2].Get(), pending[3].Get());
}
}
