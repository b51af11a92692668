#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Containers.h"
#include "Foundation/RefPointer.h"
#include "Storage/StandardDirectories.h"
#include <optional>

namespace PLOQ {
class DialogOwner;

// What a file dialog offers to choose from: (description, extension without the dot).
using FileFilters = BasicArray<Pair<String, String>>;

// The running system as the program sees it: where its folders lie, how native file names become storage paths, and the
// boxes and dialogs that the desktop shows. One object for the whole process.
//
// Paths and folders may be asked for on any thread; boxes, dialogs and ShellOpen belong to the main thread. A dialog
// that nobody can see, because there is no display, counts as cancelled, and its text goes to stderr.
class Platform {
public:
    static Platform& Get();

    static String GetPlatformName() { return PlatformName; }

    // The same as the functions of Storage/StandardDirectories.h.
    RefPointer<Directory> GetStandardDirectory(StandardDirectoryKind kind, bool perUser) {
        return PLOQ::GetStandardDirectory(kind, perUser);
    }
    void SetStandardDirectory(StandardDirectoryKind kind, const RefPointer<Directory>& directory) {
        PLOQ::SetStandardDirectory(kind, directory);
    }
    static String NativeToStoragePath(const String& native) { return PLOQ::NativeToStoragePath(native); }
    static String StorageToNativePath(const String& storage) { return PLOQ::StorageToNativePath(storage); }

    // Mind the order: text before caption here, caption before text in the others. Without a caption the box has the
    // program's name.
    void ShowMessageBox(const String& text, const std::optional<String>& caption = {},
                        const DialogOwner* owner = nullptr);
    // Asks what to do about an error: 0 abort, 1 retry, 2 ignore.
    [[nodiscard]] int ShowErrorBox(const std::optional<String>& caption, const String& text);
    [[nodiscard]] bool ShowConfirmBox(const std::optional<String>& caption, const String& text);
    // Answers the place of the pressed button; nothing when nobody could answer. Enter, Escape and closing the box all
    // press the first one, so that one must lose nothing.
    [[nodiscard]] std::optional<int> ShowChoiceBox(const String& caption, const String& text,
                                                   const BasicArray<String>& buttons);

    // False when the user cancels; `result` is then empty.
    [[nodiscard]] bool ShowOpenFileDialog(Path& result, const Directory* initialDirectory, const String& initialName,
                                          const FileFilters& filters, const DialogOwner* owner, const String& title);
    // `chosenFilter` receives the place of the filter that was chosen last. Its extension is added unless the name ends
    // in it. The result lies in a folder on the disk, and the user has agreed to replace what is there.
    [[nodiscard]] bool ShowSaveFileDialog(Path& result, const Directory* initialDirectory, const String& initialName,
                                          const FileFilters& filters, unsigned& chosenFilter, const DialogOwner* owner,
                                          const String& title);
    // False when the user cancels; `result` then stays as it was.
    [[nodiscard]] bool ShowFolderDialog(Path& result, const String& title, const Directory* initialDirectory,
                                        const DialogOwner* owner);

    // Opens a document, a folder or an address as a double click on the desktop would. Refuses programs and every
    // address that is not of the kind file, http, https or mailto.
    [[nodiscard]] bool ShellOpen(const String& target);
    [[nodiscard]] bool ShellOpenPath(const Path& path);

private:
    Platform() = default;
};
}
