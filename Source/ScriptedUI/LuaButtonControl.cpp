/*
 * Gives a button its looks, one for each state, and links it to a command. Layout runs the general
 * layout first, then connects the command, then reads the children that describe single states, so
 * these refine what the element set for all looks. Changes of image, colour and cursor go into the
 * state descriptions and not just to the control, because the button takes its appearance from
 * them when it shows a state. Enabling follows the command, and a left click runs it.
 */
#include "ScriptedUI/LuaButtonControl.h"
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LayoutResources.h"
#include "ScriptedUI/LuaCommand.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"
#include "UI/ButtonControl.h"

namespace PLOQ {
using Look = ButtonControl::StateDescription;

// Works on a copy of each look and writes it back, since the change has to go through
// SetStateDescription. A control that is no button is left alone.
static void ChangeAllLooks(RenderControl& control, const std::function<void(Look&)>& change) {
    ButtonControl* button = dynamic_cast<ButtonControl*>(&control);
    for (unsigned index = 0; button && index < button->GetStateDescriptionCount(); ++index) {
        Look look = button->GetStateDescription(index);
        change(look);
        button->SetStateDescription(index, look);
    }
}

static void TakeImage(Look& look, const LayoutImage& image) {
    look.image = image.texture.value_or(look.image);
    // A new image without a rectangle resets the old one, which belonged to the former image.
    // Without either, the rectangle stays; a rectangle alone selects another part of the present
    // image.
    look.imageRect = image.rect.value_or(image.texture ? Rect() : look.imageRect);
}

// Starts from the look passed in, so that a state's element needs to name only what differs.
static Look ReadLook(Look look, const LayoutElement& element, const LayoutStore& store, ControlManager& manager) {
    if (std::optional<AttributeReader> reader = element.GetReader("blendColor"))
        reader->ReadEach({&look.blendColor.r, &look.blendColor.g, &look.blendColor.b, &look.blendColor.a});
    TakeImage(look, ReadImageAttributes(element, manager));
    look.text = ReadShownText(element).value_or(look.text);
    look.font = ReadFontAttribute(element, store, manager).value_or(look.font);
    element.WarnOfUnread();
    return look;
}

void LuaButtonControl::Layout(const LayoutElement& element, LayoutContext& context) {
    LuaControl::Layout(element, context);
    // A nil value is accepted and unlinks the command; the warning is for other values that are no
    // command.
    if (const auto command = context.Lookup(element, "command"); command && !ConnectCommandObserver(*this, *command))
        element.Warn("command leads to something that is no command");
    LayoutStates(element, context, "", 0);
}

void LuaButtonControl::LayoutStates(const LayoutElement& element, const LayoutContext& context, const String& prefix,
                                    unsigned firstIndex) {
    const RefPointer<ButtonControl> button = GetControlAs<ButtonControl>();
    unsigned index = firstIndex;
    for (const char* state : {"Up", "Over", "Down", "Disabled"}) {
        if (const LayoutElement* described = button ? element.FindChild(prefix + state) : nullptr)
            button->SetStateDescription(index, ReadLook(button->GetStateDescription(index), *described,
                                                        context.GetStore(), button->GetManager()));
        // Counts undescribed states too: with firstIndex 0, a lone "Disabled" still changes look
        // 3. The order of the names must match that of the button's states.
        ++index;
    }
}

// Text and font reach all looks by themselves. That shows the present look anew, so the rest must be in the looks
// first.
void LuaButtonControl::LayoutDrawing(RenderControl& target, const LayoutElement& element, LayoutContext& context) {
    const std::optional<CursorId> cursor = ReadCursorAttribute(element, target.GetCursor());
    // The attribute only tells whether to act. The colour comes from the target, which must have
    // received it before this call.
    const auto color = element.HasAttribute("blendColor") ? std::optional(target.GetBlendColor()) : std::nullopt;
    if (cursor || color)
        ChangeAllLooks(target, [&](Look& look) {
            look.cursor = cursor.value_or(look.cursor);
            look.blendColor = color.value_or(look.blendColor);
        });
    LuaControl::LayoutDrawing(target, element, context);
}

void LuaButtonControl::ApplyImage(RenderControl& target, const LayoutImage& image) {
    if (image.texture || image.rect)
        ChangeAllLooks(target, [&](Look& look) { TakeImage(look, image); });
}

void LuaButtonControl::ShiftImage(RenderControl& target, const Vector2& offset) {
    // The same offset goes to all states: with an offset of 16, rectangles starting at x 0 and 32
    // move to 16 and 48.
    ChangeAllLooks(target, [&](Look& look) { look.imageRect.MoveTo(look.imageRect.Position() + offset); });
}

void LuaButtonControl::OnMouseClicked(Control& sender, const Vector2& point, int button) {
    // The script's click handler or the command may drop the last other reference to this object.
    const RefPointer<LuaControl> held(this);
    LuaControl::OnMouseClicked(sender, point, button);
    // The command is fetched after the script's handler has run, so a link changed there already
    // counts for this click.
    if (const RefPointer<Command> command = GetCommand(); command && button == LeftButton && IsOwn(sender))
        command->Do();
}

void LuaButtonControl::OnEnableChanged(bool isEnabled) {
    if (const RefPointer<Control> button = GetControl())
        button->SetEnable(isEnabled);
}

// Both bases declare this method, and each has its own links to give up.
void LuaButtonControl::OnFinalRelease() {
    CommandObserver::OnFinalRelease();
    LuaControl::OnFinalRelease();
}

void RegisterButtonControlClass(LuaState& state, ControlManager& manager) {
    RegisterClass(state, "ButtonControl", "Control")
        .Add("Create", [&manager](const NewInstance& self, const LuaObject& parent) {
            (new LuaButtonControl)->CreateControl(self, parent, new ButtonControl(manager));
        });
}
}
