/*
 * Loads a small sample catalogue from memory and checks what the database answers about it, then
 * adds damaged files or model bricks and checks what it refuses. The later tests go through
 * ReadDesign, which puts one piece of XML into a design file and hands back the primitive that was
 * read, or null. Several expected values come from the sample catalogue: 1001 is a single brick
 * and 2001 an assembly of one 1301 and two 1302.
 */
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/Primitive.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "SampleCatalogue.h"
#include "Support/IsNear.h"

using namespace PLOQ;

TEST(BrickDatabase, AnswersDesignsMaterialsAndDecorations) {
    SampleCatalogue catalogue;
    const auto database = catalogue.Load();
    EXPECT_EQ(database->GetVersion(), (Version{1, 2, 3, 4}));
    BasicArray<unsigned> designs;
    database->GetDesignIDs(designs);
    EXPECT_EQ(designs, BasicArray<unsigned>({1001, 2001}));
    // Old numbers lead to the present design, and 0 means that there is no such alias.
    EXPECT_EQ(database->LookupAlias(78), 1001u);
    EXPECT_EQ(database->LookupAlias(79), 2001u);
    EXPECT_EQ(database->LookupAlias(80), 0u);
    // GetBrick doesn't follow aliases: 78 stands for 1001, but the caller has to ask LookupAlias
    // first.
    EXPECT_EQ(database->GetBrick(78), nullptr);
    // A part of an assembly can be had as a primitive, although the list of designs above leaves
    // it out.
    EXPECT_NE(database->GetPrimitive(1302), nullptr);
    EXPECT_EQ(database->GetDesignName(1001), "Brick");
    EXPECT_EQ(database->GetDesignName(5), "");
    EXPECT_EQ(database->GetPrimitive(1001)->subMaterialRedirectLookupTable, BasicArray<unsigned>({0, 1}));

    MaterialColors colors;
    MaterialManual::MaterialType type;
    EXPECT_TRUE(database->GetMaterialColors(1, colors));
    EXPECT_EQ(colors.diffuse, Color(1, 0, 0, 1));
    EXPECT_TRUE(database->GetMaterialType(21, type));
    EXPECT_EQ(type, MaterialManual::ShinySteel);
    EXPECT_TRUE(database->IsMaterialTransparent(26));
    EXPECT_FALSE(database->IsMaterialRetired(5));

    EXPECT_TRUE(database->HasDecoration(501));
    EXPECT_FALSE(database->HasDecoration(502));
    EXPECT_EQ(database->GetDecorationMapping().Size(), 1u);
    EXPECT_TRUE(database->HasDecorationFace(1001, 1));
    EXPECT_FALSE(database->HasDecorationFace(1001, 2));
}

// Each file here is wrong in its own way: an element in the wrong place, a name without a number,
// XML that breaks off, a foreign root, an assembly without bricks, a part without a bone. Load has
// to pass over them and still bring 1001.
TEST(BrickDatabase, DamagedFilesCostOnlyThemselves) {
    SampleCatalogue catalogue;
    catalogue.AddDesign("1002.xml", "<Collision><Hinge/></Collision>");
    catalogue.AddDesign("notes.xml", "");
    catalogue.folder.Write("Primitives/1003.xml", "<PLOQPrimitive versionMajor='1'><Bounding>");
    catalogue.folder.Write("Primitives/1004.xml", "<House/>");
    catalogue.folder.Write("Assemblies/2002.qbfml", "<QBFML versionMajor='5'/>");
    // A part that lies nowhere.
    catalogue.folder.Write("Assemblies/2003.qbfml",
                           "<QBFML versionMajor='5'><Bricks><Brick refID='0' designID='2003'>"
                           "<Part refID='0' designID='1301' materials='1'/></Brick></Bricks></QBFML>");
    const auto database = catalogue.Load();
    for (const unsigned design : {0u, 1002u, 1003u, 1004u, 2002u, 2003u})
        EXPECT_EQ(database->GetBrick(design), nullptr) << design;
    EXPECT_NE(database->GetBrick(1001), nullptr);
}

TEST(BrickDatabase, RefusesFoldersWithoutDesigns) {
    MemoryFolder folder;
    // Nothing has been loaded when the materials are asked for below, so the answers can't come
    // from a file.
    const RefPointer<BrickDatabase> database(new BrickDatabase(folder.Get()));
    EXPECT_FALSE(database->LoadPrimitives(BrickDatabase::KeepDirectories, true));
    EXPECT_TRUE(database->HasMaterial(26)); // the built-in table
    EXPECT_FALSE(database->HasMaterial(214));
}

TEST(BrickDatabase, BringsModelBricksIntoItsOwnOrder) {
    SampleCatalogue catalogue;
    const auto database = catalogue.Load();
    // The same assembly turned and moved, its parts in another order and an old number.
    Matrix3D placement;
    placement.SetRotationAboutY(1);
    placement.SetPosition({5, 6, 7});
    // 79 is the old number of 2001, which ResolveModelBrick has to replace as well.
    StorageScene2::Brick brick(79);
    const struct {
        unsigned designID;
        float x;
    } parts[] = {{1302, -1}, {1302, 1}, {1301, 0}};
    for (const auto& p : parts) {
        const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(p.designID));
        const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
        bone->transformation.SetPosition({p.x, 0, 0});
        // The placement stands on the left, so the part's offset is turned and moved with the
        // whole assembly. The parts keep their places relative to each other, and by these they
        // can still be recognized.
        bone->transformation = placement * bone->transformation;
        part->bones.PushBack(bone);
        brick.parts.PushBack(part);
    }
    ASSERT_TRUE(database->ResolveModelBrick(brick));
    EXPECT_EQ(brick.designID, 2001u);
    // The model began with a 1302, the catalogue begins with 1301. The two 1302 share their
    // number, so only their places tell them apart: the one at x = 1 has to come before the one at
    // x = -1.
    EXPECT_EQ(brick.parts[0]->designID, 1301u);
    // The parts were made without materials, so this one was filled in while resolving.
    EXPECT_EQ(brick.parts[0]->materials.Size(), 1u);
    EXPECT_TRUE(IsNear(brick.parts[1]->bones[0]->transformation.GetPosition(), placement.TransformPoint({1, 0, 0})));

    // Without a bone a part has no place that could be compared, so the brick is refused although
    // its numbers fit.
    brick.parts[2]->bones.Clear();
    EXPECT_FALSE(database->ResolveModelBrick(brick));
    StorageScene2::Brick unknown(5);
    EXPECT_FALSE(database->ResolveModelBrick(unknown));
}

// Reads one design and answers it, or null when the catalogue refused it.
static RefPointer<const Primitive> ReadDesign(const char* content) {
    SampleCatalogue catalogue;
    catalogue.AddDesign("1100.xml", content);
    // The database is a temporary that lives to the end of this statement. The reference is taken
    // before that and keeps the primitive for the caller.
    return RefPointer<const Primitive>(catalogue.Load()->GetPrimitive(1100));
}

TEST(LoadXMLOperation, ReadsEveryElement) {
    const auto primitive = ReadDesign(R"(
      <GeometryBounding><AABB minX="-1" maxY="2"/></GeometryBounding>
      <Bounding><AABB maxX="3"/></Bounding>
      <Collision><Box sX="1" sY="2" sZ="3" tx="4"/><Sphere radius="5"/><Capsule length="6" radius="7"/></Collision>
      <Connectivity>
        <Custom2DField type="23" width="1" height="1" ty="0.96">29:0,0:4,
          3:1:4:1, 3:1
        </Custom2DField>
        <Axel type="4" length="0.8"/><Hinge type="2" LimMin="-1" LimMax="1"/><Slider type="0" length="1"/>
        <Rail type="0" length="1"/><Fixed type="2" axes="1"/><Ball type="999000" flexAttributes="-90,90,45"/>
      </Connectivity>
      <PhysicsAttributes inertiaTensor="1,2,3,4,5,6,7,8,9" centerOfMass="1,2,3" mass="0.5" frictionType="1"/>
      <Decoration faces="3" subMaterialRedirectLookupTable="0,0"/>
      <Paths><Path type="1" points="2">0,0,0,1,2,3,</Path></Paths>
      <Unknown><Thing/></Unknown>)");
    ASSERT_TRUE(primitive);
    ASSERT_EQ(primitive->bones.Size(), 1u);
    const Primitive::Bone& bone = primitive->bones[0];
    // Sides that the file leaves out count as 0, so maxY="2" alone gives 0, 2, 0.
    EXPECT_TRUE(IsNear(primitive->geometryBounds.maximum, {0, 2, 0}));
    EXPECT_TRUE(IsNear(bone.bounds.maximum, {3, 0, 0}));
    ASSERT_EQ(bone.collisionVolumes.Size(), 3u);
    EXPECT_EQ(bone.collisionVolumes[2].kind, Primitive::CollisionVolume::Capsule);
    // A capsule keeps its length first and its radius second.
    EXPECT_EQ(bone.collisionVolumes[2].sizes[1], 7);
    ASSERT_EQ(bone.connectionFields.Size(), 7u);
    // A field of width 1 and height 1 has 2 x 2 cells, counted along the rows, so cell 2 is the
    // first of the second row: 3:1:4:1.
    EXPECT_EQ(dynamic_cast<ConnectionFieldPlanar&>(*bone.connectionFields[0]).GetCells()[2].group, 1);
    // Each row of three numbers takes four places in the matrix, so the fourth number, which
    // begins the second row, lies at index 4.
    EXPECT_EQ(bone.inertiaTensor.m[4], 4);
    // The design has three faces but its table only two entries. The missing third one leads to
    // itself: 0, 0 becomes 0, 0, 2.
    EXPECT_EQ(primitive->subMaterialRedirectLookupTable, BasicArray<unsigned>({0, 0, 2}));
    // Two points need six numbers, and the last one has its comma too. Without that comma the path
    // is refused, as the last test shows.
    EXPECT_TRUE(IsNear(primitive->paths[0].points[1], {1, 2, 3}));
}

TEST(LoadXMLOperation, FlexibleBallsBendAsTheFileSays) {
    const auto primitive = ReadDesign(R"(<Connectivity><Ball type="999000" flexAttributes="-90,90,45"/>
        <Ball type="999001"/><Ball type="-2" flexAttributes="-90,90,45"/><Ball type="-1"/></Connectivity>)");
    ASSERT_TRUE(primitive);
    const BasicArray<RefPointer<ConnectionField>>& fields = primitive->bones[0].connectionFields;
    // The balls stand in pairs, 0 with 1 and 2 with 3, and the first of each pair carries the
    // attributes. They are written in degrees and come out in radians: -90 becomes -Pi / 2, and 45
    // becomes Pi / 4.
    for (const unsigned ball : {0, 2}) {
        ConnectionField::Attributes joint;
        fields[ball]->Connect(*fields[ball + 1], {}, joint);
        EXPECT_FLOAT_EQ(joint.lowerAngularBound, -Pi / 2) << fields[ball]->GetSubtype();
        EXPECT_FLOAT_EQ(joint.coneAngle, Pi / 4) << fields[ball]->GetSubtype();
    }
}

TEST(LoadXMLOperation, ReadsBones) {
    const auto primitive =
        ReadDesign("<Flex><Bone boneId='1' tx='2' flexCheckConnection='0,1,2'><Bounding><AABB maxX='1'/>"
                   "</Bounding></Bone></Flex>");
    ASSERT_TRUE(primitive);
    // The file names only bone 1, but bones are found by their number, so there has to be a bone 0
    // as well.
    ASSERT_EQ(primitive->bones.Size(), 2u);
    EXPECT_EQ(primitive->bones[1].flexCheckConnection[2], 2);
    EXPECT_TRUE(IsNear(primitive->bones[1].bounds.maximum, {1, 0, 0}));
    // The inverse leads back from the bone to the brick: tx = 2 becomes -2.
    EXPECT_TRUE(IsNear(primitive->inverseBoneTransforms[1].GetPosition(), {-2, 0, 0}));
}

// Each content goes into a design of its own, so a failure names the one that slipped through.
// Some are wrong by a single count: two table entries for one face, three cells where width 1 and
// height 1 need 2 x 2 = 4, six numbers of a path without the last comma, two coordinates for a
// centre. Others ask for huge or negative sizes, which have to be refused and not allocated:
// 100000 x 100000 cells, 2000000000 points, bone 1000000.
TEST(LoadXMLOperation, RefusesWhatIsWrongOrTooLarge) {
    for (const char* content : {
             "<Box/>",
             "<Decoration faces='1' subMaterialRedirectLookupTable='0,0'/>",
             "<Decoration faces='4000000000'/>",
             "<Connectivity><Simple2DField type='3' width='-2' height='2'/></Connectivity>",
             "<Connectivity><Simple2DField type='3' width='100000' height='100000'/></Connectivity>",
             "<Connectivity><Simple2DField type='3' width='1024' height='1024'/>"
             "<Simple2DField type='3' width='1024' height='1024'/><Simple2DField type='3' width='1024' height='1024'/>"
             "<Simple2DField type='3' width='1024' height='1024'/></Connectivity>",
             "<Connectivity><Simple2DField type='16' width='1' height='1'/></Connectivity>",
             "<Connectivity><Custom2DField type='23' width='1' height='1'>3:1,3:1,3:1</Custom2DField></Connectivity>",
             "<Connectivity><Custom2DField type='23' width='1' height='1'><Hinge/></Custom2DField></Connectivity>",
             "<Flex><Bone boneId='-1'/></Flex>",
             "<Flex><Bone boneId='1000000'/></Flex>",
             "<Paths><Path type='1' points='2000000000'></Path></Paths>",
             "<Paths><Path type='1' points='2'>0,0,0,1,2,3</Path></Paths>",
             "<PhysicsAttributes centerOfMass='1,2'/>",
         })
        EXPECT_FALSE(ReadDesign(content)) << content;
}
