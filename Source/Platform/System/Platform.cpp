/*
 * Stands between the program and the desktop for standard folders, dialogs and the opening of
 * files and links. Paths come in two notations, the system's and the storage tree's, where "file"
 * stands before the first "/"; two functions here convert between them. Dialogs are given native
 * folders, and Choose turns their answer back into a Path. Standard folders are opened on first
 * request and kept in one table under cacheLock, which SetStandardDirectory also writes.
 */
#include "Platform/System/Platform.h"
#include "Foundation/TextConversion.h"
#include "Platform/System/Desktop.h"
#include "Platform/System/Dialogs.h"
#include "Platform/System/QtText.h"
#include "Storage/RootDirectory.h"
#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>
#include <filesystem>

namespace PLOQ {
Platform& Platform::Get() {
    // Directories are let go when the process ends, while the storage tree may be gone; so this object never is.
    static Platform* platform = new Platform;
    return *platform;
}

// Assets is looked up inside the Resource folder by way of the table, so a Resource directory that
// was set earlier moves Assets with it. An Assets entry already in the table stays as it was.
static RefPointer<Directory> OpenStandardDirectory(StandardDirectoryKind kind) {
    if (kind == StandardDirectoryKind::Assets) {
        const RefPointer<Directory> resources =
            Platform::Get().GetStandardDirectory(StandardDirectoryKind::Resource, true);
        return resources ? resources->OpenDirectory("Assets") : nullptr;
    }
    const String folder = GetStandardFolder(kind);
    return folder.IsEmpty() ? nullptr : RootDirectory::Get()->OpenDirectory(Platform::NativeToStoragePath(folder));
}

// Both values of perUser open the same folder, each into its own slot; they differ once
// SetStandardDirectory has written the perUser one. A folder that couldn't be opened leaves its
// slot null and is tried again on the next call.
RefPointer<Directory> Platform::GetStandardDirectory(StandardDirectoryKind kind, bool perUser) {
    const auto index = static_cast<unsigned>(kind);
    if (index >= std::size(directories))
        return nullptr;
    {
        const CriticalSectionLock inside(cacheLock);
        if (directories[index][perUser])
            return directories[index][perUser];
    }
    // Not inside the lock: opening takes the storage lock, and others ask for folders while they hold that one.
    const RefPointer<Directory> found = OpenStandardDirectory(kind);
    // Another thread may have filled the slot meanwhile. Its entry stays, so both threads get the
    // same object; the spare one is released after the lock, since `found` was declared before it.
    const CriticalSectionLock inside(cacheLock);
    if (!directories[index][perUser])
        directories[index][perUser] = found;
    return directories[index][perUser];
}

void Platform::SetStandardDirectory(StandardDirectoryKind kind, const RefPointer<Directory>& directory) {
    const auto index = static_cast<unsigned>(kind);
    if (index >= std::size(directories))
        return;
    // Declared before the lock and so destroyed after it: the directory that is swapped out is let
    // go with the lock open. Setting null empties the slot, and the next request opens the
    // system's folder again.
    RefPointer<Directory> old = directory;
    const CriticalSectionLock inside(cacheLock);
    std::swap(directories[index][true], old);
}

String Platform::NativeToStoragePath(const String& native) {
    if (native.IsEmpty())
        return {};
    if (native[0] != '/') {
        std::error_code error;
        const std::string current = std::filesystem::current_path(error).string();
        return error ? String() : NativeToStoragePath(FromUTF8(current.c_str()) + "/" + native);
    }
    // The system takes several "/" for one; the storage tree would look for a folder without a name.
    String storage("file");
    // A "/" is kept just when a character other than "/" follows. So "/data//maps/" becomes
    // "file/data/maps", and "/" alone becomes "file", which StorageToNativePath turns back into
    // "/".
    for (unsigned i = 0; i < native.Length(); ++i)
        if (native[i] != '/' || (i + 1 < native.Length() && native[i + 1] != '/'))
            storage.AppendChars(1, native[i]);
    return storage;
}

String Platform::StorageToNativePath(const String& storage) {
    const String protocol("file");
    if (!storage.EqualsNoCaseAt(0, protocol.Length(), protocol))
        return storage;
    if (storage.Length() == protocol.Length())
        return "/";
    // "file/data" gives "/data", but "files/data" merely begins with the same letters and is
    // returned as it came.
    return storage[protocol.Length()] == '/' ? storage.Substring(protocol.Length()) : storage;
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

static String GetNativePath(const Directory* directory) {
    return directory ? Platform::StorageToNativePath(directory->GetPath()) : String();
}

// Shows a dialog about files; `result` receives what was chosen.
static bool Choose(Path& result, const DialogRequest& request, unsigned* chosenFilter = nullptr) {
    const DialogReply reply = Dialogs::Show(request);
    // Any other button leaves `result` and the filter alone. The open and save dialogs have
    // emptied `result` beforehand; ShowFolderDialog hasn't, so the caller's old path survives
    // there.
    if (reply.button != 0)
        return false;
    if (chosenFilter)
        *chosenFilter = reply.filter;
    Path chosen;
    const bool isValid = chosen.Append(Platform::NativeToStoragePath(reply.nativePath));
    // Assigned even when Append refuses the path, so callers must go by the returned value.
    result = chosen;
    return isValid;
}

bool Platform::ShowOpenFileDialog(Path& result, const Directory* initialDirectory, const String& initialName,
                                  const FileFilters& filters, const DialogOwner* owner, const String& title) {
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
    return Choose(result, {.kind = DialogRequest::Kind::Folder,
                           .title = title,
                           .initialFolder = GetNativePath(initialDirectory),
                           .owner = owner});
}

// Opening a program would run it, and so would opening a starter of one.
static bool IsProgram(const QFileInfo& file) {
    // Directories usually carry the executable permission too, as the right to enter them; isFile
    // keeps them from being taken for programs.
    return file.isFile() && (file.isExecutable() || file.suffix().compare("desktop", Qt::CaseInsensitive) == 0);
}

bool Platform::ShellOpen(const String& target) {
    const QString text = ToQt(target);
    // An existing path wins over reading the text as a URL. A missing "/tmp/none" becomes a URL
    // without a scheme and is refused below.
    const QUrl url = QFileInfo::exists(text) ? QUrl::fromLocalFile(QFileInfo(text).absoluteFilePath()) : QUrl(text);
    if (url.isLocalFile()) {
        const QFileInfo file(url.toLocalFile());
        if (!file.exists() || IsProgram(file))
            return false;
    } else if (!QStringList{"http", "https", "mailto"}.contains(url.scheme())) {
        return false;
    }
    return Desktop::Connect() && QDesktopServices::openUrl(url);
}

bool Platform::ShellOpenPath(const Path& path) {
    return ShellOpen(StorageToNativePath(path.GetFullPath()));
}
}
