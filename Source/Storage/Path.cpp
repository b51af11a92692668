/*
 * Resolves a text against a folder and passes file operations on to that folder. Append and
 * ToParent change the pair of text and folder together, so that the text is again a single name in
 * the folder held. Without a folder, the operations that open, test or delete answer null or
 * false.
 */
#include "Storage/Path.h"
#include "Storage/RootDirectory.h"

namespace PLOQ {
void Path::SetDirectory(const DirectoryElement& element) {
    path = element.GetName();
    base = element.GetParent();
}

String Path::GetFullPath() const {
    // The slash is left out when there is no folder or its own path is empty.
    String full = base ? base->GetPath() : String();
    if (!full.IsEmpty())
        full += "/";
    full += path;
    return full;
}

bool Path::Append(const String& relative) {
    const String whole = path.IsEmpty() ? relative : path + "/" + relative;
    const RefPointer<Directory> start = base ? base : RootDirectory::Get();
    String child;
    // Splits off the last name: for "a/b.txt" the folder becomes "a" and the text "b.txt". Both
    // are set only on success.
    if (RefPointer<Directory> folder = start->OpenParent(whole, child)) {
        path = child;
        base = std::move(folder);
        return true;
    }
    // Perhaps it leads up to a folder, as ".." does.
    const RefPointer<Directory> folder = start->OpenDirectory(whole);
    if (folder)
        SetDirectory(*folder);
    return folder != nullptr;
}

bool Path::ToParent() {
    if (base) {
        // This reference keeps the folder alive while SetDirectory replaces `base`.
        const RefPointer<Directory> folder = base;
        SetDirectory(*folder);
        return true;
    }
    // Without a folder, the first call drops the text and a second one answers false.
    const bool hadText = !path.IsEmpty();
    path.Clear();
    return hadText;
}

RefPointer<File> Path::OpenFile(const FileAccess& mode, IfMissing ifMissing) const {
    return base ? base->OpenFile(path, mode, ifMissing) : nullptr;
}

RefPointer<Directory> Path::OpenDirectory(IfMissing ifMissing) const {
    return base ? base->OpenDirectory(path, ifMissing) : nullptr;
}

bool Path::Exists() const {
    return base && base->Exists(path);
}

bool Path::FileExists() const {
    return base && base->FileExists(path);
}

bool Path::Delete(ReadOnly readOnly) const {
    return base && base->Delete(path, readOnly);
}
}
