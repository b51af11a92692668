/*
 * Covers what scripts do with the whole window: menus, modality, observers and modal loops. Menus
 * are built from layouts, with commands looked up in a Lua table, and are compared as text or
 * found among the widgets of Qt. Observers and loops leave notes from Lua, and their order is part
 * of what is checked.
 */
#include "Foundation/SystemUpdater.h"
#include "Platform/Menu.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include <QApplication>
#include <QMenuBar>

using namespace PLOQ;
using LuaWindowTest = ScriptedUITest;

// "text" with "!" for a command, "+" for a key command, ":key/modifiers", and "(items)".
static std::string Describe(const Menu& menu) {
    std::string text;
    for (const RefPointer<MenuItem>& item : menu.items) {
        // An item without text is written as "-", which keeps separators visible in the result.
        text += (text.empty() ? "" : " ") + std::string(item->text.IsEmpty() ? "-" : item->text.ToUTF8().Data());
        text += std::string(item->command ? "!" : "") + (item->keyCommand ? "+" : "");
        if (item->key != Key::None)
            text += ":" + std::to_string(static_cast<int>(item->key)) + "/" + std::to_string(item->modifiers);
        if (item->subMenu)
            text += "(" + Describe(*item->subMenu) + ")";
    }
    return text;
}

// A plain command name is looked up in the table passed in, one with a leading dot in the globals.
// An item with items of its own becomes a submenu and drops its command, as File does. An item
// without text drops its command too. Shared refers to itself, and its items still appear once.
TEST_F(LuaWindowTest, MenusAreBuiltOfItemsThatScriptsAllow) {
    scripts.Run("mode = {save = Command:New(), isExpert = true}");
    scripts.AddLayouts(R"(<Bar><Menu><MenuItem text="File" command="save">
            <MenuItem text="Save" command="save" key="Command, S"/>
            <MenuItem command="save"/>
            <Access script="return (...).isExpert">
                <MenuItem text="More"><MenuItem text="Quit" command=".mode.save" keyCommand="save" key="Shift Alt,F4"/></MenuItem>
            </Access>
            <Access>return false<MenuItem text="Never"/></Access>
            <Access script="error 'denied'"><MenuItem text="Never"/></Access>
            <MenuItem text="Lost" command="nowhere" key="L"/>
            <MenuItem text="Keyless" command="save" keyCommand="save" key="Shift"/>
            <Items layout="Shared"/>
        </MenuItem></Menu></Bar>
        <Shared><MenuItem text="Help"/><Items layout="Shared"/></Shared>)");
    // Lost has no command and therefore no key. Keyless names a modifier alone, which makes no
    // key, so its key command is dropped too. A script that fails counts as a refusal, and its
    // error is told.
    EXPECT_EQ(Describe(*BuildMenuFromLayout(scripts.GetManager(), "Bar", scripts.Get("mode"))),
              "File(Save!:31/1 - More(Quit!+:62/6) Lost Keyless! Help)");
    EXPECT_EQ(scripts.TakeErrors(), "[string \"Layouts1.xml\"]:8: denied\n");
}

TEST_F(LuaWindowTest, TheLayoutOfTheWindowGivesItItsMenusAndModalityNests) {
    scripts.AddLayouts(R"(<Main><Menu><MenuItem text="File">
        <MenuItem text="Save" command="save" key="Command S"/></MenuItem></Menu></Main>)");
    scripts.Run("w = controlManager:GetWindow(); w.save = Command:New(true); w:Layout('Main')");
    // Looks through all widgets of the application for the bar. Qt marks the access key in a text
    // with &, which is taken out before comparing.
    EXPECT_TRUE(std::ranges::any_of(QApplication::allWidgets(), [](QWidget* widget) {
        const QMenuBar* bar = qobject_cast<QMenuBar*>(widget);
        return bar && bar->actions().size() == 1 && bar->actions()[0]->text().remove('&') == "File";
    }));
    window.SetMenuBar(nullptr);

    // Modality is counted: two calls switch it on, so the first SetModal(false) leaves the window
    // modal and the second ends it.
    scripts.Run("w:SetModal(); w:SetModal(true); w:SetModal(false)");
    EXPECT_EQ(scripts.Evaluate("controlManager:GetWindow() == w, w:IsModal()"), "true true");
    scripts.Run("w:SetModal(false)");
    EXPECT_FALSE(window.IsModal());
}

// keys is connected twice and still hears each event once. When its handler runs, IsModal already
// gives the new state.
TEST_F(LuaWindowTest, ObserversHearWhileTheyAreConnected) {
    scripts.Run(R"(
        keys, settings = ControlManagerObserver:New(), PreferencesObserver:New()
        function keys:OnManagerKeyPressed(...) Note(...) end
        function keys:OnManagerModalControl(modal, control) Note(modal, control == box, self:IsModal()) end
        function settings:OnPreferenceChanged(key) Note(key) end
        keys:Connect(); keys:Connect(); settings:Connect()
        box = Control:New(background); box:Modal(); box:Modal(false)
        base.SetPreference('Colour', 1))");
    // The key stays down for the query that follows, where the second of the three modifiers,
    // shift, is true. An unknown key name counts as not pressed.
    KeyDown(Key::S, ShiftModifier);
    EXPECT_EQ(scripts.TakeNotes(), "true true true; false true false; Colour; S 2 false");
    EXPECT_EQ(scripts.Evaluate("controlManager:IsKeyPressed('no key'), controlManager:GetModifiers()"),
              "false false true false");
    KeyUp(Key::S);
    // One observer is disconnected and the other destroyed; both must be silent from then on.
    scripts.Run("keys:Disconnect(); settings:Destroy(); base.SetPreference('Colour', 2)");
    PressKey(Key::S);
    EXPECT_EQ(scripts.TakeNotes(), "");
}

TEST_F(LuaWindowTest, AModalLoopCallsItsFunctionUntilItIsStopped) {
    // Modal loops exist only inside the program's own.
    struct Starter : UpdateObserver {
        explicit Starter(TestScripts& running) : scripts(running) {}
        // Detaches first, because the modal loop inside the script goes on updating and would
        // otherwise start this again. The script does not get past ModalRun until the third tick
        // stops the loop, and then the program is told to quit, which lets Run return.
        void Update() override {
            Detach();
            scripts.Run(R"(local w, ticks = controlManager:GetWindow(), 0
                w:ModalRun(function() ticks = ticks + 1; if ticks == 3 then w:ModalStop() end end)
                Note(ticks))");
            Application::Get()->Quit(true);
        }
        // A reference, so the scripts must outlive the starter.
        TestScripts& scripts;
    };
    const RefPointer<Starter> starter(new Starter(scripts));
    starter->SetSubject(MainUpdater::Instance().Get());
    EXPECT_TRUE(program.Run());
    SystemUpdater::AcceptRequests();
    EXPECT_EQ(scripts.TakeNotes(), "3");
}
