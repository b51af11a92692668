#pragma once
#include "Foundation/BasicArray.h"
#include <LinearMath/btTransform.h>

namespace PLOQ {
struct KitBounds {
    btVector3 low, high;

    static KitBounds Empty();
    static KitBounds Of(const btVector3& center, const btVector3& halfSize) {
        return {center - halfSize, center + halfSize};
    }
    void Add(const KitBounds& other) {
        low.setMin(other.low);
        high.setMax(other.high);
    }
    // Takes in all places on the way.
    void Sweep(const btVector3& motion);
    // Of the same box in another frame.
    KitBounds In(const btTransform& transform) const {
        const btVector3 half = GetHalfSize();
        const btMatrix3x3 spread = transform.getBasis().absolute();
        return Of(transform(GetCenter()), spread * half);
    }
    bool Touches(const KitBounds& other) const {
        return low.x() <= other.high.x() && other.low.x() <= high.x() && low.y() <= other.high.y() &&
               other.low.y() <= high.y() && low.z() <= other.high.z() && other.low.z() <= high.z();
    }
    // Not so where something has no proper place.
    bool AreFinite() const;
    btVector3 GetCenter() const { return (low + high) * 0.5; }
    btVector3 GetHalfSize() const { return (high - low) * 0.5; }
};

// Heights over a grid: columns along x, rows along z, the first sample at the origin.
struct KitHeightField {
    int rows = 0, columns = 0;
    btScalar cellX = 1, cellZ = 1;
    BasicArray<btScalar> heights; // row by row
    btScalar lowest = 0, highest = 0;

    btVector3 GetPoint(int row, int column) const {
        return {column * cellX, heights[static_cast<std::size_t>(row) * columns + column], row * cellZ};
    }
};

// What a collision shape looks like, in its own frame. Shapes that look alike share one form and change with it.
//
// A form may shrink and come back to its first size, but never grow beyond it: the bounds of all its shapes rely on
// that.
struct KitForm {
    enum class Kind {
        Box,        // centred; halfSize
        Round,      // a sphere, or a capsule from the origin to (length, 0, 0); radius
        Cylinder,   // centred, upright; halfSize is (radius, half height, radius)
        HeightField // a surface without thickness
    };
    Kind kind = Kind::Box;
    btVector3 halfSize{0, 0, 0};
    btScalar length = 0, radius = 0;
    KitHeightField field;

    KitBounds GetBounds() const;
    btScalar GetVolume() const;
};

// One form of an outline, and where it lies in it.
struct KitOutlinePart {
    const KitForm* form;
    btTransform transform;
};
// Everything that one geometry consists of at the moment. Most have one part, a configurable one any number.
using KitOutline = BasicArray<KitOutlinePart>;
}
