/*
 * Walks the version list and gathers the archives of sets newer than the installed bricks. Load
 * hands the text to the element stack, whose handlers go down level by level: root, set, file. The
 * set handler leaves version and full-update flag in members, where the file handler finds them.
 */
#include "Online/BrickVersionLoaderXML.h"
#include "Foundation/TextConversion.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
bool BrickVersionLoaderXML::Load(File& file, const Version& installed, BrickUpdates& updates) {
    BrickVersionLoaderXML loader(installed, updates);
    AString text;
    return ReadWholeFile(file, text) && loader.levels.Parse(text, &BrickVersionLoaderXML::OnRootStart);
}

void BrickVersionLoaderXML::OnRootStart(const char* name, const char**) {
    levels.Push(Is(name, "BrickSets") ? &BrickVersionLoaderXML::OnBrickSetStart : nullptr);
}

void BrickVersionLoaderXML::OnBrickSetStart(const char* name, const char** attributes) {
    // The members still hold what the previous set said; without the reset, a set that lacks an
    // attribute would inherit it.
    setVersion = {};
    setFullUpdate = false;
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        unsigned place = 0;
        if (Is(key, "version"))
            Version::Parse(FromUTF8(value), place, setVersion);
        else if (Is(key, "fullUpdate"))
            FromUTF8(value).ParseBool(place, setFullUpdate);
    });
    const bool isNewerSet = Is(name, "BrickSet") && setVersion > installedVersion;
    levels.Push(isNewerSet ? &BrickVersionLoaderXML::OnFileStart : nullptr);
}

// The list comes from outside, and its names lead to files.
static bool IsPlainFileName(std::string_view name) {
    // Bytes are compared unsigned: where char is signed, UTF-8 bytes above 127 would be negative
    // and count as control characters.
    return !name.empty() && name != "." && name.find("..") == name.npos &&
           std::ranges::none_of(name, [](unsigned char c) { return c < ' ' || c == 127 || c == '/' || c == '\\'; });
}

void BrickVersionLoaderXML::OnFileStart(const char* name, const char** attributes) {
    levels.Skip();
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (!Is(name, "File") || !Is(key, "name") || !IsPlainFileName(value))
            return;
        // Drops what was gathered so far: after 6.1, a full 7.0 stands alone. A plain 7.1 behind
        // it is added, and the flag stays set.
        if (setFullUpdate)
            updates = {{}, true};
        updates.files[setVersion] = FromUTF8(value);
    });
}
}
