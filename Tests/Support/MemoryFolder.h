#pragma once
#include "Storage/RootDirectory.h"
#include "Storage/WholeFile.h"
#include <gtest/gtest.h>

namespace PLOQ {
// For tests that need storage. Whoever comes first makes it known.
inline void UseStorage() {
    static const bool registered = RegisterStorageFactories() || RootDirectory::Get()->OpenDirectory("file");
    EXPECT_TRUE(registered);
}

// A folder in memory for one test, filled and read with plain texts. Folders on the way to a file are made.
class MemoryFolder {
public:
    MemoryFolder() {
        UseStorage();
        static unsigned count = 0;
        String name("memory/test");
        name.AppendUInt(++count);
        folder = RootDirectory::Get()->OpenDirectory(name, IfMissing::Create);
    }

    void Write(const String& path, const AString& text) {
        const RefPointer<File> file = folder->OpenFile(path, FileAccess::Alone, IfMissing::Create, 0);
        ASSERT_TRUE(file);
        ASSERT_TRUE(file->Write(text.Length(), text.Data()));
    }
    AString Read(const String& path) const {
        AString text;
        EXPECT_TRUE(LoadTextFile(*folder, path, text));
        return text;
    }
    Path GetPath(const String& path) const { return Path(path, folder.Get()); }
    Directory& Get() const { return *folder; }

private:
    RefPointer<Directory> folder;
};
}
