/*
 * Draws the scene into a new numbered PNG file in the user's pictures and reports the outcome in a
 * message. TakeScreenShot finds or makes the directory, then claims a name by creating an empty
 * file, and only then has the scene drawn into it. The scan of existing numbers merely suggests
 * where to begin; the file system decides whether a name is free. When drawing fails, the claimed
 * file is deleted again.
 */
#include "App/Panels/ScreenShotCommand.h"
#include "Editing/SceneRenderer.h"
#include "Foundation/ValueText.h"
#include "Program/Messages.h"
#include "Settings/LocalizedString.h"
#include "Storage/StandardDirectories.h"
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace PLOQ {
static const char* const Prefix = "QMZScreenShot";

ScreenShotCommand::ScreenShotCommand(BrickConnectSceneControl& control)
    : EditorCommand(control, HasBricks, [this] { TakeScreenShot(); }) {}

RefPointer<Directory> ScreenShotCommand::GetPicturesDirectory() {
    // One that was found earlier may have gone since.
    const RefPointer<Directory> known = GetStandardDirectory(StandardDirectoryKind::Pictures);
    const String native =
        known ? StorageToNativePath(known->GetPath()) : GetStandardFolder(StandardDirectoryKind::Pictures);
    std::error_code error;
    // With an error code the call doesn't throw. The code itself isn't read: the lookup below
    // shows whether there is a directory now.
    std::filesystem::create_directories(native.ToUTF8().Data(), error);
    return GetStandardDirectory(StandardDirectoryKind::Pictures);
}

// Numbers that don't fit 32 bits are passed over.
static std::uint32_t FindLargestNumber(Directory& folder) {
    BasicSet<Descriptor> entries;
    folder.Find(String(Prefix) + "*.*", entries);
    std::uint32_t largest = 0;
    for (const Descriptor& entry : entries) {
        // Parsing starts behind the prefix, at index 13, so "QMZScreenShot12.png" counts as 12.
        unsigned place = StrLen(Prefix);
        if (std::uint32_t number = 0; entry.name.ParseInt(place, number))
            largest = std::max(largest, number);
    }
    return largest;
}

// Makes the next file, empty, so that no other program takes its name. An empty path when the folder refuses.
static Path ClaimNextFile(Directory& folder) {
    for (std::uint32_t number = FindLargestNumber(folder) + 1;; ++number) {
        const Path path(Prefix + ToText(number) + ".png", &folder);
        const AString native = StorageToNativePath(path.GetFullPath()).ToUTF8();
        // O_EXCL makes open fail with EEXIST when the name is taken, and the loop goes on to the
        // next number.
        if (const int file = open(native.Data(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666); file >= 0) {
            close(file);
            return path;
        }
        // Another error, such as a lack of permission, would come back for each number, and the
        // loop would hardly end.
        if (errno != EEXIST)
            return {};
    }
}

void ScreenShotCommand::TakeScreenShot() {
    const RefPointer<Directory> folder = GetPicturesDirectory();
    const Path path = folder ? ClaimNextFile(*folder) : Path();
    if (!path.IsEmpty() && RenderSceneToPNGFile(GetSceneControl(), path, {}, {.queue = FillQueue()})) {
        TellUser(InformationMessage, FillText("SCREENSHOTOK", StorageToNativePath(path.GetFullPath())),
                 "SCREENSHOTTITLE");
        return;
    }
    if (!path.IsEmpty())
        (void)path.Delete(); // an empty file that stays does no harm
    TellUser(ErrorMessage, LocalizedString("SCREENSHOTERROR"), "SCREENSHOTTITLE");
}
}
