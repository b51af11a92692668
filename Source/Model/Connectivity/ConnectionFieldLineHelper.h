#pragma once
#include "Model/Connectivity/ConnectionField.h"

namespace PLOQ {
struct LineSettings {
    float length = 0;
    // Nothing reaches beyond a capped end.
    bool startCapped = false, endCapped = false;
};

// The fields that are a line of some length: axles, rails and sliders. The line starts at the frame's origin.
class ConnectionFieldLineHelper : public ConnectionField {
public:
    float GetLength() const { return line.length; }
    bool IsStartCapped() const { return line.startCapped; }
    bool IsEndCapped() const { return line.endCapped; }
    // The unit vector from the start to the end: the frame's Y axis, but for rails.
    virtual Vector3 GetDirection(const Matrix3D& world) const;
    int GetConnectionCount() const { return connectionCount; }

    // Where a moving line lies on a target is told by one number, its offset: how far the start of the moving line is
    // from the start of the target, along the target. This one pushes an offset to where the capped ends of both lines
    // allow it. False when that is too far off; caps that were met before have moved it by then.
    static bool MoveBetweenCaps(const ConnectionFieldLineHelper& target, const ConnectionFieldLineHelper& moving,
                                bool sameDirection, float& offset);

    bool CanConnectCells(int cell, const ConnectionField& other, int otherCell) const override;
    bool IsFull() const override { return false; }
    int SnapNearest(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld,
                    float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const override;
    int SnapAlongRay(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld,
                     const Vector3& eye, const Vector3& view, float maxDistanceSquared, float& distanceSquared,
                     Matrix3D& aligned) const override;
    void AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                         PickerAccumulator& picks) const override;

protected:
    ConnectionFieldLineHelper(const Matrix3D& transformation, FieldType fieldType, int subtype,
                              const LineSettings& newLine)
        : ConnectionField(transformation, fieldType, subtype), line(newLine) {}

    // The last step of snapping: `offset` is where the moving line is now, `aligned` where it comes to rest.
    virtual int Align(const Matrix3D& world, const ConnectionFieldLineHelper& moving, const Matrix3D& movingWorld,
                      bool sameDirection, float offset, Matrix3D& aligned) const = 0;

private:
    void RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) override;
    void ForgetConnection(ConnectionField& other, const ConnectionIndices& indices) override;

    LineSettings line;
    int connectionCount = 0;
};
}
