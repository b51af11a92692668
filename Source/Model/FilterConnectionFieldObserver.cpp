#include "Model/FilterConnectionFieldObserver.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
namespace {
// Fields are known by their type and subtype, and by how high they sit.
struct FieldFilter {
    unsigned designID;
    ConnectionField::FieldType observedType;
    int observedSubtype;
    float observedHeight;
    // All other fields of this kind are switched. Those at this height are on while the observed one is connected, the
    // others while it is free.
    ConnectionField::FieldType switchedType;
    int switchedSubtype;
    float heightWhileConnected;
};
constexpr float AnyHeight = MaxFloat; // all are on while the observed field is connected

constexpr FieldFilter Filters[] = {
    // What a figure wears round its neck lifts the head.
    {4001, ConnectionField::Fixed, 31, 1.28f, ConnectionField::Hinge, 201, 1.43f}, // torso
    {4004, ConnectionField::Fixed, 31, 1.76f, ConnectionField::Hinge, 201, 1.91f}, // skeleton body
    // What hangs at the sides needs a torso above.
    {4021, ConnectionField::Fixed, 5, 0, ConnectionField::Fixed, 5, AnyHeight},       // hips
    {4023, ConnectionField::Fixed, 5, 0.9588f, ConnectionField::Fixed, 5, AnyHeight}, // short legs
};

bool IsAtHeight(const ConnectionField& field, float height) {
    return height == AnyHeight || Abs(field.GetTransformation().GetPosition().y - height) < 0.001f;
}
}

std::unique_ptr<FilterConnectionFieldObserver>
FilterConnectionFieldObserver::Create(unsigned designID, const BasicArray<RefPointer<ConnectionField>>& fields) {
    const FieldFilter* filter = std::find_if(std::begin(Filters), std::end(Filters),
                                             [&](const FieldFilter& row) { return row.designID == designID; });
    if (filter == std::end(Filters))
        return nullptr;

    auto observer = std::make_unique<FilterConnectionFieldObserver>();
    bool isFound = false;
    for (unsigned i = 0; i < fields.Size(); ++i)
        if (fields[i]->GetFieldType() == filter->observedType && fields[i]->GetSubtype() == filter->observedSubtype &&
            IsAtHeight(*fields[i], filter->observedHeight)) {
            observer->observedField = i;
            isFound = true;
        }
    if (!isFound)
        return nullptr;
    for (unsigned i = 0; i < fields.Size(); ++i)
        if (i != observer->observedField && fields[i]->GetFieldType() == filter->switchedType &&
            fields[i]->GetSubtype() == filter->switchedSubtype)
            (IsAtHeight(*fields[i], filter->heightWhileConnected) ? observer->onWhileConnected : observer->onWhileFree)
                .PushBack(i);
    return observer;
}

void FilterConnectionFieldObserver::Install(const BasicArray<RefPointer<ConnectionField>>& fields) {
    fields[observedField]->SetObserver(this);
    Switch(fields, false);
}

void FilterConnectionFieldObserver::Switch(const BasicArray<RefPointer<ConnectionField>>& fields,
                                           bool connected) const {
    for (const unsigned field : onWhileConnected)
        fields[field]->SetDisabled(!connected);
    for (const unsigned field : onWhileFree)
        fields[field]->SetDisabled(connected);
}

void FilterConnectionFieldObserver::OnConnected(bool first, ConnectionField& a, ConnectionField& b,
                                                const ConnectionField::ConnectionIndices&,
                                                const ConnectionField::Attributes&) {
    Switch(PrimitiveElement::FromField(first ? a : b).GetFields(), true);
}

void FilterConnectionFieldObserver::OnDisconnected(bool first, ConnectionField& a, ConnectionField& b,
                                                   const ConnectionField::ConnectionIndices&) {
    Switch(PrimitiveElement::FromField(first ? a : b).GetFields(), false);
}
}
