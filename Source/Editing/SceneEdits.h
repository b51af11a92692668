#pragma once
#include "Catalogue/BrickPalette.h"
#include "Model/Scene.h"

namespace PLOQ {
class BrickConnectSceneControl;
class PhysicsSnapshot;
class PrimitiveElementBrick;
class UndoAction;

// How a part looks. Both lists go by face, and 0 is the body: a further face with material 0 looks like it, and it
// carries no decoration.
struct PartDescription {
    BasicArray<unsigned> materials, decorations;

    static PartDescription Of(const Part& part);
};

// The door for all edits of the bricks of a scene control; those of groups are in GroupEdits. Each is one step of the
// history, and reaches the observers once. While a model is loading they do nothing.
//
// A tool carries bricks in a scene of its own:
//
//     edits.LiftParts(parts, *carried);
//     ... control.GetScene().BeginPlacement(*carried), snapping, EndPlacement ...
//     edits.PlaceScene(*carried, placement, SceneEdits::Origin::Lifted);    // or, to give up:
//     edits.ReturnParts(*carried)
class SceneEdits {
public:
    using Bricks = BasicArray<RefPointer<Brick>>;
    using Parts = BasicArray<RefPointer<Part>>;

    explicit SceneEdits(BrickConnectSceneControl& owner) : control(owner) {}

    // Moves all bricks and groups of the other scene over.
    void InsertScene(Scene& source, const Placement& placement);
    // Bricks that are in no scene, where their elements say. What is in their way stays unconnected.
    void InsertBricks(const Bricks& bricks);

    // They leave their groups and the selection, and are no longer hidden.
    void RemoveBricks(const Bricks& bricks);
    void RemoveBrick(Brick& brick);
    // The whole bricks of the parts.
    void RemoveParts(const Parts& parts);
    void DeleteSelection();
    // Answers copies of the bricks, for the clipboard.
    BasicArray<RefPointer<PrimitiveElementBrick>> CutParts(const Parts& parts);

    // Moves the parts, with what belongs to them, into the empty scene of a tool, and clears the selection. Nothing is
    // recorded until they are placed.
    void LiftParts(const Parts& parts, Scene& target);
    enum class Origin { New, Lifted };
    void PlaceScene(Scene& source, const Placement& placement, Origin origin);
    // Puts lifted parts back where they were. It never refuses.
    void ReturnParts(Scene& source);
    // Where the lifted parts are. Null when there are none.
    const Scene* GetLifted() const { return lifted.Get(); }

    // A description for each part. It is recorded even when it changes nothing.
    void SetPartDescriptions(const Parts& parts, const BasicArray<PartDescription>& descriptions);
    // Each part takes the look of the first one of its design there.
    void ApplyPaletteBrickLook(Brick& brick, const BrickPalette::Brick& look);
    // The same with a look for each brick.
    void ApplyPaletteBrickLooks(const Bricks& bricks, const BasicArray<const BrickPalette::Brick*>& looks);
    void ApplyPaletteItemLook(Brick& brick, const PrimitiveElementBrick& look);
    // With the faces that share their material with this one. Nothing happens when it has that material.
    void SetPartFaceMaterial(Part& part, unsigned material, unsigned face);
    // All faces; decorations stay.
    void SetPartsMaterial(unsigned material, const Parts& parts);
    void SetSelectionMaterial(unsigned material);

    enum class Record { No, Yes };
    // To places where the elements have been before.
    void ApplyTransforms(const Scene::Poses& poses, Record record);
    // For a tool that has moved elements by itself: records the way back for those that are no longer as in `before`.
    // False when there are none.
    bool RecordMove(const Scene::Poses& before);
    // Of all bodies; null for an empty scene. Any edit of the scene's structure empties it.
    RefPointer<PhysicsSnapshot> TakePhysicsSnapshot() const;
    void RestorePhysicsSnapshot(PhysicsSnapshot& snapshot, Record record);
    // For the way back from any edit that brings, takes, moves or groups bricks. The building guide ends with it.
    void RecordChangeOfStructure(UndoAction* action);

private:
    void RecordPoses(const Scene::Poses& poses);

    BrickConnectSceneControl& control;
    RefPointer<Scene> lifted;
};
}
