/*
 * Sets up a scene of bricks with hinges between them for the physics tests, and measures how they
 * came out. Bricks go by their index in rigids, and the ends of a joint are given in the frame of
 * each brick. A test adds bricks first, joins them next, and then asks for their places or for the
 * gap at the hinges.
 */
#pragma once
#include "BrickScene.h"
#include "Physics/BaseBrickPhysicsRigidElement.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
// Bricks that are joined by hinges about z.
struct JointedBricks : BrickScene {
    std::vector<RefPointer<PhysicsHingeConnection>> hinges;

    BaseBrickPhysicsScene& GetBase() { return static_cast<BaseBrickPhysicsScene&>(*scene); }
    BaseBrickPhysicsRigidElement* Get(int index) {
        return static_cast<BaseBrickPhysicsRigidElement*>(rigids[index].Get());
    }
    Matrix3D GetPlace(int index) { return Get(index)->GetTransform(); }
    std::vector<Matrix3D> GetPlaces() {
        std::vector<Matrix3D> places;
        for (unsigned i = 0; i < rigids.size(); ++i)
            places.push_back(GetPlace(static_cast<int>(i)));
        return places;
    }

    // Whether every brick stands exactly where it stood, to the last digit.
    bool IsUnmoved(const std::vector<Matrix3D>& before) {
        // The earlier list must hold at least as many places as there are bricks now, as only the
        // end of the new list stops the comparison.
        const std::vector<Matrix3D> places = GetPlaces();
        return std::equal(places.begin(), places.end(), before.begin(),
                          [](const Matrix3D& a, const Matrix3D& b) { return std::equal(a.m, a.m + 16, b.m); });
    }
    // How far the worst hinge gapes.
    float GetGap() const {
        float worst = 0;
        for (const auto& hinge : hinges) {
            Vector3 ends[2];
            for (const PhysicsSide side : {PhysicsSide::A, PhysicsSide::B}) {
                Matrix3D place;
                hinge->GetRigidElement(side)->GetTransform(place);
                // Side A goes to ends[1] and side B to ends[0]. Each point comes in its brick's
                // own frame, so it has to go through the brick's place before the two can be
                // compared.
                hinge->GetLocalFrame(side, nullptr, nullptr, &ends[side == PhysicsSide::A]);
                ends[side == PhysicsSide::A] = place.TransformPoint(ends[side == PhysicsSide::A]);
            }
            worst = Max(worst, Vector3::Distance(ends[0], ends[1]));
        }
        return worst;
    }

    // In a row along x, 2 apart.
    void AddBricks(int count) {
        for (int i = 0; i < count; ++i)
            Add(MakeBox({0.9f, 0.1f, 0.4f}), At({2.0f * i, 0, 0}));
    }
    PhysicsJointEnd GetEnd(int index, const Vector3& position) {
        return {rigids[index].Get(), {0, 0, 1}, {1, 0, 0}, position};
    }
    // The positions are in the bricks' own frames.
    BaseBrickPhysicsConnectionHelper* JoinAt(int a, int b, const Vector3& positionA, const Vector3& positionB) {
        scene->BeginUpdate();
        hinges.push_back(physics->CreateHingeConnection(GetEnd(a, positionA), GetEnd(b, positionB)));
        scene->EndUpdate();
        return dynamic_cast<BaseBrickPhysicsConnectionHelper*>(hinges.back().Get());
    }
    // Half way between two bricks of a row.
    BaseBrickPhysicsConnectionHelper* Join(int a, int b) {
        // Neighbours are 2 apart, so half the way is b - a: for bricks 0 and 1 that is 1, and both
        // ends lie at x = 1.
        const float half = static_cast<float>(b - a);
        return JoinAt(a, b, {half, 0, 0}, {-half, 0, 0});
    }
};
}
