/*
 * Joins the slices of several elements into one mesh and keeps that mesh where the elements are.
 * Add and Remove change only the list of members; the mesh follows at the next Build. Members are
 * placed relative to the batch, so a whole body can move by a change of toWorld alone. PlaceMesh
 * must run after each change of toWorld or of the built mesh, or drawing and culling would use the
 * former place.
 */
#include "View/BrickBatch.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Render/BrickVertexBuffer.h"
#include "Render/VertexBuffer.h"
#include "View/SceneResources.h"

namespace PLOQ {
bool BrickBatch::HasRoomFor(const VisibleSlice& slice) const {
    // An edit renews a few batches, each in a time that goes by its triangles.
    constexpr unsigned mostTriangles = 12000, mostMembers = 400;
    // An empty batch takes a slice of any size, or one above the limit would find no batch at all.
    // Otherwise 11900 + 100 triangles still fit, and 11901 + 100 don't.
    return members.IsEmpty() ||
           (triangleCount + slice.CountTriangles() <= mostTriangles && members.Size() < mostMembers);
}

void BrickBatch::Add(BatchMember& member) {
    member.batch = this;
    member.place = fromWorld * member.element.GetWorldTransform();
    members.PushBack(&member);
    triangleCount += member.slice.CountTriangles();
    // The newcomer may be of another body. Remove leaves the flag alone, since fewer members of
    // one body are still of one body.
    isKnownAsOneBody = false;
}

void BrickBatch::Remove(BatchMember& member) {
    members.RemoveUnordered(members.Find(&member));
    triangleCount -= member.slice.CountTriangles();
}

bool BrickBatch::IsInPlace(const BatchMember& member) const {
    // Whenever groupings merge, an element's place is computed anew, and rounded.
    constexpr float turn = 0.0001f, distance = 0.002f;
    const Matrix3D drawn = toWorld * member.place, real = member.element.GetWorldTransform();
    return drawn.AlmostEqual3x3(real, turn) && Matrix3D::DistanceSquaredOfPositions(drawn, real) < distance * distance;
}

void BrickBatch::FollowMoves(BasicArray<RefPointer<Part>>& strays) {
    if (members.IsEmpty())
        return;
    const BatchMember& first = *members.Front();
    const RigidElement* body = first.element.GetRigidElement();
    const bool isOneBody = isKnownAsOneBody || (body && std::ranges::all_of(members, [&](const BatchMember* member) {
                                                    return member->element.GetRigidElement() == body;
                                                }));
    if (Matrix3D fromPlace; isOneBody && !IsInPlace(first) && fromPlace.Invert(first.place)) {
        // Solves toWorld * place = real place for the first member: if it is 3 along an axis in
        // the batch and now at 10 in the world, the batch goes to 7.
        const Matrix3D moved = first.element.GetWorldTransform() * fromPlace;
        if (fromWorld.Invert(moved))
            toWorld = moved;
        PlaceMesh();
    }
    // In one body no member moves against the others, so the check of the first one was enough.
    // Otherwise each is compared, after the batch itself has moved.
    if (isKnownAsOneBody)
        return;
    isKnownAsOneBody = isOneBody;
    for (const BatchMember* member : members)
        if (!IsInPlace(*member))
            strays.PushBack(member->element.GetPart());
}

RefPointer<VertexBuffer> BrickBatch::Merge(Render& render, BrickGeometry& scratch) const {
    PatchBatch all;
    for (const BatchMember* member : members)
        for (GeometryPatch patch : member->slice.patches) {
            patch.placement = member->place;
            all.Add(patch);
        }
    MergePatches(all, scratch);
    return CreateBrickVertexBuffer(render, scratch, false);
}

bool BrickBatch::Build(SceneResources& resources, BrickGeometry& scratch) {
    // Cleared first, so that a refusal leaves no mesh of members that may be gone.
    built = {};
    if (members.IsEmpty())
        return true;
    const BatchMember& first = *members.Front();
    const GeometryPatch& patch = first.slice.patches.Front();
    // A whole face by itself is on the graphics card once, for all parts of its design.
    const bool isWholeFace = members.Size() == 1 && patch.indexCount == patch.tables->GetIndexCount();
    const RefPointer<VertexBuffer> buffer = isWholeFace
                                                ? resources.GetPartMesh(first.element.GetPrimitive(), patch.face)
                                                : Merge(resources.GetRender(), scratch);
    if (!buffer)
        return false;
    // The shared buffer is in the design's own coordinates and needs the member's place. In a
    // merged one the places are already worked into the vertices.
    built = {new SingleMesh(first.slice.material, buffer.Get()), isWholeFace ? first.place : Matrix3D()};
    built.mesh->liesOnSeeThrough = first.slice.liesOnSeeThrough;
    role = first.slice.role;
    face = patch.face;
    BoundingBox box = BoundingBox::Empty();
    // Takes the bounds of the whole design and not of the slice, so all faces of one part by
    // themselves get the same centre.
    for (const BatchMember* member : members)
        box.Expand(BoundingBox::Transform(member->element.GetPrimitive().geometryBounds, member->place));
    sphere = Sphere(box);
    PlaceMesh();
    return true;
}

float BrickBatch::GetDepthFrom(const Vector3& eye) const {
    // The faces of a see-through part come in their own order, whichever was made last.
    return Vector3::DistanceSquared(worldSphere.center, eye) * (1 - 1e-6f * static_cast<float>(face));
}

void BrickBatch::PlaceMesh() {
    meshToWorld = toWorld * built.transform;
    // The radius is taken over as it is, which holds as long as toWorld only turns and shifts.
    worldSphere = {toWorld.TransformPoint(sphere.center), sphere.radius};
}
}
