#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/Object.h"
#include "Foundation/Ray.h"
#include "Foundation/RefPointer.h"
#include <array>
#include <span>

namespace PLOQ {
class ConnectionField;
class ConnectionFieldObserver;
class VisualDebugger;

// What a field asks of the element that owns it. The element implements it and outlives its fields' use of it.
class ConnectionFieldContext {
public:
    virtual Matrix3D GetWorldTransformation() const = 0;
    // Whether both owners move as one body.
    virtual bool IsInSameRigidGroup(const ConnectionFieldContext& other) const = 0;
    // Where the owner's scene draws debug shapes; may be null.
    virtual VisualDebugger* GetSceneMonitor() const = 0;

protected:
    ~ConnectionFieldContext() = default;
};

// One typed place on a brick's bone where another brick can attach: a face of knobs or tubes, an axle, a hinge half.
//
// The catalogue keeps a prototype of every field; each element in a scene clones those of its bone, tells the clones
// whose they are (SetContext) and owns them. A scene joins two fields like this:
//
//     ConnectionField::ConnectionIndices indices;
//     if (ConnectionField::Connects(a.TestConnection(worldOfA, b, worldOfB, &indices))) {
//         ConnectionField::Attributes joint;
//         a.Connect(b, indices, joint);
//         ...
//         a.Disconnect(b, indices);
//     }
//
// The "world" of a field is always its owner's world transformation times GetTransformation(). Distances are squared.
// Nothing here locks or allocates, but for Clone, AccumulatePicks and the lists that are handed out.
class ConnectionField : public virtual Object {
public:
    enum FieldType { Planar, Hinge, Axle, Ball, Fixed, Rail, Slider, FieldTypeCount };

    // How two fields, or two cells of theirs, stand to each other. Snapping may answer Rigid | Movable: it connects,
    // and the connection itself tells how.
    enum Rule {
        Unrelated = 0,
        Blocked = 1, // they meet, but can't be joined
        Rigid = 2,
        Movable = 4, // joined, and free to turn or to slide
    };
    static bool Connects(int rule) { return (rule & (Rigid | Movable)) != 0; }

    // The cells that meet: the one of the field that was asked, then the one of the other field.
    using ConnectionIndex = Pair<int, int>;
    // Where two fields meet. Only planar fields have cells.
    class ConnectionIndices : public BasicArray<ConnectionIndex> {
    public:
        // The two axes point in opposite directions.
        bool flipped = false;
    };
    // Whether a test has found anything that connects, be it beside cells that block. A brick that has been turned on
    // its knob can stand like that, though nobody could put it there.
    static bool HoldsWhereNotBlocked(int rule, const ConnectionIndices& indices) {
        return Connects(rule) || (rule == Blocked && !indices.IsEmpty());
    }

    // One side of a joint, in the coordinates of the element that owns the field.
    struct JointFrame {
        Vector3 axis, normal, anchor;
    };
    // The joint that a connection makes, as the physics is to build it. Angles are measured between the two normals.
    struct Attributes {
        JointFrame a, b; // of the field that was asked to connect, and of the other one
        float angularStiffness = 0, swingStiffness = 0;
        float lowerAngularBound = -Pi, upperAngularBound = Pi;
        float coneAngle = Pi;
        float linearStiffness = 0;
        float lowerLinearBound = -10000, upperLinearBound = 10000;
        bool hasAngularSpring = false, hasAngularBounds = false;
        bool hasLinearSpring = false, hasLinearBounds = false;
        // The two elements must not collide with each other while they are joined.
        bool excludesCollision = false;
    };

    // Collects the features near a point: for each type of field and each key the nearest one.
    class PickerAccumulator {
    public:
        struct PickedFeature {
            const ConnectionField* field;
            int cell;
            Vector3 position; // in the field's frame
            int key;          // the subtype of the field; in planar fields the type of the cell
            float distanceSquared;
        };

        void Add(const PickedFeature& feature);
        // Of all types; null when nothing was offered.
        const PickedFeature* GetNearest() const;

        std::array<BasicArray<PickedFeature>, FieldTypeCount> features;
    };

    // How much of some cells the bricks on them leave to be seen.
    enum LinkState { Covered, PartlyCovered, Uncovered };
    struct LinkRecord {
        unsigned cell;
        unsigned covering[3]; // a LinkState for each kind of partner
    };

    const Matrix3D& GetTransformation() const { return transformation; }
    FieldType GetFieldType() const { return fieldType; }
    int GetSubtype() const { return subtype; }
    // The two sides of a joint differ in it. In planar fields, the odd side has the knobs.
    bool IsOddSide() const { return (subtype & 1) != 0; }

    // `newIndex` is the field's place in its owner's list.
    void SetContext(ConnectionFieldContext* newContext, int newIndex);
    ConnectionFieldContext* GetContext() const { return context; }
    int GetIndex() const { return index; }
    // Null for nobody. The observer must outlive the field or be taken back.
    void SetObserver(ConnectionFieldObserver* newObserver) { observer = newObserver; }
    // Whoever searches for places to snap to passes over disabled fields; they stay connected as they are.
    void SetDisabled(bool disable) { isDisabled = disable; }
    bool IsDisabled() const { return isDisabled; }

    // Another field of the same kind with all that this one has.
    virtual RefPointer<ConnectionField> Clone() const = 0;

    // Whether the types fit; no geometry.
    virtual bool CanConnect(const ConnectionField& other) const;
    // The same for two cells, as they are occupied now.
    virtual bool CanConnectCells(int cell, const ConnectionField& other, int otherCell) const = 0;
    // Whether the field takes no further connection.
    virtual bool IsFull() const = 0;

    // Whether the two fields, where they are, form a connection. `indices` comes empty, or null when only the answer
    // matters; what it holds afterwards counts only if the answer connects, or for HoldsWhereNotBlocked.
    virtual int TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                               ConnectionIndices* indices) const = 0;
    // Where `moving` must go to sit on this field: the place nearest to where it is. `aligned` is the world it gets
    // there. Both outputs count only if the answer connects; callers pass the best distance on as the next limit.
    virtual int SnapNearest(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld,
                            float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const = 0;
    // The same for a moving field that is seen over this one from `eye`; the distance is that from the eye.
    virtual int SnapAlongRay(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld,
                             const Ray& ray, float maxDistanceSquared, float& distanceSquared,
                             Matrix3D& aligned) const = 0;

    // Record a connection on both fields, or take it back with the same indices, and then tell the observers: this
    // field's first.
    void Connect(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint);
    void Disconnect(ConnectionField& other, const ConnectionIndices& indices);

    // The joint of this field (`ofThis`) or of the other one. Sliders and fixed fields have none and change nothing.
    virtual void GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                               JointFrame& frame) const;
    // Rigid or Movable.
    virtual int GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const = 0;
    bool IsRigidConnection(const ConnectionField& other, const ConnectionIndices& indices) const {
        return GetConnectionKind(other, indices) == Rigid;
    }
    // How far a connection is turned about `axis` through `axisPoint`, from `reference`. Movable without an angle:
    // the connection doesn't lie on that axis. Unrelated: it can't be turned.
    virtual int GetRotationAngle(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                                 const Vector3& axis, const Vector3& reference, const Vector3& axisPoint,
                                 float& angle) const;

    // Offers what is free within the distance of `point`.
    virtual void AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                                 PickerAccumulator& picks) const = 0;
    // Whether a ray of length 1 hits the field: how far away, in which cell, and where in the field's frame.
    virtual bool PickByRay(const Matrix3D& world, const Ray& ray, float maxDistanceSquared, float& distanceSquared,
                           int& cell, Matrix3D& offset) const;

    // How far partners cover the cells of `records`. `partnersOnly`: whether there are any, however they look.
    virtual LinkState GetLinkState(bool partnersOnly, std::span<const LinkRecord> records) const;
    // One entry for each face of the part: whether it has changed, and the cell flags that it has now.
    virtual void OnMaterialsChanged(const BasicArray<Pair<bool, unsigned>>& changes);
    virtual void SetHidden(bool hidden);

protected:
    ConnectionField(const Matrix3D& newTransformation, FieldType newFieldType, int newSubtype)
        : transformation(newTransformation), fieldType(newFieldType), subtype(newSubtype) {}
    ConnectionField(const ConnectionField&) = default;

    // The other field as one of this field's class, or null.
    template <class Field> const Field* AsSameType(const ConnectionField& other) const {
        return other.fieldType == fieldType ? static_cast<const Field*>(&other) : nullptr;
    }

    virtual void RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) = 0;
    virtual void ForgetConnection(ConnectionField& other, const ConnectionIndices& indices) = 0;

private:
    Matrix3D transformation; // in the bone's coordinates
    ConnectionFieldContext* context = nullptr;
    ConnectionFieldObserver* observer = nullptr;
    FieldType fieldType;
    int subtype;
    int index = 0;
    bool isDisabled = false;
};

// Hears of each connection of one field. `first` tells which of the two the observer belongs to.
class ConnectionFieldObserver {
public:
    virtual void OnConnected(bool first, ConnectionField& a, ConnectionField& b,
                             const ConnectionField::ConnectionIndices& indices,
                             const ConnectionField::Attributes& joint) = 0;
    virtual void OnDisconnected(bool first, ConnectionField& a, ConnectionField& b,
                                const ConnectionField::ConnectionIndices& indices) = 0;

protected:
    ~ConnectionFieldObserver() = default;
};
}
