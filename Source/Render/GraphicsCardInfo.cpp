/*
 * Writes the fields into one text, a labelled line each and in fixed order; an empty field keeps
 * its label, and blank lines set the block apart.
 */
#include "Render/GraphicsCardInfo.h"

namespace PLOQ {
String GraphicsCardInfo::GetReport() const {
    String report("\n\nGRAPHICS CARD INFO:\n\n");
    report += String("Vendor: ") + vendor + "\n";
    report += String("ProductName: ") + productName + "\n";
    report += "MB memory: ";
    report.AppendUInt(memoryMB);
    report += String("\nInstalled drivers: ") + installedDrivers + "\n";
    report += "Driver version: ";
    driverVersion.ToString(report);
    report += String("\nDriver date: ") + driverDate + "\n";
    return report;
}
}
