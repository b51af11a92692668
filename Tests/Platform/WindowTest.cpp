/*
 * Drives one window through changes of description, full screen, refusals by observers and nested
 * modal calls. A test opens the window, alters a copy of its description and hands it to
 * SetDescription, then reads back what the window reports. The window, the wanted description and
 * the recorder come from the fixture, and Take yields the recorded calls as text, so its place in
 * a test matters.
 */
#include "Platform/Application.h"
#include "Platform/Platform.h"
#include "Storage/StorageFixture.h"
#include "WindowFixture.h"

using namespace PLOQ;

class WindowTest : public WindowFixture {};

TEST_F(WindowTest, RefusesSizesThatMakeNoSenseAndRaisesSmallOnes) {
    Open();
    WindowDescription wanted = description;
    wanted.title = "Never";
    // The new title travels with an impossible size, so a title still reading "Bricks" proves that
    // a refusal changes nothing at all.
    wanted.minimumSize = {-1, 0};
    EXPECT_FALSE(window->SetDescription(wanted));
    EXPECT_EQ(window->GetDescription().title, "Bricks");

    wanted.minimumSize = {700, 500};
    ASSERT_TRUE(window->SetDescription(wanted));
    Type("sleep 0.1");
    EXPECT_EQ(window->GetDescription().size, Vector2(700, 500));
    EXPECT_EQ(window->GetClientSize() + window->GetFrameSize(), Vector2(700, 500));
}

TEST_F(WindowTest, FillsTheScreenAndComesBack) {
    Open();
    const NativeHandle surface = window->GetNativeHandle();
    WindowDescription full = window->GetDescription();
    full.fullScreen = true;
    ASSERT_TRUE(window->SetDescription(full));
    Type("sleep 0.1");
    EXPECT_EQ(window->GetNativeHandle(), surface) << "another one would lose what is on the graphics card";
    // This is a reference, so the checks after the way back see the new state without asking
    // again. The copy named back can be edited without touching it.
    const WindowDescription& now = window->GetDescription();
    EXPECT_EQ(now.size, Vector2(1280, 1024));
    EXPECT_EQ(now.position, Vector2(0, 0));
    EXPECT_FALSE(now.framed || now.resizable);
    EXPECT_EQ(window->GetClientSize().x, 1280);

    WindowDescription back = now;
    back.fullScreen = false;
    back.framed = back.resizable = true;
    ASSERT_TRUE(window->SetDescription(back));
    Type("sleep 0.1");
    EXPECT_EQ(now.size, description.size);
    EXPECT_EQ(now.position, description.position);
}

TEST_F(WindowTest, ObserversMayRefuseToOpenAndToClose) {
    recorder->allowsCreation = false;
    EXPECT_FALSE(window->SetDescription(description));
    EXPECT_EQ(recorder->Take(), "created; destroyed");
    EXPECT_FALSE(window->Exists());

    recorder->allowsCreation = true;
    Open();
    RefPointer<Recorder> second(new Recorder);
    second->Observe(window.Get());
    recorder->allowsClosing = false;
    EXPECT_FALSE(window->QueryClose());
    // The first observer refuses, so the second isn't even asked.
    EXPECT_EQ(second->Take(), "") << "one refusal is enough";
    EXPECT_EQ(second->GetSubject(), window.Get());
    window = nullptr;
    EXPECT_EQ(second->Take(), "destroyed");
    EXPECT_EQ(second->GetSubject(), nullptr);
    window = new OpenGLWindow(0);
}

TEST_F(WindowTest, ModalCallsNestAndDisableOnlyForAMoment) {
    Open();
    window->SetModal(true);
    // The second call is silent but counts: it takes two calls with false to end the modal state.
    window->SetModal(true);
    EXPECT_EQ(recorder->Take(), "enabled 0");
    window->Update();
    EXPECT_EQ(recorder->Take(), "enabled 1");
    window->SetModal(false);
    EXPECT_TRUE(window->IsModal());
    window->SetModal(false);
    EXPECT_FALSE(window->IsModal());
}
