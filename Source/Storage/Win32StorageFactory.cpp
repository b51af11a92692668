/*
 * Puts the disk and an empty network folder under the root at registration, unless either name is
 * already taken there; unregistering drops the references in reverse order.
 */
#include "Storage/Win32StorageFactory.h"
#include "Storage/RootDirectory.h"
#include "Storage/Win32Directory.h"

namespace PLOQ {
bool Win32StorageFactory::OnRegister() {
    const RefPointer<RootDirectory> root = RootDirectory::Get();
    if (root->OpenExistingDirectory("file") || root->OpenExistingDirectory("network"))
        return false;
    fileProtocol = new Win32Directory(root.Get(), "file", "");
    networkProtocol = new Win32NetworkProtocolDirectory(root.Get());
    return true;
}

void Win32StorageFactory::OnUnregister() {
    networkProtocol = nullptr;
    fileProtocol = nullptr;
}
}
