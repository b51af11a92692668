/*
 * Turns the records of a stored model into bricks and groups of a scene. Each brick is first built
 * by itself, part by part and bone by bone, and a record that can't be built as a whole is set
 * aside. The built bricks are then inserted in one batch, and those that got into the scene are
 * entered in the map from records to objects. Groups come last, since they look up their parts in
 * that map. A callback can leave out single bricks, and can cancel while the bricks are built or
 * inserted.
 */
#include "Model/SceneLoading.h"
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/Primitive.h"
#include "Foundation/Rotation.h"
#include "Foundation/TraceHook.h"
#include "Model/Brick.h"
#include "Model/BrickConnect.h"
#include "Model/BrickGroup.h"
#include "Model/PrimitiveElement.h"
#include "Model/SceneMaps.h"
#include "Model/SceneSnapshot.h"

// From the model of a file to a scene.
namespace PLOQ {
namespace {
// Inserting the bricks is the last three quarters of the work.
class LoadBatchInsertProgressCallback : public Scene::BatchInsertProgressCallback {
public:
    explicit LoadBatchInsertProgressCallback(Scene::LoadCallback* newCallback) : callback(newCallback) {}
    // Without a callback the insertion goes on. The division drops the rest: 50 percent of the
    // insertion is told as 25 + 37 = 62.
    bool Report(int percent) override { return !callback || callback->Progress(25 + percent * 3 / 4); }

private:
    Scene::LoadCallback* callback;
};
}

// --- Building bricks ---

// Models come from outside. One place that is none would spoil the search trees for the whole scene.
static bool IsPlace(const Matrix3D& transform) {
    constexpr float farthest = 1e9f; // its square is still a number
    // All 16 numbers have to pass. A NaN fails the comparison and an infinity isn't below the
    // limit, so neither gets as far as the test of the rotation.
    return std::all_of(transform.m, transform.m + 16, [](float value) { return Abs(value) < farthest; }) &&
           IsRotation(transform, 0.05f);
}

// The bones of a flexible part hang on each other, however they are bent.
static bool HoldsTogether(const Part& part) {
    // Null for a bone or field number that the part doesn't have. A negative number turns into a
    // huge unsigned one and is refused as well.
    const auto getField = [&](unsigned bone, unsigned field) -> const ConnectionField* {
        const bool exists = bone < part.GetElements().Size() && field < part.GetElements()[bone]->GetFields().Size();
        return exists ? part.GetElements()[bone]->GetFields()[field].Get() : nullptr;
    };
    const auto getWorld = [](const ConnectionField& field) {
        return field.GetContext()->GetWorldTransformation() * field.GetTransformation();
    };
    for (int i = 0; i < static_cast<int>(part.GetElements().Size()); ++i) {
        const auto& [neighbour, ownField, neighbourField] = part.GetElements()[i]->GetBone().flexCheckConnection;
        // A bone that names itself as its neighbour has nothing to hang on, and passes.
        if (neighbour == i)
            continue;
        const ConnectionField *own = getField(i, ownField), *other = getField(neighbour, neighbourField);
        if (!own || !other ||
            !ConnectionField::Connects(own->TestConnection(getWorld(*own), *other, getWorld(*other), nullptr)))
            return false;
    }
    return true;
}

// Null when the catalogue has no such part, or when the record makes none of it.
static RefPointer<Part> BuildPart(const StorageScene2::Part& record, BrickConnect& brickConnect,
                                  const BrickDatabase& database) {
    const Primitive* primitive = database.GetPrimitive(record.designID);
    const auto isPlaced = [](const RefPointer<StorageScene2::Bone>& bone) {
        return bone && IsPlace(bone->transformation);
    };
    // Bone i of the record becomes bone i of the primitive, so their numbers must agree. A null
    // bone counts as one without a place. All of this is settled before anything is created.
    if (!primitive || record.bones.Size() != primitive->bones.Size() ||
        !std::all_of(record.bones.begin(), record.bones.end(), isPlaced))
        return nullptr;
    const RefPointer<Part> part = brickConnect.CreatePart(primitive);
    for (unsigned i = 0; i < record.bones.Size(); ++i) {
        const StorageScene2::Bone& bone = *record.bones[i];
        const RefPointer<PrimitiveElement> element =
            brickConnect.CreatePrimitiveElement(primitive, i, bone.transformation);
        // HoldsTogether reaches the elements through the part, so each of them has to join it
        // here.
        element->SetPart(part.Get());
        FromStorage(bone.behaviors, *element);
    }
    part->SetMaterials(record.materials);
    part->SetDecorations(record.decorations);
    FromStorage(record.behaviors, *part);
    // Checked when all elements have their places, since a bone may hang on one with a higher
    // number.
    return HoldsTogether(*part) ? part : nullptr;
}

// False when one of them can't be built.
static bool BuildParts(const StorageScene2::Brick& record, Brick& brick, BrickConnect& brickConnect,
                       const BrickDatabase& database) {
    // Far more than any assembly has. All pairs within a brick are tried for connections.
    constexpr unsigned mostBones = 256;
    std::size_t bones = 0;
    for (const RefPointer<StorageScene2::Part>& partRecord : record.parts) {
        bones += partRecord->bones.Size();
        // Counted before the part is built, so that a huge record costs no more than the parts
        // before this one. 256 bones in a brick still pass, 257 don't.
        if (bones > mostBones)
            return false;
        const RefPointer<Part> part = BuildPart(*partRecord, brickConnect, database);
        if (!part)
            return false;
        // When a later part fails, the brick keeps those it has so far. The caller drops such a
        // brick as a whole.
        part->SetBrick(&brick);
    }
    return !record.parts.IsEmpty();
}

// --- Loading ---

// For whoever wonders why a model lacks something.
static void DumpUnplacedBricks(const Scene& scene, const BasicArray<RefPointer<Brick>>& unplaced) {
    constexpr unsigned red = 21;
    BasicMap<Part*, unsigned> marked;
    for (const RefPointer<Brick>& brick : unplaced)
        for (const RefPointer<Part>& part : brick->GetParts())
            marked[part.Get()] = red;
    DumpSnapshot(scene, marked, "UnplaceableBricksDump");
}

// Pairs records and objects by their numbers. That holds because parts and elements are made in
// the order of the record, and because a brick with one part missing is given up entirely and
// never gets here.
static void Register(const StorageScene2::Brick& record, Brick& brick, SceneLoadMap& loaded) {
    loaded.bricks[&record] = &brick;
    for (unsigned i = 0; i < record.parts.Size(); ++i) {
        const StorageScene2::Part& partRecord = *record.parts[i];
        loaded.parts[&partRecord] = &brick.GetPart(i);
        for (unsigned bone = 0; bone < partRecord.bones.Size(); ++bone)
            loaded.elements[partRecord.bones[bone].Get()] = brick.GetPart(i).GetElements()[bone].Get();
    }
}

// Goes through the groups level by level. The list starts with the top groups of all systems,
// which have no parent, and each group appends its children, so a parent is in the scene before
// its children are added to it.
static void LoadGroups(const StorageScene2& model, const SceneLoadMap& loaded, Scene& scene) {
    struct Child {
        const StorageScene2::Group* record;
        BrickGroup* parent;
    };
    BasicArray<Child> open;
    for (const StorageScene2::GroupSystem& system : model.groupSystems)
        for (const RefPointer<StorageScene2::Group>& record : system.groups)
            open.PushBack({record.Get(), nullptr});
    // The list grows during the walk, so it is walked by number and its size is asked anew each
    // time.
    for (unsigned i = 0; i < open.Size(); ++i) {
        // A copy, because PushBack below may move the entries.
        const auto [record, parent] = open[i];
        BasicArray<RefPointer<Part>> parts;
        for (const RefPointer<StorageScene2::Part>& partRecord : record->parts) {
            // Parts whose brick was left out, not built or not placed have no entry, and the group
            // goes without them. A group that loses all its parts this way is still made.
            const auto found = loaded.parts.find(partRecord.Get());
            if (found != loaded.parts.end())
                parts.PushBack(found->second);
        }
        const RefPointer<BrickGroup> group = scene.GetBrickConnect()->CreateBrickGroup(&scene);
        group->SetName(record->name);
        group->SetFrame(record->transformation, record->pivot);
        FromStorage(record->behaviors, *group);
        scene.AddBrickGroup(*group, parent, parts, {});
        for (const RefPointer<StorageScene2::Group>& child : record->groups)
            open.PushBack({child.Get(), group.Get()});
    }
}

// False when the callback cancels the building or when the insertion returns false; `unbuilt` may
// have entries by then. Bricks that the callback doesn't accept go into neither list.
bool Scene::LoadFromStorageScene2(const StorageScene2& model, SceneLoadMap& loaded,
                                  BasicArray<RefPointer<StorageScene2::Brick>>& unplaced,
                                  BasicArray<RefPointer<StorageScene2::Brick>>& unbuilt, const BrickDatabase& database,
                                  LoadCallback* callback, CollisionReporter* reporter) {
    if (!model.FindMeta("BrickSet"))
        TraceLine("File does not contain brick set version, no hot fixes possible.");

    // records[i] is the record of built[i]. Both grow only at the end of the loop, when nothing
    // can skip the brick any more.
    BasicArray<RefPointer<StorageScene2::Brick>> records;
    BasicArray<RefPointer<Brick>> built, rejected;
    for (unsigned i = 0; i < model.bricks.Size(); ++i) {
        const RefPointer<StorageScene2::Brick>& record = model.bricks[i];
        // Building fills the first quarter: of 200 bricks, the 50th reports 25 * 50 / 200, cut to
        // 6.
        if (callback && !callback->Progress(static_cast<int>(25 * (i + 1.0) / model.bricks.Size())))
            return false;
        const RefPointer<Brick> brick = brickConnect->CreateBrick(record->designID);
        brick->SetItemNumbers(record->itemNos);
        // The callback sees the brick with its numbers, but before it has any parts.
        if (callback && !callback->AcceptBrick(*record, *brick))
            continue;
        if (!BuildParts(*record, *brick, *brickConnect, database)) {
            unbuilt.PushBack(record);
            continue;
        }
        FromStorage(record->behaviors, *brick);
        records.PushBack(record);
        built.PushBack(brick);
    }

    // Lives to the end of the method, so that the bricks and the groups belong to one update.
    const SceneUpdate update(this);
    LoadBatchInsertProgressCallback progress(callback);
    if (!BatchInsert(built, rejected, &progress, Collisions::AreTestedFirst, reporter))
        return false;
    // The bricks tell by their scene whether they were placed. `rejected` holds bricks only, and
    // wouldn't lead back to their records.
    for (unsigned i = 0; i < built.Size(); ++i)
        if (built[i]->GetScene())
            Register(*records[i], *built[i], loaded);
        else
            unplaced.PushBack(records[i]);
    if (!rejected.IsEmpty())
        DumpUnplacedBricks(*this, rejected);
    LoadGroups(model, loaded, *this);
    FromStorage(model.behaviors, *this);
    return true;
}
}
