#pragma once
#include "Model/BehaviorElement.h"

namespace PLOQ {
class Part;

// Parts that the user has put together under a name. Groups form a tree; a part is in one group or in none.
//
// The scene makes and deletes them (Scene::CreateBrickGroup, Scene::DeleteBrickGroup) and tells its observers of every
// change. However a part changes its group, it ends in SetPartGroups. Outside of this room, only the edits that record
// their way back are to change groups.
class BrickGroup : public BehaviorElement {
public:
    explicit BrickGroup(Scene* newScene);
    ~BrickGroup() override;

    // Null at the top. A group doesn't go below itself.
    BrickGroup* GetParent() const { return parent; }
    void SetParent(BrickGroup* newParent);
    const BasicArray<RefPointer<BrickGroup>>& GetChildren() const { return children; }
    // Among the children of its parent, or the groups at the top of its scene. Beyond the last place is the last.
    unsigned GetPlace() const;
    void SetPlace(unsigned place);

    // Those that are directly in this group.
    const BasicArray<RefPointer<Part>>& GetParts() const { return parts; }
    // These two look into the groups below as well.
    bool Contains(const Part& part) const;
    void CollectParts(BasicArray<RefPointer<Part>>& collected) const;

    // What a group took or gave, and in which groups that was before: for the way back.
    struct MovedParts {
        BasicArray<RefPointer<Part>> parts;
        BasicArray<RefPointer<BrickGroup>> groups; // null for parts that were in none
    };
    // Takes those parts that are neither here nor in a group below.
    void AdoptParts(const BasicArray<RefPointer<Part>>& adopted, MovedParts* moved = nullptr);
    // Gives those parts that are here or below to the group above.
    void ReleaseParts(const BasicArray<RefPointer<Part>>& released, MovedParts* moved = nullptr);

    // In world space.
    BoundingBox GetBoundingBox(Bounds bounds) const override;
    Scene* GetScene() const override { return scene; }
    Type GetType() const override { return BrickGroupType; }

    const String& GetName() const { return name; }
    void SetName(const String& newName);
    // These two only travel along, into copies and model files.
    const Matrix3D& GetTransformation() const { return transformation; }
    const Vector3& GetPivot() const { return pivot; }
    void SetFrame(const Matrix3D& newTransformation, const Vector3& newPivot);

private:
    friend class Part;
    friend class Scene;

    // Puts each part into the group at the same place of the other list, or into none for null. However many they are,
    // every group is gone through once.
    static void SetPartGroups(const BasicArray<RefPointer<Part>>& moved,
                              const BasicArray<RefPointer<BrickGroup>>& targets);
    void MoveParts(const BasicArray<RefPointer<Part>>& candidates, bool contained, BrickGroup* target,
                   MovedParts* moved);

    bool IsBelow(const BrickGroup& other) const;
    // Each group comes before those below it.
    BasicArray<BrickGroup*> GetWithAllBelow() const;
    // Where a child of `above` stands. Null at the top while there is no scene.
    BasicArray<RefPointer<BrickGroup>>* GetSiblings(BrickGroup* above) const;
    void ReportChange();
    // Lets go of its parts. The scene has taken it out of its list.
    void LeaveScene();

    String name;
    Matrix3D transformation;
    Vector3 pivot;
    Scene* scene; // null while it is in none
    BrickGroup* parent = nullptr;
    BasicArray<RefPointer<Part>> parts;
    BasicArray<RefPointer<BrickGroup>> children;
};
}
