#include "Platform/Dialogs.h"
#include "Platform/Desktop.h"
#include "Platform/QtText.h"
#include "Platform/QtWindow.h"
#include <QApplication>
#include <QFileDialog>
#include <QFileIconProvider>
#include <QFileInfo>
#include <QFileSystemModel>
#include <QMessageBox>
#include <QPushButton>
#include <QTimer>
#include <cstdio>

namespace PLOQ {
static int openDialogs = 0;
static Dialogs::Answerer answererInPlaceOfUser;

static bool IsBox(const DialogRequest& request) {
    return request.kind < DialogRequest::Kind::OpenFile;
}

static DialogReply AskToChoose(QMessageBox& box, const BasicArray<String>& labels) {
    QList<QPushButton*> buttons;
    for (const String& label : labels)
        buttons += box.addButton(ToQt(label), QMessageBox::ActionRole);
    box.setDefaultButton(buttons.front());
    box.setEscapeButton(buttons.front());
    box.exec();
    const qsizetype place = buttons.indexOf(box.clickedButton());
    return {.button = place < 0 ? DialogReply::Unanswered : static_cast<int>(place)};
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
    if (request.kind == DialogRequest::Kind::Choice)
        return AskToChoose(box, request.buttons);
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

namespace {
// Completes and checks the name to save as by itself: Qt would add the extension only to a name without any dot, and
// takes a file for a folder. Its questions are in Qt's own words, like the rest of the dialog.
class FileDialog : public QFileDialog {
public:
    explicit FileDialog(const DialogRequest& asked);
    ~FileDialog() override;

    DialogReply Ask();

private:
    void accept() override;
    void done(int result) override;

    unsigned GetFilter() const { return std::max<qsizetype>(nameFilters().indexOf(selectedNameFilter()), 0); }
    QString GetChosenName() const;
    bool MaySaveAs(const QFileInfo& file);

    const DialogRequest& request;
};
}

FileDialog::FileDialog(const DialogRequest& asked) : QFileDialog(FindQtFrame(asked.owner)), request(asked) {
    setOptions(DontUseNativeDialog | DontConfirmOverwrite);
    // Those of the dialog would go with it, and the model outlives it.
    static QFileIconProvider& icons = *new QFileIconProvider;
    setIconProvider(&icons);
    if (request.title && !request.title->IsEmpty())
        setWindowTitle(ToQt(*request.title));
    if (!request.initialFolder.IsEmpty())
        setDirectory(ToQt(request.initialFolder));

    QStringList filters;
    for (const auto& [description, extension] : request.filters)
        filters += ToQt(description) + " (" + MakePattern(ToQt(extension)) + ")";
    if (!filters.isEmpty())
        setNameFilters(filters);

    if (request.kind == DialogRequest::Kind::Folder) {
        setFileMode(Directory);
        setOption(ShowDirsOnly);
    } else if (request.kind == DialogRequest::Kind::OpenFile) {
        setFileMode(ExistingFile);
    } else {
        setAcceptMode(AcceptSave);
    }
    if (!request.initialName.IsEmpty())
        selectFile(ToQt(request.initialName));
}

// The model has a thread that reads folders, and waits for it at its end. A share that is out of reach may hold that up
// for minutes, in which nothing could be saved. So the model outlives its dialog. The thread reads one folder after the
// other: when it has read one more, which no dialog shows, the model can go.
static void EndOnceAllIsRead(QFileSystemModel& model) {
    const QString last = "/proc/self/fdinfo";
    model.setParent(nullptr);
    QObject::connect(&model, &QFileSystemModel::directoryLoaded, &model, [&model, last](const QString& folder) {
        if (folder == last)
            model.deleteLater();
    });
    model.setRootPath(last);
    // Or it stays for good, and hears no more: it would ask the share again about all that the thread finds.
    constexpr int patienceMs = 3000;
    QTimer::singleShot(patienceMs, &model, [&model] { model.moveToThread(nullptr); });
}

FileDialog::~FileDialog() {
    // The next one would look at this one's folder again before it goes to its own. By then that may lie on a share
    // that is out of reach.
    setDirectory(QString());
    EndOnceAllIsRead(*findChild<QFileSystemModel*>());
}

DialogReply FileDialog::Ask() {
    if (exec() != Accepted || selectedFiles().isEmpty())
        return {.button = 1};
    return {.button = 0, .nativePath = FromQt(GetChosenName()), .filter = GetFilter()};
}

// While somebody types the whole path of a file, Qt now and then marks the folder that shows, too. Then it would empty
// the field and stay open, as if that folder had been chosen.
void FileDialog::accept() {
    if (QStringList files = selectedFiles(); files.size() > 1) {
        files.removeAll(directory().absolutePath());
        selectFile(files.value(0));
    }
    QFileDialog::accept();
}

void FileDialog::done(int result) {
    if (result != Accepted || acceptMode() != AcceptSave || MaySaveAs(QFileInfo(GetChosenName())))
        QFileDialog::done(result);
}

QString FileDialog::GetChosenName() const {
    const QString name = selectedFiles().value(0);
    if (acceptMode() != AcceptSave || request.filters.IsEmpty())
        return name;
    const QString ending = "." + ToQt(request.filters[GetFilter()].second);
    return ending == ".*" || name.endsWith(ending, Qt::CaseInsensitive) ? name : name + ending;
}

bool FileDialog::MaySaveAs(const QFileInfo& file) {
    const auto ask = [&](const QString& text, QMessageBox::StandardButtons buttons) {
        QMessageBox box(QMessageBox::Warning, windowTitle(), text, buttons, this);
        box.setTextFormat(Qt::PlainText);
        box.setDefaultButton(QMessageBox::No);
        return box.exec() == QMessageBox::Yes;
    };
    // To the storage tree another model is a folder too, and the new file would vanish in it.
    if (!QFileInfo(file.path()).isDir())
        return ask(tr("%1\nDirectory not found.\nPlease verify the correct directory name was given.").arg(file.path()),
                   QMessageBox::Ok);
    return !file.exists() || ask(tr("%1 already exists.\nDo you want to replace it?").arg(file.fileName()),
                                 QMessageBox::Yes | QMessageBox::No);
}

// The answer of a user who only closes what appears.
static DialogReply Decline(const DialogRequest& request) {
    switch (request.kind) {
    case DialogRequest::Kind::Message: return {.button = 0};
    case DialogRequest::Kind::Error: return {.button = 2};
    case DialogRequest::Kind::Choice: return {.button = DialogReply::Unanswered};
    default: return {.button = 1};
    }
}

DialogReply Dialogs::Show(const DialogRequest& request) {
    struct Counted {
        Counted() { ++openDialogs; }
        ~Counted() { --openDialogs; }
    } counted;
    if (answererInPlaceOfUser)
        return answererInPlaceOfUser(request);
    if (!Desktop::Connect()) {
        if (IsBox(request))
            std::fprintf(stderr, "%s\n", request.text.ToUTF8().Data());
        return Decline(request);
    }
    if (request.kind == DialogRequest::Kind::Print)
        return {.button = request.choosePrinter() ? 0 : 1};
    return IsBox(request) ? ShowBox(request) : FileDialog(request).Ask();
}

bool Dialogs::IsOpen() {
    return openDialogs > 0;
}

void Dialogs::SetAnswerer(Answerer answerer) {
    answererInPlaceOfUser = std::move(answerer);
}
}
