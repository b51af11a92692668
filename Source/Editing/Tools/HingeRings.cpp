/*
 * Finds and draws the rings around a joint, reading its center and axes anew on each call, so that
 * they follow the joint without being told. Picking and drawing share the same radius and height,
 * which keeps what is hit in line with what is seen. FindRing tells which ring a ray meets;
 * FindDirection turns a ray into a direction in a ring's plane, from which an angle can be
 * measured. Initialise has to succeed before Draw.
 */
#include "Editing/Tools/HingeRings.h"
#include "Editing/Tools/TurnedJoint.h"
#include "Foundation/Lines.h"
#include "Foundation/Plane.h"
#include "Foundation/RayHits.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"
#include "Render/TexturedMaterial.h"
#include "UI/Skin/SkinResources.h"
#include "View/MarkerMeshes.h"

namespace PLOQ {
static constexpr float HeightByRadius = 0.5f;

HingeRings::HingeRings(const TurnedJoint& shown) : joint(shown) {}

HingeRings::~HingeRings() = default;

bool HingeRings::CreateBand(Render& render, const char* picture, Band& band) {
    constexpr unsigned segments = 64;
    const RefPointer<Texture> texture = LoadTextureFromDataFolder(picture, render);
    if (!texture)
        return false;
    // The band shows from outside and from inside, so it is two meshes with opposite windings,
    // each with its own half of the picture.
    const RefPointer<Material> front(new TexturedMaterial(GetMarkerColors(), texture.Get()));
    const RefPointer<Material> back(new ReverseWindingTexturedMaterial(GetMarkerColors(), texture.Get()));
    band.outside = CreateRingMesh(render, front.Get(), PictureHalf::Left, HeightByRadius, segments);
    band.inside = CreateRingMesh(render, back.Get(), PictureHalf::Right, HeightByRadius, segments);
    return band.outside && band.inside;
}

bool HingeRings::Initialise(Render& render) {
    return CreateBand(render, "Graphics/EditScreen/Rotation_Arrow.png", plain) &&
           CreateBand(render, "Graphics/EditScreen/Rotation_Arrow_Selected.png", selected);
}

bool HingeRings::IsOnBand(const Ray& ray, const Vector3& axis) const {
    const Vector3 center = joint.GetCenter();
    Vector3 point;
    // The ray may enter the cylinder through an end; a hit there, nearer to the axis than 1.998,
    // doesn't count.
    return IntersectRayCylinder(ray, center, axis, Radius * HeightByRadius / 2, Radius, point) &&
           DistanceToLine(center, axis, point) > 0.999f * Radius;
}

// By how far the ray goes between the ring's plane and the plane that touches the band there.
bool HingeRings::IsNearBand(const Ray& ray, const Vector3& axis) const {
    const Vector3 center = joint.GetCenter();
    Vector3 inPlane, onBand;
    if (!IntersectRayPlane(ray, Plane(axis, center), inPlane))
        return false;
    // Seen along its axis, the band is a mere line.
    constexpr float leeway = 0.2f;
    // Within about 26 degrees of the axis, a crossing between 1.8 and 2.2 from the center is a
    // hit.
    const bool isSeenAlongAxis = Abs(Vector3::Dot(ray.direction, axis)) > 0.9f;
    if (isSeenAlongAxis && Abs(Vector3::Distance(inPlane, center) - Radius) < leeway)
        return true;
    if (DistanceSquaredToRay(ray, center) > Radius * Radius)
        return false;
    Vector3 outwards = inPlane - center;
    outwards.Normalize();
    if (joint.CountAxes() == TurnedJoint::BallAxes && Vector3::Dot(outwards, ray.direction) > 0)
        return false;
    // The limit is 1.2. A ray at 45 degrees, heading straight outwards, that crosses the ring's
    // plane 1.5 from the center has 0.71 to go to the touching plane and hits; from 1 it has 1.41
    // and misses.
    return IntersectRayPlane(ray, Plane(outwards, center + outwards * Radius), onBand) &&
           Vector3::Distance(onBand, inPlane) < Radius * HeightByRadius + leeway;
}

std::optional<int> HingeRings::FindRing(const Ray& ray) const {
    // All rings are tried exactly before one is tried with leeway, so a near miss of ring 0
    // doesn't hide a true hit of ring 1. Within a pass the lowest index wins.
    for (const auto isHit : {&HingeRings::IsOnBand, &HingeRings::IsNearBand})
        for (int ring = 0; ring < joint.CountAxes(); ++ring)
            if ((this->*isHit)(ray, joint.GetAxis(ring)))
                return ring;
    return std::nullopt;
}

std::optional<Vector3> HingeRings::FindDirection(const Ray& ray, const Vector3& axis) const {
    const Vector3 center = joint.GetCenter();
    const Plane plane(axis, center);
    // A plane that is seen from its edge tells nothing, nor does a cylinder that is seen from its end.
    const bool isSeenFromEdge = Abs(Vector3::Dot(center - ray.origin, axis)) < 0.3f * (center - ray.origin).Length();
    Vector3 point;
    const bool isOnBody = joint.CountAxes() == TurnedJoint::BallAxes
                              ? IntersectRaySphere(ray, center, Radius, point)
                              : isSeenFromEdge && IntersectRayCylinder(ray, center, axis, Radius, Radius, point);
    // A ray that misses the body at a flat angle is answered by its point nearest to the center,
    // so there is a direction even beyond the ring.
    if (!isOnBody && isSeenFromEdge)
        point = ProjectOntoLine(ray.origin, ray.direction, center);
    else if (!isOnBody && !IntersectRayPlane(ray, plane, point))
        return std::nullopt;
    const Vector3 direction = plane.ProjectPoint(point) - center;
    return direction.IsNearZero() ? std::nullopt : std::optional(direction);
}

static Matrix3D PlaceRing(const Vector3& center, const Vector3& axis) {
    Matrix3D place, scale;
    // The mesh's own axis is y. For an axis along x the cross product has length 1 and axis.y is
    // 0, so the turn is 90 degrees; for one along y the product vanishes and gives no line to turn
    // about.
    const Vector3 across = Vector3::Cross({0, 1, 0}, axis);
    if (!across.IsNearZero())
        place.SetRotation(across, Atan2(across.Length(), axis.y));
    place.SetPosition(center);
    scale.SetScale(HingeRings::Radius, HingeRings::Radius, HingeRings::Radius);
    return place * scale;
}

void HingeRings::Draw(Render& render, int current, std::optional<int> pointedAt) const {
    constexpr float faint = 0.35f, behind = 0.25f;
    RenderQueue& queue = *render.GetRenderQueue(0);
    for (int ring = 0; ring < joint.CountAxes(); ++ring) {
        const Band& band = ring == current ? selected : plain;
        const Matrix3D place = PlaceRing(joint.GetCenter(), joint.GetAxis(ring));
        // Without a ring that is pointed at, the empty optional equals no index, and all stay at
        // 0.35, their insides at a quarter of that.
        const float opacity = ring == pointedAt ? 1 : faint;
        queue.AddTransparent(band.inside.Get(), place, 0, 1, opacity * behind);
        queue.AddTransparent(band.outside.Get(), place, 0, 0, opacity);
    }
    render.EnableDepthTest(false);
    DrawMarkers(render, queue);
    render.EnableDepthTest(true);
}
}
