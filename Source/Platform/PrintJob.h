#pragma once
#include "Foundation/Rect.h"
#include "Foundation/String.h"
#include <memory>

namespace PLOQ {
class DialogOwner;

// One document on its way to a printer. What was not ended when the job goes is not printed.
//
//     PrintJob job;
//     if (job.ShowDialog(window) && job.StartDocument("House") && job.StartPage() && job.DrawPicture(...))
//         isPrinted = job.EndDocument();
//
// A test answers the dialog with the name of a PDF file; see Dialogs::SetAnswerer. Main thread only.
class PrintJob {
public:
    // Pixels that the caller keeps, with their bytes in the order of the name.
    struct Picture {
        enum class Format { RGB, BGR, RGBA, BGRA };

        const void* pixels = nullptr;
        int width = 0, height = 0;
        int rowBytes = 0;
        Format format = Format::RGB;
        bool isBottomUp = false; // the first row is the lowest
    };

    PrintJob();
    ~PrintJob();

    // Lets the user choose printer and paper. False when they cancel. Without it the default printer is taken.
    [[nodiscard]] bool ShowDialog(const DialogOwner* owner);
    [[nodiscard]] bool StartDocument(const String& title);
    // What can be printed on, in the printer's pixels. Nothing outside a document.
    Vector2 GetPageSize() const;
    // Also ends the page before.
    [[nodiscard]] bool StartPage();
    // Stretches the part `source` of the picture, counted from its top left corner, over `destination` on the page.
    [[nodiscard]] bool DrawPicture(const Rect& destination, const Picture& picture, const Rect& source);
    // A PDF file is replaced as a whole or not at all.
    [[nodiscard]] bool EndDocument();
    void Abort();
    // Why the file couldn't be written, in the system's words. Empty for other failures.
    const String& GetProblem() const { return problem; }

private:
    struct Native;

    // False without a display.
    bool MakePrinter();

    std::unique_ptr<Native> native;
    String problem;
};
}
