/*
 * Reads a document of version 3 and turns its old designs into today's while the parts are being
 * placed. `PlacePart` first tries to replace an assembly with new parts, taken from tables and the
 * catalogue, and otherwise converts the single part. Halves of the paired assembly are held back
 * in `uppers` and `lowers`, because the other half may come later. `PairHalves` must therefore run
 * after `Read`: until then these parts are in no group.
 */
#include "ModelFiles/ModelLoaderQBFML3.h"
#include "ModelFiles/KnownDesigns.h"
#include "ModelFiles/LegacyDesigns.h"
#include "ModelFiles/StorageSceneReader.h"

namespace PLOQ {
using NewParts = BasicArray<RefPointer<StorageScene::Part>>;

// The tables have degrees, the transformation wants radians: 90 becomes Pi / 2.
static Matrix3D Placement(const Vector3& axis, float angleDegrees, const Vector3& translation) {
    Matrix3D placement;
    MakeAxisAngleTransformation(placement, {axis, angleDegrees * Pi / 180, translation, {}});
    return placement;
}

// The part has no materials yet; giving it some is up to the caller.
static RefPointer<StorageScene::Part> MakePart(unsigned designID, const Matrix3D& transformation) {
    RefPointer<StorageScene::Part> part(new StorageScene::Part);
    part->designID = designID;
    part->transformation = transformation;
    return part;
}

class LegacyPartReader : public StorageSceneReader {
public:
    LegacyPartReader(ModelLoader& loader, StorageScene& scene, unsigned flags, const KnownDesigns* catalogue)
        : StorageSceneReader(loader, scene, flags, 3), database(catalogue) {}

    // After reading: joins the halves that are one assembly today.
    void PairHalves();

protected:
    StorageScene::Part* PlacePart(const RefPointer<StorageScene::Part>& part, const PartNumbers& numbers) override;

private:
    // Half of a pair, waiting for the other one.
    struct Half {
        // Keeps the part alive while it is in no group.
        RefPointer<StorageScene::Part> part;
        // Not owned. The group has to stay at this address until `PairHalves` has run.
        StorageScene::Rigid* group;
        Vector3 joint; // where it meets the other one, in the model
    };

    StorageScene::Part* ConvertPart(const RefPointer<StorageScene::Part>& part);
    // False when nobody knows what has become of the assembly; it then stays a plain part.
    bool ConvertAssembly(const StorageScene::Part& legacy);
    // All parts of an assembly, with its key design at `key`. Empty when the catalogue can't tell.
    NewParts Expand(unsigned assemblyID, unsigned keyDesignID, const Matrix3D& key) const;
    // False leaves both halves and their groups untouched, so that the caller can still add them
    // as plain parts.
    bool Join(const Half& upper, const Half& lower, const PairedAssembly3& pair) const;

    const KnownDesigns* database;
    BasicArray<Half> uppers, lowers;
};

bool ModelLoaderQBFML3::Parse(const AString& text, StorageScene& scene, unsigned flags) {
    LegacyPartReader reader(*this, scene, flags, database);
    const bool isWhole = reader.Read(text);
    // Also after a failed read, so that the halves found so far get into their groups.
    reader.PairHalves();
    return isWhole;
}

// Null means that new parts, already in the group, have taken the place of the old one. An
// assembly that can't be converted goes on as a plain part.
StorageScene::Part* LegacyPartReader::PlacePart(const RefPointer<StorageScene::Part>& part,
                                                const PartNumbers& numbers) {
    if (numbers.assemblyID != 0 && ConvertAssembly(*part))
        return nullptr;
    // Flexible elements were not kept in this version: their control points are plain parts.
    return ConvertPart(part);
}

StorageScene::Part* LegacyPartReader::ConvertPart(const RefPointer<StorageScene::Part>& part) {
    const PairedAssembly3* pair = GetPairedAssembly3();
    const bool isUpper = pair && part->designID == pair->upperDesignID;
    // Each upper half is tried on each lower one. No model had so many; the rest stay plain parts.
    constexpr unsigned mostHalves = 10'000;
    const bool isHalf = isUpper || (pair && part->designID == pair->lowerDesignID);
    if (isHalf && uppers.Size() + lowers.Size() < mostHalves) {
        // The same spot seen from each half: the bottom of the upper one, and the lower one at
        // `lowerHeight`. When the halves fit together, both points coincide in the model.
        const Vector3 underUpper(0.4f, 0, -0.4f), onLower(0.4f, pair->lowerHeight, -0.4f);
        // The group's transformation is included because the halves may lie in different groups,
        // and their joints are compared in the space of the model.
        const Matrix3D placement = GetGroup().transformation * part->transformation;
        (isUpper ? uppers : lowers)
            .PushBack({part, &GetGroup(), placement.TransformPoint(isUpper ? underUpper : onLower)});
        // Returned although it is in no group yet; `PairHalves` sees to that.
        return part.Get();
    }
    for (const PartConversion3& conversion : PartConversions3()) {
        if (conversion.legacyDesignID != part->designID)
            continue;
        for (const PartConversion3::ExtraPart& extra : conversion.extras) {
            if (extra.designID == 0)
                continue;
            // Extras are placed relative to the old part, so they must be made before its own
            // transformation is turned below. They also take its first material before that may be
            // replaced.
            const auto added = MakePart(
                extra.designID, part->transformation * Placement(extra.axis, extra.angleDegrees, extra.translation));
            added->materials.PushBack(part->materials[0]);
            GetGroup().parts.PushBack(added);
        }
        // Zero keeps the old design, for entries that only turn the part, dress it or add to it.
        if (conversion.successor != 0)
            part->designID = conversion.successor;
        part->transformation *= Placement(conversion.axis, conversion.angleDegrees, {});
        if (conversion.materials[0] != 0)
            part->materials = {conversion.materials[0], conversion.materials[1]};
        break;
    }
    GetGroup().parts.PushBack(part);
    return part.Get();
}

// The first look that fits wins. A `whenMaterial` of zero fits every old material, and a
// `material` of zero keeps the old one. When nothing fits, the part stays as it is.
static void Dress(StorageScene::Part& part, const AssemblyConversion3& conversion, unsigned legacyMaterial) {
    for (const AssemblyConversion3::Look& look : conversion.looks) {
        if (look.designID != part.designID || (look.whenMaterial != 0 && look.whenMaterial != legacyMaterial))
            continue;
        part.materials = {look.material != 0 ? look.material : legacyMaterial};
        if (look.surfaceMaterial != 0)
            part.materials.PushBack(look.surfaceMaterial);
        if (look.decoration != 0)
            part.decorations.PushBack({1, look.decoration});
        return;
    }
}

bool LegacyPartReader::ConvertAssembly(const StorageScene::Part& legacy) {
    for (const AssemblyConversion3& conversion : AssemblyConversions3()) {
        if (conversion.legacyDesignID != legacy.designID)
            continue;
        // Without an assembly ID a single new design takes the old one's place, and the catalogue
        // isn't needed.
        const NewParts parts = conversion.assemblyID != 0
                                   ? Expand(conversion.assemblyID, conversion.keyDesignID, legacy.transformation)
                                   : NewParts{MakePart(conversion.keyDesignID, legacy.transformation)};
        for (const auto& part : parts) {
            Dress(*part, conversion, legacy.materials[0]);
            GetGroup().parts.PushBack(part);
        }
        // Empty only when `Expand` failed. Nothing has been added then, and the caller may safely
        // place the old part instead.
        return !parts.IsEmpty();
    }
    return false;
}

// The catalogue has the parts in a space of its own. Undoing the place of the key part there and
// applying `key` moves the whole assembly so that its key part lies at `key`.
NewParts LegacyPartReader::Expand(unsigned assemblyID, unsigned keyDesignID, const Matrix3D& key) const {
    const BasicArray<KnownDesigns::Part>* entry = database ? database->GetPartsOf(assemblyID) : nullptr;
    if (!entry)
        return {};
    const KnownDesigns::Part* keyPart = nullptr;
    for (const KnownDesigns::Part& part : *entry)
        if (part.designID == keyDesignID && !keyPart)
            keyPart = &part;
    Matrix3D fromKey;
    // Without a key part, or with one whose transformation can't be inverted, the others have
    // nothing to be placed by.
    if (!keyPart || !fromKey.Invert(keyPart->boneTransforms[0]))
        return {};

    const RefPointer<StorageScene::Assembly> assembly(new StorageScene::Assembly);
    assembly->designID = assemblyID;
    NewParts parts;
    for (const KnownDesigns::Part& catalogued : *entry) {
        const bool isKey = catalogued.designID == keyDesignID;
        // With plain shifts: if the key is at 2 in the catalogue, another part at 5 and `key` is
        // at 10, that part gets to 10 - 2 + 5 = 13.
        const auto part = MakePart(catalogued.designID, isKey ? key : key * fromKey * catalogued.boneTransforms[0]);
        part->assembly = assembly;
        assembly->parts.PushBack(part.Get());
        parts.PushBack(part);
    }
    return parts;
}

void LegacyPartReader::PairHalves() {
    const PairedAssembly3* pair = GetPairedAssembly3();
    for (const Half& upper : uppers) {
        Half* partner = lowers.begin();
        // Rounding in the file keeps joints from being exactly equal, hence the tolerance. The
        // first lower half within it is taken.
        while (partner != lowers.end() && !partner->joint.AlmostEqual(upper.joint, 0.01f))
            ++partner;
        // A lower half is used up once joined, so no second upper half can claim it. If joining
        // fails it stays in the list, and the upper half becomes a plain part.
        if (pair && partner != lowers.end() && Join(upper, *partner, *pair))
            lowers.Erase(partner);
        else
            upper.group->parts.PushBack(upper.part);
    }
    // Whatever found no partner still has to get into its group, or it would be missing from the
    // model.
    for (const Half& lower : lowers)
        lower.group->parts.PushBack(lower.part);
}

bool LegacyPartReader::Join(const Half& upper, const Half& lower, const PairedAssembly3& pair) const {
    // The new parts go to the lower half's group, which may be placed in another way than that of the upper half.
    Matrix3D toLowerGroup;
    const NewParts parts = Expand(pair.assemblyID, pair.lowerDesignID, lower.part->transformation);
    // Both checks come before the first part is added, so a failure can't leave half an assembly
    // behind.
    if (parts.IsEmpty() || !toLowerGroup.Invert(lower.group->transformation))
        return false;
    for (const auto& part : parts) {
        if (part->designID == pair.upperDesignID) {
            part->materials = {upper.part->materials[0]};
            // The upper half keeps the place it had in the file, put in terms of the lower group.
            // With plain shifts: a part at 1 in a group at 5 is at 6 in the model, and in a lower
            // group at 2 that is 4.
            part->transformation = toLowerGroup * upper.group->transformation * upper.part->transformation;
        } else if (part->designID == pair.lowerDesignID) {
            part->materials = {lower.part->materials[0]};
        }
        lower.group->parts.PushBack(part);
    }
    return true;
}
}
