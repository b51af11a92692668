/*
 * Sorts the slices of parts into batches and rebuilds only the batches that a change has touched.
 * Place compares a part's new slices with the members it has, and puts each batch it alters on the
 * stale list, from which BuildNext takes one per call. After bodies have moved, FollowMoves shifts
 * what it can and answers the parts that have to go through Place again. Batches point to members
 * that the records own, so a member must leave its batch before its record lets go of it.
 */
#include "View/BrickBatches.h"
#include "Foundation/Frustum.h"
#include "Foundation/TraceHook.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElement.h"
#include "Render/Camera.h"
#include <cmath>

namespace PLOQ {
static int FindCube(float coordinate) {
    // 32 knobs, with the origin in the middle of one. Beyond the limit there is only one cube.
    constexpr float side = 25.6f, limit = 1e6f;
    // Halves go up: 12.7 is in cube 0, 12.8 in cube 1, -12.8 still in cube 0. The limit also keeps
    // the cast within the range of int, and a coordinate that is not a number fails the comparison
    // and gets 0.
    return Abs(coordinate) < limit ? static_cast<int>(std::floor(coordinate / side + 0.5f)) : 0;
}

BrickBatches::Key BrickBatches::MakeKey(const BatchMember& member, const Record& record) {
    const GeometryPatch& patch = member.slice.patches.Front();
    // A point of the slice itself and not the element's origin, so the faces of a large part can
    // fall into different cubes.
    const Vector3 point =
        member.element.GetWorldTransform().TransformPoint(patch.geometry->positions[patch.firstVertex]);
    const RigidElement* body = record.isMoving ? member.element.GetRigidElement() : nullptr;
    // The 1 keeps a body with the creation number 0 apart from the key for any body.
    return {body ? body->GetCreationNumber() + 1 : 0, FindCube(point.x), FindCube(point.y), FindCube(point.z),
            member.slice.material->GetNumber(),       member.slice.role};
}

BrickBatches::Batch& BrickBatches::FindBatchFor(const BatchMember& member, const Record& record) {
    std::optional<Key> key;
    if (!member.slice.StandsAlone()) {
        key = MakeKey(member, record);
        Batch* found = nullptr;
        // Best is one that must be built anyway.
        for (Batch* batch : batchesByKey[*key])
            if ((!found || batch->isStale || !found->isStale) && batch->HasRoomFor(member.slice))
                found = batch;
        if (found)
            return *found;
    }
    batches.PushBack(std::make_unique<Batch>());
    Batch& batch = *batches.Back();
    batch.key = key;
    batch.index = batches.Size() - 1;
    // A batch without a key is not entered here, so no later search finds it.
    if (key)
        batchesByKey[*key].PushBack(&batch);
    return batch;
}

void BrickBatches::MarkStale(Batch& batch) {
    // A batch is on the list once at most. A second entry would still point to it after BuildNext
    // has deleted it.
    if (!std::exchange(batch.isStale, true))
        stale.PushBack(&batch);
}

void BrickBatches::Place(Part& part, const BasicArray<VisibleSlice>& slices) {
    Record& record = records[&part];
    record.part = &part;
    // A member stays only if its slice is still wanted and its element hasn't moved within the
    // batch. One that has moved leaves here and is added again below, perhaps to another batch.
    record.members.remove_if([&](BatchMember& member) {
        if (slices.Contains(member.slice) && member.batch->IsInPlace(member))
            return false;
        member.batch->Remove(member);
        MarkStale(static_cast<Batch&>(*member.batch));
        return true;
    });
    for (const VisibleSlice& slice : slices) {
        if (std::ranges::find(record.members, slice, &BatchMember::slice) != record.members.end())
            continue;
        // The batch keeps the member's address, so it is made in the list first; a std::list never
        // moves its elements.
        BatchMember& member = record.members.emplace_back(BatchMember{*part.GetElements().Front(), slice});
        Batch& batch = FindBatchFor(member, record);
        batch.Add(member);
        MarkStale(batch);
    }
    if (slices.IsEmpty())
        records.erase(&part);
}

BasicArray<RefPointer<Part>> BrickBatches::GetParts() const {
    BasicArray<RefPointer<Part>> parts;
    for (const auto& [part, record] : records)
        parts.PushBack(record.part);
    // The map has no order of its own that could be relied on.
    std::ranges::sort(parts, {}, [](const RefPointer<Part>& part) { return part->GetCreationNumber(); });
    return parts;
}

BasicArray<RefPointer<Part>> BrickBatches::FollowMoves() {
    BasicArray<RefPointer<Part>> strays;
    for (const std::unique_ptr<Batch>& batch : batches) {
        if (areBodiesForgotten)
            batch->ForgetBodies();
        batch->FollowMoves(strays);
    }
    areBodiesForgotten = false;
    // From now on MakeKey puts the body into the key of these parts, so they share batches only
    // with their own body. A part is in the answer once for each of its stray slices.
    for (const RefPointer<Part>& part : strays)
        records[part.Get()].isMoving = true;
    return strays;
}

void BrickBatches::Delete(Batch& batch) {
    if (batch.key) {
        BasicArray<Batch*>& neighbours = batchesByKey[*batch.key];
        neighbours.Erase(neighbours.Find(&batch));
        if (neighbours.IsEmpty())
            batchesByKey.erase(*batch.key);
    }
    // The last batch is about to fill the gap and needs its index beforehand: of five batches,
    // when number 1 goes, number 4 becomes number 1.
    batches.Back()->index = batch.index;
    batches.RemoveUnordered(&batches[batch.index]);
}

// The list must not be empty. Empty batches are deleted only here, so that one emptied by Place
// can be filled again before its turn.
void BrickBatches::BuildNext() {
    Batch& batch = *stale.Back();
    stale.PopBack();
    batch.isStale = false;
    if (batch.IsEmpty())
        Delete(batch);
    else
        Build(batch);
}

bool BrickBatches::Build(Batch& batch) {
    batch.isRefused = !batch.Build(resources, scratch);
    // The flag lets the message through once, until BuildRefused has got all batches built.
    if (batch.isRefused && !std::exchange(isCardFull, true))
        TraceLine("The graphics card has no room for some of the bricks. They are tried again with every picture.");
    return !batch.isRefused;
}

void BrickBatches::BuildRefused() {
    // all_of stops at the first batch that is refused again, so a full card costs one failed
    // attempt per call. While nothing is refused, the batches aren't even looked at.
    isCardFull = isCardFull && !std::ranges::all_of(batches, [this](const std::unique_ptr<Batch>& batch) {
                     return !batch->isRefused || Build(*batch);
                 });
}

static Frustum FindSight(const Camera& camera) {
    Matrix3D toWorld;
    if (!toWorld.Invert(camera.GetViewMatrix()))
        toWorld.SetIdentity();
    // The projection stretches by these two what lies at a distance of 1, so that the picture reaches from -1 to 1.
    const float right = 1 / camera.GetProjectionMatrix()[0], top = 1 / camera.GetProjectionMatrix()[5];
    const auto corner = [&](float x, float y) { return toWorld.TransformPoint({x, y, -1}); };
    Frustum sight;
    sight.Set(toWorld.GetPosition(), corner(-right, top), corner(right, top), corner(right, -top),
              corner(-right, -top));
    return sight;
}

void BrickBatches::Queue(RenderQueue& queue, const Camera& camera, float fadedOpacity) const {
    const Frustum sight = FindSight(camera);
    for (const std::unique_ptr<Batch>& batch : batches)
        if (batch->GetMesh() && sight.Classify(batch->GetSphere()) != Frustum::Place::Outside)
            QueueInRole(queue, *batch->GetMesh(), batch->GetMeshTransform(), batch->GetDepthFrom(sight.apex),
                        batch->GetRole(), fadedOpacity);
}

unsigned BrickBatches::CountTriangles() const {
    unsigned count = 0;
    for (const std::unique_ptr<Batch>& batch : batches)
        count += batch->CountTriangles();
    return count;
}
}
