#pragma once
#include "View/BrickBatch.h"
#include <list>
#include <tuple>

namespace PLOQ {
class Camera;

// The stiff parts of a view, sorted into batches by where they stand and what they are made of. Changing a part costs
// the batches that it is in, however large the model is.
class BrickBatches {
public:
    explicit BrickBatches(SceneResources& caches) : resources(caches) {}

    // The part has these slices from now on, where it stands now; with none it is gone. It is kept alive meanwhile.
    void Place(Part& part, const BasicArray<VisibleSlice>& slices);
    // Of all that have slices, in the order in which they were made.
    BasicArray<RefPointer<Part>> GetParts() const;

    void ForgetBodies() { areBodiesForgotten = true; }
    // After bodies have moved. Answers the parts that must be placed anew.
    BasicArray<RefPointer<Part>> FollowMoves();

    bool IsBuilt() const { return stale.IsEmpty(); }
    // One of the batches that have changed.
    void BuildNext();
    // What the graphics card had no room for, until it refuses once more.
    void BuildRefused();

    void Queue(RenderQueue& queue, const Camera& camera, float fadedOpacity) const;
    unsigned CountTriangles() const;

private:
    // The body's creation number or 0 for any; the cube of the world; the material's number; the role.
    using Key = std::tuple<std::uint64_t, int, int, int, unsigned, PartRole>;
    struct Batch : BrickBatch {
        // None for a batch that takes no further members.
        std::optional<Key> key;
        unsigned index = 0;
        bool isStale = false, isRefused = false;
    };
    struct Record {
        RefPointer<Part> part;
        std::list<BatchMember> members;
        // It has left a batch of other bodies behind, and would do so again.
        bool isMoving = false;
    };

    static Key MakeKey(const BatchMember& member, const Record& record);
    Batch& FindBatchFor(const BatchMember& member, const Record& record);
    void MarkStale(Batch& batch);
    bool Build(Batch& batch);
    void Delete(Batch& batch);

    SceneResources& resources;
    std::unordered_map<const Part*, Record> records;
    BasicArray<std::unique_ptr<Batch>> batches;
    BasicMap<Key, BasicArray<Batch*>> batchesByKey;
    BasicArray<Batch*> stale;
    bool areBodiesForgotten = false, isCardFull = false;
    BrickGeometry scratch;
};
}
