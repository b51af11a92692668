/*
 * Measures the test for whether bricks can be inserted, once for a single brick in a gap and once
 * for a batch of 10,000 against Bullet. Both lay their bricks out by the same numbering of places.
 * The answers are checked as well as timed: the gap must be free and its neighbour taken, and the
 * batch must find as many colliding bricks as Bullet does, or the figure throws.
 */
#include "HollowBricks.h"
#include "Support/Figure.h"
#include <btBulletCollisionCommon.h>
#include <memory>
#include <stdexcept>
#include <vector>

namespace PLOQ {
// Bricks side by side and on each other, in layers of 20 x 10, seen from the middle of the first layer.
static Vector3 GetPlace(int index) {
    // Index 110 is x = 0, y = 0, z = 0. A brick is 1.58 wide and 3.18 long, so 0.02 stays free
    // between neighbours.
    return {1.6f * (index % 20 - 10), 0.96f * (index / 200), 3.2f * (index / 20 % 10 - 5)};
}

// Microseconds for asking whether a brick fits into the only gap of a model.
static double TimeGap(int count) {
    Bricks bricks;
    const RefPointer<PhysicsRigidElement> model = bricks.physics->CreateRigidElement();
    // The middle place of a layer halfway up: 10,000 bricks give 25 * 200 + 110 = 5110, and 1,000
    // give 510.
    const int gap = count / 400 * 200 + 110;
    bricks.scene->BeginUpdate();
    bricks.scene->AddRigidElement(model.Get(), Matrix3D::Identity());
    // Runs up to and including count, because one place is left out.
    for (int i = 0; i <= count; ++i)
        if (i != gap) {
            bricks.elements.push_back(bricks.Make());
            model->AddPrimitiveElement(bricks.elements.back().Get(), At(GetPlace(i)));
        }
    bricks.scene->EndUpdate();

    const RefPointer<PhysicsPrimitiveElement> brick = bricks.Make();
    PhysicsPrimitiveElement* tested = brick.Get();
    const Matrix3D place = At(GetPlace(gap)), taken = At(GetPlace(gap + 1));
    const Matrix3D *transform = &place, *other = &taken;
    // The test takes arrays of pointers, so for a single brick the addresses of the two pointers
    // serve as arrays of one.
    if (!bricks.scene->TestInsertPrimitiveElements(1, &tested, &transform, nullptr, nullptr) ||
        bricks.scene->TestInsertPrimitiveElements(1, &tested, &other, nullptr, nullptr))
        throw std::runtime_error("a wrong answer");
    return 1000 * Bench::TimeMs([&] {
               Bench::Keep(bricks.scene->TestInsertPrimitiveElements(1, &tested, &transform, nullptr, nullptr));
           });
}

FIGURE("A 2 x 4 brick into a gap among 10,000 bricks", AtMost(50, "us")) {
    return TimeGap(10000);
}

FIGURE("The same, compared with a gap among 1,000 bricks", AtMost(2)) {
    return TimeGap(10000) / TimeGap(1000);
}

// Every hundredth brick stands a little too far to one side.
static std::vector<Matrix3D> GetCrookedModel() {
    std::vector<Matrix3D> places;
    // Moves 100 bricks, the first at index 37, by 0.1 in x. Only 0.02 is free there, so each runs
    // 0.08 into the next brick of its row.
    for (int i = 0; i < 10000; ++i)
        places.push_back(At(GetPlace(i) + Vector3(i % 100 == 37 ? 0.1f : 0, 0, 0)));
    return places;
}

// Counts bricks, not contacts, by noticing when the tested element changes. That needs the
// contacts of one brick to come one after another, and a new judge for each pass. Ignored is the
// answer to every contact, so none is refused here.
struct CountingJudge : PhysicsCollisionCallback {
    const PhysicsPrimitiveElement* last = nullptr;
    int collidingBricks = 0;
    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier&) override {
        collidingBricks += tested.element != last;
        last = tested.element;
        return Ignored;
    }
};

struct BulletJudge : btCollisionWorld::ContactResultCallback {
    bool collides = false;
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                             const btCollisionObjectWrapper*, int, int) override {
        // Both boxes were made 0.007 larger on every side, so Bullet's distance is 0.014 too
        // small. Bricks 0.02 apart show 0.006, and only below -0.014 do the true boxes overlap.
        collides = collides || point.getDistance() < -0.014f;
        return 0;
    }
};

// Tests each brick against those already in the world and only then adds it, colliding or not. A
// pair therefore counts once, for the later brick: the one moved at 37 is found when 38 is tested.
static int CountWithBullet(const std::vector<Matrix3D>& places, btCompoundShape& brick) {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btCollisionWorld world(&dispatcher, &broadphase, &configuration);
    std::vector<std::unique_ptr<btCollisionObject>> objects;
    int colliding = 0;
    for (const Matrix3D& place : places) {
        objects.push_back(std::make_unique<btCollisionObject>());
        btCollisionObject& object = *objects.back();
        object.setCollisionShape(&brick);
        const Vector3 position = place.GetPosition();
        object.getWorldTransform().setOrigin(btVector3(position.x, position.y, position.z));
        BulletJudge judge;
        world.contactTest(&object, judge);
        colliding += judge.collides;
        world.addCollisionObject(&object);
    }
    // The objects are destroyed before the world, which would otherwise still reach for them in
    // its destructor.
    for (const auto& object : objects)
        world.removeCollisionObject(object.get());
    return colliding;
}

FIGURE("Inserting 10,000 bricks in one batch, faster than Bullet's contactTest", AtLeast(3)) {
    Bricks bricks;
    const std::vector<Matrix3D> places = GetCrookedModel();
    std::vector<PhysicsPrimitiveElement*> elements;
    std::vector<const Matrix3D*> transforms;
    for (const Matrix3D& place : places) {
        bricks.elements.push_back(bricks.Make());
        elements.push_back(bricks.elements.back().Get());
        // Points into the list of places, which must not grow or go away while the transforms are
        // in use.
        transforms.push_back(&place);
    }

    // A compound shape doesn't own its children. These are declared first, so they outlive it.
    std::vector<std::unique_ptr<btBoxShape>> shapes;
    btCompoundShape brick;
    for (const Box& box : GetBrickBoxes()) {
        const Vector3& half = box.halfExtents;
        shapes.push_back(std::make_unique<btBoxShape>(btVector3(half.x + 0.007, half.y + 0.007, half.z + 0.007)));
        brick.addChildShape(
            btTransform(btMatrix3x3::getIdentity(), btVector3(box.position.x, box.position.y, box.position.z)),
            shapes.back().get());
    }
    int ours = 0, bullets = 0;
    const double ratio = Bench::TimeRatio(
        [&] {
            CountingJudge judge;
            bricks.scene->TestInsertPrimitiveElements(10000, elements.data(), transforms.data(), &judge, nullptr);
            ours = judge.collidingBricks;
        },
        [&] { bullets = CountWithBullet(places, brick); }, 3);
    // Equal counts of zero would prove nothing, as the moved bricks have to be found.
    if (ours != bullets || ours == 0)
        throw std::runtime_error("other answers than Bullet's: " + std::to_string(ours) + " and " +
                                 std::to_string(bullets));
    // The ratio is our time over Bullet's, so its inverse says how many times faster ours is.
    return 1 / ratio;
}
}
