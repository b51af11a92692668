#include "Platform/Dialogs.h"
#include "Platform/Platform.h"
#include "Platform/PrintJob.h"
#include "Storage/StorageFixture.h"
#include <thread>

using namespace PLOQ;

// What the Platform's functions make of the user's answers.
class AnsweredDialogsTest : public StorageFixture {
protected:
    AnsweredDialogsTest() {
        Dialogs::SetAnswerer([this](const DialogRequest& request) {
            asked = request;
            return reply;
        });
    }
    ~AnsweredDialogsTest() override { Dialogs::SetAnswerer(nullptr); }

    Platform& platform = Platform::Get();
    DialogRequest asked;
    DialogReply reply;
};

TEST_F(AnsweredDialogsTest, BoxesTellWhichButtonWasPressed) {
    for (const int button : {0, 1, 2}) {
        reply.button = button;
        EXPECT_EQ(platform.ShowErrorBox("Caption", "Text"), button);
        EXPECT_EQ(platform.ShowConfirmBox("Caption", "Text"), button == 0);
    }
    EXPECT_EQ(asked.title, String("Caption"));
    EXPECT_EQ(asked.text, "Text");
}

TEST_F(AnsweredDialogsTest, FilesComeBackAsPaths) {
    const FileFilters filters = {{"Models", "qbf"}, {"Pictures", "png"}};
    Path result("old", folder.Get());
    unsigned filter = 7;

    reply = {.button = 0, .nativePath = (native / "house.png").c_str(), .filter = 1};
    EXPECT_TRUE(platform.ShowSaveFileDialog(result, folder.Get(), "house", filters, filter, nullptr, "Save"));
    EXPECT_EQ(result.GetFullPath(), folder->GetPath() + "/house.png");
    EXPECT_EQ(filter, 1u);
    EXPECT_EQ(asked.initialFolder, String(native.c_str()));

    reply.button = 1;
    EXPECT_FALSE(platform.ShowFolderDialog(result, "Folder", nullptr, nullptr));
    EXPECT_FALSE(result.IsEmpty()) << "a cancelled folder dialog leaves the path alone";
    EXPECT_FALSE(platform.ShowOpenFileDialog(result, nullptr, "", filters, nullptr, "Open"));
    EXPECT_TRUE(result.IsEmpty());
}

// A person at the keyboard, who waits for the dialog of that title and then presses keys.
class RealDialogsTest : public StorageFixture {
protected:
    template <class Show> auto Press(const std::string& title, const std::string& keys, const Show& show) {
        std::thread person([&] {
            // Without a window manager a dialog takes the keyboard only some time after it has appeared.
            const std::string command = "until xdotool getwindowfocus getwindowname 2>&1 | grep -qx '" + title +
                                        "'; do sleep 0.05; done; xdotool " + keys;
            EXPECT_EQ(std::system(command.c_str()), 0) << command;
        });
        const auto answer = show();
        person.join();
        return answer;
    }
};

TEST_F(RealDialogsTest, BoxesHearTheKeyboard) {
    Platform& platform = Platform::Get();
    const auto ask = [&] { return platform.ShowErrorBox("Brick lost", "It rolled under the table."); };
    EXPECT_EQ(Press("Brick lost", "key Return", ask), 1);
    EXPECT_EQ(Press("Brick lost", "key Escape", ask), 2);
    EXPECT_TRUE(Press("Sure", "key Return", [&] { return platform.ShowConfirmBox("Sure", "Really?"); }));
}

TEST_F(RealDialogsTest, FileDialogsAddTheExtensionOfTheFilter) {
    WriteNative("HOUSE.QBF", "");
    const FileFilters filters = {{"Models", "qbf"}, {"Pictures", "png"}};
    Path result;
    unsigned filter = 7;
    EXPECT_TRUE(Press("Save house", "type castle && xdotool key Return", [&] {
        return Platform::Get().ShowSaveFileDialog(result, folder.Get(), "", filters, filter, nullptr, "Save house");
    }));
    EXPECT_EQ(result.GetText(), "castle.qbf");
    EXPECT_EQ(filter, 0u);

    EXPECT_TRUE(Press("Save any", "type castle && xdotool key Return", [&] {
        return Platform::Get().ShowSaveFileDialog(result, folder.Get(), "", {{"All files", "*"}}, filter, nullptr,
                                                  "Save any");
    }));
    EXPECT_EQ(result.GetText(), "castle");
}

TEST_F(RealDialogsTest, ThePrintDialogCanBeCancelled) {
    PrintJob job;
    EXPECT_FALSE(Press("Print", "key Escape", [&] { return job.ShowDialog(nullptr); }));
}

// The process that runs the tests has its display already, so this one begins anew.
TEST(NoDisplayTest, BoxesSpeakToTheTerminal) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            unsetenv("DISPLAY");
            Platform::Get().ShowMessageBox("No bricks found.");
            std::exit(Platform::Get().ShowErrorBox("Caption", "Really none."));
        },
        testing::ExitedWithCode(2), "There is no display[^\n]*\nNo bricks found.\nReally none.\n");
}
