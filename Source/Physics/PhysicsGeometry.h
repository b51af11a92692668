#pragma once
#include "Foundation/Matrix3D.h"
#include "Physics/IUnknown.h"

namespace PLOQ {
// A collision shape without a place. It is made once by the engine and shared by all elements that have such a shape.
// Sizes are told as they were asked for, without the margin that the engine adds.
class PhysicsGeometry : public IUnknown {
public:
    static constexpr InterfaceId Id{"0be201c5-a91b-4705-888a-78f748938981"};

    enum Type { Sphere = 0, Box = 1, Capsule = 2, Cylinder = 3, Configable = 4, SampledHeightField = 6 };
    virtual Type GetType() const = 0;
};

// A geometry and where it lies in its element. `configuration` says which shapes of a configurable geometry are in use;
// 0 has none, so that nothing collides. Other geometries don't care.
struct PhysicsPlacedConfiguredGeometry {
    RefPointer<PhysicsGeometry> geometry;
    Matrix3D transform;
    int configuration = 0;
};

class PhysicsGeometrySphere : public PhysicsGeometry {
public:
    static constexpr InterfaceId Id{"0be201c5-a91b-4705-888a-78f748938983"};
    virtual float GetRadius() const = 0;
};

class PhysicsGeometryBox : public PhysicsGeometry {
public:
    static constexpr InterfaceId Id{"0be201c5-a91b-4705-888a-78f748938982"};
    virtual Vector3 GetHalfExtents() const = 0;
};

// Runs along x from the origin to (length, 0, 0), round at both ends.
class PhysicsGeometryCapsule : public PhysicsGeometry {
public:
    static constexpr InterfaceId Id{"2c46f816-0a89-4cb9-96a0-69c4d833d18f"};
    virtual float GetRadius() const = 0;
    virtual float GetLength() const = 0;
};

// Stands upright along y, centred.
class PhysicsGeometryCylinder : public PhysicsGeometry {
public:
    static constexpr InterfaceId Id{"0be201c5-a91b-4705-888a-78f748938984"};
    virtual float GetRadius() const = 0;
    virtual float GetHeight() const = 0;
};

// Several sets of shapes, of which a placed geometry uses one at a time: a knob, say, is a full box while it is free,
// and a ring of thin ones when something may be pushed into it.
class PhysicsGeometryConfigable : public PhysicsGeometry {
public:
    static constexpr InterfaceId Id{"d0c922fd-ce6e-42e7-9f0f-fc26ee0a84e5"};

    // Fills one configuration, once and for all; to be done before the geometry is first placed. False for
    // configuration 0, which stays empty, and for one that holds shapes already. The `configuration` of the items is
    // not used.
    virtual bool AddConfiguration(int configuration, const PhysicsPlacedConfiguredGeometry* items, int count) = 0;
    virtual int GetConfigurationCount() const = 0;
    // 0 for a configuration that doesn't exist.
    virtual int GetGeometryCount(int configuration) const = 0;
    virtual bool GetGeometry(int configuration, int index, PhysicsPlacedConfiguredGeometry& found) const = 0;
};

// Ground. The first sample lies at the placement's origin, the columns follow each other along x and the rows along z.
class PhysicsGeometrySampledHeightField : public PhysicsGeometry {
public:
    static constexpr InterfaceId Id{"be493d65-5ff4-4d50-95ff-2fe862811c24"};

    virtual void GetSampleCount(int& rows, int& columns) const = 0;
    // How far the samples lie apart (x, z) and what their heights are multiplied by (y).
    virtual Vector3 GetScale() const = 0;
    virtual bool GetFlag() const = 0;
    // As it was given, without the scale. 0 beyond the edge.
    virtual float GetHeight(int row, int column) const = 0;
};
}
