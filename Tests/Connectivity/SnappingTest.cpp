/*
 * Throws random pairs of connection fields near each other, snaps one to the other and tests the
 * resulting pose from both sides. The snap goes by distance or along a view ray, and the pose it
 * returns is handed straight to TestConnection, with the allocation count read before and after
 * these calls. A second test tilts matching fields by small angles and expects the untilted pose
 * back. All random draws come from one engine with a fixed seed, so adding or moving a draw
 * changes every round after it.
 */
#include "Connectivity/ConnectionFieldAxle.h"
#include "Connectivity/ConnectionFieldBall.h"
#include "Connectivity/ConnectionFieldFixed.h"
#include "Connectivity/ConnectionFieldHinge.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Connectivity/ConnectionFieldRail.h"
#include "Connectivity/ConnectionFieldSlider.h"
#include "Connectivity/LineConnectionRules.h"
#include "Placing.h"
#include "Support/Allocations.h"
#include <random>

namespace PLOQ {
using Field = ConnectionField;

class Random {
public:
    int Below(int count) { return static_cast<int>(engine() % static_cast<unsigned>(count)); }
    bool Flip() { return Below(2) != 0; }
    // Both ends can come up, in steps of a ten-thousandth of the range: Between(-1, 1) with 5000
    // drawn gives 0.
    float Between(float low, float high) { return low + (high - low) * static_cast<float>(Below(10001)) / 10000; }
    Matrix3D Place(float reach) {
        // Z is at least 0.1, so the axis can't have zero length.
        const Vector3 axis(Between(-1, 1), Between(-1, 1), Between(0.1f, 1));
        return Turned(axis, Between(0, 360),
                      At(Between(-reach, reach), Between(-reach, reach), Between(-reach, reach)));
    }

private:
    std::mt19937 engine{1};
};

static RefPointer<Field> MakeField(Random& random, int type, int subtype) {
    const Matrix3D here;
    // Lengths go from 0 to 29 * 0.08 = 2.32, so lines without any length are tried too.
    const LineSettings line = {random.Below(30) * 0.08f, random.Flip(), random.Flip()};
    const int oddKinds[] = {3, 5}, evenKinds[] = {10, 12, 14, 16, 18, 20};
    switch (type) {
    case Field::Planar:
        // The parity of the subtype picks the list of kinds, and both sizes are even numbers from
        // 2 to 16.
        return CreatePlanarConnectionField(here,
                                           subtype % 2 != 0 ? oddKinds[random.Below(2)] : evenKinds[random.Below(6)],
                                           2 + 2 * random.Below(8), 2 + 2 * random.Below(8));
    case Field::Hinge: {
        // The upper limit is drawn from the lower one upwards, so the range is never the wrong way
        // round.
        const float lower = random.Between(-3, 1), upper = random.Between(lower, 3);
        return CreateHingeConnectionField(here, subtype,
                                          {random.Flip(), subtype % 2 == 0, {lower, upper}, {lower, upper}});
    }
    case Field::Axle: return CreateAxleConnectionField(here, subtype, {line, random.Flip(), random.Flip()});
    case Field::Ball: return CreateBallConnectionField(here, subtype);
    case Field::Fixed: return CreateFixedConnectionField(here, subtype, random.Below(2));
    case Field::Rail: return CreateRailConnectionField(here, subtype, line.length);
    default: return CreateSliderConnectionField(here, subtype, line);
    }
}

// Placing tools rely on it: a brick that has snapped on connects where it is, whichever of the two is asked. And they
// snap at each move of the mouse, against everything near, so that it must not allocate.
TEST(Snapping, EndsInAConnection) {
    Random random;
    int snapped[Field::FieldTypeCount] = {}, allocatedBySnaps = 0;
    for (int i = 0; i < 100000; ++i) {
        const int type = i % Field::FieldTypeCount;
        const int subtype = random.Below(AxleSubtypeCount);
        // Flipping the lowest bit pairs 6 with 7 and 7 with 6, so the partner is of the other
        // parity.
        int otherSubtype = subtype ^ 1;
        if (type == Field::Axle) // some have no partner at all
            for (int tries = 0; tries < 50 && !Field::Connects(LineConnectionRules[subtype][otherSubtype]); ++tries)
                otherSubtype = random.Below(AxleSubtypeCount);
        const RefPointer<Field> target = MakeField(random, type, subtype),
                                moving = MakeField(random, type, otherSubtype);
        const Matrix3D world = random.Place(5);
        // Placed relative to the target, at most 2 away on each axis, so that many pairs are
        // within reach of a snap.
        const Matrix3D movingWorld = world * random.Place(2);
        Vector3 eye = random.Place(30).GetPosition(), view = movingWorld.GetPosition() - eye;
        view.Normalize();
        float distanceSquared;
        Matrix3D aligned;
        // Making the fields allocates, so counting starts after it. It ends before the assertion,
        // whose message may allocate as well.
        const int allocatedBefore = GetAllocationCount();
        if (!target->CanConnect(*moving))
            continue;
        const int rule = random.Flip() ? target->SnapNearest(world, *moving, movingWorld, 100, distanceSquared, aligned)
                                       : target->SnapAlongRay(world, *moving, movingWorld, {eye, view}, 10000,
                                                              distanceSquared, aligned);
        const bool snaps = Field::Connects(rule);
        const int test = snaps ? target->TestConnection(world, *moving, aligned, nullptr) : 0;
        // TestConnection takes the placement of the field it is called on first, so the two
        // placements swap along with the fields.
        const int reversed = snaps ? moving->TestConnection(aligned, *target, world, nullptr) : 0;
        allocatedBySnaps += GetAllocationCount() - allocatedBefore;
        if (!snaps)
            continue;
        ++snapped[type];
        ASSERT_TRUE(Field::Connects(test) && Field::Connects(reversed))
            << "type " << type << ", subtypes " << target->GetSubtype() << " and " << moving->GetSubtype()
            << ", number " << i << world << aligned;
    }
    EXPECT_EQ(allocatedBySnaps, 0);
    // Rounds without a snap are skipped, so a type that hardly ever snaps would otherwise pass
    // untested.
    for (const int count : snapped)
        EXPECT_GT(count, 100);
}

// What is held a little askew comes to rest straight: on a long brick, a degree is more than the knobs forgive.
TEST(Snapping, StraightensSmallAngles) {
    const Matrix3D here;
    const AxleSettings line = {{.length = 0.8f}};
    const struct {
        const char* name;
        RefPointer<Field> target, moving;
        Vector3 axis;
    } cases[] = {
        {"brick", CreatePlanarConnectionField(here, 3, 4, 4), CreatePlanarConnectionField(here, 12, 4, 4), {1, 2, 3}},
        {"axle", CreateAxleConnectionField(here, 7, line), CreateAxleConnectionField(here, 6, line), AlongX},
        {"cross axle", CreateAxleConnectionField(here, 5, line), CreateAxleConnectionField(here, 4, line), {1, 2, 3}},
        {"hinge", CreateHingeConnectionField(here, 2, {}), CreateHingeConnectionField(here, 3, {}), AlongX},
        {"fixed", CreateFixedConnectionField(here, 2, 1), CreateFixedConnectionField(here, 3, 1), AlongX},
    };
    for (const auto& c : cases)
        for (const float degrees : {0.01f, 0.2f, 2.0f}) {
            // The target stays at the origin and the moving field is turned about that same point,
            // so a straight result equals the identity.
            const Snap snap = SnapNearest(*c.target, here, *c.moving, Turned(c.axis, degrees));
            ASSERT_TRUE(Field::Connects(snap.rule)) << c.name;
            // The tolerance is the same for all three angles: what is left over may not grow with
            // the tilt.
            EXPECT_TRUE(IsNear(snap.aligned, here, 0.00002f)) << c.name << " held at " << degrees << " degrees";
        }
}
}
