#pragma once
#include "Foundation/Containers.h"
#include "ModelFiles/ModelLoader.h"

namespace PLOQ {
class KnownDesigns;
class XMLDOMNodeAString;

// Reads the current format, an XML document of version 5.0. Numbers in the file name records of one kind each and may
// only name what the file has defined before: cameras, then bricks with their parts and bones, then the rest.
class ModelLoaderQBFML5 : public ModelLoader {
public:
    // With a database, parts of flexible designs that were saved as one piece get all their bones. It may be null.
    explicit ModelLoaderQBFML5(const KnownDesigns* catalogue);
    ~ModelLoaderQBFML5() override;

    bool Load(const AString& text, StorageScene2& model, unsigned flags) override;

private:
    class Tester;
    using Element = XMLDOMNodeAString;
    template <class Record> using Numbered = BasicMap<unsigned, Record*>;

    bool CheckRoot(const Element& root);
    // Each answers whether everything in it could be read.
    void ReadMetas(const Element& root, StorageScene2& model);
    bool ReadCameras(const Element& root, StorageScene2& model);
    bool ReadCamera(const Element& element, StorageScene2& model);
    bool ReadBehaviors(const Element& parent, BasicArray<StorageScene2::Behavior>& behaviors);
    bool ReadBricks(const Element& root, StorageScene2& model);
    bool ReadBrick(const Element& element, StorageScene2& model);
    bool ReadPart(const Element& element, StorageScene2::Brick& brick);
    bool ReadBone(const Element& element, StorageScene2::Part& part);
    bool ReadGroupSystems(const Element& root, StorageScene2& model);
    bool ReadGroup(const Element& element, BasicArray<RefPointer<StorageScene2::Group>>& groups);
    bool ReadRigidSystems(const Element& root, StorageScene2& model, unsigned flags);
    bool ReadRigid(const Element& element, StorageScene2::RigidSystem& system);
    bool ReadJoint(const Element& element, StorageScene2::RigidSystem& system);
    bool ReadBuildingInstructions(const Element& root, StorageScene2& model);
    bool ReadEvent(const Element& element, bool inStep, BasicArray<RefPointer<StorageScene2::BIEvent>>& events);
    bool ReadStep(const Element& element, BasicArray<RefPointer<StorageScene2::BIEvent>>& events);
    bool ReadCameraEvent(const Element& element, BasicArray<RefPointer<StorageScene2::BIEvent>>& events);
    bool ReadPartEvent(const Element& element, BasicArray<RefPointer<StorageScene2::BIEvent>>& events);

    // Old files name old designs and place them as they were drawn then.
    void CorrectPlacement(StorageScene2::Part& part) const;
    void SplitIntoBones(StorageScene2::Part& part) const;

    RefPointer<const KnownDesigns> database;
    Version brickSetVersion;
    Numbered<StorageScene2::Camera> cameras;
    Numbered<StorageScene2::Brick> bricks;
    Numbered<StorageScene2::Part> parts;
    Numbered<StorageScene2::Bone> bones;
    Numbered<StorageScene2::Rigid> rigids;
};
}
