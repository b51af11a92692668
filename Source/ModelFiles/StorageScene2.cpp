/*
 * Empties a model so that it can be filled again, and finds metas and their attributes by exact
 * name. The searches run in list order, so the first of several equal names wins.
 */
#include "ModelFiles/StorageScene2.h"

namespace PLOQ {
const String* StorageScene2::Meta::FindAttribute(const String& key) const {
    for (const Attribute& attribute : attributes)
        if (attribute.key == key)
            return &attribute.value;
    return nullptr;
}

void StorageScene2::Clear() {
    name.Clear();
    cameras.Clear();
    bricks.Clear();
    rigidSystems.Clear();
    groupSystems.Clear();
    buildingInstructions.Clear();
    metas.Clear();
    camera = nullptr;
    behaviors.Clear();
}

const StorageScene2::Meta* StorageScene2::FindMeta(const String& wanted) const {
    for (const Meta& meta : metas)
        if (meta.name == wanted)
            return &meta;
    return nullptr;
}

StorageScene2::Meta* StorageScene2::FindMeta(const String& wanted) {
    // The cast takes away only the const that this line has added itself, so both versions share
    // one search.
    return const_cast<Meta*>(static_cast<const StorageScene2*>(this)->FindMeta(wanted));
}
}
