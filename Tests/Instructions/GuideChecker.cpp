/*
 * Follows a stored guide step by step and notes what a person building by it would run into. The
 * scene supplies the finished places, joints and collision boxes; the guide supplies the order.
 * Each level of steps is built by itself, from nothing and on its own ground, and what a substep
 * makes is then placed one level up as if it were one brick. Placing looks at the joints with what
 * is already built, and then searches for a straight way out of the finished place, which is the
 * way in taken backwards. Findings go straight into the report during the walk; missing elements
 * are found after it.
 */
#include "GuideChecker.h"
#include "Connectivity/ConnectionFieldAxle.h"
#include "Instructions/BIStorage.h"
#include "Instructions/GuideDesigns.h"
#include "Model/Brick.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include <algorithm>
#include <map>
#include <set>

namespace PLOQ {
namespace {
using Event = BIStorage::Event;
using Elements = std::vector<const PrimitiveElement*>;
using Built = std::set<const PrimitiveElement*>;

// A box turned in any direction. The three half edges carry both its directions and its sizes.
struct Block {
    Vector3 center, halves[3]; // from the middle to three faces

    // How far the box extends from its center along the axis, which must have length 1. With
    // halves (2,0,0), (0,1,0) and (0,0,1), the axis (0.6, 0.8, 0) gives 1.2 + 0.8 = 2.
    float GetReach(const Vector3& axis) const {
        float reach = 0;
        for (const Vector3& half : halves)
            reach += Abs(Vector3::Dot(half, axis));
        return reach;
    }
};

// Two blocks meet when they overlap on every axis that could part them. On each axis that is one stretch of the way.
bool HitsOnTheWay(const Block& moving, const Vector3& way, const Block& standing) {
    // Taken off the reach, so that blocks which merely touch or overlap by less than this do not
    // count as a hit.
    constexpr float touching = 0.05f;
    // The part of the way, from 0 at its start to 1 at its end, on which no axis tried so far
    // parts the blocks. Each axis can only narrow it.
    float first = 0, last = 1;
    const auto overlapsOn = [&](Vector3 axis) {
        // The cross product of parallel edges is almost zero and gives no axis to test, so it must
        // not part the blocks.
        if (axis.LengthSquared() < 1e-10f)
            return true;
        axis.Normalize();
        const float reach = moving.GetReach(axis) + standing.GetReach(axis) - touching;
        const float gap = Vector3::Dot(standing.center - moving.center, axis), speed = Vector3::Dot(way, axis);
        // Without movement along this axis the gap stays as it is, and dividing by the speed would
        // fail.
        if (Abs(speed) < 1e-4f)
            return Abs(gap) < reach;
        // With reach 2, gap 5 and speed 10 the blocks overlap from 0.3 to 0.7 of the way. A
        // negative speed swaps the two ends.
        first = Max(first, (speed > 0 ? gap - reach : gap + reach) / speed);
        last = Min(last, (speed > 0 ? gap + reach : gap - reach) / speed);
        return first < last;
    };
    for (unsigned i = 0; i < 3; ++i)
        if (!overlapsOn(moving.halves[i]) || !overlapsOn(standing.halves[i]))
            return false;
    // Boxes can also pass each other edge to edge, which the directions of their faces alone do
    // not show.
    for (const Vector3& own : moving.halves)
        for (const Vector3& other : standing.halves)
            if (!overlapsOn(Vector3::Cross(own, other)))
                return false;
    return true;
}

class Builder {
public:
    Builder(const Scene& scene, GuideReport& newReport) : report(newReport) {
        BoundingBox whole = BoundingBox::Empty();
        for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements()) {
            const BoundingBox box = BoundingBox::Transform(element->GetBone().bounds, element->GetWorldTransform());
            whole.Expand(box);
            bottoms[element.Get()] = box.minimum.y;
            for (const Primitive::CollisionVolume& volume : element->GetBone().collisionVolumes) {
                // Volumes of other kinds are left out, so an element without boxes blocks nothing.
                if (volume.kind != Primitive::CollisionVolume::Box)
                    continue;
                const Matrix3D place = element->GetWorldTransform() * volume.transform;
                blocks[element.Get()].push_back(
                    {place.GetPosition(),
                     {place.GetAxisX() * volume.sizes[0], place.GetAxisY() * volume.sizes[1],
                      place.GetAxisZ() * volume.sizes[2]}});
            }
        }
        // From corner to corner of the box around the whole scene: a move of this length takes a
        // brick out of it in any direction.
        wayOutLength = whole.Size().Length();
    }

    // Answers what these steps make.
    Elements Build(const BIStorage::Events& steps) {
        // Starts empty on each level, so a substep is checked only against its own bricks, while
        // "used" goes through all levels.
        Built built;
        Elements all;
        Vector3 view;
        const float ground = FindBottom(steps);
        for (const Event& step : steps) {
            if (step.kind == Event::Kind::Camera) {
                // A view of zero means that this level had no camera yet, so its first one is no
                // turn. Only the direction counts, not the position.
                const Vector3 before = std::exchange(view, step.camera->transformation.GetAxisZ());
                report.cameraTurns += !before.IsNearZero() && !before.AlmostEqual(view, 0.01f);
                continue;
            }
            // This builds a substep completely before its own step is counted. After one plain
            // step, a substep of two steps takes the numbers 2 and 3, and adding it is step 4.
            const std::vector<Elements> bricks = GetBricks(step);
            // A substep is added in a step of its own, but not to nothing: nobody would see that.
            report.stepCount += step.children.Front().kind == Event::Kind::Part || !built.empty();
            report.largestStep = std::max<unsigned>(report.largestStep, bricks.size());
            for (const Elements& brick : bricks) {
                Place(brick, built, ground);
                all.insert(all.end(), brick.begin(), brick.end());
            }
            // The z axis of a camera points back towards the viewer, so a negative y is a view
            // from below. Plates from earlier steps count as well.
            if (view.y < 0 && std::ranges::any_of(all, IsGroundPlate))
                report.seenFromUnderGround.push_back(report.stepCount);
        }
        return all;
    }

    // Elements from all levels. It finds those that are repeated during the walk, and those that
    // are missing after it.
    Built used;

private:
    // Of all that is put together on this level, with its substeps.
    float FindBottom(const BIStorage::Events& records) const {
        // Stays at MaxFloat when there are no elements, so that Min takes the first real height.
        float bottom = MaxFloat;
        for (const Event& record : records) {
            for (const RefPointer<PrimitiveElement>& element : record.elements)
                bottom = Min(bottom, bottoms.at(element.Get()));
            bottom = Min(bottom, FindBottom(record.children));
        }
        return bottom;
    }

    // A finished substep is named by the first element that was put into it.
    static unsigned GetDesign(const Elements& brick) { return brick.front()->GetPrimitive().designID; }
    static bool IsGroundPlate(const PrimitiveElement* element) { return element->GetPrimitive().designID / 100 == 19; }

    std::vector<Elements> GetBricks(const Event& step) {
        // The first child decides for all: a step holds either parts or further steps. The
        // elements of a substep were already entered in "used" when its own parts were read, so
        // they are not entered again here.
        if (step.children.Front().kind != Event::Kind::Part) {
            ++report.substepCount;
            return {Build(step.children)};
        }
        std::vector<Elements> bricks;
        const Brick* previous = nullptr;
        for (const Event& part : step.children) {
            const Brick* brick = part.elements.Front()->GetPart()->GetBrick();
            // Neighboring parts of one brick are placed together, but split assemblies part by
            // part. The null at the start makes the first part open a list, which bricks.back()
            // needs.
            if (std::exchange(previous, brick) != brick ||
                std::ranges::count(GuideDesigns::SplitAssemblies, brick->GetDesignID()) > 0)
                bricks.emplace_back();
            for (const RefPointer<PrimitiveElement>& element : part.elements) {
                bricks.back().push_back(element.Get());
                if (!used.insert(element.Get()).second)
                    report.repeated.push_back(element->GetPrimitive().designID);
            }
        }
        return bricks;
    }

    // Knobs let go in one direction, axles in two, and joints that snap in any.
    struct Hold {
        Matrix3D frame;
        enum { Up, Along, Any } letsGo;

        // The direction must have length 1. A limit of 0.99 leaves about 8 degrees of play.
        bool Allows(const Vector3& direction) const {
            const float along = Vector3::Dot(direction, frame.GetAxisY());
            return letsGo == Any || (letsGo == Along ? Abs(along) : along) > 0.99f;
        }
        // An element that can only leave downwards is held by something above it.
        bool IsFromAbove() const { return letsGo == Up && frame.GetAxisY().y < -0.99f; }
    };

    static Hold GetHold(const PrimitiveElement& element, const PrimitiveConnection& joint) {
        const auto& pair = joint.GetConnections().Front();
        const ConnectionField& own =
            &PrimitiveElement::FromField(*pair.fieldA) == &element ? *pair.fieldA : *pair.fieldB;
        Matrix3D frame = element.GetWorldTransform() * own.GetTransformation();
        // Half a turn about x reverses the y axis. So on both sides of a joint it points where the
        // element itself has to go to come off.
        if (own.GetFieldType() == ConnectionField::Planar) {
            Matrix3D turn;
            turn.SetRotationAboutX(own.IsOddSide() ? Pi : 0);
            return {frame * turn, Hold::Up};
        }
        const auto isClip = [](const ConnectionField* field) {
            return static_cast<const ConnectionFieldAxle*>(field)->IsGrabbing();
        };
        // The casts in isClip are only reached when the field is an axle, because && stops before
        // them otherwise. One grabbing side is enough to make the joint snap.
        const bool slides = own.GetFieldType() == ConnectionField::Axle && !isClip(pair.fieldA) && !isClip(pair.fieldB);
        return {frame, slides ? Hold::Along : Hold::Any};
    }

    // By way of any others. What is not begins a loose piece.
    static bool IsJoinedInTheEnd(Elements open, const Built& built) {
        // Elements enter the search through this set, so rings of joints do not keep it going
        // forever.
        Built reached;
        while (!open.empty()) {
            const PrimitiveElement* element = open.back();
            open.pop_back();
            if (built.contains(element))
                return true;
            for (const auto& [other, joint] : element->GetConnections())
                if (reached.insert(other).second)
                    open.push_back(other);
        }
        return false;
    }

    void Place(const Elements& brick, Built& built, float ground) {
        // Only joints with what is already built on this level hold the brick; the others come
        // later.
        std::vector<Hold> holds;
        for (const PrimitiveElement* element : brick)
            for (const auto& [other, joint] : element->GetConnections())
                if (built.contains(other))
                    holds.push_back(GetHold(*element, *joint));
        // A wheel does not count as standing, so it is not reported as slipped under, but it needs
        // a joint or it floats.
        const bool standsOnGround = std::ranges::any_of(brick, [&](const PrimitiveElement* element) {
            const bool isWheel = element->GetPrimitive().designID / 100 == 33;
            return bottoms.at(element) < ground + 0.1f && !isWheel;
        });
        if (!standsOnGround && holds.empty() && IsJoinedInTheEnd(brick, built))
            report.floating.push_back(GetDesign(brick));
        if (standsOnGround && std::ranges::any_of(holds, &Hold::IsFromAbove))
            report.slippedUnder.push_back(GetDesign(brick));
        if (!HasWay(brick, holds, built))
            report.forced.push_back(GetDesign(brick));
        // Comes last, or the brick would be held and blocked by itself.
        built.insert(brick.begin(), brick.end());
    }

    bool HasWay(const Elements& brick, const std::vector<Hold>& holds, const Built& built) {
        // What nothing holds is put down from above.
        if (holds.empty())
            return IsFree(brick, {0, wayOutLength, 0}, built);
        // A way must suit all holds at once. A brick between knobs below and a brick above may
        // leave only upwards by one hold and only downwards by the other, so nothing is left and
        // it is forced. The x and z axes matter for joints that let go in any direction.
        for (const Hold& tried : holds)
            for (const Vector3& axis : {tried.frame.GetAxisY(), tried.frame.GetAxisX(), tried.frame.GetAxisZ()})
                for (const Vector3& direction : {axis, -axis})
                    if (std::ranges::all_of(holds, [&](const Hold& hold) { return hold.Allows(direction); }) &&
                        IsFree(brick, direction * wayOutLength, built))
                        return true;
        return false;
    }

    bool IsFree(const Elements& brick, const Vector3& way, const Built& built) {
        // The brackets add an empty list for an element without boxes, which is why this method
        // cannot be const.
        for (const PrimitiveElement* element : brick)
            for (const PrimitiveElement* other : built)
                for (const Block& moving : blocks[element])
                    for (const Block& standing : blocks[other])
                        if (HitsOnTheWay(moving, way, standing))
                            return false;
        return true;
    }

    GuideReport& report;
    float wayOutLength;
    // Both maps are filled once from the finished scene, in world coordinates.
    std::map<const PrimitiveElement*, std::vector<Block>> blocks;
    std::map<const PrimitiveElement*, float> bottoms;
};
}

GuideReport::GuideReport(const BIStorage& guide, const Scene& scene) {
    Builder builder(scene, *this);
    // Must run before the loop, which compares the scene with what the builder used.
    builder.Build(guide.GetEvents());
    for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements())
        if (!builder.used.contains(element.Get()))
            missing.push_back(element->GetPrimitive().designID);
}
}
