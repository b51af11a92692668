/*
 * Turns an XML document into a StorageScene2, section by section. Load lets a Tester look at the
 * root first and then runs one reader for each section. The readers put their records into the
 * model, which holds them, and enter the numbered ones in maps of plain pointers, where later
 * sections look up their references. So cameras must be read before bricks, and bricks before
 * groups, rigid systems and instructions. A bad record is reported through AddError and usually
 * costs just itself: reading goes on, and the readers' answers are combined into the result of
 * Load.
 */
#include "ModelFiles/ModelLoaderQBFML5.h"
#include "Foundation/TextConversion.h"
#include "ModelFiles/KnownDesigns.h"
#include "ModelFiles/LegacyDesigns.h"
#include "Settings/XMLAttributeReaders.h"

namespace PLOQ {
// Refuses files of other versions at their first element, before the rest is parsed.
class ModelLoaderQBFML5::Tester : public XMLDOMNodeAStringTester {
public:
    explicit Tester(ModelLoaderQBFML5& asking) : loader(asking) {}
    bool Test(const XMLDOMNodeAString& root) override { return loader.CheckRoot(root); }

private:
    ModelLoaderQBFML5& loader;
};

// Calls `read` for each child of that name; true when all of them answered so.
template <class Read> static bool ForEachChild(const XMLDOMNodeAString& parent, const char* name, Read read) {
    // Starts as true, so a parent without such children counts as complete. `&=` does not
    // short-circuit: after a failed child the others are still read, and one failure among five
    // children still leaves four records.
    bool all = true;
    for (const auto& child : parent.children)
        if (child->name == name)
            all &= read(*child);
    return all;
}

// The record whose number stands in the attribute; null without the attribute, too.
template <class Record>
static Record* FindReferenced(const char* name, const XMLDOMNodeAString& element,
                              const BasicMap<unsigned, Record*>& records) {
    // Null has two meanings here: no attribute, or one that leads to no record. Callers that allow
    // the first but not the second ask FindAttribute afterwards to tell them apart.
    unsigned number = 0;
    const auto found = ReadIntAttribute(name, element, number) ? records.find(number) : records.end();
    return found == records.end() ? nullptr : found->second;
}

// Reads the number that an element gives its record. Without one, or with one that is taken, `loader` gets the error.
template <class Error, class Record>
static bool ReadRefID(const XMLDOMNodeAString& element, const BasicMap<unsigned, Record*>& records, unsigned& refID,
                      ModelLoader& loader) {
    // PartError takes the part concerned as its first argument, and there is none yet. The other
    // error types take the detail alone, so the choice must be made at compile time. The lambda
    // answers false so that callers can return it directly.
    const auto refuse = [&](typename Error::Detail detail) {
        if constexpr (std::is_same_v<Error, ModelLoader::PartError>)
            loader.AddError(new Error(nullptr, detail));
        else
            loader.AddError(new Error(detail));
        return false;
    };
    if (!ReadIntAttribute("refID", element, refID))
        return refuse(Error::MissingRefID);
    // This only checks the number. The caller enters it in the map once its record exists, so a
    // record refused in between leaves its number free for a later one.
    return !records.Contains(refID) || refuse(Error::ReusedRefID);
}

// Exchanges the number at most once. After the first match the search ends, so a successor that is
// itself listed as retired further down is not replaced again. Numbers that are not listed stay as
// they are.
static void ReplaceRetiredDesign(unsigned& designID) {
    for (const DesignReplacement& replacement : DesignReplacements5())
        if (replacement.retired == designID) {
            designID = replacement.successor;
            return;
        }
}

// Constructor and destructor are defined here because the header merely declares KnownDesigns,
// while this file includes its full type for the RefPointer member.
ModelLoaderQBFML5::ModelLoaderQBFML5(const KnownDesigns* catalogue) : database(catalogue) {}
ModelLoaderQBFML5::~ModelLoaderQBFML5() = default;

bool ModelLoaderQBFML5::Load(const AString& text, StorageScene2& model, unsigned flags) {
    // One loader can be used for several documents. Numbers left from the last one would count as
    // reused or lead to records of another model, and an old brick set version would correct
    // placements that need none. The maps do not keep their records alive, so they are emptied
    // before the model lets go of them.
    ClearErrors();
    cameras.Clear();
    bricks.Clear();
    parts.Clear();
    bones.Clear();
    rigids.Clear();
    brickSetVersion = {};
    model.Clear();

    const RefPointer<XMLDOMAString> root(new XMLDOMAString);
    const RefPointer<Tester> tester(new Tester(*this));
    // A guide that is nested too deeply is of no use, but its model is.
    if (!root->Parse(text, tester.Get(), "BuildingInstructions")) {
        // When the tester refused the root, CheckRoot has already added the precise error. Only a
        // failure without one is reported as a parser error.
        if (errorMask == 0)
            AddError(new ParserError);
        return false;
    }
    root->GetAttribute("name", model.name);
    // Must come before ReadBricks: it finds the brick set version on which the correction of each
    // part depends.
    ReadMetas(*root, model);
    bool complete = ReadCameras(*root, model);
    if (const Element* behaviors = root->FindChild("Behaviors"))
        complete &= ReadBehaviors(*behaviors, model.behaviors);
    // With `&=` each section is read even when an earlier one failed. The caller may thus get
    // false together with a model that holds all that could be read.
    complete &= ReadBricks(*root, model);
    complete &= ReadGroupSystems(*root, model);
    complete &= ReadRigidSystems(*root, model, flags);
    complete &= ReadBuildingInstructions(*root, model);
    return complete;
}

// Called by the Tester while the document is still being parsed, so it can rely on the root's name
// and attributes but not on its children. Both parts of the version must match: 5.1 is refused
// just as 4.0 is.
bool ModelLoaderQBFML5::CheckRoot(const Element& root) {
    if (root.name != "QBFML") {
        AddError(new ContentError(ContentError::MissingQBFMLTag));
        return false;
    }
    constexpr Version expected{.major = 5};
    Version actual;
    ReadIntAttribute("versionMajor", root, actual.major);
    ReadIntAttribute("versionMinor", root, actual.minor);
    if (actual == expected)
        return true;
    AddError(new VersionError(expected, actual));
    return false;
}

void ModelLoaderQBFML5::ReadMetas(const Element& root, StorageScene2& model) {
    const Element* metas = root.FindChild("Meta");
    if (!metas)
        return;
    for (const auto& element : metas->children) {
        StorageScene2::Meta meta;
        meta.name = FromUTF8(element->name);
        for (const auto& attribute : element->attributes)
            meta.attributes.PushBack({FromUTF8(attribute.first), FromUTF8(attribute.second)});
        element->GetText(meta.text);
        // Entries of all names are kept in the model; BrickSet is merely read a second time for
        // its version. Without that attribute brickSetVersion keeps its major number 0, and
        // ReadPart then leaves placements alone.
        if (const String* version = meta.name == "BrickSet" ? meta.FindAttribute("version") : nullptr)
            ParseVersion(brickSetVersion, *version);
        model.metas.PushBack(std::move(meta));
    }
}

bool ModelLoaderQBFML5::ReadCameras(const Element& root, StorageScene2& model) {
    const Element* section = root.FindChild("Cameras");
    // A missing section is no failure, since a model can do without cameras. Only a section with a
    // faulty camera makes this false.
    return !section ||
           ForEachChild(*section, "Camera", [&](const Element& element) { return ReadCamera(element, model); });
}

bool ModelLoaderQBFML5::ReadCamera(const Element& element, StorageScene2& model) {
    unsigned refID = 0;
    // The number is the one thing a camera must have. The answers of the attribute readers below
    // are not looked at, so a camera without a name or distance is still accepted.
    if (!ReadRefID<CameraError>(element, cameras, refID, *this))
        return false;
    const RefPointer<StorageScene2::Camera> camera(new StorageScene2::Camera);
    element.GetAttribute("name", camera->name);
    ReadFloatAttribute("distance", element, camera->distance);
    ReadFloatAttribute("fieldOfView", element, camera->fieldOfView);
    ReadBoolAttribute("orthographic", element, camera->orthographic);
    ReadTransformation(element, camera->transformation);
    cameras[refID] = camera.Get();
    model.cameras.PushBack(camera);
    return true;
}

// Serves bricks, parts, bones, groups and the document itself, which all keep their behaviors in
// the same kind of array. Its errors name no part because it does not know whose behaviors it
// reads.
bool ModelLoaderQBFML5::ReadBehaviors(const Element& parent, BasicArray<StorageScene2::Behavior>& behaviors) {
    const auto refuse = [this](const char* problem) {
        const RefPointer<PartError> error(new PartError(nullptr, PartError::Misc));
        error->description = problem;
        AddError(error.Get());
        return false;
    };
    return ForEachChild(parent, "Behavior", [&](const Element& element) {
        behaviors.PushBack({});
        // The reference points into the array, so nothing may be added to `behaviors` until this
        // element is done. The attributes go to the behavior's own array and do not disturb it.
        StorageScene2::Behavior& behavior = behaviors.Back();
        if (!element.GetAttribute("BehaviorName", behavior.name))
            return refuse("Behavior without a name");
        return ForEachChild(element, "Attribute", [&](const Element& child) {
            StorageScene2::Attribute attribute;
            // A key that is there but empty is refused like a missing one. A missing value is
            // accepted, and the attributes after a refused one are still read.
            if (!child.GetAttribute("Key", attribute.key) || attribute.key.IsEmpty())
                return refuse("Attribute without a key");
            child.GetAttribute("Value", attribute.value);
            behavior.attributes.PushBack(std::move(attribute));
            return true;
        });
    });
}

bool ModelLoaderQBFML5::ReadBricks(const Element& root, StorageScene2& model) {
    const Element* section = root.FindChild("Bricks");
    // Unlike the other sections this one is required: without it the document counts as
    // incomplete.
    if (!section)
        return false;
    model.camera = FindReferenced("cameraRef", *section, cameras);
    // A section without cameraRef simply has no camera. A reference that leads nowhere is
    // reported, but the bricks are read all the same and the result does not suffer.
    if (!model.camera && FindAttribute("cameraRef", *section))
        AddError(new CameraError(CameraError::NonExistingCamera));
    return ForEachChild(*section, "Brick", [&](const Element& element) { return ReadBrick(element, model); });
}

bool ModelLoaderQBFML5::ReadBrick(const Element& element, StorageScene2& model) {
    unsigned refID = 0, designID = 0;
    if (!ReadRefID<BrickError>(element, bricks, refID, *this))
        return false;
    // Zero is treated like a missing design. The check comes before the brick is entered anywhere,
    // so a refused brick takes its parts with it, and later references to those find nothing.
    if (!ReadIntAttribute("designID", element, designID) || designID == 0) {
        AddError(new BrickError(BrickError::MissingDesignID));
        return false;
    }
    const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(designID));
    element.GetAttribute("itemNos", brick->itemNos);
    // The brick is in the model before its parts are read. If one of them fails, the brick stays
    // with the others, and only the answer becomes false.
    bricks[refID] = brick.Get();
    model.bricks.PushBack(brick);
    bool complete = ReadBehaviors(element, brick->behaviors);
    complete &= ForEachChild(element, "Part", [&](const Element& child) { return ReadPart(child, *brick); });
    ReplaceRetiredDesign(brick->designID);
    return complete;
}

bool ModelLoaderQBFML5::ReadPart(const Element& element, StorageScene2::Brick& brick) {
    unsigned refID = 0, designID = 0;
    if (!ReadRefID<PartError>(element, parts, refID, *this))
        return false;
    if (!ReadIntAttribute("designID", element, designID) || designID == 0) {
        AddError(new PartError(nullptr, PartError::MissingDesignID));
        return false;
    }
    const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(designID));
    // An unreadable material list is reported but does not refuse the part by itself. What counts
    // is whether the list holds a material afterwards.
    if (!ReadIdList("materials", element, part->materials, 0))
        AddError(new PartError(part.Get(), PartError::WrongMaterial));
    if (part->materials.IsEmpty()) {
        AddError(new PartError(part.Get(), PartError::MissingMaterial));
        return false;
    }
    // The file leaves the body out: it carries no decoration.
    if (!ReadIdList("decoration", element, part->decorations, 1))
        AddError(new PartError(part.Get(), PartError::WrongDecoration));
    // From here on the part can be referenced. A part refused above never gets this far, so a
    // PartRef to its number ends in NonExistingPart.
    parts[refID] = part.Get();
    part->brick = &brick;
    brick.parts.PushBack(part);
    bool complete = ReadBehaviors(element, part->behaviors);
    complete &= ForEachChild(element, "Bone", [&](const Element& child) { return ReadBone(child, *part); });
    // The design is replaced before the two calls below, so both look up the successor's number
    // and not the one in the file.
    ReplaceRetiredDesign(part->designID);
    // Without the brick set's version nobody knows how the file meant its placements.
    if (brickSetVersion.major != 0) {
        // The order matters for a part saved with one bone: the correction moves that bone, and
        // the split then derives all the others from it. The other way round, only the first bone
        // would be corrected.
        CorrectPlacement(*part);
        SplitIntoBones(*part);
    }
    return complete;
}

bool ModelLoaderQBFML5::ReadBone(const Element& element, StorageScene2::Part& part) {
    unsigned refID = 0;
    if (!ReadRefID<BoneError>(element, bones, refID, *this))
        return false;
    const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
    // Entered by number so that the boneRefs of a Rigid can find it later. The bone is attached to
    // its part before its behaviors are read and stays there if those are faulty.
    bones[refID] = bone.Get();
    bone->part = &part;
    part.bones.PushBack(bone);
    ReadTransformation(element, bone->transformation);
    return ReadBehaviors(element, bone->behaviors);
}

void ModelLoaderQBFML5::CorrectPlacement(StorageScene2::Part& part) const {
    if (part.bones.IsEmpty())
        return;
    for (const PlacementCorrection& correction : PlacementCorrections5()) {
        // A correction holds up to and including its version: one marked 3.2 changes files of 3.1
        // and 3.2 but not of 3.3. The loop does not stop at a match, so several corrections of one
        // design are applied in the order of the table.
        if (correction.designID != part.designID || brickSetVersion > correction.version)
            continue;
        Matrix3D move;
        // The table has degrees and the matrix gets radians: 90 becomes Pi / 2. Only the first
        // bone is moved.
        move.RotateX(correction.angleDegrees * Pi / 180);
        move.SetPosition(correction.translation);
        part.bones[0]->transformation *= move;
    }
}

void ModelLoaderQBFML5::SplitIntoBones(StorageScene2::Part& part) const {
    // Parts that already have several bones were saved in full and must not be split again. A part
    // without bones has no placement to start from.
    if (!database || part.bones.Size() != 1)
        return;
    // This local array hides the member map of the same name. It is empty for designs that have no
    // flexible bones, and the part then keeps its single one.
    const BasicArray<Matrix3D> bones = database->GetFlexibleBonesOf(part.designID);
    if (bones.IsEmpty())
        return;
    // Copied because the next line overwrites the first bone. Each new bone is placed relative to
    // the whole part, not to the moved first bone. With three matrices the loop adds two bones,
    // and the part ends with three.
    const Matrix3D whole = part.bones[0]->transformation;
    part.bones[0]->transformation = whole * bones[0];
    for (unsigned i = 1; i < bones.Size(); ++i) {
        const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
        bone->transformation = whole * bones[i];
        // The added bones have no number in the file and are not entered in the map, so boneRefs
        // can only name the first one.
        bone->part = &part;
        part.bones.PushBack(bone);
    }
}

bool ModelLoaderQBFML5::ReadGroupSystems(const Element& root, StorageScene2& model) {
    const Element* section = root.FindChild("GroupSystems");
    return !section || ForEachChild(*section, "GroupSystem", [&](const Element& system) {
        model.groupSystems.PushBack({});
        return ForEachChild(system, "Group", [&](const Element& element) {
            return ReadGroup(element, model.groupSystems.Back().groups);
        });
    });
}

// Adds the group to its parent's list first and then fills it. Subgroups go through the same
// method with the group's own list as their target, which builds the tree. partRefs are looked up
// among the parts that ReadBricks has entered.
bool ModelLoaderQBFML5::ReadGroup(const Element& element, BasicArray<RefPointer<StorageScene2::Group>>& groups) {
    const RefPointer<StorageScene2::Group> group(new StorageScene2::Group);
    groups.PushBack(group);
    element.GetAttribute("name", group->name);
    ReadTransformation(element, group->transformation);
    ReadVector3("pivot", element, group->pivot);
    ReadRefList("partRefs", element, parts, group->parts);
    // The document is at most 1,000 levels deep, and so is this.
    ForEachChild(element, "Group", [&](const Element& child) { return ReadGroup(child, group->groups); });
    return ReadBehaviors(element, group->behaviors);
}

bool ModelLoaderQBFML5::ReadRigidSystems(const Element& root, StorageScene2& model, unsigned flags) {
    const Element* section = root.FindChild("RigidSystems");
    return !section || ForEachChild(*section, "RigidSystem", [&](const Element& element) {
        model.rigidSystems.PushBack({});
        StorageScene2::RigidSystem& system = model.rigidSystems.Back();
        // Rigids and joints are read in two passes, so a Joint may stand before the Rigids it
        // names. The map covers all systems read so far, not just this one.
        bool complete = ForEachChild(element, "Rigid", [&](const Element& child) { return ReadRigid(child, system); });
        // With SkipJoints the joints are not even looked at, so faulty ones neither add errors nor
        // make the result false.
        if (!(flags & SkipJoints))
            complete &= ForEachChild(element, "Joint", [&](const Element& child) { return ReadJoint(child, system); });
        return complete;
    });
}

bool ModelLoaderQBFML5::ReadRigid(const Element& element, StorageScene2::RigidSystem& system) {
    unsigned refID = 0;
    if (!ReadRefID<RigidError>(element, rigids, refID, *this))
        return false;
    const RefPointer<StorageScene2::Rigid> rigid(new StorageScene2::Rigid);
    system.rigids.PushBack(rigid);
    rigids[refID] = rigid.Get();
    ReadTransformation(element, rigid->transformation);
    ReadRefList("boneRefs", element, bones, rigid->bones);
    return true;
}

// Builds the joint in a local variable and adds it at the very end. A refusal on the way therefore
// leaves no half-filled joint in the system.
bool ModelLoaderQBFML5::ReadJoint(const Element& element, StorageScene2::RigidSystem& system) {
    const auto refuse = [&] {
        AddError(new JointError);
        return false;
    };
    StorageScene2::Joint joint;
    element.GetAttribute("name", joint.name);
    AString type;
    element.GetAttribute("type", type);
    if (type != "hinge" && type != "ball")
        return refuse();
    joint.type = type == "hinge" ? StorageScene2::Joint::Hinge : StorageScene2::Joint::Ball;

    int count = 0;
    for (const auto& child : element.children) {
        // A joint has two sides, and `count` is the index of the next free one. With three
        // RigidRefs the first two fill sides 0 and 1, and the third is passed over. With fewer,
        // the remaining side is left untouched.
        if (child->name != "RigidRef" || count == 2)
            continue;
        StorageScene2::Joint::Side& side = joint.sides[count++];
        side.rigid = FindReferenced("rigidRef", *child, rigids);
        // A side may leave out rigidRef and then has no rigid. A number that is given but unknown
        // refuses the whole joint.
        if (!side.rigid && FindAttribute("rigidRef", *child))
            return refuse();
        ReadVector3("a", *child, side.a);
        ReadVector3("z", *child, side.z);
        ReadVector3("t", *child, side.t);
    }
    system.joints.PushBack(std::move(joint));
    return true;
}

bool ModelLoaderQBFML5::ReadBuildingInstructions(const Element& root, StorageScene2& model) {
    const Element* section = root.FindChild("BuildingInstructions");
    return !section || ForEachChild(*section, "BuildingInstruction", [&](const Element& element) {
        model.buildingInstructions.PushBack({});
        StorageScene2::BI& instructions = model.buildingInstructions.Back();
        element.GetAttribute("name", instructions.name);
        bool complete = true;
        // Goes through all children instead of asking for one name at a time, because steps and
        // cameras must keep the order in which they stand in the file.
        for (const auto& child : element.children)
            complete &= ReadEvent(*child, false, instructions.events);
        return complete;
    });
}

// Picks the reader by the element's name. A PartRef counts only inside a step; outside, it is
// passed over like an unknown element and does not make the guide incomplete.
bool ModelLoaderQBFML5::ReadEvent(const Element& element, bool inStep,
                                  BasicArray<RefPointer<StorageScene2::BIEvent>>& events) {
    if (element.name == "Step")
        return ReadStep(element, events);
    if (element.name == "Camera")
        return ReadCameraEvent(element, events);
    if (inStep && element.name == "PartRef")
        return ReadPartEvent(element, events);
    return true;
}

bool ModelLoaderQBFML5::ReadStep(const Element& element, BasicArray<RefPointer<StorageScene2::BIEvent>>& events) {
    const RefPointer<StorageScene2::BIStep> step(new StorageScene2::BIStep);
    events.PushBack(step);
    element.GetAttribute("name", step->name);
    ReadBoolAttribute("exploded", element, step->exploded);
    if (step->exploded)
        ReadVector3("a", element, step->a);
    bool complete = true;
    // Steps may contain steps: ReadEvent comes back here for them with this step's list. A faulty
    // child is left out while the step and its other children remain.
    for (const auto& child : element.children)
        complete &= ReadEvent(*child, true, step->children);
    return complete;
}

bool ModelLoaderQBFML5::ReadCameraEvent(const Element& element,
                                        BasicArray<RefPointer<StorageScene2::BIEvent>>& events) {
    StorageScene2::Camera* camera = FindReferenced("cameraRef", element, cameras);
    // Without cameraRef the event is kept with a null camera. Only a reference that leads to no
    // camera is refused.
    if (!camera && FindAttribute("cameraRef", element)) {
        AddError(new BIError(BIError::NonExistingCamera));
        return false;
    }
    events.PushBack(RefPointer<StorageScene2::BIEvent>(new StorageScene2::BICamera(camera)));
    return true;
}

bool ModelLoaderQBFML5::ReadPartEvent(const Element& element, BasicArray<RefPointer<StorageScene2::BIEvent>>& events) {
    StorageScene2::Part* part = FindReferenced("partRef", element, parts);
    // Stricter than for cameras: an event without a part would place nothing, so a missing partRef
    // is an error just like an unknown number.
    if (!part) {
        AddError(new BIError(BIError::NonExistingPart));
        return false;
    }
    const RefPointer<StorageScene2::BIPart> event(new StorageScene2::BIPart(part));
    ReadBoolAttribute("exploded", element, event->exploded);
    // The transformation is read only for exploded parts; for others it is ignored even if the
    // file has one.
    if (event->exploded)
        ReadTransformation(element, event->transformation);
    events.PushBack(event);
    return true;
}
}
