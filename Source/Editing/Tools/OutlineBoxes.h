#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class RenderQueue;
class SceneResources;
class SingleMesh;
struct Color;

// Wire boxes of one colour, with which a tool points out bricks.
class OutlineBoxes {
public:
    OutlineBoxes();
    ~OutlineBoxes();
    // False when the renderer fails.
    [[nodiscard]] bool Initialise(SceneResources& resources, const Color& color);

    // As MakeBoundingBoxTransform answers it.
    void Add(const Matrix3D& box) { boxes.PushBack(box); }
    void Clear() { boxes.Clear(); }
    bool IsEmpty() const { return boxes.IsEmpty(); }
    void Queue(RenderQueue& opaque) const;
    // A box that isn't kept.
    void QueueOne(RenderQueue& opaque, const Matrix3D& box) const;

private:
    RefPointer<SingleMesh> mesh;
    BasicArray<Matrix3D> boxes;
};
}
