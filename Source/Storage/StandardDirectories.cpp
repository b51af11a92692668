#include "Storage/StandardDirectories.h"
#include "Foundation/Locks.h"
#include "Foundation/TextConversion.h"
#include "Storage/RootDirectory.h"
#include <filesystem>
#include <memory>
#include <system_error>
#include <thread>

namespace PLOQ {
namespace {
struct KeptDirectories {
    static constexpr unsigned KindCount = static_cast<unsigned>(StandardDirectoryKind::Assets) + 1;

    // At the end of the process the storage tree may be gone before them; so they are never let go.
    static KeptDirectories& Get() {
        static KeptDirectories* kept = new KeptDirectories;
        return *kept;
    }

    CriticalSection lock;
    // By kind, then by `perUser`.
    RefPointer<Directory> directories[KindCount][2];
};
}

static RefPointer<Directory> OpenStandardDirectory(StandardDirectoryKind kind) {
    if (kind != StandardDirectoryKind::Assets) {
        const RefPointer<Directory> folder = OpenNativeDirectory(GetStandardFolder(kind));
        // An empty file in its place passes for a new archive.
        return folder && !folder->IsArchive() ? folder : nullptr;
    }
    const RefPointer<Directory> resources = GetStandardDirectory(StandardDirectoryKind::Resource);
    return resources ? resources->OpenDirectory("Assets") : nullptr;
}

RefPointer<Directory> GetStandardDirectory(StandardDirectoryKind kind, bool perUser) {
    const auto index = static_cast<unsigned>(kind);
    if (index >= KeptDirectories::KindCount)
        return nullptr;
    KeptDirectories& kept = KeptDirectories::Get();
    RefPointer<Directory>& directory = kept.directories[index][perUser];
    {
        const CriticalSectionLock inside(kept.lock);
        if (directory)
            return directory;
    }
    // Not inside the lock: opening takes the storage lock, and others ask for folders while they hold that one.
    const RefPointer<Directory> found = OpenStandardDirectory(kind);
    const CriticalSectionLock inside(kept.lock);
    if (!directory)
        directory = found;
    return directory;
}

void SetStandardDirectory(StandardDirectoryKind kind, const RefPointer<Directory>& directory) {
    const auto index = static_cast<unsigned>(kind);
    if (index >= KeptDirectories::KindCount)
        return;
    KeptDirectories& kept = KeptDirectories::Get();
    RefPointer<Directory> old = directory;
    const CriticalSectionLock inside(kept.lock);
    std::swap(kept.directories[index][true], old);
}

String NativeToStoragePath(const String& native) {
    if (native.IsEmpty())
        return {};
    if (native[0] != '/') {
        std::error_code error;
        const std::string current = std::filesystem::current_path(error).string();
        return error ? String() : NativeToStoragePath(FromUTF8(current.c_str()) + "/" + native);
    }
    // The system takes several "/" for one; the storage tree would look for a folder without a name.
    String storage("file");
    for (unsigned i = 0; i < native.Length(); ++i)
        if (native[i] != '/' || (i + 1 < native.Length() && native[i + 1] != '/'))
            storage.AppendChars(1, native[i]);
    return storage;
}

String StorageToNativePath(const String& storage) {
    const String protocol("file");
    if (!storage.EqualsNoCaseAt(0, protocol.Length(), protocol))
        return storage;
    if (storage.Length() == protocol.Length())
        return "/";
    return storage[protocol.Length()] == '/' ? storage.Substring(protocol.Length()) : storage;
}

static String AskRealPath(const String& storage) {
    const String native = StorageToNativePath(storage);
    if (native == storage)
        return storage;
    std::error_code error;
    const std::string real = std::filesystem::weakly_canonical(native.ToUTF8().Data(), error).string();
    return error ? String() : NativeToStoragePath(FromUTF8(real.c_str()));
}

String GetRealPath(const String& storage) {
    const String real = AskRealPath(storage);
    return real.IsEmpty() ? storage : real;
}

std::future<String> FindRealPath(const String& storage) {
    const auto task = std::make_shared<std::packaged_task<String()>>([storage] { return AskRealPath(storage); });
    std::future<String> answer = task->get_future();
    try {
        std::thread([task] { (*task)(); }).detach();
    } catch (const std::system_error&) {
        (*task)(); // the system has no thread left
    }
    return answer;
}

// To the storage tree "link/.." is nothing; to the system it is the folder above the one that the link leads to.
static String ResolveWaysUp(const String& native) {
    const std::string text = (native + "/").ToUTF8().Data();
    const std::size_t lastUp = text.rfind("/../");
    if (lastUp == std::string::npos)
        return native;
    std::error_code error;
    const std::string folder = std::filesystem::canonical(text.substr(0, lastUp + 3), error).string();
    return error ? native : FromUTF8((folder + text.substr(lastUp + 3)).c_str());
}

Path OpenNativePath(const String& native) {
    Path path;
    return !native.IsEmpty() && path.Append(NativeToStoragePath(ResolveWaysUp(native))) ? path : Path();
}

RefPointer<Directory> OpenNativeDirectory(const String& native) {
    // An empty path would be the root of the whole storage tree.
    return native.IsEmpty() ? nullptr : RootDirectory::Get()->OpenDirectory(NativeToStoragePath(ResolveWaysUp(native)));
}
}
