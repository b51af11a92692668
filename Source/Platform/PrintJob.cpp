/*
 * Collects a document's pictures as copies in memory and prints them in one go when it ends.
 * ShowDialog or StartDocument makes the printer, StartPage opens a list of drawings, DrawPicture
 * adds to the last list, and EndDocument paints them all, straight to the printer or, when an
 * output file is set, by way of memory into that file. EndDocument and Abort both drop the
 * printer, so the next document starts with fresh settings.
 */
#include "Platform/PrintJob.h"
#include "Platform/Desktop.h"
#include "Platform/QtText.h"
#include "Platform/QtWindow.h"
#include "Storage/SafeSave.h"
#include "Storage/StandardDirectories.h"
#include <QFile>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <sys/mman.h>
#include <vector>

namespace PLOQ {
// The pages are collected and printed at the end: Qt's printer for this system can't take back what it has begun.
struct PrintJob::Native {
    struct Drawing {
        QRectF destination;
        QImage image;
    };

    bool Print();
    bool PrintToFile(String& problem);

    QPrinter printer{QPrinter::HighResolution};
    bool isStarted = false;
    std::vector<std::vector<Drawing>> pages;
};

PrintJob::PrintJob() = default;
// Defined here because unique_ptr needs the complete Native to destroy it.
PrintJob::~PrintJob() = default;

bool PrintJob::MakePrinter() {
    // Later calls keep the printer, and with it what the user chose in the dialog.
    if (!native && Desktop::Connect())
        native = std::make_unique<Native>();
    return native != nullptr;
}

bool PrintJob::ShowDialog(const DialogOwner* owner) {
    if (!MakePrinter())
        return false;
    const auto choosePrinter = [&] {
        QPrintDialog dialog(&native->printer, FindQtFrame(owner));
        dialog.setOptions(QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintShowPageSize);
        return dialog.exec() == QDialog::Accepted;
    };
    const DialogReply reply =
        Dialogs::Show({.kind = DialogRequest::Kind::Print, .owner = owner, .choosePrinter = choosePrinter});
    // A path in the reply makes this a PDF job; EndDocument later tells by the output file name.
    if (!reply.nativePath.IsEmpty()) {
        native->printer.setOutputFormat(QPrinter::PdfFormat);
        native->printer.setOutputFileName(ToQt(reply.nativePath));
    }
    return reply.button == 0;
}

bool PrintJob::StartDocument(const String& title) {
    if (!MakePrinter() || native->isStarted)
        return false;
    QPrinter& printer = native->printer;
    // So Qt says that the system has no printer.
    if (printer.outputFormat() == QPrinter::PdfFormat && printer.outputFileName().isEmpty())
        return false;
    printer.setDocName(ToQt(title));
    native->isStarted = true;
    return true;
}

Vector2 PrintJob::GetPageSize() const {
    if (!native || !native->isStarted)
        return {};
    return {static_cast<float>(native->printer.width()), static_cast<float>(native->printer.height())};
}

bool PrintJob::StartPage() {
    if (!native || !native->isStarted)
        return false;
    native->pages.emplace_back();
    return true;
}

static QImage::Format ToQt(PrintJob::Picture::Format format) {
    switch (format) {
    case PrintJob::Picture::Format::RGB: return QImage::Format_RGB888;
    case PrintJob::Picture::Format::BGR: return QImage::Format_BGR888;
    case PrintJob::Picture::Format::RGBA: return QImage::Format_RGBA8888;
    // A 32-bit word with alpha in the top byte: on a little-endian machine its bytes lie as B, G,
    // R, A.
    case PrintJob::Picture::Format::BGRA: return QImage::Format_ARGB32;
    }
    return QImage::Format_Invalid;
}

static QRectF ToQt(const Rect& rect) {
    return {QPointF(rect.x0, rect.y0), QPointF(rect.x1, rect.y1)};
}

bool PrintJob::DrawPicture(const Rect& destination, const Picture& picture, const Rect& source) {
    if (!native || native->pages.empty())
        return false;
    const QImage whole(static_cast<const uchar*>(picture.pixels), picture.width, picture.height, picture.rowBytes,
                       ToQt(picture.format));
    const QRect part = ToQt(source).toRect();
    // An unusable format or size makes `whole` a null image, whose empty rectangle contains no
    // part, so that is refused here too.
    if (part.isEmpty() || !whole.rect().contains(part))
        return false;
    // `whole` only borrows the caller's pixels; copy() is what lets them go before EndDocument.
    // The flip comes first because `source` counts from the top: in a bottom-up picture of 50
    // rows, source rows 0 to 10 are the last ten in memory.
    native->pages.back().push_back({ToQt(destination), whole.mirrored(false, picture.isBottomUp).copy(part)});
    return true;
}

bool PrintJob::Native::Print() {
    QPainter painter;
    if (!painter.begin(&printer))
        return false;
    painter.setRenderHints(QPainter::SmoothPixmapTransform | QPainter::LosslessImageRendering);
    for (const auto& page : pages) {
        // begin() has opened the first page already, so three pages need two calls of newPage().
        if (&page != &pages.front() && !printer.newPage())
            return false;
        for (const Drawing& drawing : page)
            painter.drawImage(drawing.destination, drawing.image);
    }
    return painter.end() && printer.printerState() != QPrinter::Error;
}

// Qt would empty the old file first, and notices no write that fails. So it gets a file in memory, and
// the last line that it writes shows that all has arrived.
bool PrintJob::Native::PrintToFile(String& problem) {
    // Must be read before the name is replaced below.
    const Path target = OpenNativePath(FromQt(printer.outputFileName()));
    const int handle = memfd_create("print", MFD_CLOEXEC);
    QFile inMemory;
    if (handle < 0 || !inMemory.open(handle, QFile::ReadOnly, QFile::AutoCloseHandle))
        return false;
    // Opening this name gives the writer a file position of its own, so readAll() still starts at
    // the first byte.
    printer.setOutputFileName(QString("/proc/self/fd/%1").arg(handle));
    if (!Print())
        return false;
    const QByteArray bytes = inMemory.readAll();
    return bytes.trimmed().endsWith("%%EOF") && SaveFile(target, bytes.size(), bytes.data(), &problem);
}

bool PrintJob::EndDocument() {
    // Taking the printer out first ends the job on every way out: after a failure, too, a new try
    // begins with StartDocument.
    const std::unique_ptr<Native> job = std::move(native);
    problem.Clear();
    if (!job || job->pages.empty())
        return false;
    return job->printer.outputFileName().isEmpty() ? job->Print() : job->PrintToFile(problem);
}

void PrintJob::Abort() {
    native.reset();
}
}
