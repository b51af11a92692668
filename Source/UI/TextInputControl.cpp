#include "UI/TextInputControl.h"
#include "Foundation/NumberText.h"
#include "Render/FontPlatform.h"
#include "Render/Render.h"
#include "Render/TextLayoutRender.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include <charconv>

namespace PLOQ {
TextInputControl::TextInputControl(ControlManager& controlManager, const TextFieldSettings& fieldSettings)
    : Control(controlManager), settings(fieldSettings) {
    AddBehaviour(TakesMouseInput | TakesKeyboardFocus);
    Render& render = controlManager.GetRender();
    Font::SystemTypeFontArgs fontArguments(Font::SystemType::ControlContent);
    fontArguments.color = Color::Black();
    TextLayout::CreateArgs arguments("");
    arguments.font = font = render.CreateObject<Font>(fontArguments);
    layout = render.CreateObject<TextLayoutRender>(arguments);
}

TextInputControl::~TextInputControl() = default;

void TextInputControl::SetText(const String& newText) {
    if (field)
        field->SetText(newText);
    ShowText(newText);
}

void TextInputControl::ShowText(const String& newText) {
    const HeldControl held(this);
    text = newText;
    if (layout)
        layout->SetText(text);
    Invalidate();
    Notifier<TextInputControlObserver>::Notify(&TextInputControlObserver::OnTextChanged, std::ref(*this));
}

void TextInputControl::SelectAll() {
    if (HasKeyboardFocus())
        field->SelectAll();
}

bool TextInputControl::SetFont(Font* newFont) {
    const auto* platformFont = dynamic_cast<const FontPlatform*>(newFont);
    if (!platformFont || !layout)
        return false;
    font = newFont;
    layout->SetFont(newFont);
    if (field)
        field->SetFont(*platformFont);
    Invalidate();
    return true;
}

bool TextInputControl::SetHeightInLines(int count) {
    if (!layout)
        return false;
    layout->SetMaxWidth(0);
    layout->SetText("Yy");
    const float lineHeight = layout->GetSize().y;
    layout->SetText(text);
    return SetSize({GetSize().x, lineHeight * static_cast<float>(count) + 2});
}

void TextInputControl::SetDisabledColor(const Color& color) {
    disabledColor = color;
    Invalidate();
}

void TextInputControl::SetMode(Kind newKind) {
    if (std::exchange(kind, newKind) != newKind)
        SetText({});
}

void TextInputControl::SetReal(float value) {
    constexpr int mostDecimals = 50;
    char digits[LongestNumberText];
    const char* end =
        std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, std::clamp(decimals, 0, mostDecimals))
            .ptr;
    String written(digits, static_cast<unsigned>(end - digits));
    const bool isNegativeZero = written.StartsWithDash() && written.FindFirstNotOf("-0.") < 0;
    SetText(isNegativeZero ? written.Substring(1, written.Length() - 1) : written);
}

float TextInputControl::GetReal() const {
    String number;
    for (const char16_t unit : text)
        number.AppendChars(1, unit == ',' ? u'.' : unit);
    unsigned pos = 0;
    float value = 0;
    return number.ParseFloat(pos, value) ? value : 0;
}

bool TextInputControl::AcceptsText(const String& edited) const {
    if (kind == Kind::FreeText)
        return true;
    int separatorsLeft = kind == Kind::Real ? 1 : 0;
    for (unsigned i = 0; i < edited.Length(); ++i) {
        const char16_t unit = edited[i];
        const bool isDigit = unit >= '0' && unit <= '9', isSign = unit == '-' && i == 0 && kind != Kind::UInt;
        if (!isDigit && !isSign && !((unit == '.' || unit == ',') && separatorsLeft-- > 0))
            return false;
    }
    return true;
}

void TextInputControl::OnFieldEdited() {
    if (const String edited = field->GetText(); edited != text)
        ShowText(edited);
}

static Rect GetRootRect(const Control& control) {
    const Vector2 corner = control.GetRootPosition();
    return {corner, control.ToRootPoint(control.GetSize()) - corner};
}

void TextInputControl::KeyboardFocusGained(FocusReason reason, Control* previous, int modifiers) {
    if (!field) {
        field = std::make_unique<NativeTextField>(static_cast<Owner&>(*this), GetManager().GetWindow(), settings);
        field->SetText(text);
        SetFont(font.Get());
    }
    lastPlace = GetRootRect(*this);
    isMoving = false;
    PlaceField();
    field->Show();
    for (const int button : {LeftButton, RightButton, MiddleButton})
        if (reason == FocusReason::MousePress && IsButtonPressed(button))
            field->PressMouse(GetManager().GetMousePosition() - GetRootPosition(), button);
    follower.SetSubject(&GetManager().GetUpdater());
    keyKeeper.Observe(&GetManager().GetWindow());
    Control::KeyboardFocusGained(reason, previous, modifiers);
}

void TextInputControl::KeyboardFocusLost(Control* next) {
    follower.Detach();
    keyKeeper.StopObserving();
    if (field) {
        field->Hide();
        OnFieldEdited();
    }
    Control::KeyboardFocusLost(next);
}

void TextInputControl::Hidden() {
    SetKeyboardFocus(false);
    Control::Hidden();
}

void TextInputControl::Enabled() {
    Invalidate();
    Control::Enabled();
}

void TextInputControl::Disabled() {
    Invalidate();
    SetKeyboardFocus(false);
    Control::Disabled();
}

// In root units: what the controls above it in the tree leave of it.
Rect TextInputControl::GetVisiblePart() const {
    Rect part = GetRootRect(*this);
    for (const Control* above = GetParent(); above; above = above->GetParent())
        part.Intersect(GetRootRect(*above));
    return part;
}

// Whatever is worth seeing is larger than the distance between two of the points that are tried.
bool TextInputControl::IsCovered() const {
    constexpr float distance = 12;
    const Rect part = GetVisiblePart();
    if (!part.HasArea())
        return false;
    for (float y = part.y0; y < part.y1 - 1 + distance; y += distance)
        for (float x = part.x0; x < part.x1 - 1 + distance; x += distance) {
            const Control* hit = GetManager().ControlAt({Min(x, part.x1 - 1), Min(y, part.y1 - 1)});
            if (hit && hit != this && !IsDescendantOf(*hit) && !hit->IsDescendantOf(*this))
                return true;
        }
    return false;
}

void TextInputControl::PlaceField() {
    // The desktop would show it ahead of the panel that it slides with. What is drawn holds the same text.
    field->SetPlace(GetRootRect(*this), isMoving ? Rect() : GetVisiblePart());
}

void TextInputControl::Follower::Update() {
    const Rect place = GetRootRect(control);
    control.isMoving = std::exchange(control.lastPlace, place) != place;
    if (control.IsCovered())
        control.SetKeyboardFocus(false);
    else
        control.PlaceField();
}

// Mouse and keys come here only where the native field has not taken them itself.
void TextInputControl::MousePressed(const Vector2& point, int button) {
    if (HasKeyboardFocus())
        field->PressMouse(ToRootPoint(point) - GetRootPosition(), button);
    Control::MousePressed(point, button);
}

void TextInputControl::MouseDoubleClicked(const Vector2& point, int button) {
    if (HasKeyboardFocus() && button == LeftButton)
        field->DoubleClickMouse(ToRootPoint(point) - GetRootPosition());
    Control::MouseDoubleClicked(point, button);
}

void TextInputControl::MouseMoved(const Vector2& point) {
    if (HasKeyboardFocus() && IsButtonPressed(LeftButton) && !GetManager().IsMouseLost())
        field->DragMouse(ToRootPoint(point) - GetRootPosition());
    Control::MouseMoved(point);
}

void TextInputControl::MouseReleased(const Vector2& point, int button) {
    if (HasKeyboardFocus() && !GetManager().IsMouseLost())
        field->ReleaseMouse(ToRootPoint(point) - GetRootPosition(), button);
    Control::MouseReleased(point, button);
}

// What the field itself makes use of is told to no observer, as when the native field takes it straight from the
// desktop.
bool TextInputControl::IsForField(Key key, int modifiers) const {
    const bool isEnter = key == Key::Return && !settings.isMultiline;
    return field && !isEnter && IsEditingKey(key, modifiers);
}

void TextInputControl::KeyPressed(Key key, int modifiers, bool repeated) {
    if (IsForField(key, modifiers)) {
        field->PressKey(key, modifiers);
        OnFieldEdited();
        return GetManager().KeepInput();
    }
    if (field && key == Key::Return && !settings.isMultiline) {
        OnFieldEdited();
        Notifier<TextInputControlObserver>::Notify(&TextInputControlObserver::OnTextEntered, std::ref(*this));
    }
    Control::KeyPressed(key, modifiers, repeated);
}

void TextInputControl::KeyReleased(Key key, int modifiers) {
    if (IsForField(key, modifiers))
        return GetManager().KeepInput();
    Control::KeyReleased(key, modifiers);
}

void TextInputControl::Char(char16_t character, int modifiers, bool repeated) {
    if (field && character >= ' ' && !(modifiers & (CtrlModifier | AltModifier))) {
        field->Type(character);
        OnFieldEdited();
        return GetManager().KeepInput();
    }
    Control::Char(character, modifiers, repeated);
}

void TextInputControl::Draw(ControlDrawContext& context) {
    // In a modal loop nothing is updated, but it is drawn wherever it goes.
    if (HasKeyboardFocus())
        PlaceField();
    context.SetViewport(ViewportMode::TwoD);
    if (!IsEffectivelyEnabled()) {
        context.FillRect({disabledColor.r, disabledColor.g, disabledColor.b, 1}, Rect(GetSize()));
        return;
    }
    context.FillRect(Color::White(), Rect(GetSize()));
    if (!layout)
        return;
    layout->SetMaxWidth(settings.isMultiline && settings.wrapsLines ? static_cast<int>(GetSize().x) : 0);
    context.DrawText({0, 0}, *layout);
}

void TextInputControl::OnFinalRelease() {
    Notifier<TextInputControlObserver>::OnFinalRelease();
    Control::OnFinalRelease();
}

bool ParseTextInputKind(const String& text, unsigned& pos, TextInputControl::Kind& kind) {
    const char* const keywords[] = {"FreeText", "Int", "UInt", "Real"};
    for (int i = 0; i < 4; ++i)
        if (text.MatchTokenAt(pos, keywords[i], u',')) {
            kind = TextInputControl::Kind(i);
            return true;
        }
    return false;
}
}
