#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/BrickGeometry.h"
#include "Storage/RootDirectory.h"
#include "Support/IsNear.h"

namespace PLOQ {
// A folder of the build, such as "db" or "db.qar". Null when it isn't there.
inline RefPointer<Directory> OpenBuilt(const String& name) {
    static const bool registered = RegisterStorageFactories();
    EXPECT_TRUE(registered);
    const RefPointer<Directory> build = RootDirectory::Get()->OpenDirectory("file" BUILD_FOLDER);
    return build ? build->OpenDirectory(name) : nullptr;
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
