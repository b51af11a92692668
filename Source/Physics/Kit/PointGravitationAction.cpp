/*
 * Pulls with a force proportional to the distance, which stops growing at 3.
 */
#include "Physics/Kit/PointGravitationAction.h"

namespace PLOQ {
void PointGravitationAction::Apply(btScalar) {
    const btVector3 point = body.GetTransform()(localPoint), way = target - point;
    const btScalar distance = way.length();
    // Dividing by a distance of zero would give NaN.
    if (distance > 1e-14)
        body.AddForceAt(way * (3 * btMin(distance, 3.0) / distance * load * strength), point);
}
}
