#include "Storage/RootDirectory.h"
#include "Foundation/FourCharacterCode.h"
#include "Foundation/ObjectRegistry.h"
#include "Storage/MemoryFile.h"
#include "Storage/MemoryStorageFactory.h"
#include "Storage/OpenArgs.h"
#include "Storage/QarrStorageDirectory.h"
#include "Storage/Win32Directory.h"
#include "Storage/Win32StorageFactory.h"
#include "Storage/ZipStorageDirectory.h"

namespace PLOQ {
// The one in the registry, for those who hold the storage lock; see archiveFactories.
static RootDirectory* theRoot = nullptr;

RefPointer<RootDirectory> RootDirectory::Get() {
    {
        CriticalSectionLock inside(StorageLock());
        if (theRoot)
            return theRoot;
    }
    return GetRegistered<RootDirectory>(FourCharacterCode("STOR"));
}

RootDirectory::~RootDirectory() {
    if (theRoot == this)
        theRoot = nullptr;
}

bool RootDirectory::OnRegister(ObjectRegistry*, unsigned) {
    CriticalSectionLock inside(StorageLock());
    theRoot = this;
    return true;
}

void RootDirectory::OnUnregister(ObjectRegistry*, unsigned) {
    // The factories hold the protocols, and these the root.
    archiveFactories = nullptr;
}

RefPointer<Directory> RootDirectory::OpenArchive(Directory& folder, const String& name) {
    if (!theRoot || !theRoot->archiveFactories)
        return nullptr;
    OpenArgs args(folder, name);
    return ObjectCast<Directory>(theRoot->archiveFactories->Create(typeid(Directory), args));
}

bool RegisterStorageFactories() {
    const RefPointer<ObjectFactory> factory = ObjectFactory::Instance();
    RootDirectory::Get()->archiveFactories = factory;
    return factory->Register(typeid(Win32Directory), typeid(Directory), new Win32StorageFactory) &&
           factory->Register(typeid(QarrStorageDirectory), typeid(Directory), new QarrStorageFactory) &&
           factory->Register(typeid(ZipStorageDirectory), typeid(Directory), new ZipStorageFactory) &&
           factory->Register(typeid(MemoryFile), typeid(File), new MemoryStorageFactory);
}
}
