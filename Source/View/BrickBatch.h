#pragma once
#include "Foundation/Sphere.h"
#include "View/PlacedMesh.h"
#include "View/VisibleSlices.h"

namespace PLOQ {
class BrickBatch;
class PrimitiveElement;

// A slice in its batch. Whoever has added it keeps it, and its part, until it is removed.
struct BatchMember {
    PrimitiveElement& element;
    const VisibleSlice slice;
    BrickBatch* batch = nullptr;
    // Of the element in the batch.
    Matrix3D place = {};
};

// Slices of one material and role that lie near each other, as one mesh. They may be of several bodies for as long as
// these stand still.
class BrickBatch {
public:
    bool HasRoomFor(const VisibleSlice& slice) const;
    void Add(BatchMember& member);
    void Remove(BatchMember& member);
    bool IsEmpty() const { return members.IsEmpty(); }
    // Whether its element still stands where the batch has it.
    bool IsInPlace(const BatchMember& member) const;

    // The scene's bodies may be others than before.
    void ForgetBodies() { isKnownAsOneBody = false; }
    // Goes where its members have gone, if they are one body. Appends the parts of those that it can't follow.
    void FollowMoves(BasicArray<RefPointer<Part>>& strays);

    // Makes the mesh for the present members; until then the former one is drawn. `scratch` only lends its memory.
    // False when the graphics card has no room for it.
    [[nodiscard]] bool Build(SceneResources& resources, BrickGeometry& scratch);
    // Null when there is none.
    SingleMesh* GetMesh() const { return built.mesh.Get(); }
    const Matrix3D& GetMeshTransform() const { return meshToWorld; }
    // In the world.
    const Sphere& GetSphere() const { return worldSphere; }
    // What a queue sorts it by.
    float GetDepthFrom(const Vector3& eye) const;
    PartRole GetRole() const { return role; }
    unsigned CountTriangles() const { return built.CountTriangles(); }

private:
    RefPointer<VertexBuffer> Merge(Render& render, BrickGeometry& scratch) const;
    void PlaceMesh();

    BasicArray<BatchMember*> members;
    unsigned triangleCount = 0;
    Matrix3D toWorld, fromWorld;
    // Since all members were last found to be in their places and in one body, nothing but moves has happened.
    bool isKnownAsOneBody = false;

    PlacedMesh built;
    PartRole role = PartRole::Plain;
    unsigned face = 0;
    Sphere sphere, worldSphere;
    Matrix3D meshToWorld;
};
}
