/*
 * Builds the physics shapes that the benchmarks use for a 2 x 4 brick. The boxes are turned into
 * geometries once, when the scene is set up, and every brick made afterwards shares them. Whoever
 * makes a brick has to keep the reference, for which there is a list beside the scene.
 */
#pragma once
#include "Physics/BrickPhysics.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include "Physics/PhysicsScene.h"
#include <vector>

namespace PLOQ {
inline Matrix3D At(const Vector3& position) {
    Matrix3D transform;
    transform.SetPosition(position);
    return transform;
}

// A hollow 2 x 4 brick: its top, four walls, three tubes and eight knobs.
struct Box {
    Vector3 halfExtents, position;
};
inline std::vector<Box> GetBrickBoxes() {
    std::vector<Box> boxes = {{{0.79f, 0.05f, 1.59f}, {0, 0.42f, 0}},  {{0.05f, 0.47f, 1.59f}, {0.74f, 0, 0}},
                              {{0.05f, 0.47f, 1.59f}, {-0.74f, 0, 0}}, {{0.79f, 0.47f, 0.05f}, {0, 0, 1.54f}},
                              {{0.79f, 0.47f, 0.05f}, {0, 0, -1.54f}}, {{0.2f, 0.4f, 0.2f}, {0, -0.07f, -0.8f}},
                              {{0.2f, 0.4f, 0.2f}, {0, -0.07f, 0}},    {{0.2f, 0.4f, 0.2f}, {0, -0.07f, 0.8f}}};
    // Two knobs across and four along, from (-0.4, -1.2) to (0.4, 1.2) in x and z. They reach up
    // to 0.646, into the hollow of a brick stacked 0.96 higher.
    for (int i = 0; i < 8; ++i)
        boxes.push_back({{0.16f, 0.078f, 0.16f}, {0.8f * (i % 2) - 0.4f, 0.568f, 0.8f * (i / 2) - 1.2f}});
    return boxes;
}

// A physics scene for such bricks.
struct Bricks {
    RefPointer<BrickPhysics> physics = CreateKitBrickPhysics();
    RefPointer<PhysicsScene> scene = physics->CreateScene();
    std::vector<RefPointer<PhysicsPrimitiveElement>> elements;
    std::vector<PhysicsPlacedConfiguredGeometry> items;

    Bricks() {
        for (const Box& box : GetBrickBoxes())
            items.push_back({physics->CreateGeometryBox(box.halfExtents), At(box.position), 1});
    }
    RefPointer<PhysicsPrimitiveElement> Make() const {
        return physics->CreatePrimitiveElement(items.data(), static_cast<int>(items.size()), {});
    }
};
}
