#pragma once
#include "Catalogue/BrickPalette.h"

// The bricks of a stored model as palette bricks, to be shown or inserted. They stand where the model has them, and
// have no sort key yet.
namespace PLOQ {
// Null when the brick doesn't fit the catalogue.
RefPointer<BrickPalette::Brick> BuildPaletteBrick(const StorageScene2::Brick& stored, const BrickDatabase& database);
// Whether it has the parts of its design, in any order, each with all its bones and a material for every surface.
bool ValidatePaletteBrick(const BrickPalette::Brick& brick, const BrickDatabase& database);

enum class InvalidBricks { Keep, DropFromModel };
// Appends those that fit the catalogue, in the model's order. True when that are all that the model has left.
bool BuildPaletteBricks(StorageScene2& model, const BrickDatabase& database,
                        BasicArray<RefPointer<BrickPalette::Brick>>& bricks, InvalidBricks invalid);
}
