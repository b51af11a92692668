/*
 * Reads the XML of the older formats into a StorageScene. `levels` hands over the start tags, and
 * a handler pushes the one for the level below or skips what is inside; records go into their
 * lists before their children are read, so that deeper handlers find them at the end of the list.
 * Numbers of cameras, groups and parts are kept in maps as they appear, so a reference finds only
 * what stands before it in the file. Most errors are collected in the loader while reading goes
 * on. Flexible elements can be judged only after the last part, so the broken ones are taken out
 * once parsing is done.
 */
#include "ModelFiles/StorageSceneReader.h"
#include "Foundation/NumberText.h"
#include "Foundation/TextConversion.h"
#include "ModelFiles/LegacyDesigns.h"

namespace PLOQ {
// What a file says sizes the lists of an element, so it is limited.
static constexpr unsigned LastControlPoint = 4095;

static String TextOf(const char* value) {
    return ToWide(value, StrLen(value), CodePageUTF8);
}

StorageSceneReader::StorageSceneReader(ModelLoader& errorTaker, StorageScene& filled, unsigned loadFlags,
                                       unsigned majorVersion)
    : loader(errorTaker), scene(filled), flags(loadFlags), version(majorVersion), levels(*this) {}

// True means that the loader's error mask is still 0, not merely that the XML could be parsed.
// Apart from the loader's errors nothing is emptied first: the scene and the maps of numbers go on
// from what they hold, so a second file would mix with the first.
bool StorageSceneReader::Read(const AString& text) {
    loader.ClearErrors();
    // A filled control point takes a part element of its own, so a text can't fill more slots than
    // it has room for such elements. The size counts the closing zero, which makes 8: a text of
    // 8,000 characters allows 1,000 slots for all flexible elements together. JoinFlex keeps to
    // this limit.
    mostSlots = text.Length() / sizeof "<Part/>";
    // A guide that is nested too deeply is of no use, but its model is.
    levels.SetClippedSection("BuildingInstructions");
    // After a parser error the scene may be half filled, and flexible elements with gaps are not
    // taken out of it.
    if (!levels.Parse(text, &StorageSceneReader::StartDocument)) {
        loader.AddError(new ModelLoader::ParserError);
        return false;
    }
    // StartDocument skips a foreign root without adding an error, so that case is reported here.
    if (!rootSeen)
        loader.AddError(new ModelLoader::ContentError(ModelLoader::ContentError::MissingQBFMLTag));
    // Needs the whole document, because the control points of one element may come in any order
    // and from different groups. It can add errors itself, so it has to run before the mask is
    // tested.
    LeaveOutBrokenFlexes();
    return loader.errorMask == 0;
}

void StorageSceneReader::StartDocument(const char* name, const char** attributes) {
    if (!Is(name, "QBFML")) {
        levels.Skip();
        return;
    }
    // Set before the versions are compared, so that a file of the wrong version isn't also
    // reported as one without a root.
    rootSeen = true;
    Version actual;
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "versionMajor"))
            actual.major = ParseLongA(value);
        else if (Is(key, "versionMinor"))
            actual.minor = ParseLongA(value);
        else if (Is(key, "name"))
            scene.name = TextOf(value);
    });
    const Version expected{.major = version};
    if (actual == expected) {
        levels.Push(&StorageSceneReader::StartInRoot);
        return;
    }
    loader.AddError(new ModelLoader::VersionError(expected, actual));
    levels.Skip();
}

// Cameras and building instructions are read for version 4 alone. In other versions they are
// skipped like unknown elements, without an error.
void StorageSceneReader::StartInRoot(const char* name, const char** attributes) {
    if (Is(name, "Meta")) {
        levels.Push(&StorageSceneReader::StartInMetas);
    } else if (Is(name, "Scene")) {
        // The camera is looked up at the start tag, so the section "Cameras" has to stand before
        // the scene.
        if (version == 4)
            ReadScene(attributes);
        levels.Push(&StorageSceneReader::StartInScene);
    } else if (version == 4 && Is(name, "Cameras")) {
        levels.Push(&StorageSceneReader::StartInCameras);
    } else if (version == 4 && Is(name, "BuildingInstructions")) {
        levels.Push(&StorageSceneReader::StartInInstructions);
    } else {
        levels.Skip();
    }
}

// Every child of "Meta" becomes a record named after its tag. The version of the brick set is also
// kept apart for CorrectPart, which uses it while parts are read; a "BrickSet" that follows the
// scene comes too late for them.
void StorageSceneReader::StartInMetas(const char* name, const char** attributes) {
    StorageScene2::Meta meta;
    meta.name = TextOf(name);
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        meta.attributes.PushBack({TextOf(key), TextOf(value)});
        if (version == 4 && Is(name, "BrickSet") && Is(key, "version"))
            ParseVersion(brickSetVersion, value);
    });
    scene.metas.PushBack(std::move(meta));
    metaText.Clear();
    metaTextEnded = false;
    levels.Push(&StorageSceneReader::StartInMeta, &StorageSceneReader::EndMeta, &StorageSceneReader::TextInMeta);
}

// The text of a meta ends at its first child element: "one<x/>two" gives "one".
void StorageSceneReader::StartInMeta(const char*, const char**) {
    metaTextEnded = true;
    levels.Skip();
}

// The text may come in several pieces. They are joined as bytes and converted in EndMeta, so that
// a character divided between two pieces stays whole.
void StorageSceneReader::TextInMeta(const char* text, int length) {
    if (!metaTextEnded)
        metaText.Append(text, static_cast<unsigned>(length));
}

void StorageSceneReader::EndMeta() {
    // The last meta is still the open one, because elements inside a meta are skipped and add no
    // records.
    scene.metas.Back().text = FromUTF8(metaText);
}

// Without the attribute the scene has no camera, which is no error. A number that no camera has is
// one, whatever ForgiveMissingCameras says.
void StorageSceneReader::ReadScene(const char** attributes) {
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (!Is(key, "cameraRefID"))
            return;
        const auto camera = camerasByRefID.find(ParseLongA(value));
        if (camera != camerasByRefID.end())
            scene.sceneCamera = camera->second;
        else
            loader.AddError(new ModelLoader::CameraError(ModelLoader::CameraError::NonExistingCamera));
    });
}

void StorageSceneReader::StartInCameras(const char* name, const char** attributes) {
    if (Is(name, "Camera"))
        ReadCamera(attributes);
    else
        levels.Skip();
}

void StorageSceneReader::ReadCamera(const char** attributes) {
    const RefPointer<StorageScene2::Camera> camera(new StorageScene2::Camera);
    unsigned refID = Absent;
    PlacementAttributes placement;
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "refID"))
            refID = ParseLongA(value);
        else if (Is(key, "name"))
            camera->name = TextOf(value);
        else if (Is(key, "distance"))
            camera->distance = StringToFloat(value);
        else if (Is(key, "fieldOfView"))
            camera->fieldOfView = StringToFloat(value);
        else if (Is(key, "orthographic"))
            camera->orthographic = Is(value, "true");
        else
            placement.Take(key, value);
    });
    // Nothing could refer to a camera without a number, so it is reported and doesn't reach the
    // scene.
    if (refID == Absent) {
        loader.AddError(new ModelLoader::CameraError(ModelLoader::CameraError::MissingRefID));
        return;
    }
    // Put together after the loop, because the attributes of a placement may be mixed with the
    // others in any order.
    camera->transformation = placement.Get();
    // A repeated number goes to the later camera. The earlier one stays in the list, but
    // references that follow no longer find it.
    camerasByRefID[refID] = camera.Get();
    scene.cameras.PushBack(camera);
}

void StorageSceneReader::StartInScene(const char* name, const char** attributes) {
    if (!Is(name, "Model")) {
        levels.Skip();
        return;
    }
    // Added before its name is known, since the handlers further down write into the last model.
    scene.models.PushBack({});
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "name"))
            scene.models.Back().name = TextOf(value);
    });
    levels.Push(&StorageSceneReader::StartInModel);
}

// Joints look up their groups by number while they are read, so groups have to come first in the
// file. With SkipJoints a joint is passed over with its content, and none of its errors are
// reported.
void StorageSceneReader::StartInModel(const char* name, const char** attributes) {
    if (Is(name, "Group")) {
        ReadGroup(attributes);
        levels.Push(&StorageSceneReader::StartInGroup);
    } else if (Is(name, "Joint") && !(flags & ModelLoader::SkipJoints)) {
        ReadJoint(attributes);
        levels.Push(&StorageSceneReader::StartInJoint, &StorageSceneReader::EndJoint);
    } else {
        levels.Skip();
    }
}

// A group without a number is kept; it is merely out of reach for joints.
void StorageSceneReader::ReadGroup(const char** attributes) {
    const RefPointer<StorageScene::Rigid> group(new StorageScene::Rigid);
    PlacementAttributes placement;
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "refID"))
            groupsByRefID[ParseLongA(value)] = group.Get();
        else if (Is(key, "name"))
            group->name = TextOf(value);
        else
            placement.Take(key, value);
    });
    group->transformation = placement.Get();
    scene.models.Back().rigids.PushBack(group);
}

void StorageSceneReader::ReadJoint(const char** attributes) {
    StorageScene::Joint joint;
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "name"))
            joint.name = TextOf(value);
        else if (Is(key, "type"))
            joint.type = Is(value, "hinge") ? StorageScene2::Joint::Hinge : StorageScene2::Joint::Ball;
    });
    scene.models.Back().joints.PushBack(std::move(joint));
}

void StorageSceneReader::StartInJoint(const char* name, const char** attributes) {
    if (Is(name, "GroupRef"))
        ReadGroupRef(attributes);
    else
        levels.Skip();
}

// Fills the sides of the last joint in the order of the file: the first reference goes to side 0,
// the second to side 1, and a third is an error. A side counts as free as long as it has no rigid.
void StorageSceneReader::ReadGroupRef(const char** attributes) {
    StorageScene::Joint& joint = scene.models.Back().joints.Back();
    StorageScene::Joint::Side* const side = !joint.sides[0].rigid   ? &joint.sides[0]
                                            : !joint.sides[1].rigid ? &joint.sides[1]
                                                                    : nullptr;
    if (!side) {
        loader.AddError(new ModelLoader::JointError);
        return;
    }
    // The table binds names to the side's own fields, so a match is written straight into the
    // joint. Fields that the file leaves out keep their defaults, whose two directions have length
    // 1 and pass the test below.
    const struct {
        const char* name;
        float& target;
    } known[] = {{"ax", side->a.x}, {"ay", side->a.y}, {"az", side->a.z}, {"zx", side->z.x}, {"zy", side->z.y},
                 {"zz", side->z.z}, {"tx", side->t.x}, {"ty", side->t.y}, {"tz", side->t.z}};
    // Written out as a loop because an unknown group has to end the whole method; a return in a
    // lambda for ForEachAttribute would end no more than the call for one attribute.
    for (; *attributes; attributes += 2) {
        if (Is(attributes[0], "groupRef")) {
            const auto group = groupsByRefID.find(ParseLongA(attributes[1]));
            if (group == groupsByRefID.end()) {
                loader.AddError(new ModelLoader::JointError);
                return;
            }
            side->rigid = group->second;
        }
        for (const auto& attribute : known)
            if (Is(attributes[0], attribute.name))
                attribute.target = StringToFloat(attributes[1]);
    }
    // The tolerance asks for about five decimals: (0.70711, 0.70711, 0) has length 1.000005 and
    // passes, while (0.707, 0.707, 0) has 0.99985 and is an error.
    const auto hasUnitLength = [](const Vector3& v) { return AlmostEqual(v.Length(), 1, 0.00001f); };
    if (!hasUnitLength(side->a) || !hasUnitLength(side->z))
        loader.AddError(new ModelLoader::JointError);
}

// Both sides are known only at the end tag. A joint with a missing side, or with the same group on
// both, is reported but stays in the model.
void StorageSceneReader::EndJoint() {
    const StorageScene::Joint& joint = scene.models.Back().joints.Back();
    if (!joint.sides[0].rigid || !joint.sides[1].rigid || joint.sides[0].rigid == joint.sides[1].rigid)
        loader.AddError(new ModelLoader::JointError);
}

void StorageSceneReader::StartInGroup(const char* name, const char** attributes) {
    if (Is(name, "Part"))
        ReadPart(attributes);
    else
        levels.Skip();
}

// Collects the attributes first and judges them together afterwards, because the rules concern
// pairs of them and their order in the file is free. The material of the element itself becomes
// entry 0 of the list, the body.
void StorageSceneReader::ReadPart(const char** attributes) {
    const RefPointer<StorageScene::Part> read(new StorageScene::Part);
    PartNumbers numbers;
    PlacementAttributes placement;
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "refID"))
            numbers.refID = ParseLongA(value);
        else if (Is(key, "designID"))
            read->designID = ParseLongA(value);
        else if (Is(key, "materialID"))
            read->materials.PushBack(ParseLongA(value));
        else if (Is(key, "itemNos") && version == 4)
            read->itemNos = TextOf(value);
        else if (Is(key, "flexRefID"))
            numbers.flexRefID = ParseLongA(value);
        else if (Is(key, "controlPoint"))
            numbers.controlPoint = ParseLongA(value);
        else if (Is(key, "assemblyRefID"))
            numbers.assemblyRefID = ParseLongA(value);
        else if (Is(key, "assemblyID"))
            numbers.assemblyID = ParseLongA(value);
        else if (Is(key, "name"))
            read->name = TextOf(value);
        else
            placement.Take(key, value);
    });
    // A refused part leaves null here and its children are skipped, so StartInPart can use `part`
    // without a test.
    part = nullptr;
    if (CheckPart(*read, numbers)) {
        // Has to be set before PlacePart, which may shift it through CorrectPart.
        read->transformation = placement.Get();
        part = PlacePart(read, numbers);
    }
    if (part)
        levels.Push(&StorageSceneReader::StartInPart);
    else
        levels.Skip();
}

// Tests what can be judged from the part alone and reports the first rule that it breaks.
// Conflicts with other parts are left to JoinFlex and LeaveOutBrokenFlexes.
bool StorageSceneReader::CheckPart(const StorageScene::Part& checked, const PartNumbers& numbers) {
    using Error = ModelLoader::PartError;
    const auto refuse = [&](Error::Detail detail) {
        loader.AddError(new Error(nullptr, detail));
        return false;
    };
    if (version != 2 && numbers.refID == Absent)
        return refuse(Error::MissingRefID);
    // The list has one entry if the attribute is there and none if it is missing.
    if (checked.materials.Size() != 1)
        return refuse(Error::NotOneMaterial);
    const bool hasAssemblyRef = numbers.assemblyRefID != Absent, hasAssembly = numbers.assemblyID != 0;
    // An assemblyID of 0 counts as none. Version 3 accepts an assemblyID without an assemblyRefID
    // but not the reverse; the other versions want both or neither. With assemblyID 7 and no
    // reference, a part passes in version 3 and is refused in version 4.
    if (version == 3 ? hasAssemblyRef && !hasAssembly : hasAssemblyRef != hasAssembly)
        return refuse(Error::Assembly);
    if ((numbers.flexRefID == Absent) != (numbers.controlPoint == Absent))
        return refuse(Error::Flex);
    // Keeps the list of an element to 4,096 entries, and keeps the `controlPoint + 1` in JoinFlex
    // from wrapping to 0.
    if (numbers.controlPoint != Absent && numbers.controlPoint > LastControlPoint)
        return refuse(Error::Misc);
    return true;
}

// The flexible element comes first because it is the one step that can refuse the part. Nothing
// else refers to the part by then, so a refusal leaves no plain pointer to it in an assembly.
StorageScene::Part* StorageSceneReader::PlacePart(const RefPointer<StorageScene::Part>& placed,
                                                  const PartNumbers& numbers) {
    if (numbers.flexRefID != Absent && !JoinFlex(*placed, numbers))
        return nullptr;
    if (numbers.assemblyID != 0)
        JoinAssembly(*placed, numbers);
    // Only version 4 has instructions that name parts by number, and only its designs and
    // placements are corrected.
    if (version == 4) {
        CorrectPart(*placed);
        partsByRefID[numbers.refID] = placed.Get();
    }
    // The group's reference keeps the part alive. The lists of its assembly and flexible element
    // hold plain pointers, which would dangle without it.
    GetGroup().parts.PushBack(placed);
    return placed.Get();
}

// Puts the part into the slot of its control point and lets the list grow as needed. If an element
// has 2 slots and a part names point 4, 3 slots are added; 2 and 3 stay null until their parts
// come. Naming point 1 again, once it is filled, is refused.
bool StorageSceneReader::JoinFlex(StorageScene::Part& joining, const PartNumbers& numbers) {
    RefPointer<StorageScene::Flex> flex(flexesByRefID[numbers.flexRefID]);
    const unsigned size = flex ? flex->parts.Size() : 0;
    const bool isTaken = numbers.controlPoint < size && flex->parts[numbers.controlPoint];
    const unsigned added = std::max(size, numbers.controlPoint + 1) - size;
    // New slots count even while they are null. Otherwise a short file could ask for long lists by
    // naming high control points: with 800 characters there are 100 slots, and point 4000 of a new
    // element would need 4,001.
    if (isTaken || slotCount + added > mostSlots) {
        loader.AddError(new ModelLoader::PartError(nullptr, ModelLoader::PartError::Flex));
        return false;
    }
    slotCount += added;
    if (!flex) {
        // The first part read for the element, whichever point it is, gives it its design.
        flex = new StorageScene::Flex;
        flex->designID = joining.designID;
        flexesByRefID[numbers.flexRefID] = flex.Get();
        flexes.PushBack(flex.Get());
    }
    GrowTo(flex->parts, numbers.controlPoint) = &joining;
    // The part holds a reference to the element, while the element points back plainly, so the two
    // don't keep each other alive.
    joining.flex = flex;
    return true;
}

// The first part that names the number creates the assembly and gives it its design; later ones
// join it. As with flexible elements, the pointers back to the parts are plain.
void StorageSceneReader::JoinAssembly(StorageScene::Part& joining, const PartNumbers& numbers) {
    RefPointer<StorageScene::Assembly> assembly(assembliesByRefID[numbers.assemblyRefID]);
    if (!assembly) {
        assembly = new StorageScene::Assembly;
        assembly->designID = numbers.assemblyID;
        assembliesByRefID[numbers.assemblyRefID] = assembly.Get();
    }
    joining.assembly = assembly;
    assembly->parts.PushBack(&joining);
}

void StorageSceneReader::CorrectPart(StorageScene::Part& corrected) const {
    // Without the brick set's version nobody knows how the file meant its placements.
    if (brickSetVersion.major == 0)
        return;
    // One replacement at most is made: a successor that is itself listed as retired is not
    // replaced again.
    for (const DesignReplacement& replacement : DesignReplacements4())
        if (replacement.retired == corrected.designID) {
            corrected.designID = replacement.successor;
            break;
        }
    // Looked up by the design after replacement, so the table has to name successors. All
    // corrections newer than the file's brick set add up: with a set of version 5, those of 6 and
    // 8 both apply, and that of 5 does not.
    for (const PlacementCorrection& correction : PlacementCorrections4()) {
        if (correction.designID != corrected.designID || !(brickSetVersion < correction.version))
            continue;
        Matrix3D move;
        move.SetTranslation(correction.translation);
        corrected.transformation *= move;
    }
}

// Every control point must be there, and all of one element must belong to the same assembly or to none.
static bool IsWhole(const StorageScene::Flex& flex) {
    return std::ranges::all_of(flex.parts, [&](const StorageScene::Part* point) {
        return point && flex.parts[0] && point->assembly == flex.parts[0]->assembly;
    });
}

// Removes every part of an element that isn't whole, not just the odd ones: if points 0, 1 and 3
// are there, the gap at 2 costs all three parts. One error is added for each such element.
void StorageSceneReader::LeaveOutBrokenFlexes() {
    BasicSet<const StorageScene::Flex*> broken;
    for (const StorageScene::Flex* flex : flexes)
        if (!IsWhole(*flex)) {
            broken.insert(flex);
            loader.AddError(new ModelLoader::PartError(nullptr, ModelLoader::PartError::Flex));
        }
    if (broken.IsEmpty())
        return;
    const auto clean = [&](auto& parts) {
        // A part without a flexible element gives null here, which is never in the set, so it
        // stays.
        const auto isBroken = [&](const auto& part) { return broken.Contains(part->flex.Get()); };
        parts.EraseRange(std::remove_if(parts.begin(), parts.end(), isBroken), parts.end());
    };
    // Assemblies have to be cleaned before the groups. Their pointers are plain, and cleaning a
    // group may destroy a part that the test would still have to look into.
    for (const auto& [refID, assembly] : assembliesByRefID)
        if (assembly)
            clean(assembly->parts);
    for (const StorageScene::Model& model : scene.models)
        for (const auto& group : model.rigids)
            clean(group->parts);
}

// Adds to the part that ReadPart placed last. A missing surface or number counts as 0.
void StorageSceneReader::StartInPart(const char* name, const char** attributes) {
    const bool isMaterial = Is(name, "SubMaterial");
    if (!isMaterial && !Is(name, "Decoration")) {
        levels.Skip();
        return;
    }
    unsigned surfaceID = 0, id = 0;
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "surfaceID"))
            surfaceID = ParseLongA(value);
        else if (Is(key, isMaterial ? "materialID" : "decorationID"))
            id = ParseLongA(value);
    });
    // Tested before the list grows, so that a file can't ask for more than 256 entries.
    if (surfaceID > StorageScene::LastSurface)
        loader.AddError(new ModelLoader::PartError(nullptr, ModelLoader::PartError::Misc));
    else if (!isMaterial)
        part->decorations.PushBack({surfaceID, id});
    else if (surfaceID != 0 && id != 0)
        GrowTo(part->materials, surfaceID) = id;
}

// Null leaves the instructions or the step without a camera of their own. Whether that is also an
// error depends on the caller's flags.
StorageScene2::Camera* StorageSceneReader::FindInstructionCamera(unsigned refID) {
    const auto camera = camerasByRefID.find(refID);
    if (camera != camerasByRefID.end())
        return camera->second;
    if (!(flags & ModelLoader::ForgiveMissingCameras))
        loader.AddError(new ModelLoader::BIError(ModelLoader::BIError::NonExistingCamera));
    return nullptr;
}

void StorageSceneReader::StartInInstructions(const char* name, const char** attributes) {
    if (!Is(name, "BuildingInstruction")) {
        levels.Skip();
        return;
    }
    scene.bis.PushBack({});
    // The reference stays valid during the loop, since nothing is added to the list of
    // instructions there.
    StorageScene::BI& instructions = scene.bis.Back();
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "name"))
            instructions.name = TextOf(value);
        else if (Is(key, "cameraRefID"))
            instructions.camera = FindInstructionCamera(ParseLongA(value));
    });
    levels.Push(&StorageSceneReader::StartInInstruction);
}

void StorageSceneReader::StartInInstruction(const char* name, const char** attributes) {
    if (Is(name, "Step"))
        ReadStep(attributes, scene.bis.Back().steps);
    else
        levels.Skip();
}

// The last entry of `steps` is the innermost open step, and both parts and nested steps go to it.
void StorageSceneReader::StartInStep(const char* name, const char** attributes) {
    if (Is(name, "PartRef"))
        ReadPartRef(attributes);
    else if (Is(name, "Step"))
        ReadStep(attributes, steps.Back()->children);
    else
        levels.Skip();
}

// `siblings` is the list that the step belongs to: that of the instructions, or the children of
// the step around it. The step enters it at the start tag and stays on the stack until EndStep, so
// that its content finds it.
void StorageSceneReader::ReadStep(const char** attributes, BasicArray<RefPointer<StorageScene::BIStep>>& siblings) {
    const RefPointer<StorageScene::BIStep> step(new StorageScene::BIStep);
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "name"))
            step->name = TextOf(value);
        else if (Is(key, "cameraRefID"))
            step->camera = FindInstructionCamera(ParseLongA(value));
        else if (Is(key, "exploded"))
            step->exploded = true; // whatever the value
        else if (Is(key, "ax"))
            step->a.x = StringToFloat(value);
        else if (Is(key, "ay"))
            step->a.y = StringToFloat(value);
        else if (Is(key, "az"))
            step->a.z = StringToFloat(value);
    });
    siblings.PushBack(step);
    steps.PushBack(step.Get());
    levels.Push(&StorageSceneReader::StartInStep, &StorageSceneReader::EndStep);
}

// Makes the surrounding step the last again: a part that follows a nested step goes to the outer
// one.
void StorageSceneReader::EndStep() {
    steps.PopBack();
}

// Parts are looked up at once, so the scene has to stand before the instructions. A reference
// without a number, or to a part that was refused, is reported and left out of the step.
void StorageSceneReader::ReadPartRef(const char** attributes) {
    StorageScene::BIPart placed;
    PlacementAttributes placement;
    ForEachAttribute(attributes, [&](const char* key, const char* value) {
        if (Is(key, "partRefID")) {
            const auto found = partsByRefID.find(ParseLongA(value));
            placed.part = found == partsByRefID.end() ? nullptr : found->second;
        } else if (Is(key, "exploded")) {
            placed.exploded = true; // whatever the value
        } else {
            placement.Take(key, value);
        }
    });
    if (!placed.part) {
        loader.AddError(new ModelLoader::BIError(ModelLoader::BIError::NonExistingPart));
        return;
    }
    // A placement given without "exploded" is ignored.
    if (placed.exploded)
        placed.transformation = placement.Get();
    steps.Back()->parts.PushBack(std::move(placed));
}
}
