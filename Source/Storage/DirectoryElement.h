#pragma once
#include "Foundation/Locks.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include "Storage/StorageAttributes.h"

namespace PLOQ {
class Directory;

// One lock for the whole storage tree. Every public operation takes it by itself; take it to keep several of them
// together. Never wait for another thread inside.
CriticalSection& StorageLock();

// A directory or a file in the storage tree. It keeps its parent alive, so a way up to the root always exists.
// Functions that are virtual are what a protocol implements; they are called with the lock held.
class DirectoryElement : public Object {
public:
    const String& GetName() const { return name; }
    // From the root down, without a leading "/": "file/home/me/house.qbf".
    String GetPath() const;
    // Null for the root.
    RefPointer<Directory> GetParent() const;

    StorageAttributes GetAttributesLocked() const;
    FileTimes GetTimesLocked() const;
    [[nodiscard]] bool SetInfoLocked(const StorageAttributes& attributes, const FileTimes& times);

    virtual StorageAttributes GetAttributes() const = 0;
    virtual bool SetAttributes(const StorageAttributes&) { return false; }
    virtual FileTimes GetTimes() const { return {}; }
    virtual bool SetTimes(const FileTimes&) { return false; }
    virtual bool SetInfo(const StorageAttributes& attributes, const FileTimes& times);

    // Under the lock, so that nobody who walks the tree meets an element that is about to go.
    void Release() override;

protected:
    DirectoryElement(Directory* parent, const String& name);
    ~DirectoryElement() override;

    const RefPointer<Directory> parent;
    const String name;
};
}
