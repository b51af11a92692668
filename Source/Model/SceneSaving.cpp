/*
 * Turns a scene into the records of a storage model: bricks with parts and bones, rigid systems
 * with joints, and groups. SceneSaveMap leads from each part, element and brick to its record, and
 * stays with the caller afterwards. The elements have to be saved first, because assemblies and
 * groups only look up records that were made for them. A normal save writes all of this; a rescue
 * collects the elements from the bricks instead and writes no rigid systems.
 */
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidConnection.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"

// From a scene to the model of a file.
namespace PLOQ {
namespace {
class SceneSaver {
public:
    SceneSaver(StorageScene2& newModel, SceneSaveMap& newSaved) : model(newModel), saved(newSaved) {}

    // All elements first, then what binds them together.
    void Save(const BasicArray<RefPointer<PrimitiveElement>>& elements);
    void Save(const HingedElement& assembly);
    void Save(const BasicArray<RefPointer<BrickGroup>>& groups);

private:
    void Save(const PrimitiveElement& element);
    void Save(const Brick& brick);

    StorageScene2& model;
    SceneSaveMap& saved;
};

// Works in two passes. A part with a null entry is to be saved but has no record yet; a part
// without an entry is not to be saved. All must be marked before the first brick is written, since
// that brick makes the records for all its marked parts at once.
void SceneSaver::Save(const BasicArray<RefPointer<PrimitiveElement>>& elements) {
    // Whether they are in this scene can't be asked: when an edit has broken off, the groupings may have lost them.
    for (const RefPointer<PrimitiveElement>& element : elements)
        saved.parts[element->GetPart()] = nullptr;
    for (const RefPointer<PrimitiveElement>& element : elements)
        Save(*element);
}

// The first element of a brick brings the whole brick along. If parts A and B have one element
// each, that of A writes both part records, and that of B finds its own and only adds a bone.
void SceneSaver::Save(const PrimitiveElement& element) {
    if (!saved.parts[element.GetPart()])
        Save(*element.GetPart()->GetBrick());
    StorageScene2::Part& part = *saved.parts[element.GetPart()];
    const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
    bone->part = &part;
    bone->transformation = element.GetWorldTransform();
    ToStorage(element, bone->behaviors);
    part.bones[element.GetBoneIndex()] = bone;
    saved.elements[&element] = bone.Get();
}

// With its parts, whose order tells them apart.
void SceneSaver::Save(const Brick& brick) {
    const RefPointer<StorageScene2::Brick> record(new StorageScene2::Brick(brick.GetDesignID()));
    record->itemNos = brick.GetItemNumbers();
    ToStorage(brick, record->behaviors);
    for (const RefPointer<Part>& part : brick.GetParts()) {
        // The user may be carrying the others in another scene.
        const auto place = saved.parts.find(part.Get());
        if (place == saved.parts.end())
            continue;
        const RefPointer<StorageScene2::Part> partRecord(new StorageScene2::Part(part->GetDesignID()));
        partRecord->brick = record.Get();
        partRecord->materials = part->GetMaterials();
        partRecord->decorations = part->GetDecorations();
        // Sized ahead, so that each bone can go to its own index in whatever order the elements
        // come.
        partRecord->bones.Resize(part->GetElements().Size());
        ToStorage(*part, partRecord->behaviors);
        record->parts.PushBack(partRecord);
        // Replaces the null mark; otherwise the next element of this part would write the brick
        // again.
        place->second = partRecord.Get();
    }
    model.bricks.PushBack(record);
    saved.bricks[&brick] = record.Get();
}

// All bodies get their records before the first joint is written, as a joint may lead to a body
// that comes later in the list.
void SceneSaver::Save(const HingedElement& assembly) {
    StorageScene2::RigidSystem system;
    BasicMap<RigidElement*, StorageScene2::Rigid*> rigids;
    for (const RefPointer<RigidElement>& body : assembly.GetRigidElements()) {
        const RefPointer<StorageScene2::Rigid> rigid(new StorageScene2::Rigid);
        rigid->transformation = body->GetTransform();
        for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements())
            for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                rigid->bones.PushBack(saved.elements[element.Get()]);
        rigids[body.Get()] = rigid.Get();
        system.rigids.PushBack(rigid);
    }
    for (const RefPointer<RigidElement>& body : assembly.GetRigidElements())
        for (const auto& [neighbour, connection] : body->GetConnections()) {
            const Joint& joint = connection->GetJoint();
            // Each is seen from both sides. The format has no sliders.
            if (connection->GetA() != body || joint.kind == Joint::Slider)
                continue;
            StorageScene2::Joint record;
            // With sliders passed over above, whatever isn't a hinge is written as a ball.
            record.type = joint.kind == Joint::Hinge ? StorageScene2::Joint::Hinge : StorageScene2::Joint::Ball;
            record.sides[0] = {rigids[body.Get()], joint.a.axis, joint.a.normal, joint.a.anchor};
            record.sides[1] = {rigids[neighbour], joint.b.axis, joint.b.normal, joint.b.anchor};
            system.joints.PushBack(record);
        }
    model.rigidSystems.PushBack(system);
}

// Goes through the tree level by level without recursion. Records are created empty and listed
// with their parent, then filled when their turn comes: for G1 with children G2 and G3, followed
// by G4, the order is G1, G4, G2, G3.
void SceneSaver::Save(const BasicArray<RefPointer<BrickGroup>>& groups) {
    struct Saved {
        const BrickGroup* group;
        RefPointer<StorageScene2::Group> record;
    };
    BasicArray<Saved> open;
    const auto add = [&](const BasicArray<RefPointer<BrickGroup>>& siblings,
                         BasicArray<RefPointer<StorageScene2::Group>>& records) {
        for (const RefPointer<BrickGroup>& group : siblings) {
            records.PushBack(new StorageScene2::Group);
            open.PushBack({group.Get(), records.Back()});
        }
    };
    // One group system is written even if there are no groups.
    model.groupSystems.PushBack({});
    add(groups, model.groupSystems.Back().groups);
    // The list grows while the loop runs, so its size is read anew each time. The entry is copied,
    // because adding the children may move the array's contents.
    for (unsigned i = 0; i < open.Size(); ++i) {
        const auto [group, record] = open[i];
        record->name = group->GetName();
        record->transformation = group->GetTransformation();
        record->pivot = group->GetPivot();
        ToStorage(*group, record->behaviors);
        for (const RefPointer<Part>& part : group->GetParts()) {
            // Bricks that were removed keep their groups.
            const auto found = saved.parts.find(part.Get());
            if (found != saved.parts.end())
                record->parts.PushBack(found->second);
        }
        add(group->GetChildren(), record->groups);
    }
}
}

void Scene::SaveToStorageScene2(StorageScene2& model, SceneSaveMap& saved) const {
    SceneSaver saver(model, saved);
    ToStorage(*this, model.behaviors);
    saver.Save(primitiveElements);
    for (const RefPointer<HingedElement>& assembly : hingedElements)
        saver.Save(*assembly);
    saver.Save(groups);
}

// Relies on neither primitiveElements nor hingedElements. Bricks of the lifted scene, if there is
// one, are saved along with the own ones, so groups of this scene find the parts that are being
// carried too.
void Scene::RescueToStorageScene2(StorageScene2& model, SceneSaveMap& saved, const Scene* lifted) const {
    BasicArray<RefPointer<Brick>> listed = bricks;
    if (lifted)
        listed.Append(lifted->bricks);
    BasicArray<RefPointer<PrimitiveElement>> elements;
    for (const RefPointer<Brick>& brick : listed)
        for (const RefPointer<Part>& part : brick->GetParts())
            elements.Append(part->GetElements());
    SceneSaver saver(model, saved);
    ToStorage(*this, model.behaviors);
    saver.Save(elements);
    saver.Save(groups);
}
}
