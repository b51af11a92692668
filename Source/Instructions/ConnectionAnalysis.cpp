/*
 * Finds out what holds a brick: it walks the joints of the brick's elements, skips partners inside
 * the brick or outside the given selection, and records directions and a strength for each
 * remaining partner. For the directions, the two fields of a joint become Sides with world axes,
 * and the field type decides which axes count. The strength comes from the grip of the joint's
 * field pairs and the size of its smaller side.
 */
#include "Instructions/ConnectionAnalysis.h"
#include "Connectivity/ConnectionFieldAxle.h"
#include "Instructions/BIBrickRepository.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
namespace {
using Directions = BasicArray<BIBrick::Connection::Direction>;

// One side of a joint, with the axes of its field in the world.
struct Side {
    // The axes go from field to element to world, so that directions from different joints share
    // one frame. The field is held by reference and must outlive the Side.
    Side(const PrimitiveElement& element, const ConnectionField& newField) : field(newField) {
        const Matrix3D world = element.GetWorldTransform();
        const Matrix3D& frame = field.GetTransformation();
        x = world.TransformVector(frame.GetAxisX());
        y = world.TransformVector(frame.GetAxisY());
        z = world.TransformVector(frame.GetAxisZ());
    }
    // The cast is unchecked: both fields of a pair have to be axles.
    const ConnectionFieldAxle& AsAxle() const { return static_cast<const ConnectionFieldAxle&>(field); }

    const ConnectionField& field;
    Vector3 x, y, z;
};
}

static void AddBothWays(std::initializer_list<Vector3> axes, float weight, Directions& directions) {
    for (const Vector3& axis : axes) {
        directions.PushBack({axis, weight});
        directions.PushBack({-axis, weight});
    }
}

static void AddAxleDirections(const Side& own, const Side& other, Directions& directions) {
    const ConnectionFieldAxle &axle = own.AsAxle(), &partner = other.AsAxle();
    // A clip lets go sideways as well.
    constexpr float clipWeight = 0.2f;
    if (axle.IsGrabbing())
        return AddBothWays({own.x, own.y}, clipWeight, directions);
    if (partner.IsGrabbing())
        return AddBothWays({-other.x, other.y}, clipWeight, directions);

    const float weight = Max(axle.GetLength(), partner.GetLength());
    const bool isAligned = AlmostEqual(Vector3::Dot(own.y, other.y), 1, 0.001f);
    // Moving along +y, the own start is what passes through the partner, and the partner's end on
    // that side is what it must get past; a cap on either blocks the way. If the axes are opposed,
    // that end is the partner's start. With just the own start capped, -y alone remains.
    if (!axle.IsStartCapped() && !(isAligned ? partner.IsEndCapped() : partner.IsStartCapped()))
        directions.PushBack({own.y, weight});
    if (!axle.IsEndCapped() && !(isAligned ? partner.IsStartCapped() : partner.IsEndCapped()))
        directions.PushBack({-own.y, weight});
}

static void AddDirections(const Side& own, const Side& other, Directions& directions) {
    switch (own.field.GetFieldType()) {
    case ConnectionField::Planar: directions.PushBack({own.field.IsOddSide() ? -own.y : own.y}); break;
    case ConnectionField::Hinge: {
        // Whichever side asks, the axes are those of the even one, so both get the same
        // directions.
        const Side& even = own.field.IsOddSide() ? other : own;
        AddBothWays({even.x, even.y, even.z}, 0, directions);
        break;
    }
    case ConnectionField::Axle: AddAxleDirections(own, other, directions); break;
    case ConnectionField::Ball: AddBothWays({own.y, own.z, own.x}, 0, directions); break;
    case ConnectionField::Fixed: AddBothWays({own.y, own.z}, 0, directions); break;
    case ConnectionField::Rail: directions.PushBack({own.y}); break;
    case ConnectionField::Slider:
        directions.PushBack({-own.x});
        AddBothWays({own.y}, 0, directions);
        break;
    default: break;
    }
}

static unsigned GetGrip(const PrimitiveConnection::Connection& pair) {
    switch (pair.fieldA->GetFieldType()) {
    case ConnectionField::Planar: return pair.indices.Size();
    case ConnectionField::Hinge:
    case ConnectionField::Axle:
    case ConnectionField::Ball: return 10;
    case ConnectionField::Fixed: return 20;
    case ConnectionField::Rail:
    case ConnectionField::Slider: return 1;
    default: return 0;
    }
}

// The same grip holds a small brick better than a large one.
static float GetConnectionStrength(const PrimitiveConnection& joint) {
    unsigned grip = 0;
    for (const PrimitiveConnection::Connection& pair : joint.GetConnections())
        grip += GetGrip(pair);
    // Four planar indices and an axle make a grip of 14; with a smaller diagonal of 70 that gives
    // 20, with 140 it gives 10.
    const float diagonal =
        Min(joint.GetA()->GetBone().bounds.Size().Length(), joint.GetB()->GetBone().bounds.Size().Length());
    return static_cast<float>(grip) * 100 / Max(diagonal, Epsilon);
}

BIBrick::Connections AnalyzeConnections(const BIBrick& brick, const BIBrickRepository& repository,
                                        const BIPrimitiveSet& only) {
    BIBrick::Connections connections;
    for (const PrimitiveElement* element : brick.GetElements()) {
        for (const auto& [other, joint] : element->GetConnections()) {
            BIBrickPrimitive* partner = repository.GetPrimitive(*other);
            if (brick.GetPrimitives().Contains(partner) || !(only.IsEmpty() || only.Contains(partner)))
                continue;
            // The first pair stands for the joint's directions, so the list must not be empty; the
            // strength goes through the pairs one by one.
            const PrimitiveConnection::Connection& pair = joint->GetConnections().Front();
            const bool isFirst = joint->GetA() == element;
            BIBrick::Connection& connection = connections[partner];
            // A and B follow the joint and not the brick, so the fields are swapped where the
            // element is B. Directions are added to those the partner has already.
            AddDirections({*element, isFirst ? *pair.fieldA : *pair.fieldB},
                          {*other, isFirst ? *pair.fieldB : *pair.fieldA}, connection.directions);
            connection.strength = GetConnectionStrength(*joint);
        }
    }
    return connections;
}
}
