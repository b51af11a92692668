/*
 * Turns a StorageScene into one XML document of version 4.0 and hands it to WriteFile. A writer
 * that lives for a single save walks the scene from top to bottom: metas, cameras, models with
 * their groups, parts and joints, then building instructions. Cameras, groups and parts get their
 * numbers as their elements are written, and later elements refer to them by number, so this order
 * must stay. Steps nested too deeply set a flag during the walk, and the save then fails before
 * WriteFile is reached.
 */
#include "ModelFiles/ModelSaverQBFML4.h"
#include "ModelFiles/QBFMLText.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
// One document. Records are numbered in the order in which they are met.
class StorageSceneWriter {
public:
    const AString& Write(const StorageScene& scene);
    // Means something only after Write, which returns its text even when steps were cut off.
    bool IsTooDeep() const { return tooDeep; }

private:
    using Steps = BasicArray<RefPointer<StorageScene::BIStep>>;

    void WriteCameras(const StorageScene& scene);
    void WriteModel(const StorageScene::Model& model);
    void WriteGroup(const StorageScene::Rigid& group);
    void WritePart(const StorageScene::Part& part);
    void WriteJoint(const StorageScene::Joint& joint);
    void WriteInstructions(const StorageScene& scene);
    void WriteSteps(const Steps& steps, unsigned indentation);
    void WritePartRef(const StorageScene::BIPart& placed, unsigned indentation);

    QBFMLText& Placement(const Matrix3D& transformation);

    QBFMLText text;
    // Each kind of record has its own count, so a camera and a part may carry the same number.
    // Elements that refer to a record must come after the one that gives it its number.
    RecordNumbers<StorageScene2::Camera> cameras;
    RecordNumbers<StorageScene::Rigid> groups;
    RecordNumbers<StorageScene::Part> parts;
    RecordNumbers<StorageScene::Assembly> assemblies;
    RecordNumbers<StorageScene::Flex> flexes;
    // Set by WriteSteps and never cleared, which suits a writer used for one scene.
    bool tooDeep = false;
};

bool ModelSaverQBFML4::Write(const Path& path, const StorageScene& scene) {
    StorageSceneWriter writer;
    // The text is held by the writer, so the writer has to live until WriteFile is done.
    const AString& text = writer.Write(scene);
    if (writer.IsTooDeep()) {
        message = LocalizedString("SaveTooDeep");
        return false;
    }
    return WriteFile(path, text);
}

const AString& StorageSceneWriter::Write(const StorageScene& scene) {
    text.Begin(0, "QBFML")
        .Attribute("versionMajor", 4u)
        .Attribute("versionMinor", 0u)
        .OptionalAttribute("name", scene.name)
        .EndStart();
    text.Metas(scene.metas);
    WriteCameras(scene);
    // PartRefs need the numbers that parts get in WriteModel, so the instructions come after the
    // models and are left out when there are no models.
    if (!scene.models.IsEmpty()) {
        text.Begin(2, "Scene").Reference("cameraRefID", cameras, scene.sceneCamera).EndStart();
        for (const StorageScene::Model& model : scene.models)
            WriteModel(model);
        text.End(2, "Scene");
        WriteInstructions(scene);
    }
    text.End(0, "QBFML");
    return text.Get();
}

void StorageSceneWriter::WriteCameras(const StorageScene& scene) {
    if (scene.cameras.IsEmpty())
        return;
    text.Begin(2, "Cameras").EndStart();
    for (const auto& camera : scene.cameras) {
        text.BeginCamera(4, *camera, cameras.Give(camera.Get()));
        Placement(camera->transformation).EndEmpty();
    }
    text.End(2, "Cameras");
}

// Adds a rotation and a position as seven attributes to the start tag that is open, and leaves it
// open so that the caller can choose EndStart or EndEmpty. The angle goes out in degrees: a
// quarter turn, Pi / 2, becomes 90.
QBFMLText& StorageSceneWriter::Placement(const Matrix3D& transformation) {
    float angle;
    Vector3 axis;
    transformation.GetAxisAngle(angle, axis);
    const Vector3 place = transformation.GetPosition();
    return text.Attribute("angle", angle * 180 / Pi)
        .Attribute("ax", axis.x)
        .Attribute("ay", axis.y)
        .Attribute("az", axis.z)
        .Attribute("tx", place.x)
        .Attribute("ty", place.y)
        .Attribute("tz", place.z);
}

// A model without groups is left out along with its joints. Groups go first because the GroupRefs
// of the joints look up their numbers.
void StorageSceneWriter::WriteModel(const StorageScene::Model& model) {
    if (model.rigids.IsEmpty())
        return;
    text.Begin(4, "Model").OptionalAttribute("name", model.name).EndStart();
    for (const auto& group : model.rigids)
        WriteGroup(*group);
    for (const StorageScene::Joint& joint : model.joints)
        WriteJoint(joint);
    text.End(4, "Model");
}

void StorageSceneWriter::WriteGroup(const StorageScene::Rigid& group) {
    text.Begin(6, "Group").Attribute("refID", groups.Give(&group)).OptionalAttribute("name", group.name);
    Placement(group.transformation).EndStart();
    for (const auto& part : group.parts)
        WritePart(*part);
    text.End(6, "Group");
}

// A part of a flex is written under the designID of the flex instead of its own. The start tag
// stays open through the optional attributes, and only then is it decided whether the element
// needs content.
void StorageSceneWriter::WritePart(const StorageScene::Part& part) {
    text.Begin(8, "Part")
        .Attribute("refID", parts.Give(&part))
        .OptionalAttribute("name", part.name)
        .Attribute("designID", part.flex ? part.flex->designID : part.designID)
        // No reader takes a part without a material.
        .Attribute("materialID", part.materials.IsEmpty() ? 0u : part.materials[0])
        .OptionalAttribute("itemNos", part.itemNos);
    if (part.flex) {
        // The place in the flex's list is the control point, counted from 0, so the third part
        // gets 2. A part that its flex doesn't list gets neither attribute. The const_cast only
        // serves the type that Find takes; nothing is changed through it.
        const auto& points = part.flex->parts;
        const auto slot = points.Find(const_cast<StorageScene::Part*>(&part));
        if (slot != points.end())
            text.Attribute("flexRefID", flexes.Give(part.flex.Get()))
                .Attribute("controlPoint", static_cast<unsigned>(slot - points.begin()));
    }
    // Parts of one assembly share its assemblyRefID, so two assemblies of the same design stay
    // distinct.
    if (part.assembly)
        text.Attribute("assemblyID", part.assembly->designID)
            .Attribute("assemblyRefID", assemblies.Give(part.assembly.Get()));
    Placement(part.transformation);
    // The first material already stands in the start tag, so only decorations or a second material
    // call for an end tag.
    if (part.decorations.IsEmpty() && part.materials.Size() <= 1) {
        text.EndEmpty();
        return;
    }
    text.EndStart();
    for (const StorageScene::Decoration& decoration : part.decorations)
        text.Begin(10, "Decoration")
            .Attribute("surfaceID", decoration.surfaceID)
            .Attribute("decorationID", decoration.decorationID)
            .EndEmpty();
    // Starts at 1 because entry 0 went out as materialID. With materials {5, 0, 7} the part gets
    // materialID 5 and one SubMaterial, for surface 2; the 0 is passed over.
    for (unsigned surface = 1; surface < part.materials.Size(); ++surface)
        if (part.materials[surface] != 0)
            text.Begin(10, "SubMaterial")
                .Attribute("surfaceID", surface)
                .Attribute("materialID", part.materials[surface])
                .EndEmpty();
    text.End(8, "Part");
}

void StorageSceneWriter::WriteJoint(const StorageScene::Joint& joint) {
    text.Begin(6, "Joint").OptionalAttribute("name", joint.name);
    // A joint of another type gets no type attribute at all.
    if (joint.type == StorageScene2::Joint::Hinge || joint.type == StorageScene2::Joint::Ball)
        text.Attribute("type", joint.type == StorageScene2::Joint::Hinge ? "hinge" : "ball");
    text.EndStart();
    for (const StorageScene::Joint::Side& side : joint.sides) {
        text.Begin(8, "GroupRef").Reference("groupRef", groups, side.rigid);
        // Pairs each vector with the names of its three attributes, so that one loop writes all
        // nine numbers of a side.
        const struct {
            const char* names[3];
            const Vector3& vector;
        } vectors[] = {{{"ax", "ay", "az"}, side.a}, {{"zx", "zy", "zz"}, side.z}, {{"tx", "ty", "tz"}, side.t}};
        for (const auto& [names, vector] : vectors)
            text.Attribute(names[0], vector.x).Attribute(names[1], vector.y).Attribute(names[2], vector.z);
        text.EndEmpty();
    }
    text.End(6, "Joint");
}

void StorageSceneWriter::WriteInstructions(const StorageScene& scene) {
    if (scene.bis.IsEmpty())
        return;
    text.Begin(2, "BuildingInstructions").EndStart();
    for (const StorageScene::BI& instructions : scene.bis) {
        // Instructions are skipped one by one, so the enclosing element can end up empty.
        if (instructions.steps.IsEmpty())
            continue;
        text.Begin(4, "BuildingInstruction")
            .OptionalAttribute("name", instructions.name)
            .Reference("cameraRefID", cameras, instructions.camera)
            .EndStart();
        WriteSteps(instructions.steps, 6);
        text.End(4, "BuildingInstruction");
    }
    text.End(2, "BuildingInstructions");
}

// Calls itself for the steps inside a step. The indentation also measures the depth: it starts at
// 6 and grows by 2 a level, so a step within a step stands at 8. Past the limit nothing more is
// written down that branch, and the flag makes the whole save fail, so the shortened text doesn't
// reach the file.
void StorageSceneWriter::WriteSteps(const Steps& steps, unsigned indentation) {
    if (indentation > QBFMLText::DeepestIndentation) {
        tooDeep = true;
        return;
    }
    for (const auto& step : steps) {
        text.Begin(indentation, "Step").Attribute("name", step->name).Reference("cameraRefID", cameras, step->camera);
        if (step->exploded)
            text.Attribute("exploded", "true")
                .Attribute("ax", step->a.x)
                .Attribute("ay", step->a.y)
                .Attribute("az", step->a.z);
        text.EndStart();
        WriteSteps(step->children, indentation + 2);
        for (const StorageScene::BIPart& placed : step->parts)
            WritePartRef(placed, indentation + 2);
        text.End(indentation, "Step");
    }
}

// Find hands out no new number, so a part that no group has written is noticed here. The placement
// is written only for an exploded part.
void StorageSceneWriter::WritePartRef(const StorageScene::BIPart& placed, unsigned indentation) {
    const unsigned* part = parts.Find(placed.part.Get());
    // A reference to nothing would keep the file from being read.
    if (!part)
        return;
    text.Begin(indentation, "PartRef").Attribute("partRefID", *part);
    if (placed.exploded) {
        text.Attribute("exploded", "true");
        Placement(placed.transformation);
    }
    text.EndEmpty();
}
}
