/*
 * Loads a file into one text, by way of a local copy that replaces the caller's text only when
 * everything was read.
 */
#include "Storage/WholeFile.h"

namespace PLOQ {
bool ReadWholeFile(File& file, AString& text) {
    // Two below the largest 32-bit int, 2'147'483'647.
    constexpr std::uint64_t largest = 2'147'483'645; // lengths of texts, and of what parsers take, are ints
    const std::uint64_t size = file.GetSize();
    if (size > largest)
        return false;
    AString read;
    // An empty file skips the read and still succeeds, with an empty text.
    if (size != 0) {
        read.Reserve(static_cast<unsigned>(size));
        if (!file.Read(size, read.GetBuffer()))
            return false;
        read.SetLength(static_cast<unsigned>(size));
    }
    text = std::move(read);
    return true;
}

bool LoadTextFile(const Path& path, AString& text) {
    const RefPointer<File> file = path.OpenFile(FileAccess::Reading);
    return file && ReadWholeFile(*file, text);
}

bool LoadTextFile(Directory& folder, const String& path, AString& text) {
    const RefPointer<File> file = folder.OpenFile(path, FileAccess::Reading);
    return file && ReadWholeFile(*file, text);
}
}
