#include "Model/PrimitiveConnection.h"
#include "Connectivity/ConnectionFieldLineHelper.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Foundation/Lines.h"
#include <cassert>

namespace PLOQ {
namespace {
// The cells of a face with knobs and the ones that sit on them.
struct KnobPair {
    const ConnectionPoint &knob, &partner;
    int knobCell;
};

// Calls visit(ConnectionFieldPlanar& face, const KnobPair&) for each knob that something is pushed onto.
template <class Visit> void ForEachKnob(const PrimitiveConnection::Connection& connection, Visit&& visit) {
    if (connection.fieldA->GetFieldType() != ConnectionField::Planar)
        return;
    const bool knobsAreA = connection.fieldA->IsOddSide();
    const auto& face = static_cast<const ConnectionFieldPlanar&>(knobsAreA ? *connection.fieldA : *connection.fieldB);
    const auto& other = static_cast<const ConnectionFieldPlanar&>(knobsAreA ? *connection.fieldB : *connection.fieldA);
    for (const ConnectionField::ConnectionIndex& pair : connection.indices) {
        const int knobCell = knobsAreA ? pair.first : pair.second;
        const ConnectionPoint& knob = face.GetCells()[knobCell];
        if ((knob.flags & ConnectionPoint::HasKnob) != 0)
            visit(face, KnobPair{knob, other.GetCells()[knobsAreA ? pair.second : pair.first], knobCell});
    }
}

// A knob stops colliding with what sits on it; thin ones keep their rim.
void SwitchKnobs(const PrimitiveConnection::Connection& connection, bool connected) {
    ForEachKnob(connection, [&](const ConnectionFieldPlanar& face, const KnobPair& pair) {
        constexpr unsigned char keepsKnob = 16;
        constexpr unsigned leavesRim = 1 << 5;
        int configuration = BoneTemplate::GetFreeConfiguration(pair.knob);
        if (connected && pair.partner.type == keepsKnob)
            return;
        if (connected) {
            const bool isPin = pair.partner.type == SecondaryPinCell || pair.partner.type == 11;
            configuration = isPin && (pair.partner.flags & leavesRim) != 0 ? 2 : 0;
        }
        const PrimitiveElement& element = PrimitiveElement::FromField(face);
        const int geometry = element.GetBoneTemplate().FindGeometry({face.GetIndex(), pair.knobCell});
        const PrimitiveElement& cover =
            PrimitiveElement::FromField(&face == connection.fieldA ? *connection.fieldB : *connection.fieldA);
        if (geometry >= 0)
            element.GetPhysicsElement().SetConfiguration(geometry, configuration,
                                                         connected ? &cover.GetPhysicsElement() : nullptr);
    });
}
}

// --- Testing ---

KnobsAsConnected::KnobsAsConnected(const BasicArray<PrimitiveConnectionInfo>& connections) {
    for (const PrimitiveConnectionInfo& info : connections) {
        const PrimitiveConnection::Connection tested{info.fieldA, info.fieldB, info.indices, {}};
        ForEachKnob(tested, [&](const ConnectionFieldPlanar& face, const KnobPair& pair) {
            const PrimitiveElement& element = PrimitiveElement::FromField(face);
            const int geometry = element.GetBoneTemplate().FindGeometry({face.GetIndex(), pair.knobCell});
            PhysicsPlacedConfiguredGeometry knob;
            if (element.GetPhysicsElement().GetGeometry(geometry, knob))
                before.PushBack({&element.GetPhysicsElement(), geometry, knob.configuration});
        });
        SwitchKnobs(tested, true);
    }
}

KnobsAsConnected::~KnobsAsConnected() {
    // The last one first: a knob can be in several connections.
    for (unsigned i = before.Size(); i-- > 0;)
        before[i].element->SetConfiguration(before[i].geometry, before[i].configuration);
}

// --- Connecting ---

RefPointer<PrimitiveConnection> PrimitiveConnection::Connect(const PrimitiveConnectionInfo& info, bool& changed) {
    Connection made{info.fieldA, info.fieldB, info.indices, {}};
    info.fieldA->Connect(*info.fieldB, info.indices, made.attributes);
    if (made.attributes.excludesCollision)
        info.elementA->GetPhysicsElement().AddPartner(&info.elementB->GetPhysicsElement());
    SwitchKnobs(made, true);

    const auto found = info.elementA->GetConnections().find(info.elementB);
    const bool isNew = found == info.elementA->GetConnections().end();
    const RefPointer<PrimitiveConnection> connection = isNew ? new PrimitiveConnection : found->second.Get();
    if (isNew)
        connection->Register(info.elementA, info.elementB);
    else if (connection->GetA() != info.elementA)
        Swap(made);
    const Joint::Kind oldKind = connection->GetJoint().kind;
    changed = isNew || Joint::HasAttributes(made.attributes);
    connection->connections.PushBack(std::move(made));
    connection->Update();
    changed = changed || connection->GetJoint().kind != oldKind;
    return connection;
}

void PrimitiveConnection::Swap(Connection& connection) {
    std::swap(connection.fieldA, connection.fieldB);
    for (ConnectionField::ConnectionIndex& pair : connection.indices)
        std::swap(pair.first, pair.second);
    connection.attributes = Joint::Lift(connection.attributes, Matrix3D::Identity(), Matrix3D::Identity(), true);
}

void PrimitiveConnection::Destroy() {
    assert(!owner);
    if (!GetA())
        return;
    for (const Connection& connection : connections) {
        connection.fieldA->Disconnect(*connection.fieldB, connection.indices);
        if (connection.attributes.excludesCollision)
            GetA()->GetPhysicsElement().RemovePartner(&GetB()->GetPhysicsElement());
        SwitchKnobs(connection, false);
    }
    connections.Clear();
    Unregister();
}

bool PrimitiveConnection::ShowsThrough(const PrimitiveElement& element,
                                       const BasicArray<Pair<bool, unsigned>>& changes) const {
    bool isAffected = false;
    for (const Connection& connection : connections)
        ForEachKnob(connection, [&](const ConnectionFieldPlanar& face, const KnobPair& pair) {
            const unsigned group = (&PrimitiveElement::FromField(face) == &element ? pair.knob : pair.partner).group;
            isAffected |= group < changes.Size() && changes[group].first;
        });
    return isAffected;
}

// --- The joint ---

void PrimitiveConnection::SetHeld(bool newHeld) {
    held = newHeld;
    Update();
}

void PrimitiveConnection::Update() {
    joint = {};
    if (held)
        return;
    joint = GetJointOf(connections.Front());
    for (unsigned i = 1; i < connections.Size() && !IsRigid(); ++i)
        joint.Combine(GetJointOf(connections[i]));
}

static Joint::Kind GetKind(const PrimitiveConnection::Connection& connection) {
    switch (connection.fieldA->GetFieldType()) {
    case ConnectionField::Planar:
    case ConnectionField::Axle:
        return connection.fieldA->IsRigidConnection(*connection.fieldB, connection.indices) ? Joint::Rigid
                                                                                            : Joint::Hinge;
    case ConnectionField::Hinge: return Joint::Hinge;
    case ConnectionField::Ball: return Joint::Ball;
    case ConnectionField::Rail: return Joint::Slider;
    case ConnectionField::Fixed:
    case ConnectionField::Slider:
    case ConnectionField::FieldTypeCount: break;
    }
    return Joint::Rigid;
}

// An axle turns in its hole about their common line, wherever their own origins are. The joint belongs where the two
// overlap.
static void MoveToOverlap(const PrimitiveConnection::Connection& connection, Joint& joint) {
    const auto& a = static_cast<const ConnectionFieldLineHelper&>(*connection.fieldA);
    const auto& b = static_cast<const ConnectionFieldLineHelper&>(*connection.fieldB);
    const Matrix3D worldA = a.GetContext()->GetWorldTransformation() * a.GetTransformation();
    const Matrix3D worldB = b.GetContext()->GetWorldTransformation() * b.GetTransformation();
    float alongA, alongB;
    ClosestParamsBetweenSegments(worldA.GetPosition(), worldA.GetAxisY(), a.GetLength(), worldB.GetPosition(),
                                 worldB.GetAxisY(), b.GetLength(), alongA, alongB);
    joint.a.anchor = a.GetTransformation().TransformPoint({0, alongA, 0});
    joint.b.anchor = b.GetTransformation().TransformPoint({0, alongB, 0});
}

Joint PrimitiveConnection::GetJointOf(const Connection& connection) {
    Joint joint;
    joint.kind = GetKind(connection);
    if (joint.kind == Joint::Rigid)
        return joint;
    connection.fieldA->GetJointFrame(true, *connection.fieldB, connection.indices, joint.a);
    connection.fieldA->GetJointFrame(false, *connection.fieldB, connection.indices, joint.b);
    if (connection.fieldA->GetFieldType() == ConnectionField::Axle)
        MoveToOverlap(connection, joint);
    if (connection.fieldA->GetFieldType() == ConnectionField::Rail)
        // Rails name the way up first, but what slides goes along the other one.
        for (Joint::Side* side : {&joint.a, &joint.b})
            std::swap(side->axis, side->normal);
    if (Joint::HasAttributes(connection.attributes))
        joint.attributes.PushBack(connection.attributes);
    return joint;
}
}
