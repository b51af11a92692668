#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class BrickConnectSceneControl;
class BrickGroup;
class Part;

// The door for all edits of the groups of a scene control's model. Each is one step of the history; the scene tells its
// observers. Parts are taken with the rest of their bricks. While a model is loading nothing happens.
class GroupEdits {
public:
    using Parts = BasicArray<RefPointer<Part>>;
    using Groups = BasicArray<RefPointer<BrickGroup>>;

    explicit GroupEdits(BrickConnectSceneControl& owner) : control(owner) {}

    // Without a parent at the top. Null while a model is loading.
    RefPointer<BrickGroup> AddGroup(BrickGroup* parent, const Parts& parts);
    // What is in it goes to the group above.
    void UnGroup(BrickGroup& group);
    // These two record nothing when no part changes its group. The first passes over parts that are in the group or
    // below it, the second over those that aren't.
    void AddPartsToGroup(BrickGroup& group, const Parts& parts);
    void MovePartsToParentGroup(BrickGroup& group, const Parts& parts);
    // Part by part; null stands for no group.
    void SetPartGroups(const Parts& parts, const Groups& groups);

    // For groups that come into the model with their bricks: undo takes them away, with all groups below them.
    void RecordArrival(const Groups& groups);

private:
    class UndoAddGroup;
    class UndoUnGroup;
    class UndoAddParts;

    // The parts go to these groups, and not to the one above.
    void UnGroupRestoringParts(BrickGroup& group, const Parts& parts, const Groups& groups);

    BrickConnectSceneControl& control;
};
}
