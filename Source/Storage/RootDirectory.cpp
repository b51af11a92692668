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
// The one in the registry. Locks are taken in this order: the registry's, an object factory's, the storage lock. So
// whoever is inside the first two may read files, and nobody who walks a path may ask for either.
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
    // They go outside the lock, because they take their factory's.
    BasicArray<RefPointer<SpecificObjectFactory>> released;
    CriticalSectionLock inside(StorageLock());
    released.Swap(archiveFormats);
}

RefPointer<Directory> RootDirectory::OpenArchive(Directory& folder, const String& name) {
    if (!theRoot)
        return nullptr;
    OpenArgs args(folder, name);
    for (const RefPointer<SpecificObjectFactory>& format : theRoot->archiveFormats)
        if (const RefPointer<Directory> archive = ObjectCast<Directory>(format->Create(args)))
            return archive;
    return nullptr;
}

bool RegisterStorageFactories() {
    const RefPointer<SpecificObjectFactory> qar(new QarrStorageFactory), zip(new ZipStorageFactory);
    const RefPointer<ObjectFactory> factory = ObjectFactory::Instance();
    RootDirectory::Get()->archiveFormats = {qar, zip};
    return factory->Register(typeid(Win32Directory), typeid(Directory), new Win32StorageFactory) &&
           factory->Register(typeid(QarrStorageDirectory), typeid(Directory), qar) &&
           factory->Register(typeid(ZipStorageDirectory), typeid(Directory), zip) &&
           factory->Register(typeid(MemoryFile), typeid(File), new MemoryStorageFactory);
}
}
