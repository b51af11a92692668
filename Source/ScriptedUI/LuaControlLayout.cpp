// How a LuaControl reads its layout.
#include "ScriptedUI/LayoutAnchors.h"
#include "ScriptedUI/LayoutResources.h"
#include "ScriptedUI/LuaControl.h"
#include "Scripting/LayoutContext.h"
#include "UI/CursorNameTable.h"
#include "UI/RenderControl.h"
#include "UI/SelectionMask.h"

namespace PLOQ {
// Tells three cases apart. Without the attribute there is no value, and callers leave things as
// they are. A path that leads to nil gives a null control without a warning, so "parent" can take
// a control out of its parent. Anything else that is no control also gives null, but with a
// warning.
std::optional<RefPointer<Control>> ReadControlAttribute(const LayoutElement& element, const char* attribute,
                                                        const LayoutContext& context) {
    const std::optional<LuaObject> value = context.Lookup(element, attribute);
    if (!value)
        return std::nullopt;
    const RefPointer<Control> control = ObjectOf<Control>(*value);
    if (!control && !value->IsNil())
        element.Warn(String(attribute) + " leads to something that is no control");
    return control;
}

std::optional<CursorId> ReadCursorAttribute(const LayoutElement& element, CursorId present) {
    const std::optional<String> text = element.ReadText("cursor");
    if (!text)
        return std::nullopt;
    unsigned pos = 0;
    // Both a missing attribute and a name that isn't found can end as no value; LayoutInput checks
    // HasAttribute to warn only of the second.
    return AttributeReader(*text).TakeKeep() ? present : CursorNameTable::FindId(*text, pos);
}

static RefPointer<Control> CreateContentControl(const LayoutElement& element, LayoutContext& context) {
    const LuaObject child = context.CreateChild(element);
    const RefPointer<Control> control = ObjectOf<Control>(child);
    // Warns only when a table was made that stands for no control; a child that gave no table at
    // all is passed over here.
    if (!control && child.IsTable())
        element.Warn("it is no control");
    return control;
}

// Children that are no control are skipped, and the rest reach `take` in the order of the layout.
void LayoutContent(const LayoutElement& element, LayoutContext& context, const std::function<void(Control&)>& take) {
    if (const LayoutElement* content = element.FindChild("Content"))
        for (const RefPointer<LayoutElement>& child : content->children)
            if (const RefPointer<Control> control = CreateContentControl(*child, context))
                take(*control);
}

RefPointer<Control> LayoutSingleContent(const LayoutElement& element, LayoutContext& context) {
    const LayoutElement* content = element.FindChild("Content");
    // Looks at the first child alone: if that is no control the result is null, even when a later
    // one would do.
    return content && !content->children.IsEmpty() ? CreateContentControl(*content->children[0], context) : nullptr;
}

// Attributes that are absent leave the control as it is. The order matters: the parent is set
// first, the limits are in force before the size is set, and the anchors come last, when parent
// and size are settled.
static void LayoutGeometry(Control& control, const LayoutElement& element, const LayoutContext& context) {
    if (const auto parent = ReadControlAttribute(element, "parent", context))
        control.SetParent(parent->Get());
    if (const auto position = element.ReadPair("position"))
        control.SetPosition(*position);
    if (const auto size = element.ReadPair("minSize"); size && !control.SetMinSize(*size))
        element.WarnOfValue("minSize");
    if (const auto size = element.ReadPair("maxSize"); size && !control.SetMaxSize(*size))
        element.WarnOfValue("maxSize");
    if (const auto size = element.ReadPair("size")) {
        control.SetSize(*size);
        // This runs before LayoutDrawing, so the behaviour is already gone when the image is set.
        control.RemoveBehaviour(SizeFromImage);
    }
    if (const LayoutElement* anchors = element.FindChild("Anchors"))
        LayoutAnchors(control, *anchors, context);
}

static void LayoutInput(Control& control, const LayoutElement& element) {
    if (const auto isHit = element.ReadBool("hit"))
        control.SetHitWithoutMask(*isHit);
    // The mask itself may be null here; that is passed on and differs from having no mask
    // attribute, which changes nothing.
    if (const auto mask = ReadSelectionMask(element))
        control.SetSelectionMask(mask->Get());
    if (const auto isVisible = element.ReadBool("visible"))
        control.SetVisible(*isVisible);
    if (const auto isEnabled = element.ReadBool("enable"))
        control.SetEnable(*isEnabled);
    if (const auto cursor = ReadCursorAttribute(element, control.GetCursor()))
        control.SetCursor(*cursor);
    else if (element.HasAttribute("cursor"))
        element.WarnOfValue("cursor");
}

static void LayoutColour(BufferedAbleRenderControl& control, const LayoutElement& element) {
    if (const auto alpha = element.ReadNumber("alpha"))
        control.SetAlpha(*alpha);
    if (std::optional<AttributeReader> reader = element.GetReader("blendColor")) {
        // Starts from the present colour, so that a component the reader leaves untouched keeps
        // its value. The copy is written back only when all four were read; otherwise the
        // control's colour stays.
        Color color = control.GetBlendColor();
        if (reader->ReadEach({&color.r, &color.g, &color.b, &color.a}))
            control.SetBlendColor(color);
        else
            element.WarnOfValue("blendColor");
    }
}

static void LayoutFrame(RenderControl& control, const LayoutElement& element) {
    std::optional<AttributeReader> reader = element.GetReader("drawImageAsFrame");
    if (!reader)
        return;
    // Expects three column widths, three row widths and an optional flag. The values 4, 8, 4, 2,
    // 6, 2 give columns of 4, 8, 4 and rows of 2, 6, 2; without the flag the center stays empty.
    FrameWidths columns, rows;
    for (FrameWidths* widths : {&columns, &rows})
        if (!reader->ReadEach({&widths->start, &widths->middle, &widths->end})) {
            // A bad group is reported but doesn't end the reading: the reader moves on to the next
            // one, and the frame is set all the same.
            element.WarnOfValue("drawImageAsFrame");
            reader->SkipSeparator();
        }
    using Center = RenderControl::FrameCenter;
    control.SetFrame(columns, rows, reader->ReadBool().value_or(false) ? Center::Drawn : Center::Empty);
    control.SetDrawImageAsFrame(true);
}

// Font, text and alignment come before the two resizing attributes, as these measure the text as
// it stands by then.
static void LayoutText(RenderControl& control, const LayoutElement& element, const LayoutStore& store) {
    if (const auto font = ReadFontAttribute(element, store, control.GetManager()))
        control.SetFont(font->Get());
    if (const auto text = ReadShownText(element))
        control.SetText(*text);
    // The result is cast straight to the enum, so the order of these words must follow that of
    // HorizontalAlignment. The same holds for vAlignment below.
    if (const auto alignment = element.ReadKeyword("hAlignment", {"Left", "Right", "Center"}))
        control.SetHAlignment(static_cast<RenderControl::HorizontalAlignment>(*alignment));
    if (const auto alignment = element.ReadKeyword("vAlignment", {"Top", "Bottom", "Center"}))
        control.SetVAlignment(static_cast<RenderControl::VerticalAlignment>(*alignment));
    if (const auto offset = element.ReadNumber("hAlignmentOffset"))
        control.SetHAlignmentOffset(*offset);
    if (const auto offset = element.ReadNumber("vAlignmentOffset"))
        control.SetVAlignmentOffset(*offset);

    // The keep mark reuses the maximum width of the present text layout, or 0 when there is none.
    // Otherwise the attribute has to be an integer, or nothing is resized.
    if (std::optional<AttributeReader> reader = element.GetReader("resizeToFitText"); reader && reader->TakeKeep())
        control.ResizeToFitText(control.GetTextLayout() ? control.GetTextLayout()->GetMaxWidth() : 0);
    else if (const auto maxWidth = element.ReadInteger("resizeToFitText"))
        control.ResizeToFitText(*maxWidth);
    // Only the presence of the attribute counts; its value isn't read, so even "false" resizes.
    if (element.HasAttribute("resizeHeightToFitText"))
        control.ResizeHeightToFitText();
}

void LuaControl::Layout(const LayoutElement& element, LayoutContext& context) {
    // Children, augmentations and events may run scripts that unbind this wrapper and drop its own
    // reference, so the control is held for the whole layout.
    const RefPointer<Control> target = GetControl();
    if (!target)
        return;
    LayoutGeometry(*target, element, context);
    LayoutInput(*target, element);
    if (auto* coloured = dynamic_cast<BufferedAbleRenderControl*>(target.Get()))
        LayoutColour(*coloured, element);
    if (auto* drawn = dynamic_cast<RenderControl*>(target.Get()))
        LayoutDrawing(*drawn, element, context);
    // Handlers written in this element are defined after its properties, so setting those doesn't
    // call them. They are in place before the augmentations and children are laid out.
    LayoutEvents(element, context);
    context.LayoutChildren(element, "Augmentations");
    LuaLayout::Layout(element, context);
    context.LayoutChildren(element, "Children");
}

void LuaControl::LayoutDrawing(RenderControl& target, const LayoutElement& element, LayoutContext& context) {
    if (const auto isTransparent = element.ReadBool("transparent"))
        target.SetTransparent(*isTransparent);
    // The image comes before the offset, because ShiftImage starts from the rectangle that is set
    // here. Derived classes can replace either step.
    ApplyImage(target, ReadImageAttributes(element, target.GetManager()));
    if (const auto offset = element.ReadPair("imageOffset"))
        ShiftImage(target, *offset);
    LayoutFrame(target, element);
    LayoutText(target, element, context.GetStore());
}

void LuaControl::ApplyImage(RenderControl& target, const LayoutImage& image) {
    // A texture value that holds null is still passed on and so differs from no texture at all,
    // where a rectangle alone changes only the part of the present image that is shown.
    if (image.texture)
        target.SetImage(image.texture->Get(), image.rect);
    else if (image.rect)
        target.SetImageRect(image.rect);
}

void LuaControl::ShiftImage(RenderControl& target, const Vector2& offset) {
    // Moves the rectangle and keeps its size: one at 10, 20 of 32 by 32 with the offset 5, 0 goes
    // to 15, 20. The offset adds to whatever is set at the time.
    target.SetImageRect(Rect(target.GetImageRect().Position() + offset, target.GetImageRect().Size()));
}

void LuaControl::LayoutEvents(const LayoutElement& element, LayoutContext& context) {
    for (const char* event : {"OnRectangleChanged", "OnShown", "OnHidden", "OnEnabled", "OnDisabled"})
        context.DefineEventMethod(element, event);
    // The parameter names must keep the order in which the event methods of LuaControl pass their
    // arguments.
    for (const char* event : {"OnMousePressed", "OnMouseReleased", "OnMouseClicked"})
        context.DefineEventMethod(element, event, "x,y,button");
    context.DefineEventMethod(element, "OnChar", "char,modifiers,repeated");
    // Updates are observed only when the element defines a handler for them, so other controls
    // cost nothing per update.
    if (context.DefineEventMethod(element, "OnUpdate"))
        ConnectUpdateObserver(nullptr);
}
}
