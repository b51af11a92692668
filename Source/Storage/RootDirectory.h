#pragma once
#include "Storage/Directory.h"

namespace PLOQ {
// Makes the protocols known: "file" (the disk; "file/home" is the native "/home"), "network" (empty on this system),
// "memory", and the zip and QAR archives. Once, before any other thread uses storage.
[[nodiscard]] bool RegisterStorageFactories();

// The top of the storage tree. Its folders are the protocols.
class RootDirectory : public Directory {
public:
    static RefPointer<RootDirectory> Get();

    // As OpenDirectory, for paths that begin with a protocol.
    RefPointer<Directory> OpenPath(const String& path, IfMissing ifMissing = IfMissing::Fail);

    bool RenameChild(const String&, const String&) override { return false; }

private:
    friend class RootDirectoryInstantiator;
    RootDirectory() : Directory(nullptr, String()) {}
};
}
