#pragma once
#include "Foundation/Updater.h"
#include "UI/ControlAugmentation.h"

namespace PLOQ {
class SlidingHideAugmentation;

//     observer->SetSubject(augmentation);
class SlidingHideAugmentationObserver : public Observer<SlidingHideAugmentation, SlidingHideAugmentationObserver> {
public:
    virtual void OnSlideStarted(Control&) {}
    virtual void OnSlideFinished(Control&) {}
};

// Anchors its control to one side of the parent, and slides it out over that side until it is hidden, or back in.
class SlidingHideAugmentation : public ControlAugmentation,
                                public UpdateObserver,
                                public Notifier<SlidingHideAugmentationObserver> {
public:
    // Commands and panes look for it under this name.
    static constexpr const char* UsualName = "SlidingHideAugmentation";
    enum class Side { Left, Right, Top, Bottom };

    // Before it is attached; the left one at first.
    void SetSide(Side newSide) { side = newSide; }
    bool Attach(Control& newControl, const String& newName) override;
    void Detach() override;

    // Out when the control is to be seen, else in. Does nothing while it slides.
    virtual void Start(std::uint64_t durationMs);
    // Brings a slide to its end at once.
    virtual void Stop();
    bool IsSliding() const { return GetSubject() != nullptr; }

    void Update() override;
    void OnFinalRelease() override;

private:
    // From 0, all in, to 1, all out.
    void Place(Control& control, float progress) const;

    Side side = Side::Left;
    bool isHiding = false;
    std::uint64_t startMs = 0, lengthMs = 0;
};
}
