#pragma once
#include "Render/Texture.h"
#include "UI/ButtonControl.h"

namespace PLOQ {
class DialControl;

//     observer->AddSubject(dial);
class DialControlObserver : public ObserverN<DialControl, DialControlObserver> {
public:
    virtual void OnDialAngleChanged(DialControl&, float /*newAngle*/, float /*oldAngle*/) {}
};

// A needle that is turned by pressing and dragging around the control's centre. Angle 0 is the image upright, and it
// grows clockwise; the user reaches those from 0 to just below a full turn.
//
//     RefPointer<DialControl> dial(new DialControl(manager));
//     dial->CreateDial({30, 80}, {15.5f, 72});
//     dial->SetStateDescription(ButtonState::Up, {sheet, {320, 0}});
//     dial->SetParent(panel);
class DialControl : public Control, public Notifier<DialControlObserver> {
public:
    // One look.
    struct StateDescription {
        RefPointer<Texture> texture = {};
        // Where its image begins in the texture.
        Vector2 offset = {};
        CursorId cursor = CursorId::Pointer;
    };

    explicit DialControl(ControlManager& controlManager);

    // The image of every look has that size, and turns about that point of it. The dial becomes a square that holds it
    // at any angle, visible and enabled, without a parent. Without a mask only the image is hit.
    bool CreateDial(const Vector2& sizeOfImage, const Vector2& pivotInImage);
    const StateDescription& GetStateDescription(ButtonState of) const { return looks[static_cast<unsigned>(of)]; }
    void SetStateDescription(ButtonState of, const StateDescription& look);

    float GetAngle() const { return angle; }
    void SetAngle(float newAngle);
    ButtonState GetState() const { return state; }
    void SetState(ButtonState newState);

    bool HitTest(const Vector2& point) override;
    void Hidden() override;
    void Enabled() override;
    void Disabled() override;
    void MouseLeft(const Vector2& point) override;
    void MouseMoved(const Vector2& point) override;
    void MousePressed(const Vector2& point, int button) override;
    void MouseReleased(const Vector2& point, int button) override;
    void Draw(ControlDrawContext& context) override;
    void OnFinalRelease() override;

    // The observers of both its subjects join here.
    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<DialControlObserver>::AddObserver;
    using Notifier<DialControlObserver>::RemoveObserver;

private:
    Vector2 GetAxle() const;
    bool IsInsideImage(const Vector2& point) const;
    void TurnTowards(const Vector2& point);
    void ApplyLook();

    StateDescription looks[ButtonControl::StateCount];
    ButtonState state = ButtonState::Up;
    Vector2 imageSize, pivot;
    float angle = 0;
};
}
