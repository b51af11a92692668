/*
 * Builds a small brick catalogue in a MemoryFolder, for tests that need a loaded BrickDatabase.
 * The constructor writes the XML, decoration and assembly files, AddDesign puts further primitives
 * into the same folder, and Load makes a database over that folder and reads it. Designs that a
 * test wants to have loaded must be added before Load. Calling Load again gives a separate
 * database over the same folder.
 */
#pragma once
#include "Catalogue/BrickDatabase.h"
#include "Support/MemoryFolder.h"

namespace PLOQ {
// A catalogue of a few designs, in the words of its files: a 1 x 1 brick with two surfaces, a wheel and an axle, and
// the assembly of an axle with two wheels.
class SampleCatalogue {
public:
    SampleCatalogue() {
        folder.Write("info.xml", "<Info><Bricks version='1.2.3.4'/></Info>");
        // The last material has no MatID, so the list also holds an entry without a number to find
        // it by.
        folder.Write("Materials.xml",
                     "<M><Material MatID='1' Red='255'/><Material MatID='21' MaterialType='shinySteel'/>"
                     "<Material MatID='26' Alpha='150'/><Material Red='3'/></M>");
        AddDesign(
            "1001 brick.xml",
            "<Annotations><Annotation designname='Brick' designname_de='Stein' aliases='77,78' maingroupid='201'/>"
            "</Annotations><Bounding><AABB minX='-0.4' minY='0' minZ='-0.4' maxX='0.4' maxY='0.96' maxZ='0.4'/>"
            "</Bounding><Decoration faces='2'/>");
        AddDesign("1301.xml", "<Annotations><Annotation designname='Axle'/></Annotations>");
        AddDesign("1302.xml", "<Annotations><Annotation maingroupid='203'/></Annotations>");
        // The axle, Part 1, has no t, and the wheels stand at -1 and 1 beside it. The PartMaps run
        // the other way round than the Parts: offset 1 comes first and belongs to Part 2.
        folder.Write("Assemblies/2001.qbfml", R"(<QBFML versionMajor="5" versionMinor="0">
          <Meta><Annotation designname="Wheels" aliases="79"/>
            <PartMap part="1302" relativeTo="1301" atIndex="0" relativeToOffset="1,0,0" offset="0,0,0"/>
            <PartMap part="1302" relativeTo="1301" atIndex="0" relativeToOffset="-1,0,0" offset="0,0,0"/></Meta>
          <Bricks><Brick refID="0" designID="2001">
            <Part refID="0" designID="1302" materials="26"><Bone refID="0" t="-1,0,0"/></Part>
            <Part refID="1" designID="1301" materials="21"><Bone refID="1"/></Part>
            <Part refID="2" designID="1302" materials="26"><Bone refID="2" t="1,0,0"/></Part>
          </Brick></Bricks></QBFML>)");
        folder.Write("Decorations/501 face.png", "");
        folder.Write("Decorations/sketch.png", ""); // no decoration: it has no number
        // All three map to the same surface, but only 501 has an image in Decorations.
        folder.Write("DecorationMapping.xml", "<D><Mapping decorationID='0' designID='1001' surfaceID='1'/><Mapping "
                                              "decorationID='501' designID='1001' surfaceID='1'/>"
                                              "<Mapping decorationID='502' designID='1001' surfaceID='1'/></D>");
    }

    // The root element is added here, so `content` must be its children and not a whole document.
    void AddDesign(const char* file, const char* content) {
        folder.Write(String("Primitives/") + file,
                     AString("<PLOQPrimitive versionMajor='1' versionMinor='0'>") + content + "</PLOQPrimitive>");
    }
    RefPointer<BrickDatabase> Load() {
        RefPointer<BrickDatabase> database(new BrickDatabase(folder.Get()));
        // A failed load is reported but doesn't end the call: the test still gets the database.
        EXPECT_TRUE(database->LoadPrimitives(BrickDatabase::KeepDirectories, true));
        return database;
    }

    MemoryFolder folder;
};
}
