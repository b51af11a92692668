#pragma once
#include "ModelFiles/ModelSaver.h"
#include "ModelFiles/QBFMLText.h"

namespace PLOQ {
// Writes the current format, which ModelLoaderQBFML5 reads. Records are numbered in the order in which they are
// written; references to something that the model doesn't hold are left out.
class ModelSaverQBFML5 : public ModelSaver {
public:
    [[nodiscard]] bool Save(const Path& path, const StorageScene2& model) override;
    // The document as it stands in the file. False when the model is nested more deeply than any reader allows.
    [[nodiscard]] bool MakeText(const StorageScene2& model, AString& document);

private:
    using Events = BasicArray<RefPointer<StorageScene2::BIEvent>>;

    void WriteCameras(const StorageScene2& model, QBFMLText& text);
    void WriteBehaviors(const BasicArray<StorageScene2::Behavior>& behaviors, unsigned indentation, QBFMLText& text);
    void WriteBricks(const StorageScene2& model, QBFMLText& text);
    void WriteBrick(const StorageScene2::Brick& brick, QBFMLText& text);
    void WritePart(const StorageScene2::Part& part, QBFMLText& text);
    void WriteRigidSystems(const StorageScene2& model, QBFMLText& text);
    void WriteJoint(const StorageScene2::Joint& joint, QBFMLText& text);
    void WriteGroupSystems(const StorageScene2& model, QBFMLText& text);
    void WriteGroup(const StorageScene2::Group& group, unsigned indentation, QBFMLText& text);
    void WriteBuildingInstructions(const StorageScene2& model, QBFMLText& text);
    void WriteEvents(const Events& events, bool inStep, unsigned indentation, QBFMLText& text);

    RecordNumbers<StorageScene2::Camera> cameras;
    RecordNumbers<StorageScene2::Brick> bricks;
    RecordNumbers<StorageScene2::Part> parts;
    RecordNumbers<StorageScene2::Bone> bones;
    RecordNumbers<StorageScene2::Rigid> rigids;
    bool tooDeep = false;
};
}
