#pragma once
#include "Storage/OpenArgs.h"
#include "Storage/QarrStorageDirectory.h"
#include "Storage/RootDirectory.h"
#include "Storage/ZipStorageDirectory.h"
#include "Support/IsNear.h"
#include "Support/TemporaryFolder.h"
#include <csignal>
#include <filesystem>
#include <fstream>
#include <random>
#include <sys/resource.h>

namespace PLOQ {
inline bool WriteText(Directory& folder, const String& path, const std::string& text) {
    const RefPointer<File> file = folder.OpenFile(path, FileAccess::Writing, IfMissing::Create, 0);
    return file && file->Write(text.size(), text.data());
}

// What can't be opened or read reads as "(none)".
inline std::string ReadText(Directory& folder, const String& path) {
    const RefPointer<File> file = folder.OpenFile(path, FileAccess::Reading);
    std::string text(file ? file->GetSize() : 0, '\0');
    return file && file->ReadAt(0, text.size(), text.data()) ? text : "(none)";
}

// The names that match, in their order: "a.xml house/ ".
inline std::string List(Directory& folder, const String& pattern) {
    BasicSet<Descriptor> entries;
    folder.Find(pattern, entries);
    std::string names;
    for (const Descriptor& entry : entries)
        names += entry.name.ToUTF8().Data() + std::string(entry.attributes.directory ? "/ " : " ");
    return names;
}

// The same at every run, and nothing that could be compressed.
inline std::string Noise(std::size_t size, unsigned seed = 1) {
    std::minstd_rand random(seed);
    std::string bytes(size, '\0');
    for (char& byte : bytes)
        byte = static_cast<char>(random() >> 8);
    return bytes;
}

// As a full disk would, the system refuses everything beyond so many bytes of a file.
class FullDisk {
public:
    explicit FullDisk(rlim_t largestFile) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &old);
        const rlimit limit{largestFile, old.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &old); }

private:
    rlimit old;
};

// Gives each test an empty folder on disk, as `folder` and `native`, that goes away with it.
class StorageFixture : public testing::Test {
protected:
    StorageFixture() {
        static const bool registered = RegisterStorageFactories();
        EXPECT_TRUE(registered);
        folder = RootDirectory::Get()->OpenDirectory(("file" + native.string()).c_str());
    }

    // An empty archive of the kind that its extension says, entered.
    RefPointer<Directory> MakeArchive(const String& name) const {
        Directory::OpenArgs args(*folder, name, IfMissing::Create);
        const std::type_info& kind =
            MatchWildcard(name, "*.qar") ? typeid(QarrStorageDirectory) : typeid(ZipStorageDirectory);
        return ObjectCast<Directory>(ObjectFactory::Instance()->Create(kind, args));
    }

    void WriteNative(const std::string& name, const std::string& text) const {
        std::ofstream(native / name, std::ios::binary) << text;
    }
    std::string ReadNative(const std::string& name) const {
        std::ifstream file(native / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    const TemporaryFolder temporary;
    const std::filesystem::path& native = temporary.GetPath();
    RefPointer<Directory> folder;
};
}
