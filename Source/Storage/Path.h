#pragma once
#include "Storage/Directory.h"

namespace PLOQ {
// Where something lies or shall lie: a text relative to a folder, which the path holds. An empty path leads nowhere;
// the result of a dialog that was cancelled is one.
class Path {
public:
    Path() = default;
    Path(const String& text, const RefPointer<Directory>& base) : path(text), base(base) {}
    // Names the element itself: its name in its parent.
    explicit Path(const DirectoryElement& element) { SetDirectory(element); }
    void SetDirectory(const DirectoryElement& element);

    bool IsEmpty() const { return !base && path.IsEmpty(); }
    // Relative to the folder. After Append it is one name.
    const String& GetText() const { return path; }
    const RefPointer<Directory>& GetDirectory() const { return base; }
    // From the root down: "file/home/me/house.qbf".
    String GetFullPath() const;

    // Leads on from here, or from the root when there is no folder yet. The folder that the result lies in must exist;
    // if it doesn't, the answer is false and the path stays as it was.
    [[nodiscard]] bool Append(const String& relative);
    // Becomes the path of the folder that this path's element lies in.
    bool ToParent();

    RefPointer<File> OpenFile(const FileAccess& mode, IfMissing ifMissing = IfMissing::Fail) const;
    RefPointer<Directory> OpenDirectory(IfMissing ifMissing = IfMissing::Fail) const;
    bool Exists() const;
    bool FileExists() const;
    [[nodiscard]] bool Delete(ReadOnly readOnly = ReadOnly::Keep) const;

    // The same text, in any letter case, in the same folder object.
    friend bool operator==(const Path& a, const Path& b) { return a.base == b.base && a.path.EqualsNoCase(b.path); }
    friend bool operator<(const Path& a, const Path& b) {
        return a.base == b.base ? a.path.LessNoCase(b.path) : a.base < b.base;
    }

private:
    String path;
    RefPointer<Directory> base;
};
}
