/*
 * Keeps the grid of cells on a brick's flat face and answers how two such faces connect, snap
 * together, are picked and cover each other. BuildGrid or SetCustomCell fill the cells first.
 * TestConnection judges two fields where they stand, while SnapNearest and SnapAlongRay pick a
 * target and a pivot for SnapToGrid, which tries places on the grid; these leave the cells
 * unchanged. RecordConnection and ForgetConnection then write partners and room into both fields,
 * and must come in matching pairs. The room left feeds freeConnectorCount, by which full fields
 * are passed over in snapping, and the partners feed GetLinkState.
 */
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Connectivity/GridOverlay.h"
#include "Connectivity/RoundToMultiple.h"
#include "Connectivity/SightOfOverlap.h"
#include "Connectivity/Turns.h"
#include "Foundation/Plane.h"
#include <algorithm>
#include <type_traits>

namespace PLOQ {
static constexpr float Pitch = ConnectionFieldPlanar::Pitch;
// Placing a brick copies all of its cells at once.
static_assert(std::is_trivially_copyable_v<ConnectionPoint> && sizeof(ConnectionPoint) <= 24);

// The kind of face supplies its cells through the virtual MakeCell, so this can only run once the
// derived object is constructed. Partners are dropped with the old cells, without telling the
// fields on the other side.
void ConnectionFieldPlanar::BuildGrid(int newWidth, int newHeight) {
    width = newWidth;
    height = newHeight;
    freeConnectorCount = 0;
    cells.Clear();
    // The cast comes before the product, so that it is computed in std::size_t. A grid of width 4
    // and height 2 has 5 * 3 = 15 cells.
    cells.Reserve(static_cast<std::size_t>(width + 1) * (height + 1));
    for (int row = 0; row <= height; ++row)
        for (int column = 0; column <= width; ++column) {
            cells.PushBack(MakeCell(column, row));
            freeConnectorCount += IsConnectorCell(cells.Back().type);
        }
}

// Meant for a field without connections: the count is corrected by type alone, as if the old cell
// still had room, and the room starts anew at the full capacity.
bool ConnectionFieldPlanar::SetCustomCell(int column, int row, unsigned type, unsigned capacity, unsigned flags,
                                          unsigned group) {
    if (type >= CellTypeCount || column < 0 || column > width || row < 0 || row > height)
        return false;
    ConnectionPoint& cell = cells[GetCellIndex(column, row)];
    // This needs the old type, so it comes before the cell is overwritten. A connector in place of
    // another kind adds 1, the reverse takes 1 away, and like for like changes nothing.
    freeConnectorCount += IsConnectorCell(type) - IsConnectorCell(cell.type);
    // One coarse cell marks the whole field, and replacing that cell later doesn't take the mark
    // away.
    snapsCoarsely |= IsCoarseCell(type);
    cell.type = static_cast<unsigned char>(type);
    cell.flags = IsKnobCell(type) ? flags | ConnectionPoint::HasKnob : flags;
    // Only the low eight bits of the capacity are kept. A capacity of 0 means that the cell never
    // counts as used up.
    cell.remaining = cell.capacity = static_cast<unsigned char>(capacity);
    cell.group = static_cast<unsigned char>(group);
    return true;
}

Vector3 ConnectionFieldPlanar::GetCellPosition(int cell) const {
    // The inverse of GetCellIndex. With width 4 there are 5 cells to a row, so cell 7 is in column
    // 2 and row 1, at (0.8, 0, 0.4).
    return {cell % (width + 1) * Pitch, 0, cell / (width + 1) * Pitch};
}

const ConnectionPoint* ConnectionFieldPlanar::GetPartner(int cell) const {
    const ConnectionPoint& point = cells[cell];
    // The partner is held by a bare pointer and an index, so ForgetConnection has to run before
    // the other field goes away or has its grid laid anew.
    return point.partner ? &point.partner->cells[point.partnerCell] : nullptr;
}

bool ConnectionFieldPlanar::CanConnect(const ConnectionField& other) const {
    // Only an odd side and an even side fit together, whichever of the two is asked.
    return other.GetFieldType() == Planar && other.IsOddSide() != IsOddSide();
}

bool ConnectionFieldPlanar::CanConnectCells(int cell, const ConnectionField& other, int otherCell) const {
    const auto* planar = AsSameType<ConnectionFieldPlanar>(other);
    // Looks at the types of the two cells through their rule and at nothing of where the fields
    // stand.
    return planar && Connects(GetCellRule(cells[cell], planar->cells[otherCell]));
}

ConnectionFieldPlanar::PlanePoint ConnectionFieldPlanar::Locate(const Matrix3D& world, const Vector3& point) {
    const Vector3 offset = point - world.GetPosition();
    // The part along the normal is dropped, so a point off the plane gives its foot on it. The
    // results are lengths only while the axes have unit length.
    return {Vector3::Dot(offset, world.GetAxisX()), Vector3::Dot(offset, world.GetAxisZ())};
}

std::array<Vector3, 4> ConnectionFieldPlanar::GetCorners(const Matrix3D& world) const {
    const Vector3 origin = world.GetPosition();
    const Vector3 edgeX = world.GetAxisX() * (width * Pitch), edgeZ = world.GetAxisZ() * (height * Pitch);
    // In order round the edge, so that neighbours in the array are neighbours on the outline.
    return {origin, origin + edgeX, origin + edgeX + edgeZ, origin + edgeZ};
}

// The X axes that a field can have on this one, by quarter turns. Each one's Z axis is the next.
static std::array<Vector3, 5> GetQuarters(const Matrix3D& world) {
    const Vector3 x = world.GetAxisX(), z = world.GetAxisZ();
    // The first axis stands again at the end, so that `quarter + 1` is a valid index for quarter 3
    // too.
    return {x, z, -x, -z, x};
}

// Full fields are not turned away here, unlike in the snapping methods: this also has to answer
// for fields that are already joined.
int ConnectionFieldPlanar::TestConnection(const Matrix3D& world, const ConnectionField& other,
                                          const Matrix3D& otherWorld, ConnectionIndices* indices) const {
    const auto* planar = AsSameType<ConnectionFieldPlanar>(other);
    const Vector3 normal = world.GetAxisY(), otherNormal = otherWorld.GetAxisY();
    if (!planar || !normal.AlmostEqual(otherNormal, 0.0176f))
        return Unrelated;
    // Along the mean of the normals, so that the other field sees the same.
    const Vector3 away = otherWorld.GetPosition() - world.GetPosition();
    // Written as a negated comparison, so that a distance that is not a number is turned away too.
    // The same form recurs below for the same reason.
    if (!(Abs(Vector3::Dot((normal + otherNormal) / 2, away)) <= 0.04f))
        return Unrelated;
    // Far apart, as the circles round both faces tell.
    const Vector3 middle(width * Pitch / 2, 0, height * Pitch / 2);
    const Vector3 otherMiddle(planar->width * Pitch / 2, 0, planar->height * Pitch / 2);
    // Each radius is half a diagonal. Two fields of 4 by 4 have radii of about 1.13, so middles
    // more than about 2.26 apart can't overlap.
    const float reach = middle.Length() + otherMiddle.Length();
    if (!(Vector3::DistanceSquared(world.TransformPoint(middle), otherWorld.TransformPoint(otherMiddle)) <=
          reach * reach))
        return Unrelated;

    const PlanePoint place = Locate(world, otherWorld.GetPosition());
    const Vector3 otherX = otherWorld.GetAxisX();
    const std::array<Vector3, 5> quarters = GetQuarters(world);
    int quarter = 0;
    // Ends at 4 when no quarter turn matches, which leads to the slower test at any angle.
    while (quarter < 4 && !otherX.AlmostEqual(quarters[quarter], 0.000001f))
        ++quarter;
    if (quarter == 4) {
        // Not by the cosine alone: near 1 it makes a thousandth of an angle out of a millionth of rounding.
        const float angle = Atan2(Vector3::Dot(otherX, world.GetAxisZ()), Vector3::Dot(otherX, world.GetAxisX()));
        // The offsets go in unrounded, since at a free angle the cells of the two grids don't fall
        // on each other in rows.
        return OverlayGridsAtAngle(*this, *planar, angle, place.x, place.z, indices);
    }
    const auto isOnGrid = [](float offset) {
        // Bricks slide on axles in steps of just this leeway: rounding must not decide whether the first one fits.
        constexpr float leeway = 0.08f + 0.0005f;
        // The rest is small just past a grid line and near Pitch just before one, so both ends
        // count. An offset of 0.85 leaves 0.05 and 0.75 leaves 0.35; both are on the grid, at
        // column 2. An offset of 0.6 leaves 0.2 and is not.
        const float rest = Mod(Abs(offset), Pitch);
        return rest <= leeway || rest >= Pitch - leeway;
    };
    if (!isOnGrid(place.x) || !isOnGrid(place.z))
        return Unrelated;
    // Rounds and doesn't truncate, as an offset that passed may lie just below its grid line.
    const int column = static_cast<int>(RoundToNearest(place.x / Pitch));
    const int row = static_cast<int>(RoundToNearest(place.z / Pitch));
    return OverlayGrids(*this, *planar, {quarter, column, row}, indices);
}

int ConnectionFieldPlanar::SnapNearest(const Matrix3D& world, const ConnectionField& moving,
                                       const Matrix3D& movingWorld, float maxDistanceSquared, float& distanceSquared,
                                       Matrix3D& aligned) const {
    const auto* planar = AsSameType<ConnectionFieldPlanar>(moving);
    const Vector3 normal = world.GetAxisY(), place = movingWorld.GetPosition();
    if (!planar || IsFull() || planar->IsFull() || Vector3::Dot(normal, movingWorld.GetAxisY()) < CosineOfLargestTurn)
        return Unrelated;
    // The height over the plane is the least that the origin must move to come to rest on it, so a
    // height beyond the limit rules out every place on the grid.
    const float height = Vector3::Dot(normal, place - world.GetPosition());
    if (!(height * height < maxDistanceSquared))
        return Unrelated;
    // The pivot is the moving field's own origin, and the distance is how far that origin moves.
    return SnapToGrid(world, *planar, movingWorld, Locate(world, place), {0, 0}, place, maxDistanceSquared,
                      distanceSquared, aligned);
}

int ConnectionFieldPlanar::SnapAlongRay(const Matrix3D& world, const ConnectionField& moving,
                                        const Matrix3D& movingWorld, const Ray& ray, float maxDistanceSquared,
                                        float& distanceSquared, Matrix3D& aligned) const {
    const auto* planar = AsSameType<ConnectionFieldPlanar>(moving);
    const float normalCosine = Vector3::Dot(world.GetAxisY(), movingWorld.GetAxisY());
    if (!planar || IsFull() || planar->IsFull() || normalCosine < CosineOfLargestTurn)
        return Unrelated;
    const Plane plane(world.GetAxisY(), world.GetPosition());
    Vector3 seen;

    // Fields at right angles go to where the moving one's origin is seen.
    const float turn = Abs(Vector3::Dot(world.GetAxisX(), movingWorld.GetAxisX()));
    // `turn` is the cosine's absolute value: near 0 for a quarter turn and near 1 for none or a
    // half turn.
    if (AlmostEqual(normalCosine, 1, Epsilon) && (turn < Epsilon || AlmostEqual(turn, 1, Epsilon))) {
        // The line runs from the eye through the moving origin, not along the pointer's ray.
        if (!IntersectRayPlane({ray.origin, movingWorld.GetPosition() - ray.origin}, plane, seen) ||
            !(Vector3::DistanceSquared(ray.origin, seen) < maxDistanceSquared))
            return Unrelated;
        return SnapToGrid(world, *planar, movingWorld, Locate(world, seen), {0, 0}, ray.origin, maxDistanceSquared,
                          distanceSquared, aligned);
    }

    // Others turn about the middle of what is seen of both at once, or they would jump away from the pointer.
    const Plane movingPlane(movingWorld.GetAxisY(), movingWorld.GetPosition());
    Vector3 sight, seenOnMoving;
    if (!FindSightOfOverlap(GetCorners(world), planar->GetCorners(movingWorld), ray, sight) ||
        !IntersectRayPlane({ray.origin, sight}, plane, seen) ||
        !IntersectRayPlane({ray.origin, sight}, movingPlane, seenOnMoving))
        return Unrelated;
    // The same line of sight meets both planes. Laying the point seen on the moving field on the
    // one seen on this field keeps that spot under the line while the brick turns.
    return SnapToGrid(world, *planar, movingWorld, Locate(world, seen), Locate(movingWorld, seenOnMoving), ray.origin,
                      maxDistanceSquared, distanceSquared, aligned);
}

int ConnectionFieldPlanar::SnapToGrid(const Matrix3D& world, const ConnectionFieldPlanar& moving,
                                      const Matrix3D& movingWorld, const PlanePoint& target, const PlanePoint& pivot,
                                      const Vector3& reference, float maxDistanceSquared, float& distanceSquared,
                                      Matrix3D& aligned) const {
    const std::array<Vector3, 5> quarters = GetQuarters(world);
    const Vector3 movingX = movingWorld.GetAxisX();
    // The nearest quarter, as seen along the normal: a brick that leans comes to rest with the least turn too.
    const float alongX = Vector3::Dot(quarters[0], movingX), alongZ = Vector3::Dot(quarters[1], movingX);
    // An X axis with parts 0.3 along X and -0.9 along Z gives quarter 3, which is -Z. At an exact
    // tie the Z axis wins.
    const int quarter = Abs(alongX) > Abs(alongZ) ? (alongX > 0 ? 0 : 2) : (alongZ > 0 ? 1 : 3);

    // The pivot in this field's axes after each quarter turn. For quarter 1 the moving X lies
    // along Z and the moving Z along -X, so (0.4, 0.8) becomes (-0.8, 0.4). With a target of (2,
    // 1.2) the origin then comes to (2.8, 0.8), which is column 7 and row 2.
    const PlanePoint turnedPivots[] = {
        {pivot.x, pivot.z}, {-pivot.z, pivot.x}, {-pivot.x, -pivot.z}, {pivot.z, -pivot.x}};
    const PlanePoint origin = {target.x - turnedPivots[quarter].x, target.z - turnedPivots[quarter].z};
    // Keeps the casts to int below within range, and stops values that are not numbers.
    if (!(Abs(origin.x) < 100000 && Abs(origin.z) < 100000))
        return Unrelated;

    // The nearest place first; then the nearest on a grid of twice the width.
    const int finestStep = snapsCoarsely && moving.snapsCoarsely ? 2 : 1;
    int rule = Unrelated;
    for (const int step : {finestStep, 2 * finestStep}) {
        // With origin.x at 1.3, step 1 gives 1.3 / 0.4 = 3.25 and so column 3, while step 2 gives
        // 1.625 and so column 4. The second try can thus land where the first was blocked.
        const int column = step * static_cast<int>(RoundToNearest(origin.x / (step * Pitch)));
        const int row = step * static_cast<int>(RoundToNearest(origin.z / (step * Pitch)));
        rule = OverlayGrids(*this, moving, {quarter, column, row}, nullptr);
        if (!Connects(rule))
            continue;
        // The axes are copied, not computed, so that brick upon brick stays exactly at right angles.
        const Vector3 place = world.TransformPoint({column * Pitch, 0, row * Pitch});
        // The Y axis stays that of this field, which lays a leaning brick flat. X is at m[0] and Z
        // at m[8].
        aligned = world;
        std::copy_n(quarters[quarter].Data(), 3, aligned.m);
        std::copy_n(quarters[quarter + 1].Data(), 3, aligned.m + 8);
        aligned.SetPosition(place);
        distanceSquared = Vector3::DistanceSquared(reference, place);
        // The first place that connects decides: if it is too far, the coarser one isn't tried.
        // Both outputs have been written by then, so they count only when the result connects.
        return distanceSquared < maxDistanceSquared ? rule : Unrelated;
    }
    // Neither place connects; this is the rule of the coarser one, and the outputs are untouched.
    return rule;
}

void ConnectionFieldPlanar::ChangeRoom(ConnectionPoint& cell, int change) {
    const bool wasUsedUp = cell.IsUsedUp();
    // Where more bricks share a cell than it has room for, this wraps round; giving back wraps it back.
    cell.remaining = static_cast<unsigned char>(cell.remaining + change);
    if (IsConnectorCell(cell.type))
        freeConnectorCount += wasUsedUp - cell.IsUsedUp();
}

void ConnectionFieldPlanar::RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes&) {
    auto& planar = static_cast<ConnectionFieldPlanar&>(other);
    for (const ConnectionIndex& pair : indices) {
        ConnectionPoint &cell = cells[pair.first], &otherCell = planar.cells[pair.second];
        // Other pairs may take up room, but have no partner that could cover them.
        if (IsConnectorCell(cell.type) && IsConnectorCell(otherCell.type)) {
            cell.partner = &planar;
            cell.partnerCell = pair.second;
            otherCell.partner = this;
            otherCell.partnerCell = pair.first;
        }
        // The smaller capacity is what the pair shares. A cell of capacity 4 on one of capacity 1
        // gives up 1 and keeps 3, while the small one is used up.
        const int shared = std::min(cell.capacity, otherCell.capacity);
        ChangeRoom(cell, -shared);
        planar.ChangeRoom(otherCell, -shared);
    }
}

void ConnectionFieldPlanar::ForgetConnection(ConnectionField& other, const ConnectionIndices& indices) {
    auto& planar = static_cast<ConnectionFieldPlanar&>(other);
    for (const ConnectionIndex& pair : indices) {
        ConnectionPoint &cell = cells[pair.first], &otherCell = planar.cells[pair.second];
        cell.partner = otherCell.partner = nullptr;
        // Computed again and not stored, so the capacities and the pairs must be the same as when
        // the connection was recorded.
        const int shared = std::min(cell.capacity, otherCell.capacity);
        ChangeRoom(cell, shared);
        planar.ChangeRoom(otherCell, shared);
    }
}

void ConnectionFieldPlanar::GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                                          JointFrame& frame) const {
    const auto& field = ofThis ? *this : static_cast<const ConnectionFieldPlanar&>(other);
    // The first pair places the joint, so there must be at least one.
    const ConnectionIndex& pair = indices.Front();
    const Matrix3D& place = field.GetTransformation();
    frame = {place.GetAxisY(), place.GetAxisZ(),
             place.TransformPoint(field.GetCellPosition(ofThis ? pair.first : pair.second))};
}

int ConnectionFieldPlanar::GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const {
    // Only a single pair can leave the bricks free to move; its two cell types then decide in the
    // rules' table.
    if (indices.Size() != 1)
        return Rigid;
    const ConnectionIndex& pair = indices.Front();
    const auto& planar = static_cast<const ConnectionFieldPlanar&>(other);
    return PlanarConnectionRules[cells[pair.first].type][planar.cells[pair.second].type];
}

// A place along a grid as the index of a column or row, which may have to be pulled back into the grid.
static int ToIndex(float place, int last) {
    // Clamps while the value is still a float, so that a far place can't overflow the cast. The
    // cast then cuts off the fraction.
    return static_cast<int>(Max(0, Min(place, static_cast<float>(last))));
}

void ConnectionFieldPlanar::AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                                            PickerAccumulator& picks) const {
    const float above = Vector3::Dot(world.GetAxisY(), point - world.GetPosition());
    // What the height leaves of the squared limit is the squared radius of a circle in the plane.
    const float leftSquared = maxDistanceSquared - above * above;
    if (!(leftSquared >= 0))
        return;
    // Only the cells in reach: a ground plate has thousands.
    const PlanePoint foot = Locate(world, point);
    const float reach = Sqrt(leftSquared);
    const int firstColumn = ToIndex((foot.x - reach) / Pitch, width),
              firstRow = ToIndex((foot.z - reach) / Pitch, height);
    // One is added because the cast rounds down. With foot.x at 1 and a reach of 0.5, the columns
    // run from 1 (1.25) to 4 (4.75). That is slightly too many, and the exact distance below sorts
    // out the rest.
    const int lastColumn = ToIndex((foot.x + reach) / Pitch + 1, width);
    const int lastRow = ToIndex((foot.z + reach) / Pitch + 1, height);
    for (int row = firstRow; row <= lastRow; ++row)
        for (int column = firstColumn; column <= lastColumn; ++column) {
            const int index = GetCellIndex(column, row);
            const ConnectionPoint& cell = cells[index];
            if (cell.IsUsedUp() || !IsPickableCell(cell.type))
                continue;
            const float distanceSquared = Vector3(column * Pitch - foot.x, above, row * Pitch - foot.z).LengthSquared();
            if (distanceSquared <= maxDistanceSquared)
                picks.Add({this, index, GetCellPosition(index), cell.type, distanceSquared});
        }
}

bool ConnectionFieldPlanar::PickByRay(const Matrix3D& world, const Ray& ray, float maxDistanceSquared,
                                      float& distanceSquared, int& cell, Matrix3D& offset) const {
    Vector3 hit;
    if (!IntersectRayPlane(ray, Plane(world.GetAxisY(), world.GetPosition()), hit))
        return false;
    // The distance to the point hit on the face, not to the cell chosen below. It is written even
    // if no cell is found.
    distanceSquared = Vector3::DistanceSquared(ray.origin, hit);
    const PlanePoint place = Locate(world, hit);
    if (!(distanceSquared <= maxDistanceSquared) || !(place.x >= 0 && place.x < width * Pitch) ||
        !(place.z >= 0 && place.z < height * Pitch))
        return false;

    const int nearColumn = static_cast<int>(RoundToNearest(place.x / Pitch));
    const int nearRow = static_cast<int>(RoundToNearest(place.z / Pitch));
    // The square of 0.8, two cells' width. It shrinks with each better cell, so the nearest one
    // wins, and the first of equals.
    float nearestSquared = 0.64f;
    bool isFound = false;
    // The neighbours are searched too, because the cell right under the ray may be used up or of a
    // kind that can't be picked.
    for (int row = std::max(0, nearRow - 1); row <= std::min(height, nearRow + 1); ++row)
        for (int column = std::max(0, nearColumn - 1); column <= std::min(width, nearColumn + 1); ++column) {
            const int index = GetCellIndex(column, row);
            const float x = column * Pitch - place.x, z = row * Pitch - place.z;
            if (cells[index].IsUsedUp() || !IsPickableCell(cells[index].type) || !(x * x + z * z < nearestSquared))
                continue;
            nearestSquared = x * x + z * z;
            cell = index;
            isFound = true;
        }
    if (isFound)
        offset.SetTranslation(GetCellPosition(cell));
    return isFound;
}

bool ConnectionFieldPlanar::IsTurnedAgainst(const ConnectionFieldPlanar& partner) const {
    const ConnectionFieldContext &owner = *GetContext(), &partnerOwner = *partner.GetContext();
    if (!owner.IsInSameRigidGroup(partnerOwner))
        return true;
    const float cosine =
        Abs(Vector3::Dot(owner.GetWorldTransformation().GetAxisX(), partnerOwner.GetWorldTransformation().GetAxisX()));
    // The X axes at 0.5 degrees off a right angle give about 0.009, which passes as square; at 45
    // degrees they give about 0.71, which counts as turned.
    return cosine > 0.0175f && cosine < 0.99985f; // a degree's leeway
}

ConnectionField::LinkState ConnectionFieldPlanar::GetLinkState(bool partnersOnly,
                                                               std::span<const LinkRecord> records) const {
    // Starts at the best state and only gets worse: one uncovered record settles the answer, a
    // partly covered one lowers it for good, and no records at all leave it Covered.
    LinkState state = Covered;
    for (const LinkRecord& record : records) {
        // The records come from mesh files: they may name cells and kinds that there are none of.
        if (record.cell >= cells.Size() || !cells[record.cell].partner)
            return Uncovered;
        if (partnersOnly)
            continue;
        const ConnectionPoint &cell = cells[record.cell], &partner = *GetPartner(static_cast<int>(record.cell));
        const unsigned kind = partner.flags & ConnectionPoint::PartnerKind;
        // A cell's own hidden flag doesn't matter here, only its partner's: a hidden partner
        // covers nothing.
        if ((cell.flags & ConnectionPoint::IsTransparent) != 0 ||
            (partner.flags & (ConnectionPoint::IsTransparent | ConnectionPoint::IsHidden)) != 0 ||
            kind >= std::size(record.covering) || record.covering[kind] > PartlyCovered)
            return Uncovered;
        // Two cells of kind 1 cover each other only while their bricks stand at right angles.
        const bool areBothOne = kind == 1 && (cell.flags & ConnectionPoint::PartnerKind) == 1;
        // The comparison of the bricks' turns is left for last and skipped once the state is
        // PartlyCovered, as it could not change it any more.
        if (record.covering[kind] == PartlyCovered ||
            (state == Covered && !IsOddSide() && areBothOne && IsTurnedAgainst(*cell.partner)))
            state = PartlyCovered;
    }
    return state;
}

void ConnectionFieldPlanar::OnMaterialsChanged(const BasicArray<Pair<bool, unsigned>>& changes) {
    for (ConnectionPoint& cell : cells)
        if (cell.group < changes.Size() && changes[cell.group].first)
            cell.flags = changes[cell.group].second | (cell.flags & ~ConnectionPoint::IsTransparent);
}

void ConnectionFieldPlanar::SetHidden(bool hidden) {
    // Touches this one bit alone, so that transparency and the partner kind are still there when
    // the brick is shown again.
    for (ConnectionPoint& cell : cells)
        cell.flags = hidden ? cell.flags | ConnectionPoint::IsHidden : cell.flags & ~ConnectionPoint::IsHidden;
}
}
