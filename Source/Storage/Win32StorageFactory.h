#pragma once
#include "Foundation/ObjectFactory.h"
#include "Storage/Directory.h"

namespace PLOQ {
// Servers of a network would be its folders. This system mounts them among the others on disk, so it stays empty.
class Win32NetworkProtocolDirectory : public Directory {
public:
    explicit Win32NetworkProtocolDirectory(Directory* root) : Directory(root, "network") {}
};

// Keeps "file" and "network" in the root for as long as it is registered.
class Win32StorageFactory : public SpecificObjectFactory {
public:
    Object* Create(ObjectFactoryArgs&) override { return nullptr; }
    bool OnRegister() override;
    void OnUnregister() override;

private:
    RefPointer<Directory> fileProtocol, networkProtocol;
};
}
