#pragma once
#include "Foundation/Vector2.h"

namespace PLOQ {
class Control;
class ControlManager;

// Decides which control is hot, and gives it the mouse's events. For ControlManager and Control only.
class MouseRouter {
public:
    enum class Press { Single, Double };

    explicit MouseRouter(ControlManager& owner) : manager(owner) {}

    const Vector2& GetPosition() const { return position; }
    unsigned GetButtonsDown() const { return buttonsDown; }
    Control* GetHotControl() const { return hot; }
    bool IsCaptured() const { return isCaptured; }
    Press GetLastPress() const { return lastPress; }

    void Move(const Vector2& newPosition);
    void PressButton(const Vector2& newPosition, int button, Press press);
    void ReleaseButton(const Vector2& newPosition, int button);

    void RequestHitTest() { isHitTestRequested = true; }
    void RunRequestedHitTest();
    void UpdateHotControl();
    bool Capture(Control& control);
    void ReleaseCapture();
    // Ends whatever the held buttons and a capture were doing.
    void Interrupt();
    // The control can't be hot any longer.
    void TakeAwayFrom(Control& control);
    void Forget(const Control& control);

private:
    static constexpr int ButtonCount = 32;

    Control* FindCandidate() const;
    bool CanBeHot(const Control& control) const;
    void Search();
    void Enter(Control& control);
    void Leave(Control& control);
    void EndCapture();
    void TellHotControlChanged(Control* old);

    ControlManager& manager;
    Vector2 position;
    unsigned buttonsDown = 0;
    Press lastPress = Press::Single;
    Control* hot = nullptr;
    // For each button, who got its last click: only there the next press makes a double click.
    const Control* lastClicked[ButtonCount] = {};
    bool isCaptured = false;
    // While the hot control is changing, a search is only noted, and follows afterwards.
    bool isChanging = false, shallSearchAgain = false;
    bool isHitTestRequested = false;
};
}
