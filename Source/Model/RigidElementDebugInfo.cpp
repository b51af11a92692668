/*
 * Draws bodies as coloured geometry, walking from a body through its groups to their elements and
 * multiplying the transforms on the way down. The flags choose what is drawn at each level, with
 * BoundsPen for the bounds and a visitor for the collision volumes. All of it is appended to one
 * info object, and one generator handed through the whole walk supplies the colours of the
 * volumes, so these depend on the order of the visits.
 */
#include "Model/RigidElementDebugInfo.h"
#include "Model/DebugGeometry.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/Scene.h"
#include <optional>

namespace PLOQ {
using namespace RigidElementDebug;

static Color PickColor(DebugColors& colors) {
    // The smallest value of the generator is 1, so it is taken off to let a channel start at 0.
    // The largest one comes out as 1 after rounding to float.
    const auto pick = [&] { return static_cast<float>(colors() - DebugColors::min()) / DebugColors::max(); };
    // Declarators are evaluated from left to right, so red takes the first number, green the
    // second and blue the third.
    const float red = pick(), green = pick(), blue = pick();
    return {red, green, blue, 1};
}

namespace {
class InternalGetDebugInfoCollisionVolumeVisitor : public PrimitiveElement::CollisionVolumeVisitor {
public:
    InternalGetDebugInfoCollisionVolumeVisitor(SimplePhysicsSceneDebugInfo& newInfo, unsigned flags,
                                               DebugColors& newColors)
        : info(newInfo), colors(newColors), inflation((flags & Inflated) != 0 ? 0.01f : 0),
          style((flags & AsLines) != 0 ? DebugStyle::Lines : DebugStyle::Filled) {
        // AddElement makes a visitor for each element, so a colour drawn here is shared by all
        // volumes of one element.
        if ((flags & ColoredElements) != 0)
            common = PickColor(colors);
    }

    void VisitCapsule(const PhysicsGeometryCapsule& capsule, const Matrix3D& world) override {
        AddCapsuleDebugGeometry(info, world, capsule.GetRadius() + inflation, capsule.GetLength(), GetColor(), style);
    }
    void VisitBox(const PhysicsGeometryBox& box, const Matrix3D& world) override {
        // The box is given as its lowest corner and its size: half extents of 0.4, inflated to
        // 0.41, start at -0.41 and measure 0.82.
        const Vector3 half = box.GetHalfExtents().AddScalar(inflation);
        AddBoxDebugGeometry(info, world, {-half, half * 2}, GetColor(), style);
    }
    void VisitSphere(const PhysicsGeometrySphere& sphere, const Matrix3D& world) override {
        AddSphereDebugGeometry(info, world, Sphere(sphere.GetRadius() + inflation), GetColor(), style);
    }

private:
    // Without a common colour each call moves the generator on, so it has to be called once for
    // each volume.
    Color GetColor() { return common ? *common : PickColor(colors); }

    SimplePhysicsSceneDebugInfo& info;
    DebugColors& colors;
    std::optional<Color> common;
    float inflation;
    DebugStyle style;
};

// The box and the sphere that one level has around something.
struct BoundsPen {
    SimplePhysicsSceneDebugInfo& info;
    unsigned flags;

    void Draw(unsigned boxFlag, const BoundingBox& box, const Sphere& sphere, const Matrix3D& world,
              const Color& color) const {
        if ((flags & boxFlag) != 0)
            AddBoxDebugGeometry(info, world, box, color, DebugStyle::Lines);
        // The flag of the sphere has to be the bit after that of the box: BodyBox 0x010 shifted by
        // one is BodySphere 0x020.
        if ((flags & boxFlag << 1) != 0)
            AddSphereDebugGeometry(info, world, sphere, color, DebugStyle::Lines);
    }
};
}

static void AddElement(SimplePhysicsSceneDebugInfo& info, const PrimitiveElement& element, const Matrix3D& world,
                       unsigned flags, DebugColors& colors) {
    if ((flags & ConnectionFields) != 0)
        for (const RefPointer<ConnectionField>& field : element.GetFields())
            AddConnectionFieldDebugLines(info, world, *field);
    // Either flag shows the volumes; with both, the visitor keeps to one colour for each element.
    if ((flags & (CollisionVolumes | ColoredElements)) != 0) {
        InternalGetDebugInfoCollisionVolumeVisitor visitor(info, flags, colors);
        element.VisitCollisionVolumes(world, visitor);
    }
    if ((flags & BoneAxes) != 0 && element.GetPart() && element.GetPart()->IsFlexible()) {
        const Vector3 origin = world.GetPosition();
        info.lines.PushBack({origin, origin + world.GetAxisX() * 0.5f, Color::Red()});
        info.lines.PushBack({origin, origin + world.GetAxisY() * 0.5f, Color::Green()});
        info.lines.PushBack({origin, origin + world.GetAxisZ() * 0.5f, Color::Blue()});
    }
}

void AddRigidElementDebugInfo(SimplePhysicsSceneDebugInfo& info, const RigidElement& body, const Matrix3D& world,
                              unsigned flags, const BasicArray<RefPointer<Part>>* parts, DebugColors& colors) {
    const BoundsPen pen{info, flags};
    pen.Draw(BodyBox, body.GetBoundingBox(Element::Bounds::Kept), body.GetBoundingSphere(), world, Color::Yellow());
    for (const RefPointer<PrimitiveRigidElement>& group : body.GetPrimitiveRigidElements()) {
        const Matrix3D groupWorld = world * group->GetTransform();
        pen.Draw(GroupBoxes, group->GetBoundingBox(Element::Bounds::Kept), group->GetBoundingSphere(), groupWorld,
                 Color::Magenta());
        for (const RefPointer<PrimitiveElement>& element : group->GetElements()) {
            // The list holds back elements only, so the boxes and spheres of the body and its
            // groups still enclose those left out.
            if (parts && !parts->Contains(element->GetPart()))
                continue;
            const Matrix3D elementWorld = groupWorld * element->GetTransform();
            AddElement(info, *element, elementWorld, flags, colors);
            pen.Draw(ElementBoxes, element->GetBone().bounds, element->GetBoundingSphere(), elementWorld,
                     Color::Cyan());
        }
    }
}

RefPointer<SimplePhysicsSceneDebugInfo> GetRigidElementDebugInfo(const RigidElement& body, const Matrix3D& world,
                                                                 unsigned flags,
                                                                 const BasicArray<RefPointer<Part>>* parts) {
    const RefPointer<SimplePhysicsSceneDebugInfo> info(new SimplePhysicsSceneDebugInfo);
    DebugColors colors;
    AddRigidElementDebugInfo(*info, body, world, flags, parts, colors);
    return info;
}

RefPointer<SimplePhysicsSceneDebugInfo> Scene::GetPhysicsDebugInfo(const Matrix3D& transform) const {
    const RefPointer<SimplePhysicsSceneDebugInfo> info(new SimplePhysicsSceneDebugInfo);
    // Shared by all bodies, or each of them would begin with the same colour again.
    DebugColors colors;
    for (const RefPointer<HingedElement>& assembly : hingedElements)
        for (const RefPointer<RigidElement>& body : assembly->GetRigidElements())
            AddRigidElementDebugInfo(*info, *body, transform * body->GetTransform(), ColoredElements | AsLines, nullptr,
                                     colors);
    return info;
}
}
