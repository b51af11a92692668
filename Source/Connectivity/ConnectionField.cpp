/*
 * Holds what the types of fields share: keeping the nearest picked features, pairing subtypes, and
 * joining or parting two fields. Connect and Disconnect leave the bookkeeping to the derived class
 * and then call the observers of both sides. The other virtual methods give the answer of a field
 * without that ability, so a derived class overrides what it supports.
 */
#include "Connectivity/ConnectionField.h"

namespace PLOQ {
void ConnectionField::PickerAccumulator::Add(const PickedFeature& feature) {
    BasicArray<PickedFeature>& nearest = features[feature.field->GetFieldType()];
    for (PickedFeature& known : nearest) {
        // A key has at most one entry in its type's list, so the search ends at the first match.
        // At equal distance the earlier feature stays.
        if (known.key != feature.key)
            continue;
        if (feature.distanceSquared < known.distanceSquared)
            known = feature;
        return;
    }
    nearest.PushBack(feature);
}

const ConnectionField::PickerAccumulator::PickedFeature* ConnectionField::PickerAccumulator::GetNearest() const {
    const PickedFeature* nearest = nullptr;
    for (const BasicArray<PickedFeature>& ofOneType : features)
        for (const PickedFeature& feature : ofOneType)
            if (!nearest || feature.distanceSquared < nearest->distanceSquared)
                nearest = &feature;
    return nearest;
}

void ConnectionField::SetContext(ConnectionFieldContext* newContext, int newIndex) {
    context = newContext;
    index = newIndex;
}

bool ConnectionField::CanConnect(const ConnectionField& other) const {
    // Partners differ in the lowest bit alone: 2 fits 3, as 2 ^ 3 is 1, but 3 doesn't fit 4, as 3
    // ^ 4 is 7.
    return other.fieldType == fieldType && (other.subtype ^ subtype) == 1;
}

void ConnectionField::Connect(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) {
    RecordConnection(other, indices, joint);
    if (observer)
        observer->OnConnected(true, *this, other, indices, joint);
    // Both observers get the two fields in the same order, so `first` is all that tells them which
    // side they are on.
    if (other.observer)
        other.observer->OnConnected(false, *this, other, indices, joint);
}

void ConnectionField::Disconnect(ConnectionField& other, const ConnectionIndices& indices) {
    ForgetConnection(other, indices);
    if (observer)
        observer->OnDisconnected(true, *this, other, indices);
    if (other.observer)
        other.observer->OnDisconnected(false, *this, other, indices);
}

void ConnectionField::GetJointFrame(bool, const ConnectionField&, const ConnectionIndices&, JointFrame&) const {}

int ConnectionField::GetRotationAngle(const Matrix3D&, const ConnectionField&, const Matrix3D&, const Vector3&,
                                      const Vector3&, const Vector3&, float&) const {
    return Unrelated;
}

bool ConnectionField::PickByRay(const Matrix3D&, const Ray&, float, float&, int&, Matrix3D&) const {
    return false;
}

ConnectionField::LinkState ConnectionField::GetLinkState(bool, std::span<const LinkRecord>) const {
    return Uncovered;
}

void ConnectionField::OnMaterialsChanged(const BasicArray<Pair<bool, unsigned>>&) {}

void ConnectionField::SetHidden(bool) {}
}
