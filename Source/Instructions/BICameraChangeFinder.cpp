/*
 * Divides bricks, listed in the order they are taken away, into steps with one camera each, and
 * returns the events in building order. Begin draws the whole model from the four upper corners.
 * AddBrick then gathers bricks in an open group for as long as one camera shows enough of each,
 * and has the lower corners drawn once a brick can't be seen well from above. CollectEvents picks
 * the cameras through BICameraGraph. The visibility tests share one table, by serial, of the
 * primitives that still hide others.
 */
#include "Instructions/BICameraChangeFinder.h"
#include "Instructions/BIProgress.h"
#include "Model/PrimitiveElement.h"
#include "Physics/PhysicsGeometry.h"
#include "Render/Camera.h"
#include <cassert>

namespace PLOQ {
static constexpr unsigned CornerCount = 8;

// Indices 0 to 3 go around the top and 4 to 7 around the bottom: 5 gives (1, -1, -1). DrawViews
// relies on the top coming first, and VisitBox takes its corners from the same eight. The length
// is not 1.
Vector3 GetCornerDirection(unsigned index) {
    constexpr float xs[] = {1, 1, -1, -1}, zs[] = {1, -1, -1, 1};
    return {xs[index % 4], index % CornerCount < 4 ? 1.0f : -1.0f, zs[index % 4]};
}

namespace {
// What can collide stands in for the look of the bricks.
class ShapeCollector : public PrimitiveElement::CollisionVolumeVisitor {
public:
    BasicArray<BIOcclusionView::Box> Collect(const BIBrick& primitive) {
        for (const PrimitiveElement* element : primitive.GetElements())
            element->VisitCollisionVolumes(element->GetWorldTransform(), *this);
        // Hands over the boxes of this primitive and leaves the list empty for the next, while the
        // outline keeps growing over all of them.
        return std::exchange(boxes, {});
    }

    // What a camera must take in to see all that has been collected.
    BasicArray<Sphere> outline;

private:
    static constexpr float RoundMargin = 0.025f;

    void VisitCapsule(const PhysicsGeometryCapsule& capsule, const Matrix3D& world) override {
        const float length = capsule.GetLength(), radius = capsule.GetRadius();
        Matrix3D middle = world;
        // The capsule runs from its origin along x, so its box moves by half the length. The box
        // is thinner than the capsule: length 4 and radius 1 give 4 by 1 by 1.
        middle.SetPosition(world.TransformPoint({length / 2, 0, 0}));
        boxes.PushBack({middle, Vector3(length, radius, radius) / 2});
        for (const float end : {0.0f, length})
            outline.PushBack({world.TransformPoint({end, 0, 0}), radius + RoundMargin});
    }

    void VisitBox(const PhysicsGeometryBox& box, const Matrix3D& world) override {
        const Vector3 half = box.GetHalfExtents();
        boxes.PushBack({world, half});
        for (unsigned i = 0; i < CornerCount; ++i) {
            Vector3 corner = GetCornerDirection(i);
            corner.ScaleEach(half.x, half.y, half.z);
            outline.PushBack({world.TransformPoint(corner), 0});
        }
    }

    void VisitSphere(const PhysicsGeometrySphere& sphere, const Matrix3D& world) override {
        // The cube around the sphere, so it covers somewhat more than the sphere does.
        boxes.PushBack({world, Vector3().AddScalar(sphere.GetRadius())});
        outline.PushBack({world.GetPosition(), sphere.GetRadius() + RoundMargin});
    }

    BasicArray<BIOcclusionView::Box> boxes;
};

// Looks at a model from one direction, with some room around it.
struct FittedCamera {
    FittedCamera(Vector3 direction, const Vector3& center, const BasicArray<Sphere>& outline, Vector2 size) {
        constexpr float focalLengthMm = 80, room = 1.33f, leastDistance = 50;
        const Vector3 up(0, 1, 0);
        // Put this way round, the test also catches a size that is not a number.
        if (!(size.x > 0 && size.y > 0))
            size = {4, 3};
        Camera camera(0.9f, 2500, focalLengthMm, MaxFloat, Camera::Mode::Orbit);
        camera.LookAt(direction, {}, up);
        camera.ZoomToFit(center, outline, size.x, size.y);
        const Vector3 target = camera.GetTarget();
        // A fitted distance of 60 becomes 79.8. One of 30 would become 39.9 and is raised to 50.
        distance = Max(Vector3::Distance(camera.GetPosition(), target) * room, leastDistance);
        direction.SetLength(distance);
        view.SetLookAt(target + direction, target, up);
        fieldOfViewX = camera.GetFieldOfView();
        fieldOfViewY = camera.GetViewportFieldOfView(size.x, size.y);
    }

    // Whether a brick is seen would be chance if it covered one pixel or none, so no pixel is wider than a knob.
    unsigned GetResolution(unsigned least) const {
        constexpr float widestPixel = 0.8f, greatest = 1024;
        // The width of what is seen at the distance of the target. A side of 200 needs 250 pixels.
        // The upper limit holds for this number only, so a greater `least` still wins.
        const float side = 2 * distance * Tan(Max(fieldOfViewX, fieldOfViewY) / 2);
        return std::max(least, static_cast<unsigned>(Min(side / widestPixel, greatest)));
    }

    RefPointer<StorageScene2::Camera> Store() const {
        const RefPointer<StorageScene2::Camera> stored(new StorageScene2::Camera);
        // The inversion stays outside the assertion, since a build with NDEBUG drops whatever an
        // assertion contains.
        [[maybe_unused]] const bool hasInverse = stored->transformation.Invert(view);
        assert(hasInverse);
        stored->distance = distance;
        return stored;
    }

    Matrix3D view;
    float distance, fieldOfViewX, fieldOfViewY;
};
}

BIEventList BICameraChangeFinder::FindEvents(const BasicArray<BIBrick*>& removed, const Settings& settings,
                                             const BIProgress& progress) {
    BIPrimitiveSet primitives;
    for (const BIBrick* brick : removed)
        brick->CollectPrimitives(primitives);
    BICameraChangeFinder finder(settings, progress);
    // Begin reads the last primitive, so an empty set must be caught before it. Cancelling here or
    // in the loop gives no events at all rather than some of them.
    if (primitives.IsEmpty() || !finder.Begin(primitives))
        return {};
    for (BIBrick* brick : removed)
        if (progress.IsCancelled() || !finder.AddBrick(*brick))
            return {};
    return finder.CollectEvents();
}

bool BICameraChangeFinder::Begin(const BIPrimitiveSet& primitives) {
    // The set is in serial order, so its last member has the greatest serial: {3, 7} needs 8
    // places.
    hides.resize((*primitives.rbegin())->GetSerial() + 1);
    ShapeCollector collector;
    for (const BIBrickPrimitive* primitive : primitives) {
        if (progress.IsCancelled())
            return false;
        shapes.PushBack({primitive, collector.Collect(*primitive)});
        whole.Expand(primitive->GetBoundingBox());
        SetHiding(*primitive, true);
    }
    outline = std::move(collector.outline);
    return DrawViews(camerasAbove);
}

bool BICameraChangeFinder::DrawViews(Cameras& cameras) {
    // Does nothing when these cameras are already drawn, so AddBrick may ask for the lower ones
    // repeatedly. The direction follows from the number of views so far, which is why the upper
    // four have to come first.
    while (cameras.Size() < CornerCount / 2) {
        const Vector3 direction = GetCornerDirection(views.Size());
        const FittedCamera camera(direction, whole.Center(), outline, settings.viewSize);
        // The number is the index of the camera in both storedCameras and views, so the two must
        // grow together.
        cameras.PushBack({views.Size(), direction.y >= 0});
        storedCameras.PushBack(camera.Store());
        views.PushBack(
            {camera.view, camera.fieldOfViewX, camera.fieldOfViewY, camera.GetResolution(settings.resolution)});
        for (const auto& [primitive, boxes] : shapes) {
            if (progress.IsCancelled())
                return false;
            views.Back().Draw(*primitive, boxes);
        }
    }
    return true;
}

bool BICameraChangeFinder::AddBrick(BIBrick& brick) {
    // During the tests the brick itself doesn't count as hiding anything. The rest of the open
    // group still does, because all bricks of a step are in place once it is built.
    SetHiding(brick, false);
    // Only cameras that suit the whole group so far are tried, so the choice narrows: with 0, 1
    // and 2 left, a brick seen by 1 but not by 0 or 2 leaves 1.
    Cameras showing = FindShowing(brick, open.cameras);
    if (showing.IsEmpty()) {
        // Closing the old group first stops its bricks from hiding, so the next test sees only
        // what remains.
        CloseGroup();
        showing = FindShowing(brick, camerasAbove);
    }
    if (showing.IsEmpty()) {
        if (!DrawViews(camerasBelow))
            return false;
        showing = FindShowing(brick, camerasBelow);
    }
    const bool isHidden = showing.IsEmpty();
    // When no view shows enough of the brick, it gets the best there is. The open group is empty
    // by then, and is closed at once below so that no other brick joins it.
    open.cameras = isHidden ? Cameras{FindBest(brick)} : showing;
    open.bricks.PushBack(&brick);
    SetHiding(brick, true);
    if (isHidden || open.bricks.Size() >= settings.maximumStepSize)
        CloseGroup();
    return true;
}

BIEventList BICameraChangeFinder::CollectEvents() {
    CloseGroup();
    BICameraGraph graph;
    for (const Group& group : closed)
        graph.AddLayer(group.cameras);
    const BasicArray<unsigned> path = graph.FindPath();

    BIEventList events;
    for (unsigned i = 0; i < closed.Size(); ++i) {
        for (BIBrick* brick : closed[i].bricks)
            events.PushBack(BIEvent::Brick(*brick));
        // The path has one camera number for each group, in the order in which the layers were
        // added.
        events.PushBack(BIEvent::Step(storedCameras[path[i]].Get()));
    }
    // Groups {A, B} and {C} give A, B, step 1, C, step 2, which turns into step 2, C, step 1, B,
    // A. What was taken away last is built first, and each step comes ahead of its bricks.
    std::ranges::reverse(events);
    return events;
}

BICameraChangeFinder::Cameras BICameraChangeFinder::FindShowing(const BIBrick& brick, const Cameras& among) const {
    Cameras showing;
    for (const BICameraGraph::Camera& camera : among)
        if (views[camera.number].GetVisibleFraction(brick, hides) >= settings.visibilityThreshold)
            showing.PushBack(camera);
    return showing;
}

BICameraGraph::Camera BICameraChangeFinder::FindBest(const BIBrick& brick) const {
    unsigned best = 0;
    float greatest = views[0].GetVisibleFraction(brick, hides);
    for (unsigned number = 1; number < views.Size(); ++number) {
        // The first of equals wins. Upper views have the lower numbers, so a tie between above and
        // below goes to the upper one.
        if (const float fraction = views[number].GetVisibleFraction(brick, hides); fraction > greatest) {
            best = number;
            greatest = fraction;
        }
    }
    return {best, best < camerasAbove.Size()};
}

void BICameraChangeFinder::SetHiding(const BIBrick& brick, bool isHiding) {
    for (const BIBrickPrimitive* primitive : brick.GetPrimitives())
        hides[primitive->GetSerial()] = isHiding;
}

void BICameraChangeFinder::CloseGroup() {
    // AddBrick and CollectEvents also call this with nothing gathered, which must not make a step
    // without bricks.
    if (open.bricks.IsEmpty())
        return;
    // From here on these bricks are gone, and those behind them can be seen.
    for (const BIBrick* brick : open.bricks)
        SetHiding(*brick, false);
    // The new group starts without cameras, which sends the next brick on to the upper ones.
    closed.PushBack(std::exchange(open, {}));
}
}
