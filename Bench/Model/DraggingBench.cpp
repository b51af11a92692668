/*
 * Measures the two costs of dragging in the model itself, without tools or a view. Drag carries a
 * scene of bricks over a castle and looks for a place to connect at each move; TimeMoves leads it
 * along a fixed path and takes the 99th percentile. The last figure pulls the hook of a crane
 * along a curve and times the solver's steps. Both stop with an error where the drag would have
 * nothing to work on.
 */
#include "Foundation/Plane.h"
#include "Model/ClickPullSolverCallback.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <vector>

namespace PLOQ {
namespace {
// Drags bricks across the view of a model as the placing tool does it: the bricks stay below the pointer, at the depth
// where they last were, and snap to what the pointer shows.
class Drag {
public:
    Drag(Scene& newTarget, Scene& carried, const Vector3& newEye) : target(newTarget), eye(newEye) {
        const BoundingBox box = carried.GetBoundingBox(Element::Bounds::Exact);
        // The middle of the underside, the point by which the bricks hang on the pointer.
        grab = {box.Center().x, box.minimum.y, box.Center().z};
        // Paired with EndPlacement in the destructor. The target is held by reference and must
        // outlive the drag, and a copied Drag would end the placement twice.
        target.BeginPlacement(carried);
    }
    ~Drag() { target.EndPlacement(); }

    // Whether the bricks connect there.
    bool MoveTo(const Vector3& pointed) {
        Vector3 direction = pointed - eye;
        direction.Normalize();
        // Given a value beforehand, for a ray that doesn't meet the ground plane.
        Vector3 ground = pointed;
        IntersectRayPlane({eye, direction}, Plane({0, 1, 0}, {0, 0, 0}), ground);
        Placement placement;
        bool isFallback;
        // First tries along the ray, starting from the depth of the last move, or from the ground
        // if there is none.
        bool connects =
            target.SnapAlongRay({}, {eye, direction}, PlaceGrabAt(depth != 0 ? eye + direction * depth : ground),
                                MaxReach * MaxReach, placement, isFallback);
        // A fallback counts as not connected, but its place still sets the depth for the next
        // move.
        if (connects || isFallback) {
            depth = Vector3::Distance(eye, placement.transform.TransformPoint(grab));
            return connects;
        }
        // Nothing was found along the ray, so the old depth is dropped, and the next move starts
        // from the ground again.
        depth = 0;
        connects = target.SnapNear(PlaceGrabAt(ground), 0.25f, placement);
        return connects && !placement.connections.IsEmpty();
    }

private:
    static constexpr float MaxReach = 1000;

    // A pure shift that brings the grabbed point to the place: with grab at (2, 0, 1) and place at
    // (10, 0, 5), the position is (8, 0, 4).
    Matrix3D PlaceGrabAt(const Vector3& place) const {
        Matrix3D transform;
        transform.SetPosition(place - grab);
        return transform;
    }

    Scene& target;
    Vector3 eye, grab;
    // Distance from the eye to the grabbed point where the bricks were last placed; 0 means that
    // there is none.
    float depth = 0;
};
}

// Milliseconds that all but one of a hundred moves stay below.
static double TimeMoves(unsigned carriedCount) {
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    const RefPointer<Scene> target = MakeScene(*MakeCastle(10000), *brickConnect, true);
    const RefPointer<Scene> carried = MakeScene(*MakeWall(carriedCount), *brickConnect);
    const BoundingBox box = target->GetBoundingBox(Element::Bounds::Exact);
    // Looks from outside the castle, above its top. Declared after both scenes, so it is destroyed
    // before them and can still end the placement.
    Drag drag(*target, *carried, {box.minimum.x - 20, box.maximum.y + 30, box.minimum.z - 40});

    constexpr int moveCount = 1000;
    std::vector<double> times;
    int connected = 0;
    // The sine takes about 126 moves for one sweep to and fro, so nearly eight sweeps fit in while
    // the pointer crosses the castle once.
    for (int i = 0; i < moveCount; ++i) {
        // To and fro, and from the near side to the far one.
        const float across = 0.5f + 0.5f * Sin(0.05f * i), along = static_cast<float>(i) / moveCount;
        const Vector3 pointed(box.minimum.x + across * box.SizeX(), 0.3f * box.maximum.y,
                              box.minimum.z + along * box.SizeZ());
        const auto start = std::chrono::steady_clock::now();
        connected += drag.MoveTo(pointed);
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    // Moves that find no place would measure the wrong thing, so at least 100 of the 1,000 must
    // connect.
    if (connected < moveCount / 10)
        throw std::runtime_error("the bricks hardly connect anywhere");
    // Puts in place only the value at index 990, with the nine slowest after it. That is enough
    // here and saves a full sort.
    std::nth_element(times.begin(), times.begin() + moveCount * 99 / 100, times.end());
    return times[moveCount * 99 / 100];
}

FIGURE("One move of the mouse with a brick over a castle of 10,000 bricks", AtMost(2, "ms")) {
    return TimeMoves(1);
}

FIGURE("One move of the mouse with 100 bricks over the same castle", AtMost(10, "ms")) {
    return TimeMoves(100);
}

// All but one of a hundred steps stay below this, or the hook jerks.
FIGURE("One step while the hook of the sample crane is pulled about by its rope", AtMost(12, "ms")) {
    const RefPointer<StorageScene2> model = LoadSampleModel("Crane");
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    const RefPointer<Scene> scene = MakeScene(*model, *brickConnect);

    constexpr unsigned hookDesign = 3705;
    const auto& elements = scene->GetPrimitiveElements();
    const auto hook = std::find_if(elements.begin(), elements.end(), [](const RefPointer<PrimitiveElement>& element) {
        return element->GetPrimitive().designID == hookDesign;
    });
    if (hook == elements.end())
        throw std::runtime_error("the crane has no hook");
    RigidElement& body = *(*hook)->GetRigidElement();
    // All rigid elements of the hinged group that the hook belongs to, the hook's own included.
    BasicArray<RigidElement*> moved;
    for (const RefPointer<RigidElement>& other : body.GetHingedElement()->GetRigidElements())
        moved.PushBack(other.Get());

    const Vector3 start = (*hook)->GetWorldTransform().GetPosition(), eye = start + Vector3(5, 10, 30);
    const auto lookAt = [&](const Vector3& point) {
        Vector3 direction = point - eye;
        direction.Normalize();
        return direction;
    };
    const RefPointer<ClickPullSolverCallback> pull = scene->CreateClickPullSolverCallback();
    // The ray through the hook's own position is the starting point, which agrees with the first
    // Update, where the offset is 0.
    if (!pull->AddAnchor(body, {}, body.GetTransform(), moved, {eye, lookAt(start)}, start))
        throw std::runtime_error("the hook can't be pulled");
    constexpr int stepCount = 300;
    std::vector<double> times;
    for (int i = 0; i < stepCount; ++i) {
        const float turn = 0.05f * i;
        // The target runs round an ellipse that begins at the start: at a turn of half pi it is 3
        // aside and 1.5 up, at pi it is 3 straight up. Moving it isn't part of the measured time.
        pull->Update({eye, lookAt(start + Vector3(3 * Sin(turn), 1.5f - 1.5f * Cos(turn), 0))});
        const auto before = std::chrono::steady_clock::now();
        // Advances the solver by a sixtieth of a second, about 16.7 ms, so the limit of 12 ms
        // keeps a step shorter than the time it stands for.
        scene->StepSolver(1 / 60.0f);
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - before).count());
    }
    std::nth_element(times.begin(), times.begin() + stepCount * 99 / 100, times.end());
    return times[stepCount * 99 / 100];
}
}
