#pragma once
#include "Foundation/Updater.h"
#include "UI/DialControl.h"
#include "UI/TextInputControl.h"
#include <span>

namespace PLOQ {
// The controls of the hinge tool: the dial with its eight fixed angles, which it makes, and for each axis a row of two
// buttons and a field, which the layouts make. It shows angles and tells what the user wants; all are radians.
class HingePanel : private ControlObserver,
                   private DialControlObserver,
                   private TextInputControlObserver,
                   private UpdateObserver {
public:
    static constexpr int RowCount = 3;

    // Answers each of these with ShowAngles.
    class Listener {
    public:
        // By a button or the needle.
        virtual void OnAngleStepped(int row, float step) = 0;
        // Typed, or one of the fixed ones.
        virtual void OnAngleChosen(int row, float angle) = 0;

    protected:
        ~Listener() = default;
    };

    // A member of its listener.
    explicit HingePanel(Listener& owner);
    ~HingePanel() override;
    // False when the picture is missing.
    [[nodiscard]] bool Create(ControlManager& manager);

    // It keeps them alive. Null for none.
    void SetMinusButton(int row, Control* button) { SetButton(rows[row].minus, button); }
    void SetPlusButton(int row, Control* button) { SetButton(rows[row].plus, button); }
    void SetTextInputControl(int row, TextInputControl* field);

    // Of the dial. Null for none.
    void SetParent(Control* parent);
    // The rows beyond them are empty and disabled. The dial shows only when there is just one.
    void ShowAngles(std::span<const float> angles);

private:
    struct Row {
        RefPointer<Control> minus, plus;
        RefPointer<TextInputControl> field;
    };
    struct FixedAngle {
        RefPointer<ButtonControl> button;
        float angle;
    };
    struct Step {
        int row;
        float angle;
    };

    void CreateDial(Texture& sheet);
    void CreateFixedAngles(Texture& sheet);
    void SetButton(RefPointer<Control>& place, Control* button);
    std::optional<Step> FindStep(const Control& button) const;

    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseReleased(Control& sender, const Vector2& point, int button) override;
    void OnMouseClicked(Control& sender, const Vector2& point, int button) override;
    void OnMouseLeft(Control&, const Vector2&) override { UpdateObserver::Detach(); }
    void OnDisabled(Control& sender) override;
    void OnDialAngleChanged(DialControl& sender, float newAngle, float oldAngle) override;
    void OnTextEntered(TextInputControl& field) override;
    // While a button is held.
    void Update() override;
    void OnFinalRelease() override {}

    Listener& listener;
    RefPointer<RenderControl> dialPanel;
    RefPointer<DialControl> dial;
    BasicArray<FixedAngle> fixedAngles;
    Row rows[RowCount];
    Step heldStep = {};
    std::uint64_t nextRepeatMs = 0;
};
}
