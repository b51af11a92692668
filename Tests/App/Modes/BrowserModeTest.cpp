/*
 * Tests the help mode with pages in a real web engine, and is skipped when there is none. The
 * pages are written by the tests with one plain background colour each, so waiting for a colour
 * tells which page is shown. A bare mode stands in for editing as the place to go back to, and an
 * observer counts the pages that fail to load.
 */
#include "App/Modes/BrowserMode.h"
#include "App/Modes/ModeSwitch.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Modes/BareMode.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "Support/UI/RealPages.h"
#include "UI/Skin/ProgressBarDialog.h"

namespace PLOQ {
class BrowserModeTest : public testing::Test, public TestEditor {
protected:
    struct FailureCounter : WebBrowserControlObserver {
        bool OnBeforeNavigate(const String&) override { return true; }
        // Without the address, it shows whether another is loaded afterwards.
        void OnNavigateError() override {
            ++count;
            // The address is cleared so that a later one can only come from a new attempt.
            GetSubject()->SetCurrentURL({});
        }
        int count = 0;
    };

    void SetUp() override {
        if (!RealPages::HasEngine())
            GTEST_SKIP() << "built without the engine";
        ASSERT_TRUE(modes.Add(build, "showEditMode") && modes.Add(help, "firstSteps"));
        page = scripts.Find<WebBrowserControl>("QMZ.controls.browserMode.page");
        page->SetParent(&root);
        page->SetPosition({100, 100});
        page->SetSize({500, 400});
        failures.SetSubject(page.Get());
        modes.EnterFirst();
    }

    // Declared in the order in which they need each other: the workspace takes the scripts and the
    // dialog, and the modes take the workspace.
    TestUIScripts scripts{manager};
    const RefPointer<ProgressBarDialog> dialog{new ProgressBarDialog(manager)};
    const Workspace workspace{manager, sceneManager, *control, scripts.GetManager(), *dialog};
    ModeSwitch modes{workspace};
    const RefPointer<Mode> build{new BareMode(workspace)}, help{new BrowserMode(workspace, modes)};
    RefPointer<WebBrowserControl> page;
    FailureCounter failures;
    RealPages pages{*this};
};

TEST_F(BrowserModeTest, ADeadLinkLeadsToTheErrorPageAndThatBackToTheModel) {
    // No test writes gone.html, so the link on the green page fails and leads to the red one,
    // whose own link closes the help.
    pages.Write("HTML/en/FirstSteps.html", "#0f0", "gone.html");
    pages.Write("HTML/en/error.html", "#f00", "qmzcommand:Close");
    // The second visit shows that the first page is loaded anew, not the error page on which the
    // first visit ended.
    for (const char* visit : {"first", "second"}) {
        modes.Enter(*help);
        ASSERT_TRUE(pages.Turns(0x00ff00)) << visit;
        Click({150, 150});
        ASSERT_TRUE(pages.Turns(0xff0000)) << visit;
        EXPECT_EQ(modes.GetMode(), help.Get());
        Click({170, 170});
        ASSERT_TRUE(pages.WaitFor([&] { return modes.GetMode() == build.Get(); })) << visit;
    }
    EXPECT_EQ(failures.count, 2);
}

TEST_F(BrowserModeTest, EscapeLeadsBackToTheModel) {
    modes.Enter(*help);
    PressKey(Key::Escape);
    EXPECT_EQ(modes.GetMode(), build.Get());
}

TEST_F(BrowserModeTest, LinksThatItRefusesLeaveThePageAsItIs) {
    // The page turns itself white 300 milliseconds after a click. White therefore proves that the
    // click arrived and that the page was still there afterwards.
    const std::string witness = "<script>onclick = () => setTimeout(() => document.body.style.background = '#fff', 300)"
                                "</script>";
    pages.Write("HTML/en/error.html", "#f00", "");
    for (const char* link : {"http://example.invalid/", "QMZCommand:unknown"}) {
        pages.Write("HTML/en/FirstSteps.html", "#0f0", link, witness);
        // Back to the first mode, so that entering the help again loads the page just written.
        modes.EnterFirst();
        modes.Enter(*help);
        ASSERT_TRUE(pages.Turns(0x00ff00)) << link;
        Click({150, 150});
        ASSERT_TRUE(pages.Turns(0xffffff)) << link;
        EXPECT_EQ(modes.GetMode(), help.Get()) << link;
    }
    EXPECT_EQ(failures.count, 0);
}

TEST_F(BrowserModeTest, AMissingErrorPageIsTriedOnce) {
    modes.Enter(*help);
    // No page is written here: the first page fails, then the error page, which makes two.
    ASSERT_TRUE(pages.WaitFor([&] { return failures.count >= 2; }));
    // One more round gives a third attempt the chance to show itself by its address.
    Update();
    EXPECT_TRUE(page->GetCurrentURL().IsEmpty()) << "nothing more is loaded";
}
}
