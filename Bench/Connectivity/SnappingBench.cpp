/*
 * Measures how long it takes to find where a held brick snaps onto a large plate under the
 * pointer. The top and the bottom of the brick are both tried against the plate, once with the
 * brick held straight and once turned by 33 degrees.
 */
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Support/Figure.h"
#include <stdexcept>

namespace PLOQ {
// What a placing tool asks for each move of the mouse, for the faces of one brick and one below it.
static double MeasureSnapUs(float degrees) {
    const Matrix3D here;
    // A field has two cells for each stud, so 32 studs are 64 cells and a 2 x 4 brick has 4 by 8.
    const auto plate = CreatePlanarConnectionField(here, 3, 64, 64);
    const auto top = CreatePlanarConnectionField(here, 3, 4, 8), bottom = CreatePlanarConnectionField(here, 12, 4, 8);
    const Vector3 eye(13, 20, 30);
    Vector3 view = Vector3(12.8f, 0, 12.8f) - eye;
    view.Normalize();
    Matrix3D held;
    held.SetRotationAboutY(degrees * Pi / 180);
    held.SetPosition({12, 8, 18});
    bool snaps = false;
    const auto snap = [&] {
        for (const ConnectionField* face : {top.Get(), bottom.Get()}) {
            float distanceSquared;
            Matrix3D aligned;
            // A face that can't connect costs only this question and leaves `snaps` as it was.
            if (plate->CanConnect(*face))
                snaps = ConnectionField::Connects(
                    plate->SnapAlongRay(here, *face, held, {eye, view}, 10000, distanceSquared, aligned));
            Bench::Keep(aligned);
        }
    };
    const double snapMs = Bench::TimeMs(snap);
    if (!snaps)
        throw std::runtime_error("the brick doesn't snap");
    return snapMs * 1000;
}

FIGURE("One snap of a 2 x 4 brick onto a 32 x 32 ground plate under the pointer", AtMost(20, "us")) {
    return MeasureSnapUs(0);
}

FIGURE("One snap of a 2 x 4 brick that is held askew onto the same plate", AtMost(20, "us")) {
    return MeasureSnapUs(33);
}
}
