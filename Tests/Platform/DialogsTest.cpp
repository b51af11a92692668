/*
 * Puts the dialogs to the test in two ways. AnsweredDialogsTest replaces them with a lambda that
 * records each request and hands back a prepared reply, so what counts there is how requests and
 * replies are translated. RealDialogsTest opens real dialogs, and since showing one blocks until
 * it is answered, the answer comes from xdotool on a second thread or from a QTimer that fires
 * while the dialog runs. The last test takes the display away in a process of its own and reads
 * what the boxes write instead.
 */
#include "Platform/Dialogs.h"
#include "Platform/Desktop.h"
#include "Platform/NativeKeyboard.h"
#include "Platform/Platform.h"
#include "Platform/PrintJob.h"
#include "Storage/StorageFixture.h"
#include "Support/NetworkFailure.h"
#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QTimer>
#include <thread>

using namespace PLOQ;

// What the Platform's functions make of the user's answers.
class AnsweredDialogsTest : public StorageFixture {
protected:
    AnsweredDialogsTest() {
        // The lambda holds this, so the destructor has to take it away again before the members
        // go. Each request overwrites asked, which therefore holds the latest one.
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
    // The error box hands the button's index through, while the confirm box turns it into a yes
    // for 0 alone: 1 and 2 both mean no.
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
    // Path and filter begin with values that the call has to overwrite; 7 is no index into two
    // filters.
    Path result("old", folder.Get());
    unsigned filter = 7;

    reply = {.button = 0, .nativePath = (native / "house.png").c_str(), .filter = 1};
    EXPECT_TRUE(platform.ShowSaveFileDialog(result, folder.Get(), "house", filters, filter, nullptr, "Save"));
    EXPECT_EQ(result.GetFullPath(), folder->GetPath() + "/house.png");
    EXPECT_EQ(filter, 1u);
    EXPECT_EQ(asked.initialFolder, String(native.c_str()));

    // From here on the reply is a cancelled one. The folder dialog has to come first: the
    // cancelled open dialog empties the path, after which nobody could tell whether the folder
    // dialog had left it alone.
    reply.button = 1;
    EXPECT_FALSE(platform.ShowFolderDialog(result, "Folder", nullptr, nullptr));
    EXPECT_FALSE(result.IsEmpty()) << "a cancelled folder dialog leaves the path alone";
    EXPECT_FALSE(platform.ShowOpenFileDialog(result, nullptr, "", filters, nullptr, "Open"));
    EXPECT_TRUE(result.IsEmpty());
}

// A person at the keyboard, who waits for the dialog of that title and then presses keys.
class RealDialogsTest : public StorageFixture {
protected:
    // The dialog runs in the calling thread, and the person in another, which polls the name of
    // the focused window. The title ends up between single quotes in a shell command and is a
    // pattern for grep, so it must hold no single quote. Joining before the return keeps title and
    // keys alive as long as the thread uses them.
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
    // Return presses button 1 of the error box and Escape counts as 2. In the confirm box Return
    // gives yes, which is button 0.
    EXPECT_EQ(Press("Brick lost", "key Return", ask), 1);
    EXPECT_EQ(Press("Brick lost", "key Escape", ask), 2);
    EXPECT_TRUE(Press("Sure", "key Return", [&] { return platform.ShowConfirmBox("Sure", "Really?"); }));

    NativeKeyboard::Get(); // listens from now on, as with a window
    // Return goes down and stays down, so the second box opens while the key still repeats. If a
    // repetition counted, that box would answer 1; the 2 shows that it waited for Escape, a second
    // later.
    EXPECT_EQ(Press("Brick lost", "keydown Return", ask), 1);
    EXPECT_EQ(Press("Brick lost", "sleep 1 keyup Return key Escape", ask), 2) << "a held key answers only once";
}

TEST_F(RealDialogsTest, OnlyItsOwnButtonMakesAChoiceThatLosesSomething) {
    // The answer is an index into the list: 0 keeps, 1 gives up. Escape and Return both have to
    // end at 0, and only going to the other button with Tab and pressing it with space gives 1.
    const auto ask = [] { return Platform::Get().ShowChoiceBox("Last chance", "Keep it?", {"Keep", "Give up"}); };
    EXPECT_EQ(Press("Last chance", "key Escape", ask), 0);
    EXPECT_EQ(Press("Last chance", "key Return", ask), 0);
    EXPECT_EQ(Press("Last chance", "key Tab space", ask), 1);
}

TEST_F(RealDialogsTest, TheNameToSaveAsGetsTheExtensionOfTheFilter) {
    // The extension is added unless the name ends in it already, in capitals or not. What follows
    // some other dot is part of the name: "St. Mary 1.5" becomes "St. Mary 1.5.qbf", and
    // "house.qbf" under the filter for ldr becomes "house.qbf.ldr". The filter "*" adds nothing.
    const struct {
        const char *name, *extension, *typed, *result;
    } cases[] = {
        {"plain", "qbf", "castle", "castle.qbf"},
        {"with a dot", "qbf", "St. Mary 1.5", "St. Mary 1.5.qbf"},
        {"with the extension", "qbf", "HOUSE.QBF", "HOUSE.QBF"},
        {"with another one", "ldr", "house.qbf", "house.qbf.ldr"},
        {"of any kind", "*", "castle", "castle"},
    };
    for (const auto& c : cases) {
        Path result;
        unsigned filter = 7;
        // Return needs an xdotool of its own, because type takes the rest of its command line as
        // text.
        EXPECT_TRUE(Press("Save house", std::string("type '") + c.typed + "' && xdotool key Return", [&] {
            return Platform::Get().ShowSaveFileDialog(result, folder.Get(), "",
                                                      {{"Models", c.extension}, {"Pictures", "png"}}, filter, nullptr,
                                                      "Save house");
        }));
        EXPECT_EQ(result.GetText(), c.result) << c.name;
        EXPECT_EQ(filter, 0u);
    }
}

// While a whole path is typed, Qt now and then marks the folder on the way, and keeps it marked beside the file.
TEST_F(RealDialogsTest, OpensTheFileAndNotTheFolderThatShows) {
    WriteNative("castle.qbf", "");
    ASSERT_TRUE(Desktop::Connect());
    QTimer person;
    bool hasAnswered = false;
    // Runs every 10 ms inside the dialog's event loop. The first call that finds the dialog
    // answers it; if a later one still finds it open, it rejects it, so that the test fails
    // instead of hanging. The exchange is reached only when there is a dialog, so earlier calls
    // don't use up the one answer.
    person.callOnTimeout([&] {
        auto* dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        if (!dialog || std::exchange(hasAnswered, true)) {
            if (dialog)
                dialog->reject();
            return;
        }
        auto* view = dialog->findChild<QAbstractItemView*>("listView");
        // Not through selectFile, which leaves the field alone when that has the keyboard already.
        dialog->findChild<QLineEdit*>("fileNameEdit")->setText((native / "castle.qbf").c_str());
        // Marks the folder that shows, beside the file that was typed. The dialog now reports two
        // selected files, and the file has to win.
        view->selectionModel()->select(view->rootIndex(), QItemSelectionModel::Select | QItemSelectionModel::Rows);
        EXPECT_EQ(dialog->selectedFiles().size(), 2);
        // In QFileDialog accept is protected, in QDialog it is public, hence the cast.
        static_cast<QDialog*>(dialog)->accept();
    });
    person.start(10);
    Path result;
    EXPECT_TRUE(Platform::Get().ShowOpenFileDialog(result, folder.Get(), "", {{"Models", "qbf"}}, nullptr, "Open"));
    EXPECT_EQ(result.GetFullPath(), folder->GetPath() + "/castle.qbf");
}

TEST_F(RealDialogsTest, TheNextOneDoesntBeginWhereAShareMayBeOutOfReachByThen) {
    Path result;
    EXPECT_FALSE(Press("Open house", "key Escape", [&] {
        return Platform::Get().ShowOpenFileDialog(result, folder.Get(), "", {}, nullptr, "Open house");
    }));
    // A new QFileDialog begins in the directory that Qt remembers from the last one, which mustn't
    // be the folder just shown.
    EXPECT_NE(QFileDialog().directory(), QDir(native));
}

TEST_F(RealDialogsTest, AShareThatIsOutOfReachInTheFolderThatShowsHoldsNobodyUp) {
    std::filesystem::create_directory(native / "Silent");
    // Has to live as long as the dialog is open. A question asked in the main thread would hold up
    // the dialog itself, so none may be counted there.
    const NetworkFailure failure;
    Path result;
    EXPECT_FALSE(Press("Open house", "key Escape", [&] {
        return Platform::Get().ShowOpenFileDialog(result, folder.Get(), "", {}, nullptr, "Open house");
    }));
    EXPECT_EQ(failure.CountQuestionsOfMainThread(), 0u);
}

TEST_F(RealDialogsTest, SavingAsksAboutTheFinalNameAndOnlyGoesIntoFolders) {
    WriteNative("Castle 1.5.qbf", "");
    // The question has to name the file as it will be written: "Castle 1.5" is typed, and "Castle
    // 1.5.qbf" is what exists already. That same file, used as a folder, counts as a missing
    // directory.
    const struct {
        const char *name, *typed, *words;
        QMessageBox::StandardButton answer;
        bool isChosen;
    } cases[] = {
        {"replacing", "Castle 1.5", "Castle 1.5.qbf already exists", QMessageBox::Yes, true},
        {"not replacing", "Castle 1.5", "Castle 1.5.qbf already exists", QMessageBox::No, false},
        {"inside a model", "Castle 1.5.qbf/inner", "Directory not found", QMessageBox::Ok, false},
        {"inside nothing", "Missing/inner", "Directory not found", QMessageBox::Ok, false},
    };
    ASSERT_TRUE(Desktop::Connect());
    for (const auto& c : cases) {
        // Answers the box, and cancels a dialog that stays open after it.
        QString asked;
        QTimer person;
        person.callOnTimeout([&] {
            if (auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
                asked = box->text();
                box->button(c.answer)->click();
            } else if (!asked.isEmpty() && QApplication::activeModalWidget()) {
                // While asked is empty, the name is still being typed and the file dialog has to
                // stay. Once the box has been answered, a dialog that is still open was sent back
                // to the user, and closing it makes the call return false.
                QApplication::activeModalWidget()->close();
            }
        });
        person.start(10);
        Path result;
        unsigned filter = 0;
        const bool isChosen = Press("Save house", std::string("type '") + c.typed + "' && xdotool key Return", [&] {
            return Platform::Get().ShowSaveFileDialog(result, folder.Get(), "", {{"Models", "qbf"}}, filter, nullptr,
                                                      "Save house");
        });
        EXPECT_EQ(isChosen, c.isChosen) << c.name;
        EXPECT_TRUE(asked.contains(c.words)) << c.name << ": " << asked.toStdString();
    }
}

TEST_F(RealDialogsTest, ThePrintDialogCanBeCancelled) {
    PrintJob job;
    EXPECT_FALSE(Press("Print", "key Escape", [&] { return job.ShowDialog(nullptr); }));
}

// The process that runs the tests has its display already, so this one begins anew.
TEST(NoDisplayTest, BoxesSpeakToTheTerminal) {
    // In this style the child starts the test program afresh, so DISPLAY is gone before anything
    // there has connected. The exit code 2 is the error box's own answer, the same as for Escape,
    // and the line about the missing display comes once for two boxes.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            unsetenv("DISPLAY");
            Platform::Get().ShowMessageBox("No bricks found.");
            std::exit(Platform::Get().ShowErrorBox("Caption", "Really none."));
        },
        testing::ExitedWithCode(2), "There is no display[^\n]*\nNo bricks found.\nReally none.\n");
}
