#pragma once
#include "Catalogue/AbstractBrick.h"
#include "Catalogue/Brands.h"
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/MaterialGrid.h"
#include "Foundation/Notifier.h"
#include <string>
#include <unordered_map>

namespace PLOQ {
class BrickPaletteObserver;

// A brick in the scene, as the palette needs it to find the brick that it was picked as. The scene's own colours count.
class ColouredBrick {
public:
    virtual unsigned GetPartDesignID(unsigned part) const = 0;
    virtual const BasicArray<unsigned>& GetPartMaterials(unsigned part) const = 0;
    virtual const BasicArray<unsigned>& GetPartDecorations(unsigned part) const = 0;

protected:
    ~ColouredBrick() = default;
};

// The bricks that the user picks from. They come in bags, one folder each, which are filed in buckets: one for each
// group of editions. In a bucket each brick stands once, however many bags have it, sorted by kind, size, design and
// colour; that order is also what makes two bricks the same (see BrickSortKey.h).
//
//     palette->BeginUpdate();
//     palette->AddBag(*bag);      // for each folder, read by BrickPaletteBagLoaderPAXML
//     palette->EndUpdate();       // observers hear of everything at once
//
// It belongs to the main thread. While nothing changes it, a loading thread may look bricks up.
class BrickPalette : public Notifier<BrickPaletteObserver> {
public:
    class Part : public AbstractPart {
    public:
        unsigned GetDesignID() const override { return designID; }
        unsigned GetMaterialCount() const override { return materials.Size(); }
        unsigned GetMaterial(unsigned face) const override { return materials[face] ? materials[face] : materials[0]; }
        unsigned GetDecoration(unsigned face) const override {
            return face < decorations.Size() ? decorations[face] : 0;
        }
        bool IsFlexible() const override { return boneTransforms.Size() >= 2; }

        unsigned designID = 0;
        // By face; 0 looks like the body.
        BasicArray<unsigned> materials;
        // By face; may be shorter.
        BasicArray<unsigned> decorations;
        BasicArray<Matrix3D> boneTransforms;
    };

    class Brick : public AbstractBrick {
    public:
        static constexpr unsigned NoDesign = ~0u;

        unsigned GetDesignID() const override { return designID; }
        unsigned GetPartCount() const override { return parts.Size(); }
        Part& GetPart(unsigned index) const override { return *parts[index]; }

        // What the design itself tells: group and size. False for an unknown design.
        [[nodiscard]] bool SetDesignById(unsigned design, const BrickDatabase& database);
        void SetDesign(const BrickDatabase::Brick& entry, const BrickDatabase& database);
        // All parts of the design, in one colour. It must be known.
        void AddParts(const BrickDatabase& database, unsigned material);
        void BuildSortKey(const BrickDatabase& database, bool includeColours);

        // By country; nothing beyond the end.
        std::optional<unsigned> GetPrice(unsigned country) const {
            return country < prices.Size() ? std::optional(prices[country]) : std::nullopt;
        }
        void SwapPrices(BasicArray<unsigned>& newPrices) { prices.Swap(newPrices); }

        unsigned designID = NoDesign;
        bool buyable = false;
        String itemNos;
        BasicArray<RefPointer<Part>> parts;
        unsigned mainGroupId = 0;
        unsigned mainGroup = 0; // after small groups have been merged into larger ones
        unsigned mainGroupSortIndex = 0;
        float sizeMeasure = 0;
        String sortKey;

    private:
        BasicArray<unsigned> prices;
    };

    // Compares sort keys, also with a key alone.
    struct BrickLess {
        using is_transparent = void;
        static const String& Key(const String& key) { return key; }
        template <class Pointer> static const String& Key(const Pointer& brick) { return brick->sortKey; }
        template <class A, class B> bool operator()(const A& a, const B& b) const { return Key(a) < Key(b); }
    };
    using Bricks = BasicSet<RefPointer<Brick>, BrickLess>;

    class Bag : public Object {
    public:
        using Quantities = BasicMap<RefPointer<Brick>, unsigned, BrickLess>;

        // All but the grid and the bricks.
        RefPointer<Bag> CopyForBucket() const;

        void AddBrick(const RefPointer<Brick>& brick, unsigned quantity) { quantities[brick] += quantity; }
        // Builds the brick's key first, as the bag's edition wants it.
        void AddPaletteBrick(const RefPointer<Brick>& brick, unsigned quantity, const BrickDatabase& database);
        bool Contains(const Brick& brick) const { return quantities.Contains(brick.sortKey); }
        unsigned GetQuantity(const Brick& brick) const;

        String path;
        String name;
        QMZBrands brand = QMZBrands::None;
        Version version;
        BasicArray<RefPointer<StorageScene2>> modules;
        bool countable = false, buyable = false;
        // The bag brings the colours of its edition.
        bool brandFilter = false;
        MaterialGrid materialGrid;
        Quantities quantities;
    };
    using Bags = BasicArray<RefPointer<const Bag>>;
    // A saved model, with its file.
    struct LibraryGroup {
        RefPointer<StorageScene2> model;
        Path path;
    };

    explicit BrickPalette(QMZBrands currentBrand);
    // The application calls it when the edition changes.
    void OnBrandChanged(QMZBrands newBrand);

    // Between the two, observers hear nothing; afterwards that everything may have changed.
    void BeginUpdate() { updating = true; }
    void EndUpdate();

    // Files copies; the bag itself is not kept.
    void AddBag(const Bag& bag);
    // The bucket's own brick with the same key: `brick` itself when there was none.
    RefPointer<Brick> AddBrickToBucket(const RefPointer<Brick>& brick, BrickPaletteBuckets bucket);

    // Null when the bucket has none like it. Without a bucket, the current one is searched.
    const Brick* FindBrick(const Brick& brick, const BrickDatabase& database,
                           std::optional<BrickPaletteBuckets> bucket = {}) const;
    const Brick* FindBrick(const Brick& catalogueBrick, const ColouredBrick& colours, const BrickDatabase& database,
                           std::optional<BrickPaletteBuckets> bucket = {}) const;
    // The entry that a brick of a scene is counted under: the current bucket's own, or else that of its design in the
    // bucket QMZExtended, which is added when it is missing. Null for an unknown design. Observers hear only of what is
    // really new, and a look that was asked for before costs one hash, so a whole model may be asked for after an edit.
    RefPointer<Brick> FindOrAddBrick(const AbstractBrick& brick, const BrickDatabase& database);
    RefPointer<Brick> FindOrAddBrick(const Brick& catalogueBrick, const ColouredBrick& colours,
                                     const BrickDatabase& database);

    BrickPaletteBuckets GetCurrentBucket() const { return currentBucket; }
    const Bags& GetCurrentBags() const { return GetBucket(currentBucket).bags; }
    const Bricks& GetBricks(BrickPaletteBuckets bucket) const { return GetBucket(bucket).bricks; }
    const Bricks& GetCurrentBricks() const { return GetBricks(currentBucket); }
    // A bucket without a grid of its edition gets one of the colours that its bricks have.
    const MaterialGrid& GetMaterialGrid(BrickPaletteBuckets bucket, const BrickDatabase& database);
    const MaterialGrid& GetCurrentMaterialGrid(const BrickDatabase& database) {
        return GetMaterialGrid(currentBucket, database);
    }

    // Saved models that are inserted like bricks. One that names no edition is ignored.
    void AddLibraryGroup(const RefPointer<StorageScene2>& model, const Path& path);
    // Deletes its file, too. False, and it stays, when that can't be done.
    bool RemoveLibraryGroup(const RefPointer<StorageScene2>& model);
    // In the order in which they came.
    const BasicArray<LibraryGroup>& GetLibraryGroups() const { return libraryGroups; }

    std::optional<unsigned> GetServiceFee(unsigned country) const {
        return country < serviceFees.Size() ? std::optional(serviceFees[country]) : std::nullopt;
    }
    void SwapServiceFees(BasicArray<unsigned>& fees) { serviceFees.Swap(fees); }

private:
    struct Bucket {
        Bags bags;
        Bricks bricks;
        std::optional<MaterialGrid> materialGrid;
    };
    static constexpr unsigned BucketCount = 4;
    Bucket& GetBucket(BrickPaletteBuckets bucket) { return buckets[static_cast<unsigned>(bucket)]; }
    const Bucket& GetBucket(BrickPaletteBuckets bucket) const { return buckets[static_cast<unsigned>(bucket)]; }
    void AddBagToBucket(const Bag& bag, BrickPaletteBuckets bucket);
    bool IsToldOf(BrickPaletteBuckets bucket) const { return !updating && bucket == currentBucket; }
    Brick* FindKey(const String& key, BrickPaletteBuckets bucket) const;
    // A brick's design; then for each part its design, its number of faces and each face's material and decoration.
    using Look = std::u32string;
    RefPointer<Brick> FindOrAddLook(const Look& look, const BrickDatabase& database);
    // The end when it isn't there.
    LibraryGroup* FindLibraryGroup(const StorageScene2& model);

    QMZBrands brand;
    BrickPaletteBuckets currentBucket;
    Bucket buckets[BucketCount];
    // What FindOrAddBrick has answered since the current bucket last changed.
    std::unordered_map<Look, RefPointer<Brick>> entryByLook;
    BasicArray<LibraryGroup> libraryGroups;
    bool updating = false;
    BasicArray<unsigned> serviceFees;
};

class BrickPaletteObserver : public Observer<BrickPalette, BrickPaletteObserver> {
public:
    // Of the current bucket.
    virtual void OnBagAdded(const BrickPalette::Bag&) {}
    virtual void OnLibraryGroupAdded(StorageScene2&) {}
    virtual void OnLibraryGroupRemoved(StorageScene2&) {}
    // Added to the current bucket, or found there already and perhaps changed.
    virtual void OnBrickAdded(const BrickPalette::Brick&) {}
    // Anything may be different: ask the palette anew.
    virtual void OnPaletteChanged() {}
};
}
