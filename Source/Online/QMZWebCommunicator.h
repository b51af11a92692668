#pragma once
#include "Catalogue/Brands.h"
#include "Online/Collections.h"

namespace PLOQ {
// What a server would tell the program about its services. This program talks to none, so there are no addresses, no
// collections and no countries.
class QMZWebCommunicator {
public:
    static QMZWebCommunicator Get() { return {}; }

    String GetCollectionURL() const { return {}; }
    BasicSet<CollectionEntry> GetCollections() const { return {}; }
    String GetGeometryURL() const { return {}; }
    String GetInstallerURLPC() const { return {}; }
    String GetInstallerURLMAC() const { return {}; }
    BasicArray<Country> GetCountries() const { return {}; }
    unsigned GetDefaultCountryIndex() const { return 0; }
    bool GetGenerateBGBeforeUpload() const { return false; }

    String GetUploadModelURL(QMZBrands) const { return {}; }
    String GetBrowserURL(QMZBrands) const { return {}; }
    String GetCheckPriceURL(QMZBrands) const { return {}; }
};
}
