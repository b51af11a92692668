/*
 * Owns the "memory" directory from registration to unregistration and makes wrapped files in it,
 * answering null to arguments of any other type.
 */
#include "Storage/MemoryStorageFactory.h"
#include "Storage/RootDirectory.h"
#include "Storage/WrapArgs.h"

namespace PLOQ {
Object* MemoryStorageFactory::Create(ObjectFactoryArgs& args) {
    const File::WrapArgs* wrap = dynamic_cast<File::WrapArgs*>(&args);
    return wrap ? protocolDirectory->CreateWrappedFile(wrap->data, wrap->size) : nullptr;
}

bool MemoryStorageFactory::OnRegister() {
    const RefPointer<RootDirectory> root = RootDirectory::Get();
    // A name that is already taken in the root makes the registration fail.
    if (root->OpenExistingDirectory("memory"))
        return false;
    protocolDirectory = new MemoryProtocolDirectory(root.Get());
    return true;
}

void MemoryStorageFactory::OnUnregister() {
    protocolDirectory = nullptr;
}
}
