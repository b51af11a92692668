#include "App/Panels/PreferencesControl.h"
#include "Settings/LocalizedString.h"
#include "Support/UI/ControlTest.h"

namespace PLOQ {
class PreferencesControlTest : public ControlTest {
protected:
    void SetUp() override { ASSERT_TRUE(dialog->Create() && dialog->Show()); }
    void TearDown() override { dialog->Hide(); }

    static Control* FindText(Control& above, const String& text) {
        if (const auto* shown = dynamic_cast<RenderControl*>(&above); shown && shown->GetText() == text)
            return &above;
        for (Control* child : above.GetChildren())
            if (Control* found = FindText(*child, text))
                return found;
        return nullptr;
    }
    Control& Find(const char* key) { return *FindText(dialog->GetContent(), LocalizedString(key)); }
    static bool IsOn(const char* key) { return Preferences::Instance()->GetBoolOr(key, false); }

    const RefPointer<PreferencesControl> dialog{new PreferencesControl(manager)};
};

TEST_F(PreferencesControlTest, ChangesActAtOnceAndOnlyOKKeepsThem) {
    Click(Find("PLAYSOUND"));
    EXPECT_FALSE(IsOn("PlaySound"));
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
    EXPECT_TRUE(IsOn("REPEATPASTE")) << "a reset is taken back too";
}

TEST_F(PreferencesControlTest, ShadersNeedARestartAndCarryTheRowsBelowThem) {
    for (const bool areOn : {false, true}) {
        Click(Find("USESHADERSINSCENE"));
        EXPECT_EQ(Find("PrefChangeNeedsRestart").IsEffectivelyVisible(), !areOn);
        EXPECT_EQ(Find("USEROUNDEDGES").IsEffectivelyEnabled(), areOn);
        EXPECT_EQ(Find("SELECTEDPOSTPROCESSINGEFFECT").IsEffectivelyEnabled(), areOn);
    }
}

TEST_F(PreferencesControlTest, CancelKeepsWhatWasChangedWhileItWasAway) {
    dialog->Hide();
    Preferences::Instance()->SetUInt("SelectedPostProcessingEffect", 2);
    Preferences::Instance()->SetString("language", "nowhere");
    dialog->Show();
    Click(Find("RESETPREFERENCES"));
    Click(Find("CANCEL"));
    std::uint32_t effect = 0;
    String language;
    EXPECT_TRUE(Preferences::Instance()->GetInt("SelectedPostProcessingEffect", effect) && effect == 2);
    EXPECT_TRUE(Preferences::Instance()->GetString("language", language) && language == "en");
}
}
