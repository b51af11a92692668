#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/RefPointer.h"
#include <random>

namespace PLOQ {
class Part;
class RigidElement;
class SimplePhysicsSceneDebugInfo;

// How the scene sees a body, for developers to look at.
namespace RigidElementDebug {
enum Flag : unsigned {
    ConnectionFields = 0x001,
    CollisionVolumes = 0x002, // each in a colour of its own
    ColoredElements = 0x004,  // the same, with one colour for each element
    BoneAxes = 0x008,         // of parts with several bones
    BodyBox = 0x010,
    BodySphere = 0x020,
    GroupBoxes = 0x040, // of the PrimitiveRigidElements
    GroupSpheres = 0x080,
    ElementBoxes = 0x100,
    ElementSpheres = 0x200,
    // For the collision volumes:
    Inflated = 0x400, // a little larger than they are
    AsLines = 0x800   // rather than filled
};
}
// The same colours in the same order, in every run.
using DebugColors = std::minstd_rand;

// The body at `world` instead of where it is. With a list of parts, only the elements of these are shown.
RefPointer<SimplePhysicsSceneDebugInfo> GetRigidElementDebugInfo(const RigidElement& body, const Matrix3D& world,
                                                                 unsigned flags,
                                                                 const BasicArray<RefPointer<Part>>* parts = nullptr);
// Appends.
void AddRigidElementDebugInfo(SimplePhysicsSceneDebugInfo& info, const RigidElement& body, const Matrix3D& world,
                              unsigned flags, const BasicArray<RefPointer<Part>>* parts, DebugColors& colors);
}
