#include "Foundation/TimeSampler.h"
#include "Model/BatchInsertPhysicsCollisionCallback.h"
#include "Model/Brick.h"
#include "Model/CanConnectPhysicsCollisionCallback.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveElement.h"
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

// Files may have a brick where a knob is covered.
class CoveredKnobsAreGone : public CanConnectPhysicsCollisionCallback {
public:
    using CanConnectPhysicsCollisionCallback::CanConnectPhysicsCollisionCallback;
    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) override {
        return IsCovered(tested) || IsCovered(other) ? Ignored
                                                     : CanConnectPhysicsCollisionCallback::TestContact(tested, other);
    }
    float GetLeeway() const override { return LeewayOfSavedPlaces; }

private:
    static bool IsCovered(const PhysicsGeometryIdentifier& shape) {
        PhysicsPlacedConfiguredGeometry found;
        return shape.element->GetGeometry(shape.geometry, found) && found.configuration == 0;
    }
};

// Finds what is in the way however a brick is connected.
class BodiesAlone : public PhysicsCollisionCallback {
public:
    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) override {
        const PrimitiveElement &element = PrimitiveElement::FromPhysics(*tested.element),
                               &otherElement = PrimitiveElement::FromPhysics(*other.element);
        const bool isKnob = element.GetBoneTemplate().FindKnob(tested.geometry) ||
                            otherElement.GetBoneTemplate().FindKnob(other.geometry);
        return isKnob || element.GetPart() == otherElement.GetPart() ? Ignored : Collision;
    }
    float GetLeeway() const override { return LeewayOfSavedPlaces; }
};

// Models have been built while the links of flexible parts had gaps between them, with strings that run through bricks.
// So a link keeps nothing out, but for another one at its very place. All else is left to the judge.
class LinksPassThrough : public PhysicsCollisionCallback {
public:
    explicit LinksPassThrough(PhysicsCollisionCallback& newJudge) : judge(newJudge) {}
    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) override {
        const bool passes = IsLink(tested) && IsLink(other) ? !GetPlace(tested).AlmostEqual(GetPlace(other), 0.01f)
                                                            : IsLink(tested) || IsLink(other);
        return passes ? Ignored : judge.TestContact(tested, other);
    }
    bool IsOutOfTheWay(const PhysicsPrimitiveElement& element) const override { return judge.IsOutOfTheWay(element); }
    float GetLeeway() const override { return judge.GetLeeway(); }

private:
    // The first volume of a bone.
    static bool IsLink(const PhysicsGeometryIdentifier& shape) {
        return shape.geometry == 0 && PrimitiveElement::FromPhysics(*shape.element).GetPart()->IsFlexible();
    }
    static Vector3 GetPlace(const PhysicsGeometryIdentifier& shape) {
        return PrimitiveElement::FromPhysics(*shape.element).GetWorldTransform().GetPosition();
    }

    PhysicsCollisionCallback& judge;
};

enum class Links { PassThrough, Collide };
}

// For bricks that are in no scene, their elements placed in the world.
static bool TestInsert(PhysicsScene& physicsScene, const BasicArray<RefPointer<Brick>>& inserted,
                       PhysicsCollisionCallback& judge, PhysicsProgressCallback* progress,
                       Links links = Links::PassThrough) {
    BasicArray<PhysicsPrimitiveElement*> shapes;
    BasicArray<const Matrix3D*> places;
    for (const RefPointer<Brick>& brick : inserted)
        for (const RefPointer<Part>& part : brick->GetParts())
            for (const RefPointer<PrimitiveElement>& element : part->GetElements()) {
                shapes.PushBack(&element->GetPhysicsElement());
                places.PushBack(&element->GetTransform());
            }
    LinksPassThrough lenient(judge);
    return physicsScene.TestInsertPrimitiveElements(shapes.Size(), shapes.Data(), places.Data(),
                                                    links == Links::PassThrough ? &lenient : &judge, progress);
}

bool Scene::BatchInsert(const BasicArray<RefPointer<Brick>>& inserted, BasicArray<RefPointer<Brick>>& rejected,
                        BatchInsertProgressCallback* progress, Collisions collisions, CollisionReporter* reporter) {
    const auto report = [&](int percent) { return !progress || progress->Report(percent); };
    if (inserted.IsEmpty()) {
        report(100);
        return true;
    }
    const SceneUpdate update(this);
    DetachManipulator();
    const bool testsFirst = collisions == Collisions::AreTestedFirst;
    const int tested = testsFirst ? 33 : 0, placed = testsFirst ? 67 : 50;
    // A turned joint can bring bricks side by side that don't fit on each other. Where the physics finds room for both,
    // a model that was saved like that comes back like that.
    const Blocked blocked = testsFirst && physicsChecks ? Blocked::IsLeftOut : Blocked::Fails;
    UniqueList<Brick> found;
    if (!report(0) || (testsFirst && physicsChecks && !FindCollisions(inserted, found, tested, progress, reporter)) ||
        !report(tested) || !InsertFitting(inserted, found, blocked, tested, placed, progress))
        return false;
    if (testsFirst && physicsChecks)
        InsertAtCoveredKnobs(found);
    rejected.Append(found.GetItems());
    report(100);
    return true;
}

bool Scene::FindCollisions(const BasicArray<RefPointer<Brick>>& inserted, UniqueList<Brick>& rejected, int share,
                           BatchInsertProgressCallback* progress, CollisionReporter* reporter) {
    static TimeSampler sampler("Scene::BatchInsert test collision", TimeSampler::Detail::EverySample);
    sampler.Restart();
    BatchInsertPhysicsCollisionCallback judge(rejected, reporter);
    BatchInsertPhysicsProgressCallback steps(progress, share);
    // Who checks a model wants to hear of strings in its bricks, too.
    TestInsert(*physicsScene, inserted, judge, &steps, reporter ? Links::Collide : Links::PassThrough);
    sampler.AddSample();
    return steps.goesOn;
}

bool Scene::InsertFitting(const BasicArray<RefPointer<Brick>>& inserted, UniqueList<Brick>& rejected, Blocked blocked,
                          int firstPercent, int lastPercent, BatchInsertProgressCallback* progress) {
    static TimeSampler structureSampler("Scene::BatchInsert update structure", TimeSampler::Detail::EverySample);
    static TimeSampler physicsSampler("Scene::BatchInsert build physics", TimeSampler::Detail::EverySample);
    structureSampler.Restart();
    // Ended by hand, because the physics does its part of the work then.
    std::optional<StructureUpdate> update(std::in_place, *this);
    const std::int64_t share = lastPercent - firstPercent;
    BasicArray<RefPointer<Brick>> fitting;
    bool goesOn = true;
    for (unsigned i = 0; i < inserted.Size() && goesOn; ++i) {
        Placement placement;
        if (rejected.Contains(inserted[i].Get()))
            continue;
        if (FindConnections(*inserted[i], Matrix3D::Identity(), placement, blocked)) {
            InsertBrick(*inserted[i], placement);
            fitting.PushBack(inserted[i]);
        } else {
            rejected.Add(inserted[i].Get());
        }
        goesOn = !progress || progress->Report(firstPercent + static_cast<int>(share * i / inserted.Size()));
    }
    structureSampler.AddSample();
    goesOn = goesOn && (!progress || progress->Report(lastPercent));
    if (!goesOn)
        DeleteBricks(fitting);
    physicsSampler.Restart();
    update.reset();
    physicsSampler.AddSample();
    return goesOn;
}

void Scene::InsertAtCoveredKnobs(UniqueList<Brick>& rejected) {
    // Most of them have no hope, and that is known much sooner than their connections are.
    UniqueList<Brick> hopeful;
    for (const RefPointer<Brick>& brick : rejected.GetItems())
        if (BodiesAlone judge; TestInsert(*physicsScene, {brick}, judge, nullptr))
            hopeful.Add(brick.Get());
    // Each brick that comes in can cover the knob that another one was rejected for.
    for (unsigned before = 0; before != hopeful.Size();) {
        before = hopeful.Size();
        for (const RefPointer<Brick>& brick : BasicArray<RefPointer<Brick>>(hopeful.GetItems())) {
            Placement found;
            FindConnections(*brick, Matrix3D::Identity(), found, Blocked::IsLeftOut);
            const auto hasRoom = [&] {
                const KnobsAsConnected knobs(found.connections);
                CoveredKnobsAreGone judge(found.connections);
                return TestInsert(*physicsScene, {brick}, judge, nullptr);
            };
            if (!hasRoom())
                continue;
            InsertBrick(*brick, found);
            rejected.Remove(brick.Get());
            hopeful.Remove(brick.Get());
        }
    }
}

void Scene::InsertBricks(const BasicArray<RefPointer<Brick>>& inserted) {
    if (inserted.IsEmpty())
        return;
    const StructureUpdate update(*this);
    for (const RefPointer<Brick>& brick : inserted) {
        if (brick->GetScene())
            continue;
        Placement found;
        FindConnections(*brick, Matrix3D::Identity(), found, Blocked::IsLeftOut);
        InsertBrick(*brick, found);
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
