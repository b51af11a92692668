#pragma once
#include "Foundation/Updater.h"

namespace PLOQ {
class BrickConnectSceneControl;
class QMZPostProcessor;
class RenderControl;
class String;

// The texts and the window that lie over a scene control for developers. They are in no language of the user's.
class DeveloperPanels : public UpdateObserver {
public:
    explicit DeveloperPanels(BrickConnectSceneControl& owner);
    ~DeveloperPanels() override;

    // Shows the preferences, then what is known of servers and versions, then nothing.
    void ToggleInfoPanel();
    void ToggleStatisticsPanel();
    void ToggleEffectChooser();
    // They are counted with the next update, once for any number of changes.
    void UpdateStatistics();

    // Null while it is closed.
    const RenderControl* GetInfoPanel() const { return infoPanel.Get(); }
    const RenderControl* GetStatisticsPanel() const { return statisticsPanel.Get(); }
    // Null until it is first shown.
    QMZPostProcessor* GetEffectChooser() const { return effectChooser.Get(); }

private:
    void Update() override;
    void Show(RefPointer<RenderControl>& panel, const String& text);

    BrickConnectSceneControl& control;
    RefPointer<RenderControl> infoPanel, statisticsPanel;
    RefPointer<QMZPostProcessor> effectChooser;
    int infoPage = 0; // the next one
};
}
