#pragma once
#include "Connectivity/ConnectionField.h"
#include "Foundation/BoundingBox.h"
#include "Foundation/Containers.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/String.h"

namespace PLOQ {
class BrickDatabase;

// One design as its file in "Primitives" describes it: all but its meshes. It never changes after loading.
class Primitive : public Object {
public:
    struct CollisionVolume {
        enum Kind { Box, Sphere, Capsule };
        Kind kind = Box;
        // Of a box half its sides, of a sphere the radius, of a capsule the length and the radius.
        float sizes[3] = {};
        // A capsule runs from the origin along x.
        Matrix3D transform;
    };
    // A piece that moves as a whole. Only flexible designs have several.
    struct Bone {
        Matrix3D transform;
        BoundingBox bounds;
        BasicArray<CollisionVolume> collisionVolumes;
        BasicArray<RefPointer<ConnectionField>> connectionFields;
        // The bone this one hangs on, and the fields by which: its own index and that in the other bone.
        int flexCheckConnection[3] = {};
        Matrix3D inertiaTensor; // in its rotation part
        Vector3 centerOfMass;
        float mass = 1;
        int frictionType = 0;
    };
    // Edge lines, for drawings.
    struct Path {
        int kind = 1;
        BasicArray<Vector3> points;
    };

    Primitive(const BrickDatabase* owner, unsigned design) : database(owner), designID(design) {}

    const BrickDatabase* database;
    const unsigned designID;
    // Surfaces that can have a material or a decoration of their own, the body included.
    unsigned faceCount = 0;
    // By face: the face whose material it takes.
    BasicArray<unsigned> subMaterialRedirectLookupTable;
    BoundingBox geometryBounds;
    BasicArray<Path> paths;
    // At least one.
    BasicArray<Bone> bones;
    // By bone; empty for designs of one bone.
    BasicArray<Matrix3D> inverseBoneTransforms;
    BasicMap<String, String> attributes;
};
}
