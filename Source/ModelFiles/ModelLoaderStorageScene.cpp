/*
 * Loads older formats in two stages: the derived class parses the text into a StorageScene, and a
 * StorageSceneConversion rebuilds that as a StorageScene2. The conversion goes through the models
 * first, making bricks, parts, bones and rigid systems, and remembers in its maps what became of
 * each old part. The building instructions come last because their events are translated through
 * these maps. The maps hold plain pointers into both scenes, so a conversion object serves for one
 * run while both are alive.
 */
#include "ModelFiles/ModelLoaderStorageScene.h"

namespace PLOQ {
// One conversion, with what it remembers on the way.
class StorageSceneConversion {
public:
    explicit StorageSceneConversion(StorageScene2& target) : model(target) {}
    void Run(StorageScene& scene);

private:
    using Events = BasicArray<RefPointer<StorageScene2::BIEvent>>;
    using Steps = BasicArray<RefPointer<StorageScene::BIStep>>;

    void ConvertModel(const StorageScene::Model& old);
    void ConvertPart(const StorageScene::Rigid& group, StorageScene::Part& old, StorageScene2::Rigid& rigid);
    StorageScene2::Part* FindOrMakePart(const StorageScene::Part& old);
    StorageScene2::Brick* MakeBrick(unsigned designID, const StorageScene::Part& old);
    void ConvertSteps(const Steps& steps, Events& events);
    void ConvertPartEvent(const StorageScene::BIPart& old, Events& events);

    StorageScene2& model;
    // Lets all parts of an assembly share one brick.
    BasicMap<StorageScene::Assembly*, StorageScene2::Brick*> brickOfAssembly;
    // Lets all control points of a flexible element share one part.
    BasicMap<StorageScene::Flex*, StorageScene2::Part*> partOfFlex;
    // Has an entry for each converted part, so that steps can find its successor. Control points
    // of one element all lead to the same part.
    BasicMap<StorageScene::Part*, StorageScene2::Part*> partOfPart;
    // A flexible element is placed in one step, however many of its control points are named.
    BasicSet<StorageScene::Flex*> flexesInSteps;
};

bool ModelLoaderStorageScene::Load(const AString& text, StorageScene2& model, unsigned flags) {
    const RefPointer<StorageScene> scene(new StorageScene);
    const bool isWhole = Parse(text, *scene, flags);
    constexpr unsigned singleRecords = JointErrorCode | CameraErrorCode | PartErrorCode | BIErrorCode;
    // A failed parse is still converted when there are errors and all are of these four kinds.
    // With a joint error alone the masked rest is 0 and the model is filled; a parser error beside
    // it leaves a bit, and the model stays untouched. The answer is false in both cases.
    if (isWhole || (errorMask != 0 && (errorMask & ~singleRecords) == 0))
        StorageSceneConversion(model).Run(*scene);
    return isWhole;
}

void StorageSceneConversion::Run(StorageScene& scene) {
    model.name = scene.name;
    // Cameras and metas have the same form in both scenes, so they are handed over instead of
    // being converted. The old scene is given up afterwards.
    model.cameras.Swap(scene.cameras);
    model.camera = scene.sceneCamera;
    model.metas.Swap(scene.metas);
    for (const StorageScene::Model& old : scene.models)
        ConvertModel(old);
    for (const StorageScene::BI& old : scene.bis) {
        model.buildingInstructions.PushBack({old.name, {}});
        ConvertSteps(old.steps, model.buildingInstructions.Back().events);
    }
}

void StorageSceneConversion::ConvertModel(const StorageScene::Model& old) {
    model.rigidSystems.PushBack({});
    StorageScene2::RigidSystem& system = model.rigidSystems.Back();
    // The groups must all be entered here before the joints below are converted, since these name
    // their sides by group.
    BasicMap<StorageScene::Rigid*, StorageScene2::Rigid*> rigidOfGroup;
    for (const auto& group : old.rigids) {
        const RefPointer<StorageScene2::Rigid> rigid(new StorageScene2::Rigid);
        rigid->transformation = group->transformation;
        system.rigids.PushBack(rigid);
        rigidOfGroup[group.Get()] = rigid.Get();
        for (const auto& part : group->parts)
            ConvertPart(*group, *part, *rigid);
    }
    for (const StorageScene::Joint& oldJoint : old.joints) {
        StorageScene2::Joint joint;
        joint.name = oldJoint.name;
        joint.type =
            oldJoint.type == StorageScene2::Joint::Hinge ? StorageScene2::Joint::Hinge : StorageScene2::Joint::Ball;
        for (int i = 0; i < 2; ++i) {
            const StorageScene::Joint::Side& side = oldJoint.sides[i];
            // A joint may name a group of another model, which has no body here.
            const auto rigid = rigidOfGroup.find(side.rigid.Get());
            joint.sides[i] = {rigid == rigidOfGroup.end() ? nullptr : rigid->second, side.a, side.z, side.t};
        }
        system.joints.PushBack(std::move(joint));
    }
}

void StorageSceneConversion::ConvertPart(const StorageScene::Rigid& group, StorageScene::Part& old,
                                         StorageScene2::Rigid& rigid) {
    StorageScene2::Part* part = FindOrMakePart(old);
    const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
    // The old part is placed relative to its group, the bone relative to the model. So the group's
    // transformation is multiplied in, although the rigid has it as well.
    bone->transformation = group.transformation * old.transformation;
    bone->part = part;
    // A control point takes the bone with its own index in the element: the third of five fills
    // slot 2. FindOrMakePart has given the part as many slots as the element has points. An
    // ordinary part has only slot 0.
    const unsigned slot = old.flex ? static_cast<unsigned>(old.flex->parts.Find(&old) - old.flex->parts.begin()) : 0;
    part->bones[slot] = bone;
    rigid.bones.PushBack(bone);
    partOfPart[&old] = part;
}

StorageScene2::Part* StorageSceneConversion::FindOrMakePart(const StorageScene::Part& old) {
    StorageScene::Flex* const flex = old.flex.Get();
    // Only the first control point makes the part and so decides its materials, decorations and
    // brick. Ordinary parts have no element and always go on to get a part of their own.
    if (const auto known = partOfFlex.find(flex); flex && known != partOfFlex.end())
        return known->second;

    const unsigned designID = flex ? flex->designID : old.designID;
    StorageScene2::Brick* brick = nullptr;
    if (old.assembly) {
        // A reference into the map, so assigning to it also records the brick. An assembly of
        // three parts comes here three times but makes one brick, which takes its itemNos from the
        // first part.
        StorageScene2::Brick*& ofAssembly = brickOfAssembly[old.assembly.Get()];
        if (!ofAssembly)
            ofAssembly = MakeBrick(old.assembly->designID, old);
        brick = ofAssembly;
    } else {
        // A part outside any assembly gets a brick to itself, with the same design as the part.
        brick = MakeBrick(designID, old);
    }

    const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(designID));
    part->materials = old.materials;
    for (const StorageScene::Decoration& decoration : old.decorations)
        // The body carries none.
        if (decoration.surfaceID != 0)
            GrowTo(part->decorations, decoration.surfaceID) = decoration.decorationID;
    part->bones.Resize(flex ? flex->parts.Size() : 1);
    part->brick = brick;
    brick->parts.PushBack(part);
    if (flex)
        partOfFlex[flex] = part.Get();
    return part.Get();
}

StorageScene2::Brick* StorageSceneConversion::MakeBrick(unsigned designID, const StorageScene::Part& old) {
    const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(designID));
    brick->itemNos = old.itemNos;
    model.bricks.PushBack(brick);
    return brick.Get();
}

void StorageSceneConversion::ConvertSteps(const Steps& steps, Events& events) {
    for (const auto& old : steps) {
        // The old step holds its camera; the new format has a separate event for it, which must
        // precede the step to take effect there.
        if (old->camera)
            events.PushBack(RefPointer<StorageScene2::BIEvent>(new StorageScene2::BICamera(old->camera.Get())));
        const RefPointer<StorageScene2::BIStep> step(new StorageScene2::BIStep);
        step->name = old->name;
        step->exploded = old->exploded;
        step->a = old->a;
        events.PushBack(step);
        // The parser has limited how deeply steps are nested.
        ConvertSteps(old->children, step->children);
        // The parts follow the substeps. A step with two substeps, none with a camera, and three
        // parts gets five children: first the steps, then the parts.
        for (const StorageScene::BIPart& part : old->parts)
            ConvertPartEvent(part, step->children);
    }
}

void StorageSceneConversion::ConvertPartEvent(const StorageScene::BIPart& old, Events& events) {
    const auto part = partOfPart.find(old.part.Get());
    // Parts that belong to no model are left out silently. This also catches a null part, which is
    // never a key, before the next line dereferences it.
    if (part == partOfPart.end())
        return;
    if (old.part->flex && !flexesInSteps.insert(old.part->flex.Get()).second)
        return;
    const RefPointer<StorageScene2::BIPart> event(new StorageScene2::BIPart(part->second));
    event->exploded = old.exploded;
    event->transformation = old.transformation;
    events.PushBack(event);
}
}
