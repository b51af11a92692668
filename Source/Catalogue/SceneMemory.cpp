/*
 * Estimates how many bytes a scene takes when a stored model is opened, by counting its contents
 * and multiplying by fixed prices. EstimateSceneMemory adds up groups, guide events and bricks,
 * and counts the parts by design. Each design is then priced once, from its bones, collision
 * volumes and connection fields, and multiplied by its number of parts.
 */
#include "Catalogue/SceneMemory.h"
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/Primitive.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "ModelFiles/StorageScene2.h"
#include <algorithm>

namespace PLOQ {
// Fitted to scenes of each design. Bench/Editing/OpeningBench.cpp shows whether they still hold.
static constexpr unsigned BoneBytes = 5600, FieldBytes = 500, ShapeBytes = 320, JointBytes = 5800;
static constexpr unsigned BrickBytes = 500, GroupBytes = 2000, GuideEventBytes = 1250;

static std::uint64_t EstimateField(const ConnectionField& field) {
    if (field.GetFieldType() != ConnectionField::Planar)
        return FieldBytes;
    const BasicArray<ConnectionPoint>& cells = static_cast<const ConnectionFieldPlanar&>(field).GetCells();
    const std::uint64_t knobs =
        std::ranges::count_if(cells, [](const ConnectionPoint& cell) { return cell.flags & ConnectionPoint::HasKnob; });
    // Showing a face takes more for each knob the larger the face is.
    const unsigned shownKnobBytes = knobs > 64 ? 650 : knobs > 8 ? 100 : 0;
    // Sixteen knobs take 16 * (320 + 100) = 6720 bytes on top of the field and its cells.
    return FieldBytes + cells.Size() * sizeof(ConnectionPoint) + knobs * (ShapeBytes + shownKnobBytes);
}

static std::uint64_t EstimateDesign(const Primitive* design) {
    if (!design)
        return 0;
    // Three bones have two joints between them. This relies on a primitive having at least one
    // bone.
    std::uint64_t bytes = (design->bones.Size() - 1) * JointBytes;
    for (const Primitive::Bone& bone : design->bones) {
        bytes += BoneBytes + bone.collisionVolumes.Size() * ShapeBytes;
        for (const RefPointer<ConnectionField>& field : bone.connectionFields)
            bytes += EstimateField(*field);
    }
    return bytes;
}

static std::uint64_t CountGroups(const StorageScene2& model) {
    BasicArray<const StorageScene2::Group*> groups;
    for (const StorageScene2::GroupSystem& system : model.groupSystems)
        for (const RefPointer<StorageScene2::Group>& group : system.groups)
            groups.PushBack(group.Get());
    // The list grows while it is walked, so nested groups are reached at every depth. An index is
    // used because adding may move the elements.
    for (unsigned i = 0; i < groups.Size(); ++i)
        for (const RefPointer<StorageScene2::Group>& child : groups[i]->groups)
            groups.PushBack(child.Get());
    return groups.Size();
}

static std::uint64_t CountGuideEvents(const StorageScene2& model) {
    BasicArray<RefPointer<StorageScene2::BIEvent>> events;
    for (const StorageScene2::BI& guide : model.buildingInstructions)
        events.Append(guide.events);
    // A step counts itself, and its children join the end of the list to be looked at in turn.
    for (unsigned i = 0; i < events.Size(); ++i)
        if (events[i]->type == StorageScene2::BIEvent::Step)
            events.Append(static_cast<const StorageScene2::BIStep&>(*events[i]).children);
    return events.Size();
}

std::uint64_t EstimateSceneMemory(const StorageScene2& model, const BrickDatabase& database) {
    BasicMap<unsigned, std::uint64_t> countByDesign;
    std::uint64_t bytes = CountGroups(model) * GroupBytes;
    // One event for each brick is in the price of the brick.
    bytes +=
        (std::max<std::uint64_t>(CountGuideEvents(model), model.bricks.Size()) - model.bricks.Size()) * GuideEventBytes;
    for (const RefPointer<StorageScene2::Brick>& brick : model.bricks) {
        // Three parts make 500 + 2 * 5800 = 12100 bytes. Without parts the subtraction would wrap.
        bytes +=
            brick->parts.IsEmpty() ? BrickBytes : BrickBytes + std::uint64_t{JointBytes} * (brick->parts.Size() - 1);
        for (const RefPointer<StorageScene2::Part>& part : brick->parts)
            ++countByDesign[part->designID];
    }
    for (const auto& [designID, count] : countByDesign)
        bytes += count * EstimateDesign(database.GetPrimitive(designID));
    return bytes;
}
}
