#pragma once
#include "Catalogue/BrickPalette.h"
#include "ModelFiles/StorageScene2.h"

namespace PLOQ {
class Brick;
class BrickConnect;
class BrickDatabase;
class Part;
class QMZBrick;

// A copy of a brick that belongs to no scene: what the palette hands out, the clipboard holds and thumbnails show. It
// has the parts of its entry of the palette, in colours and places of its own. `part` is always below GetPartCount.
class PrimitiveElementBrick : public virtual Object, public ColouredBrick {
public:
    using Behaviors = BasicArray<StorageScene2::Behavior>;

    // As it stands in the world now. A brick without an entry gets one that is in no palette.
    explicit PrimitiveElementBrick(const QMZBrick& brick);
    PrimitiveElementBrick(const BrickPalette::Brick& entry, const Matrix3D& transform);

    const BrickPalette::Brick& GetPaletteBrick() const { return *paletteBrick; }
    unsigned GetDesignID() const { return paletteBrick->designID; }
    unsigned GetPartCount() const { return parts.Size(); }
    bool HasFlexiblePart() const;

    const BrickPalette::Part& GetCataloguePart(unsigned part) const { return paletteBrick->GetPart(part); }
    unsigned GetPartDesignID(unsigned part) const override { return GetCataloguePart(part).designID; }
    // By bone, in the world.
    const BasicArray<Matrix3D>& GetPartTransforms(unsigned part) const { return parts[part].transforms; }
    // By face.
    const BasicArray<unsigned>& GetPartMaterials(unsigned part) const override { return parts[part].materials; }
    const BasicArray<unsigned>& GetPartDecorations(unsigned part) const override { return parts[part].decorations; }

    // Empty for parts and elements that there are none of.
    const Behaviors& GetBehaviors() const { return behaviors; }
    const Behaviors& GetPartBehaviors(unsigned part) const;
    const Behaviors& GetElementBehaviors(unsigned part, unsigned element) const;

    // A real one like it, in no scene. `brickConnect` makes QMZBricks. Null when the catalogue lacks one of its parts,
    // or has it with other bones.
    RefPointer<Brick> CreateBrick(BrickConnect& brickConnect, const BrickDatabase& database) const;

    void SetDecoration(unsigned part, unsigned face, unsigned decoration);
    void ClearDecoration(unsigned part, unsigned face);
    void SetAllMaterials(unsigned material);

    // By the keys of their entries, then by their materials. False when one is null.
    static bool BrickLess(const PrimitiveElementBrick* a, const PrimitiveElementBrick* b);
    // The same entry, and the same materials.
    friend bool operator==(const PrimitiveElementBrick& a, const PrimitiveElementBrick& b);

private:
    struct PartCopy {
        BasicArray<Matrix3D> transforms;
        BasicArray<unsigned> materials, decorations;
        Behaviors behaviors;
        BasicArray<Behaviors> elementBehaviors;
    };

    RefPointer<const BrickPalette::Brick> paletteBrick;
    BasicArray<PartCopy> parts;
    Behaviors behaviors;
};

// Appends one for each brick that the parts belong to.
void CreatePrimitiveElementBricks(const BasicArray<RefPointer<Part>>& parts,
                                  BasicArray<RefPointer<PrimitiveElementBrick>>& bricks);
}
