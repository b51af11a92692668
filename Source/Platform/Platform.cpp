/*
 * Turns each box or dialog into a DialogRequest for Dialogs::Show and the reply into a plain
 * answer. The dialogs about files share Choose, which takes button 0 as consent and converts the
 * native path in the reply to a Path. ShellOpen goes another way: it sorts its target into local
 * file or address, refuses what the rules exclude and hands the rest to the desktop. The object
 * keeps no state between calls.
 */
#include "Platform/Platform.h"
#include "Platform/Desktop.h"
#include "Platform/Dialogs.h"
#include "Platform/QtText.h"
#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

namespace PLOQ {
Platform& Platform::Get() {
    static Platform platform;
    return platform;
}

void Platform::ShowMessageBox(const String& text, const std::optional<String>& caption, const DialogOwner* owner) {
    Dialogs::Show({.kind = DialogRequest::Kind::Message, .title = caption, .text = text, .owner = owner});
}

int Platform::ShowErrorBox(const std::optional<String>& caption, const String& text) {
    return Dialogs::Show({.kind = DialogRequest::Kind::Error, .title = caption, .text = text}).button;
}

bool Platform::ShowConfirmBox(const std::optional<String>& caption, const String& text) {
    return Dialogs::Show({.kind = DialogRequest::Kind::Confirm, .title = caption, .text = text}).button == 0;
}

std::optional<int> Platform::ShowChoiceBox(const String& caption, const String& text,
                                           const BasicArray<String>& buttons) {
    const int pressed =
        Dialogs::Show({.kind = DialogRequest::Kind::Choice, .title = caption, .text = text, .buttons = buttons}).button;
    // With three buttons, pressing the last gives 2. Unanswered becomes nullopt, so callers can't
    // take it for a place in `buttons`.
    return pressed != DialogReply::Unanswered ? std::optional(pressed) : std::nullopt;
}

static String GetNativePath(const Directory* directory) {
    return directory ? Platform::StorageToNativePath(directory->GetPath()) : String();
}

// Shows a dialog about files; `result` receives what was chosen.
static bool Choose(Path& result, const DialogRequest& request, unsigned* chosenFilter = nullptr) {
    const DialogReply reply = Dialogs::Show(request);
    // Leaves before anything is written: after a cancel, `result` and the filter are still what
    // the caller put there.
    if (reply.button != 0)
        return false;
    if (chosenFilter)
        *chosenFilter = reply.filter;
    // An empty Path from the conversion counts as failure too, but has by then replaced `result`.
    result = OpenNativePath(reply.nativePath);
    return !result.IsEmpty();
}

bool Platform::ShowOpenFileDialog(Path& result, const Directory* initialDirectory, const String& initialName,
                                  const FileFilters& filters, const DialogOwner* owner, const String& title) {
    // Choose doesn't touch `result` on a cancel, so the promised empty path must be set
    // beforehand.
    result = Path();
    return Choose(result, {.kind = DialogRequest::Kind::OpenFile,
                           .title = title,
                           .initialFolder = GetNativePath(initialDirectory),
                           .initialName = initialName,
                           .filters = filters,
                           .owner = owner});
}

bool Platform::ShowSaveFileDialog(Path& result, const Directory* initialDirectory, const String& initialName,
                                  const FileFilters& filters, unsigned& chosenFilter, const DialogOwner* owner,
                                  const String& title) {
    result = Path();
    return Choose(result,
                  {.kind = DialogRequest::Kind::SaveFile,
                   .title = title,
                   .initialFolder = GetNativePath(initialDirectory),
                   .initialName = initialName,
                   .filters = filters,
                   .owner = owner},
                  &chosenFilter);
}

bool Platform::ShowFolderDialog(Path& result, const String& title, const Directory* initialDirectory,
                                const DialogOwner* owner) {
    // No clearing here: a folder chosen earlier survives a cancel.
    return Choose(result, {.kind = DialogRequest::Kind::Folder,
                           .title = title,
                           .initialFolder = GetNativePath(initialDirectory),
                           .owner = owner});
}

// Opening a program would run it, and so would opening a starter of one.
static bool IsProgram(const QFileInfo& file) {
    // Folders carry execute permission too, so that they can be entered; isFile keeps them from
    // counting as programs.
    return file.isFile() && (file.isExecutable() || file.suffix().compare("desktop", Qt::CaseInsensitive) == 0);
}

bool Platform::ShellOpen(const String& target) {
    const QString text = ToQt(target);
    // An existing file wins over a reading as an address, so a name with # or % in it still opens
    // as that file.
    const QUrl url = QFileInfo::exists(text) ? QUrl::fromLocalFile(QFileInfo(text).absoluteFilePath()) : QUrl(text);
    if (url.isLocalFile()) {
        const QFileInfo file(url.toLocalFile());
        // A target written as a file: address hasn't been looked up yet, so existence is tested
        // for both kinds.
        if (!file.exists() || IsProgram(file))
            return false;
    } else if (!QStringList{"http", "https", "mailto"}.contains(url.scheme())) {
        // QUrl puts schemes in lower case, so HTTP passes. A missing "house.txt" has no scheme and
        // ends here.
        return false;
    }
    return Desktop::Connect() && QDesktopServices::openUrl(url);
}

bool Platform::ShellOpenPath(const Path& path) {
    return ShellOpen(StorageToNativePath(path.GetFullPath()));
}
}
