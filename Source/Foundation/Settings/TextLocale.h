#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Locks.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Storage/Path.h"

namespace PLOQ {
// The texts that the user sees, by key, in the current language. Mostly a LocalizedString will do.
//
// Any thread may look texts up; the language changes only while nobody does. A text that is missing shows as its key
// between question marks: "??MENUHOME??".
class TextLocale : public Object {
public:
    static RefPointer<TextLocale> Instance();

    // Takes the language from the setting "language".
    TextLocale();

    // The name of a folder with texts, such as "en".
    const String& GetLanguage() const { return language; }
    void SetLanguage(const String& newLanguage);

    // False when the key or its value is missing.
    bool GetText(String& text, const String& key);
    // The same from any file of texts. An empty value counts as found here.
    bool Lookup(const Path& file, const String& key, String& text);

private:
    using Table = BasicMap<String, String, StringCaseInsensitiveLess<String>>;

    Table* FindTable(const Path& file);
    static bool Find(const Table& table, const String& key, String& text);

    String language;
    Path textPath;
    // By the full paths of the files that were read.
    BasicMap<String, Table, StringCaseInsensitiveLess<String>> tables;
    // That of `textPath`; null until a text is looked up.
    Table* currentTable = nullptr;
    CriticalSection lock;
};
}
