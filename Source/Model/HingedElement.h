#pragma once
#include "Model/Element.h"

namespace PLOQ {
// The highest of the three groupings: bodies that hang together by joints. Regrouping keeps it so.
class HingedElement : public Element {
public:
    explicit HingedElement(Scene* newScene);
    ~HingedElement() override;

    const BasicArray<RefPointer<RigidElement>>& GetRigidElements() const { return rigidElements; }

    // In world space.
    BoundingBox GetBoundingBox(Bounds bounds) const override;
    // Null once it has left the scene.
    Scene* GetScene() const override { return scene; }

private:
    friend class Regrouping;
    friend class Scene;

    Scene* scene;
    BasicArray<RefPointer<RigidElement>> rigidElements;
};
}
