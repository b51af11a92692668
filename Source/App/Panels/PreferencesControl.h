#pragma once
#include "App/Panels/PreferenceControl.h"
#include "Settings/Preferences.h"
#include "UI/Skin/ModalControl.h"

namespace PLOQ {
// The preferences dialog. Changes act at once; Cancel takes them back, and both ways out save the user's file, or
// tell that they can't.
class PreferencesControl : public ModalControl, private PreferencesObserver {
public:
    explicit PreferencesControl(ControlManager& controlManager);
    ~PreferencesControl() override;

    // A row that can't be made is left out.
    [[nodiscard]] bool Create() override;
    bool Show() override;
    void Hide() override;
    void Accept() override;
    void Cancel() override;

    // The folders of the assets that "Languages.loc" lists, with their names.
    static BasicArray<PreferenceControlDropDown::Entry> GetLanguages();

    void OnFinalRelease() override;

private:
    using Restart = PreferenceControl::Restart;

    void ButtonClicked(Control& button) override;
    void OnPreferenceChanged(const String&) override { UpdateRows(); }
    void UpdateRows();

    void AddRows();
    // Each key is that of the preference and of the label. Null when the row is left out.
    PreferenceControl* AddBoolRow(const char* key, Restart restart = Restart::NotNeeded);
    PreferenceControl* AddSliderRow(const char* key, unsigned maximum, unsigned step, Restart restart);
    void AddLanguageRow();
    void Place(PreferenceControl& row, float x, float above, float below);
    void AddSeparator();
    bool AddRestartNotice();
    bool AddButtons();

    RefPointer<Texture> atlas;
    RefPointer<Control> rowHolder; // of rows and separators
    RefPointer<ContainerControl> scroller;
    BasicArray<RefPointer<PreferenceControl>> rows;
    PreferenceControl *sceneShaderRow = nullptr, *paletteShaderRow = nullptr, *roundEdgeRow = nullptr,
                      *postProcessingRow = nullptr;
    BasicArray<RefPointer<Control>> decorations;
    RefPointer<Control> restartNotice;
    RefPointer<QMZButtonControl> okButton, cancelButton, resetButton;
    float nextY = 2;
};
}
