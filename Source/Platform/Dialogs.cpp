#include "Platform/Dialogs.h"
#include "Platform/Desktop.h"
#include "Platform/QtText.h"
#include "Platform/QtWindow.h"
#include <QApplication>
#include <QFileDialog>
#include <QFileInfo>
#include <QMessageBox>
#include <cstdio>

namespace PLOQ {
static int openDialogs = 0;
static Dialogs::Answerer answererInPlaceOfUser;

static bool IsBox(const DialogRequest& request) {
    return request.kind < DialogRequest::Kind::OpenFile;
}

static DialogReply ShowBox(const DialogRequest& request) {
    QMessageBox box(FindQtFrame(request.owner));
    box.setTextFormat(Qt::PlainText);
    box.setText(ToQt(request.text));
    if (request.title)
        box.setWindowTitle(ToQt(*request.title));
    if (request.kind != DialogRequest::Kind::Message) {
        box.setIcon(QMessageBox::Critical);
        box.setWindowModality(Qt::ApplicationModal);
        box.setWindowFlag(Qt::WindowStaysOnTopHint);
    }
    BasicArray<QMessageBox::StandardButton> buttons;
    switch (request.kind) {
    case DialogRequest::Kind::Error: buttons = {QMessageBox::Abort, QMessageBox::Retry, QMessageBox::Ignore}; break;
    case DialogRequest::Kind::Confirm: buttons = {QMessageBox::Ok, QMessageBox::Cancel}; break;
    default: buttons = {QMessageBox::Ok};
    }
    for (const auto button : buttons)
        box.addButton(button);
    box.setEscapeButton(buttons.Back());
    const auto pressed = static_cast<QMessageBox::StandardButton>(box.exec());
    // It is none of them when the program ends meanwhile.
    const unsigned place = static_cast<unsigned>(buttons.Find(pressed) - buttons.begin());
    return {.button = static_cast<int>(std::min(place, buttons.Size() - 1))};
}

// "*.qbf" would hide "HOUSE.QBF": file names are compared letter by letter here.
static QString MakePattern(const QString& extension) {
    return extension == "*" ? "*" : "*." + extension.toLower() + " *." + extension.toUpper();
}

static DialogReply ShowFileDialog(const DialogRequest& request) {
    QFileDialog dialog(FindQtFrame(request.owner));
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    if (request.title && !request.title->IsEmpty())
        dialog.setWindowTitle(ToQt(*request.title));
    if (!request.initialFolder.IsEmpty())
        dialog.setDirectory(ToQt(request.initialFolder));

    QStringList filters;
    for (const auto& [description, extension] : request.filters)
        filters += ToQt(description) + " (" + MakePattern(ToQt(extension)) + ")";
    if (!filters.isEmpty())
        dialog.setNameFilters(filters);

    if (request.kind == DialogRequest::Kind::Folder) {
        dialog.setFileMode(QFileDialog::Directory);
        dialog.setOption(QFileDialog::ShowDirsOnly);
    } else if (request.kind == DialogRequest::Kind::OpenFile) {
        dialog.setFileMode(QFileDialog::ExistingFile);
    } else {
        dialog.setAcceptMode(QFileDialog::AcceptSave);
        const auto useSuffix = [&](const QString& filter) {
            const qsizetype chosen = filters.indexOf(filter);
            if (chosen < 0)
                return;
            const QString extension = ToQt(request.filters[static_cast<std::size_t>(chosen)].second);
            dialog.setDefaultSuffix(extension == "*" ? QString() : extension);
        };
        QObject::connect(&dialog, &QFileDialog::filterSelected, useSuffix);
        if (!filters.isEmpty())
            useSuffix(filters.front());
    }
    if (!request.initialName.IsEmpty())
        dialog.selectFile(ToQt(request.initialName));

    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return {.button = 1};
    const qsizetype filter = filters.indexOf(dialog.selectedNameFilter());
    return {.button = 0,
            .nativePath = FromQt(dialog.selectedFiles().front()),
            .filter = static_cast<unsigned>(std::max<qsizetype>(filter, 0))};
}

// The answer of a user who only closes what appears.
static DialogReply Decline(const DialogRequest& request) {
    switch (request.kind) {
    case DialogRequest::Kind::Message: return {.button = 0};
    case DialogRequest::Kind::Error: return {.button = 2};
    default: return {.button = 1};
    }
}

DialogReply Dialogs::Show(const DialogRequest& request) {
    if (answererInPlaceOfUser)
        return answererInPlaceOfUser(request);
    if (!Desktop::Connect()) {
        if (IsBox(request))
            std::fprintf(stderr, "%s\n", request.text.ToUTF8().Data());
        return Decline(request);
    }
    struct Counted {
        Counted() { ++openDialogs; }
        ~Counted() { --openDialogs; }
    } counted;
    if (request.kind == DialogRequest::Kind::Print)
        return {.button = request.choosePrinter() ? 0 : 1};
    return IsBox(request) ? ShowBox(request) : ShowFileDialog(request);
}

bool Dialogs::IsOpen() {
    return openDialogs > 0;
}

void Dialogs::SetAnswerer(Answerer answerer) {
    answererInPlaceOfUser = std::move(answerer);
}
}
