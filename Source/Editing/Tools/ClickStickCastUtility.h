#pragma once
#include "Editing/Tools/CastRecord.h"
#include "Model/Scene.h"

namespace PLOQ {
// Finds where the bricks that a tool carries, in a scene of their own, can go in the edited one: on what they connect
// with, else on the terrain or the ground.
//
//     cast.grabOffset.SetTranslation(-grabPoint);
//     cast.Begin(control.GetScene(), *carried);
//     cast.CastRay(ray, length);          // or CastAt; with every move, and after every change of the edited scene
//     ... draw them at cast.GetCandidate() ...
//     cast.End();
//     if (cast.CanConnect())
//         edits.PlaceScene(*carried, cast.GetResult(), origin);
class ClickStickCastUtility {
public:
    // What a step has come through; only records keep them.
    enum CastStepFlags : unsigned {
        Connected = 0x1,
        FoundRefusedPlace = 0x2,
        FoundNothing = 0x4,
        HitTerrain = 0x8,
        SearchedOnGround = 0x10,
        FitsOnGround = 0x20,
        HasCorrection = 0x40,
        TookCorrection = 0x80,
        DroppedCorrection = 0x100
    };
    // Bricks on terrain lie where they touch it first; or in the first free place of the grid on the way back to the
    // eye; or in the place of the grid that is pointed at, as low as they can.
    enum class CastMode : std::int32_t { Slide, StackInPlateSteps, GridDrop };
    // Where the origin of the carried scene goes on the ground.
    enum class Grid {
        KnobCenters, // for designs, whose origin is in a knob
        WholeKnobs,  // for bricks that stand on the grid already
        HalfKnobs
    };

    // The owner sets these at any time; after the first two it calls UpdateCastBox, which Begin and Rotate do too.
    Matrix3D orientation; // only turns
    Matrix3D grabOffset;  // moves the point that is held to the origin
    Vector3 aimOffset;    // from there to the point that is aimed at other bricks
    float groundHeight = 0;
    Grid grid = Grid::KnobCenters;
    CastMode castMode = CastMode::StackInPlateSteps;
    BoundingBox castBox{-1000, -1000, -1000, 1000, 1000, 1000}; // no ray reaches beyond it, and no ground
    float farthestInAir = MaxFloat; // from the ray's origin to the held point, where that meets nothing
    bool directTest = false;        // no search: do they fit where they stand?
    bool goesBack = false;          // no search: a ray puts them back to where they were lifted from

    ClickStickCastUtility();
    ~ClickStickCastUtility();

    // `moving` stays as it is until the end. False when it is empty.
    bool Begin(Scene& target, Scene& moving, const PrimitiveElement* lead = nullptr,
               Scene::Lead use = Scene::Lead::First);
    // The result stays.
    void End();
    bool IsCasting() const { return targetScene != nullptr; }

    // The held point goes along the ray, whose direction has length 1. Both are false when there was no step, which
    // says nothing of what was found.
    bool CastRay(const Ray& ray, float length);
    // Snaps to what is near there.
    bool CastAt(const Matrix3D& transform);

    // Whether they can be dropped: on the ground that needs no connection. The result is only good then, and only until
    // the edited scene changes.
    bool CanConnect() const { return canConnect; }
    const Placement& GetResult() const { return result; }
    // Where to show them in any case.
    const Matrix3D& GetCandidate() const { return candidate; }
    // Those of the edited scene that they would connect with, each once.
    BasicArray<RefPointer<Part>> CollectTouchedParts() const;
    void ResetResult();
    // Also forgets what the last steps have snapped to.
    void Reset();

    // Quarter turns as the user sees them, about the axis of the world that comes nearest.
    enum class Turn { Upright, Down, Up, Right, Left, Clockwise, CounterClockwise };
    void Rotate(Turn turn, Vector3 up, Vector3 sight);
    void UpdateCastBox();

    CastRecord& GetRecord() { return record; }
    void DrawCollisionDebug(const Matrix3D& transform, VisualDebugger& sink) const;

private:
    // All that a cast along a ray depends on, as a record has it.
    struct RayStep {
        Ray ray;
        float length;
        BoundingBox box;
        float groundOffset; // minus the height of the held point while the bricks stand on the ground
        CastMode mode;
        Matrix3D orientation, grabOffset;
        Vector3 hit = {};
        bool hitsGround = false;
    };

    bool StartStep();
    bool FinishStep(unsigned flags);
    bool TestWhereTheyStand();
    bool GoBack();
    bool Aim(RayStep& step);
    Vector3 GetAimedPoint(const RayStep& step) const;
    bool IsBelowSeenGround(const RayStep& step) const;
    unsigned Search(RayStep& step);
    bool CastOnTerrain(const RayStep& step);
    void StackOnTerrain(const RayStep& step, Matrix3D placed, float lowest);
    void DropOnTerrain(const RayStep& step, const Vector3& pointedAt);
    unsigned UpdateCorrection(const RayStep& step);
    Vector3 SnapPoint(Vector3 point) const;

    RefPointer<Scene> targetScene, movingScene;
    bool hasTerrain = false;
    // How far the held point is above the lowest one.
    float boxBottomOffset = 0;

    Placement result;
    Matrix3D candidate;
    bool canConnect = false;
    // How far along the ray the aimed point was put; 0 for as far as it goes.
    float castDepth = 0;
    // How snapping has turned and moved them, between orientation and grab offset. The next cast starts from there, so
    // that they keep their turn and stay put while the mouse does.
    Matrix3D correction;
    CastRecord record;
};
}
