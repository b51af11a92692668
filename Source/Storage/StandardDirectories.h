#pragma once
#include "Foundation/StandardFolders.h"
#include "Storage/Path.h"
#include <future>

// Where the system's folders and native file names lie in the storage tree. For any thread.
namespace PLOQ {
// Null when the folder is missing. A folder that was found is kept, a missing one is looked for again next time.
// With `perUser` false the folder of all users is meant; here that is the user's own.
RefPointer<Directory> GetStandardDirectory(StandardDirectoryKind kind, bool perUser = true);
// From now on this is the user's folder of that kind; after null it is looked for again.
void SetStandardDirectory(StandardDirectoryKind kind, const RefPointer<Directory>& directory);

// "/home/me/a.qbf" is "file/home/me/a.qbf". A relative name counts from the current directory.
String NativeToStoragePath(const String& native);
String StorageToNativePath(const String& storage);
// The same place past all symbolic links: two names of one file have it in common. Both are storage paths.
String GetRealPath(const String& storage);
// The same from a thread of its own, which nobody has to wait for: a share that is out of reach may take minutes to
// answer, and whoever looks for its files in the storage tree holds up all others. Empty when the disk doesn't know.
std::future<String> FindRealPath(const String& storage);

// What a native name leads to, which needn't exist. Empty for an empty name, and when its folder is missing.
Path OpenNativePath(const String& native);
// Null when there is no such folder or archive.
RefPointer<Directory> OpenNativeDirectory(const String& native);
}
