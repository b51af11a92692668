/*
 * Translates clicks, held buttons, typed text and turns of the dial into the listener's two calls:
 * a step from the present angle, or an angle to go to. It keeps no angles of its own; the
 * listener's answer through ShowAngles fills the fields and sets the dial. Create has to succeed
 * first, since SetParent and ShowAngles use the dial's controls unchecked. The dial and its fixed
 * angles speak for row 0, because they show when there is a single angle.
 */
#include "Editing/Tools/HingePanel.h"
#include "Foundation/Clock.h"
#include "UI/ControlManager.h"
#include "UI/SelectionMask.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
static constexpr float Degree = Pi / 180;
// A held button begins to repeat after 750 ms and then makes up to 20 steps a second, which is 20
// degrees.
static constexpr unsigned RepeatDelayMs = 750, RepeatIntervalMs = 50;

namespace {
// A disc in the middle of a control.
class RoundSelectionMask : public SelectionMask {
public:
    // The size is copied here, so the control needs its final size before it gets the mask.
    RoundSelectionMask(const Control& control, float discRadius) : size(control.GetSize()), radius(discRadius) {}
    Vector2 GetSize() const override { return size; }
    bool HitTest(const Vector2& point) const override {
        // With a size of 146 and a radius of 73, the point (10, 10) is 89 from the middle and
        // misses.
        return std::hypot(point.x - size.x / 2, point.y - size.y / 2) <= radius;
    }

private:
    const Vector2 size;
    const float radius;
};
}

HingePanel::HingePanel(Listener& owner) : listener(owner) {}

HingePanel::~HingePanel() {
    // Its controls have more to tell as they go.
    ControlObserver::RemoveAllSubjects();
}

// --- The dial. Its places in the picture stand in Icon_BI2.svg. ---

bool HingePanel::Create(ControlManager& manager) {
    const RefPointer<Texture> sheet = LoadTextureFromDataFolder("Graphics/General/Icon_BI2.png", manager.GetRender());
    if (!sheet)
        return false;
    dialPanel = new RenderControl(manager);
    dialPanel->SetImage(sheet.Get(), Rect(0, 0, 145, 145));
    dialPanel->Create({.rectangle = Rect({15, 10}, 146, 146), .behaviour = TakesMouseInput, .isVisible = false});
    dialPanel->SetSelectionMask(new RoundSelectionMask(*dialPanel, 73));
    CreateDial(*sheet);
    CreateFixedAngles(*sheet);
    return true;
}

void HingePanel::CreateDial(Texture& sheet) {
    dial = new DialControl(dialPanel->GetManager());
    dial->CreateDial({30, 80}, {15.5f, 72});
    for (unsigned state = 0; state < ButtonControl::StateCount; ++state) {
        // The states lie side by side in the sheet, 34 apart: state 2 starts at x 388.
        DialControl::StateDescription look = dial->GetStateDescription(static_cast<ButtonState>(state));
        look.texture = &sheet;
        look.offset = Vector2(320 + 34 * state, 0);
        dial->SetStateDescription(static_cast<ButtonState>(state), look);
    }
    dial->SetSelectionMask(new RoundSelectionMask(*dial, 54));
    dial->SetParent(dialPanel.Get());
    dial->SetPosition({-1, -1}); // it is 147 wide
}

void HingePanel::CreateFixedAngles(Texture& sheet) {
    struct Look {
        Vector2 size, first;
        float pitch; // from state to state
    };
    // Four sides and four corners share three looks. State 1 of an `across` button is at x 36, y
    // 160 in the sheet; its width of 33 leaves a gap of 3 to the next.
    const Look across{{33, 16}, {0, 160}, 36}, upright{{16, 33}, {160, 160}, 20}, corner{{16, 16}, {0, 180}, 20};
    const struct {
        float degrees, x, y;
        const Look& look;
    } buttons[] = {
        {0, 56, 1, across},     {45, 112, 20, corner},  {90, 130, 57, upright}, {135, 112, 112, corner},
        {180, 56, 130, across}, {225, 18, 112, corner}, {270, 1, 56, upright},  {315, 18, 20, corner},
    };
    for (const auto& [degrees, x, y, look] : buttons) {
        std::array<Rect, ButtonControl::StateCount> parts;
        for (unsigned state = 0; state < parts.size(); ++state)
            parts[state] = Rect(look.first + Vector2(look.pitch * state, 0), look.size);
        const RefPointer<ButtonControl> button(new ButtonControl(dialPanel->GetManager()));
        button->SetImages(&sheet, parts);
        button->Create({.parent = dialPanel.Get(), .rectangle = Rect({x, y}, look.size), .isHitWithoutMask = true});
        ControlObserver::AddSubject(button.Get());
        fixedAngles.PushBack({button, degrees * Degree});
    }
}

void HingePanel::SetParent(Control* parent) {
    dialPanel->SetParent(parent);
}

void HingePanel::OnDialAngleChanged(DialControl&, float newAngle, float oldAngle) {
    // The dial tells angles, the listener wants the difference: from 0.2 to 0.5 is a step of 0.3.
    listener.OnAngleStepped(0, newAngle - oldAngle);
}

// --- The rows ---

void HingePanel::SetButton(RefPointer<Control>& place, Control* button) {
    if (place)
        ControlObserver::RemoveSubject(place.Get());
    place = button;
    if (button)
        ControlObserver::AddSubject(button);
}

void HingePanel::SetTextInputControl(int row, TextInputControl* field) {
    if (rows[row].field)
        TextInputControlObserver::RemoveSubject(rows[row].field.Get());
    rows[row].field = field;
    if (!field)
        return;
    field->SetMode(TextInputControl::Kind::Real);
    field->SetDecimals(2);
    TextInputControlObserver::AddSubject(field);
}

// Neither "-0.00" nor "-180.00".
static float ToShownDegrees(float angle) {
    const float degrees = angle / Degree;
    // Half of the last shown decimal is the limit: -0.004 becomes 0, and -179.996 becomes 180.
    return Abs(degrees) < 0.005f ? 0 : degrees < -179.995f ? 180 : degrees;
}

void HingePanel::ShowAngles(std::span<const float> angles) {
    // The dial isn't listened to while its angle is set, so that this can't come back as a turn by
    // the user.
    DialControlObserver::RemoveAllSubjects();
    dialPanel->SetVisible(angles.size() == 1);
    if (angles.size() == 1) {
        dial->SetAngle(angles[0]);
        DialControlObserver::AddSubject(dial.Get());
    }
    for (unsigned index = 0; index < RowCount; ++index) {
        const Row& row = rows[index];
        // With two angles, rows 0 and 1 are filled and enabled, row 2 is blank and disabled, and
        // the dial is hidden. A row may lack its field or either button.
        const bool isUsed = index < angles.size();
        for (Control* control : std::initializer_list<Control*>{row.minus.Get(), row.plus.Get(), row.field.Get()})
            if (control)
                control->SetEnable(isUsed);
        if (row.field && isUsed)
            row.field->SetReal(ToShownDegrees(angles[index]));
        else if (row.field)
            row.field->SetText({});
    }
}

void HingePanel::OnTextEntered(TextInputControl& field) {
    if (Control* view = dialPanel->GetParent())
        view->SetKeyboardFocus(true);
    for (int row = 0; row < RowCount; ++row) {
        if (rows[row].field.Get() != &field)
            continue;
        // An empty field chooses no angle, but a step of 0 makes the listener show the present one
        // again. Otherwise full turns are dropped and the sign is kept: 450 becomes 90, and -450
        // becomes -90.
        if (field.GetText().IsEmpty())
            listener.OnAngleStepped(row, 0);
        else
            listener.OnAngleChosen(row, std::fmod(field.GetReal(), 360.0f) * Degree);
    }
}

// --- Buttons ---

std::optional<HingePanel::Step> HingePanel::FindStep(const Control& button) const {
    for (int row = 0; row < RowCount; ++row)
        if (rows[row].minus == &button || rows[row].plus == &button)
            return Step{row, rows[row].plus == &button ? Degree : -Degree};
    return std::nullopt;
}

void HingePanel::OnMousePressed(Control& sender, const Vector2&, int button) {
    const std::optional<Step> step = FindStep(sender);
    if (!step || button != LeftButton)
        return;
    // The press itself turns nothing. A short one gets its single step from OnMouseClicked; this
    // prepares the repeats for one that lasts.
    heldStep = *step;
    nextRepeatMs = GetMilliseconds() + RepeatDelayMs;
    UpdateObserver::SetSubject(&sender.GetManager().GetUpdater());
}

void HingePanel::Update() {
    if (GetMilliseconds() < nextRepeatMs)
        return;
    // Counted from now, not from when the step was due, so a late update brings one step and no
    // burst to catch up.
    nextRepeatMs = GetMilliseconds() + RepeatIntervalMs;
    listener.OnAngleStepped(heldStep.row, heldStep.angle);
}

void HingePanel::OnMouseReleased(Control&, const Vector2&, int) {
    UpdateObserver::Detach();
}

void HingePanel::OnDisabled(Control&) {
    // No release comes any more.
    UpdateObserver::Detach();
}

void HingePanel::OnMouseClicked(Control& sender, const Vector2&, int button) {
    if (button != LeftButton)
        return;
    if (const std::optional<Step> step = FindStep(sender))
        listener.OnAngleStepped(step->row, step->angle);
    for (const FixedAngle& fixed : fixedAngles)
        if (fixed.button.Get() == &sender)
            listener.OnAngleChosen(0, fixed.angle);
}
}
