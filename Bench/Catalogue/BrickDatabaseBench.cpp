/*
 * Compares loading a catalogue of 2,000 designs with merely parsing the same files with expat. The
 * designs are written to a folder in memory first, so no disk takes part in either time. Both
 * sides read the files anew in each round, and the result is the ratio of their times, which
 * depends less on the machine than milliseconds would.
 */
#include "Catalogue/BrickDatabase.h"
#include "Foundation/OperationQueue.h"
#include "Storage/RootDirectory.h"
#include "Storage/WholeFile.h"
#include "Support/ExpatAlone.h"
#include "Support/Figure.h"
#include <stdexcept>

using namespace PLOQ;

// The text of one design, which is written unchanged under each of the 2,000 numbers. The number
// is only in the file's name.
static const char* const Design = R"(<?xml version="1.0" encoding="UTF-8"?>
<PLOQPrimitive versionMajor="1" versionMinor="0">
  <Annotations>
    <Annotation designname="Brick 2 x 4"/>
    <Annotation designname_de="Stein 2 x 4"/>
    <Annotation maingroupid="201"/>
  </Annotations>
  <GeometryBounding><AABB minX="-0.4" minY="0" minZ="-0.4" maxX="2.8" maxY="1.12" maxZ="1.2"/></GeometryBounding>
  <Bounding><AABB minX="-0.4" minY="0" minZ="-0.4" maxX="2.8" maxY="0.96" maxZ="1.2"/></Bounding>
  <Collision>
    <Box sX="1.59" sY="0.08" sZ="0.79" tx="1.2" ty="0.87" tz="0.4"/><Box sX="1.59" sY="0.39" sZ="0.06" tx="1.2" ty="0.4" tz="-0.33"/>
    <Box sX="1.59" sY="0.39" sZ="0.06" tx="1.2" ty="0.4" tz="1.13"/><Box sX="0.06" sY="0.39" sZ="0.79" tx="-0.33" ty="0.4" tz="0.4"/>
    <Box sX="0.06" sY="0.39" sZ="0.79" tx="2.73" ty="0.4" tz="0.4"/>
  </Collision>
  <Connectivity>
    <Simple2DField type="3" width="8" height="4" angle="0" ax="0" ay="1" az="0" tx="-0.4" ty="0.96" tz="-0.4"/>
    <Custom2DField type="22" width="8" height="4" angle="0" ax="0" ay="1" az="0" tx="-0.4" ty="0" tz="-0.4">
      17:4,17:4,17:4,17:4,17:4,17:4,17:4,17:4,17:4,
      17:4,14:1,15:1,14:1,15:1,14:1,15:1,14:1,17:4,
      17:4,15:1,13:4,15:1,13:4,15:1,13:4,15:1,17:4,
      17:4,14:1,15:1,14:1,15:1,14:1,15:1,14:1,17:4,
      17:4,17:4,17:4,17:4,17:4,17:4,17:4,17:4,17:4
    </Custom2DField>
  </Connectivity>
  <PhysicsAttributes inertiaTensor="1,0,0,0,1,0,0,0,1" centerOfMass="1.2,0.48,0.4" mass="2.3" frictionType="1"/>
  <Decoration faces="1" subMaterialRedirectLookupTable="0"/>
  <DefaultCamera lat="-0.8" lon="0.766"/>
</PLOQPrimitive>
)";

// Parses one file on a thread of the queue. It owns its text, so that this is still there when its
// turn comes after the loop that read it has moved on.
class PlainParse : public Operation {
public:
    AString text;

protected:
    void Run() override { Bench::ParseWithExpatAlone({text.Data(), text.Length()}); }
};

FIGURE("Loading 2,000 designs, against expat alone with as many threads", AtMost(1.5)) {
    if (!RegisterStorageFactories())
        throw std::runtime_error("there is no storage");
    const RefPointer<Directory> folder = RootDirectory::Get()->OpenDirectory("memory/catalogue", IfMissing::Create);
    // From Primitives/1001.xml to Primitives/3000.xml, both ends included, which makes 2,000
    // files.
    for (unsigned design = 1001; design <= 3000; ++design) {
        String name("Primitives/");
        name.AppendUInt(design);
        const RefPointer<File> file = folder->OpenFile(name + ".xml", FileAccess::Alone, IfMissing::Create);
        if (!file || !file->Write(StrLen(Design), Design))
            throw std::runtime_error("the designs can't be written");
    }
    const RefPointer<Directory> designs = folder->OpenDirectory("Primitives");
    // Kept outside the functions below, so that letting go of the database is a step of its own,
    // apart from the loading.
    RefPointer<BrickDatabase> database;
    return Bench::TimeRatio(
        [&] {
            database = new BrickDatabase(*folder);
            // Design 3000 is the last one that was written. Asking for it shows that the loading
            // has come that far.
            if (!database->LoadPrimitives(BrickDatabase::KeepDirectories, false) || !database->GetPrimitive(3000))
                throw std::runtime_error("the designs can't be loaded");
        },
        [&] { database = nullptr; },
        [&] {
            OperationQueue queue;
            // The files are read one after the other on this thread, and only the parsing is
            // handed to the queue.
            for (designs->BeginFiles(); !designs->AtEndOfFiles(); designs->NextFile()) {
                const RefPointer<PlainParse> parse(new PlainParse);
                if (!ReadWholeFile(*designs->OpenCurrentFile(FileAccess::Reading), parse->text))
                    throw std::runtime_error("a design can't be read");
                queue.Add(*parse);
            }
            designs->EndFiles();
            // Without this the function could end while files are still waiting to be parsed, and
            // the comparison would be too short.
            queue.Wait();
        });
}
