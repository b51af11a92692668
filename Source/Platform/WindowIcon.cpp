/*
 * Turns an icon's number into the native path of a picture below the assets directory.
 */
#include "Platform/WindowIcon.h"
#include "Platform/Platform.h"

namespace PLOQ {
static const struct {
    int icon;
    const char* asset;
} Icons[] = {
    {1, "Graphics/WindowIcon.png"},
};

String FindWindowIcon(int icon) {
    const RefPointer<Directory> assets = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Assets, true);
    if (assets)
        for (const auto& entry : Icons)
            if (entry.icon == icon)
                return Platform::StorageToNativePath(assets->GetPath() + "/" + entry.asset);
    // Number 0, a number without a line in the table and a missing assets directory all end here.
    return {};
}
}
