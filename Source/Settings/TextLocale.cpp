#include "Settings/TextLocale.h"
#include "Foundation/NumberText.h"
#include "Foundation/ObjectRegistry.h"
#include "Foundation/TextConversion.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
RefPointer<TextLocale> TextLocale::Instance() {
    return GetRegistered<TextLocale>(FourCharacterCode("TLOC"));
}

// Looks for no files yet: others may be waiting for this object while they hold the storage lock.
TextLocale::TextLocale() : hasLanguage(Preferences::Instance()->GetString("language", language)) {}

String TextLocale::GetLanguage() {
    const CriticalSectionLock inside(lock);
    return language;
}

void TextLocale::SetLanguage(const String& newLanguage) {
    {
        const CriticalSectionLock inside(lock);
        language = newLanguage;
        hasLanguage = true;
        currentTable = nullptr;
    }
    Preferences::Instance()->SetString("language", newLanguage);
}

// The place of the language's texts; empty when it has no folder.
static Path FindTexts(const String& language) {
    const auto assets = GetStandardDirectory(StandardDirectoryKind::Assets);
    const RefPointer<Directory> folder = assets ? assets->OpenDirectory(language) : nullptr;
    return folder ? Path("localizedStrings.loc", folder.Get()) : Path();
}

bool TextLocale::HasTexts(const String& anyLanguage) {
    const CriticalSectionLock inside(lock);
    const Table* table = GetTable(FindTexts(anyLanguage));
    return table && !table->empty();
}

bool TextLocale::GetText(String& text, const String& key) {
    const CriticalSectionLock inside(lock);
    if (!currentTable && hasLanguage)
        currentTable = GetTable(FindTexts(language));
    String found;
    const bool isThere = currentTable && Find(*currentTable, key, found) && !found.IsEmpty();
    text = isThere ? found : u"??" + key + u"??";
    return isThere;
}

bool TextLocale::Lookup(const Path& file, const String& key, String& text) {
    const CriticalSectionLock inside(lock);
    const Table* table = GetTable(file);
    String found;
    const bool isThere = table && Find(*table, key, found);
    text = found;
    return isThere;
}

bool TextLocale::Find(const Table& table, const String& key, String& text) {
    auto place = table.find(key);
    if (place == table.end())
        place = table.find(key + u"_" + PlatformName);
    if (place == table.end())
        return false;
    text = place->second;
    return true;
}

// Takes the bytes up to the next 0 or the end.
static AString TakeBytes(const char*& at, const char* end) {
    const char* stop = std::find(at, end, '\0');
    const AString bytes(at, static_cast<unsigned>(stop - at));
    at = stop == end ? end : stop + 1;
    return bytes;
}

// A file of texts begins with its version, "1" or "2", and a 0. Then come keys and values by turns, each one ended by a
// 0. Keys are in ISO 8859-1, and so are the values of version 1; those of version 2 are in UTF-8. The last three bytes
// begin no key. Of equal keys the first one counts.
static void ReadTexts(const AString& bytes, TextLocale::Table& table) {
    const char *at = bytes.begin(), *end = bytes.end();
    const std::uint32_t version = ParseLongA(TakeBytes(at, end).Data());
    if (version != 1 && version != 2)
        return;
    while (end - at >= 4) {
        const String key = TakeBytes(at, end);
        const AString value = TakeBytes(at, end);
        table.try_emplace(key, version == 1 ? String(value) : FromUTF8(value));
    }
}

const TextLocale::Table* TextLocale::GetTable(const Path& file) {
    const String name = file.GetFullPath();
    const auto known = tables.find(name);
    if (known != tables.end())
        return &known->second;
    AString bytes;
    if (!LoadTextFile(file, bytes))
        return nullptr;
    Table& table = tables[name];
    ReadTexts(bytes, table);
    return &table;
}
}
