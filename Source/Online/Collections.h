#pragma once
#include "Catalogue/BrickPaletteBagLoaderPAXML.h"

namespace PLOQ {
struct Country {
    String code, name;
};

// "name|1.2,other|3".
String CollectionSetToText(const BasicSet<CollectionEntry>& collections);
// Of each version only the first number is read; without one it is 0.
BasicSet<CollectionEntry> CollectionSetFromText(const String& text);
// As a preference. False, with the set as it was, when there is none of that name.
bool GetCollectionSet(const String& preference, BasicSet<CollectionEntry>& collections);
void SetCollectionSet(const String& preference, const BasicSet<CollectionEntry>& collections);

// "code|name,code|name".
String CountryListToText(const BasicArray<Country>& countries);
}
