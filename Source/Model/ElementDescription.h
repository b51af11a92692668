#pragma once
#include "Foundation/String.h"

namespace PLOQ {
class BrickDatabase;
class PrimitiveElement;

// The whole brick that the element belongs to, in the lines of Catalogue/BrickDescription.h. Empty when it is in none.
String DescribeSelectedElement(const BrickDatabase& database, const PrimitiveElement& element);
}
