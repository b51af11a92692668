#pragma once
#include "Foundation/ObjectFactory.h"
#include "Storage/Directory.h"

namespace PLOQ {
// Makes the protocols known: "file" (the disk: "file/home" is the native "/home"), "network" (empty on this system) and
// "memory", and the zip and QAR archives. Once, before any other thread uses storage.
[[nodiscard]] bool RegisterStorageFactories();

// The top of the storage tree. Its folders are the protocols, so a full path begins with one of them.
class RootDirectory : public Directory, public ObjectRegistryObserver {
public:
    static RefPointer<RootDirectory> Get();
    // The archive `name` in `folder` as a folder of its own; null when no archive format knows it.
    static RefPointer<Directory> OpenArchive(Directory& folder, const String& name);

    // For the object registry, which makes it.
    RootDirectory() : Directory(nullptr, String()) {}
    ~RootDirectory() override;

    bool RenameChild(const String&, const String&) override { return false; }

    bool OnRegister(ObjectRegistry* registry, unsigned key) override;
    void OnUnregister(ObjectRegistry* registry, unsigned key) override;

private:
    friend bool RegisterStorageFactories();

    BasicArray<RefPointer<SpecificObjectFactory>> archiveFormats;
};
}
