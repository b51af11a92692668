/*
 * Tests the commands that put the model into a picture file or on a printed page, and the links
 * and addresses of the local help pages. The commands run on a real editor and write into a
 * temporary folder that stands in for the user's pictures. Their results are read back from the
 * files and from the messages they raise. Directory, dialog answers and language are set for the
 * whole process, so each is put back after use.
 */
#include "App/Panels/LocalPages.h"
#include "App/Panels/PrintCommand.h"
#include "App/Panels/ScreenShotCommand.h"
#include "Editing/SceneRenderer.h"
#include "Platform/Dialogs.h"
#include "Settings/TextLocale.h"
#include "Storage/StandardDirectories.h"
#include "Support/Editing/TestEditor.h"
#include "Support/TemporaryFolder.h"
#include <QFile>
#include <QImage>
#include <fstream>
#include <gtest/gtest.h>

namespace PLOQ {
class PictureCommandsTest : public testing::Test, public TestEditor {
protected:
    PictureCommandsTest() {
        SetStandardDirectory(StandardDirectoryKind::Pictures, OpenNativeDirectory(folder.GetPath().c_str()));
    }
    // Runs before the folder is destroyed, so the standard directory never points to a folder that
    // has gone.
    ~PictureCommandsTest() override {
        SetStandardDirectory(StandardDirectoryKind::Pictures, nullptr);
        Dialogs::SetAnswerer(nullptr);
    }
    const TemporaryFolder folder;
};

TEST_F(PictureCommandsTest, AScreenshotTakesTheNextNumber) {
    const RefPointer<Command> command(new ScreenShotCommand(*control));
    // There is nothing to take a picture of in an empty scene.
    EXPECT_FALSE(command->GetEnable());
    PlaceRow(2);
    // The next number is one above the highest, so 10 must be compared as a number: as text, 3
    // would come last. A name without a number doesn't count, nor does 99999999999, which is too
    // large for 32 bits.
    for (const char* name :
         {"QMZScreenShot3.png", "QMZScreenShot10.png", "QMZScreenShot.png", "QMZScreenShot99999999999.png"})
        std::ofstream(folder.GetPath() / name) << "kept";
    command->Do();
    EXPECT_EQ(QImage((folder.GetPath() / "QMZScreenShot11.png").c_str()).size(), QSize(1024, 768));
    ASSERT_EQ(program.messages.Size(), 1u);
    EXPECT_EQ(program.messages[0].kind, InformationMessage);

    std::filesystem::remove_all(folder.GetPath());
    command->Do();
    EXPECT_TRUE(std::filesystem::exists(folder.GetPath() / "QMZScreenShot1.png")) << "the folder is made again";

    std::filesystem::remove_all(folder.GetPath());
    // A plain file has the folder's name, so the folder can't be made and the user must be told.
    std::ofstream(folder.GetPath()) << "in the folder's way";
    command->Do();
    EXPECT_EQ(program.messages.Back().kind, ErrorMessage);
}

TEST_F(PictureCommandsTest, AnEmptyFileInTheWayOfTheFolderIsToldUntilItIsGone) {
    // Without a directory set, the commands find one from HOME, which the next line points to the
    // temporary folder until the test ends.
    SetStandardDirectory(StandardDirectoryKind::Pictures, nullptr);
    const Environment home("HOME", folder.GetPath());
    const std::filesystem::path pictures = folder.GetPath() / "Pictures";
    const RefPointer<Command> command(new ScreenShotCommand(*control));
    PlaceRow(1);
    // The call at the end makes this an expression. Without it the line would be read as the
    // declaration of another variable named pictures.
    std::ofstream(pictures).flush();
    command->Do();
    EXPECT_EQ(program.messages.Back().kind, ErrorMessage);
    std::filesystem::remove(pictures);
    std::filesystem::create_directory(pictures);
    // The failure mustn't be remembered: the same command finds the folder once it is there.
    command->Do();
    EXPECT_EQ(program.messages.Back().kind, InformationMessage);
    EXPECT_EQ(QImage((pictures / "QMZScreenShot1.png").c_str()).size(), QSize(1024, 768));
}

// The red, green and blue bytes of its first picture, from the top.
static QByteArray ReadPrintedPicture(const std::filesystem::path& page) {
    QFile file(page);
    const QByteArray text = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    // Goes from the image's entry to its colour space and on to the start of its data, so that
    // other streams on the page are passed over.
    const qsizetype stream = text.indexOf("stream", text.indexOf("/DeviceRGB", text.indexOf("/Subtype /Image")));
    // qUncompress expects four bytes of length ahead of the zlib data, which a PDF stream doesn't
    // have. Zeros take their place, as the length is merely a hint.
    return qUncompress(QByteArray(4, 0) + text.mid(text.indexOf('\n', stream) + 1));
}

TEST_F(PictureCommandsTest, PrintsUnlessTheUserCancels) {
    const RefPointer<Command> command(new PrintCommand(*control));
    PlaceRow(2);
    const std::filesystem::path page = folder.GetPath() / "page.pdf";
    // Cancels first: after a print the file would be there in any case and a cancel couldn't be
    // checked.
    for (const int button : {1, 0}) {
        Dialogs::SetAnswerer(
            [&](const DialogRequest&) { return DialogReply{.button = button, .nativePath = page.c_str()}; });
        command->Do();
        EXPECT_EQ(std::filesystem::exists(page), button == 0);
    }
    EXPECT_TRUE(program.messages.IsEmpty());

    const Path picture("model.png", ScreenShotCommand::GetPicturesDirectory());
    ASSERT_TRUE(RenderSceneToPNGFile(*control, picture, {768, 768}, {.fitCamera = true}));
    // Three bytes for each pixel make rows of 768 * 3 = 2304 bytes. That is a multiple of four, so
    // QImage adds no padding and the bytes can be compared in one piece.
    const QImage model = QImage((folder.GetPath() / "model.png").c_str()).convertToFormat(QImage::Format_RGB888);
    // Compared within EXPECT_TRUE, so that a failure doesn't print both pictures.
    EXPECT_TRUE(ReadPrintedPicture(page) == QByteArrayView(model.constBits(), model.sizeInBytes()))
        << "whole, upright and in its colours";
}

TEST(LocalPages, ReadsLinksToCommands) {
    String command;
    BasicMap<String, String> arguments;
    EXPECT_FALSE(ParseCommandURL("http://a/QMZCommand:close", command, arguments));
    // Of two values for a, the last one counts. "alone" has no "=" and is left out, while b is
    // split at its first "=" and its %20 stays as it is.
    ASSERT_TRUE(ParseCommandURL("qmzcommand:go?a=1&alone&b=x=%20&a=2", command, arguments));
    EXPECT_TRUE(command == "go");
    EXPECT_TRUE((arguments == BasicMap<String, String>{{"a", "2"}, {"b", "x=%20"}}));
    TestProgram::Get();
    // Characters with a meaning in an address must be escaped: a bare # would start a fragment and
    // a bare % an escape. The ä becomes its two UTF-8 bytes.
    const std::string url = GetLocalPageURL(u"ä #%.html").ToUTF8().Data();
    EXPECT_TRUE(url.starts_with("file:///") && url.ends_with("/HTML/en/%C3%A4%20%23%25.html")) << url;

    const String english = GetLocalPageURL("FirstSteps.html");
    TextLocale::Instance()->SetLanguage("da");
    EXPECT_TRUE(GetLocalPageURL("FirstSteps.html") == english) << "for a language without pages";
    TextLocale::Instance()->SetLanguage("en");
}
}
