#pragma once

namespace PLOQ {
// How developers want to see a scene.
struct SceneViewOptions {
    enum class DebugMode {
        None,
        // A colour of its own for each of these groupings.
        PrimitiveRigidElements,
        RigidElements,
        HingedElements,
        WithoutMaterials,
        // What collides, in place of the bricks: a colour for each element, or for each volume.
        CollisionElements,
        CollisionVolumes,
    };

    DebugMode debugMode = DebugMode::None;
    // The kinds of pieces that are drawn: 1 knobs, 2 bodies, 4 tubes, 8 hollow knobs.
    unsigned geometryOptions = 15;
    bool wireframe = false;
    bool drawEdges = false;
    // What is drawn over the bricks: RigidElementDebug::Flag.
    unsigned physicsDebugFlags = 0;
    // Collision volumes in place of the bricks are a little larger than they are.
    bool physicsDebugDetail = false;

    bool ShowsCollisionVolumes() const { return debugMode >= DebugMode::CollisionElements; }
    friend bool operator==(const SceneViewOptions&, const SceneViewOptions&) = default;
};
}
