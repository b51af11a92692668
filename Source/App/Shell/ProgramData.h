#pragma once
#include "Foundation/RefPointer.h"

// The bricks and palettes that the program is given. Each is looked for in the user's folder first, then beside the
// program, as an archive or as a folder.
namespace PLOQ {
class BrickDatabase;

// Null when there is none, or it holds no design.
RefPointer<BrickDatabase> LoadBrickDatabase();
// The application's, with the user's templates.
void FillBrickPalette(const BrickDatabase& database);
// Traces which sets of "BrickVersion.xml" in the user's folder are newer than the installed bricks.
void CheckBrickVersions(const BrickDatabase& database);
}
