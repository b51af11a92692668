#pragma once
#include "Connectivity/ConnectionFieldBall.h"
#include "Connectivity/ConnectionFieldHinge.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Connectivity/ConnectionFieldRail.h"
#include "Foundation/TimeSampler.h"
#include "Model/Brick.h"
#include "Model/BrickConnect.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include <array>
#include <map>

// Scenes of simple bricks for tests:
//
//     TestScene test;
//     Brick* lower = test.AddBrick({4, 2}, {0, 0, 0});
//     Brick* upper = test.AddBrick({2, 2}, {0, 1, 0});    // stands on it
//     EXPECT_TRUE(IsSound(*test.scene));                  // SceneCheck.h
namespace PLOQ {
// Counted in knobs along x and z, and in bricks upwards.
struct KnobPlace {
    int column = 0, layer = 0, row = 0;
    int quarterTurns = 0; // about y, against the clock as seen from above

    Matrix3D GetTransform() const {
        constexpr std::array<float, 4> cosines{1, 0, -1, 0}, sines{0, 1, 0, -1};
        const float cosine = cosines[quarterTurns & 3], sine = sines[quarterTurns & 3];
        Matrix3D transform;
        transform[0] = transform[10] = cosine;
        transform[8] = sine;
        transform[2] = -sine;
        transform.SetPosition({0.8f * column, 0.96f * layer, 0.8f * row});
        return transform;
    }
};

// One bone that is a box with these fields.
inline RefPointer<Primitive> MakeDesign(unsigned designID, const BoundingBox& box,
                                        const BasicArray<RefPointer<ConnectionField>>& fields) {
    RefPointer<Primitive> design(new Primitive(nullptr, designID));
    design->geometryBounds = box;
    design->faceCount = 1;
    design->bones.Resize(1);
    Primitive::Bone& bone = design->bones.Front();
    bone.bounds = box;
    bone.connectionFields = fields;
    Primitive::CollisionVolume volume;
    // A little inside its faces, as bricks of the catalogue are.
    const Vector3 half = (box.Size() * 0.5f).AddScalar(-0.01f);
    std::copy_n(half.Data(), 3, volume.sizes);
    volume.transform.SetPosition(box.Center());
    bone.collisionVolumes.PushBack(volume);
    return design;
}

// Knobs on top and tubes below. The first knob stands over the origin.
struct KnobSize {
    int columns, rows;
    friend auto operator<=>(const KnobSize&, const KnobSize&) = default;
};
// The number matters only for designs that the scene treats in a way of their own.
inline const Primitive* GetBrickDesign(KnobSize size, unsigned designID = 70000) {
    static std::map<std::pair<KnobSize, unsigned>, RefPointer<Primitive>> designs;
    RefPointer<Primitive>& design = designs[{size, designID}];
    if (!design) {
        const float width = 0.8f * size.columns, depth = 0.8f * size.rows;
        Matrix3D top, bottom;
        top.SetPosition({-0.4f, 0.96f, -0.4f});
        bottom.SetPosition({-0.4f, 0, -0.4f});
        design = MakeDesign(designID, {-0.4f, 0, -0.4f, width - 0.4f, 0.96f, depth - 0.4f},
                            {CreatePlanarConnectionField(top, 3, 2 * size.columns, 2 * size.rows),
                             CreatePlanarConnectionField(bottom, 12, 2 * size.columns, 2 * size.rows)});
    }
    return design.Get();
}
// Stands firmly even on a single knob.
inline constexpr unsigned HeldDesign = 1001;

struct TestScene {
    // Hundreds of scenes would fill the screen with their times.
    TestScene() { TimeSampler::SamplingEnabled = false; }

    RefPointer<BrickPhysics> physics = CreateKitBrickPhysics();
    RefPointer<BrickConnect> brickConnect{new BrickConnect(physics.Get())};
    RefPointer<Scene> scene = brickConnect->NewScene();

    // In no scene yet.
    RefPointer<Brick> MakeBrick(const Primitive* design, const Matrix3D& transform = {}) {
        const RefPointer<Brick> brick = brickConnect->CreateBrick(design->designID);
        const RefPointer<Part> part = brickConnect->CreatePart(design);
        part->SetBrick(brick.Get());
        for (unsigned bone = 0; bone < design->bones.Size(); ++bone)
            brickConnect->CreatePrimitiveElement(design, bone, transform)->SetPart(part.Get());
        return brick;
    }
    // Null when it doesn't fit there.
    Brick* Add(const Primitive* design, const Matrix3D& transform) {
        const RefPointer<Brick> brick = MakeBrick(design);
        Placement placement;
        if (!scene->CanConnect(*brick, transform, placement))
            return nullptr;
        scene->InsertBrick(*brick, placement);
        return brick.Get();
    }
    Brick* AddBrick(KnobSize size, KnobPlace place) { return Add(GetBrickDesign(size), place.GetTransform()); }
};

inline PrimitiveElement& GetElement(const Brick& brick) {
    return *brick.GetPart(0).GetElements().Front();
}
}
