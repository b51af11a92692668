#pragma once
#include "Connectivity/ConnectionField.h"
#include "Foundation/Matrix3D.h"

namespace PLOQ {
// How two neighbours can move against each other.
struct Joint {
    enum Kind {
        Rigid = 0,  // not at all
        Hinge = 1,  // turns about an axis
        Slider = 2, // slides along an axis
        Ball = 5    // turns about a point
    };
    // As one neighbour sees it, in its own frame: the axis, a direction across it, and a point on it.
    using Side = ConnectionField::JointFrame;
    using Attributes = ConnectionField::Attributes;

    Kind kind = Rigid;
    Side a, b;
    // Springs and bounds, in the same frames.
    BasicArray<Attributes> attributes;

    // What is left when both joints hold the same two neighbours.
    void Combine(const Joint& other);
    // The same joint for the neighbours' owners, in which they stand at these places. `swapped`: the owner of b comes
    // first.
    Joint Lift(const Matrix3D& placeOfA, const Matrix3D& placeOfB, bool swapped) const;

    static bool HasAttributes(const Attributes& attributes);
    static Attributes Lift(const Attributes& attributes, const Matrix3D& placeOfA, const Matrix3D& placeOfB,
                           bool swapped);

private:
    // False when nothing is left.
    bool CombineMotion(const Joint& other);
};
}
