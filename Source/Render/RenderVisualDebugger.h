#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Containers.h"
#include "Foundation/Locks.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/VisualDebugger.h"
#include "Render/SingleMesh.h"

namespace PLOQ {
class RenderQueue;

// Draws the shapes of a VisualDebugger. Whoever shows a scene has them queued in every frame. A shape that another
// thread sets appears, and one that it removes disappears, with the next frame: only the main thread makes and drops
// meshes.
class RenderVisualDebugger : public VisualDebugger {
public:
    // `lines` is for points and lines, and may be null. Triangles have no material.
    RenderVisualDebugger(Render& renderer, Material* lines);
    ~RenderVisualDebugger() override;

    int SetPoint(unsigned group, int id, const Vector3& center, const Color& color, float size) override;
    int SetLine(unsigned group, int id, const Vector3& start, const Vector3& end, const Color& color) override;
    int SetTriangle(unsigned group, int id, const Vector3& a, const Vector3& b, const Vector3& c,
                    const Color& color) override;
    // Any other shape.
    int SetShapeMesh(unsigned group, int id, SingleMesh* mesh);
    int CreateShape(unsigned group) override;
    void RemoveShape(unsigned group, int id) override;
    void ClearGroup(unsigned group) override;
    void ClearAll() override;

    // Main thread only.
    void QueueShapes(RenderQueue& queue, const Matrix3D& placement);

private:
    enum class Pending { Nothing, Point, Line, Triangle, Removal };
    struct VDBShape {
        int id = 0;
        RefPointer<SingleMesh> mesh;
        // What the main thread still has to do, and with what.
        Pending pending = Pending::Nothing;
        Vector3 points[3];
        Color color;
        float size = 1;
    };
    using Group = Pair<unsigned, BasicArray<VDBShape>>;

    Group* FindGroup(unsigned group);
    VDBShape& FindOrAddShape(int id, unsigned group);
    int SetShape(unsigned group, VDBShape shape);
    void BuildMesh(VDBShape& shape) const;
    static void RemoveAll(Group& group);

    const RefPointer<Render> render;
    const RefPointer<Material> material;
    CriticalSection section;
    BasicArray<Group> groups;
};
}
