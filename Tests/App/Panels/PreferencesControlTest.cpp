/*
 * Tests the preferences dialog by clicking its rows and reading the stored preferences. Changes
 * are stored at once while the dialog is open; OK keeps them, and Cancel or Escape brings back
 * what was there when it was shown. Controls are found by the text they show, so the tests need no
 * access to the dialog's members. The fixture shows the dialog before each test and hides it
 * afterwards.
 */
#include "App/Panels/PreferencesControl.h"
#include "Settings/LocalizedString.h"
#include "Storage/StandardDirectories.h"
#include "Support/UI/ControlTest.h"
#include <QImage>
#include <filesystem>

namespace PLOQ {
class PreferencesControlTest : public ControlTest {
protected:
    void SetUp() override { ASSERT_TRUE(dialog->Create() && dialog->Show()); }
    void TearDown() override { dialog->Hide(); }

    // Searches depth first and gives the first control with exactly this text, or null. A text
    // that occurs twice therefore finds the earlier one.
    static Control* FindText(Control& above, const String& text) {
        if (const auto* shown = dynamic_cast<RenderControl*>(&above); shown && shown->GetText() == text)
            return &above;
        for (Control* child : above.GetChildren())
            if (Control* found = FindText(*child, text))
                return found;
        return nullptr;
    }
    // Doesn't check for null, so the key must belong to a text in the dialog.
    Control& Find(const char* key) { return *FindText(dialog->GetContent(), LocalizedString(key)); }
    static bool IsOn(const char* key) { return Preferences::Instance()->GetBoolOr(key, false); }

    const RefPointer<PreferencesControl> dialog{new PreferencesControl(manager)};
};

TEST_F(PreferencesControlTest, ChangesActAtOnceAndOnlyOKKeepsThem) {
    Click(Find("PLAYSOUND"));
    Click(*FindText(dialog->GetContent(), "English"));
    KeyDown(Key::Escape);
    // A second Escape comes before the key is released, as from a key held down. The first has
    // closed the list, and this one mustn't go on to close the dialog.
    window.KeyDown(Key::Escape, 0, true);
    KeyUp(Key::Escape);
    EXPECT_FALSE(IsOn("PlaySound")) << "that has only closed the list of languages";
    PressKey(Key::Escape);
    EXPECT_TRUE(IsOn("PlaySound"));
    EXPECT_FALSE(dialog->IsShown());

    dialog->Show();
    Click(Find("REPEATPASTE"));
    Click(Find("OK"));
    EXPECT_TRUE(IsOn("REPEATPASTE"));

    dialog->Show();
    Click(Find("RESETPREFERENCES"));
    EXPECT_FALSE(IsOn("REPEATPASTE"));
    Click(Find("CANCEL"));
    // The reset happened after this Show, so Cancel undoes it like any single change.
    EXPECT_TRUE(IsOn("REPEATPASTE")) << "a reset is taken back too";
}

TEST_F(PreferencesControlTest, TellsWhenTheFileCantBeSaved) {
    const Path saved("preferences.ini", program.GetUserDataDirectory());
    const std::filesystem::path file = StorageToNativePath(saved.GetFullPath()).ToUTF8().Data();
    std::filesystem::remove(file);
    // A directory in the file's place makes saving fail. The user is told once, and the dialog
    // closes all the same.
    std::filesystem::create_directory(file);
    PressKey(Key::Return);
    EXPECT_EQ(program.messages.Size(), 1u);
    EXPECT_FALSE(dialog->IsShown());

    std::filesystem::remove(file);
    dialog->Show();
    PressKey(Key::Return);
    // Still the one message from before, so this time the saving went well.
    EXPECT_EQ(program.messages.Size(), 1u);
    EXPECT_TRUE(std::filesystem::is_regular_file(file));
}

TEST_F(PreferencesControlTest, RowsTakeTheMouse) {
    // This point is on neither the box nor its label, so the row itself must take the click.
    Click(Find("REPEATPASTE").GetRootPosition() + Vector2(30, 8));
    EXPECT_TRUE(IsOn("REPEATPASTE")) << "between box and label";

    const Control& row = *Find("CompatibilityModeLevel").GetParent();
    const Control& slider = *row.GetChildren().Back();
    // The slider is the last control in its row, and its plus button is centred 8 from the right
    // end.
    const Vector2 plusButton = GetCenter(slider) + Vector2(slider.GetSize().x / 2 - 8, 0);
    Click(plusButton);
    std::uint32_t level = 0;
    EXPECT_TRUE(Preferences::Instance()->GetInt("CompatibilityModeLevel", level));
    EXPECT_EQ(level, 20u);
    EXPECT_TRUE(Find("PrefChangeNeedsRestart").IsEffectivelyVisible());
}

TEST_F(PreferencesControlTest, ShadersNeedARestartAndCarryTheRowsBelowThem) {
    // Gives the grey value of the darkest pixel in a row. Text that is greyed out never gets as
    // dark as text in use, so this tells whether the row is drawn as enabled.
    const auto findDarkest = [&](const Control& row) {
        const QImage picture = ReadPicture({row.GetRootPosition(), row.GetSize()});
        int darkest = 255;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                darkest = std::min(darkest, qGray(picture.pixel(x, y)));
        return darkest;
    };
    // The shaders are on at first, so the first click turns them off and the second on again. The
    // note about a restart goes away with the second, since nothing differs from the start any
    // more.
    for (const bool areOn : {false, true}) {
        Click(Find("USESHADERSINSCENE"));
        // A quarter of black on white is 191.
        for (const char* key : {"USEROUNDEDGES", "SELECTEDPOSTPROCESSINGEFFECT"})
            EXPECT_EQ(findDarkest(*Find(key).GetParent()) < 190, areOn) << key;
        EXPECT_EQ(Find("PrefChangeNeedsRestart").IsEffectivelyVisible(), !areOn);
        EXPECT_EQ(Find("USEROUNDEDGES").IsEffectivelyEnabled(), areOn);
        EXPECT_EQ(Find("SELECTEDPOSTPROCESSINGEFFECT").IsEffectivelyEnabled(), areOn);
    }
}

TEST_F(PreferencesControlTest, InALowWindowTheRowsScrollAndTheButtonsStay) {
    ResizeWindow({1024, 400});
    Click(Find("PLAYSOUND"));
    EXPECT_FALSE(IsOn("PlaySound"));
    // The mouse is still over the row that was clicked, so the wheel reaches the rows. The one
    // clicked next is further down, while Cancel can be clicked without scrolling back.
    Wheel(-20);
    Click(Find("USESHADERSINPALETTE"));
    EXPECT_TRUE(Find("PrefChangeNeedsRestart").IsEffectivelyVisible());
    Click(Find("CANCEL"));
    EXPECT_FALSE(dialog->IsShown());
}

TEST_F(PreferencesControlTest, CancelKeepsWhatWasChangedWhileItWasAway) {
    // Showing the dialog again must take a new copy of the preferences. With the one from the
    // first time, Cancel would put the old effect back in place of 2.
    dialog->Hide();
    Preferences::Instance()->SetUInt("SelectedPostProcessingEffect", 2);
    Preferences::Instance()->SetString("language", "nowhere");
    dialog->Show();
    Click(Find("RESETPREFERENCES"));
    Click(Find("CANCEL"));
    std::uint32_t effect = 0;
    String language;
    EXPECT_TRUE(Preferences::Instance()->GetInt("SelectedPostProcessingEffect", effect) && effect == 2);
    // There is no language named "nowhere", so English takes its place.
    EXPECT_TRUE(Preferences::Instance()->GetString("language", language) && language == "en");
}
}
