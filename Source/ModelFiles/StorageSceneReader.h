#pragma once
#include "Foundation/Containers.h"
#include "ModelFiles/ModelLoader.h"
#include "ModelFiles/StorageScene.h"
#include "Settings/ElementHandlerStack.h"
#include "Settings/XMLAttributeReaders.h"

namespace PLOQ {
// Reads documents of version 4.0 as they stream by. Those of versions 3.0 and 2.0 have part of the same grammar; their
// differences hang on `version` and on PlacePart. Elements may only name what stands before them. Errors go to the
// loader, and reading goes on after each.
class StorageSceneReader {
public:
    StorageSceneReader(ModelLoader& errorTaker, StorageScene& filled, unsigned loadFlags, unsigned majorVersion);
    virtual ~StorageSceneReader() = default;

    // True when the whole document was read without an error.
    bool Read(const AString& text);

protected:
    // What a file says when it says nothing, and also what it gets for a number that doesn't fit.
    static constexpr unsigned Absent = ~0u;
    struct PartNumbers {
        unsigned refID = Absent, flexRefID = Absent, controlPoint = Absent, assemblyRefID = Absent, assemblyID = 0;
    };

    // Puts a part that has passed its checks into the current group. Answers the part that the element's surfaces
    // belong to, or null when they are to be skipped.
    virtual StorageScene::Part* PlacePart(const RefPointer<StorageScene::Part>& part, const PartNumbers& numbers);
    StorageScene::Rigid& GetGroup() { return *scene.models.Back().rigids.Back(); }

    ModelLoader& loader;
    StorageScene& scene;

private:
    using Levels = ElementHandlerStack<StorageSceneReader>;

    void StartDocument(const char* name, const char** attributes);
    void StartInRoot(const char* name, const char** attributes);
    void StartInMetas(const char* name, const char** attributes);
    void StartInMeta(const char* name, const char** attributes);
    void TextInMeta(const char* text, int length);
    void EndMeta();
    void StartInCameras(const char* name, const char** attributes);
    void StartInScene(const char* name, const char** attributes);
    void StartInModel(const char* name, const char** attributes);
    void StartInJoint(const char* name, const char** attributes);
    void EndJoint();
    void StartInGroup(const char* name, const char** attributes);
    void StartInPart(const char* name, const char** attributes);
    void StartInInstructions(const char* name, const char** attributes);
    void StartInInstruction(const char* name, const char** attributes);
    void StartInStep(const char* name, const char** attributes);
    void EndStep();

    void ReadScene(const char** attributes);
    void ReadCamera(const char** attributes);
    void ReadGroup(const char** attributes);
    void ReadJoint(const char** attributes);
    void ReadGroupRef(const char** attributes);
    void ReadPart(const char** attributes);
    void ReadStep(const char** attributes, BasicArray<RefPointer<StorageScene::BIStep>>& steps);
    void ReadPartRef(const char** attributes);
    // The camera of a set of instructions or a step; null, and an error unless they are forgiven, when there is none.
    StorageScene2::Camera* FindInstructionCamera(unsigned refID);

    // Each answers false, with an error, when the part can't be kept.
    bool CheckPart(const StorageScene::Part& part, const PartNumbers& numbers);
    bool JoinFlex(StorageScene::Part& part, const PartNumbers& numbers);
    void JoinAssembly(StorageScene::Part& part, const PartNumbers& numbers);
    void CorrectPart(StorageScene::Part& part) const;
    // With an error for each. Afterwards the flexible elements of the scene have all their control points.
    void LeaveOutBrokenFlexes();

    const unsigned flags;
    const unsigned version;
    Levels levels;
    bool rootSeen = false;
    Version brickSetVersion;
    AString metaText;
    bool metaTextEnded = false;
    StorageScene::Part* part = nullptr;
    BasicArray<StorageScene::BIStep*> steps;
    BasicMap<unsigned, StorageScene2::Camera*> camerasByRefID;
    BasicMap<unsigned, StorageScene::Rigid*> groupsByRefID;
    BasicMap<unsigned, StorageScene::Part*> partsByRefID;
    BasicMap<unsigned, StorageScene::Assembly*> assembliesByRefID;
    BasicMap<unsigned, StorageScene::Flex*> flexesByRefID;
    BasicArray<StorageScene::Flex*> flexes;
    // Control points of all flexible elements together. Each must be a part in the end, and a text has room for so
    // many.
    unsigned slotCount = 0, mostSlots = 0;
};
}
