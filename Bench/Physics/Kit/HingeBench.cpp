#include "Foundation/Maths.h"
#include "HollowBricks.h"
#include "Physics/PhysicsConnection.h"
#include "Support/Figure.h"
#include <stdexcept>

namespace PLOQ {
// A body of bricks, each at its place in it.
static RefPointer<PhysicsRigidElement> Build(Bricks& bricks, int count, Vector3 (*place)(int)) {
    const RefPointer<PhysicsRigidElement> body = bricks.physics->CreateRigidElement();
    for (int i = 0; i < count; ++i) {
        bricks.elements.push_back(bricks.Make());
        body->AddPrimitiveElement(bricks.elements.back().Get(), At(place(i)));
    }
    bricks.scene->AddRigidElement(body.Get(), Matrix3D::Identity());
    return body;
}

// Turns to and fro, and tells how many turns there are in a second.
static double CountTurns(PhysicsHingeConnection& hinge, float step, float range) {
    return 1000 / Bench::TimeMs([&] {
               if (Abs(hinge.GetAngle() + step) > range || (hinge.GetAngle() + step) * range < 0)
                   step = -step;
               if (!hinge.Change(PhysicsSide::B, step))
                   throw std::runtime_error("the hinge doesn't turn");
           });
}

FIGURE("Turns a second of a door of 1,000 bricks in a house of 10,000", AtLeast(60, "/s")) {
    Bricks bricks;
    bricks.scene->BeginUpdate();
    // A floor with a wall on its left side, where the door hangs. It rubs on the knobs of the floor.
    const auto house = Build(bricks, 10000, [](int i) {
        return i < 9000 ? Vector3(1.6f * (i % 90 - 20), -1.12f, 3.2f * (i / 90 - 20))
                        : Vector3(-1.6f * ((i - 9000) / 50 + 1), 0.96f * (i % 50), 0);
    });
    const auto door = Build(bricks, 1000, [](int i) { return Vector3(1.6f * (i / 50), 0.96f * (i % 50), 0); });
    // At the front edge, so that the door opens to the front.
    const Vector3 down(0, -1, 0), ahead(0, 0, 1), edge(-0.8f, 0, 1.6f);
    const auto hinge =
        bricks.physics->CreateHingeConnection({house.Get(), down, ahead, edge}, {door.Get(), down, ahead, edge});
    bricks.scene->EndUpdate();
    return CountTurns(*hinge, 0.02f, 1.5f);
}

FIGURE("Turns a second of a ring of 30 jointed bricks", AtLeast(60, "/s")) {
    Bricks bricks;
    bricks.scene->BeginUpdate();
    constexpr int count = 30;
    std::vector<RefPointer<PhysicsRigidElement>> bodies;
    std::vector<RefPointer<PhysicsHingeConnection>> hinges;
    // The bricks lie along z, and the ring about x.
    const Vector3 across(1, 0, 0), along(0, 0, 1);
    const float half = 1.8f, radius = half / Tan(Pi / count);
    for (int i = 0; i < count; ++i) {
        bodies.push_back(Build(bricks, 1, [](int) { return Vector3(); }));
        Matrix3D place;
        place.SetRotation(across, TwoPi / count * i);
        place.SetPosition(place.TransformVector({0, -radius, 0}));
        bodies.back()->SetTransform(place);
    }
    for (int i = 0; i < count; ++i)
        hinges.push_back(
            bricks.physics->CreateHingeConnection({bodies[i].Get(), across, along, {0, 0, -half}},
                                                  {bodies[(i + 1) % count].Get(), across, along, {0, 0, half}}));
    bricks.scene->EndUpdate();
    return CountTurns(*hinges[0], 0.02f, hinges[0]->GetAngle() + 0.4f);
}
}
