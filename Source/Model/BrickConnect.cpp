/*
 * Makes scenes, bricks, parts and elements, and keeps the collision shapes and bone templates that
 * elements share. The copying methods go through the virtual creating ones, so a class that
 * overrides creation also determines what copies are made of. Shapes and templates are made at the
 * first request and then stay in maps, all guarded by one lock. The connection shapes are built
 * once, in the constructor, out of boxes from the same maps.
 */
#include "Model/BrickConnect.h"
#include "Model/BoneTemplate.h"
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"

namespace PLOQ {
// connectionShapes is made by physics, so physics must stay declared before it.
// BuildConnectionShapes calls GetBox, which needs the lock and the map of boxes, and therefore
// runs in the body, when all members exist.
BrickConnect::BrickConnect(BrickPhysics* newPhysics)
    : physics(newPhysics), connectionShapes(physics->CreateGeometryConfigable()) {
    BuildConnectionShapes();
}

BrickConnect::~BrickConnect() = default;

// --- Making things ---

RefPointer<Scene> BrickConnect::NewScene(KitWorld* universe) {
    const RefPointer<PhysicsScene> physicsScene = physics->CreateScene(universe);
    // CreateScene isn't called without a physics scene, so an override gets no null from here.
    return physicsScene ? CreateScene(physicsScene.Get()) : nullptr;
}

RefPointer<Scene> BrickConnect::CreateScene(PhysicsScene* physicsScene) {
    return new Scene(this, physics.Get(), physicsScene);
}

RefPointer<Brick> BrickConnect::CreateBrick(unsigned designID) {
    return new Brick(designID);
}

RefPointer<Part> BrickConnect::CreatePart(const Primitive* primitive) {
    return new Part(primitive);
}

RefPointer<PrimitiveElement> BrickConnect::CreatePrimitiveElement(const Primitive* primitive, unsigned boneIndex,
                                                                  const Matrix3D& transform) {
    return new PrimitiveElement(GetBoneTemplate(*primitive, boneIndex), transform, *physics);
}

RefPointer<BrickGroup> BrickConnect::CreateBrickGroup(Scene* scene) {
    return new BrickGroup(scene);
}

RefPointer<Brick> BrickConnect::CopyBrick(const AbstractBrick& source) {
    return CreateBrick(source.GetDesignID());
}

RefPointer<Part> BrickConnect::CopyPart(const Part& source) {
    return CreatePart(&source.GetPrimitive());
}

RefPointer<PrimitiveElement> BrickConnect::CopyPrimitiveElement(const PrimitiveElement& source) {
    return CreatePrimitiveElement(&source.GetPrimitive(), source.GetBoneIndex(), source.GetWorldTransform());
}

RefPointer<Brick> BrickConnect::CopyBrickWithParts(const Brick& source, SceneCopyMap& copies) {
    const RefPointer<Brick> brick = CopyBrick(source);
    // CopyBrick hands on the design alone, so the item numbers have to follow separately. The
    // hidden flag isn't carried over here.
    brick->SetItemNumbers(source.GetItemNumbers());
    copies.bricks[&source] = brick.Get();
    for (const RefPointer<Part>& sourcePart : source.GetParts()) {
        const RefPointer<Part> part = CopyPart(*sourcePart);
        part->SetBrick(brick.Get());
        copies.parts[sourcePart.Get()] = part.Get();
        for (const RefPointer<PrimitiveElement>& sourceElement : sourcePart->GetElements()) {
            const RefPointer<PrimitiveElement> element = CopyPrimitiveElement(*sourceElement);
            element->SetPart(part.Get());
            copies.elements[sourceElement.Get()] = element.Get();
        }
        // CopyPart takes nothing but the primitive, so colours and decorations are set here, once
        // the part has all its elements.
        part->SetMaterials(sourcePart->GetMaterials());
        part->SetDecorations(sourcePart->GetDecorations());
    }
    return brick;
}

// --- Shared shapes ---

// What is there under the key, or what `make` makes for it.
template <class Map, class Make> static auto FindOrMake(Map& map, const typename Map::key_type& key, Make&& make) {
    // `make` runs only if the key is missing. The result is a copy of the reference in the map;
    // the plain pointers that the getters take from it stay valid because the map keeps its own
    // reference.
    const auto found = map.find(key);
    return (found != map.end() ? found : map.emplace(key, make()).first)->second;
}

PhysicsGeometryBox* BrickConnect::GetBox(const Vector3& halfExtents) {
    const CriticalSectionLock guard(lock);
    return FindOrMake(boxes, halfExtents, [&] { return physics->CreateGeometryBox(halfExtents); }).Get();
}

PhysicsGeometrySphere* BrickConnect::GetSphere(float radius) {
    const CriticalSectionLock guard(lock);
    // Radii within the tolerance of 0.001 share an entry: after 0.4, a request for 0.4004 gets the
    // sphere of radius 0.4. The size that was asked for first counts.
    return FindOrMake(spheres, radius, [&] { return physics->CreateGeometrySphere(radius); }).Get();
}

PhysicsGeometryCapsule* BrickConnect::GetCapsule(float radius, float length) {
    const CriticalSectionLock guard(lock);
    // The zero only fills up the vector, so that capsules can be ordered by the same comparison as
    // boxes.
    return FindOrMake(capsules, {radius, length, 0}, [&] { return physics->CreateGeometryCapsule(radius, length); })
        .Get();
}

RefPointer<const BoneTemplate> BrickConnect::GetBoneTemplate(const Primitive& primitive, unsigned boneIndex) {
    // The constructor of BoneTemplate calls GetBox and the other shape getters while this lock is
    // held, so the lock must let the same thread in again. Those calls change only the maps of
    // shapes, not the one that is being searched here.
    const CriticalSectionLock guard(lock);
    // The address of the bone can serve as the key because the template holds a reference to its
    // primitive, which keeps the primitive alive as long as the entry exists.
    return FindOrMake(boneTemplates, &primitive.bones[boneIndex],
                      [&] { return RefPointer<const BoneTemplate>(new BoneTemplate(primitive, boneIndex, *this)); });
}

void BrickConnect::BuildConnectionShapes() {
    struct PlacedBox {
        Vector3 halfExtents, position;
        bool turned = false; // a quarter about y
    };
    // A knob as a whole, and the four sides that are left of it where something hollow can be pushed on. The last three
    // are those of knobs twice as wide.
    const Vector3 knob(0.16f, 0.078f, 0.16f), side(0.015f, 0.078f, 0.114f);
    const Vector3 wideKnob(0.317f, 0.2155f, 0.317f), wideSide(0.0285f, 0.2155f, 0.23f);
    // The sides at -z and +z are the same box turned by a quarter, so that its 0.114 runs along x
    // and its 0.015 along z. All four thus share one shape from GetBox.
    const PlacedBox sides[] = {{side, {-0.19f, 0.088f, 0}, false},
                               {side, {0.19f, 0.088f, 0}, false},
                               {side, {0, 0.088f, -0.19f}, true},
                               {side, {0, 0.088f, 0.19f}, true}};
    const PlacedBox wideSides[] = {{wideSide, {-0.3775f, 0.2255f, 0}, false},
                                   {wideSide, {0.3775f, 0.2255f, 0}, false},
                                   {wideSide, {0, 0.2255f, -0.3775f}, true},
                                   {wideSide, {0, 0.2255f, 0.3775f}, true}};
    // The height of the centre less half the height leaves each box 0.01 above the cell: 0.088 -
    // 0.078, and 0.2255 - 0.2155 for the wide ones.
    const PlacedBox whole{knob, {0, 0.088f, 0}};
    const PlacedBox wideWhole{wideKnob, {0, 0.2255f, 0}};

    const auto add = [&](int configuration, const PlacedBox* boxesOfIt, int count) {
        BasicArray<PhysicsPlacedConfiguredGeometry> items;
        for (int i = 0; i < count; ++i) {
            PhysicsPlacedConfiguredGeometry item{GetBox(boxesOfIt[i].halfExtents), {}, 1};
            if (boxesOfIt[i].turned)
                item.transform.SetRotationAboutY(HalfPi);
            item.transform.SetPosition(boxesOfIt[i].position);
            items.PushBack(item);
        }
        connectionShapes->AddConfiguration(configuration, items.Data(), count);
    };
    // Each configuration takes the first so many boxes of its array, so the order in the arrays
    // matters: 3 lacks the side at +z, 4 has only the one at -x, and 7 has those at -x and +x. The
    // numbers must agree with what GetFreeConfiguration returns.
    add(1, &whole, 1);
    add(2, sides, 4);
    add(3, sides, 3);
    add(4, sides, 1);
    add(5, &wideWhole, 1);
    add(6, wideSides, 4);
    add(7, wideSides, 2);
}
}
