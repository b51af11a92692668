#pragma once
#include "Catalogue/AbstractBrick.h"
#include "Catalogue/Primitive.h"
#include "Model/BehaviorElement.h"

namespace PLOQ {
class Brick;
class BrickGroup;
class PrimitiveElement;

// One primitive of the catalogue in a brick, with its colours and decorations. It consists of an element for each bone.
//
// BrickConnect makes parts and their elements; see there.
class Part : public AbstractPart, public BehaviorElement {
public:
    explicit Part(const Primitive* newPrimitive);
    ~Part() override;

    const Primitive& GetPrimitive() const { return *primitive; }
    unsigned GetDesignID() const override { return primitive->designID; }
    bool IsFlexible() const override { return primitive->bones.Size() > 1; }
    // By bone. Null where none has been made yet.
    const BasicArray<RefPointer<PrimitiveElement>>& GetElements() const { return elements; }

    // Null for none. The brick and the group keep the part alive.
    Brick* GetBrick() const { return brick; }
    void SetBrick(Brick* newBrick);
    BrickGroup* GetGroup() const { return group; }
    // For a single part; see Scene::SetPartGroups.
    void SetGroup(BrickGroup* newGroup);

    unsigned GetMaterialCount() const override { return materials.Size(); }
    unsigned GetMaterial(unsigned face) const override;
    unsigned GetDecoration(unsigned face) const override;
    // As they are stored: 0 for faces that follow the body.
    const BasicArray<unsigned>& GetMaterials() const { return materials; }
    const BasicArray<unsigned>& GetDecorations() const { return decorations; }
    // Lists go by face. What they lack counts as 0, and what is beyond the faces is left out.
    void SetMaterials(const BasicArray<unsigned>& list);
    // Colours the whole group of faces that this one belongs to.
    void SetMaterial(unsigned face, unsigned material);
    void SetDecorations(const BasicArray<unsigned>& list);

    // Set by the brick.
    bool IsHidden() const { return hidden; }

    // In world space.
    BoundingBox GetBoundingBox(Bounds bounds) const override;
    // The box to draw around the part, in the frame `transform`.
    void GetBounds(BoundingBox& box, Matrix3D& transform) const;
    Scene* GetScene() const override;
    Type GetType() const override { return PartType; }

protected:
    // What a change of materials did to each face: whether it has become transparent or opaque, and the flags that its
    // connection points have now.
    using MaterialChanges = BasicArray<Pair<bool, unsigned>>;
    virtual void OnMaterialsChanged(const MaterialChanges& changes);
    virtual void OnDecorationsChanged(const BasicArray<unsigned>& /*faces*/) {}

private:
    friend class Brick;
    friend class BrickGroup;
    friend class PrimitiveElement;

    void SetGroupMaterial(BasicArray<unsigned>& list, unsigned face, unsigned material) const;
    void StoreMaterials(const BasicArray<unsigned>& newMaterials);
    void SetHidden(bool newHidden, Scene* scene);

    Brick* brick = nullptr;
    BrickGroup* group = nullptr;
    RefPointer<const Primitive> primitive;
    BasicArray<RefPointer<PrimitiveElement>> elements;
    BasicArray<unsigned> materials, decorations;
    bool hidden = false;
};
}
