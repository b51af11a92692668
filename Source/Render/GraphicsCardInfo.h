#pragma once
#include "Foundation/Object.h"
#include "Foundation/Version.h"

namespace PLOQ {
// Describes the graphics card for reports of faults.
class GraphicsCardInfo : public Object {
public:
    virtual String GetReport() const;

    // What is not known stays empty.
    String productName, vendor, driverDate;
    Version driverVersion;
    unsigned memoryMB = 0;
    String installedDrivers;
};
}
