#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Locks.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"

namespace PLOQ {
class Path;

// The texts that the user sees, by key, in the current language. Mostly a LocalizedString will do. Any thread may ask.
//
// A text that is missing shows as its key between question marks: "??MENUHOME??". A key may stand in the file with the
// platform's name behind it: "MENUHOME_WIN".
class TextLocale : public Object {
public:
    using Table = BasicMap<String, String, StringCaseInsensitiveLess<String>>;

    // The one in which there is every text and every page.
    static constexpr const char* FirstLanguage = "en";

    static RefPointer<TextLocale> Instance();

    // Takes the language from the setting "language". Without one there are no texts.
    TextLocale();

    // The name of a folder in the assets folder, such as "en". The new one becomes the setting, too.
    String GetLanguage();
    void SetLanguage(const String& newLanguage);
    bool HasTexts(const String& anyLanguage);

    // False when the key or its value is missing.
    bool GetText(String& text, const String& key);
    // The same from any file of texts; `text` is empty when there is no such key. An empty value counts as found here.
    bool Lookup(const Path& file, const String& key, String& text);

private:
    // Null when the file can't be read; the next look-up tries again.
    const Table* GetTable(const Path& file);
    static bool Find(const Table& table, const String& key, String& text);

    // Taken before the storage lock.
    CriticalSection lock;
    String language;
    bool hasLanguage;
    // By the full paths of the files. They stay for as long as this object.
    BasicMap<String, Table, StringCaseInsensitiveLess<String>> tables;
    // That of the language; null before its first use.
    const Table* currentTable = nullptr;
};
}
