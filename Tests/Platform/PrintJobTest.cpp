/*
 * Prints small documents into a PDF file and examines what is on the disk afterwards. A job goes
 * through ShowDialog, StartDocument and its pages to EndDocument or Abort, and the fixture answers
 * the dialog with the file to print to. Failures of writing show at EndDocument, so the tests look
 * at its result and at what has become of the file.
 */
#include "Platform/PrintJob.h"
#include "Platform/Dialogs.h"
#include "Storage/StorageFixture.h"
#include <QFile>
#include <csignal>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>

using namespace PLOQ;

class PrintJobTest : public StorageFixture {
protected:
    PrintJobTest() {
        // The answer is read from reply at each request, so a test can change it between two
        // dialogs. The function holds this object, which is why the destructor has to take it
        // back.
        Dialogs::SetAnswerer([this](const DialogRequest&) { return reply; });
    }
    ~PrintJobTest() override { Dialogs::SetAnswerer(nullptr); }

    bool DrawPage(PrintJob& job) {
        return job.StartPage() && job.DrawPicture(Rect(job.GetPageSize()), picture, Rect(Vector2(1, 2)));
    }

    const std::filesystem::path file = native / "house.pdf";
    // Members are initialised in the order of their declaration, so file must stay above this one.
    DialogReply reply = {.nativePath = file.c_str()};
    // Red below, blue above; each row has a byte to spare.
    const unsigned char pixels[8] = {255, 0, 0, 9, 0, 0, 255, 9};
    // Three bytes of colour and the spare one make a row of 4. Stepping by width * 3 would take
    // the 9 for red in the second row.
    const PrintJob::Picture picture = {.pixels = pixels, .width = 1, .height = 2, .rowBytes = 4, .isBottomUp = true};
};

TEST_F(PrintJobTest, PrintsItsPagesUpright) {
    PrintJob job;
    ASSERT_TRUE(job.ShowDialog(nullptr) && job.StartDocument("House"));
    EXPECT_GT(job.GetPageSize().x, 7 * 600) << "seven inches, finely";
    EXPECT_TRUE(DrawPage(job) && DrawPage(job));
    // The picture is one pixel wide, so a source of 2 x 2 reaches beyond it and must be refused.
    EXPECT_FALSE(job.DrawPicture(Rect(job.GetPageSize()), picture, Rect(Vector2(2, 2))));
    ASSERT_TRUE(job.EndDocument());

    QFile pdf(file.c_str());
    ASSERT_TRUE(pdf.open(QFile::ReadOnly));
    const QByteArray bytes = pdf.readAll();
    EXPECT_TRUE(bytes.contains("/Count 2"));
    // The search starts at the image, so that the streams before it are passed over. The 7 skips
    // the characters of "stream\n" and leads to the first compressed byte.
    const qsizetype stream = bytes.indexOf("stream\n", bytes.indexOf("/Subtype /Image")) + 7;
    // qUncompress wants the expected size in four bytes before the data, highest byte first: 2
    // pixels of 3 bytes are 6. Blue, 0000ff, comes first because it is the upper row, and the
    // spare bytes are gone.
    EXPECT_EQ(qUncompress(QByteArray("\0\0\0\6", 4) + bytes.mid(stream)).toHex().toStdString(), "0000ffff0000");
}

TEST_F(PrintJobTest, LeavesNothingWhenItIsGivenUpAndTellsOfFailure) {
    PrintJob job;
    ASSERT_TRUE(job.ShowDialog(nullptr) && job.StartDocument("House") && DrawPage(job));
    job.Abort();
    EXPECT_FALSE(job.EndDocument());
    EXPECT_FALSE(std::filesystem::exists(file));

    // The folder doesn't exist, yet the job starts and draws as usual; it is EndDocument that has
    // to tell.
    reply.nativePath = (native / "missing" / "house.pdf").c_str();
    ASSERT_TRUE(job.ShowDialog(nullptr) && job.StartDocument("House") && DrawPage(job));
    EXPECT_FALSE(job.EndDocument());

    reply = {.button = 1};
    EXPECT_FALSE(job.ShowDialog(nullptr));
}

TEST_F(PrintJobTest, TellsOfAFileThatCantBeWrittenWholeAndKeepsTheOlderOne) {
    std::ofstream(file) << "older";
    PrintJob job;
    ASSERT_TRUE(job.ShowDialog(nullptr) && job.StartDocument("House") && DrawPage(job));
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered. A process without privileges couldn't raise the hard one
    // again.
    const rlimit fullDisk{100, usual.rlim_max};
    // Writing beyond the limit raises this signal, which would end the test program. When it is
    // ignored, the write fails with an error instead.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &fullDisk);
    // The result is kept until the limit is lifted, so that a report of a failed check isn't cut
    // off by it.
    const bool isPrinted = job.EndDocument();
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_FALSE(isPrinted);
    EXPECT_EQ(std::filesystem::file_size(file), 5u);
}
