#pragma once
#include "Connectivity/ConnectionField.h"
#include "Connectivity/PlanarConnectionRules.h"

namespace PLOQ {
class ConnectionFieldPlanar;

// One cell of a planar field. There are millions of them in a large model: keep it small, and copyable as bare bytes.
struct ConnectionPoint {
    enum Flag : unsigned {
        HasKnob = 1u << 31,
        IsHidden = 1u << 9,
        IsTransparent = 1u << 8,
        // Which of the coverings of a LinkRecord this cell is to its partner.
        PartnerKind = 3,
    };

    // The cell that covers this one: its field, or null, and its index there.
    ConnectionFieldPlanar* partner = nullptr;
    int partnerCell = 0;
    // Besides the flags above, others that come with custom cells and count elsewhere.
    unsigned flags = 0;
    unsigned char type = EmptyCell;
    // How much room is left, and how much there was. A cell of capacity 4 is shared by up to four of capacity 1.
    unsigned char remaining = 0, capacity = 0;
    // The face of the part whose material it has.
    unsigned char group = 0;

    bool IsUsedUp() const { return remaining == 0 && capacity != 0; }
};

// A flat face of a brick: a grid of cells, two for each knob's width. Each odd column and row has the places of knobs.
//
// The grid lies in the X-Z plane of the field's frame, cell 0 at the origin; Y is the normal. Two fields connect when
// they lie in one plane with their normals the same way, no two of their cells are in each other's way and some fit.
// Which cells do is in PlanarConnectionRules.h; what cells the kinds of face have is in PlanarFieldKinds.cpp.
class ConnectionFieldPlanar : public ConnectionField {
public:
    static constexpr float Pitch = 0.4f;

    // There are `width` + 1 columns and `height` + 1 rows.
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    // Row by row.
    const BasicArray<ConnectionPoint>& GetCells() const { return cells; }
    int GetCellIndex(int column, int row) const { return column + row * (width + 1); }
    // In the field's frame.
    Vector3 GetCellPosition(int cell) const;
    // The cell that covers this one, or null.
    const ConnectionPoint* GetPartner(int cell) const;

    // Lays out the cells anew.
    void BuildGrid(int newWidth, int newHeight);
    // For faces that are described cell by cell. False for a cell or a type that doesn't exist.
    [[nodiscard]] bool SetCustomCell(int column, int row, unsigned type, unsigned capacity, unsigned flags,
                                     unsigned group);

    bool CanConnect(const ConnectionField& other) const override;
    bool CanConnectCells(int cell, const ConnectionField& other, int otherCell) const override;
    bool IsFull() const override { return freeConnectorCount == 0; }
    int TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                       ConnectionIndices* indices) const override;
    int SnapNearest(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld,
                    float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const override;
    int SnapAlongRay(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld, const Ray& ray,
                     float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const override;
    void GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                       JointFrame& frame) const override;
    int GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const override;
    void AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                         PickerAccumulator& picks) const override;
    bool PickByRay(const Matrix3D& world, const Ray& ray, float maxDistanceSquared, float& distanceSquared, int& cell,
                   Matrix3D& offset) const override;
    LinkState GetLinkState(bool partnersOnly, std::span<const LinkRecord> records) const override;
    void OnMaterialsChanged(const BasicArray<Pair<bool, unsigned>>& changes) override;
    void SetHidden(bool hidden) override;

protected:
    ConnectionFieldPlanar(const Matrix3D& transformation, int subtype)
        : ConnectionField(transformation, Planar, subtype) {}

private:
    // What the kind of face has in a column and row, as BuildGrid asks for it.
    virtual ConnectionPoint MakeCell(int column, int row) const = 0;

    // A place in the plane of a field, from its origin along X and Z.
    struct PlanePoint {
        float x, z;
    };
    static PlanePoint Locate(const Matrix3D& world, const Vector3& point);
    std::array<Vector3, 4> GetCorners(const Matrix3D& world) const;

    // Lays the point `pivot` of the moving field on the point `target` of this one, as nearly as the cells allow. The
    // distance is that from `reference` to the origin of the moving field.
    int SnapToGrid(const Matrix3D& world, const ConnectionFieldPlanar& moving, const Matrix3D& movingWorld,
                   const PlanePoint& target, const PlanePoint& pivot, const Vector3& reference,
                   float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const;
    // Whether the partner's owner moves on its own, or is not at right angles to this field's owner.
    bool IsTurnedAgainst(const ConnectionFieldPlanar& partner) const;

    // Takes room from a cell of this field, or gives it back.
    void ChangeRoom(ConnectionPoint& cell, int change);
    void RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) override;
    void ForgetConnection(ConnectionField& other, const ConnectionIndices& indices) override;

    int width = 0, height = 0;
    BasicArray<ConnectionPoint> cells;
    int freeConnectorCount = 0;
    // Snaps by whole knobs instead of half ones.
    bool snapsCoarsely = false;
};

// Makes the kind of face that has the number `subtype` in the files of the catalogue, with its grid. Null for numbers
// that stand for none, and for a single pin or tube on a grid that is too small for it.
RefPointer<ConnectionFieldPlanar> CreatePlanarConnectionField(const Matrix3D& transformation, int subtype, int width,
                                                              int height);
}
