#pragma once
#include "Connectivity/ConnectionField.h"

namespace PLOQ {
struct LineSettings {
    float length = 0;
    // Nothing reaches beyond a capped end.
    bool startCapped = false, endCapped = false;
};

// The fields that are a line of some length: axles, rails and sliders. The line starts at the frame's origin.
class ConnectionFieldLineHelper : public ConnectionField {
public:
    // Lines that overlap or stick out by less only touch.
    static constexpr float Touch = 0.005f;

    float GetLength() const { return line.length; }
    bool IsStartCapped() const { return line.startCapped; }
    bool IsEndCapped() const { return line.endCapped; }
    // The unit vector from the start to the end: the frame's Y axis, but for rails.
    virtual Vector3 GetDirection(const Matrix3D& world) const;
    int GetConnectionCount() const { return connectionCount; }

    bool CanConnectCells(int cell, const ConnectionField& other, int otherCell) const override;
    bool IsFull() const override { return false; }
    int SnapNearest(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld,
                    float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const override;
    int SnapAlongRay(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld, const Ray& ray,
                     float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const override;
    void AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                         PickerAccumulator& picks) const override;

protected:
    ConnectionFieldLineHelper(const Matrix3D& transformation, FieldType fieldType, int subtype,
                              const LineSettings& newLine)
        : ConnectionField(transformation, fieldType, subtype), line(newLine) {
        line.length = Max(line.length, 0);
    }

    // Where one line lies along another is told by its offset: how far its start is from the other one's start, in the
    // direction of the other one. This pushes the offset of `rider` on `base` to where the capped ends of both allow
    // it. False when that is too far; the caps that were met before have moved it by then.
    static bool MoveBetweenCaps(const ConnectionFieldLineHelper& base, const ConnectionFieldLineHelper& rider,
                                bool sameDirection, float& offset);

    // Two lines that lie along each other. The base is the odd one.
    struct Overlap {
        const ConnectionFieldLineHelper &base, &rider;
        bool sameDirection;
        float offset;

        bool Exists() const;
        bool IsBetweenCaps() const;
    };
    Overlap GetOverlap(const Matrix3D& world, const ConnectionFieldLineHelper& other, const Matrix3D& otherWorld,
                       bool sameDirection) const;
    // Rigid when they overlap and no cap is in the way.
    int TestOverlap(const Matrix3D& world, const ConnectionFieldLineHelper& other, const Matrix3D& otherWorld,
                    bool sameDirection) const;
    // Whether both frames' Y axes lie on one line, and which way they point.
    static bool AreInLine(const Matrix3D& world, const Matrix3D& otherWorld, bool& sameDirection);

    // How far apart two lines may look when one is snapped to the other along a ray.
    virtual float GetMaxGapSquared() const { return 0.159992f; }
    // The last step of snapping: `offset` is where the moving line is now, `aligned` where it comes to rest.
    virtual int Align(const Matrix3D& world, const ConnectionFieldLineHelper& moving, const Matrix3D& movingWorld,
                      bool sameDirection, float offset, Matrix3D& aligned) const = 0;
    void RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) override;

private:
    // The moving field, when it can snap to this one as both lie now.
    const ConnectionFieldLineHelper* GetRider(const Matrix3D& world, const ConnectionField& moving,
                                              const Matrix3D& movingWorld, bool& sameDirection) const;
    void ForgetConnection(ConnectionField& other, const ConnectionIndices& indices) override;

    LineSettings line;
    int connectionCount = 0;
};
}
