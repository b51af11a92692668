/*
 * Turns sets of collections into a single text and back, which lets them be kept as a preference,
 * and writes lists of countries in the same style. Commas part the entries, a bar parts the name
 * from what follows. Neither sign is escaped, so names must not contain them.
 */
#include "Online/Collections.h"
#include "Settings/Preferences.h"

namespace PLOQ {
String CollectionSetToText(const BasicSet<CollectionEntry>& collections) {
    String text;
    for (const CollectionEntry& entry : collections) {
        text += (text.IsEmpty() ? "" : ",") + entry.name + "|";
        entry.version.ToString(text);
    }
    return text;
}

BasicSet<CollectionEntry> CollectionSetFromText(const String& text) {
    BasicSet<CollectionEntry> collections;
    BasicArray<String> pieces;
    // An empty text stands for an empty set, so it must not yield a piece that would become a
    // nameless entry.
    if (!text.IsEmpty())
        text.Split(u',', pieces);
    for (const String& piece : pieces) {
        unsigned place = 0;
        while (place < piece.Length() && piece[place] != '|')
            ++place;
        CollectionEntry entry{piece.Substring(0, place), {}};
        // Steps over the bar. In "name|3" place goes from 4 to 5 and 3 is read; in a bare "name"
        // it lands past the end, and the version stays 0.
        if (++place < piece.Length() && !piece.ParseInt(place, entry.version.major))
            entry.version = {};
        collections.insert(entry);
    }
    return collections;
}

bool GetCollectionSet(const String& preference, BasicSet<CollectionEntry>& collections) {
    String text;
    if (!Preferences::Instance()->GetString(preference, text))
        return false;
    collections = CollectionSetFromText(text);
    return true;
}

void SetCollectionSet(const String& preference, const BasicSet<CollectionEntry>& collections) {
    Preferences::Instance()->SetString(preference, CollectionSetToText(collections));
}

String CountryListToText(const BasicArray<Country>& countries) {
    String text;
    for (const Country& country : countries)
        text += (text.IsEmpty() ? "" : ",") + country.code + "|" + country.name;
    return text;
}
}
