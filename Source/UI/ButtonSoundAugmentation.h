#pragma once
#include "Settings/Preferences.h"
#include "UI/ControlAugmentation.h"

namespace PLOQ {
class SimpleSound;

// Plays a sound whenever a mouse button goes down on its control, while the preference "PlaySound" is on.
class ButtonSoundAugmentation : public ControlAugmentationControlObserver, private PreferencesObserver {
public:
    // Null is silence.
    explicit ButtonSoundAugmentation(SimpleSound* click);
    ~ButtonSoundAugmentation() override;

    void Detach() override { ControlAugmentationControlObserver::Detach(); }
    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnFinalRelease() override;

protected:
    virtual void Play();

private:
    void OnPreferenceChanged(const String& key) override;

    RefPointer<SimpleSound> sound;
    bool isEnabled = false;
};
}
