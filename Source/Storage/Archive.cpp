#include "Storage/Archive.h"
#include "Storage/OpenArgs.h"

namespace PLOQ {
static bool HasEntry(Directory& folder, const String& name) {
    StorageAttributes attributes;
    return folder.GetChildAttributes(name, attributes);
}

bool ArchiveFile::Open(ObjectFactoryArgs& args, const String& extension) {
    Directory::OpenArgs* wanted = dynamic_cast<Directory::OpenArgs*>(&args);
    if (!wanted)
        return false;
    folder = &wanted->folder;
    String fileName = wanted->name;
    if (wanted->ifMissing == IfMissing::Fail && !folder->ChildFileExists(fileName)) {
        fileName += extension;
        if (!folder->ChildFileExists(fileName))
            return false;
    }
    file = folder->OpenChildFile(fileName, FileAccess::Writing, wanted->ifMissing, {});
    if (!file)
        file = folder->OpenChildFile(fileName, FileAccess::Reading, IfMissing::Fail, {});
    if (!file)
        return false;

    // As it is really written: others will ask for it like that.
    fileName = file->GetName();
    // "db.qar" stands in its folder as "db" and is found under both names, unless there is something else called "db".
    name = fileName;
    const unsigned length = fileName.Length() - std::min(fileName.Length(), extension.Length());
    const String bareName = fileName.Substring(0, length);
    if (!bareName.IsEmpty() && fileName.EqualsNoCaseAt(length, ToEnd, extension) && !HasEntry(*folder, bareName)) {
        name = bareName;
        alias = fileName;
    }
    isNew = file->GetSize() == 0 && wanted->ifMissing == IfMissing::Create;
    return true;
}
}
