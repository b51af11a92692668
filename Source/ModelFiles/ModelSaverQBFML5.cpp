/*
 * Builds the version 5.0 document as XML text in memory and then writes it in one go. MakeText
 * walks the model section by section, from metas and cameras through bricks and systems to the
 * building instructions. Writing a record gives it a number in one of the shared tables, and later
 * sections look numbers up there, so bricks must precede the systems and instructions, and cameras
 * must precede the elements that refer to them. Groups and events can nest, and either can set the
 * flag that fails the save.
 */
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
// The text is finished before WriteFile is called, so a model that is nested too deeply leaves an
// existing file as it was.
bool ModelSaverQBFML5::Save(const Path& path, const StorageScene2& model) {
    AString document;
    if (!MakeText(model, document)) {
        message = LocalizedString("SaveTooDeep");
        return false;
    }
    return WriteFile(path, document);
}

// `document` is filled even when the result is false, with the branches beyond the limit missing,
// so callers must look at the result before they use the text.
bool ModelSaverQBFML5::MakeText(const StorageScene2& model, AString& document) {
    // The tables outlive a call. Without clearing them, a second save would still hold records of
    // the first, and a new object at the address of a deleted one could be taken for it.
    cameras.Clear();
    bricks.Clear();
    parts.Clear();
    bones.Clear();
    rigids.Clear();
    tooDeep = false;

    QBFMLText text;
    text.Begin(0, "QBFML")
        .Attribute("versionMajor", 5u)
        .Attribute("versionMinor", 0u)
        .OptionalAttribute("name", model.name)
        .EndStart();
    text.Metas(model.metas);
    WriteCameras(model, text);
    if (!model.behaviors.IsEmpty()) {
        text.Begin(2, "Behaviors").EndStart();
        WriteBehaviors(model.behaviors, 4, text);
        text.End(2, "Behaviors");
    }
    // Parts and bones get their numbers here. Rigid systems then need those of the bones, group
    // systems and instructions those of the parts.
    WriteBricks(model, text);
    WriteRigidSystems(model, text);
    WriteGroupSystems(model, text);
    WriteBuildingInstructions(model, text);
    text.End(0, "QBFML");
    document = text.Get();
    return !tooDeep;
}

void ModelSaverQBFML5::WriteCameras(const StorageScene2& model, QBFMLText& text) {
    if (model.cameras.IsEmpty())
        return;
    text.Begin(2, "Cameras").EndStart();
    for (const auto& camera : model.cameras) {
        // BeginCamera leaves the start tag open, so the placement can follow in the form of this
        // version, a single matrix attribute.
        text.BeginCamera(4, *camera, cameras.Give(camera.Get()))
            .Attribute("transformation", camera->transformation)
            .EndEmpty();
    }
    text.End(2, "Cameras");
}

// Serves the model, bricks, parts, bones and groups alike; the caller passes the indentation that
// its own children have. A behavior without attributes still gets a start and an end tag.
void ModelSaverQBFML5::WriteBehaviors(const BasicArray<StorageScene2::Behavior>& behaviors, unsigned indentation,
                                      QBFMLText& text) {
    for (const StorageScene2::Behavior& behavior : behaviors) {
        text.Begin(indentation, "Behavior").Attribute("BehaviorName", behavior.name).EndStart();
        for (const StorageScene2::Attribute& attribute : behavior.attributes)
            // No reader takes an attribute without a key.
            if (!attribute.key.IsEmpty())
                text.Begin(indentation + 2, "Attribute")
                    .Attribute("Key", attribute.key)
                    .Attribute("Value", attribute.value)
                    .EndEmpty();
        text.End(indentation, "Behavior");
    }
}

// The element is written even when no brick follows, since it also carries the camera of the
// scene. A brick that is passed over gives no numbers to its parts, so WriteEvents later drops the
// PartRefs that would name them.
void ModelSaverQBFML5::WriteBricks(const StorageScene2& model, QBFMLText& text) {
    text.Begin(2, "Bricks").Reference("cameraRef", cameras, model.camera).EndStart();
    for (const auto& brick : model.bricks)
        // No reader takes a brick or a part without a design.
        if (brick->designID != 0)
            WriteBrick(*brick, text);
    text.End(2, "Bricks");
}

void ModelSaverQBFML5::WriteBrick(const StorageScene2::Brick& brick, QBFMLText& text) {
    text.Begin(4, "Brick")
        .Attribute("refID", bricks.Give(&brick))
        .Attribute("designID", brick.designID)
        .OptionalAttribute("itemNos", brick.itemNos)
        .EndStart();
    WriteBehaviors(brick.behaviors, 6, text);
    for (const auto& part : brick.parts)
        if (part->designID != 0)
            WritePart(*part, text);
    text.End(4, "Brick");
}

void ModelSaverQBFML5::WritePart(const StorageScene2::Part& part, QBFMLText& text) {
    text.Begin(6, "Part").Attribute("refID", parts.Give(&part)).Attribute("designID", part.designID);
    if (part.materials.IsEmpty())
        text.Attribute("materials", 0u); // no reader takes a part without
    else
        text.ListAttribute("materials", part.materials);
    // The written list begins with entry 1, so {0, 12, 0} becomes "12,0". Zeros stay in it,
    // because the position of a number tells its surface. A list with a single entry would leave
    // nothing to write.
    if (part.decorations.Size() >= 2)
        text.ListAttribute("decoration", {part.decorations.begin() + 1, part.decorations.end()});
    text.EndStart();
    WriteBehaviors(part.behaviors, 8, text);
    // The numbers given here are what Rigid elements list in boneRefs. Empty pointers are passed
    // over and use up no number.
    for (const auto& bone : part.bones) {
        if (!bone)
            continue;
        text.Begin(8, "Bone")
            .Attribute("refID", bones.Give(bone.Get()))
            .Attribute("transformation", bone->transformation)
            .EndStart();
        WriteBehaviors(bone->behaviors, 10, text);
        text.End(8, "Bone");
    }
    text.End(6, "Part");
}

// The rigids of a system are written before its joints, because RigidRefs look up their numbers.
// The table isn't cleared between systems, so the numbers run on and no two rigids of the document
// share one.
void ModelSaverQBFML5::WriteRigidSystems(const StorageScene2& model, QBFMLText& text) {
    if (model.rigidSystems.IsEmpty())
        return;
    text.Begin(2, "RigidSystems").EndStart();
    for (const StorageScene2::RigidSystem& system : model.rigidSystems) {
        text.Begin(4, "RigidSystem").EndStart();
        for (const auto& rigid : system.rigids)
            text.Begin(6, "Rigid")
                .Attribute("refID", rigids.Give(rigid.Get()))
                .Attribute("transformation", rigid->transformation)
                .References("boneRefs", bones, rigid->bones)
                .EndEmpty();
        for (const StorageScene2::Joint& joint : system.joints)
            WriteJoint(joint, text);
        text.End(4, "RigidSystem");
    }
    text.End(2, "RigidSystems");
}

// Each vector of a side goes out whole, as three numbers in one attribute, where version 4.0 has
// an attribute for each number.
void ModelSaverQBFML5::WriteJoint(const StorageScene2::Joint& joint, QBFMLText& text) {
    text.Begin(6, "Joint")
        .OptionalAttribute("name", joint.name)
        .Attribute("type", joint.type == StorageScene2::Joint::Hinge ? "hinge" : "ball")
        .EndStart();
    for (const StorageScene2::Joint::Side& side : joint.sides)
        text.Begin(8, "RigidRef")
            .Reference("rigidRef", rigids, side.rigid)
            .Attribute("a", side.a)
            .Attribute("z", side.z)
            .Attribute("t", side.t)
            .EndEmpty();
    text.End(6, "Joint");
}

void ModelSaverQBFML5::WriteGroupSystems(const StorageScene2& model, QBFMLText& text) {
    if (model.groupSystems.IsEmpty())
        return;
    text.Begin(2, "GroupSystems").EndStart();
    for (const StorageScene2::GroupSystem& system : model.groupSystems) {
        text.Begin(4, "GroupSystem").EndStart();
        for (const auto& group : system.groups)
            WriteGroup(*group, 6, text);
        text.End(4, "GroupSystem");
    }
    text.End(2, "GroupSystems");
}

// Calls itself for inner groups, with the indentation as the measure of depth: 6 for the
// outermost, 8 for those inside them. The limit is tested before the start tag, so no tag is left
// open when a branch is cut off.
void ModelSaverQBFML5::WriteGroup(const StorageScene2::Group& group, unsigned indentation, QBFMLText& text) {
    if (indentation > QBFMLText::DeepestIndentation) {
        tooDeep = true;
        return;
    }
    text.Begin(indentation, "Group")
        .OptionalAttribute("name", group.name)
        .Attribute("transformation", group.transformation)
        .Attribute("pivot", group.pivot)
        .References("partRefs", parts, group.parts);
    // The parts stand in an attribute, so only behaviors or inner groups call for an end tag.
    if (group.behaviors.IsEmpty() && group.groups.IsEmpty()) {
        text.EndEmpty();
        return;
    }
    text.EndStart();
    WriteBehaviors(group.behaviors, indentation + 2, text);
    for (const auto& child : group.groups)
        WriteGroup(*child, indentation + 2, text);
    text.End(indentation, "Group");
}

void ModelSaverQBFML5::WriteBuildingInstructions(const StorageScene2& model, QBFMLText& text) {
    if (model.buildingInstructions.IsEmpty())
        return;
    text.Begin(2, "BuildingInstructions").EndStart();
    unsigned unnamed = 0;
    for (const StorageScene2::BI& instructions : model.buildingInstructions) {
        if (instructions.events.IsEmpty())
            continue;
        // A copy, since the model is const and may have no name to write. Only instructions with
        // events and without a name raise the count: "", "Roof", "" are written as BuildingGuide1,
        // Roof, BuildingGuide2.
        String name = instructions.name;
        if (name.IsEmpty()) {
            name = "BuildingGuide";
            name.AppendUInt(++unnamed);
        }
        text.Begin(4, "BuildingInstruction").Attribute("name", name).EndStart();
        WriteEvents(instructions.events, false, 6, text);
        text.End(4, "BuildingInstruction");
    }
    text.End(2, "BuildingInstructions");
}

// Keeps the order of the list, so steps, cameras and parts stay mixed as they were. `inStep` is
// false for the outermost list and true for the children of a step. The type of an event decides
// the cast, so it has to agree with the class of the object.
void ModelSaverQBFML5::WriteEvents(const Events& events, bool inStep, unsigned indentation, QBFMLText& text) {
    if (indentation > QBFMLText::DeepestIndentation) {
        tooDeep = true;
        return;
    }
    for (const auto& event : events) {
        switch (event->type) {
        case StorageScene2::BIEvent::Step: {
            const auto& step = static_cast<const StorageScene2::BIStep&>(*event);
            text.Begin(indentation, "Step").OptionalAttribute("name", step.name);
            if (step.exploded)
                text.Attribute("exploded", "true").Attribute("a", step.a);
            text.EndStart();
            WriteEvents(step.children, true, indentation + 2, text);
            text.End(indentation, "Step");
            break;
        }
        case StorageScene2::BIEvent::Camera: {
            const auto& shown = static_cast<const StorageScene2::BICamera&>(*event);
            // A camera stays an element of its own among the steps, while version 4.0 has it as an
            // attribute of the step.
            text.Begin(indentation, "Camera").Reference("cameraRef", cameras, shown.camera).EndEmpty();
            break;
        }
        case StorageScene2::BIEvent::Part: {
            const auto& placed = static_cast<const StorageScene2::BIPart&>(*event);
            // Null for a part that WriteBricks or WriteBrick passed over. The break below leaves
            // only the switch, so the loop goes on with the next event.
            const unsigned* part = parts.Find(placed.part.Get());
            // Readers only know parts inside steps.
            if (!inStep || !part)
                break;
            text.Begin(indentation + 2, "PartRef").Attribute("partRef", *part);
            if (placed.exploded)
                text.Attribute("exploded", "true").Attribute("transformation", placed.transformation);
            text.EndEmpty();
            break;
        }
        }
    }
}
}
