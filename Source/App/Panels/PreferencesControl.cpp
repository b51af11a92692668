/*
 * Builds a modal dialog out of a scrolling column of preference rows, with a restart notice and
 * three buttons fixed below it. While rows are added, nextY runs down the column and finally gives
 * its height. Show takes a snapshot of each row and starts observing the preferences; from then
 * until Hide, a changed preference leads to UpdateRows, which sets the notice and greys out
 * dependent rows. Create has to succeed before Show, since UpdateRows uses the notice without a
 * check.
 */
#include "App/Panels/PreferencesControl.h"
#include "Program/Messages.h"
#include "Render/Render.h"
#include "Settings/LocalizedString.h"
#include "Settings/TextLocale.h"
#include "Storage/StandardDirectories.h"
#include "UI/ContainerControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/QMZButtonControl.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/SkinWidgets.h"

namespace PLOQ {
static constexpr float Width = 430, Margin = 10;

PreferencesControl::PreferencesControl(ControlManager& controlManager) : ModalControl(controlManager) {}

PreferencesControl::~PreferencesControl() = default;

bool PreferencesControl::Create() {
    // Comes first because the separators and the notice's icon are cut from this texture.
    atlas = LoadTextureFromDataFolder(PopupAtlas, GetManager().GetRender());
    if (!atlas || !ModalControl::Create() || !SetTitle(LocalizedString("PREFERENCES")))
        return false;
    rowHolder = new Control(GetManager());
    scroller = CreateScroller(*rowHolder);
    if (!scroller)
        return false;
    AddRows();
    // Only now is nextY the full height of the column, as each placed row and separator has moved
    // it on.
    rowHolder->SetSize({Width, nextY});
    if (!AddRestartNotice() || !AddButtons())
        return false;
    // Only the rows scroll.
    const float belowNotice = 2 + okButton->GetSize().y + 2 * Margin;
    const float belowRows = 5 + restartNotice->GetSize().y + belowNotice;
    restartNotice->SetAnchor(AnchorPoint::BottomLeft, AnchorPoint::BottomLeft, {-55, belowNotice});
    scroller->SetFillAnchors(0, 0, 0, belowRows);
    // Rows and fixed part together, so at this size the scroller is as high as all its rows.
    SetContentSize({Width, nextY + belowRows});
    return true;
}

// The order of the calls is the order on screen. The pointers kept here are for the rows that
// UpdateRows enables or disables.
void PreferencesControl::AddRows() {
    for (const char* key : {"SHOWINFOFIELD", "SHOWTOOLTIPS", "PLAYSOUND", "SHOWBRICKREORIENTATION", "REPEATPASTE",
                            "NOTIFYABOUTBUYABILITY", "SHOWBRICKCOUNTS", "INVERTEDCAMERAX", "INVERTEDCAMERAY"})
        AddBoolRow(key);
    AddSeparator();

    sceneShaderRow = AddBoolRow("USESHADERSINSCENE", Restart::Needed);
    paletteShaderRow = AddBoolRow("USESHADERSINPALETTE", Restart::Needed);
    roundEdgeRow = AddBoolRow("UseRoundEdges", Restart::Needed);
    // The number of effects is itself the maximum: with 3 effects the slider runs from 0 to 3.
    postProcessingRow = AddSliderRow("SelectedPostProcessingEffect",
                                     QMZApplication::Get().GetPostProcessingEffects().Size(), 1, Restart::NotNeeded);
    AddSeparator();

    AddLanguageRow();
    const RefPointer<Preferences> preferences = Preferences::Instance();
    // Looked up only while the dialog is built, so changing either preference later adds no rows
    // to this one.
    if (preferences->GetBoolOr("qaMode", false) || preferences->GetBoolOr("DeveloperMode", false)) {
        AddBoolRow("BRICKTOOLTIP");
        AddBoolRow("ShowExtendedBrickToolTip");
    }
    AddSliderRow("CompatibilityModeLevel", 100, 20, Restart::Needed);
}

// The returned pointer owns nothing; it stays valid because Place puts the row into rows. A row
// that fails leaves nextY alone, so there is no gap in the column.
PreferenceControl* PreferencesControl::AddBoolRow(const char* key, Restart restart) {
    const RefPointer<PreferenceControlBool> row(new PreferenceControlBool(GetManager(), key, restart));
    if (!row->Create(*rowHolder, LocalizedString(key)))
        return nullptr;
    Place(*row, 10, 8, 8);
    return row.Get();
}

PreferenceControl* PreferencesControl::AddSliderRow(const char* key, unsigned maximum, unsigned step, Restart restart) {
    const RefPointer<PreferenceControlSlider> row(new PreferenceControlSlider(GetManager(), key, restart));
    if (!row->Create(*rowHolder, LocalizedString(key), maximum, step))
        return nullptr;
    Place(*row, 45, 8, 8);
    // Insets the row by 45 on both sides, which leaves 340 of the holder's 430.
    row->SetAxisFillAnchors(Axis::X, -45, 45);
    return row.Get();
}

void PreferencesControl::AddLanguageRow() {
    const RefPointer<PreferenceControlDropDown> row(
        new PreferenceControlDropDown(GetManager(), "LANGUAGE", Restart::Needed));
    // The open list belongs to the dialog's content, not to the holder that scrolls. Without
    // languages Create fails and the row is not placed.
    if (row->Create(*rowHolder, GetContent(), LocalizedString("LANGUAGE"), GetLanguages()))
        Place(*row, 25, 6, 10);
}

// Takes the row's height as it is now, so the row must have been created. With nextY at 2, a row
// 20 high and 8 on either side, the row lands at 10 and nextY becomes 38.
void PreferencesControl::Place(PreferenceControl& row, float x, float above, float below) {
    row.SetPosition({x, nextY + above});
    nextY += above + row.GetSize().y + below;
    rows.PushBack(&row);
}

void PreferencesControl::AddSeparator() {
    const RefPointer<RenderControl> line(new RenderControl(GetManager()));
    line->Create({.parent = rowHolder.Get(), .rectangle = Rect({1, nextY + 2}, 421, 2)});
    // Must precede the image, whose 338 would otherwise replace the width of 421.
    line->RemoveBehaviour(SizeFromImage);
    line->SetImage(atlas.Get(), Rect({135, 201}, 338, 2));
    decorations.PushBack(line);
    nextY += 6;
}

bool PreferencesControl::AddRestartNotice() {
    restartNotice = new Control(GetManager());
    restartNotice->Create({.parent = &GetContent(), .isVisible = false});
    const RefPointer<RenderControl> icon(new RenderControl(GetManager()));
    icon->Create({.parent = restartNotice.Get(), .rectangle = Rect({0, 5}, 0, 0)});
    icon->SetImage(atlas.Get(), Rect({233, 217}, 26, 25));
    const RefPointer<RenderControl> text = CreateLabel(FontUse::Label, Rect({31, 0}, 200, 0));
    if (!text)
        return false;
    text->SetParent(restartNotice.Get());
    text->SetText(LocalizedString("PrefChangeNeedsRestart"));
    // Needs the text set before it, and FitToChildren needs the resulting height, from which
    // Create then works out the space below the rows.
    text->ResizeHeightToFitText();
    decorations.Append({icon, text});
    restartNotice->FitToChildren();
    return true;
}

bool PreferencesControl::AddButtons() {
    okButton = CreateButton(LocalizedString("OK"));
    cancelButton = CreateButton(LocalizedString("CANCEL"));
    resetButton = CreateButton(LocalizedString("RESETPREFERENCES"));
    if (!okButton || !cancelButton || !resetButton)
        return false;
    using enum AnchorPoint;
    okButton->SetAnchor(BottomRight, BottomRight, {Margin, Margin});
    // Clears the OK button: if that is 80 wide, this one starts 100 from the right edge, leaving a
    // gap of 10 between them.
    cancelButton->SetAnchor(BottomRight, BottomRight, {okButton->GetSize().x + 2 * Margin, Margin});
    resetButton->SetAnchor(BottomLeft, BottomLeft, {-Margin, Margin});
    SetAcceptButton(okButton.Get());
    SetCancelButton(cancelButton.Get());
    return true;
}

// The entry "Languages" holds folder names separated by commas, and each folder name is in turn
// the key of its display name. Given "de,fr" and no folder "fr", only "de" is offered.
BasicArray<PreferenceControlDropDown::Entry> PreferencesControl::GetLanguages() {
    BasicArray<PreferenceControlDropDown::Entry> languages;
    const RefPointer<Directory> assets = GetStandardDirectory(StandardDirectoryKind::Assets);
    const Path list("Languages.loc", assets);
    String names;
    if (!assets || !TextLocale::Instance()->Lookup(list, "Languages", names))
        return languages;
    BasicArray<String> folders;
    names.Split(u',', folders);
    for (const String& folder : folders)
        if (String name; assets->OpenDirectory(folder) && TextLocale::Instance()->Lookup(list, folder, name))
            languages.PushBack({folder, name});
    return languages;
}

bool PreferencesControl::Show() {
    // New snapshots mean that changes accepted in an earlier showing no longer bring up the
    // restart notice.
    for (const auto& row : rows)
        row->Snapshot();
    UpdateRows();
    SetSubject(Preferences::Instance().Get());
    return ModalControl::Show();
}

void PreferencesControl::Hide() {
    // A hidden dialog has no need to follow the preferences; Show attaches it again.
    Detach();
    ModalControl::Hide();
}

void PreferencesControl::Accept() {
    Hide();
    if (!Preferences::Instance()->Save())
        TellUser(WarningMessage, LocalizedString("PreferencesNotSaved"), "PREFERENCES");
}

// The rows go back first, so that what Accept saves are the values of the snapshot.
void PreferencesControl::Cancel() {
    for (const auto& row : rows)
        row->Revert();
    Accept();
}

void PreferencesControl::ButtonClicked(Control& button) {
    if (&button == okButton.Get()) {
        Accept();
    } else if (&button == cancelButton.Get()) {
        Cancel();
    } else {
        // Any button other than the two above counts as reset. The snapshots stay, so Cancel can
        // still undo it.
        for (const auto& row : rows)
            row->ResetToDefault();
        UpdateRows();
    }
}

// The order matters: IsOn is false for a disabled row, so the shader rows are settled before those
// that depend on them. Without shaders, round edges and post-processing go grey even if both
// shader rows are ticked. A shader row that was left out counts as off.
void PreferencesControl::UpdateRows() {
    // Compares with the snapshot, so the notice goes away again when the user puts the old value
    // back.
    restartNotice->SetVisible(
        std::ranges::any_of(rows, [](const auto& row) { return row->IsChanged() && row->NeedsRestart(); }));
    const auto enable = [](PreferenceControl* row, bool isEnabled) {
        if (row)
            row->SetRowEnabled(isEnabled);
    };
    const auto isOn = [](const PreferenceControl* row) { return row && row->IsOn(); };
    const QMZApplication& application = QMZApplication::Get();
    const bool hasShaders = GetManager().GetRender().AreShadersAvailable();
    enable(sceneShaderRow, hasShaders);
    enable(paletteShaderRow, hasShaders);
    enable(roundEdgeRow, application.IsRoundEdgeSupported() && isOn(sceneShaderRow) && isOn(paletteShaderRow));
    enable(postProcessingRow, application.IsPostProcessingAvailable() && isOn(sceneShaderRow));
}

void PreferencesControl::OnFinalRelease() {
    PreferencesObserver::OnFinalRelease();
    ModalControl::OnFinalRelease();
}
}
