#pragma once
#include "Catalogue/MaterialManual.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/Version.h"
#include "ModelFiles/KnownDesigns.h"
#include "ModelFiles/StorageScene2.h"
#include "Storage/Path.h"

namespace PLOQ {
class BrickGeometry;
class Primitive;

// The catalogue of every design that the program can place, over one folder or archive:
//
//     RefPointer<BrickDatabase> database(new BrickDatabase(folder));   // knows its version and the materials
//     if (database->LoadPrimitives(BrickDatabase::KeepDirectories, true))
//         database->GetPrimitive(1001);
//
// After LoadPrimitives nothing in it changes, and any thread may ask. A file that can't be read costs that design
// alone, and the trace tells which it was.
class BrickDatabase : public KnownDesigns {
public:
    static constexpr float DefaultCameraLatitude = -0.800467f;
    static constexpr float DefaultCameraLongitude = Pi - 2.37593f;

    // Tells identical parts of an assembly apart: of the candidates from `partIndex` on, the one whose point `offset`
    // meets the point `relativeToOffset` of the anchor belongs at `partIndex`.
    struct AssemblyPartMapping {
        unsigned relativeToIndex = 0;
        Vector3 relativeToOffset;
        unsigned partIndex = 0;
        unsigned candidateCount = 0;
        Vector3 offset;
    };
    // What the catalogue offers: one part, or several that belong together.
    struct Brick {
        unsigned designID = 0;
        BasicArray<Part> parts;
        Matrix3D defaultOrientation;
        // From where it is best looked at, in radians.
        float cameraLatitude = DefaultCameraLatitude, cameraLongitude = DefaultCameraLongitude;
        // "designname", "designname_" and a language, "aliases", "maingroupid", ...
        BasicMap<String, String> attributes;
        BasicArray<AssemblyPartMapping> partMappings;

        // In the user's language, if there is one.
        String GetDesignName() const;
    };
    // Which decorations fit which surface: (design, surface) to decoration.
    using DecorationMapping = BasicMultimap<Pair<unsigned, unsigned>, unsigned>;

    class LoadXMLOperation;

    explicit BrickDatabase(Directory& root);
    ~BrickDatabase() override;

    // Without its folders the database answers for designs, but has neither meshes nor decorations.
    enum Directories { KeepDirectories, ReleaseDirectories };
    // False when the folder has no designs at all.
    [[nodiscard]] bool LoadPrimitives(Directories directories, bool loadAssemblies);

    const Version& GetVersion() const { return version; }

    // Null for a design that doesn't exist. Neither looks at aliases.
    const Brick* GetBrick(unsigned designID) const;
    const Primitive* GetPrimitive(unsigned designID) const;
    const BasicArray<Part>* GetPartsOf(unsigned designID) const override;
    BasicArray<Matrix3D> GetFlexibleBonesOf(unsigned designID) const override;
    String GetDesignName(unsigned designID) const;
    // All that are offered, in ascending order.
    void GetDesignIDs(BasicArray<unsigned>& designIDs) const;
    // The design that a number stands for today, or 0.
    unsigned LookupAlias(unsigned designID) const;

    // Adapts the bricks of a model that was read from a file: today's numbers, as many materials as there are surfaces,
    // and the parts of an assembly in the catalogue's order. What doesn't fit the catalogue stays as it is.
    void ResolveModelBricks(StorageScene2& model) const;
    bool ResolveModelBrick(StorageScene2::Brick& brick) const;

    const MaterialManual& GetMaterials() const { return *materials; }
    bool GetMaterialColors(unsigned material, MaterialColors& colors) const {
        return materials->GetMaterialColors(material, colors);
    }
    bool GetMaterialType(unsigned material, MaterialManual::MaterialType& type) const {
        return materials->GetMaterialType(material, type);
    }
    bool HasMaterial(unsigned material) const { return materials->HasMaterial(material); }
    bool IsMaterialTransparent(unsigned material) const { return materials->IsTransparent(material); }
    bool IsMaterialRetired(unsigned material) const { return materials->IsRetired(material); }

    bool HasDecoration(unsigned decoration) const { return decorationFiles.Contains(decoration); }
    // Of its image. False when there is none.
    bool GetDecorationPath(unsigned decoration, Path& path) const;
    // Whether the design has such a surface.
    bool HasDecorationFace(unsigned designID, unsigned face) const;
    const DecorationMapping& GetDecorationMapping() const { return decorationMapping; }

    // A mesh as it is in its file, or null. The body is face 0, and decorated surfaces count from 1. Callers keep what
    // they read.
    RefPointer<BrickGeometry> QueryMaterialGeometry(const Primitive& primitive, unsigned levelOfDetail) const;
    RefPointer<BrickGeometry> QueryDecorationFaceGeometry(const Primitive& primitive, unsigned face,
                                                          unsigned levelOfDetail) const;

private:
    using Operations = BasicArray<RefPointer<LoadXMLOperation>>;

    void ReadVersion();
    Operations ReadPrimitives();
    void RegisterAliases(unsigned designID, const BasicMap<String, String>& attributes);

    // `partDesigns` receives the designs that now are parts of an assembly.
    void LoadAssemblies(const String& folder, BasicSet<unsigned>& partDesigns);
    void LoadAssembly(File& file, BasicSet<unsigned>& partDesigns);
    void LoadDecorations();
    RefPointer<BrickGeometry> ReadGeometry(unsigned levelOfDetail, const String& name) const;

    BasicMap<unsigned, Brick> bricks;
    RefPointer<MaterialManual> materials;
    BasicMap<unsigned, String> decorationFiles;
    // The second is null before the designs are loaded, the third without decorations.
    RefPointer<Directory> rootDirectory, primitivesDirectory, decorationsDirectory;
    Version version;
    DecorationMapping decorationMapping;
    BasicMap<unsigned, unsigned> aliases;
    BasicMap<unsigned, RefPointer<Primitive>> primitives;
};
}
