/*
 * Turns the bricks of a stored model into palette bricks and keeps those that match the catalogue.
 * BuildPaletteBricks hands each stored brick to BuildPaletteBrick, which copies its parts and has
 * ValidatePaletteBrick compare the result with the catalogue entry. Depending on the caller's
 * choice, bricks that fail are just passed over or also taken out of the model.
 */
#include "Catalogue/PaletteBricksOfModel.h"
#include "Catalogue/Primitive.h"

namespace PLOQ {
RefPointer<BrickPalette::Brick> BuildPaletteBrick(const StorageScene2::Brick& stored, const BrickDatabase& database) {
    const RefPointer<BrickPalette::Brick> brick(new BrickPalette::Brick);
    if (!brick->SetDesignById(stored.designID, database))
        return nullptr;
    brick->itemNos = stored.itemNos;
    for (const auto& storedPart : stored.parts) {
        const RefPointer<BrickPalette::Part> part(new BrickPalette::Part);
        part->designID = storedPart->designID;
        part->materials = storedPart->materials;
        part->decorations = storedPart->decorations;
        for (const auto& bone : storedPart->bones)
            part->boneTransforms.PushBack(bone->transformation);
        brick->parts.PushBack(part);
    }
    return ValidatePaletteBrick(*brick, database) ? brick : nullptr;
}

bool ValidatePaletteBrick(const BrickPalette::Brick& brick, const BrickDatabase& database) {
    const BrickDatabase::Brick* const entry = database.GetBrick(brick.designID);
    if (!entry || entry->parts.Size() != brick.parts.Size())
        return false;
    // Since the sizes are equal, it is enough that no count falls below zero. An entry with
    // designs 10, 10, 11 accepts 11, 10, 10, but 10, 11, 11 fails at the second 11, whose count is
    // 0 by then.
    BasicMap<unsigned, int> missingByDesign;
    for (const BrickDatabase::Part& part : entry->parts)
        ++missingByDesign[part.designID];
    return std::all_of(brick.parts.begin(), brick.parts.end(), [&](const RefPointer<BrickPalette::Part>& part) {
        const Primitive* const primitive = database.GetPrimitive(part->designID);
        // A primitive without faces still needs one material. Decorations may be fewer than the
        // faces, but not more.
        return missingByDesign[part->designID]-- > 0 && primitive &&
               part->boneTransforms.Size() == primitive->bones.Size() &&
               part->materials.Size() == std::max(primitive->faceCount, 1u) &&
               part->decorations.Size() <= primitive->faceCount;
    });
}

bool BuildPaletteBricks(StorageScene2& model, const BrickDatabase& database,
                        BasicArray<RefPointer<BrickPalette::Brick>>& bricks, InvalidBricks invalid) {
    BasicArray<RefPointer<StorageScene2::Brick>> valid;
    for (const auto& stored : model.bricks) {
        if (const RefPointer<BrickPalette::Brick> brick = BuildPaletteBrick(*stored, database)) {
            bricks.PushBack(brick);
            valid.PushBack(stored);
        } else if (invalid == InvalidBricks::DropFromModel) {
            for (const auto& part : stored->parts) // groups and steps may go on holding them
                part->brick = nullptr;
        }
    }
    // With Keep the model is left alone, and one misfit makes the answer false.
    if (invalid == InvalidBricks::Keep)
        return valid.Size() == model.bricks.Size();
    model.bricks.Swap(valid);
    return true;
}
}
