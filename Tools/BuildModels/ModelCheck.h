#pragma once
#include "Catalogue/BrickDatabase.h"
#include <map>
#include <string>

namespace PLOQ {
// Which line of a description made a brick.
using BrickLines = std::map<const StorageScene2::Brick*, std::string>;

// What somebody who builds the model would run into, a line each: bricks that are in each other's way, and bricks that
// nothing holds. Empty when all is well.
std::string FindFaults(const StorageScene2& model, const BrickLines& lines, const BrickDatabase& database);
}
