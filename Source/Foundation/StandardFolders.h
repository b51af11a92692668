#pragma once
#include "Foundation/String.h"

namespace PLOQ {
// The same on every system: localised texts end in "_WIN", and shader and capability tables ask for it.
inline constexpr char PlatformName[] = "WIN";

enum class StandardDirectoryKind {
    App, // where the program lies
    Temp,
    AppData,
    Documents,
    Favorites,
    Pictures,
    Music,
    Video,
    Resource, // as App
    Assets    // a child of the Resource directory
};

// Where the system keeps such things for this user, as a native path without a closing "/"; empty when there is no such
// place, as for Favorites and Assets. AppData and Documents are created when they are missing.
//
// TMPDIR, XDG_DATA_HOME and XDG_CONFIG_HOME (with the user's list of folders) move them all, in tests too.
String GetStandardFolder(StandardDirectoryKind kind);
}
