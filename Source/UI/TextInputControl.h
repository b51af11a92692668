#pragma once
#include "Foundation/Color.h"
#include "Foundation/Updater.h"
#include "UI/Control.h"
#include "UI/EditingKeys.h"
#include "UI/NativeTextField.h"
#include <memory>

namespace PLOQ {
class Font;
class TextInputControl;
class TextLayoutRender;

//     observer->AddSubject(field);
class TextInputControlObserver : public ObserverN<TextInputControl, TextInputControlObserver> {
public:
    // Enter, in a field of one line.
    virtual void OnTextEntered(TextInputControl&) {}
    // By the user or by the program.
    virtual void OnTextChanged(TextInputControl&) {}
};

// A white field in which the user types. While it has the keyboard focus, the desktop's own field lies over it; it
// gives the focus up as soon as another control comes to lie above it. From the moment it has the focus, the keys
// that edit a text (IsEditingKey) run no command of the menus. It has no frame: put it on one.
//
//     RefPointer<TextInputControl> field(new TextInputControl(manager));
//     field->Create({.parent = panel, .rectangle = {8, 8, 200, 8}});
//     field->SetFont(font);
//     field->SetHeightInLines(1);
class TextInputControl : public Control, public Notifier<TextInputControlObserver>, private NativeTextField::Owner {
public:
    // What the user may type. A Real has a point or a comma.
    enum class Kind { FreeText, Int, UInt, Real };

    explicit TextInputControl(ControlManager& controlManager, const TextFieldSettings& fieldSettings = {});
    ~TextInputControl() override;

    const String& GetText() const { return text; }
    // Is taken as it is, whatever the kind, and always told to the observers.
    void SetText(const String& newText);
    // So that what is typed next replaces it. Only while it has the focus.
    void SelectAll();
    // Black and of the usual size at first. False for null, and for a font that is not one of this system's.
    bool SetFont(Font* newFont);
    // With 2 to spare.
    bool SetHeightInLines(int count);
    // Covers the field while it is disabled.
    void SetDisabledColor(const Color& color);

    Kind GetMode() const { return kind; }
    // Another kind empties the field.
    void SetMode(Kind newKind);
    // How many digits SetReal writes behind the point; 3 at first.
    void SetDecimals(int count) { decimals = count; }
    void SetReal(float value);
    // 0 when the text is no number.
    float GetReal() const;

    bool HitTest(const Vector2&) override { return true; }
    void Hidden() override;
    void Enabled() override;
    void Disabled() override;
    void MousePressed(const Vector2& point, int button) override;
    void MouseDoubleClicked(const Vector2& point, int button) override;
    void MouseMoved(const Vector2& point) override;
    void MouseReleased(const Vector2& point, int button) override;
    void KeyboardFocusGained(FocusReason reason, Control* previous, int modifiers) override;
    void KeyboardFocusLost(Control* next) override;
    void KeyPressed(Key key, int modifiers, bool repeated) override;
    void KeyReleased(Key key, int modifiers) override;
    void Char(char16_t character, int modifiers, bool repeated) override;
    void Draw(ControlDrawContext& context) override;
    void OnFinalRelease() override;

    // The observers of both its subjects join here.
    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<TextInputControlObserver>::AddObserver;
    using Notifier<TextInputControlObserver>::RemoveObserver;

private:
    // Looks at each update whether the native field still belongs where it is.
    class Follower : public UpdateObserver {
    public:
        explicit Follower(TextInputControl& owner) : control(owner) {}
        void Update() override;

    private:
        TextInputControl& control;
    };

    bool AcceptsText(const String& edited) const override;
    bool IsNumber() const override { return kind != Kind::FreeText; }
    void OnFieldEdited() override;

    bool IsForField(Key key, int modifiers) const;
    void ShowText(const String& newText);
    Rect GetVisiblePart() const;
    bool IsCovered() const;
    void PlaceField();

    const TextFieldSettings settings;
    String text;
    RefPointer<Font> font;
    RefPointer<TextLayoutRender> layout;
    std::unique_ptr<NativeTextField> field; // made when it first gets the focus
    Kind kind = Kind::FreeText;
    int decimals = 3;
    Rect lastPlace; // in root units, at the last update
    bool isMoving = false;
    Color disabledColor = {0.5f, 0.5f, 0.5f, 0.5f};
    Follower follower{*this};
    EditingKeyKeeper keyKeeper;
};

// Reads "FreeText", "Int", "UInt" or "Real" at `pos`, in any letter case, before a comma, white space or the end.
bool ParseTextInputKind(const String& text, unsigned& pos, TextInputControl::Kind& kind);
}
