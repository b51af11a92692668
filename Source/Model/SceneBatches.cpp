#include "Foundation/TimeSampler.h"
#include "Model/BatchInsertPhysicsCollisionCallback.h"
#include "Model/Brick.h"
#include "Model/CanConnectPhysicsCollisionCallback.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveElement.h"
#include "Model/SavedPlacesJudge.h"
#include "Model/SceneLoading.h"
#include <optional>

// Many bricks coming at once, or coming back.
namespace PLOQ {
namespace {
// Makes percents of a batch out of the elements that have been tested.
class BatchInsertPhysicsProgressCallback : public PhysicsProgressCallback {
public:
    BatchInsertPhysicsProgressCallback(Scene::BatchInsertProgressCallback* newProgress, int newShare)
        : progress(newProgress), share(newShare) {}
    bool Report(unsigned index, unsigned count) override {
        goesOn = !progress || progress->Report(static_cast<int>(static_cast<float>(index) / count * share));
        return goesOn;
    }

    bool goesOn = true;

private:
    Scene::BatchInsertProgressCallback* progress;
    int share;
};
}

// The steps of one batch, in their order.
class Scene::BatchInsertion {
public:
    BatchInsertion(Scene& target, const BasicArray<RefPointer<Brick>>& batch, BatchInsertProgressCallback* listener)
        : scene(target), inserted(batch), progress(listener) {}

    bool Report(int percent) { return !progress || progress->Report(percent); }
    // These two answer false when they were cancelled.
    bool FindCollisions(int share, CollisionReporter* reporter);
    bool InsertFitting(Blocked blocked, int firstPercent, int lastPercent);
    // FindCollisions takes every knob to be there. Where knobs are covered, those of the rejected bricks too, there can
    // be room after all, as there was when the user put the brick there.
    void InsertAtCoveredKnobs();

    UniqueList<Brick> rejected;

private:
    // For a brick with the connections that it would make.
    bool HasRoom(const RefPointer<Brick>& brick, const BasicArray<PrimitiveConnectionInfo>& connections,
                 SavedPlacesJudge::Knobs knobs) const;

    Scene& scene;
    const BasicArray<RefPointer<Brick>>& inserted;
    BatchInsertProgressCallback* progress; // may be null
};

bool Scene::BatchInsert(const BasicArray<RefPointer<Brick>>& inserted, BasicArray<RefPointer<Brick>>& rejected,
                        BatchInsertProgressCallback* progress, Collisions collisions, CollisionReporter* reporter) {
    BatchInsertion batch(*this, inserted, progress);
    if (inserted.IsEmpty()) {
        batch.Report(100);
        return true;
    }
    const SceneUpdate update(this);
    DetachManipulator();
    const bool testsFirst = collisions == Collisions::AreTestedFirst, asksPhysics = testsFirst && physicsChecks;
    const int tested = testsFirst ? 33 : 0, placed = testsFirst ? 67 : 50;
    // A turned joint can bring bricks side by side that don't fit on each other. Where the physics finds room for both,
    // a model that was saved like that comes back like that.
    const Blocked blocked = asksPhysics ? Blocked::IsLeftOut : Blocked::Fails;
    if (!batch.Report(0) || (asksPhysics && !batch.FindCollisions(tested, reporter)) || !batch.Report(tested) ||
        !batch.InsertFitting(blocked, tested, placed))
        return false;
    if (asksPhysics)
        batch.InsertAtCoveredKnobs();
    rejected.Append(batch.rejected.GetItems());
    batch.Report(100);
    return true;
}

// For bricks that are in no scene, their elements placed in the world.
static bool TestInsert(PhysicsScene& physicsScene, const BasicArray<RefPointer<Brick>>& inserted,
                       PhysicsCollisionCallback& judge, PhysicsProgressCallback* progress) {
    BasicArray<PhysicsPrimitiveElement*> shapes;
    BasicArray<const Matrix3D*> places;
    for (const RefPointer<Brick>& brick : inserted)
        for (const RefPointer<Part>& part : brick->GetParts())
            for (const RefPointer<PrimitiveElement>& element : part->GetElements()) {
                shapes.PushBack(&element->GetPhysicsElement());
                places.PushBack(&element->GetTransform());
            }
    return physicsScene.TestInsertPrimitiveElements(shapes.Size(), shapes.Data(), places.Data(), &judge, progress);
}

bool Scene::BatchInsertion::FindCollisions(int share, CollisionReporter* reporter) {
    static TimeSampler sampler("Scene::BatchInsert test collision", TimeSampler::Detail::EverySample);
    sampler.Restart();
    BatchInsertPhysicsCollisionCallback finder(rejected, reporter);
    // Who checks a model wants to hear of strings in its bricks, too.
    SavedPlacesJudge judge(finder, SavedPlacesJudge::Knobs::CanCollide,
                           reporter ? SavedPlacesJudge::Links::CanCollide : SavedPlacesJudge::Links::PassThrough);
    BatchInsertPhysicsProgressCallback steps(progress, share);
    TestInsert(*scene.physicsScene, inserted, judge, &steps);
    sampler.AddSample();
    return steps.goesOn;
}

bool Scene::BatchInsertion::InsertFitting(Blocked blocked, int firstPercent, int lastPercent) {
    static TimeSampler structureSampler("Scene::BatchInsert update structure", TimeSampler::Detail::EverySample);
    static TimeSampler physicsSampler("Scene::BatchInsert build physics", TimeSampler::Detail::EverySample);
    structureSampler.Restart();
    // Ended by hand, because the physics does its part of the work then.
    std::optional<StructureUpdate> update(std::in_place, scene);
    const std::int64_t share = lastPercent - firstPercent;
    BasicArray<RefPointer<Brick>> fitting;
    bool goesOn = true;
    for (unsigned i = 0; i < inserted.Size() && goesOn; ++i) {
        Placement placement;
        if (rejected.Contains(inserted[i].Get()))
            continue;
        if (scene.FindConnections(*inserted[i], Matrix3D::Identity(), placement, blocked)) {
            scene.InsertBrick(*inserted[i], placement);
            fitting.PushBack(inserted[i]);
        } else {
            rejected.Add(inserted[i].Get());
        }
        goesOn = Report(firstPercent + static_cast<int>(share * i / inserted.Size()));
    }
    structureSampler.AddSample();
    goesOn = goesOn && Report(lastPercent);
    if (!goesOn)
        scene.DeleteBricks(fitting);
    physicsSampler.Restart();
    update.reset();
    physicsSampler.AddSample();
    return goesOn;
}

bool Scene::BatchInsertion::HasRoom(const RefPointer<Brick>& brick,
                                    const BasicArray<PrimitiveConnectionInfo>& connections,
                                    SavedPlacesJudge::Knobs knobs) const {
    const KnobsAsConnected covered(connections);
    CanConnectPhysicsCollisionCallback connected(connections);
    SavedPlacesJudge judge(connected, knobs, SavedPlacesJudge::Links::PassThrough);
    return TestInsert(*scene.physicsScene, {brick}, judge, nullptr);
}

void Scene::BatchInsertion::InsertAtCoveredKnobs() {
    // Most of them have no hope, and that is known much sooner than their connections are: something else than a knob
    // is in the way.
    UniqueList<Brick> hopeful;
    for (const RefPointer<Brick>& brick : rejected.GetItems())
        if (HasRoom(brick, {}, SavedPlacesJudge::Knobs::AreGone))
            hopeful.Add(brick.Get());
    // Each brick that comes in can cover the knob that another one was rejected for.
    for (unsigned before = 0; before != hopeful.Size();) {
        before = hopeful.Size();
        for (const RefPointer<Brick>& brick : BasicArray<RefPointer<Brick>>(hopeful.GetItems())) {
            Placement found;
            scene.FindConnections(*brick, Matrix3D::Identity(), found, Blocked::IsLeftOut);
            if (!HasRoom(brick, found.connections, SavedPlacesJudge::Knobs::AreGoneWhereCovered))
                continue;
            scene.InsertBrick(*brick, found);
            rejected.Remove(brick.Get());
            hopeful.Remove(brick.Get());
        }
    }
}

void Scene::InsertBricks(const BasicArray<RefPointer<Brick>>& inserted) {
    if (inserted.IsEmpty())
        return;
    const StructureUpdate update(*this);
    UniqueList<Brick> coming;
    for (const RefPointer<Brick>& brick : inserted)
        if (!brick->GetScene())
            coming.Add(brick.Get());
    // All of them first, as RescueToStorageScene2 goes by the list of bricks.
    bricks.Append(coming.GetItems());
    for (const RefPointer<Brick>& brick : coming.GetItems()) {
        Placement found;
        FindConnections(*brick, Matrix3D::Identity(), found, Blocked::IsLeftOut);
        InsertElementsOf(*brick, found);
    }
}

void Scene::ReseatBricks(const Placement& placement) {
    UniqueList<Brick> joined;
    for (const PrimitiveConnectionInfo& info : placement.connections)
        for (const PrimitiveElement* element : {info.elementA, info.elementB})
            joined.Add(element->GetPart()->GetBrick());
    const SceneUpdate update(this);
    DeleteBricks(joined.GetItems());
    InsertBricks(joined.GetItems());
}
}
