/*
 * Saves the trace text to a file through SaveTraceStringCommand and compares the bytes on the disk
 * and the messages shown. SaveAs plays the user for both dialogs: it picks the file and catches
 * the text of a message box, so an empty answer means that there was no complaint. TraceListener
 * objects live as long as text is to be gathered.
 */
#include "Platform/SaveTraceStringCommand.h"
#include "Platform/Dialogs.h"
#include "Storage/StorageFixture.h"
#include "Support/TraceListener.h"

using namespace PLOQ;

class SaveTraceStringCommandTest : public StorageFixture, private DialogOwner {
protected:
    ~SaveTraceStringCommandTest() override { Dialogs::SetAnswerer(nullptr); }

    // Chooses a file, or cancels when there is no name, and answers what a message box says afterwards.
    String SaveAs(const std::string& name) {
        String message;
        Dialogs::SetAnswerer([&](const DialogRequest& request) {
            if (request.kind == DialogRequest::Kind::Message)
                message = request.text;
            // The empty name turns into button 1, which cancels; with a name the button is 0. The
            // path is filled in either way.
            return DialogReply{.button = name.empty(), .nativePath = (native / name).c_str()};
        });
        SaveTraceStringCommand(*this).Do();
        return message;
    }

private:
    NativeHandle GetNativeHandle() const override { return 0; }
};

TEST_F(SaveTraceStringCommandTest, WritesWhatWasKept) {
    const TraceListener trace;
    // The old content is long, so that a remainder of it would show if the file were overwritten
    // without being shortened.
    WriteNative("trace.txt", std::string(100000, 'x'));
    EXPECT_EQ(SaveAs("trace.txt"), "");
    const std::string before = ReadNative("trace.txt");
    // These two bytes mark UTF-16 with the low byte first.
    EXPECT_EQ(before.substr(0, 2), "\xFF\xFE");
    TraceLine(u"a\u0142", false);
    EXPECT_EQ(SaveAs("trace.txt"), "");
    // Four characters of two bytes follow: 61 00 for the a, 42 01 for U+0142, then carriage return
    // and line feed. The length 8 is given because the text contains zeros, at which it would
    // otherwise end.
    EXPECT_TRUE(ReadNative("trace.txt") == before + std::string("a\0\x42\x01\r\0\n\0", 8));
}

TEST_F(SaveTraceStringCommandTest, SaysWhatWentWrong) {
    std::filesystem::create_directory(native / "folder");
    EXPECT_EQ(SaveAs("folder"), "Could not open file for write.");
    EXPECT_EQ(SaveAs(""), "");

    const TraceListener trace;
    // 5000 characters take 10000 bytes in the file, well above the 4096 allowed below, so writing
    // begins but can't be completed.
    TraceLine(String(5000, u'x'));
    WriteNative("trace.txt", "old");
    {
        const FullDisk disk(4096);
        EXPECT_EQ(SaveAs("trace.txt"), "Could not write to file.");
    }
    EXPECT_EQ(ReadNative("trace.txt"), "old");
}
