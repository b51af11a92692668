#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/Ray.h"
#include "Foundation/Sphere.h"
#include "Foundation/VisualDebugger.h"
#include "Model/BehaviorElement.h"
#include "Model/PrimitiveConnectionInfo.h"
#include "Model/SceneChanges.h"
#include "Model/SceneIndex.h"
#include "Model/SceneObserver.h"
#include "Physics/BrickPhysics.h"
#include "Physics/PhysicsScene.h"
#include <memory>

namespace PLOQ {
class BrickConnect;
class BrickDatabase;
class ClickPullSolverCallback;
class ConnectionManipulator;
class PrimitiveConnection;
class ScenePlacement;
class SimplePhysicsSceneDebugInfo;
class StringPullSolverCallback;
struct Frustum;
struct SceneCopyMap;
struct SceneLoadMap;
struct SceneSaveMap;

// An element and where it stands, or shall stand, in the world.
struct ElementPose {
    PrimitiveElement* element = nullptr;
    Matrix3D transform;
};

// A model: its bricks with all that they consist of, how they hang together, and the groups that the user has made.
//
// BrickConnect makes scenes. Everything is done on the main thread, but for loading: a worker may fill a scene while
// the main thread keeps an update open and leaves the scene alone. Edits can be put together, so that observers hear of
// them once:
//
//     scene->BeginUpdate();
//     scene->DeleteBricks(bricks);
//     scene->DeleteBrickGroup(group);
//     scene->EndUpdate();
//
// All elements of a scene are grouped by how they are connected, at three levels; see HingedElement, RigidElement and
// PrimitiveRigidElement. After each edit the groupings are up to date at once.
class Scene : public BehaviorElement, public Notifier<SceneObserver> {
public:
    // Only for BrickConnect::CreateScene.
    Scene(BrickConnect* newBrickConnect, BrickPhysics* newPhysics, PhysicsScene* newPhysicsScene);
    ~Scene() override;
    void OnFinalRelease() override;

    // --- What is in it ---

    bool IsEmpty() const { return hingedElements.IsEmpty(); }
    const BasicArray<RefPointer<Brick>>& GetBricks() const { return bricks; }
    const BasicArray<RefPointer<PrimitiveElement>>& GetPrimitiveElements() const { return primitiveElements; }
    const BasicArray<RefPointer<HingedElement>>& GetHingedElements() const { return hingedElements; }
    // Those at the top.
    const BasicArray<RefPointer<BrickGroup>>& GetGroups() const { return groups; }
    // Those whose elements are here, each once. Their bricks may be listed in another scene, or in none.
    void GetParts(BasicArray<RefPointer<Part>>& parts) const;
    // Those of all elements, parts and bricks; the scene's own are in `behaviors`.
    const BasicArray<RefPointer<Behavior>>& GetAllBehaviors() { return allBehaviors.GetItems(); }
    // Of an empty scene all zeros.
    BoundingBox GetBoundingBox(Bounds bounds) const override;
    Scene* GetScene() const override { return const_cast<Scene*>(this); }
    Type GetType() const override { return SceneType; }

    struct Statistics {
        unsigned hingedElements = 0;
        unsigned rigidElements = 0, rigidConnections = 0;
        unsigned primitiveRigidElements = 0, primitiveRigidConnections = 0;
        unsigned primitiveElements = 0, primitiveConnections = 0;
        unsigned connectionFields = 0, fieldConnections = 0;
        // Different designs, materials and decorations.
        unsigned uniqueBricks = 0, uniqueParts = 0, uniqueBones = 0, uniqueMaterials = 0, uniqueDecorations = 0;
        // How often they are there.
        unsigned instanceBricks = 0, instanceParts = 0, instanceBones = 0, instanceMaterials = 0,
                 instanceDecorations = 0;
        unsigned defaultCollisionVolumes = 0, activeCollisionVolumes = 0;
    };
    Statistics GetStatistics() const;
    // Appends all that can collide as points with a radius, so that a camera can take it in. A box gives its corners,
    // without a radius. `margin` is added to every size.
    struct CollisionVolumePoint {
        Vector3 position;
        float radius;
    };
    void GetCollisionVolumePoints(BasicArray<CollisionVolumePoint>& points, float margin) const;
    // The collision volumes as coloured lines, the scene moved by `transform`.
    RefPointer<SimplePhysicsSceneDebugInfo> GetPhysicsDebugInfo(const Matrix3D& transform) const;

    BrickConnect* GetBrickConnect() const { return brickConnect.Get(); }
    BrickPhysics& GetPhysics() const { return *physics; }
    PhysicsScene& GetPhysicsScene() const { return *physicsScene; }

    // --- Who watches ---

    // An update holds the news back until the outermost one ends. See SceneObserver.
    void BeginUpdate();
    void EndUpdate();
    // To be called by whoever has moved bodies through the physics.
    void NotifyTransformsChanged();
    bool reportElementChanges = false; // SceneObserver::OnElementsChanged
    // What else counts as a change of a rigid element or of a group.
    bool reportNeighbourRigidChanges = false; // what happened to something that it is connected with
    bool reportMaterialRigidChanges = false;
    bool reportDecorationChanges = false;
    bool reportMaterialChanges = false; // to groups
    bool hiddenPhysicsOption = false;   // that a brick was hidden or shown, to rigid elements
    bool reportHiddenChanges = false;   // the same to groups

    // Where the scene shows developers what it does; null for nowhere.
    VisualDebugger* GetMonitor() const { return monitor.Get(); }
    void SetMonitor(VisualDebugger* newMonitor) { monitor = newMonitor; }

    // --- Looking for something (ScenePickers.h) ---

    class Picker;
    class SpherePicker;
    class PrimitiveSpherePicker;
    class HideAwareOrderedElementsSpherePicker;
    class RayPicker;
    class HideAwareRayPicker;
    class ConePicker;
    class HideAwareConePicker;
    class FrustumPicker;
    class HideAwareFrustumPicker;
    class HideAwareSamePlaceFeaturesPicker;
    struct PrimitiveElementWithDistance;
    using OrderedHits = BasicMultiset<PrimitiveElementWithDistance>;

    // Elements are visited in the order of the groupings that they are in.
    void Pick(Picker& picker) const;
    void PickExcluding(Picker& picker, const BasicArray<RigidElement*>& excluded) const;
    // Visits those of the elements that are in this scene.
    void PickAmong(Picker& picker, const BasicArray<PrimitiveElement*>& elements) const;
    // These two pass over hidden elements. The direction has length 1.
    void PickRay(const Ray& ray, OrderedHits& hits) const;
    void PickFrustum(const Frustum& frustum, OrderedHits& hits) const;

    // A place on a connection field, such as a single knob.
    struct Feature {
        PrimitiveElement* element = nullptr;
        ConnectionField* field = nullptr;
        int cell = 0;
        Matrix3D offset; // in the field's frame
    };

    // --- Can it go there? ---

    // While it is on, tests also ask the physics whether something is in the way.
    bool physicsChecks = true;

    // For a brick that is in no scene, its elements placed in the brick. A test that fails leaves the placement empty.
    [[nodiscard]] bool CanConnect(const Brick& brick, const Matrix3D& transform, Placement& placement);
    // For another scene as a whole.
    [[nodiscard]] bool CanConnectScene(const Scene& other, const Matrix3D& transform, Placement& placement);
    // For what MovePartsTo has lifted out of this scene: its old place, to be given to MergeScene. It is never refused;
    // what is in the way by now stays unconnected.
    Placement FindFormerPlacement(const Scene& lifted) const;
    // All further connections that bodies of this scene make with others where they stand now. False when there are
    // none. It takes time by the size of the bodies: ask for those that have moved.
    [[nodiscard]] bool CanConnectRigidElements(const BasicArray<RigidElement*>& elements, Placement& placement) const;

    // --- Dragging bricks in from another scene (ScenePlacement.h) ---

    // `placed` holds what is dragged, and stays as it is until the end. The search for a place starts from the lead
    // element, or tries no other one.
    enum class Lead { First, Only };
    void BeginPlacement(Scene& placed, const PrimitiveElement* lead = nullptr, Lead use = Lead::First);
    void EndPlacement();
    bool CanPlace(const Matrix3D& transform, Placement& placement);
    // Distances are squared. False when nothing can be placed there.
    bool SnapNear(const Matrix3D& transform, float maxDistanceSquared, Placement& placement);
    // `fallback`: nothing connects, but this is where the bricks would have come to rest. An empty list of candidates
    // stands for all elements.
    bool SnapAlongRay(const BasicArray<PrimitiveElement*>& candidates, const Ray& ray, const Matrix3D& transform,
                      float maxDistanceSquared, Placement& placement, bool& fallback);

    // --- Bricks coming and going (who listens to a batch: SceneLoading.h) ---

    // For a brick that CanConnect has found a place for.
    void InsertBrick(Brick& brick, const Placement& placement);
    // Moves everything over from the other scene and makes the connections.
    void MergeScene(Scene& other, const Placement& placement);
    void MergeSceneIfNotEmpty(Scene& other, const Placement& placement);

    class BatchInsertProgressCallback;
    class CollisionReporter;
    enum class Collisions { AreIgnored, AreTestedFirst };
    // For bricks that are in no scene, their elements placed in the world. Those that don't fit are appended to
    // `rejected`. Once the physics has found room for a brick, it comes in even beside others that it can't be
    // connected with. False when it was cancelled; then none of them is in the scene.
    bool BatchInsert(const BasicArray<RefPointer<Brick>>& inserted, BasicArray<RefPointer<Brick>>& rejected,
                     BatchInsertProgressCallback* progress, Collisions collisions, CollisionReporter* reporter);
    // Puts back what DeleteBricks has taken out, where it was. Never refuses: what is in the way by now stays
    // unconnected. Bricks that are in a scene are passed by.
    void InsertBricks(const BasicArray<RefPointer<Brick>>& inserted);
    // Makes all connections of the bricks anew that the placement names.
    void ReseatBricks(const Placement& placement);
    // The bricks keep their places in the world. Those that are not in this scene are passed by.
    void DeleteBricks(const BasicArray<RefPointer<Brick>>& deleted);
    // Takes out everything.
    void Clear();

    // What goes along with copied bricks.
    enum CopiedBehaviors { OfScene = 1, OfGroups = 2, OfBricks = 4, OfParts = 8, OfElements = 16 };
    enum class CopyGroups { No, Yes };
    // Copies that can't be connected in the target are left out, and have no entry in `copies`.
    void CopyBricksTo(const BasicArray<RefPointer<Brick>>& copied, Scene& target, SceneCopyMap& copies,
                      CopyGroups copyGroups, int copiedBehaviors);
    void CopyPartsTo(const BasicArray<RefPointer<Part>>& copied, Scene& target, SceneCopyMap& copies,
                     CopyGroups copyGroups, int copiedBehaviors);
    // Parts keep their places and their groups. False when something of the target is in the way; then nothing has
    // moved.
    bool MovePartsTo(const BasicArray<RefPointer<Part>>& moved, Scene& target);

    void RemoveConnections(const BasicArray<RefPointer<PrimitiveConnection>>& connections);
    // For connections between elements of this scene.
    void ApplyPrimitiveConnections(const BasicArray<PrimitiveConnectionInfo>& connections);

    // --- Where things are (ScenePoses.h) ---

    using Poses = BasicArray<ElementPose>;
    void GetAllElementPoses(Poses& poses) const;
    void GetElementPoses(const BasicArray<RefPointer<PrimitiveElement>>& elements, Poses& poses) const;
    // Of the same elements.
    void GetCurrentPoses(const Poses& poses, Poses& current) const;
    // Those of the poses that the elements are not in, and the ones that they are in instead.
    void DiffPoses(const Poses& poses, Poses& changed, Poses* current = nullptr) const;
    // Moves the elements back to where they have been, and connects them there. Never refuses: what is in the way by
    // now stays unconnected. Elements that are not in this scene are passed by.
    void ApplyPoses(const Poses& poses);
    // Takes the elements in, from no scene or from another one, or moves them within this one. False when one of them
    // can't be connected; then everything is where it was.
    [[nodiscard]] bool Insert(const Poses& poses);

    // --- Moving bricks with the physics ---

    // Starts a solver that brings the first feature to the second one, and all that hangs on it along. When it
    // succeeds, they are connected. Null for anything but knobs and axles.
    RefPointer<MoveTogetherPhysicsSolver> MoveTogether(const Feature& a, const Feature& b);
    RefPointer<StringPullSolverCallback> CreateStringPullSolverCallback();
    RefPointer<ClickPullSolverCallback> CreateClickPullSolverCallback();
    virtual PhysicsScene::StepResult StepSolver(float seconds);
    // Answers whether the outcome stands; false without a solver.
    virtual bool EndSolver(bool succeeded);

    // --- Groups ---

    RefPointer<BrickGroup> CreateBrickGroup(BrickGroup* parent, const BasicArray<RefPointer<Part>>& parts);
    // What is in it goes to the group above.
    void DeleteBrickGroup(BrickGroup& group);
    // Puts a deleted group back.
    void AddBrickGroup(BrickGroup& group, BrickGroup* parent, const BasicArray<RefPointer<Part>>& parts,
                       const BasicArray<RefPointer<BrickGroup>>& children);
    // Puts each part into the group at the same place of the other list, or into none for null. For many parts it is
    // much quicker than Part::SetGroup.
    void SetPartGroups(const BasicArray<RefPointer<Part>>& parts, const BasicArray<RefPointer<BrickGroup>>& partGroups);

    // --- Models of files (SceneLoading.h) ---

    class LoadCallback;
    // `unplaced` receives the bricks that collide or can't be connected, `unbuilt` those that the catalogue doesn't
    // have as the model wants them. False when it was cancelled.
    bool LoadFromStorageScene2(const StorageScene2& model, SceneLoadMap& loaded,
                               BasicArray<RefPointer<StorageScene2::Brick>>& unplaced,
                               BasicArray<RefPointer<StorageScene2::Brick>>& unbuilt, const BrickDatabase& database,
                               LoadCallback* callback, CollisionReporter* reporter);
    // Appends to the model.
    void SaveToStorageScene2(StorageScene2& model, SceneSaveMap& saved) const;
    // The same after an edit that may have broken off, as for want of memory: every brick that is listed here or in
    // `lifted`, with all its elements, wherever the edit has left them. `lifted` may be null. How they hang together
    // can't be trusted then, and is left out: it is found anew when the model is loaded.
    void RescueToStorageScene2(StorageScene2& model, SceneSaveMap& saved, const Scene* lifted) const;

private:
    friend class BrickGroup;
    friend class Part;
    friend class PrimitiveConnectionManipulator;
    friend class PrimitiveElement;
    friend class Regrouping;
    friend class ScenePlacement;
    friend class ScenePoses;
    template <class Node> friend class JointWalk;

    class BatchInsertion; // one call of BatchInsert

    // A change of the groupings, of which the physics takes note at its end.
    class GroupingUpdate {
    public:
        explicit GroupingUpdate(Scene& changedScene);
        GroupingUpdate(const GroupingUpdate&) = delete;
        GroupingUpdate& operator=(const GroupingUpdate&) = delete;
        ~GroupingUpdate();

    protected:
        Scene& scene;
    };
    // A change of what is in the scene or of how it is connected. It takes the joint out of the user's hand.
    class StructureUpdate : public GroupingUpdate {
    public:
        explicit StructureUpdate(Scene& changedScene);
    };
    void DetachManipulator();
    // Solvers move bodies without telling.
    void RefreshIndex() const;

    // --- Elements, and what they connect with (SceneStructure.cpp) ---

    // Finds the connections that an element makes at `world`, without asking the physics. Who puts back what was there
    // before, or takes any place that has room, leaves out the cells that are blocked; for all others they are a
    // failure.
    enum class Blocked { Fails, IsLeftOut };
    bool CanConnectElement(const PrimitiveElement& element, const Matrix3D& world, Placement& placement,
                           Blocked blocked = Blocked::Fails) const;
    // The same for several elements that go into one list, or for an element that is in the scene: it appends, and
    // finds no connection that exists already.
    bool CollectElementConnections(const PrimitiveElement& element, const Matrix3D& world,
                                   BasicArray<PrimitiveConnectionInfo>& connections, Blocked blocked = Blocked::Fails,
                                   const BasicArray<RigidElement*>& excluded = {}) const;
    // The same for all elements of a brick, with the connections that they make with each other.
    bool FindConnections(const Brick& brick, const Matrix3D& transform, Placement& placement, Blocked blocked) const;
    // For all elements of another scene.
    bool FindConnections(const Scene& other, const Matrix3D& transform, Placement& placement, Blocked blocked) const;

    // For a brick that is listed already, inside a StructureUpdate.
    void InsertElementsOf(const Brick& brick, const Placement& placement);
    // For an element that a test has found a place for.
    void InsertElement(PrimitiveElement& element, const Placement& placement);
    // For an element of no scene whose connections are made afterwards.
    void InsertUnconnected(PrimitiveElement& element, const Matrix3D& world);
    // Takes bricks off the list, and leaves their elements alone.
    void UnlistBricks(const BasicArray<RefPointer<Brick>>& gone);
    // Elements keep their places in the world. Their bricks stay listed.
    void RemoveElements(const BasicArray<RefPointer<PrimitiveElement>>& elements);

    // --- The news (Scene.cpp) ---

    void ReportChange(PrimitiveElement& element);
    void FlushChanges();
    void TellChanges();
    // Takes over the groups at the top of another scene, with those below them. That scene forgets its list itself.
    void AddGroups(const BasicArray<RefPointer<BrickGroup>>& adopted);
    void AddBehavior(Behavior* behavior) { allBehaviors.Add(behavior); }
    void AddBehaviors(const BehaviorElement& element);
    void RemoveBehavior(Behavior* behavior) { allBehaviors.Remove(behavior); }
    void RemoveBehaviors(const BehaviorElement& element);

    RefPointer<VisualDebugger> monitor;
    RefPointer<BrickConnect> brickConnect; // may be null
    RefPointer<BrickPhysics> physics;
    RefPointer<PhysicsScene> physicsScene;
    BasicArray<RefPointer<HingedElement>> hingedElements;
    BasicArray<RefPointer<Brick>> bricks;
    BasicArray<RefPointer<PrimitiveElement>> primitiveElements;
    BasicArray<RefPointer<BrickGroup>> groups;
    UniqueList<Behavior> allBehaviors;
    mutable SceneIndex index;
    ConnectionManipulator* connectionManipulator = nullptr; // the joint in the user's hand
    std::unique_ptr<ScenePlacement> dragging;

    int updateCount = 0;
    SceneChanges changes;
    bool isTelling = false;
};

// An update for the rest of the scope. It may be one of no scene.
class SceneUpdate {
public:
    explicit SceneUpdate(Scene* updatedScene) : scene(updatedScene) {
        if (scene)
            scene->BeginUpdate();
    }
    SceneUpdate(const SceneUpdate&) = delete;
    SceneUpdate& operator=(const SceneUpdate&) = delete;
    ~SceneUpdate() {
        if (scene)
            scene->EndUpdate();
    }

private:
    Scene* scene;
};
}
