/*
 * Keeps composites together as one rigid body, with its place, speeds and forces, and tells the
 * world's search tree how far the body reaches. Adding or removing a composite changes the body's
 * own tree, discards the cached mass layout and refreshes the bounds in the world. The layout is
 * worked out again when a mass query next asks for it, and turning, torque and inertia all rest on
 * it. SetTransform updates the world's tree at once, but Move doesn't, so whoever calls Move has
 * to see to the bounds afterwards.
 */
#include "Physics/Kit/KitBody.h"
#include "Physics/Kit/KitJoint.h"
#include "Physics/Kit/KitWorld.h"
#include <algorithm>

namespace PLOQ {
KitBody::~KitBody() {
    // Relies on Break taking the joint off this list; otherwise the loop would not end.
    while (!joints.IsEmpty())
        joints.Back()->Break();
    if (world)
        world->Remove(*this);
}

KitBody::Placement* KitBody::Add(const KitComposite& composite, const btTransform& place) {
    // The index is the position in the vector, so that Remove needs no search. Each placement has
    // its own allocation, because its address is handed out and kept in the tree, and must survive
    // when the vector grows.
    placements.push_back(std::make_unique<Placement>(
        Placement{&composite, place, KitTree::None, static_cast<unsigned>(placements.size())}));
    Placement* placement = placements.back().get();
    const KitBounds bounds = composite.GetBounds().In(place);
    // A composite without shapes, or with bounds that aren't finite, is listed but gets no tree
    // item. Remove has to check for that.
    if (!composite.GetShapes().IsEmpty() && bounds.AreFinite())
        placement->item = tree.Add(bounds, placement);
    OnShapesChanged();
    return placement;
}

void KitBody::Remove(Placement* placement) {
    if (placement->item != KitTree::None)
        tree.Remove(placement->item);
    const unsigned index = placement->index;
    // The last placement fills the gap, so the order isn't kept: when 1 of 0 to 3 goes, the one at
    // 3 becomes 1. The removed placement is destroyed by pop_back, and the pointer is dead from
    // there on.
    std::swap(placements[index], placements.back());
    placements[index]->index = index;
    placements.pop_back();
    OnShapesChanged();
}

void KitBody::Clear() {
    placements.clear();
    tree.Clear();
    OnShapesChanged();
}

void KitBody::OnShapesChanged() {
    layout.isKnown = false;
    UpdateBounds();
}

void KitBody::UpdateBounds() {
    if (!world)
        return;
    KitTree& worldTree = world->tree;
    // Bounds that are none would hide the neighbours from all searches.
    if (tree.IsEmpty() || !GetBounds().AreFinite()) {
        if (itemInWorld != KitTree::None)
            worldTree.Remove(itemInWorld);
        // Must be reset, so that the body is added afresh once it has finite bounds again.
        itemInWorld = KitTree::None;
    } else if (itemInWorld == KitTree::None) {
        itemInWorld = worldTree.Add(GetBounds(), this);
    } else {
        worldTree.Update(itemInWorld, GetBounds());
    }
}

// R (3 - R^T R) / 2 has the square of R's error. What is a rotation to the last digits keeps them.
static btMatrix3x3 Straighten(const btMatrix3x3& basis) {
    // For a basis that is 1.01 times a rotation, the error is 0.0201 on the diagonal, and the
    // result is about 0.99985 times the rotation. The limit is for a squared length, so errors up
    // to about 1e-14 are left alone.
    const btMatrix3x3 error = basis.transposeTimes(basis) - btMatrix3x3::getIdentity();
    if (error[0].length2() + error[1].length2() + error[2].length2() < 1e-28)
        return basis;
    return basis - basis * error * 0.5;
}

void KitBody::SetTransform(const btTransform& newTransform) {
    transform = btTransform(Straighten(newTransform.getBasis()), newTransform.getOrigin());
    Stop();
    UpdateBounds();
}

void KitBody::SetControl(Control newControl) {
    control = newControl;
    if (control != Control::Free)
        Stop();
}

void KitBody::SetVelocity(const btVector3& linear, const btVector3& angular) {
    linearVelocity = linear;
    angularVelocity = angular;
}

void KitBody::Stop() {
    linearVelocity = angularVelocity = force = torque = {0, 0, 0};
}

void KitBody::AddForceAt(const btVector3& newForce, const btVector3& position) {
    force += newForce;
    torque += (position - GetCenterOfMass()).cross(newForce);
}

void KitBody::Move(const btVector3& linear, const btVector3& angular, btScalar seconds) {
    // The centre is taken before the basis changes, and the origin is derived from it afterwards.
    // A body that only turns thus keeps its centre in place, while its origin runs along an arc.
    const btVector3 center = GetCenterOfMass() + linear * seconds;
    const btScalar angle = angular.length() * seconds;
    // Without a turn there is no axis, and making a quaternion would divide by its zero length.
    if (angle > 0)
        transform.setBasis(Straighten(btMatrix3x3(btQuaternion(angular, angle)) * transform.getBasis()));
    transform.setOrigin(center - transform.getBasis() * GetMassLayout().center);
}

btMatrix3x3 KitBody::GetInverseInertia() const {
    const btMatrix3x3& basis = transform.getBasis();
    return basis * GetMassLayout().inverseInertia.scaled(btVector3(1, 1, 1) / mass) * basis.transpose();
}

// The inertia of point masses about the origin, from the sums of their products.
static btMatrix3x3 ToInertia(const btMatrix3x3& products) {
    // With sums of squares of 1, 2 and 3, the trace is 6 and the diagonal becomes 5, 4 and 3:
    // about each axis, only the distances along the other two count.
    const btScalar trace = products[0][0] + products[1][1] + products[2][2];
    btMatrix3x3 inertia;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            inertia[i][j] = (i == j ? trace : 0) - products[i][j];
    return inertia;
}

static btMatrix3x3 OuterProduct(const btVector3& v) {
    return {v[0] * v[0], v[0] * v[1], v[0] * v[2], v[1] * v[0], v[1] * v[1],
            v[1] * v[2], v[2] * v[0], v[2] * v[1], v[2] * v[2]};
}

const KitBody::MassLayout& KitBody::GetMassLayout() const {
    if (layout.isKnown)
        return layout;
    btVector3 moment(0, 0, 0);
    btMatrix3x3 products(0, 0, 0, 0, 0, 0, 0, 0, 0);
    btScalar volume = 0;
    for (const auto& placement : placements)
        for (const KitShape& shape : placement->composite->GetShapes())
            for (const KitOutlinePart& part : *shape.outline) {
                // Whatever its form, its stuff is spread like that of the box around it.
                const btTransform place = placement->transform * shape.transform * part.transform;
                const KitBounds bounds = part.form->GetBounds();
                const btVector3 center = place(bounds.GetCenter()), half = bounds.GetHalfSize();
                const btScalar weight = part.form->GetVolume();
                // The mean square of an even spread from -h to h is h * h / 3, so a half size of 3
                // gives 3. The next line turns this from the part's axes to those of the body.
                const btVector3 spread = half * half / 3;
                const btMatrix3x3 own = place.getBasis().scaled(spread) * place.getBasis().transpose();
                volume += weight;
                moment += center * weight;
                products += (own + OuterProduct(center)).scaled(btVector3(weight, weight, weight));
            }

    // Stays like this for a body without volume, which spares it the divisions by zero below. It
    // counts as known all the same.
    layout = {volume, {0, 0, 0}, btMatrix3x3::getIdentity(), true};
    if (volume <= 0)
        return layout;
    layout.center = moment / volume;
    const btScalar perVolume = 1 / volume;
    // The sums were taken about the body's origin. Subtracting the product of the centre moves
    // them to the centre of mass, and dividing by the volume makes them those of a mass of 1.
    layout.inverseInertia =
        ToInertia(products.scaled(btVector3(perVolume, perVolume, perVolume)) - OuterProduct(layout.center)).inverse();
    return layout;
}
}
