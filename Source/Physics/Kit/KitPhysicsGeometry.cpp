/*
 * Makes the forms that the simulation collides with from the sizes of boxes, spheres, capsules,
 * cylinders and height fields, and answers questions about those sizes. Boxes and spheres carry a
 * small margin, which their getters take off again. A geometry list passes inflation on to its
 * members under a lock, and each geometry grows its form with the created one at hand.
 * Configurable geometries gather the outlines of other geometries into one flat outline for each
 * configuration.
 */
#include "Physics/Kit/KitPhysicsGeometry.h"
#include "Physics/Kit/KitTransform.h"
#include <algorithm>

namespace PLOQ {
// Boxes and spheres are so much bigger than they are said to be: touching bricks are then in touch for the kit too.
static constexpr btScalar Margin = 0.007;

// The list holds plain pointers, so a geometry has to be removed before it is destroyed.
void KitGeometryList::Add(KitPhysicsGeometry* geometry) {
    const std::lock_guard lock(mutex);
    geometries.PushBack(geometry);
}

// Expects a geometry that was added before: what Find gives goes straight to Erase.
void KitGeometryList::Remove(KitPhysicsGeometry* geometry) {
    const std::lock_guard lock(mutex);
    geometries.Erase(geometries.Find(geometry));
}

// The lock is held for the whole walk, so no geometry can leave in the middle of it. For the same
// reason an Inflate must not call Add or Remove on this list.
void KitGeometryList::Inflate(float amount) {
    const std::lock_guard lock(mutex);
    for (KitPhysicsGeometry* geometry : geometries)
        geometry->Inflate(amount);
}

void KitGeometryList::ResetInflation() {
    const std::lock_guard lock(mutex);
    for (KitPhysicsGeometry* geometry : geometries)
        geometry->ResetInflation();
}

unsigned KitGeometryList::Size() const {
    const std::lock_guard lock(mutex);
    return geometries.Size();
}

// Sets no kind: a box is what a new KitForm already is.
static KitForm MakeBox(const btVector3& halfSize) {
    KitForm form;
    form.halfSize = halfSize;
    return form;
}

// Serves spheres and capsules alike; a sphere is a round form of length 0.
static KitForm MakeRound(btScalar radius, btScalar length) {
    KitForm form;
    form.kind = KitForm::Kind::Round;
    form.radius = radius;
    form.length = length;
    return form;
}

// The axis is y. Radius 2 and height 6 give half sizes of 2, 3 and 2.
static KitForm MakeCylinder(btScalar radius, btScalar height) {
    KitForm form;
    form.kind = KitForm::Kind::Cylinder;
    form.halfSize = {radius, height / 2, radius};
    return form;
}

// Half extents of 1 are stored as 1.007, and GetHalfExtents takes the margin off again.
KitPhysicsGeometryBox::KitPhysicsGeometryBox(const Vector3& halfExtents, KitGeometryList* list)
    : KitPhysicsSingleGeometry(MakeBox(ToKitVector(halfExtents) + btVector3(Margin, Margin, Margin)), list) {}

// Read from the present form, not from the created one, so a change by inflation shows.
Vector3 KitPhysicsGeometryBox::GetHalfExtents() const {
    return FromKitVector(form.halfSize - btVector3(Margin, Margin, Margin));
}

void KitPhysicsGeometryBox::Inflate(float amount) {
    // The amount is that of the whole size: half of it goes to each side.
    for (int i = 0; i < 3; ++i)
        Grow(form.halfSize[i], amount / 2.0, created.halfSize[i]);
}

KitPhysicsGeometrySphere::KitPhysicsGeometrySphere(float radius, KitGeometryList* list)
    : KitPhysicsSingleGeometry(MakeRound(radius + Margin, 0), list) {}

float KitPhysicsGeometrySphere::GetRadius() const {
    return static_cast<float>(form.radius - Margin);
}

// Capsules and cylinders are made without the margin, so their sizes are stored as given.
KitPhysicsGeometryCapsule::KitPhysicsGeometryCapsule(float radius, float length, KitGeometryList* list)
    : KitPhysicsSingleGeometry(MakeRound(radius, length), list) {}

KitPhysicsGeometryCylinder::KitPhysicsGeometryCylinder(float radius, float height, KitGeometryList* list)
    : KitPhysicsSingleGeometry(MakeCylinder(radius, height), list) {}

// The radius is given the full amount and the half height half of it: for 0.2 these are 0.2 and
// 0.1.
void KitPhysicsGeometryCylinder::Inflate(float amount) {
    Grow(form.halfSize[0], amount, created.halfSize[0]);
    Grow(form.halfSize[1], amount / 2.0, created.halfSize[1]);
    // The third half size is the radius again. Copying it keeps the cylinder round.
    form.halfSize[2] = form.halfSize[0];
}

// Needs at least one height, since the lowest and the highest are read without a check.
static KitForm MakeHeightField(int rows, int columns, const Vector3& scale, const BasicArray<float>& heights) {
    KitForm form;
    form.kind = KitForm::Kind::HeightField;
    KitHeightField& field = form.field;
    field.rows = rows;
    field.columns = columns;
    field.cellX = scale.x;
    field.cellZ = scale.z;
    for (float height : heights)
        field.heights.PushBack(btScalar(height) * scale.y);
    // Taken after scaling, so a negative scale is no trouble: heights 1 and 3 with scale -2 become
    // -2 and -6, and the lowest is -6.
    const auto [lowest, highest] = std::minmax_element(field.heights.begin(), field.heights.end());
    field.lowest = *lowest;
    field.highest = *highest;
    return form;
}

// The form holds scaled heights only, so the heights as given are kept beside it for GetHeight.
KitPhysicsGeometrySampledHeightField::KitPhysicsGeometrySampledHeightField(int rows, int columns,
                                                                           const Vector3& newScale, bool newFlag,
                                                                           const BasicArray<float>& newHeights)
    : KitPhysicsSingleGeometry(MakeHeightField(rows, columns, newScale, newHeights), nullptr), scale(newScale),
      flag(newFlag), heights(newHeights) {}

void KitPhysicsGeometrySampledHeightField::GetSampleCount(int& rows, int& columns) const {
    rows = form.field.rows;
    columns = form.field.columns;
}

// Gives the height before scaling, and 0 outside the field. Rows lie one after another: with 4
// columns, row 2 and column 1 are at index 9. The row is widened before it is multiplied, so that
// a large field does not overflow an int.
float KitPhysicsGeometrySampledHeightField::GetHeight(int row, int column) const {
    const KitHeightField& field = form.field;
    if (row < 0 || row >= field.rows || column < 0 || column >= field.columns)
        return 0;
    return heights[static_cast<std::size_t>(row) * field.columns + column];
}

// Numbers start at 1, so configuration 0 stays empty. One that has items is never filled again,
// but one added without items can still be filled later.
bool KitPhysicsGeometryConfigable::AddConfiguration(int configuration, const PhysicsPlacedConfiguredGeometry* items,
                                                    int count) {
    if (configuration <= 0)
        return false;
    // Adding 3 first makes 0 to 3, of which 1 and 2 stay empty until they are added. The reference
    // below is taken only after this, because resizing may move the configurations.
    if (configurations.size() <= static_cast<std::size_t>(configuration))
        configurations.resize(configuration + 1);
    Configuration& filled = configurations[configuration];
    if (!filled.items.IsEmpty())
        return false;
    for (int i = 0; i < count; ++i) {
        filled.items.PushBack(items[i]);
        // An item without a kit side still counts as an item and can be asked for, but adds
        // nothing to outline or bounds.
        KitPhysicsGeometry* kitSide = GetKitSide(items[i].geometry.Get());
        if (!kitSide)
            continue;
        const btTransform place = ToKitTransform(items[i].transform);
        // The parts are copied now, each led through the item's place into this geometry's frame.
        // A nested geometry therefore needs its own configuration filled beforehand; what it gets
        // later does not arrive here.
        for (const KitOutlinePart& part : kitSide->GetOutline(items[i].configuration))
            filled.outline.PushBack({part.form, place * part.transform});
        // These bounds are shared by all configurations and only grow, so they hold whichever one
        // is chosen.
        bounds.Add(kitSide->GetBounds().In(place));
    }
    return true;
}

// The pointer is good only until the next AddConfiguration, which may move the configurations.
const KitPhysicsGeometryConfigable::Configuration* KitPhysicsGeometryConfigable::Find(int configuration) const {
    return configuration >= 0 && configuration < GetConfigurationCount() ? &configurations[configuration] : nullptr;
}

int KitPhysicsGeometryConfigable::GetGeometryCount(int configuration) const {
    const Configuration* found = Find(configuration);
    return found ? static_cast<int>(found->items.Size()) : 0;
}

bool KitPhysicsGeometryConfigable::GetGeometry(int configuration, int index,
                                               PhysicsPlacedConfiguredGeometry& found) const {
    // An unknown configuration has a count of 0, so every index fails here and the access below
    // stays in range. On failure `found` is left as it was.
    if (index < 0 || index >= GetGeometryCount(configuration))
        return false;
    found = configurations[configuration].items[index];
    return true;
}

const KitOutline& KitPhysicsGeometryConfigable::GetOutline(int configuration) const {
    // The result is a reference, so the empty outline for an unknown configuration has to outlive
    // the call.
    static const KitOutline nothing;
    const Configuration* found = Find(configuration);
    return found ? found->outline : nothing;
}
}
