/*
 * Finds a place for carried bricks, one cast at a time. CastRay puts a candidate on the ray, lets
 * the edited scene snap it along the ray, falls back to the terrain or the ground grid, and keeps
 * the turn and shift that snapping caused as a correction for the next cast. Begin has to come
 * first, and End closes the placement that Begin opened but keeps the result. Each step clears the
 * last result before it looks for a new one, and the searching steps pass their inputs and outcome
 * through a record.
 */
#include "Editing/Tools/ClickStickCastUtility.h"
#include "Connectivity/LineConnectionRules.h"
#include "Connectivity/RoundToMultiple.h"
#include "Foundation/FourCharacterCode.h"
#include "Foundation/Plane.h"
#include "Foundation/TimeSampler.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/UniqueList.h"
#include "Physics/PhysicsSceneDebugInfo.h"
#include <algorithm>
#include <numbers>

namespace PLOQ {
static constexpr float Knob = 0.8f, LowBody = 0.32f;
static constexpr unsigned DebugGroup = FourCharacterCode("csu ");

static TimeSampler raySampler("ClickStickCastUtility::CanConnect(2D)");
static TimeSampler nearSampler("ClickStickCastUtility::CanConnect(3D)");
static TimeSampler stackSampler("ClickStickCastUtility::CanConnect(3D env)");
static TimeSampler terrainSampler("ClickStickCastUtility::CanConnect(3D phy)");
static TimeSampler dropSampler("ClickStickCastUtility::CanConnect(3D phy down)");

// Measures just the search itself, with a sampler for each kind of search, and passes its answer
// on unchanged.
template <class Search> static bool Timed(TimeSampler& sampler, const Search& search) {
    sampler.Restart();
    const bool isFound = search();
    sampler.AddSample();
    return isFound;
}

static Matrix3D Translation(const Vector3& way) {
    Matrix3D translation;
    translation.SetPosition(way);
    return translation;
}

ClickStickCastUtility::ClickStickCastUtility() = default;

ClickStickCastUtility::~ClickStickCastUtility() = default;

bool ClickStickCastUtility::Begin(Scene& target, Scene& moving, const PrimitiveElement* lead, Scene::Lead use) {
    // Closes a cast that is still open, so that each BeginPlacement gets its EndPlacement, also
    // when the new scene turns out to be empty.
    End();
    Reset();
    if (moving.IsEmpty())
        return false;
    targetScene = &target;
    movingScene = &moving;
    const PhysicsScene& physics = target.GetPhysicsScene();
    // Asked once for the whole cast: terrain that comes or goes later counts from the next Begin.
    hasTerrain = physics.GetTargetAssembly() || physics.FindSceneryElement(0, PhysicsScene::Target);
    target.BeginPlacement(moving, lead, use);
    UpdateCastBox();
    return true;
}

void ClickStickCastUtility::End() {
    if (IsCasting())
        targetScene->EndPlacement();
    // Both go together, since IsCasting looks at the one, and UpdateCastBox and DrawCollisionDebug
    // at the other.
    targetScene = movingScene = nullptr;
}

void ClickStickCastUtility::ResetResult() {
    result = {};
    candidate.SetIdentity();
    canConnect = false;
}

void ClickStickCastUtility::Reset() {
    ResetResult();
    castDepth = 0;
    correction.SetIdentity();
}

// Takes elementB of each connection, which is the side of the edited scene. Four connections with
// the same part give one entry, and without a valid result the list is empty.
BasicArray<RefPointer<Part>> ClickStickCastUtility::CollectTouchedParts() const {
    UniqueList<Part> touched;
    if (canConnect)
        for (const PrimitiveConnectionInfo& connection : result.connections)
            touched.Add(connection.elementB->GetPart());
    return touched.Take();
}

// --- Steps ---

bool ClickStickCastUtility::StartStep() {
    ResetResult();
    if (IsCasting() && targetScene->GetMonitor())
        targetScene->GetMonitor()->ClearGroup(DebugGroup);
    return IsCasting();
}

bool ClickStickCastUtility::FinishStep(unsigned flags) {
    // When the record can't end the step, the correction and depth are forgotten too, so that the
    // next cast doesn't build on a step that failed.
    if (record.EndStep(candidate, flags))
        return true;
    Reset();
    return false;
}

// The answer is in canConnect; the returned true says just that a step took place. The candidate
// is still the identity from StartStep, which shows the bricks where they are in their own scene.
bool ClickStickCastUtility::TestWhereTheyStand() {
    canConnect = targetScene->CanPlace(Matrix3D::Identity(), result);
    return true;
}

bool ClickStickCastUtility::GoBack() {
    Reset();
    result = targetScene->FindFormerPlacement(*movingScene);
    canConnect = true;
    return true;
}

bool ClickStickCastUtility::CastAt(const Matrix3D& transform) {
    if (!StartStep())
        return false;
    if (directTest && !record.IsOpen())
        return TestWhereTheyStand();
    Matrix3D wanted = transform;
    if (!record.BeginStep(CastRecord::Step::Transform) || !record.Exchange(wanted)) {
        Reset();
        return false;
    }
    // Compared with squared distances, so it reaches about 1.41 units.
    constexpr float reachSquared = 2;
    canConnect = targetScene->SnapNear(wanted, reachSquared, result);
    // Without a connection the bricks are still shown where they were wanted, but CanConnect stays
    // false.
    candidate = canConnect ? result.transform : wanted;
    return FinishStep(canConnect ? Connected : FoundNothing);
}

bool ClickStickCastUtility::CastRay(const Ray& ray, float length) {
    // The second round starts without a correction, so it is the last. A replay says otherwise at its own cost.
    for (int round = 0; round < 2; ++round) {
        if (!StartStep())
            return false;
        if (directTest && !record.IsOpen())
            return TestWhereTheyStand();
        // A record is of searches; nothing can be dropped meanwhile.
        if (goesBack && !record.IsOpen())
            return GoBack();
        // The ground offset is negative so that the held point ends up above the ground by its own
        // height: with the ground at 0 and the held point 0.96 above the lowest one, it is -0.96,
        // and Aim meets the ray with the plane y = 0.96.
        RayStep step{ray, length, castBox, -(groundHeight + boxBottomOffset), castMode, orientation, grabOffset};
        if (!Aim(step)) {
            Reset();
            return false;
        }
        unsigned flags = Search(step);
        // Has to follow Search, as it compares the snapped candidate with the ray, and to precede
        // FinishStep, which records its flags.
        flags |= UpdateCorrection(step);
        if (!FinishStep(flags))
            return false;
        // A dropped correction means that this search began from a turn or shift that no longer
        // fits what it found. The ray is searched again from the plain orientation, at the depth
        // just found.
        if (!(flags & DroppedCorrection))
            break;
    }
    return true;
}

// How far the ray goes before it leaves the box. It passes the faces that it comes to from outside.
static float ClipToBox(const Ray& ray, float length, const BoundingBox& box) {
    // The normals point inwards, so a face limits the ray only if the origin is on its inner side.
    // From (0, 5, 0) straight down in a box from -10 to 10, the lower face cuts a length of 100 to
    // 15.
    const Plane faces[] = {{{1, 0, 0}, box.minimum},  {{0, 1, 0}, box.minimum},  {{0, 0, 1}, box.minimum},
                           {{-1, 0, 0}, box.maximum}, {{0, -1, 0}, box.maximum}, {{0, 0, -1}, box.maximum}};
    for (const Plane& face : faces)
        if (float distance; face.SignedDistance(ray.origin) >= 0 && RayPlaneParameter(ray, face, distance))
            length = Min(length, distance);
    return length;
}

static bool IsAboveOrBelow(const Vector3& point, const BoundingBox& box) {
    return point.x >= box.minimum.x && point.x <= box.maximum.x && point.z >= box.minimum.z && point.z <= box.maximum.z;
}

// Puts the candidate where the search starts from.
bool ClickStickCastUtility::Aim(RayStep& step) {
    if (!record.BeginStep(CastRecord::Step::Ray) ||
        !record.Exchange(step.ray, step.length, step.box, step.groundOffset, step.mode, castDepth, correction))
        return false;
    const float reach = ClipToBox(step.ray, step.length, step.box);
    float toGround = 0;
    step.hitsGround = RayPlaneParameter(step.ray, Plane({0, 1, 0}, {0, -step.groundOffset, 0}), toGround) &&
                      toGround <= reach && IsAboveOrBelow(step.ray.At(toGround), step.box);
    // The limit in the air applies only where the ray misses the ground; a ground hit may be
    // farther away.
    step.hit = step.ray.At(step.hitsGround ? toGround : Min(reach, farthestInAir));
    if (step.hitsGround)
        step.hit.y = -step.groundOffset; // from far away, the sum would miss it by more than bricks may

    // A depth from the last cast keeps the aimed point at what it met there; 0 starts from the
    // ground or the limit in the air.
    const Vector3 start = castDepth != 0 ? step.ray.At(castDepth) : step.hit;
    // Read from right to left: the held point goes to the origin, then the aimed point does, then
    // the correction and the orientation turn the bricks about it, and last it goes to the start
    // on the ray. Another order would turn them about another point.
    candidate = Translation(start) * step.orientation * correction * Translation(-aimOffset) * step.grabOffset;
    return record.Exchange(step.orientation, step.grabOffset, step.hit, candidate);
}

// Hands and hollow knobs, which hold on to bars and in holes.
static bool IsGrip(const PrimitiveConnectionInfo& connection) {
    const ConnectionField& field = *connection.fieldA;
    return field.GetFieldType() == ConnectionField::Axle && field.GetSubtype() == LineType::Clip;
}

static bool IsJoint(const PrimitiveConnectionInfo& connection) {
    return connection.fieldA->GetFieldType() != ConnectionField::Planar && !IsGrip(connection);
}

// Whoever looks down at the ground means the ground, and not the undersides that have room below it. Most of the bricks
// decide: wheels may reach below the ground that their wagon lies on. What hangs on a joint may be there, but nobody
// who only holds on to something: a figure stands beside a ladder. And all may go back to where they have come from.
bool ClickStickCastUtility::IsBelowSeenGround(const RayStep& step) const {
    constexpr float tolerance = 0.01f;
    if (std::ranges::any_of(result.connections, IsJoint))
        return false;
    const BoundingBox box = movingScene->GetBoundingBox(Element::Bounds::Exact);
    // The height of the held point above the lowest one, worked out from the step's own values.
    // Taking it off again gives back the ground: with an offset of -0.96 and a height of 0.96,
    // that is 0.
    const float heldHeight = -BoundingBox::Transform(box, step.orientation * step.grabOffset).minimum.y;
    const float ground = -step.groundOffset - heldHeight;
    // The test for emptiness is needed because all_of is true for an empty list, and a place
    // without connections is to be judged by the center of the box.
    const bool onlyHoldsOn = !result.connections.IsEmpty() && std::ranges::all_of(result.connections, IsGrip);
    const float height = onlyHoldsOn ? BoundingBox::Transform(box, result.transform).minimum.y
                                     : result.transform.TransformPoint(box.Center()).y;
    return !hasTerrain && step.ray.origin.y > ground && height < ground - tolerance &&
           !result.transform.AlmostEqual(Matrix3D::Identity(), tolerance);
}

Vector3 ClickStickCastUtility::GetAimedPoint(const RayStep& step) const {
    return candidate.TransformPoint(aimOffset - step.grabOffset.GetPosition());
}

unsigned ClickStickCastUtility::Search(RayStep& step) {
    bool isRefused = false;
    canConnect = Timed(raySampler, [&] {
        return targetScene->SnapAlongRay({}, step.ray, candidate, step.length * step.length, result, isRefused);
    });
    // A place below the ground counts as not found at all, whether it was allowed or refused, so
    // that the terrain or the ground gets its turn below.
    if ((canConnect || isRefused) && IsBelowSeenGround(step))
        canConnect = isRefused = false;
    unsigned flags = canConnect ? Connected : isRefused ? FoundRefusedPlace : hasTerrain ? FoundNothing : 0u;
    // A refused place is shown like a good one, though canConnect is false and it can't be dropped
    // there.
    if (canConnect || isRefused) {
        candidate = result.transform;
    } else if (hasTerrain && CastOnTerrain(step)) {
        flags |= HitTerrain;
        // Makes the second search below run for bricks on terrain as it does for those on the
        // ground.
        step.hitsGround = true;
    } else {
        // Starts anew from the orientation, without the correction, so bricks on the bare ground
        // lie as the user has turned them.
        candidate = Translation(step.hit) * step.orientation * step.grabOffset;
        candidate.SetPosition(SnapPoint(candidate.GetPosition()));
    }
    const bool hasMetSomething = flags & (Connected | FoundRefusedPlace | HitTerrain);
    castDepth = hasMetSomething ? Vector3::Distance(step.ray.origin, GetAimedPoint(step)) : 0;

    // What is connected needs no second look, which would also make the scene forget the axle that it slides on.
    if (canConnect || !step.hitsGround)
        return flags;
    // Squared again, so half a unit: enough to draw bricks on the ground to a neighbor beside
    // them.
    constexpr float reachSquared = 0.25f;
    canConnect = Timed(nearSampler, [&] { return targetScene->SnapNear(candidate, reachSquared, result); });
    // The candidate hasn't been overwritten yet, so this tests the place on the grid from before
    // the snap, and fills the result for that place instead.
    if (canConnect && IsBelowSeenGround(step))
        canConnect = targetScene->CanPlace(candidate, result);
    if (canConnect)
        candidate = result.transform;
    return flags | SearchedOnGround | (canConnect ? FitsOnGround : 0u);
}

unsigned ClickStickCastUtility::UpdateCorrection(const RayStep& step) {
    const bool isSnapped = canConnect && !result.connections.IsEmpty();
    Matrix3D found;
    // Bricks that were not turned are found there again without one. With it, they would keep the offset of the moment
    // when they first snapped, which is at the edge of a knob: half a knob beside the pointer from then on.
    const bool isTurned = isSnapped && !candidate.AlmostEqual3x3(step.orientation, 0.001f);
    if (Matrix3D unturn; isTurned && unturn.Invert(step.orientation)) {
        // The aimed point lies beside the ray by this much. The orientation acts after the correction, on both its
        // parts.
        const Vector3 aimed = GetAimedPoint(step);
        found = candidate;
        // The dot product is how far along the ray the aimed point lies, which takes a direction
        // of length 1. For a ray from the origin along x and an aimed point at (3, 0.5, 0), it is
        // 3, and the offset that remains is (0, 0.5, 0).
        found.SetPosition(aimed - step.ray.At(Vector3::Dot(aimed - step.ray.origin, step.ray.direction)));
        found = unturn * found;
    }
    const unsigned flags = isSnapped ? HasCorrection : 0u;
    // With no correction in force, whatever was found is taken over, even if that is the identity
    // again.
    if (correction.AlmostEqual(Matrix3D::Identity(), 0)) {
        correction = found;
        return flags | TookCorrection;
    }
    // A similar find leaves the old correction as it is instead of replacing it, so that small
    // differences don't add up from cast to cast.
    if (isSnapped && correction.AlmostEqual3x3(found, 0.1f) &&
        correction.GetPosition().AlmostEqual(found.GetPosition(), Knob))
        return flags;
    correction.SetIdentity();
    return flags | DroppedCorrection;
}

Vector3 ClickStickCastUtility::SnapPoint(Vector3 point) const {
    // Moves x and z only; the callers settle the height. An x of 1.1 becomes 0.8 on whole knobs
    // and 1.2 on half knobs.
    const float pitch = grid == Grid::HalfKnobs ? Knob / 2 : Knob, offset = grid == Grid::KnobCenters ? Knob / 2 : 0;
    point.x = RoundToMultiple(point.x, pitch) + offset;
    point.z = RoundToMultiple(point.z, pitch) + offset;
    return point;
}

// --- Terrain ---

static float RoundUpToPlates(float height) {
    // Adding half a step turns rounding to the nearest into rounding up: 0.4 becomes 0.56 and then
    // 0.64, where plain rounding would give 0.32.
    return RoundToMultiple(height + LowBody / 2, LowBody);
}

bool ClickStickCastUtility::CastOnTerrain(const RayStep& step) {
    const bool isDrop = step.mode == CastMode::GridDrop;
    // Puts the bricks at the eye with the held point on the ray. A drop leaves the grab offset
    // out, since it casts the ray alone and adds the offset afterwards.
    Matrix3D placed = Translation(step.ray.origin) * step.orientation;
    if (!isDrop)
        placed *= step.grabOffset;
    const Ray way{placed.GetPosition(), step.ray.direction};
    // The diagonal of the box is long enough to leave it from any point inside. The cast changes
    // this to the distance at which it met something.
    float distance = step.box.Size().Length();
    if (!Timed(terrainSampler, [&] {
            return targetScene->GetPhysicsScene().TerrainCastScene(
                placed, way.At(distance), distance, isDrop ? PhysicsScene::Cast::Ray : PhysicsScene::Cast::HitTest);
        }))
        return false;

    // Stops just short of the contact, so that the bricks don't begin in touch with the terrain.
    const Vector3 reached = way.At(distance - 0.01f);
    if (isDrop) {
        DropOnTerrain(step, reached);
    } else if (step.mode == CastMode::StackInPlateSteps) {
        StackOnTerrain(step, placed, RoundUpToPlates(reached.y));
    } else {
        candidate = placed;
        candidate.SetPosition(reached);
    }
    return true;
}

// `placed` is at the eye.
void ClickStickCastUtility::StackOnTerrain(const RayStep& step, Matrix3D placed, float lowest) {
    // The way down was free, so only snapping can have pushed them in: no slope needs more steps than these.
    constexpr int mostSteps = 64;
    const Ray way{placed.GetPosition(), step.ray.direction};
    for (int i = 0; i < mostSteps; ++i) {
        // Each try is one plate higher, at the point where the ray crosses that height, and
        // therefore nearer to the eye. The last of the 64 is 20.16 above the lowest.
        const float height = lowest + static_cast<float>(i) * LowBody;
        Vector3 place;
        // There is no place left once the height reaches the eye; the candidate then stays where
        // Aim has put it.
        if (height >= way.origin.y || !IntersectRayPlane(way, Plane({0, 1, 0}, {0, height, 0}), place))
            return;
        place.y = height;
        placed.SetPosition(SnapPoint(place));
        // Start and end are the same, so this asks whether the bricks overlap the terrain where
        // they are, without moving them.
        if (float distance = 0; !Timed(stackSampler, [&] {
                return targetScene->GetPhysicsScene().TerrainCastScene(placed, placed.GetPosition(), distance,
                                                                       PhysicsScene::Cast::HitTest);
            })) {
            candidate = placed;
            return;
        }
    }
}

void ClickStickCastUtility::DropOnTerrain(const RayStep& step, const Vector3& pointedAt) {
    // The cast was for the bare ray, so the turned grab offset is added here to get from the point
    // that was hit to the origin of the bricks.
    Vector3 place = SnapPoint(pointedAt + step.orientation.TransformVector(step.grabOffset.GetPosition()));
    place.y = RoundUpToPlates(place.y);
    // They fall from 1000 above the place to 1000 below it, so that terrain higher than the point
    // that was hit, under another part of them, stops them as well.
    const Vector3 fall(0, 1000, 0);
    candidate = step.orientation;
    candidate.SetPosition(place + fall);
    // The distance fallen gives the height: from a place at 0.64, a fall of 998.5 ends at 2.14,
    // which goes up to 2.24. If nothing stops them, the rounded height of the hit stays.
    if (float distance = 0; Timed(dropSampler, [&] {
            return targetScene->GetPhysicsScene().TerrainCastScene(candidate, place - fall, distance,
                                                                   PhysicsScene::Cast::HitTest);
        }))
        place.y = RoundUpToPlates(place.y + fall.y - distance);
    candidate.SetPosition(place);
}

// --- Turning ---

static Vector3 FindTurningAxis(ClickStickCastUtility::Turn turn, const Vector3& up, const Vector3& sight) {
    using Turn = ClickStickCastUtility::Turn;
    // Compared with one component of a unit vector: about 0.39, or some 23 degrees away from a
    // right angle to that axis.
    constexpr float slight = std::numbers::pi_v<float> / 8;
    const auto alongX = [](const Vector3& v) { return Vector3(v.x < 0 ? -1 : 1, 0, 0); };
    const auto alongY = [](const Vector3& v) { return Vector3(0, v.y < 0 ? -1 : 1, 0); };
    const auto alongZ = [](const Vector3& v) { return Vector3(0, 0, v.z < 0 ? -1 : 1); };
    // Depth along z wins even when it isn't the largest part: a sight of (0.7, -0.5, -0.5) gives
    // (0, 0, -1). The sign follows the sight, so that clockwise stays clockwise when seen from the
    // other side.
    if (turn == Turn::Clockwise || turn == Turn::CounterClockwise)
        return Abs(sight.z) >= slight ? alongZ(sight) : Abs(sight.x) >= Abs(sight.y) ? alongX(sight) : alongY(sight);
    if (turn == Turn::Right || turn == Turn::Left)
        return Abs(up.y) >= slight ? alongY(up) : Abs(up.z) >= Abs(up.x) ? alongZ(up) : alongX(up);
    // The axis that runs across the view. Sight decides between x and z, and the cross product
    // gives just the sign.
    const Vector3 across = Vector3::Cross(up, sight);
    return Abs(sight.z) >= Abs(sight.x) ? alongX(across) : alongZ(across);
}

void ClickStickCastUtility::Rotate(Turn turn, Vector3 up, Vector3 sight) {
    // The correction and the depth were found with the former orientation and would turn the
    // bricks wrongly with the new one.
    Reset();
    if (turn == Turn::Upright) {
        orientation.SetIdentity();
    } else {
        up.Normalize();
        sight.Normalize();
        const bool isForward = turn == Turn::Down || turn == Turn::Right || turn == Turn::Clockwise;
        Matrix3D quarter;
        quarter.SetRotation(FindTurningAxis(turn, up, sight), std::numbers::pi_v<float> / (isForward ? 2 : -2));
        // Exactly, however often it is done.
        for (float& element : quarter.m)
            element = std::round(element);
        // The quarter stands on the left, so it turns about an axis of the world and not about one
        // that has turned with the bricks.
        orientation = quarter * orientation;
    }
    UpdateCastBox();
}

// Has to be called again when the orientation or the grab offset changes, or the bricks would sink
// into the ground or float above it by the difference.
void ClickStickCastUtility::UpdateCastBox() {
    if (!movingScene)
        return;
    const BoundingBox box = movingScene->GetBoundingBox(Element::Bounds::Exact);
    boxBottomOffset = -BoundingBox::Transform(box, orientation * grabOffset).minimum.y;
}

// Draws in the group that StartStep clears in the monitor of the edited scene, so drawings sent
// there last until the next step.
void ClickStickCastUtility::DrawCollisionDebug(const Matrix3D& transform, VisualDebugger& sink) const {
    if (!movingScene)
        return;
    const RefPointer<SimplePhysicsSceneDebugInfo> shapes = movingScene->GetPhysicsDebugInfo(transform);
    for (const PhysicsSceneDebugInfo::Point& point : shapes->points)
        sink.SetPoint(DebugGroup, 0, point.position, point.color, 0.5f);
    for (const PhysicsSceneDebugInfo::Line& line : shapes->lines)
        sink.SetLine(DebugGroup, 0, line.start, line.end, line.color);
    for (const PhysicsSceneDebugInfo::Triangle& triangle : shapes->triangles)
        sink.SetTriangle(DebugGroup, 0, triangle.corners[0], triangle.corners[1], triangle.corners[2], triangle.color);
}
}
