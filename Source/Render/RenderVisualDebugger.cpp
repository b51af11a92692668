/*
 * Keeps debug shapes by group and id, and turns them into coloured meshes that go into a render
 * queue. Setting a point, line or triangle notes its data and a pending step; on the main thread
 * the mesh is built at once, for other threads QueueShapes does it later. Removal takes the same
 * two ways. The lock guards the groups and what is pending, and the private helpers count on their
 * caller to hold it.
 */
#include "Render/RenderVisualDebugger.h"
#include "Foundation/SystemUpdater.h"
#include "Foundation/Thread.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "Render/SimpleMeshes.h"
#include <algorithm>

namespace PLOQ {
namespace {
// Takes meshes to the main thread, where alone the graphics card lets go of them.
class MeshRelease : public UpdateObserver {
public:
    // Drops the meshes here instead of leaving them to the destructor: the thread that posted this
    // object may hold the last reference to it.
    void Update() override {
        meshes.Clear();
        Detach();
    }

    BasicArray<RefPointer<SingleMesh>> meshes;
};
}

RenderVisualDebugger::RenderVisualDebugger(Render& renderer, Material* lines) : render(&renderer), material(lines) {}

RenderVisualDebugger::~RenderVisualDebugger() {
    if (Thread::IsMain())
        return;
    const RefPointer<MeshRelease> release(new MeshRelease);
    for (Group& group : groups)
        for (VDBShape& shape : group.second)
            release->meshes.PushBack(std::move(shape.mesh));
    SystemUpdater::Instance()->Post(release.Get());
}

RenderVisualDebugger::Group* RenderVisualDebugger::FindGroup(unsigned group) {
    for (Group& candidate : groups)
        if (candidate.first == group)
            return &candidate;
    return nullptr;
}

// Id 0 asks for a new shape, which gets the largest id of its group plus one: 8 where 3 and 7
// exist, 1 in an empty group. An unknown id other than 0 is added as it is.
RenderVisualDebugger::VDBShape& RenderVisualDebugger::FindOrAddShape(int id, unsigned group) {
    Group* found = FindGroup(group);
    if (!found) {
        groups.PushBack({group, {}});
        found = &groups.Back();
    }
    BasicArray<VDBShape>& shapes = found->second;
    int largest = 0;
    for (VDBShape& shape : shapes) {
        if (id && shape.id == id)
            return shape;
        largest = std::max(largest, shape.id);
    }
    shapes.PushBack({});
    shapes.Back().id = id ? id : largest + 1;
    return shapes.Back();
}

// Must not get a shape that is marked for removal: the exchange resets the mark so that each
// change is built once, and the removal would be forgotten.
void RenderVisualDebugger::BuildMesh(VDBShape& shape) const {
    const Vector3 &a = shape.points[0], &b = shape.points[1], &c = shape.points[2];
    const float s = shape.size;
    ColoredVertices vertices;
    switch (std::exchange(shape.pending, Pending::Nothing)) {
    case Pending::Point:
        // A cross in the x-y plane and one in the x-z plane.
        for (const Vector3& arm : {Vector3(s, s, 0), Vector3(s, -s, 0), Vector3(s, 0, s), Vector3(s, 0, -s)}) {
            vertices.positions.PushBack(a + arm);
            vertices.positions.PushBack(a - arm);
        }
        vertices.indices = {0, 1, 2, 3, 4, 5, 6, 7};
        break;
    case Pending::Line:
        vertices.positions = {a, b};
        vertices.indices = {0, 1};
        break;
    case Pending::Triangle:
        vertices.positions = {a, b, c};
        // Back to the first corner, so that the strip closes into an outline: three vertices, four
        // indices.
        vertices.indices = {0, 1, 2, 0};
        vertices.type = PrimitiveType::LineStrip;
        break;
    default: return;
    }
    vertices.colors.Insert(vertices.colors.begin(), vertices.positions.Size(), shape.color);
    const bool isTriangle = vertices.type == PrimitiveType::LineStrip;
    shape.mesh = CreateColoredMesh(*render, vertices, isTriangle ? nullptr : material.Get(), false);
}

int RenderVisualDebugger::SetShape(unsigned group, VDBShape newShape) {
    const CriticalSectionLock inside(section);
    VDBShape& shape = FindOrAddShape(newShape.id, group);
    newShape.id = shape.id;
    // It is seen until the new one is built.
    newShape.mesh = shape.mesh;
    // Replaces an older pending step as well, so a shape that was to be removed lives on when it
    // is set again.
    shape = newShape;
    if (Thread::IsMain())
        BuildMesh(shape);
    return shape.id;
}

int RenderVisualDebugger::SetPoint(unsigned group, int id, const Vector3& center, const Color& color, float size) {
    return SetShape(group, {id, nullptr, Pending::Point, {center}, color, size});
}
int RenderVisualDebugger::SetLine(unsigned group, int id, const Vector3& start, const Vector3& end,
                                  const Color& color) {
    return SetShape(group, {id, nullptr, Pending::Line, {start, end}, color});
}
int RenderVisualDebugger::SetTriangle(unsigned group, int id, const Vector3& a, const Vector3& b, const Vector3& c,
                                      const Color& color) {
    return SetShape(group, {id, nullptr, Pending::Triangle, {a, b, c}, color});
}

int RenderVisualDebugger::SetShapeMesh(unsigned group, int id, SingleMesh* mesh) {
    const CriticalSectionLock inside(section);
    VDBShape& shape = FindOrAddShape(id, group);
    // Assigning over the old mesh could drop its last reference on this thread, so it is handed
    // over first.
    if (shape.mesh && !Thread::IsMain()) {
        const RefPointer<MeshRelease> release(new MeshRelease);
        release->meshes.PushBack(std::move(shape.mesh));
        SystemUpdater::Instance()->Post(release.Get());
    }
    shape.mesh = mesh;
    // Else an earlier SetLine, not built yet, would replace this mesh in QueueShapes.
    shape.pending = Pending::Nothing;
    return shape.id;
}

int RenderVisualDebugger::CreateShape(unsigned group) {
    const CriticalSectionLock inside(section);
    // Has no mesh as yet, so QueueShapes passes over it until something is set under this id.
    return FindOrAddShape(0, group).id;
}

void RenderVisualDebugger::RemoveShape(unsigned group, int id) {
    const CriticalSectionLock inside(section);
    Group* found = FindGroup(group);
    if (!found)
        return;
    for (VDBShape& shape : found->second)
        if (shape.id == id) {
            if (Thread::IsMain())
                found->second.RemoveUnordered(&shape);
            else
                shape.pending = Pending::Removal;
            // The removal changes the array that this loop walks, so it must not go on.
            return;
        }
}

// The group itself stays. A mark takes the place of a build that is still pending, so that mesh is
// not made in vain.
void RenderVisualDebugger::RemoveAll(Group& group) {
    if (Thread::IsMain())
        group.second.Clear();
    else
        for (VDBShape& shape : group.second)
            shape.pending = Pending::Removal;
}
void RenderVisualDebugger::ClearGroup(unsigned group) {
    const CriticalSectionLock inside(section);
    if (Group* found = FindGroup(group))
        RemoveAll(*found);
}
void RenderVisualDebugger::ClearAll() {
    const CriticalSectionLock inside(section);
    for (Group& group : groups)
        RemoveAll(group);
}

void RenderVisualDebugger::QueueShapes(RenderQueue& queue, const Matrix3D& placement) {
    const CriticalSectionLock inside(section);
    for (Group& group : groups) {
        BasicArray<VDBShape>& shapes = group.second;
        for (unsigned i = 0; i < shapes.Size();) {
            if (shapes[i].pending == Pending::Removal) {
                // The index stays: another shape may stand here now, and it needs the same test.
                shapes.RemoveUnordered(&shapes[i]);
                continue;
            }
            BuildMesh(shapes[i]);
            if (shapes[i].mesh)
                queue.Add(shapes[i].mesh.Get(), placement, 0, 0, 1);
            ++i;
        }
    }
}
}
