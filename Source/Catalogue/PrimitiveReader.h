#pragma once
#include "Catalogue/BrickDatabase.h"

namespace PLOQ {
// Reads the file of one design, on any thread. `entry` gets how it is best turned and looked at. False when the text is
// no valid description; both are worthless then.
[[nodiscard]] bool ReadPrimitive(const AString& text, Primitive& primitive, BrickDatabase::Brick& entry);
}
