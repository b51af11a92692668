/*
 * Shows a single content control inside an area that is itself a child of the container's control,
 * and reports to the script what it needs for scrolling and zooming. Attach makes the area, Layout
 * or SetContent puts the content in, and later changes of size, position or scale run through
 * ReportChanges to Report, which tells only what differs from the last report. Wheel events come
 * from the content, from the area or through the control manager, and end in one script event that
 * names the place. Script events may change or detach the container, so the code holds references
 * and looks at its members again after them.
 */
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LuaControl.h"
#include "ScriptedUI/NewsForScripts.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"
#include "UI/ControlManager.h"
#include "UI/RenderControl.h"

namespace PLOQ {
namespace {
// Shows one control through an area inside its frame, and tells the script all that it needs to scroll and zoom it.
class LuaContainerControl : public LuaControl, public ControlManagerObserver {
public:
    LuaObject GetContent() const { return GetLuaObjectForControl(content.Get()); }
    Vector2 GetContentExtent() const;

    bool HearsWheelInArea() const { return hearsWheelInArea; }
    void SetHearsWheelInArea(bool hears);
    bool HearsWheelOnChildren() const { return ControlManagerObserver::GetSubject() != nullptr; }
    void SetHearsWheelOnChildren(bool hears);

    void Layout(const LayoutElement& element, LayoutContext& context) override;
    bool Attach(Control& newControl, const String& newName) override;
    void Detach() override;
    void OnFinalRelease() override;

private:
    // Reaches the script as the argument `type` of OnContentMouseWheel, so the order of these
    // names matters to scripts.
    enum class WheelPlace { Content, Area, ChildOfContent };

    void OnRectangleChanged(Control& sender, const Vector2& oldPosition, const Vector2& oldSize) override;
    void OnScaleChanged(Control& sender, const Vector2& oldScale) override;
    void OnMouseWheel(Control& sender, int axis, float delta) override;
    void OnManagerMouseWheel(int axis, float delta) override;

    void SetContent(const RefPointer<Control>& newContent);
    void ReportChanges();
    void Report(const char* event, Vector2& reported, Vector2 now);

    // The content is a child of the area. When there is content there is an area too, as Detach
    // clears both and SetContent needs an area.
    RefPointer<Control> area, content;
    // As the script has heard them last.
    Vector2 sizeDifference, contentPosition, contentSize, contentScale = {1, 1};
    // Kept apart from the area, whose wheel events are passed on only while this is set.
    bool hearsWheelInArea = false;
};
}

// Rounds each axis up, so that a script scrolls far enough to show a partly covered last pixel:
// 100.2 becomes 101. Without content it is zero.
Vector2 LuaContainerControl::GetContentExtent() const {
    return content ? Vector2(std::ceil(content->GetExtent().x), std::ceil(content->GetExtent().y)) : Vector2();
}

void LuaContainerControl::SetHearsWheelInArea(bool hears) {
    hearsWheelInArea = hears;
    if (!area)
        return;
    // Lets the area be hit on its empty places too; with no behaviour flags it takes no mouse
    // input of its own.
    area->SetHitWithoutMask(hears);
    area->SetBehaviourFlags(hears ? TakesMouseInput : 0u);
}

void LuaContainerControl::SetHearsWheelOnChildren(bool hears) {
    // The observed manager is itself the stored setting, which HearsWheelOnChildren reads. Without
    // a control there is no manager to observe, and the setting stays off.
    ControlManagerObserver::SetSubject(hears && GetControl() ? &GetControl()->GetManager() : nullptr);
}

void LuaContainerControl::Layout(const LayoutElement& element, LayoutContext& context) {
    LuaControl::Layout(element, context);
    // The event methods must exist before the content is set at the end, since SetContent already
    // calls them.
    context.DefineEventMethod(element, "OnContentChanged");
    for (const char* event :
         {"OnSizeDifferenceChanged", "OnContentPositionChanged", "OnContentSizeChanged", "OnContentScaleChanged"})
        context.DefineEventMethod(element, event, "x, y");
    context.DefineEventMethod(element, "OnContentMouseWheel", "axis, delta, type");

    // The values x0 and y0 change their sign: 4, 6, -4, -6 becomes -4, -4, -6, -6, so equal
    // margins give equal numbers. The temporary reference keeps the area alive if the change of
    // size leads to a detach.
    if (const auto margins = element.ReadRect("contentRect"); margins && area)
        RefPointer<Control>(area)->SetFillAnchors(-margins->x0, margins->x1, -margins->y0, margins->y1);
    if (const auto hears = element.ReadBool("notifyMouseWheelInContentRect"))
        SetHearsWheelInArea(*hears);
    if (const auto hears = element.ReadBool("notifyMouseWheelForContentChildren"))
        SetHearsWheelOnChildren(*hears);
    if (const RefPointer<Control> described = LayoutSingleContent(element, context))
        SetContent(described);
}

bool LuaContainerControl::Attach(Control& newControl, const String& newName) {
    if (!LuaControl::Attach(newControl, newName))
        return false;
    area = new Control(newControl.GetManager());
    area->Create({.parent = &newControl});
    area->SetFillAnchors();
    // Until there is content, the area is the only further control to watch.
    ObserveOnly({area.Get()});
    return true;
}

void LuaContainerControl::Detach() {
    // Empties the members first, so that events during the detaching find neither control, while
    // the locals keep both alive to the end.
    const RefPointer<Control> oldArea = std::move(area), oldContent = std::move(content);
    ControlManagerObserver::Detach();
    LuaControl::Detach();
}

void LuaContainerControl::OnFinalRelease() {
    ControlManagerObserver::OnFinalRelease();
    LuaControl::OnFinalRelease();
}

// The new content must not be null. Setting the same content again does nothing and raises no
// event.
void LuaContainerControl::SetContent(const RefPointer<Control>& newContent) {
    const RefPointer<Control> heldArea = area;
    if (!area || newContent == content)
        return;
    // With no content set, ReportChanges stays silent while the controls change their parents.
    const RefPointer<Control> old = std::exchange(content, nullptr);
    ObserveOnly({area.Get()});
    if (old)
        old->SetParent(nullptr);
    newContent->SetParent(heldArea.Get());
    newContent->SetVisible(true);
    // Changing the parent or the visibility can lead to a detach, which leaves no area to show the
    // content in.
    if (!area)
        return;
    content = newContent;
    ObserveOnly({area.Get(), content.Get()});
    // The script hears of the new content before its measures. It may replace or remove it here,
    // which ReportChanges allows for.
    CallLuaMethod("OnContentChanged");
    ReportChanges();
}

// Each event may take the content away.
void LuaContainerControl::ReportChanges() {
    const RefPointer<LuaControl> held(this);
    if (content)
        Report("OnContentPositionChanged", contentPosition, content->GetPosition());
    if (content)
        Report("OnContentSizeChanged", contentSize, content->GetSize());
    if (content)
        Report("OnContentScaleChanged", contentScale, content->GetScale());
    // Negative when the content is larger than the area: 200 less an extent of 250.5, rounded up
    // to 251, gives -51.
    if (content)
        Report("OnSizeDifferenceChanged", sizeDifference, area->GetSize() - GetContentExtent());
}

void LuaContainerControl::Report(const char* event, Vector2& reported, Vector2 now) {
    // The last reports outlive a change of content, so new content of the same size raises no size
    // event. The first comparison is with zero, or with 1 for the scale.
    if (now == reported)
        return;
    // Stored before the script is called, so that a change made within the event is compared with
    // the newest value and the same news isn't told twice.
    const Vector2 old = std::exchange(reported, now);
    const auto ifChanged = [](float value, float before) {
        return value == before ? std::nullopt : std::optional(value);
    };
    const NewsForScripts news;
    // An axis that stayed the same is passed as an empty optional: going from 0, 0 to 0, -20
    // reports nothing for x and -20 for y.
    CallLuaMethod(event, ifChanged(now.x, old.x), ifChanged(now.y, old.y));
}

void LuaContainerControl::OnRectangleChanged(Control& sender, const Vector2& oldPosition, const Vector2& oldSize) {
    // The container's own control gets the usual handling. A change of the area or the content
    // alters the measures instead.
    if (IsOwn(sender))
        LuaControl::OnRectangleChanged(sender, oldPosition, oldSize);
    else
        ReportChanges();
}

void LuaContainerControl::OnScaleChanged(Control& sender, const Vector2&) {
    if (content == &sender)
        ReportChanges();
}

// The content reports its wheel without any setting; the area needs hearsWheelInArea.
void LuaContainerControl::OnMouseWheel(Control& sender, int axis, float delta) {
    if (content == &sender)
        CallLuaMethod("OnContentMouseWheel", axis, delta, WheelPlace::Content);
    else if (area == &sender && hearsWheelInArea)
        CallLuaMethod("OnContentMouseWheel", axis, delta, WheelPlace::Area);
}

void LuaContainerControl::OnManagerMouseWheel(int axis, float delta) {
    // The subject can't be null here, as the call comes from it. The event concerns the whole
    // manager, so the control under the mouse decides whether it belongs to the content.
    const Control* hot = ControlManagerObserver::GetSubject()->GetHotControl();
    if (content && hot && hot->IsDescendantOf(*content))
        CallLuaMethod("OnContentMouseWheel", axis, delta, WheelPlace::ChildOfContent);
}

void RegisterContainerControlClass(LuaState& state, ControlManager& manager) {
    using Self = LuaContainerControl;
    // Scripts can read the content, but these methods offer no way to set it; it comes from the
    // layout.
    RegisterClass(state, "ContainerControl", "Control")
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent) {
                 (new Self)->CreateControl(self, parent, NewTransparentControl(manager));
             })
        .Add("GetContent", &Self::GetContent)
        .Add("GetContentExtent", &Self::GetContentExtent)
        .Add("GetNotifyMouseWheelInContentRect", &Self::HearsWheelInArea)
        .Add("SetNotifyMouseWheelInContentRect", [](Self& self, TrueByDefault on) { self.SetHearsWheelInArea(on); })
        .Add("GetNotifyMouseWheelForContentChildren", &Self::HearsWheelOnChildren)
        .Add("SetNotifyMouseWheelForContentChildren",
             [](Self& self, TrueByDefault on) { self.SetHearsWheelOnChildren(on); });
}
}
