/*
 * Checks which addresses a browser control may open, and that real pages behave inside it like
 * other controls. One fixture attaches an observer that records what it is asked and gives a
 * settable answer; the second adds pages written for the test and skips where there is no engine.
 * Pages load and react in their own time, so those tests wait for a pixel, a question or an error
 * count before they go on.
 */
#include "UI/WebBrowserControl.h"
#include "Support/UI/ControlTest.h"
#include "Support/UI/RealPages.h"

using namespace PLOQ;

class WebBrowserControlTest : public ControlTest {
protected:
    struct Handler : WebBrowserControlObserver {
        bool OnBeforeNavigate(const String& url) override {
            asked.PushBack(url);
            return allows;
        }
        void OnNavigateError() override { ++errors; }
        BasicArray<String> asked;
        bool allows = true;
        int errors = 0;
    };

    WebBrowserControlTest() { handler.SetSubject(browser.Get()); }

    const RefPointer<WebBrowserControl> browser = Make<WebBrowserControl>({.rectangle = {100, 100, 500, 400}});
    Handler handler;
};

TEST_F(WebBrowserControlTest, AsksItsFiltersAndThenItsObservers) {
    Handler second;
    second.SetSubject(browser.Get());
    browser->AddURLFilter("http://example.org/");
    browser->AddURLFilter("file:");
    // A filter has to match the beginning of the address. The slash that ends the first one keeps
    // out example.org.example.com, and "file" without its colon fits neither. An address refused
    // here does not reach the observers.
    EXPECT_FALSE(browser->IsURLAllowed("http://example.org.example.com/"));
    EXPECT_FALSE(browser->IsURLAllowed("file"));
    EXPECT_TRUE(handler.asked.IsEmpty());
    EXPECT_TRUE(browser->IsURLAllowed("HTTP://Example.org/bricks"));
    handler.allows = false;
    EXPECT_FALSE(browser->IsURLAllowed("file:///bricks"));
    // Second has heard of the example.org address but not of the file: the refusal by handler,
    // which was attached first, ends the asking.
    EXPECT_EQ(second.asked.Size(), 1u);
}

class RealPageTest : public WebBrowserControlTest, protected RealPages {
protected:
    // Bases are constructed in the order of the class head, so the driver inside the first base
    // exists before RealPages receives its reference.
    RealPageTest() : RealPages(static_cast<ControlDriver&>(*this)) {}
    void SetUp() override {
        if (!HasEngine())
            GTEST_SKIP() << "built without the engine";
        ASSERT_TRUE(browser->CreateBrowserWindow());
    }
};

TEST_F(RealPageTest, IsAPictureAmongTheControlsAndTakesInput) {
    const auto above = Make<RenderControl>({.rectangle = {50, 300, 150, 350}});
    above->SetBlendColor({0, 0, 1, 1});
    browser->LoadURL(
        Write("form.html", "#f00", "",
              R"(<input style='height: 50px' oninput="if (value == 'Ab') document.body.style.background = '#0f0'">)"));
    ASSERT_TRUE(Turns(0xff0000));
    EXPECT_EQ(GetColorAt(120, 320), 0x0000ffu);
    Click({150, 225});
    // The page turns green once its field reads Ab, so the click must have focused the field, and
    // the letters must arrive in order and with their case.
    Type("Abc");
    PressKey(Key::Backspace);
    ASSERT_TRUE(Turns(0x00ff00));
    browser->SetSize({900, 600});
    // The control now ends at 100 + 900 and 100 + 600, which makes 999, 699 its last pixel.
    EXPECT_TRUE(WaitFor([&] { return GetColorAt(999, 699) == 0x00ff00; }));
    browser->SetAlpha(0.4f);
    // 0.4 of the green 255 is 102, or 0x66, over black.
    EXPECT_EQ(GetColorAt(490, 390), 0x006600u);
}

TEST_F(RealPageTest, GoesWhereItMayAndTellsOfFailures) {
    Write("second.html", "#0ff", "missing.html");
    browser->LoadURL("FILE://" + Write("first.html", "#f00", "second.html"));
    ASSERT_TRUE(Turns(0xff0000));
    handler.allows = false;
    Click({150, 150});
    // The first question came from loading the page, the second from the click. The refused page
    // leaves no history, so there is nothing to go back to.
    ASSERT_TRUE(WaitFor([&] { return handler.asked.Size() == 2; }));
    EXPECT_FALSE(browser->GoBack());
    handler.allows = true;
    Click({160, 160});
    ASSERT_TRUE(Turns(0x00ffff));
    // The engine may show a page before its history knows of it. Until then it refuses to leave it, or stays there
    // though it has agreed. So this is tried again, as a person would.
    const auto goes = [&](bool (WebBrowserControl::*go)(), unsigned color) {
        bool hasAgreed = false;
        const bool hasArrived = WaitFor([&] {
            // The call stands on the left of the "or" so that it is made at every attempt, even
            // after an earlier one has agreed.
            hasAgreed = (*browser.*go)() || hasAgreed;
            return GetColorAt(490, 390) == color;
        });
        return hasAgreed && hasArrived;
    };
    EXPECT_TRUE(goes(&WebBrowserControl::GoBack, 0xff0000));
    EXPECT_TRUE(goes(&WebBrowserControl::GoForward, 0x00ffff));
    EXPECT_EQ(handler.errors, 0);
    Click({150, 150});
    EXPECT_TRUE(WaitFor([&] { return handler.errors == 1; }));
}

TEST_F(RealPageTest, OnlyTheProgramsOwnPagesGiveCommands) {
    const auto countCommands = [&] { return std::ranges::count(handler.asked, String("QMZCommand:Open?Name=%41")); };
    const std::string link = "QMZCommand:Open?Name=%41";
    // Turns white when the click has been handled, and the command, if any, is on its way.
    const std::string witness =
        "<script>onclick = () => setTimeout(() => document.body.style.background = '#fff', 200)</script>";
    // The path begins with the folder HTML but leads out of it, to a name that also begins with
    // HTML. Comparing the bare text of the path would take this page for one of the program's own.
    browser->LoadURL("file://" + Write("HTML/../HTML-foreign.html", "#f00", link, witness));
    ASSERT_TRUE(Turns(0xff0000));
    Click({150, 150});
    ASSERT_TRUE(Turns(0xffffff));
    browser->LoadURL("file://" + Write("HTML/own.html", "#0f0", link));
    ASSERT_TRUE(Turns(0x00ff00));
    EXPECT_EQ(countCommands(), 0);
    Click({160, 160});
    EXPECT_TRUE(WaitFor([&] { return countCommands() == 1; }));
}
