#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/BrickGeometry.h"
#include "Support/BuildFolder.h"
#include "Support/IsNear.h"
#include "Support/MemoryFolder.h"

namespace PLOQ {
// Where the program will stand, with all that it reads.
inline RefPointer<Directory> OpenBuildFolder() {
    UseStorage();
    return RootDirectory::Get()->OpenDirectory("file" + GetBuildFolder());
}
// A folder or archive in it. Null when it isn't there.
inline RefPointer<Directory> OpenBuilt(const String& name) {
    return OpenBuildFolder()->OpenDirectory(name);
}

inline RefPointer<BrickDatabase> LoadCatalogue(const String& name) {
    BrickGeometry::SetLoadRoundEdgeData(true);
    const RefPointer<Directory> folder = OpenBuilt(name);
    if (!folder)
        return nullptr;
    RefPointer<BrickDatabase> database(new BrickDatabase(*folder));
    return database->LoadPrimitives(BrickDatabase::KeepDirectories, true) ? database : nullptr;
}
}
