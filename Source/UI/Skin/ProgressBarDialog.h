#pragma once
#include "UI/Skin/ModalControl.h"

namespace PLOQ {
class ProgressBarControl;

// Shows how far long work has come, and lets the user ask to give it up. It never waits, and never hides by itself:
//
//     dialog->ShowProgress(LocalizedString("LOADINGMODEL"));
//     ...at each update: if (dialog->IsCancelled()) job->Cancel();
//                        if (job->IsRunning()) dialog->SetProgress(done, all);
//                        else if (dialog->HasHeardUser()) ...end the loop...
//     dialog->Hide();
class ProgressBarDialog : public ModalControl {
public:
    explicit ProgressBarDialog(ControlManager& controlManager);
    ~ProgressBarDialog() override;

    [[nodiscard]] bool Create() override;
    // Also forgets that the work before was cancelled.
    void ShowProgress(const String& text);
    void SetProgress(float value, float maximum);
    // By the button, Enter, Space or Escape.
    bool IsCancelled() const { return isCancelled; }
    // For each update once the work has ended. What the user did while the last picture was drawn, which can take
    // seconds, still has to arrive, and counts. True when it has.
    bool HasHeardUser();

    void Accept() override { isCancelled = true; }
    void Cancel() override { isCancelled = true; }

private:
    void ButtonClicked(Control&) override { Cancel(); }

    RefPointer<RenderControl> icon, label;
    RefPointer<ProgressBarControl> bar;
    RefPointer<QMZButtonControl> button;
    bool isCancelled = false;
    unsigned lastUpdateCount = 0;
};
}
