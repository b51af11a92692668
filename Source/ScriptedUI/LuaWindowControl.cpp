/*
 * Implements a script frame that surrounds one content control with margins. A change of the
 * frame's size is passed to the content and a change of the content's size to the frame, with a
 * nesting count to end the exchange. Collapsing changes the frame's height while restoreSize keeps
 * the full size, which is also what gets saved. When a layout names a preference, the saved place
 * is applied, or the present one is stored if there is none yet.
 */
#include "Foundation/ValueText.h"
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LuaControl.h"
#include "ScriptedUI/SavedPlace.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"
#include "Settings/Preferences.h"
#include "UI/RenderControl.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
namespace {
// A frame around one control. Each follows the other's size; it can collapse to its least height, and remember all that
// in a preference: "x y width height minimised".
class LuaWindowControl : public LuaControl {
public:
    void SetMinimised(bool minimises);
    void Layout(const LayoutElement& element, LayoutContext& context) override;
    void Detach() override;

private:
    // How often frame and content may answer each other's change of size.
    static constexpr int DeepestNesting = 3;

    void LayoutEvents(const LayoutElement& element, LayoutContext& context) override;
    void OnRectangleChanged(Control& sender, const Vector2&, const Vector2&) override;
    void OnFrameChanged(Control& frame);
    void OnContentChanged(Control& changed);

    Vector2 GetMarginSize() const { return {margins.x0 + margins.x1, margins.y0 + margins.y1}; }
    void SetFrameSize(Vector2 size);
    void SetContent(const RefPointer<Control>& newContent);
    void PlaceContent();
    void Save();
    void Restore();

    RefPointer<Control> content;
    Rect margins; // left, top, right, bottom
    // Size of the uncollapsed frame, margins included. It stays valid while the frame is
    // collapsed.
    Vector2 restoreSize;
    SavedPlace place;
    bool isMinimised = false;
    int nesting = 0;
};
}

void LuaWindowControl::SetMinimised(bool minimises) {
    // The flag changes before the frame is resized. OnFrameChanged then sees a collapsed frame and
    // doesn't take its small height for the full size.
    if (std::exchange(isMinimised, minimises) == minimises)
        return;
    CallLuaMethod("OnMinimized", minimises);
    if (GetControl())
        SetFrameSize(isMinimised ? Vector2(GetControl()->GetSize().x, 0) : restoreSize);
    PlaceContent();
}

void LuaWindowControl::Layout(const LayoutElement& element, LayoutContext& context) {
    LuaControl::Layout(element, context);
    if (const auto given = element.ReadRect("contentRect")) {
        margins = *given;
        PlaceContent();
    }
    if (const RefPointer<Control> described = LayoutSingleContent(element, context))
        SetContent(described);
    // Comes after margins and content, so that the saved size has the last word over the size the
    // content asked for.
    if (place.Read(element))
        Restore();
}

void LuaWindowControl::LayoutEvents(const LayoutElement& element, LayoutContext& context) {
    LuaControl::LayoutEvents(element, context);
    context.DefineEventMethod(element, "OnMinimized", "minimized");
}

void LuaWindowControl::Detach() {
    // Empties the member before the base detaches, while this local keeps the content alive until
    // the end.
    const RefPointer<Control> old = std::move(content);
    LuaControl::Detach();
}

void LuaWindowControl::OnRectangleChanged(Control& sender, const Vector2&, const Vector2&) {
    // Handlers further down can reach scripts or release the wrapper, so it is held for the whole
    // call.
    const RefPointer<LuaControl> held(this);
    if (IsOwn(sender))
        OnFrameChanged(sender);
    else
        OnContentChanged(sender);
}

void LuaWindowControl::OnFrameChanged(Control& frame) {
    if (!isMinimised)
        restoreSize = frame.GetSize();
    // Stands before the nesting check, so the final size is saved even when it is not answered any
    // more.
    Save();
    if (nesting >= DeepestNesting)
        return;
    // Handlers run with a count of 0, 1 and 2; a fourth one inside them finds 3 and leaves the
    // size as it is.
    const ScopedValue deeper(nesting, nesting + 1);
    PlaceContent();
}

void LuaWindowControl::OnContentChanged(Control& changed) {
    if (nesting >= DeepestNesting)
        return;
    const ScopedValue deeper(nesting, nesting + 1);
    // With margins of 4, 20, 4 and 4, a content of 200 by 100 needs a frame of 208 by 124. If the
    // frame is collapsed, that size goes to restoreSize and the frame is asked for 208 by 0.
    const Vector2 size = changed.GetSize() + GetMarginSize();
    if (isMinimised)
        restoreSize = size;
    SetFrameSize({size.x, isMinimised ? 0 : size.y});
}

void LuaWindowControl::SetFrameSize(Vector2 size) {
    if (const RefPointer<Control> frame = GetControl())
        frame->SetSize(size);
}

void LuaWindowControl::SetContent(const RefPointer<Control>& newContent) {
    if (newContent == content || !GetControl())
        return;
    const RefPointer<Control> old = std::exchange(content, newContent);
    // Done before the old content loses its parent, so that its changes from then on are no longer
    // taken for those of the content.
    ObserveOnly({content.Get()});
    if (old)
        old->SetParent(nullptr);
    newContent->SetVisible(true);
    // A content larger than its least size is taken to have a size of its own, and the frame
    // adapts to it. Otherwise the frame keeps its size and the content is fitted in below.
    if (newContent->GetSize() != newContent->GetMinSize())
        SetFrameSize(newContent->GetSize() + GetMarginSize());
    PlaceContent();
}

void LuaWindowControl::PlaceContent() {
    const RefPointer<Control> frame = GetControl(), placed = content;
    if (!frame || !placed)
        return;
    // Worked out from the full size, so a collapsed frame doesn't squeeze its content.
    const Vector2 offered = restoreSize - GetMarginSize();
    placed->SetSize(offered);
    // The content may not accept the size. Offered 200 by 100 but insisting on a width of 250,
    // with margins of 8 and 24 in all, it makes the frame 258 by 124.
    if (placed->GetSize() != offered)
        frame->SetSize(placed->GetSize() + Vector2(GetMarginSize().x, isMinimised ? 0 : GetMarginSize().y));
    constexpr float collapsedInset = 10;
    // In a collapsed frame the corner lies 10 short of the right edge, at 248 for a width of 258,
    // instead of at the left and top margins.
    const Vector2 corner = isMinimised ? Vector2(frame->GetSize().x - collapsedInset, 0) : margins.Position();
    placed->SetAnchor(AnchorPoint::TopLeft, AnchorPoint::TopLeft, Vector2() - corner);
}

void LuaWindowControl::Save() {
    if (place.key.IsEmpty() || !GetControl())
        return;
    String text;
    // Writes the full size even when collapsed, so that a frame restored as collapsed can still be
    // opened to its old height.
    for (const Vector2& pair : {GetControl()->GetPosition(), restoreSize}) {
        AppendValue(text, pair);
        text += " ";
    }
    AppendValue(text, isMinimised);
    Preferences::Instance()->SetString(String(place.key), text);
}

void LuaWindowControl::Restore() {
    const RefPointer<Control> frame = GetControl();
    if (!frame || place.key.IsEmpty())
        return;
    String text;
    if (!Preferences::Instance()->GetString(place.key, text))
        return Save();
    AttributeReader reader(text);
    Vector2 position, size;
    reader.ReadEach({&position.x, &position.y, &size.x, &size.y});
    // The size goes in before the collapsing: a frame that is already collapsed would not pass it
    // on to restoreSize. The text was read beforehand, as these changes may run through Save and
    // overwrite the preference.
    place.Apply(*frame, position, size);
    SetMinimised(reader.ReadBool().value_or(false));
    frame->ConstrainToParent();
}

void RegisterWindowControlClass(LuaState& state, ControlManager& manager) {
    RegisterClass(state, "WindowControl", "Control")
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent) {
                 const RefPointer<RenderControl> frame = NewTransparentControl(manager);
                 frame->RemoveBehaviour(SizeFromImage);
                 (new LuaWindowControl)->CreateControl(self, parent, frame);
             })
        .Add("Minimize", [](LuaWindowControl& self) { self.SetMinimised(true); })
        .Add("Restore", [](LuaWindowControl& self) { self.SetMinimised(false); });
}
}
